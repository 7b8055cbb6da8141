/*
 * Reduces an engine record to the first value of its first field. The value is kept as it came,
 * while the range is worked out from its number.
 */
import type { FieldValue } from 'platform/engine-protocol/data';
import { firstNumber } from 'qv/data/first-number';
import type { PkData } from 'qv/pelisk/pk-data';
import { DoData, type FieldFormatsById, type FieldsById } from 'qv/veveravod/client/dto/do-data';

/** One value, and a range that encloses it and 0. */
export class DoSingleValueData extends DoData {
  value: FieldValue;
  min: number;
  max: number;

  constructor({ value = null, min = 0, max = 0 }: Partial<Pick<DoSingleValueData, 'value' | 'min' | 'max'>> = {}) {
    super();
    this.value = value;
    this.min = min;
    this.max = max;
  }

  static initWithPeliskData(data: PkData, fieldsById?: FieldsById, formatsById?: FieldFormatsById): DoSingleValueData {
    const fields = data.fields.slice(0, 1);
    // Only the range uses this number: 42 gives 0 to 42, -7 gives -7 to 0, and no number gives 0
    // to 0.
    const number = firstNumber(fields[0]) ?? 0;
    const value = fields[0]?.values[0];
    // A record without fields leaves `value` undefined here, which the constructor's default turns
    // into null.
    const record = new DoSingleValueData({ value, min: Math.min(number, 0), max: Math.max(number, 0) });
    record.fieldIDs = fields.map((field) => field.id);
    record.describeFields(fields, fieldsById, formatsById);
    return record;
  }
}
