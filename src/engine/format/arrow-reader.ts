import { type Column as ArrowColumn, type Batch, Type, tableFromIPC } from '@uwdata/flechette';
import { checkFraming } from 'engine/format/arrow-framing';
import { checkCount, MAX_ROWS } from 'engine/limits';
import type { StoredField } from 'engine/model/fields';
import { CodedColumn, type Column, NumberColumn } from 'engine/table/column';
import { type Codes, createCodes, type Dimension, MemberCodes, MISSING } from 'engine/table/dimension';
import { isNumbers, type Numbers } from 'engine/table/numbers';
import { isText, Table } from 'engine/table/table';
import { sumBy } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';

/** Makes an Arrow value one of the engine's; null where it is missing. */
type Read = (value: unknown) => FieldValue;

const readText: Read = (value) => (typeof value === 'string' && value !== '' ? value : null);
const readNumber: Read = (value) => (typeof value === 'number' && !Number.isNaN(value) ? value : null);
/** Dates and timestamps come in milliseconds. */
const readDate: Read = (value) => (typeof value === 'number' ? value / 1000 : null);

const READERS: Partial<Record<number, Read>> = {
  [Type.Utf8]: readText,
  [Type.LargeUtf8]: readText,
  [Type.Int]: readNumber,
  [Type.Float]: readNumber,
  [Type.Date]: readDate,
  [Type.Timestamp]: readDate,
};

/** An entry of a dictionary that no row has had yet. */
const UNSEEN = -1;

/** What one record batch holds of a column. */
interface Part extends Batch<unknown> {
  dictionary?: ArrowColumn<unknown>;
}

/** Reads an Arrow stream or file. Numbers stay in `bytes` where they can, so the table takes these over. */
export function decodeTable(fields: readonly StoredField[], bytes: Uint8Array): Table {
  const arrow = tableFromIPC(checkFraming(bytes));
  checkCount('rows', arrow.numRows, MAX_ROWS);
  const columns = fields.map(({ id, definition: { dataType } }): [string, Column] => {
    const column: ArrowColumn<unknown> | undefined = arrow.getChild(id);
    if (!column) throw new Error(`there is no column "${id}"`);
    const { type } = column;
    const read = READERS[type.typeId === Type.Dictionary ? type.dictionary.typeId : type.typeId];
    if (!read || (read === readText) !== isText(dataType)) throw new Error(`column "${id}" is not ${dataType}`);
    if (column.length !== arrow.numRows) throw new Error(`column "${id}" has another length than the first`);
    const isCoded = read === readText || type.typeId === Type.Dictionary;
    return [id, isCoded ? new CodedColumn(readCodes(column, read)) : new NumberColumn(readNumbers(column, read))];
  });
  return new Table(arrow.numRows, new Map(columns));
}

function readNumbers(column: ArrowColumn<unknown>, read: Read): Numbers {
  const [first] = column.data;
  if (column.data.length === 1 && column.nullCount === 0 && read === readNumber && isNumbers(first.values)) {
    return first.values;
  }
  const numbers = new Float64Array(column.length);
  let next = 0;
  for (const part of column.data) {
    for (let row = 0; row < part.length; row++) numbers[next++] = Number(read(part.at(row)) ?? Number.NaN);
  }
  return numbers;
}

function readCodes(column: ArrowColumn<unknown>, read: Read): Dimension {
  const parts: readonly Part[] = column.data;
  const members = new MemberCodes();
  const codes = indicesOf(parts) ?? createCodes(column.length, sumBy(parts, entryCountOf));
  let start = 0;
  for (const part of parts) {
    const target = codes.subarray(start, start + part.length);
    if (part.dictionary) readIndices(part, target, (value) => members.codeOf(read(value)));
    else for (let row = 0; row < part.length; row++) target[row] = members.codeOf(read(part.at(row)));
    start += part.length;
  }
  return members.toDimension(codes);
}

const entryCountOf = ({ dictionary, length }: Part): number => dictionary?.length ?? length;

/** The indices of a column in one part. Codes can replace them where there is one to spare, for missing values. */
function indicesOf([part, ...others]: readonly Part[]): Codes | undefined {
  if (others.length > 0 || !part?.dictionary) return undefined;
  const { values } = part;
  const isUnsigned = values instanceof Uint8Array || values instanceof Uint16Array || values instanceof Uint32Array;
  return isUnsigned && entryCountOf(part) < 256 ** values.BYTES_PER_ELEMENT
    ? values.subarray(0, part.length)
    : undefined;
}

/** Fills in the codes of a part's rows. Each entry of its dictionary is looked up once, where it first appears. */
function readIndices(part: Part, codes: Codes, codeOf: (value: unknown) => number): void {
  const { values, nullCount, validity } = part;
  if (values.buffer !== codes.buffer) codes.set(isBig(values) ? Array.from(values, Number) : values);
  // Stands for a missing value until all indices are replaced.
  const noIndex = entryCountOf(part);
  const codeByIndex = new Int32Array(noIndex + 1).fill(UNSEEN);
  codeByIndex[noIndex] = MISSING;
  if (nullCount > 0) {
    for (let row = 0; row < codes.length; row++) if (!(validity[row >> 3] & (1 << (row & 7)))) codes[row] = noIndex;
  }
  for (let row = translate(codes, codeByIndex, 0); row < codes.length; row = translate(codes, codeByIndex, row)) {
    codeByIndex[codes[row]] = codeOf(part.at(row));
  }
}

/** Replaces indices by codes, up to the first index without one. Kept free of calls, which would halve its speed. */
function translate(indices: Codes, codeByIndex: Int32Array, start: number): number {
  for (let row = start; row < indices.length; row++) {
    const code = codeByIndex[indices[row]];
    if (code === UNSEEN) return row;
    indices[row] = code;
  }
  return indices.length;
}

function isBig(values: Part['values']): values is BigInt64Array | BigUint64Array {
  return values instanceof BigInt64Array || values instanceof BigUint64Array;
}
