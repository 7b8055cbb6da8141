/*
 * Builds an indicator from a small table of four periods and checks what is derived from it:
 * texts, arrow, colour, chart series, period label and headings. The helper fills the item with
 * raw fields and with field objects made from them, and each test then picks a period or chart
 * type and reads the getters. Number formatting, the threshold view and the choice of figure in a
 * tile are checked beside it, without a document or an engine.
 */
import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import type { FieldValue } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import { Comparison } from 'qv/data/comparison';
import { resolved } from 'qv/execution/settled';
import { PkField } from 'qv/pelisk/pk-field';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { headingsOf } from 'qv/widgets/kirvo/kirvo-list-column-headers';
import { ThresholdViewController } from 'qv/widgets/kirvo/threshold-view-controller';
import { chartTypeForTap, figuresOf } from 'qv/widgets/kirvo/tile/tile-figures';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test, vi } from 'vitest';

const { MEASURE, VARIATION, PERCENT } = KirvoChartType;
const GREY = 'rgb(160, 160, 160)';
/**
 * One row per field and one column per period: month, sales, plan, difference, difference as a
 * fraction, and share. April has 120 against 100, hence 20, 0.2 and 1.2. January has no plan, so
 * all that depends on it is null.
 */
const VALUES: FieldValue[][] = [
  ['Jan', 'Feb', 'Mar', 'Apr'],
  [50, 100, 95, 120],
  [null, 100, 100, 100],
  [null, 0, -5, 20],
  [null, 0, -0.05, 0.2],
  [null, 1, 0.95, 1.2],
];

/**
 * The position in the list of ids ties a field to its row of values. Passing '1' as the target
 * makes it the same field id as the measure, which is the case of an indicator compared with
 * itself.
 */
function indicator(comparison: ComparisonRecord = {}, targetId = '2'): KpiItem {
  const ids = ['month', '1', targetId, 'variation', 'percentVariation', 'percent'];
  const names = ['Month', 'Sales', 'Plan'];
  const fields = ids.map((id, at) => ({
    id,
    name: names[at] ?? id,
    dataType: 'NUMBER' as const,
    type: 'NUMBER' as const,
    format: at === 1 ? '#,##0.0' : '0',
    values: VALUES[at],
  }));
  const item = new KpiItem();
  item.comparison = new Comparison({
    comparisonMethod: 'PERCENT_DIFFERENCE',
    valueEvaluationMethod: 'UP_IS_GOOD',
    thresholdValues: [0.1, -0.02],
    ...comparison,
  });
  // The item needs both forms: the raw fields carry the values, and the field objects below are
  // built from the same records.
  item.data = { fields };
  item.fields = fields.map((field) => new PkField(field));
  return item;
}

beforeAll(() => loadStrings());

// With thresholds of 0.1 and -0.02, a change of 0.2 is green, -0.05 red and 0 lies between them.
// Without a target there is no arrow, the colour is grey and the texts are dashes.
test.each([
  { period: 3, texts: ['120.0', '100', '+20.0', '+20%'], trendArrow: 'trend-up', color: 'rgb(117, 227, 0)' },
  { period: 2, texts: ['95.0', '100', '-5.0', '-5%'], trendArrow: 'trend-down', color: 'rgb(255, 25, 0)' },
  { period: 1, texts: ['100.0', '100', '0.0', '0%'], trendArrow: 'trend-down', color: 'rgb(255, 200, 0)' },
  { period: 0, texts: ['50.0', '-', '-', '-'], trendArrow: undefined, color: GREY },
])('period $period reads $texts', ({ period, texts, trendArrow, color }) => {
  const item = Object.assign(indicator(), { selectedValueIndex: period });
  expect([item.formattedBase, item.formattedTarget, item.variation, item.formattedPercent]).toEqual(texts);
  expect([item.trendArrow, item.color]).toEqual([trendArrow, color]);
});

// The fraction is multiplied by 100 and keeps at most two decimals. The sign follows the rounded
// result: -0.00004 is -0.004 percent, which rounds to 0 and loses its minus.
test.each([
  [0.12345, '+12.35'],
  [0.5, '+50'],
  [-0.005, '-0.5'],
  [-0.00004, '0'],
  [12.345, '+1,234.5'],
])('the fraction %d is written as %s', (fraction, text) => {
  expect(KirvoUtil.formatPercentage(fraction)).toBe(text);
});

test('a share of the target is no growth, and a variation that rounds to nothing neither', () => {
  const item = indicator({ comparisonMethod: 'PERCENT' });
  expect([item.formattedPercent, item.percentLabel]).toEqual(['120%', '%']);
  // Floating point leaves tiny remainders in the first two, one below and one above zero, and
  // neither may show a sign.
  expect([0.3 - 0.1 * 3, 0.1 + 0.2 - 0.3, 0.4].map((variation) => KirvoUtil.formatVariation(variation))).toEqual([
    '0',
    '0',
    '+0.4',
  ]);
  // This format already writes its own plus, which must not be doubled.
  const signed = { formatString: '+0;-0' };
  expect([37, 0, -5].map((variation) => KirvoUtil.formatVariation(variation, signed))).toEqual(['+37', '0', '-5']);
});

test("percentages and thresholds take the measure's decimal mark", () => {
  const item = indicator({ thresholdValues: [0.125, -0.02] });
  // The field objects are rebuilt from the raw fields with a decimal comma, so that the item's
  // format carries it.
  item.fields = item.data?.fields.map((field) => new PkField({ ...field, decimalSeparator: ',' })) ?? [];
  expect(KirvoUtil.formatPercentage(0.12345, item.format)).toBe('+12,35');

  // Supplies the ends of the scale directly, so the view can fill in its texts without a query.
  vi.spyOn(item, 'getThresholds').mockReturnValue(resolved({ min: -0.5, max: 0.5 }));
  const { thresholdView } = setProperties(new ThresholdViewController(), { kpiItem: item });
  // Sorted as strings, so the order of the labels in the view does not matter. The thresholds
  // 0.125 and -0.02 and the ends of -0.5 and 0.5 give the four texts.
  expect(thresholdView.el.textContent?.match(/[-\d.,]+%/g)?.sort()).toEqual(['-2,00%', '-50,00%', '12,50%', '50,00%']);
  thresholdView.destroy();
});

test.each([
  { type: MEASURE, comparison: {}, targetId: '2', fields: [1, 2] },
  { type: MEASURE, comparison: {}, targetId: '1', fields: [1] },
  { type: VARIATION, comparison: {}, targetId: '2', fields: [3] },
  { type: PERCENT, comparison: {}, targetId: '2', fields: [4] },
  { type: PERCENT, comparison: { comparisonMethod: 'PERCENT' }, targetId: '2', fields: [5] },
] as const)('chart type $type with $comparison charts the fields $fields', ({ type, comparison, targetId, fields }) => {
  const item = Object.assign(indicator(comparison, targetId), { selectedChartType: type });
  // The numbers in the table are rows of VALUES. A target equal to the measure gives one series
  // and not the same line twice, and a percent chart takes row 4 or row 5 depending on the
  // comparison method.
  expect(item.seriesData).toEqual(fields.map((field) => VALUES[field]));
});

// When members are compared, the target is the period before, so April is set against March. The
// first period has none before it, which leaves a dash and a label with one name.
test.each([
  { comparisonType: 'MEASURE_VS_TARGET_MEASURE', period: 3, label: 'Apr', headings: ['Plan', 'Sales', 'Apr'] },
  { comparisonType: 'MEASURE_VS_TARGET_VALUE', period: 3, label: 'Apr', headings: ['Value', 'Sales', 'Apr'] },
  { comparisonType: 'MEMBER_VS_MEMBER', period: 3, label: 'Mar - Apr', headings: ['Mar', 'Apr', 'Apr'] },
  { comparisonType: 'MEMBER_VS_MEMBER', period: 0, label: 'Jan', headings: ['-', 'Jan', 'Jan'] },
] as const)('$comparisonType in period $period is headed $headings', ({ comparisonType, period, label, headings }) => {
  const item = Object.assign(indicator({ comparisonType }), { selectedValueIndex: period });
  expect(item.periodLabel).toBe(label);
  expect(headingsOf(item, false)).toEqual(headings);
});

test('the compact form toggles its right-hand column, and keeps the chosen figure on top', () => {
  // In the compact form a tap switches between variation and percent, whichever part was hit.
  // Coming from the measure, the last argument decides: false leads to the variation, true to the
  // percentage. In the wide form the tapped part itself is chosen.
  expect(chartTypeForTap('percent', MEASURE, 'compact', false)).toBe(VARIATION);
  expect(chartTypeForTap('variation', VARIATION, 'compact', false)).toBe(PERCENT);
  expect(chartTypeForTap('variation', PERCENT, 'compact', true)).toBe(VARIATION);
  expect(chartTypeForTap('variation', MEASURE, 'compact', true)).toBe(PERCENT);
  expect(chartTypeForTap('percent', MEASURE, 'wide', false)).toBe(PERCENT);

  const item = Object.assign(indicator(), { selectedChartType: PERCENT });
  const { variation, percent } = figuresOf(item, 'compact', true);
  // With percent chosen, the two texts trade places: the slot named variation holds +20% and the
  // other the plain difference, which carries no colour.
  expect(variation).toMatchObject({ text: '+20%', color: item.textColor });
  expect(percent).toEqual({ text: '+20.0' });
});
