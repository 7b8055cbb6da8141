/*
 * Holds a table's titles and values, readable by column or by row. The columns in `data` are the
 * source, and the constructor derives `dataByRow` from them once. `initWithPeliskData` turns a
 * record into a table of one column, with a row for each field.
 */
import { range } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';
import { firstNumber } from 'qv/data/first-number';
import type { PkData } from 'qv/pelisk/pk-data';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { DoData, type FieldFormatsById, type FieldsById } from 'qv/veveravod/client/dto/do-data';

type Contents = Pick<DoTableData, 'rows' | 'columns' | 'data' | 'min' | 'max'>;

/** A table with titled rows and columns. */
export class DoTableData extends DoData {
  /** The rows' titles. */
  readonly rows: (string | undefined)[] = [];
  /** The columns' titles. */
  readonly columns: string[] = [];
  /** The values by column, then row. */
  readonly data: FieldValue[][] = [];
  readonly dataByRow: FieldValue[][];
  min = 0;
  max = 0;

  constructor(contents?: Partial<Contents>) {
    super();
    Object.assign(this, contents);
    // This must follow the assignment, since it reads the `rows` and `data` just put in place.
    // Three rows with data [[5, 7, 9]] give [[5], [7], [9]]. It is a snapshot, so a later change
    // to `data` does not reach it.
    this.dataByRow = range(this.numberOfRows).map((row) => this.data.map((column) => column[row]));
  }

  /** One row per field, in a single column. A field's own name and format win over the document's. */
  static initWithPeliskData(
    data?: PkData | null,
    fieldsById?: FieldsById,
    formatsById?: FieldFormatsById,
  ): DoTableData {
    const fields = data?.fields ?? [];
    const values = fields.map((field) => field.values[0]);
    // Fields that are not values still get a row, but they have no part in the range.
    const numbers = fields.filter((field) => PkFieldType.isValue(field.type)).map((field) => firstNumber(field) ?? 0);
    const record = new DoTableData({
      rows: fields.map(({ id, name }) => name || fieldsById?.[id ?? '']?.name),
      data: [values],
      min: Math.min(0, ...numbers),
      max: Math.max(0, ...numbers),
    });
    record.fieldLabels = [...record.rows];
    record.fieldFormats = fields.map(({ id, fieldFormat }) => fieldFormat ?? formatsById?.[id ?? '']);
    // This also holds when there are no fields, so a missing record gives a null table.
    record.isNull = values.every((value) => value == null);
    return record;
  }

  get dataByCol(): FieldValue[][] {
    return this.data;
  }

  get numberOfColumns(): number {
    // Counted from the values and not from the titles: a table made from a record has one column
    // although `columns` is empty.
    return this.data.length;
  }

  get numberOfRows(): number {
    return this.rows.length;
  }

  titleOfRow(index: number): string | undefined {
    return this.rows[index];
  }

  titleOfCol(index: number): string | undefined {
    return this.columns[index];
  }

  dataByColumnAndRow(column: number, row: number): FieldValue {
    // The column has to exist, or the second index throws; a row past the end gives undefined.
    return this.data[column][row];
  }
}
