import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, FieldRecord } from 'platform/engine-protocol/data';
import { firstNumber } from 'qv/data/first-number';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { shortNumber } from 'qv/data/formatters/short-number';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { ComparisonUtil, type Outcome } from 'qv/utils/comparison-util';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** Thresholds are derived from the target, and would otherwise read "414.846K". */
const THRESHOLD_DIGITS = 4;

/** A difference, with a sign either way. That of percentages is in points: 0.05 under "0.0%" reads "+5.0". */
function formatDifference(value: number, format: FieldFormat | undefined): string {
  const digits = { hasPlus: value >= 0 };
  if (!FieldFormat.isPercentage(format)) return NumberFormatter2.format(value, format, digits);
  const formatString = format?.formatString?.replaceAll('%', '');
  return NumberFormatter2.format(value * 100, { ...format, formatString }, digits);
}

/** The numbers and texts of a comparison block. A missing value or target is absent, and what depends on it NaN. */
export class ComparisonData {
  /** Whether `min` and `max` enclose 0. */
  clampAtZero = true;
  comparison?: ComparisonRecord | null;
  widgetMetadata?: WidgetMetadata;
  private record?: DataRecord | null;
  private valueField?: FieldRecord;
  private targetField?: FieldRecord;

  get data(): DataRecord | null | undefined {
    return this.record;
  }

  set data(record: DataRecord | null | undefined) {
    this.record = record;
    const fields = record?.fields ?? [];
    [this.valueField, this.targetField] = fields.slice(PkFieldType.isString(fields[0]?.type) ? 1 : 0);
  }

  get value(): number | undefined {
    return firstNumber(this.valueField);
  }

  get targetValue(): number | undefined {
    return firstNumber(this.targetField);
  }

  /** In the unit of the value, highest first; none without a target. */
  get thresholdValues(): number[] {
    const thresholds = ComparisonUtil.getCalculatedThresholdValues(this.comparison, this.value, this.targetValue);
    return thresholds.filter(Number.isFinite);
  }

  get min(): number | undefined {
    return this.extreme(Math.min);
  }

  get max(): number | undefined {
    return this.extreme(Math.max);
  }

  get variation(): number {
    return this.outcome.figures.DIFFERENCE;
  }

  /** Has the sign of the variation, also against a negative target. */
  get percentVariation(): number {
    return this.outcome.figures.PERCENT_DIFFERENCE * 100;
  }

  get percentOf(): number {
    return this.outcome.figures.PERCENT * 100;
  }

  get formattedValue(): string {
    return NumberFormatter2.format(this.value, this.formatOf(this.valueField));
  }

  get formattedTargetValue(): string {
    return NumberFormatter2.format(this.targetValue, this.formatOf(this.targetField));
  }

  get formattedVariation(): string {
    return formatDifference(this.variation, this.formatOf(this.valueField));
  }

  get valueLabel(): string {
    return this.labelOf(this.valueField);
  }

  get targetValueLabel(): string {
    return this.labelOf(this.targetField);
  }

  /** A figure that is derived from the value, such as a percentage, with the value's own separators. */
  formatDerived(figure: number): string {
    const { thousandSeparator, decimalSeparator } = this.formatOf(this.valueField) ?? {};
    return NumberFormatter2.format(figure, { thousandSeparator, decimalSeparator });
  }

  formatThresholdValue(threshold: number): string {
    return shortNumber(threshold, this.formatOf(this.valueField), THRESHOLD_DIGITS);
  }

  private get outcome(): Outcome {
    return ComparisonUtil.compare(this.comparison, this.value, this.targetValue);
  }

  private extreme(pick: (...values: number[]) => number): number | undefined {
    if (!this.record) return undefined;
    const candidates = [this.value, this.targetValue, ...this.thresholdValues, this.clampAtZero ? 0 : undefined];
    const figures = candidates.filter((figure) => figure !== undefined);
    return figures.length > 0 ? pick(...figures) : undefined;
  }

  private formatOf(field: FieldRecord | undefined): FieldFormat | undefined {
    return field && this.widgetMetadata?.fieldFormats[field.id];
  }

  private labelOf(field: FieldRecord | undefined): string {
    return (field && this.widgetMetadata?.fields[field.id]?.name) ?? '';
  }
}
