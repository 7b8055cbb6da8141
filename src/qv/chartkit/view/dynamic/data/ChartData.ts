import type { FieldRecord, FieldValue } from 'platform/engine-protocol/data';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { BaseChartData } from 'qv/chartkit/view/dynamic/data/base-chart-data';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

export type ChartField = Partial<FieldRecord>;

/**
 * What a chart reads of an engine record. The fields are an optional label field and then the series, or a label field
 * before each series. Scatter and bubble series may each be a child instead.
 */
export interface ChartRecord {
  fields?: ChartField[];
  children?: ChartRecord[];
}

const isLabel = (field: ChartField | undefined): boolean => field !== undefined && !PkFieldType.isValue(field.dataType);
const firstValueField = (fields: ChartField[]): number => (isLabel(fields[0]) ? 1 : 0);
const isPaired = (fields: ChartField[]): boolean => isLabel(fields[2]);
const toChartValue = (value: FieldValue | undefined): ChartValue => (typeof value === 'string' ? Number.NaN : value);

/** Chart data over an engine record, which is read in place. Fill it once; new data means a new object. */
export class ChartData extends BaseChartData<ChartRecord> {
  widgetMetadata?: Pick<WidgetMetadata, 'fieldFormats'> | null;

  protected readonly valueAxes = [Axis.Y, Axis.Z] as const;

  get seriesCount(): number {
    const { children, fields = [] } = this.data ?? {};
    if (children) return children.length;
    const valueFields = isPaired(fields) ? fields.length / 2 : fields.length - firstValueField(fields);
    return Math.floor(valueFields / this.dimensions);
  }

  value(series: number, index: number, axis: AxisId = Axis.Y): ChartValue {
    return toChartValue(this.valueField(series, axis).values?.[index]);
  }

  values(series: number, first: number, last: number, axis: AxisId = Axis.Y): ChartValue[] {
    return (this.valueField(series, axis).values ?? []).slice(first, last + 1).map(toChartValue);
  }

  seriesLength(series: number, axis: AxisId = Axis.Y): number {
    return this.valueField(series, axis).values?.length ?? 0;
  }

  /** The range that the engine sent with a field is taken as it is, whatever the sign. */
  override seriesExtrema(series: number, axis: AxisId = Axis.Y, sign = 0): Extrema | null {
    const { min, max } = this.valueField(series, axis);
    return min != null && max != null ? new Extrema(min, max) : super.seriesExtrema(series, axis, sign);
  }

  override axisName(axis: number): string {
    const isCategoryAxis = axis === Axis.X && this.axisCount < 2;
    return (isCategoryAxis ? this.configuration?.categoryAxis?.title : super.axisName(axis)) ?? '';
  }

  /** The format of one value, which in a chart of measures is its own. Totals past the last value have the series'. */
  formatAt(series: number, index: number, axis: AxisId = Axis.Y): FormatProps | undefined {
    const { id = '', measureIds } = this.valueField(series, axis);
    return this.widgetMetadata?.fieldFormats[measureIds?.[index] ?? id];
  }

  /** A date is written in its field's format. */
  categoryLabel(index: number): string | undefined {
    const field = this._field(0, 0, true);
    const label = field?.values?.[index] ?? undefined;
    if (typeof label !== 'number') return label;
    return NumberFormatter2.format(label, this.widgetMetadata?.fieldFormats[field?.id ?? ''] ?? field);
  }

  /** The field with one of a series' numbers, or with its labels. */
  _field(series: number, valueIndex: number, label = false): ChartField | undefined {
    const { dimensions } = this;
    const children = dimensions > 1 ? this.data?.children : undefined;
    const fields = (children ? children[series] : this.data)?.fields ?? [];
    const paired = !children && isPaired(fields);
    if (label) {
      const field = fields[paired ? 2 * series : 0];
      return isLabel(field) ? field : undefined;
    }
    if (dimensions > 1) return fields[firstValueField(fields) + (children ? 0 : series * dimensions) + valueIndex];
    return fields[paired ? 2 * series + 1 : firstValueField(fields) + series];
  }

  protected formatOf(series: number, axis: AxisId): FormatProps | undefined {
    const { id = '' } = this.valueField(series, axis);
    return this.widgetMetadata?.fieldFormats[id];
  }

  private valueField(series: number, axis: AxisId): ChartField {
    const valueIndex = this._getValueAxisIndex(axis);
    const field = this._field(series, valueIndex);
    if (!field) throw new Error(`No field available for Series: ${series} Axis: ${valueIndex}`);
    return field;
  }
}
