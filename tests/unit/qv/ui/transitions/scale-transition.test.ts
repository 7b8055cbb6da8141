/*
 * Steps a ScaleTransition through simulated time in both directions. The new view starts at
 * scale(0) either way, while the old one shrinks to 0 or grows to 2.
 */
import { ScaleTransition } from 'qv/ui/transitions/scale-transition';
import { useFrames } from 'support/frames';
import { useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';

useFrames();

test.each([
  { way: 'play', leaves: 'scale(0)', input: 'none' },
  { way: 'reverse', leaves: 'scale(2)', input: '' },
] as const)('$way takes the old screen to $leaves and ends after 650 ms', ({ way, leaves, input }) => {
  const [fromView, toView] = [useStage()[0], useStage({ opacity: 0 })[0]];
  const played = new ScaleTransition({ fromView, toView })[way]();
  expect(toView.style.transform).toContain('scale(0)');
  vi.advanceTimersByTime(649);
  expect([played.state(), toView.style.pointerEvents]).toEqual(['pending', input]);
  vi.advanceTimersByTime(1);
  expect(played.state()).toBe('resolved');
  // The new view must be free of the transition's styles at the end, whereas the old one keeps its
  // final scale.
  expect(toView.style).toMatchObject({ transform: '', opacity: '1', pointerEvents: '' });
  expect(fromView.style.transform).toContain(leaves);
});
