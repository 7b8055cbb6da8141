/*
 * Checks how a spin view replaces or reuses the one already on its stage, moving the timers by
 * hand to get past the fades.
 */
import { SpinView } from 'qv/ui/spin-view';
import { useFrames } from 'support/frames';
import { useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';

useFrames();

test('an equal spin view is reused, and survives the fade-out that it interrupts', () => {
  const $stage = useStage();
  const spin = SpinView.show($stage, '<Loading>');
  spin.hide();
  expect(SpinView.show($stage, '<Loading>')).toBe(spin);
  // Passes the end of the fade that the first hide began, which must not remove the view now that
  // it is shown again.
  vi.advanceTimersByTime(1000);
  expect([$stage.find('.spinner').length, $stage.text().trim()]).toEqual([1, '<Loading>']);
  spin.hide(0);
  expect($stage.children()).toHaveLength(0);
});

test('a different spin view takes the place of the one before', () => {
  const $stage = useStage();
  SpinView.show($stage);
  const veil = SpinView.show($stage, null, SpinView.SIZE_NONE, null, { background: 'rgb(1, 2, 3)' });
  // Both are present while the old one gives way; only the new one is left once the time has
  // passed.
  expect($stage.children()).toHaveLength(2);
  vi.advanceTimersByTime(1000);
  expect($stage.children().toArray()).toEqual([veil.el]);
  expect($stage.find('.spinner')).toHaveLength(0);
  expect($stage.find('[data-part-id=background]').css('background-color')).toBe('rgb(1, 2, 3)');
});
