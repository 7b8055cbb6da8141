/*
 * Judges values against targets and checks the level, the computed limits, the colours and the
 * formatted texts. A comparison record names a method, a direction and two thresholds, the first
 * for good and the second for fair; what passes neither is bad. Records are written by hand or
 * taken from an unpacked document, and the same rules judge both. ComparisonData then works from
 * fields, finding the value and the target itself. Colour tests set the theme on the shared
 * ThemeManager first, since AlertType follows the current skin.
 */
import { unpackDocument } from 'engine/format/pack';
import { comparisonRecord } from 'engine/model/comparisons';
import { NumberColumn } from 'engine/table/column';
import { Grouping } from 'engine/table/grouping';
import { Tally } from 'engine/table/tally';
import { range, uniq } from 'es-toolkit';
import type {
  ComparisonMethodName,
  ComparisonRecord,
  ValueEvaluationName,
} from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { AlertType } from 'qv/data/alert-type';
import { ComparisonData } from 'qv/data/comparison-data';
import { Contrast, contrastOf } from 'qv/styles/contrast';
import { Theme } from 'qv/styles/theme';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { packFixture, shop } from 'support/document-fixtures';
import { field } from 'support/records';
import { expect, test } from 'vitest';

/**
 * Without boundaries a value exactly on a threshold misses it; '=' lets it count.
 */
const rules = (
  comparisonMethod: ComparisonMethodName,
  valueEvaluationMethod: ValueEvaluationName,
  thresholdValues: number[],
  thresholdBoundaries?: string[],
): ComparisonRecord => ({ comparisonMethod, valueEvaluationMethod, thresholdValues, thresholdBoundaries });

test.each([
  { comparison: rules('PERCENT_DIFFERENCE', 'UP_IS_GOOD', [1, 0.5]), values: [300, 180, 150], levels: 'good fair bad' },
  {
    comparison: rules('PERCENT_DIFFERENCE', 'UP_IS_GOOD', [1, 0.5], ['=', '=']),
    values: [200, 150],
    levels: 'good fair',
  },
  { comparison: rules('PERCENT', 'MIDDLE_IS_GOOD', [0.2, 0.1]), values: [95, 85, 130], levels: 'good fair bad' },
  { comparison: rules('DIFFERENCE', 'DOWN_IS_GOOD', [10, 5]), values: [103, 106, 112], levels: 'good fair bad' },
  { comparison: rules('DIFFERENCE', 'DOWN_IS_GOOD', [10, 5]), values: [null, Number.NaN], levels: 'neutral neutral' },
  { comparison: rules('DIFFERENCE', 'UP_IS_GOOD', []), values: [1], levels: 'neutral' },
  { comparison: rules('DIFFERENCE', 'NEUTRAL', [10, 5]), values: [1], levels: '' },
])('against 100, $values are $levels', ({ comparison, values, levels }) => {
  // 180 is 0.8 above 100 and so between the limits 0.5 and 1: fair. 150 lies exactly on 0.5, which
  // is bad without '=' and fair with it. In the middle method the distance from the target counts,
  // so 95 is off by 0.05 and good, while 130 is off by 0.3 and bad. No number or no thresholds
  // gives neutral, but the NEUTRAL direction gives no level at all.
  expect(values.map((value) => ComparisonUtil.getComparisonAlert(comparison, value, 100)).join(' ')).toBe(levels);
});

// The difference is divided by the size of the target, so its sign still tells better from worse
// below zero: -300 against -200 is -0.5. The plain ratio there is 1.5 and would look good, yet it
// must be judged bad. With a target of 0 there is no percentage, and the sign of the difference
// decides; without a target the level is neutral.
test.each([
  { value: -300, target: -200, percents: [-0.5, 1.5], levels: 'bad bad' },
  { value: -105, target: -100, percents: [-0.05, 1.05], levels: 'fair fair' },
  { value: -50, target: -100, percents: [0.5, 0.5], levels: 'good good' },
  { value: 2, target: 0, percents: [Number.NaN, Number.NaN], levels: 'good good' },
  { value: -2, target: 0, percents: [Number.NaN, Number.NaN], levels: 'bad bad' },
  { value: 0, target: 0, percents: [Number.NaN, Number.NaN], levels: 'good good' },
  { value: 0, target: null, percents: [Number.NaN, Number.NaN], levels: 'neutral neutral' },
])('$value against $target is $levels, whichever percentage judges it', ({ value, target, percents, levels }) => {
  // Both records describe the same bands for a positive target, as a ratio is the difference plus
  // 1: 0 matches 1, and -0.1 matches 0.9.
  const byDifference = rules('PERCENT_DIFFERENCE', 'UP_IS_GOOD', [0, -0.1], ['=', '=']);
  const byRatio = rules('PERCENT', 'UP_IS_GOOD', [1, 0.9], ['=', '=']);
  const outcomes = [byDifference, byRatio].map((comparison) => ComparisonUtil.compare(comparison, value, target));
  const [{ figures }] = outcomes;
  expect([figures.PERCENT_DIFFERENCE, figures.PERCENT]).toEqual(percents);
  expect(outcomes.map(({ alert }) => alert).join(' ')).toBe(levels);
});

test.each([
  { comparisonMethod: 'PERCENT_DIFFERENCE', valueEvaluationMethod: 'UP_IS_GOOD', thresholdValues: [0, -0.05] },
  { comparisonMethod: 'PERCENT_DIFFERENCE', valueEvaluationMethod: 'DOWN_IS_GOOD', thresholdValues: [0.05, 0] },
  { comparisonMethod: 'PERCENT_DIFFERENCE', valueEvaluationMethod: 'MIDDLE_IS_GOOD', thresholdValues: [0.05, 0] },
  { comparisonMethod: 'PERCENT', valueEvaluationMethod: 'UP_IS_GOOD', thresholdValues: [1, 0.95] },
  { comparisonMethod: 'PERCENT', valueEvaluationMethod: 'DOWN_IS_GOOD', thresholdValues: [1.05, 1] },
  { comparisonMethod: 'PERCENT', valueEvaluationMethod: 'MIDDLE_IS_GOOD', thresholdValues: [0.05, 0] },
] as const)(
  'a document judges amounts on a border by the better band: $comparisonMethod, $valueEvaluationMethod',
  async (comparison) => {
    // The cases are read-only because of 'as const', so the thresholds are copied into an ordinary
    // array.
    const source = { ...comparison, thresholdValues: [...comparison.thresholdValues] };
    const toPlan = { id: 'toPlan', type: 'COMPARISON' as const, measures: ['sales', 'plan'], comparison: source };
    const { model } = await unpackDocument(packFixture(shop({ dataObjects: [toPlan], columns: ['toPlan'] })));
    // The source names no boundaries; the record made from the document has to put a value on the
    // border into the better band.
    const record = comparisonRecord(model.dataObject('toPlan'));

    const percent = comparison.valueEvaluationMethod === 'UP_IS_GOOD' ? 95 : 105;
    // Shares such as 95 percent of n are rarely exact in binary, and for some n the quotient falls
    // just beside the border. Running through 1 to 4999 and keeping the distinct levels shows a
    // single stray result.
    const levelsAt = (share: number) =>
      uniq(range(1, 5000).map((n) => ComparisonUtil.getComparisonAlert(record, (n * share) / 100, n)));
    expect([levelsAt(100), levelsAt(percent)]).toEqual([['good'], ['fair']]);
  },
);

test('a sum of a million prices meets its target, and misses one that is a dollar higher', () => {
  const comparison = rules('DIFFERENCE', 'UP_IS_GOOD', [0], ['=']);
  const prices = new NumberColumn(new Float64Array(1_000_000).fill(1234.56));
  // All rows share group 0. 1234.56 has no exact binary form, so adding it a million times naively
  // drifts away from 1,234,560,000 and could miss a target that is met exactly.
  const sum = Tally.of(prices, 'sum', Grouping.of(new Uint8Array(1_000_000), 1)).valueAt(0);
  const levels = [1_234_560_000, 1_234_560_001].map((target) =>
    ComparisonUtil.getComparisonAlert(comparison, Number(sum), target),
  );
  expect(levels).toEqual(['good', 'bad']);
  expect(Number(sum).toFixed(2)).toBe('1234560000.00');
});

test.each([
  { comparison: rules('PERCENT_DIFFERENCE', 'UP_IS_GOOD', [1, 0.5]), target: -200, thresholds: [0, -100] },
  { comparison: rules('PERCENT_DIFFERENCE', 'MIDDLE_IS_GOOD', [1, 0.5]), target: 200, thresholds: [400, 300, 100, 0] },
  { comparison: rules('PERCENT', 'UP_IS_GOOD', [1, 0.5]), target: -200, thresholds: [-200, -300] },
  { comparison: rules('DIFFERENCE', 'DOWN_IS_GOOD', [10, -5]), target: 200, thresholds: [210, 195] },
])('a target of $target has the thresholds $thresholds', ({ comparison, target, thresholds }) => {
  // Shares are taken of the target's size and added to it: for -200, a share of 1 gives -200 + 200
  // = 0 and 0.5 gives -100. A ratio counts from 1, so 0.5 gives -200 - 100 = -300. The middle
  // method has limits on both sides, listed from highest to lowest.
  expect(ComparisonUtil.getCalculatedThresholdValues(comparison, 0, target)).toEqual(thresholds);
});

test.each([
  { skin: 'white', colors: ['#E5B010', '#DFDFDF', 0xd2d2d2] },
  { skin: 'black', colors: ['#FFCB0D', '#BFBFBF', 0xd2d2d2] },
])('alert colours follow the $skin skin', ({ skin, colors }) => {
  ThemeManager.getInstance().theme = setProperties(new Theme(), { skin });
  // Taken off its class, so getColor must work without this. With false as the second argument it
  // returns a string, otherwise a number.
  const { getColor } = AlertType;
  expect([getColor('fair', false), getColor('fair', false, true), getColor('neutral_negative')]).toEqual(colors);
});

test.each([
  { skin: 'white', background: 0xffffff },
  { skin: 'black', background: 0x222222 },
])('alert texts have a contrast of 4.5 on the $skin skin', ({ skin, background }) => {
  ThemeManager.getInstance().theme = setProperties(new Theme(), { skin });
  for (const level of ['good', 'fair', 'bad', 'neutral', undefined] as const) {
    // The leading # is cut off before the rest is read as hexadecimal. An undefined level needs a
    // readable colour as well.
    const color = Number.parseInt(AlertType.getTextColor(level).slice(1), 16);
    expect(contrastOf(color, background), level).toBeGreaterThanOrEqual(Contrast.SMALL_TEXT);
  }
});

test('a comparison of percentages skips its label and gives only their difference in points', () => {
  const fields = [field('Region', ['North']), field('Margin', [0.25], { format: '0.0%' }), field('Goal', [0.2])];
  const data = new ComparisonData();
  data.data = { fields };
  data.widgetMetadata = new WidgetMetadata({ dataSources: [{ fields }] });
  data.comparison = rules('DIFFERENCE', 'UP_IS_GOOD', [0.3, -0.1]);
  // Region holds text and is passed over, so Margin is the value and Goal the target. 0.25 less
  // 0.2 is 5 points, written with the one decimal of the value's format but without a percent
  // sign.
  expect([data.valueLabel, data.formattedValue, data.formattedVariation]).toEqual(['Margin', '25.0%', '+5.0']);
  // The thresholds lie at 0.2 + 0.3 = 0.5 and 0.2 - 0.1 = 0.1. The lower end is pulled down to 0
  // until clampAtZero is switched off.
  expect([data.min, data.max]).toEqual([0, 0.5]);
  data.clampAtZero = false;
  expect(data.min).toBe(0.1);
});

test.each([
  [37, '+37'],
  [0, '+0'],
  [-5, '-5'],
])('the difference %d has one sign, also in a format with a sign', (value, text) => {
  // The format writes a plus itself, so adding another in front would give ++37.
  const fields = [field('Change', [value], { format: '+0;-0' }), field('Goal', [0])];
  const data = new ComparisonData();
  data.data = { fields };
  data.widgetMetadata = new WidgetMetadata({ dataSources: [{ fields }] });
  expect(data.formattedVariation).toBe(text);
});

test('a percentage is written with the separators of the value beside it', () => {
  const fields = [field('Umsatz', [1], { decimalSeparator: ',', thousandSeparator: '.' }), field('Plan', [1])];
  const data = new ComparisonData();
  data.data = { fields };
  data.widgetMetadata = new WidgetMetadata({ dataSources: [{ fields }] });
  // The separators come from Umsatz, the value field; Plan sets none.
  expect(data.formatDerived(1106.83)).toBe('1.106,83');
});
