/*
 * Turns columns of raw values into an Arrow stream and turns such bytes back into the engine's
 * table. Writing picks a type for each field from its data type. Reading checks the framing before
 * the bytes are parsed, then matches columns to fields by id and sends each down one of two paths:
 * texts are gathered into a dimension of codes, numbers into an array of doubles in which NaN
 * marks a gap.
 */
import {
  type Column as ArrowColumn,
  columnFromArray,
  dictionary,
  float64,
  int32,
  Type,
  tableFromColumns,
  tableFromIPC,
  tableToIPC,
  uint8,
  uint16,
  utf8,
} from '@uwdata/flechette';
import { checkFraming } from 'engine/format/arrow-framing';
import type { StoredField } from 'engine/model/fields';
import { type Column, NumberColumn, TextColumn } from 'engine/table/column';
import { type Dimension, DimensionBuilder } from 'engine/table/dimension';
import { isText, type RawColumns, Table } from 'engine/table/table';
import type { FieldValue } from 'platform/engine-protocol/data';

/** Writes an Arrow stream with one column per field id: texts dictionary-coded, numbers and unix seconds as doubles. */
export function encodeTable(fields: readonly StoredField[], columns: RawColumns): Uint8Array {
  const encoded = fields.map(({ id, definition }) => {
    const values = columns.get(id) ?? [];
    const type = isText(definition.dataType) ? dictionary(utf8(), indexType(values)) : float64();
    return [id, columnFromArray(values, type)] as const;
  });
  const bytes = tableToIPC(tableFromColumns(Object.fromEntries(encoded)), { format: 'stream' });
  if (!bytes) throw new Error('The table could not be encoded');
  return bytes;
}

function indexType(values: readonly FieldValue[]) {
  const { size } = new Set(values);
  // The size counts a null among the values too, so it errs towards the wider type. 255 distinct
  // values fit codes 0 to 254 in a byte, while 256 already take two.
  return size <= 0xff ? uint8() : size <= 0xffff ? uint16() : int32();
}

/** Reads an Arrow stream or file. Columns of doubles stay in `bytes`, which the table takes over. */
export function decodeTable(fields: readonly StoredField[], bytes: Uint8Array): Table {
  const arrow = tableFromIPC(checkFraming(bytes));
  const columns = new Map<string, Column>();
  for (const { id, definition } of fields) {
    const column: ArrowColumn<unknown> | undefined = arrow.getChild(id);
    if (!column) throw new Error(`there is no column "${id}"`);
    const { type } = column;
    // A coded column's own type says only that it is a dictionary, so the type of its entries
    // decides.
    const { typeId } = type.typeId === Type.Dictionary ? type.dictionary : type;
    const holdsTexts = typeId === Type.Utf8 || typeId === Type.LargeUtf8;
    if (holdsTexts !== isText(definition.dataType)) throw new Error(`column "${id}" is not ${definition.dataType}`);
    if (column.length !== arrow.numRows) throw new Error(`column "${id}" has another length than the first`);
    // Dates and timestamps arrive in milliseconds, and the table keeps seconds: 1500 becomes 1.5.
    const unitsPerValue = typeId === Type.Date || typeId === Type.Timestamp ? 1000 : 1;
    columns.set(
      id,
      holdsTexts ? new TextColumn(readTexts(column)) : new NumberColumn(readNumbers(column, unitsPerValue)),
    );
  }
  return new Table(arrow.numRows, columns);
}

function readTexts(column: ArrowColumn<unknown>): Dimension {
  const builder = new DimensionBuilder(column.length);
  for (const batch of column.data) {
    // Where the batch has a dictionary of its own, each of its texts is looked up once.
    const keys = batch.type.typeId === Type.Dictionary && batch.nullCount === 0 ? batch.values : undefined;
    // Starts afresh with each batch, as the same key may stand for another text in the next one.
    const codeByKey: number[] = [];
    for (let row = 0; row < batch.length; row++) {
      // Without usable keys the row serves as its own key, so each row is looked up.
      const key = keys ? Number(keys[row]) : row;
      codeByKey[key] ??= builder.codeOf(toText(batch.at(row)));
      builder.append(codeByKey[key]);
    }
  }
  return builder.build();
}

function toText(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}

function readNumbers(column: ArrowColumn<unknown>, unitsPerValue: number): Float64Array {
  const stored = column.data.length === 1 ? column.data[0].values : undefined;
  const inPlace = stored instanceof Float64Array && stored.length === column.length;
  if (inPlace && column.nullCount === 0) return stored;
  // Doubles with gaps are overwritten where they lie. That works because each row is read before
  // it is written.
  const numbers = inPlace ? stored : new Float64Array(column.length);
  for (let row = 0; row < numbers.length; row++) {
    const value = column.at(row);
    numbers[row] = typeof value === 'number' ? value / unitsPerValue : Number.NaN;
  }
  return numbers;
}
