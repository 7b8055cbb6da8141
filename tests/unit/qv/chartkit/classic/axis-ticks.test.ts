/*
 * Checks the axis calculations of the classic charts: choosing ticks, padding the plotted range,
 * finding the nearest position and mapping values to pixels. The tick tests go through axisFor,
 * which asks for three ticks; the others call TQAxisUtil directly.
 */
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQAxisType } from 'qv/chartkit/include/axes/tq-axis-type';
import { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { TQAxisUtil } from 'qv/chartkit/src/axes/tq-axis-util';
import { plot } from 'support/classic-chart';
import { expect, test } from 'vitest';

function axisFor(min: number, max: number, { pad = false, nice = true } = {}): TQAxisContext {
  const axis = new TQAxisContext(TQAxisType.LINEAR);
  axis.createTicks(min, max, 3, true, pad, nice);
  return axis;
}

// The ends may come in either order, and equal ends repeat their value. Three ticks are a wish:
// -13 to -2 gets four.
test.each([
  [0, 100, [0, 50, 100]],
  [97, 3, [0, 50, 100]],
  [-20, 45, [-50, 0, 50]],
  [0.1, 0.9, [0, 0.5, 1]],
  [0, 7, [0, 4, 8]],
  [0, 35, [0, 20, 40]],
  [12, 15, [12, 14, 16]],
  [-13, -2, [-15, -10, -5, 0]],
  [1e12, 1e12 + 10, [1e12, 1e12 + 5, 1e12 + 10]],
  [7, 7, [7, 7, 7]],
])('%d to %d gets the ticks %j', (min, max, ticks) => {
  expect(axisFor(min, max).tickValues).toEqual(ticks);
});

// 1e20 and 1e20 + 16384 are neighbouring doubles with no number between them, so no rounder tick
// could be found there.
test.each([
  [12345678901.23, 12345678901.230001],
  [1e20, 1e20 + 16384],
])('%d to %d is beyond the search and is spread evenly', (min, max) => {
  expect(axisFor(min, max)).toMatchObject({ tickCount: 3, tickMinimum: min, tickMaximum: max });
});

// The range is 1e201, whose square is Infinity as a double.
test('the search ends on a range whose square overflows', () => {
  expect(axisFor(-3e200, 7e200).plotMaximum).toBeGreaterThanOrEqual(7e200);
});

test('a range that is not finite has no ticks', () => {
  expect(axisFor(0, Infinity).tickValues).toBeNull();
  expect(axisFor(NaN, 1).tickValues).toBeNull();
});

// With nice ticks, just the end nearer to zero is padded, here by a sixth of the range. Without
// them both ends get 4 percent, 0.4 for 10 to 20. A range that contains zero stays as it is, with
// the baseline at 5 / 25 = 0.2.
test.each([
  { min: 100, max: 200, nice: true, range: [100 - 50 / 3, 200], baseline: 0 },
  { min: -200, max: -100, nice: true, range: [-200, -100 + 50 / 3], baseline: 1 },
  { min: 10, max: 20, nice: false, range: [9.6, 20.4], baseline: 0 },
  { min: -5, max: 20, nice: false, range: [-5, 20], baseline: 0.2 },
])('padded, $min to $max is plotted on $range', ({ min, max, nice, range, baseline }) => {
  const axis = axisFor(min, max, { pad: true, nice });
  expect([axis.plotMinimum, axis.plotMaximum]).toEqual(range);
  expect(axis.getPlotBaselinePosition()).toBeCloseTo(baseline);
});

test.each([
  [1, [0]],
  [2, [0, 1]],
  [5, [0, 1, 2, 3, 4]],
  [9, [0, 1, 3, 4, 6, 8]],
  [100, [0, 19, 39, 59, 79, 99]],
])('a line of %d categories has ticks on %j', (count, ticks) => {
  const axis = new TQAxisContext(TQAxisType.LINEAR);
  TQAxisUtil.generateLinearSymetricTickData(axis, count);
  expect(axis.tickValues).toEqual(ticks);
});

test('the nearest position clamps at the ends and gives a tie to the higher index', () => {
  const records = [0.25, 0.5, 0.75].map((x) => ({ pos: { x, y: 0 } }));
  const nearest = (x: number) => TQAxisUtil.findClosestPositionIndexFromPoints({ x, y: 0 }, records, 3);
  // 0.375 lies exactly between the first two positions and goes to index 1. NaN ends up at the
  // last index.
  expect([0.375, 0.6, 0.7, -1, 2, NaN].map(nearest)).toEqual([1, 1, 2, 0, 2, 2]);
});

test('a spacing is rounded to a step that reads well, and needs no more decimals than it shows', () => {
  // The steps are 1, 2, 5 and 10 times a power of ten, and the nearest wins: 7 is closer to 5, 8
  // to 10.
  expect([3, 7, 8, 1000, 0.03].map(TQAxisUtil.getOptimalSpacing)).toEqual([2, 5, 10, 1000, 0.02]);
  expect([5, 0.25, 0.07, 1.005].map(TQAxisUtil.getNumFracDigits)).toEqual([0, 2, 2, 3]);
});

test('extremes are found among the first values, past any gaps', () => {
  // The count of 5 keeps 99 out, and a count of 0 gives zeros.
  expect(TQAxisUtil.findMinMaxIndices([Number.NaN, 3, -2, Number.NaN, 7, 99], 5)).toEqual({ min: 2, max: 4 });
  expect(TQAxisUtil.findMinMaxValues([3, 7], 0)).toEqual({ min: 0, max: 0 });
});

test('of several sets of positions, the one with the nearest position wins', () => {
  const sets = [[0, 0.5, 1], null, [0.2, 0.4]];
  // 0.4 is 0.02 away and beats 0.5 at 0.08. The missing set is skipped but keeps its place, hence
  // index 2.
  expect(TQAxisUtil.findClosestPositionData({ x: 0.42, y: 0 }, 3, sets, [3, 0, 2])).toEqual({
    setIndex: 2,
    positionIndex: 1,
    position: 0.4,
  });
});

test('values are mapped to pixels where the columns really stand, and back', () => {
  const data = [
    [1, 2, 3],
    [4, 5, 6],
  ];
  const { rect } = plot(TQChartType.COLUMN_CLUSTERED, data).rectData?.[1][2] ?? expect.unreachable();
  // Must meet the middle of the column drawn for the second series in the third category.
  const centre = TQAxisUtil.getClusteredValueToPixelMap(1, 3, 2, 2, 1);
  expect(centre).toBeCloseTo(rect.origin.x + rect.size.width / 2, 5);
  const pixel = TQAxisUtil.getLinearValueToPixelMap(300, 60, 12);
  expect([pixel, TQAxisUtil.getLinearPixelToValueMap(300, 60, pixel)]).toEqual([60, 12]);
});
