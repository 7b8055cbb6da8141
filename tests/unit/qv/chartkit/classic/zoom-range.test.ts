/*
 * Checks that a zoom range puts its two ends in order, whichever of them is set last, and derives
 * length, translation and scale from them; two zeros stand for the whole range.
 */
import { TQZoomRange } from 'qv/chartkit/src/charts/tq-zoom-range';
import { expect, test } from 'vitest';

function window(start: number, end: number): TQZoomRange {
  const range = new TQZoomRange();
  range.setRange(start, end);
  return range;
}

test.each([
  { how: 'by two zeros', range: window(0, 0), start: 0, end: 1, scale: 1 },
  { how: 'backwards', range: window(0.8, 0.2), start: 0.2, end: 0.8, scale: 1 / 0.6 },
  { how: 'without length', range: window(0.5, 0.5), start: 0.5, end: 0.5, scale: 0 },
  {
    how: 'by a start beyond its end',
    range: window(0.2, 0.8),
    set: { start: 1.5 },
    start: 0.8,
    end: 1.5,
    scale: 1 / 0.7,
  },
  { how: 'by an end before its start', range: window(0.2, 0.8), set: { end: 0.1 }, start: 0.1, end: 0.2, scale: 10 },
])('a window given $how runs from $start to $end', ({ range, set, start, end, scale }) => {
  Object.assign(range, set);
  // `0 - start` gives 0 for a start of 0, where a negation would give -0 and fail toEqual.
  expect([range.getRange(), range.translation]).toEqual([{ start, end }, 0 - start]);
  expect([range.length, range.scale]).toEqual([expect.closeTo(end - start), expect.closeTo(scale)]);
});
