/*
 * Tests the axes of dynamic charts from the bottom up: the search for round ticks, the value range
 * a chart type asks for, and finally the drawn labels and grid lines. The first two are plain
 * calculations on a table of cases. The plots mount a chart, replace its data or width and run
 * frames, since a new scale is reached by gliding; `settle` is needed before final positions are
 * read, while a check after a few frames catches the movement itself.
 */
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { AxisExtrema } from 'qv/chartkit/view/dynamic/axes/AxisExtrema';
import { WilkinsonsX } from 'qv/chartkit/view/dynamic/axes/WilkinsonsX';
import { DocumentChartType } from 'qv/charts/chart-type';
import { FieldFormat } from 'qv/data/formatters/field-format';
import {
  boxesOf,
  chartData,
  labelsOf,
  linesOf,
  mountChart,
  PLOT,
  type Series,
  settle,
  textsOf,
} from 'support/dynamic-charts';
import { frames, useFrames } from 'support/frames';
import { describe, expect, test } from 'vitest';

const GRID = 0x777777;

// The last argument, 4, is a wish rather than a limit: 0 to 97 gets three ticks and 3 to 7 gets
// five. Ends may lie outside the data, as 100 does. A count of NaN marks a range without usable
// ticks, being empty, reversed, infinite or too narrow for double precision.
test.each([
  [0, 97, { min: 0, max: 100, step: 50, count: 3 }],
  [-3.2, 8.7, { min: -5, max: 10, step: 5, count: 4 }],
  [1234, 5678, { min: 1000, max: 6000, step: 1000, count: 6 }],
  [0, 7, { min: 0, max: 7.5, step: 2.5, count: 4 }],
  [3, 7, { min: 3, max: 7, step: 1, count: 5 }],
  [0, 0.5, { min: 0, max: 0.5, step: 0.1, count: 6 }],
  [4, 4, { count: Number.NaN }],
  [5, 4, { count: Number.NaN }],
  [0, Number.POSITIVE_INFINITY, { count: Number.NaN }],
  [12345678901.23, 12345678901.230001, { count: Number.NaN }],
])('the ticks from %d to %d are %j', (min, max, ticks) => {
  expect(WilkinsonsX.base10().search(min, max, 4)).toMatchObject(ticks);
});

interface RangeCase {
  type: ChartTypeName;
  series: Series;
  range: number[];
  adjusted?: number[];
  dimension?: AxisId;
  secondary?: number[];
  primary?: boolean;
}

// Adjusting has opposite effects by type: columns start at 0 and move in to 17, a line starts at
// 20 and goes down to 0. A single value 5 is doubled to 10 for its upper end. A waterfall uses the
// running sum, 5 + 3 = 8. Scatter pads 2 to 12 by a tenth of its span, and a bubble of negative
// size is left out, so 99 does not count.
test.each<RangeCase>([
  { type: 'COLUMN_CHART', series: [[20, 80]], range: [0, 80], adjusted: [17, 80] },
  { type: 'COLUMN_CHART', series: [[-80, -20]], range: [-80, 0], adjusted: [-80, -17] },
  { type: 'LINE_CHART', series: [[20, null, 80]], range: [20, 80], adjusted: [0, 80] },
  { type: 'LINE_CHART', series: [[5]], range: [5, 10], adjusted: [0, 5] },
  { type: 'LINE_CHART', series: [[-5, -5]], range: [-10, 0], adjusted: [-5, 0] },
  { type: 'LINE_CHART', series: [[0, 0]], range: [0, 1] },
  { type: 'LINE_CHART', series: [[1e15, 1e15 + 1]], range: [1e15, 2e15 + 2], adjusted: [0, 1e15 + 1] },
  { type: 'LINE_CHART', series: [[20, 80]], secondary: [0], range: [0, 1] },
  { type: 'COMBO_CHART', series: [[900], [2, 4]], secondary: [0, 1], range: [0, 900], adjusted: [900, 1800] },
  { type: 'COMBO_CHART', series: [[900], [2, 4]], secondary: [0, 1], primary: false, range: [2, 4], adjusted: [0, 4] },
  { type: 'WATERFALL_CHART', series: [[5, 3]], range: [0, 8] },
  { type: 'WATERFALL_CHART', series: [[]], range: [0, 1] },
  { type: 'WATERFALL_CHART', series: [[5, 3]], dimension: Axis.X, range: [0, 2] },
  {
    type: 'SCATTER_CHART',
    series: [
      [2, 12],
      [1, 1],
    ],
    dimension: Axis.X,
    range: [1, 13],
    adjusted: [0, 13],
  },
  {
    type: 'BUBBLE_CHART',
    series: [
      [0, 99, 10],
      [1, 1, 1],
      [3, -1, 7],
    ],
    dimension: Axis.X,
    range: [0, 11],
  },
  {
    type: 'BUBBLE_CHART',
    series: [
      [0, 99, 10],
      [1, 1, 1],
      [3, -1, 7],
    ],
    dimension: Axis.Z,
    range: [3, 7],
  },
])('a $type of $series has the range $range', ({ type, series, range, adjusted = range, ...side }) => {
  const rangeWhen = (isAdjusted: boolean) => {
    const chartType = DocumentChartType.toDynamicChartType(type);
    const axis = { dimension: side.dimension ?? Axis.Y };
    const data = chartData(type, series);
    const { min, max } = AxisExtrema.getExtrema(data, chartType, axis, isAdjusted, side.primary, side.secondary);
    return [min, max];
  };
  expect([rangeWhen(false), rangeWhen(true)]).toEqual([range, adjusted]);
});

describe('axis plots', () => {
  useFrames();

  test.each<[ChartTypeName, number, string[]]>([
    ['LINE_CHART', 1, ['c0']],
    ['LINE_CHART', 2, ['c0', 'c1']],
    ['LINE_CHART', 7, ['c0', 'c3', 'c6']],
    ['COLUMN_CHART', 7, ['c0', 'c6']],
  ])('a %s of %d categories names %j', (type, count, names) => {
    // The chart first draws nine categories and is then given fewer, so no label of the earlier
    // set may remain.
    const { chart, show } = mountChart(type, [Array(9).fill(1)]);
    show([Array(count).fill(1)]);
    const shown = labelsOf(chart).filter(({ text }) => text.startsWith('c'));
    expect(shown.toSorted((a, b) => a.x - b.x).map(({ text }) => text)).toEqual(names);
  });

  test('long categories give up the middle one, and are then cut to keep apart', () => {
    const { chart } = mountChart('LINE_CHART', []);
    chart.data = chartData('LINE_CHART', [[1, 2, 3, 4]], Array(4).fill('Very long name '.repeat(5)));
    settle();
    const cut = labelsOf(chart).filter(({ text }) => text.endsWith('...'));
    // Sorting by x gives the left and the right label; `others` must be empty, which shows that no
    // third cut label is left.
    const [first, last, ...others] = cut.map((label) => label.getBounds()).sort((a, b) => a.x - b.x);
    expect(last.left).toBeGreaterThan(first.right);
    expect(others).toEqual([]);
  });

  test.each<ChartTypeName>(['LINE_CHART', 'COLUMN_CHART'])('the one category of a %s has all of the axis', (type) => {
    const { chart } = mountChart(type, []);
    const name = 'Northern and Western Territories';
    chart.data = chartData(type, [[1]], [name]);
    settle();
    expect(textsOf(chart)).toContain(name);
  });

  test.each([
    ['visitors', /^\d+M visitors$/],
    ['visitors and their companions', /^\d+M visitors.*\.\.\.$/],
  ])('a scale in %s has a wider margin, and what glides to it stays on the plot, in one size', (words, pattern) => {
    const { chart } = mountChart('LINE_CHART', [[0, 97]]);
    const scale = () => labelsOf(chart).filter(({ text }) => pattern.test(text));
    const fieldFormats = { '': new FieldFormat({ format: `#,##0 "${words}"` }) };
    chart.data = Object.assign(chartData('LINE_CHART', [[7e6, 12e6]]), { widgetMetadata: { fieldFormats } });
    frames(2);
    // `points` is a flat list of x and y, so entry 2 is the x of the second point. After two
    // frames it is already at the right edge, and the font size read next must still hold once the
    // labels have settled.
    expect(linesOf(chart)[0].points[2]).toBeCloseTo(PLOT.width);
    const [size] = scale().map(({ style }) => style.fontSize);
    expect(size).toBeGreaterThanOrEqual(9);
    settle();
    expect(scale()).toHaveLength(6);
    for (const label of scale()) {
      expect(label.getBounds().left).toBeGreaterThanOrEqual(0);
      expect(label.style.fontSize).toBe(size);
    }
  });

  test('both ends of a scale whose long numbers just fit are written, however wide the plot is', () => {
    const { chart } = mountChart('SCATTER_CHART', []);
    const fieldFormats = { '': new FieldFormat({ format: '"on average "#,##0 "visitors"' }) };
    const data = chartData('SCATTER_CHART', [
      [11, 15],
      [1, 2],
    ]);
    chart.data = Object.assign(data, { widgetMetadata: { fieldFormats } });
    // Whether the labels fit depends on the width, so 30 widths are tried one pixel apart; exactly
    // two labels below the plot mean that both ends are written.
    for (let width = 300; width < 330; width++) {
      chart.width = width;
      settle();
      const below = labelsOf(chart).filter(({ y }) => y >= PLOT.bottom);
      expect(below, `${width} pixels`).toHaveLength(2);
    }
  });

  test('grid lines and their labels glide to a new scale', () => {
    const { chart } = mountChart('COLUMN_CHART', [[97_000, 1]]);
    // Entry 3 follows the two categories and the 0, so it is 50K, halfway up a plot 200 high. The
    // new scale 0, 2.5, 5, 7.5 puts its second tick a third of the way up, at 200 - 200 / 3, about
    // 133.
    const secondTick = () => [boxesOf(chart, GRID)[1][1], labelsOf(chart)[3].y - PLOT.top];
    expect(textsOf(chart)).toEqual(['c0', 'c1', '0', '50K', '100K']);
    expect(secondTick()).toEqual([100, 100]);

    chart.data = chartData('COLUMN_CHART', [[7, 1]]);
    frames(11);
    for (const y of secondTick()) expect(y).toSatisfy((at: number) => at > 105 && at < 130);
    settle();
    expect(secondTick()).toEqual([133, 133]);
  });

  test('the secondary axis has a scale of its own, on the right', () => {
    const { chart } = mountChart(
      'LINE_CHART',
      [
        [0, 97],
        [3, 7],
      ],
      { secondaryAxisSeriesIndices: [1] },
    );
    // The first two labels are the categories. Each scale finds its own ticks, three for 0 to 97
    // and five for 3 to 7, as in the search above.
    const scales = labelsOf(chart)
      .slice(2)
      .map(({ text, x }) => `${text} ${x < PLOT.right ? 'left' : 'right'}`);
    expect(scales.join()).toBe('0 left,50 left,100 left,3 right,4 right,5 right,6 right,7 right');
  });
});
