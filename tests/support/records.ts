import type { FieldRecord, FieldValue, FormatRecord } from 'platform/engine-protocol/data';

/** A column of an engine record, whose name is its id. It holds texts if its first value is one, else numbers. */
export function field(name: string, values: FieldValue[], format: FormatRecord = {}): FieldRecord {
  const dataType = format.dataType ?? (typeof values[0] === 'string' ? 'STRING' : 'NUMBER');
  return { id: name, name, values, ...format, dataType, type: dataType };
}
