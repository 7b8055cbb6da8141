import type { FieldRecord } from 'platform/engine-protocol/data';

/** A field's first value, when it is a number. */
export function firstNumber(field: Pick<FieldRecord, 'values'> | undefined): number | undefined {
  const value = field?.values[0];
  return typeof value === 'number' ? value : undefined;
}
