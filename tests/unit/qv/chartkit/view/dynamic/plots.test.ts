/*
 * Compares the shapes that each kind of plot draws with pixel positions worked out by hand. Shapes
 * are picked out by colour: series count from 1, grey is for helper lines and targets, and MARK
 * for selections and data bars. Boxes read left, top, right, bottom within a plot 300 wide and 200
 * high, where y grows downwards, so a baseline at 200 is the bottom. Tests of motion stop in
 * mid-transition, and the others look at the chart at rest.
 */
import { range } from 'es-toolkit';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { areasUnder } from 'qv/chartkit/view/dynamic/series/geometry/lines';
import {
  boxesOf,
  chartData,
  chartDef,
  circlesOf,
  labelsOf,
  linesOf,
  MARK,
  mountChart,
  opacityOf,
  PLOT,
  settle,
  textsOf,
} from 'support/dynamic-charts';
import { frames, useFrames } from 'support/frames';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, test } from 'vitest';

beforeAll(() => loadStrings());
useFrames();

const GREY = 0x808080;
const tops = (boxes: number[][]) => boxes.map(([, top]) => top);
const spans = (boxes: number[][]) => boxes.map(([, top, , bottom]) => [top, bottom]);

describe('lines and areas', () => {
  test('a gap breaks the line, and a value without neighbours is a dot', () => {
    // Seven values lie 50 pixels apart. The lone 100 is at 150, 0 in the plot, and its dot is
    // given in chart coordinates, which are 40 and 10 larger.
    const { chart } = mountChart('LINE_CHART', [[0, 50, null, 100, null, 50, 0]]);
    expect(linesOf(chart).map(({ points }) => points)).toEqual([
      [0, 200, 50, 100],
      [250, 100, 300, 200],
    ]);
    expect(circlesOf(chart, 1)).toMatchObject([{ x: 190, y: 10 }]);
  });

  test('a dense line has a few points per pixel, and keeps its spikes', () => {
    const { chart } = mountChart('LINE_CHART', [range(20_000).map((index) => (index === 777 ? 100 : index % 7))]);
    const [{ points }] = linesOf(chart);
    // Points are stored as x and y in turn, hence the division by 2. Four points for each pixel
    // column are the limit, however many values there are.
    expect(points.length / 2).toBeLessThanOrEqual(4 * (PLOT.width + 1));
    // The odd entries are the y values. The single spike of 100 must reach the top, 0, so thinning
    // out may not drop extremes.
    expect(Math.min(...points.filter((_, index) => index % 2))).toBe(0);
  });

  test('an area is split where it crosses the baseline', () => {
    // The line rises by 5 over a width of 10 and has covered 3 of them at x = 6, which is where
    // both areas meet the baseline.
    const areas = areasUnder(
      [
        { x: 0, y: -3 },
        { x: 10, y: 2 },
      ],
      0,
    );
    expect(areas.map((area) => area.flatMap(({ x, y }) => [x, y]))).toEqual([
      [0, 0, 0, -3, 6, 0],
      [6, 0, 10, 2, 10, 0],
    ]);
  });
});

describe('columns', () => {
  test('series stand side by side, and the last cluster ends with the plot', () => {
    // Nulls and zeros get no box, so two of the five clusters are seen. The first starts at 0 and
    // the last ends at 300, each with its two columns touching.
    const { chart } = mountChart('COLUMN_CHART', [
      [100, null, 0, 0, 50],
      [50, 0, 0, 0, 100],
    ]);
    expect(boxesOf(chart, 1)).toEqual([
      [0, 0, 24, 200],
      [253, 100, 276, 200],
    ]);
    expect(boxesOf(chart, 2)).toEqual([
      [24, 100, 47, 200],
      [276, 0, 300, 200],
    ]);
  });

  test('new columns grow from the baseline, and others morph, in 300 ms', () => {
    const { chart, manager } = mountChart('COLUMN_CHART', [[100, 0]]);
    chart.data = chartData('COLUMN_CHART', [[50, 100]]);
    // Eleven frames are near the middle of the transition. The first top is on its way from 0 to
    // 100, the second from 200 to 0, and the bottom stays on the baseline.
    frames(11);
    const [[shrinking], [growing, baseline]] = spans(boxesOf(chart, 1));
    expect([shrinking > 20 && shrinking < 80, growing > 40 && growing < 160, baseline]).toEqual([true, true, 200]);
    // The plot still moves after 19 frames and has arrived after 21.
    frames(8);
    expect(manager.tweening).toBe(true);
    frames(2);
    expect([manager.tweening, tops(boxesOf(chart, 1))]).toEqual([false, [100, 0]]);
  });

  test('positive values stack up, and negative ones hang below the axis line', () => {
    const { chart, manager } = mountChart('STACKED_COLUMN', [[2], [-1], [3], [-2]]);
    // The shift of one pixel leaves the axis line free above the negative values.
    const at = (value: number, shift = 0) => Math.round(manager._toYAxis.positionOf(value) + shift);
    // Each sign has its own stack: 3 sits on 2 and ends at 5, and -2 hangs below -1 and ends at
    // -3, although the series alternate.
    expect([1, 2, 3, 4].flatMap((color) => spans(boxesOf(chart, color)))).toEqual([
      [at(2), at(0)],
      [at(0, 1), at(-1, 1)],
      [at(5), at(2)],
      [at(-1, 1), at(-3, 1)],
    ]);
  });

  test('a waterfall joins its steps and ends in a total that can be selected', () => {
    const { chart, manager, pointer, selected, show } = mountChart('WATERFALL_CHART', [[100, -50, 0, 25]]);
    // The running sums are 100, 50, 50 and 75 at two pixels per unit. The zero step has no box,
    // and the last box is the total, from 75 down to the baseline.
    expect(spans(boxesOf(chart, 1))).toEqual([
      [0, 200],
      [0, 100],
      [50, 100],
      [50, 200],
    ]);
    // Joining lines run at the height of each running sum. Two of them lie at 100, because the
    // zero step does not change the sum.
    expect(boxesOf(chart, GREY).map(([left, top, right]) => [left, top, right])).toEqual([
      [47, 0, 63],
      [111, 100, 174],
      [174, 100, 189],
      [237, 50, 253],
    ]);
    pointer.press(PLOT.right - 5, 100).release();
    // The total follows the four steps as index 4. The new steps add up to 100, so the selected
    // box now has the full height.
    show([[25, 25, 25, 25]]);
    expect([selected(), boxesOf(manager._selectionOverlay, MARK)]).toEqual([[0, 4], [[253, 0, 300, 200]]]);
  });

  test('a waterfall whose steps have no total ends in the last of them', () => {
    // The chart starts without values, so the missing total has to be taken from the data that
    // come later.
    const { chart, pointer, selected } = mountChart('WATERFALL_CHART', [[]]);
    const data = chartData('WATERFALL_CHART', [[50, 50]]);
    data.configuration = { chartType: 'WATERFALL_CHART', hasNoTotal: true };
    chart.data = data;
    settle();
    expect(spans(boxesOf(chart, 1))).toEqual([
      [100, 200],
      [0, 100],
    ]);
    expect(textsOf(chart)).toContain('c1');
    // With no total at the right edge, the tap there finds the second step.
    pointer.press(PLOT.right - 5, 100).release();
    expect(selected()).toEqual([0, 1]);
  });
});

test('bubbles differ in size, and a tap inside one repaints it under a crosshair', () => {
  // The rows are the x values, the y values and the sizes of three points.
  const { chart, manager, pointer, selected } = mountChart('BUBBLE_CHART', [
    [0, 1, 10],
    [5, 5, 9],
    [100, 10, 0],
  ]);
  const [large, small] = circlesOf(chart, 1);
  // The size sets the area, so sizes of 100 and 10 give radii in the ratio of the square root of
  // 10.
  expect(large.radius / small.radius).toBeCloseTo(Math.sqrt(10));

  // Nearer to the small one's centre, but inside the large one.
  pointer.press(large.x + large.radius - 1, large.y).release();
  frames();
  expect([selected(), circlesOf(manager._selectionOverlay, MARK)]).toEqual([[0, 0], [large]]);
  // Boxes are given within the plot and circles within the chart, so the margins are added before
  // the crosshair is compared with the centre.
  const [[left], [, top]] = boxesOf(manager._selectionOverlay, GREY);
  expect(Math.hypot(PLOT.left + left - large.x, PLOT.top + top - large.y)).toBeLessThan(1.5);
});

// Equal sizes leave no range to scale by, and still neither bubble may shrink to a speck.
test('bubbles of one size are all seen', () => {
  const { chart } = mountChart('BUBBLE_CHART', [
    [0, 1],
    [5, 9],
    [100, 100],
  ]);
  expect(circlesOf(chart, 1).filter(({ radius }) => radius > 1)).toHaveLength(2);
});

describe('data bars', () => {
  // The two series are the value and its target. The bar has no selection handler.
  function mountBar(value: number | null, target: number | null) {
    const { styleDef } = chartDef('COLUMN_CHART');
    styleDef.barValueLabelVisible = true;
    return mountChart('COLUMN_CHART', [[value], [target]], {
      chartType: ChartType.DataBar,
      styleDef,
      selectionHandler: undefined,
    });
  }

  // At 50 the scale runs from 0 to 100, 3 pixels per unit. At -50 it runs from -50 to 100, 2
  // pixels per unit, and the bar covers the 100 pixels up to zero. A tiny value is widened to one
  // pixel, but a zero draws nothing.
  test.each([
    { value: 50, bars: [[0, 5, 150, 195]] },
    { value: 0.001, bars: [[0, 5, 1, 195]] },
    { value: -50, bars: [[0, 5, 100, 195]] },
    { value: 0, bars: [] },
  ])('$value against a target of 100 draws $bars', ({ value, bars }) => {
    const { chart } = mountBar(value, 100);
    expect([boxesOf(chart, MARK), boxesOf(chart, GREY)]).toEqual([bars, [[299, 0, 301, 200]]]);
  });

  test('the bar cross-fades to its label, which goes with the value and is short where it must be', () => {
    const { chart, show } = mountBar(1_500_000, 2_000_000);
    const bar = boxesOf(chart, MARK);
    chart.toggleDataBarLabel();
    frames(10);
    // In mid-fade the two opacities add up to 1, and the bar keeps its shape while it fades.
    expect(labelsOf(chart)[0].alpha + opacityOf(chart, MARK)).toBeCloseTo(1);
    expect(boxesOf(chart, MARK)).toEqual(bar);
    settle();
    expect([textsOf(chart), boxesOf(chart, MARK)]).toEqual([['1,500,000'], []]);
    // The full number no longer fits into 84 pixels and gives way to its abbreviation.
    chart.width = 84;
    settle();
    expect(textsOf(chart)).toEqual(['1.5M']);
    show([[null], [null]]);
    expect(textsOf(chart)).toEqual([]);
  });
});
