/*
 * Reduces an engine record to two numbers, the variations between them and a range for drawing
 * them. `initWithPeliskData` picks the two fields, takes a number from each, has `ComparisonUtil`
 * work out the variations and passes the results to the constructor. The ids, labels and formats
 * come from the same slice of fields, so their positions agree.
 */
import { firstNumber } from 'qv/data/first-number';
import type { PkData } from 'qv/pelisk/pk-data';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import { DoData, type FieldFormatsById, type FieldsById } from 'qv/veveravod/client/dto/do-data';

type Figures = Pick<DoComparisonData, 'value' | 'targetValue' | 'variation' | 'percentVariation' | 'min' | 'max'>;

/** A value and its target. When either is missing it is null, and the variations are NaN. */
export class DoComparisonData extends DoData {
  value: number | null = null;
  targetValue: number | null = null;
  variation = Number.NaN;
  /** As a fraction of the target. */
  percentVariation = Number.NaN;
  min = 0;
  max = 0;

  constructor(figures?: Partial<Figures>) {
    super();
    // The field initializers have already run, so a figure that is left out keeps its default.
    Object.assign(this, figures);
  }

  /** The pair as a chart's one series. */
  get source(): (number | null)[][] {
    return [[this.value, this.targetValue]];
  }

  static initWithPeliskData(data: PkData, fieldsById?: FieldsById, formatsById?: FieldFormatsById): DoComparisonData {
    // A leading text field is passed over: with a string, 120 and 100, the slice starts at 1, so
    // 120 is the value and 100 the target.
    const start = PkFieldType.isString(data.fields[0]?.type) ? 1 : 0;
    const fields = data.fields.slice(start, start + 2);
    const [value, targetValue] = [firstNumber(fields[0]) ?? null, firstNumber(fields[1]) ?? null];
    const { figures } = ComparisonUtil.compare(null, value, targetValue);
    // The 0 in both calls keeps zero within the range, so -5 and 10 give -5 to 10, and 120 and 100
    // give 0 to 120.
    const record = new DoComparisonData({
      value,
      targetValue,
      variation: figures.DIFFERENCE,
      percentVariation: figures.PERCENT_DIFFERENCE,
      min: Math.min(value ?? 0, targetValue ?? 0, 0),
      max: Math.max(value ?? 0, targetValue ?? 0, 0),
    });
    record.fieldIDs = fields.map((field) => field.id);
    record.describeFields(fields, fieldsById, formatsById);
    return record;
  }
}
