/*
 * Checks the figures and labels shown when a comparison, a pie slice or a chart point is read out.
 * Each case builds a small data object, passes it with its configuration to a read-out function
 * and compares the formatted texts. Missing values and ratios that cannot be formed read as a
 * dash.
 */
import type { ChartTypeName, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { nextComparisonMethod } from 'qv/data/comparison-method';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { comparisonReadOut, pieReadOut, pointReadOut } from 'qv/veveravod/client/blocks/classic/read-out';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import { expect, test } from 'vitest';

/**
 * Returns configuration and data as a pair, so that a call can spread them as its first two
 * arguments. There is a single series of values, but two titles, as a pie names its slices by
 * them.
 */
function chart(chartType: ChartTypeName, values: DoChartData['seriesData'][number]): [DataObjectRecord, DoChartData] {
  const data = setProperties(new DoChartData(chartType), { seriesData: [values], fieldLabels: ['X', 'Y', 'Size'] });
  return [{ id: 'chart', type: 'CHART', chartType, series: [{ title: 'One' }, { title: 'Two' }] }, data];
}

// For 0.45 against 0.4 the difference is 0.05, shown as 5,0 points without a percent sign; the
// relative figures are 0.05 / 0.4 = 12.5% and 0.45 / 0.4 = 112.5%. A target of 0 leaves the
// difference but no ratio.
test.each([
  { value: 80, targetValue: 100, format: '0', figures: ['-20', '-20%', '80%'] },
  { value: 30, targetValue: 0, format: '0', figures: ['30', '-', '-'] },
  { value: 0.45, targetValue: 0.4, format: '0.0%', figures: ['5,0', '12,5%', '112,5%'] },
  { value: null, targetValue: 100, format: '0', figures: ['-', '-', '-'] },
])('$value against $targetValue reads $figures', ({ value, targetValue, format, figures }) => {
  const data = setProperties(new DoComparisonData({ value, targetValue }), {
    fieldFormats: [new FieldFormat({ format, decimalSeparator: ',' })],
  });
  const methods = ['DIFFERENCE', 'PERCENT_DIFFERENCE', 'PERCENT'] as const;
  expect(methods.map((method) => comparisonReadOut(data, method).percent)).toEqual(figures);
});

test.each([
  ['DIFFERENCE', 'PERCENT_DIFFERENCE'],
  ['PERCENT_DIFFERENCE', 'DIFFERENCE'],
  ['PERCENT', 'DIFFERENCE'],
] as const)('taps go between %s and %s', (own, other) => {
  // The second argument is the chart's own method. A tap leaves it for the other one, and the next
  // tap returns to it.
  expect([nextComparisonMethod(own, own), nextComparisonMethod(other, own)]).toEqual([other, own]);
});

test('ratios have no total', () => {
  const [config, data] = chart('PIE_CHART', [0.4, 0.5]);
  const { total, totalValue } = pieReadOut({ ...config, hasNoTotal: true }, data, 0, false);
  expect([total, totalValue]).toEqual([undefined, undefined]);
});

test('a pie shares out its absolute values', () => {
  // The shares are taken of 3 + 1 = 4, so -1 reads as -25% and keeps its sign, while the total is
  // the signed sum 3 - 1 = 2.
  expect(pieReadOut(...chart('PIE_CHART', [3, -1]), 1, true)).toMatchObject({
    field: 'Two',
    value: '-25%',
    totalValue: '2.00',
  });
  expect(pieReadOut(...chart('PIE_CHART', [null, null]), 1, false)).toMatchObject({ value: '-', totalValue: '-' });
});

test('the bar after the last step of a waterfall is their sum, and a bubble is read on one axis', () => {
  // Index 3 is one past the three steps and stands for the closing bar: 5 - 2 = 3, with null
  // adding nothing.
  const total = pointReadOut(...chart('WATERFALL_CHART', [5, null, -2]), { series: 0, index: 3, dimension: 1 });
  expect(total.value).toBe('3.00');
  // Dimension 2 picks the third number of the bubble and the third field label.
  const size = pointReadOut(...chart('BUBBLE_CHART', [[1, 2, 3]]), { series: 0, index: 0, dimension: 2 });
  expect(size).toMatchObject({ value: '3.00', totalValue: 'Size' });
});
