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
import type { Column } from 'engine/table/column';
import { type Codes, createCodes, MemberCount, MISSING } from 'engine/table/dimension';
import { type Numbers, shrink } from 'engine/table/numbers';
import { isText, type Table } from 'engine/table/table';

/** Beyond this, the codes and the list of the dates would take as much space as the dates themselves. */
const MOST_CODED_DATES = 0xffff;

/**
 * Writes an Arrow stream with one column per field id. Texts and dates are dictionary-coded, and other numbers have the
 * smallest type that holds them all.
 */
export function encodeTable(fields: readonly StoredField[], table: Table): Uint8Array {
  // The reader counts dates as well as texts.
  const count = new MemberCount();
  const columns = fields.map((field): [string, ArrowColumn<unknown>] => {
    const column = table.columnOf(field);
    const { dataType } = field.definition;
    if (isText(dataType)) return [field.id, codedColumn(column, utf8(), count)];
    const dateCount = dataType === 'DATE' ? column.dimension.members.length : 0;
    const isCoded = dateCount > 0 && dateCount <= MOST_CODED_DATES;
    return [field.id, isCoded ? codedColumn(column, float64(), count) : numberColumn(column)];
  });
  const bytes = tableToIPC(tableFromColumns(columns), { format: 'stream' });
  if (!bytes) throw new Error('The table could not be encoded');
  return bytes;
}

function codedColumn(column: Column, valueType: DataType, count: MemberCount): ArrowColumn<unknown> {
  const { codes, members } = column.dimension;
  const indices = createCodes(codes.length, members.length);
  for (let row = 0; row < codes.length; row++) indices[row] = codes[row] === MISSING ? 0 : codes[row] - 1;
  // Arrow's dictionaries are never empty.
  const entries = columnFromArray(members.length > 0 ? members.slice() : [''], valueType);
  count.add(entries.length);
  const type = dictionary(valueType, indexType(indices));
  return new ArrowColumn([new (batchType(type))(partsOf(column, type, indices)).setDictionary(entries)]);
}

function indexType(indices: Codes) {
  return indices instanceof Uint8Array ? uint8() : indices instanceof Uint16Array ? uint16() : uint32();
}

function numberColumn(column: Column): ArrowColumn<unknown> {
  const { numbers, hasGaps } = column;
  const values = shrink(hasGaps ? numbers.map((number) => (Number.isNaN(number) ? 0 : number)) : numbers);
  const type = numberType(values);
  return new ArrowColumn([new (batchType(type))(partsOf(column, type, values))]);
}

function numberType(values: Numbers): DataType {
  if (values instanceof Float64Array) return float64();
  return values instanceof Int8Array ? int8() : values instanceof Int16Array ? int16() : int32();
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
