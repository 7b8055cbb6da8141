/*
 * Checks how chart data objects turn raw records and tables into series, points, category labels,
 * formatted text and value ranges. The helpers at the top build string or number fields, and
 * `over` wraps a record of them in a ChartData. Which fields count as x, y or size depends on the
 * chart type, so the tests set it before they read. The last test reads a plain table through
 * SimpleChartData, which answers the same questions.
 */
import { setProperties } from 'platform/set-properties';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { ChartData, type ChartField, type ChartRecord } from 'qv/chartkit/view/dynamic/data/ChartData';
import { SimpleChartData } from 'qv/chartkit/view/dynamic/data/simple-chart-data';
import { DynamicChartDataUtil } from 'qv/chartkit/view/dynamic/utils/chart-data-util';
import { ArrayTable } from 'qv/collections/array-table';
import { DataTable } from 'qv/collections/data-table';
import { chartData } from 'support/dynamic-charts';
import { describe, expect, test } from 'vitest';

const labels = (...values: string[]): ChartField => ({ dataType: 'STRING', values });
const numbers = (...values: number[]): ChartField => ({ dataType: 'NUMBER', values });
/**
 * A test that names no type gets a line chart, whose fields hold a single value per point.
 */
const over = (data: ChartRecord, chartType = 'LINE_CHART') => setProperties(new ChartData(), { data, chartType });

describe('ChartData', () => {
  // The three layouts hold the same numbers, 1 and 2, and differ in where the string fields stand.
  // The first string field gives the category; without one it is undefined.
  test.each([
    { layout: 'labelled', fields: [labels('a'), numbers(1), numbers(2)], category: 'a' },
    { layout: 'paired', fields: [labels('a'), numbers(1), labels('b'), numbers(2)], category: 'a' },
    { layout: 'unlabelled', fields: [numbers(1), numbers(2)], category: undefined },
  ])('finds both series of a $layout record', ({ fields, category }) => {
    const data = over({ fields });
    expect([data.seriesCount, data.value(0, 0), data.value(1, 0), data.categoryLabel(0)]).toEqual([2, 1, 2, category]);
    // Two series have the indices 0 and 1, so 2 is the first that must throw instead of yielding
    // undefined.
    expect(() => data.value(2, 0)).toThrow('No field available for Series: 2 Axis: 0');
    expect(() => data.value(0, 0, Axis.X)).toThrow('No value axis at: 0 for chart type: LINE_CHART');
  });

  test('reads points from flat fields or from children', () => {
    // The four flat fields pair up as (1, 2) and (3, null), so the second series has an x but no
    // valid value.
    const scatter = chartData('SCATTER_CHART', [[1], [2], [3], [null]]);
    expect([scatter.seriesCount, scatter.value(1, 0, Axis.X), scatter.isValidValue(1, 0)]).toEqual([2, 3, false]);
    // The empty child still counts as series 0. Index 1 therefore reaches the second child, whose
    // numbers are x, y and size in that order.
    const children = [{ fields: [] }, { fields: [labels('a'), numbers(1), numbers(2), numbers(3)] }];
    expect(over({ children }, 'BUBBLE_CHART').value(1, 0, Axis.Z)).toBe(3);
  });

  test('writes dates, values and ticks in the formats of their fields', () => {
    // Dates are counted in seconds: 31 days after the start of 1970 is 1 February.
    const data = over({ fields: [{ id: 'day', dataType: 'DATE', values: [86_400 * 31] }, { id: 'sales' }] });
    data.widgetMetadata = {
      fieldFormats: {
        day: { dataType: 'DATE', formatString: 'MMM yyyy' },
        sales: { dataType: 'CURRENCY', currencySymbol: '$', formatString: '¤#,##0' },
      },
    };
    expect(data.categoryLabel(0)).toBe('Feb 1970');
    // A tick is abbreviated, and its decimals follow the step rather than the format: 0.25 keeps
    // both digits although the format string has none.
    const tick = (value: number, tickStepSize: number) =>
      data.formatTick(value, { tickMinimum: 0, tickMaximum: value, tickStepSize });
    expect([data.formatValue(12_500), tick(12_500, 500), tick(0.25, 0.25)]).toEqual(['$12,500', '$12.5K', '$0.25']);
  });

  test('works out ranges and sums', () => {
    const data = chartData('STACKED_COLUMN', [
      [3, -2, null],
      [4, -5],
    ]);
    expect(data.axisExtrema()).toEqual({ min: -5, max: 4 });
    // Positive and negative values are stacked apart for each category: 3 + 4 = 7 and -2 - 5 = -7.
    expect(data.stackedAxisExtrema()).toEqual({ min: -7, max: 7 });
    // The running totals are 3 and then 3 - 2 = 1, and the null adds nothing.
    expect(data.seriesSubtotalExtrema(0)).toEqual({ min: 1, max: 3 });
    // A third argument of -1 sums just the negative values, so the 4 is left out.
    expect([data.seriesSum(1), data.seriesSum(1, Axis.Y, -1)]).toEqual([-1, -5]);
    // The limits that a field declares win over its values, which would give 5 here.
    expect(over({ fields: [{ ...numbers(5), min: -1, max: 9 }] }).seriesExtrema(0, Axis.Y, 1)).toEqual({
      min: -1,
      max: 9,
    });
    expect(over({}).axisExtrema()).toEqual({ min: 0, max: 0 });
  });

  test('counts a secondary axis only when a series is on it, which columns never are', () => {
    const data = over({ fields: [numbers(1)] });
    data.chartType = 'LINE_CHART';
    data.configuration = { categoryAxis: { title: 'Month' }, secondaryValueAxis: { title: 'Margin' }, series: [{}] };
    expect([data.axisCount, data.axisName(Axis.X), data.axisName(Axis.Y)]).toEqual([1, 'Month', '']);
    // The series are changed in place, so the count has to be worked out at each reading. With a
    // second axis in use, Axis.X names that axis and the category title is found under -1.
    data.configuration.series = [{ axisAffinity: 1 }];
    expect([data.axisCount, data.axisName(Axis.X), data.axisName(-1)]).toEqual([2, 'Margin', 'Month']);
    data.chartType = 'COLUMN_CHART';
    expect(data.axisCount).toBe(1);
  });

  test('equal records are the same data only in a deep comparison', () => {
    const [a, b] = [chartData('LINE_CHART', [[1]]), chartData('LINE_CHART', [[1]])];
    const { compare } = DynamicChartDataUtil;
    // Without a third argument two objects with equal records differ; false asks for the deep
    // comparison.
    expect([compare(a, b), compare(a, b, false), compare(a, null)]).toEqual([false, true, false]);
  });
});

test('SimpleChartData reads its series along rows or columns', () => {
  const data = new SimpleChartData(
    new DataTable(
      new ArrayTable([
        [2, Number.NaN, 3],
        [4, 5, 6],
      ]),
    ),
  );
  // Each row is a series, and the NaN is left out of the sum: 2 + 3 = 5.
  expect([data.seriesCount, data.maxSeriesLength, data.seriesSum(0), data.value(1, 2)]).toEqual([2, 3, 5, 6]);
  data.chartType = 'SCATTER_CHART';
  // A scatter chart takes the two rows as the x and y of one series.
  expect([data.seriesCount, data.value(0, 0, Axis.X), data.value(0, 0, Axis.Y)]).toEqual([1, 2, 4]);
  Object.assign(data, { chartType: undefined, seriesOrienation: 'COLUMNS' });
  // Column 2 holds 3 and 6, so the end index of `values` is inclusive.
  expect([data.seriesCount, data.values(2, 0, 1)]).toEqual([3, [3, 6]]);
  expect(new SimpleChartData().isValid()).toBe(false);
});
