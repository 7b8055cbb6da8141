import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { FieldDataType, FieldValue } from 'platform/engine-protocol/data';
import { readableText } from 'platform/labelled-link';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { NO_VALUE, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { BlockRecord } from 'qv/veveravod/client/dto/block-record';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';

/** One row of a classic table or of its data bars. */
export interface RowRecord {
  name: string;
  value: FieldValue;
  formattedValue: string;
  /** The ends of the bars' scale, which includes 0. */
  explicitMin: number;
  explicitMax: number;
  showAsBar: boolean;
  style?: DataObjectRecord['style'];
  dataType?: FieldDataType;
}

function textOf(value: FieldValue, format: FieldFormat | null | undefined): string {
  if (format && !PkFieldType.isString(format.dataType)) return NumberFormatter2.format(value, format);
  return readableText(String(value ?? '')) || NO_VALUE;
}

function tableRows(data: DoTableData): RowRecord[] {
  return data.dataByRow.map(([value = null], row) => ({
    name: data.titleOfRow(row) ?? '',
    value,
    formattedValue: textOf(value, data.fieldFormats[row]),
    explicitMin: data.min,
    explicitMax: data.max,
    showAsBar: false,
    dataType: data.fieldFormats[row]?.dataType,
  }));
}

function barRows(data: DoChartData): RowRecord[] {
  const values = (data.seriesData[0] ?? []).map((point) => (typeof point === 'number' ? point : null));
  const explicitMin = values.reduce<number>((least, value) => Math.min(least, value || 0), 0);
  const explicitMax = values.reduce<number>((most, value) => Math.max(most, value || 0), 0);
  return values.map((value, point) => ({
    name: String(data.getCategoryLabelBySeriesAndPointIndex(0, point) ?? ''),
    value,
    formattedValue: textOf(value, data.getFormat(0, point)),
    explicitMin,
    explicitMax,
    showAsBar: true,
  }));
}

/** The rows of a table, or the bars of a chart's first series. */
export function rowRecordsOf(record: BlockRecord | null | undefined, style?: RowRecord['style']): RowRecord[] {
  const rows = record instanceof DoChartData ? barRows(record) : record instanceof DoTableData ? tableRows(record) : [];
  return rows.map((row) => ({ ...row, style }));
}

/** How many rows `rowRecordsOf` gives, in constant time. */
export function rowCountOf(record: BlockRecord | null | undefined): number {
  if (record instanceof DoChartData) return record.seriesData[0]?.length ?? 0;
  return record instanceof DoTableData ? record.numberOfRows : 0;
}

/** Where zero lies and how long the bar is, as fractions of the scale; nothing for a row without a bar. */
export function barOf({ value, explicitMin, explicitMax, showAsBar }: RowRecord) {
  if (!showAsBar || typeof value !== 'number' || !value) return undefined;
  const range = explicitMax - explicitMin;
  return { zero: Math.abs(explicitMin / range), length: Math.abs(value / range), isNegative: value < 0 };
}
