/*
 * Tests the tour's runtime on tiny symbols made here rather than on the tour's art. A track is
 * placed in a ten-frame parent, and the display list for a frame then shows the pose and the
 * child's own frame that motions and playback give it. The painter is checked by the pixels it
 * leaves.
 */
import { range } from 'es-toolkit';
import { displayList, matrixOf, type Placement } from 'tour/runtime/display-list';
import { baked, easeOut, fitted, linear, retimed } from 'tour/runtime/motion';
import { MovieClip } from 'tour/runtime/movie-clip';
import { contextOf, paintSymbol } from 'tour/runtime/painter';
import type { Instance, TourSymbol } from 'tour/runtime/symbol';
import { expect, test } from 'vitest';

const TEN_FRAMES: TourSymbol = { nominalBounds: [0, 0, 1, 1], duration: 10, layers: [], labels: { middle: 5 } };

function placementAt(frame: number, track: Partial<Instance>): Placement {
  const [child] = displayList({ ...TEN_FRAMES, layers: [{ symbol: TEN_FRAMES, ...track }] }, frame);
  if (!('instance' in child)) throw new Error('Not an instance.');
  return child;
}

// The move starts at frame 1 and goes from 100 to 200. Eased over 4 frames, one frame in gives 1 -
// 0.75 * 0.75 = 0.4375, so x is 143.75. Retimed to 2 frames, the baked list is read at every
// second value: 0, 0.25, 1.
test.each([
  { name: 'linear', by: linear(4), xs: [100, 100, 125, 150, 175, 200, 200] },
  { name: 'eased', by: easeOut(4), xs: [100, 100, 143.75, 175, 193.75, 200, 200] },
  { name: 'baked', by: baked([0, 0.125, 0.25, 0.75, 1]), xs: [100, 100, 112.5, 125, 175, 200, 200] },
  { name: 'retimed', by: retimed(baked([0, 0.125, 0.25, 0.75, 1]), 2), xs: [100, 100, 125, 200, 200, 200, 200] },
])('a $name move runs from its first frame and holds its end', ({ by, xs }) => {
  const track = { x: 100, moves: [{ at: 1, by, to: { x: 200 } }] };
  expect(range(7).map((frame) => placementAt(frame, track).pose.x)).toEqual(xs);
});

test('a fitted motion meets its values, and overshoots none of them', () => {
  const { progress } = fitted({ 0: 50, 8: 51, 10: 149, 20: 170, 30: 150 });
  // Progress is measured from the first value, 50, to the last, 150, so 51 is 0.01 and 170 is 1.2.
  expect([8, 10, 20].map(progress)).toEqual([0.01, 0.99, 1.2]);
  for (const frame of range(30)) expect(Math.sign(progress(frame + 1) - progress(frame))).toBe(frame < 20 ? 1 : -1);
});

test.each([
  { mode: 'single', loop: false, frames: [0, 7, 7, 7] },
  { mode: 'synched', loop: false, frames: [0, 7, 9, 9] },
  { mode: 'synched', loop: true, frames: [0, 7, 9, 1] },
] as const)('a $mode clip with loop $loop shows frames $frames', ({ mode, loop, frames }) => {
  // From frame 2 the clip starts at 7. When synched, frame 6 would show 7 + 4 = 11, past the last
  // frame 9: it stays at 9, or wraps to 1 when it loops.
  const playback = { 2: { mode, startPosition: 7, loop } };
  expect([1, 2, 4, 6].map((frame) => placementAt(frame, { playback }).frame)).toEqual(frames);
});

test('opposite skews turn and mirror about the registration point', () => {
  const { pose } = placementAt(0, { x: 100, y: 200, scale: 2, skewX: 90, skewY: -90, regX: 1, regY: 1 });
  // Seen from the registration point, (4, 6) is (3, 5), doubled (6, 10). The skews swap and negate
  // the two, giving (100 - 10, 200 - 6).
  const { x, y } = new DOMMatrix(matrixOf(pose)).transformPoint({ x: 4, y: 6 });
  expect([x, y]).toEqual([expect.closeTo(90), expect.closeTo(194)]);
});

test('a playhead goes to a known label only', () => {
  const clip = new MovieClip(TEN_FRAMES);
  clip.gotoAndStop('middle');
  expect(() => clip.gotoAndStop('end')).toThrow('No frame has the label "end".');
  expect(clip.currentFrame).toBe(5);
});

test.each([true, false])("a caption's capitals fill its box and its accents reach out, cached %s", (cached) => {
  const inkOf = (text: string) => {
    const lines = [[{ text, weight: 400, fill: '#000000' }]];
    const caption: TourSymbol = {
      nominalBounds: [0, 0, 400, 60],
      layers: [{ lines, box: [0, 0, 400, 60], language: 'fr' }],
    };
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 160 });
    const context = contextOf(canvas);
    // The caption sits 50 rows down so that ink above its box stays on the canvas. It is wrapped
    // in another symbol because the cached flag belongs to a layer that places a symbol.
    paintSymbol(context, { ...caption, layers: [{ symbol: caption, y: 50, cached }] }, 0);
    const hasInk = (row: number) => context.getImageData(0, row, 400, 1).data.some((channel) => channel > 0);
    return range(160).filter(hasInk).length;
  };
  expect(Math.abs(inkOf('H') - 60)).toBeLessThan(4);
  expect(inkOf('É')).toBeGreaterThan(66);
});
