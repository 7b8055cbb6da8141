import type { DataRecord, FieldValue, ValueRange } from 'platform/engine-protocol/data';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import { Comparison } from 'qv/data/comparison';
import { ComparisonType } from 'qv/data/comparison-type';
import { type FormatProps, NO_VALUE, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { OrlaniData } from 'qv/data/orlani-data';
import { resolved } from 'qv/execution/settled';
import type { PkField } from 'qv/pelisk/pk-field';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { judgesShare, KpiField, percentFieldOf } from 'qv/widgets/kirvo/data/kpi-field';

interface PeriodTexts {
  base: string;
  target: string;
  variation: string;
}

/** Anything but a number is a gap. */
export const toFigure = (value?: FieldValue): ChartValue => (typeof value === 'string' ? null : value);

/** One indicator for one member: its series, and the figures of the selected period. */
export class KpiItem {
  readonly title = { label: '', base: '', target: '' };
  /** Shared by all records of the indicator, and so always read afresh. */
  comparison = new Comparison();
  selectedValueIndex = 0;
  selectedChartType = KirvoChartType.MEASURE;

  private record?: DataRecord;
  private descriptions: readonly PkField[] = [];
  private texts: PeriodTexts[] = [];
  private thresholdRange?: ValueRange;

  get data(): DataRecord | undefined {
    return this.record;
  }

  /** Selects the last period. */
  set data(record: DataRecord | undefined) {
    this.record = record;
    this.texts = [];
    if (record) this.selectedValueIndex = this.valuesOf(KpiField.BASE).length - 1;
  }

  get fields(): readonly PkField[] {
    return this.descriptions;
  }

  /** Set the comparison first: it decides what the target is called. */
  set fields(fields: readonly PkField[]) {
    this.descriptions = fields;
    this.texts = [];
    const hasFixedTarget = this.comparison.comparisonType === ComparisonType.MEASURE_VS_TARGET_VALUE;
    this.title.base = fields[KpiField.BASE]?.name ?? '';
    this.title.target = hasFixedTarget ? getString('Value') : (fields[KpiField.TARGET]?.name ?? '');
  }

  /** Whether each period's target is the period before it. */
  get comparesPeriods(): boolean {
    return this.comparison.comparisonType === ComparisonType.MEMBER_VS_MEMBER;
  }

  /** The base's format, which the variation shares. */
  get format(): FormatProps | null | undefined {
    return this.descriptions[KpiField.BASE]?.fieldFormat;
  }

  get base(): ChartValue {
    return this.figureOf(KpiField.BASE);
  }

  get target(): ChartValue {
    return this.figureOf(KpiField.TARGET);
  }

  get formattedBase(): string | undefined {
    return this.periodTexts?.base;
  }

  get formattedTarget(): string | undefined {
    return this.periodTexts?.target;
  }

  get variation(): string | undefined {
    return this.periodTexts?.variation;
  }

  get variationPercent(): number | null {
    return this.percentOf(KpiField.PERCENT_VARIATION);
  }

  get percent(): number | null {
    return this.percentOf(KpiField.PERCENT);
  }

  get formattedPercent(): string {
    const { comparison, format } = this;
    const fraction = this.figureOf(percentFieldOf(comparison));
    return isSet(fraction) ? `${KirvoUtil.formatPercentage(fraction, format, judgesShare(comparison))}%` : NO_VALUE;
  }

  get percentLabel(): string {
    return judgesShare(this.comparison) ? '%' : `% ${getString('veveravod_client.Variation')}`;
  }

  get color(): string {
    return KirvoUtil.getAlertColor(this.comparison, this.base, this.target);
  }

  get textColor(): string {
    return KirvoUtil.getAlertTextColor(this.comparison, this.base, this.target);
  }

  /** None for a period that lacks its value or its target. */
  get trendArrow(): string | undefined {
    const { base, target } = this;
    return isSet(base) && isSet(target) ? KirvoUtil.getTrendIcon(base, target) : undefined;
  }

  get xAxisLabels(): string[] {
    return this.record?.fields[KpiField.KEY]?.values.map((label) => String(label ?? '')) ?? [];
  }

  /** The selected period, after the one that it is compared with. */
  get periodLabel(): string {
    const { selectedValueIndex: index, comparesPeriods } = this;
    return this.xAxisLabels.slice(comparesPeriods && index > 0 ? index - 1 : index, index + 1).join(' - ');
  }

  /** Two periods of one measure go by their own names, as the measure's would not tell them apart. */
  get captions(): { base: string; target: string } {
    if (!this.comparesPeriods) return this.title;
    const { xAxisLabels, selectedValueIndex: index } = this;
    return { base: xAxisLabels[index] ?? '', target: xAxisLabels[index - 1] ?? NO_VALUE };
  }

  /** What to chart for the selected chart type. */
  get seriesData(): ChartValue[][] {
    if (!this.record) return [[]];
    if (this.selectedChartType === KirvoChartType.PERCENT) return [this.valuesOf(percentFieldOf(this.comparison))];
    if (this.selectedChartType === KirvoChartType.VARIATION) return [this.valuesOf(KpiField.VARIATION)];
    // Measures have numeric ids. One that is compared with itself comes twice, and is charted once.
    const measures = this.record.fields.slice(KpiField.BASE).filter(({ id }) => id && Number.isFinite(Number(id)));
    return measures.filter(({ id }, at) => id !== measures[at - 1]?.id).map(({ values }) => values.map(toFigure));
  }

  /** The range within which the thresholds may be moved. */
  getThresholds(): JQuery.Promise<ValueRange> {
    if (this.thresholdRange) return resolved(this.thresholdRange);
    return OrlaniData.thresholds(null, this.comparison.id ?? '').done((range) => {
      this.thresholdRange = range;
    });
  }

  private get periodTexts(): PeriodTexts | undefined {
    if (!this.descriptions[KpiField.BASE]) return undefined;
    this.texts[this.selectedValueIndex] ??= {
      base: NumberFormatter2.format(this.base, this.format),
      target: NumberFormatter2.format(this.target, this.descriptions[KpiField.TARGET]?.fieldFormat ?? this.format),
      variation: KirvoUtil.formatVariation(this.figureOf(KpiField.VARIATION), this.format),
    };
    return this.texts[this.selectedValueIndex];
  }

  private valuesOf(field: KpiField): ChartValue[] {
    return this.record?.fields[field]?.values.map(toFigure) ?? [];
  }

  private figureOf(field: KpiField): ChartValue {
    return toFigure(this.record?.fields[field]?.values[this.selectedValueIndex]);
  }

  private percentOf(field: KpiField): number | null {
    const fraction = this.figureOf(field);
    return isSet(fraction) ? KirvoUtil.toPercent(fraction) : null;
  }
}
