import type { FieldRecord } from 'platform/engine-protocol/data';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { shortNumber } from 'qv/data/formatters/short-number';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

/** The field of a series, among those of a record that may begin with labels. Members as series share one. */
export function measureOf(
  fields: readonly Partial<FieldRecord>[] = [],
  series: number,
): Partial<FieldRecord> | undefined {
  const measures = fields.filter(({ dataType }) => PkFieldType.isValue(dataType));
  return measures[series] ?? measures[0];
}

/** A value beside a micro chart, in the unit of its field. */
export function microChartLabel(value: number, format: FormatProps | null | undefined, isAbbreviated: boolean): string {
  return isAbbreviated ? shortNumber(value, format) : NumberFormatter2.format(value, format);
}
