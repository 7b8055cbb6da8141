import {
  Column as ArrowColumn,
  batchType,
  columnFromArray,
  type DataType,
  dictionary,
  float64,
  int8,
  int16,
  int32,
  tableFromColumns,
  tableToIPC,
  uint8,
  uint16,
  uint32,
  utf8,
} from '@uwdata/flechette';
import type { StoredField } from 'engine/model/fields';
import type { Column, Numbers } from 'engine/table/column';
import { type Codes, createCodes, MISSING } from 'engine/table/dimension';
import { isText, type Table } from 'engine/table/table';

/** Beyond this, the codes and the list of the dates would take as much space as the dates themselves. */
const MOST_CODED_DATES = 0xffff;

/**
 * Writes an Arrow stream with one column per field id. Texts and dates are dictionary-coded, and other numbers have the
 * smallest type that holds them all.
 */
export function encodeTable(fields: readonly StoredField[], table: Table): Uint8Array {
  const columns = fields.map((field): [string, ArrowColumn<unknown>] => {
    const column = table.columnOf(field);
    const { dataType } = field.definition;
    if (isText(dataType)) return [field.id, codedColumn(column, utf8())];
    const dateCount = dataType === 'DATE' ? column.dimension.members.length : 0;
    const isCoded = dateCount > 0 && dateCount <= MOST_CODED_DATES;
    return [field.id, isCoded ? codedColumn(column, float64()) : numberColumn(column)];
  });
  const bytes = tableToIPC(tableFromColumns(columns), { format: 'stream' });
  if (!bytes) throw new Error('The table could not be encoded');
  return bytes;
}

function codedColumn(column: Column, valueType: DataType): ArrowColumn<unknown> {
  const { codes, members } = column.dimension;
  const indices = createCodes(codes.length, members.length);
  for (let row = 0; row < codes.length; row++) indices[row] = codes[row] === MISSING ? 0 : codes[row] - 1;
  // Arrow's dictionaries are never empty.
  const entries = columnFromArray(members.length > 0 ? members.slice() : [''], valueType);
  const type = dictionary(valueType, indexType(indices));
  return new ArrowColumn([new (batchType(type))(partsOf(column, type, indices)).setDictionary(entries)]);
}

function indexType(indices: Codes) {
  return indices instanceof Uint8Array ? uint8() : indices instanceof Uint16Array ? uint16() : uint32();
}

function numberColumn(column: Column): ArrowColumn<unknown> {
  const { type, values } = shrink(column.numbers);
  return new ArrowColumn([new (batchType(type))(partsOf(column, type, values))]);
}

function shrink(numbers: Numbers): { type: DataType; values: Numbers } {
  let least = 0;
  let most = 0;
  for (let row = 0; row < numbers.length; row++) {
    const number = numbers[row];
    if (number % 1 !== 0 && !Number.isNaN(number)) return { type: float64(), values: numbers };
    if (number < least) least = number;
    if (number > most) most = number;
  }
  const fits = (bits: number) => least >= -(2 ** (bits - 1)) && most < 2 ** (bits - 1);
  if (fits(8)) return { type: int8(), values: new Int8Array(numbers) };
  if (fits(16)) return { type: int16(), values: new Int16Array(numbers) };
  if (fits(32)) return { type: int32(), values: new Int32Array(numbers) };
  return { type: float64(), values: numbers };
}

/** What an Arrow batch is made of, with a bit for each row that has a value. */
function partsOf(column: Column, type: DataType, values: Codes | Numbers) {
  const { length } = values;
  if (!column.hasGaps) return { length, nullCount: 0, type, validity: new Uint8Array(), values };
  const validity = new Uint8Array(Math.ceil(length / 8));
  let nullCount = length;
  for (let row = 0; row < length; row++) {
    if (column.at(row) === null) continue;
    validity[row >> 3] |= 1 << (row & 7);
    nullCount--;
  }
  return { length, nullCount, type, validity, values };
}
