/*
 * Columns are written to Arrow bytes with flechette and read back through decodeTable, so the
 * decoder is checked against an independent encoder. Ordinary values make the round trip in
 * streams and files and must come back as numbers, texts or seconds. Other batches are assembled
 * from hand-made buffers, which lets their lengths, offsets, indices and null counts disagree;
 * those must be refused with a message that names the column.
 */
import {
  Column as ArrowColumn,
  batchType,
  bool,
  columnFromArray,
  type DataType,
  dateDay,
  dateMillisecond,
  decimal,
  decimal32,
  dictionary,
  float16,
  float32,
  int8,
  int32,
  int64,
  largeUtf8,
  nullType,
  struct,
  TimeUnit,
  tableFromColumns,
  tableToIPC,
  timestamp,
  uint8,
  uint32,
  uint64,
  utf8,
  utf8View,
} from '@uwdata/flechette';
import { decodeTable } from 'engine/format/arrow-reader';
import type { FieldDescription } from 'engine/format/description';
import { Fields } from 'engine/model/fields';
import { range } from 'es-toolkit';
import { expect, test } from 'vitest';

type Columns = Record<string, ArrowColumn<unknown>>;

function write(columns: Columns, format: 'stream' | 'file' = 'stream'): Uint8Array {
  return tableToIPC(tableFromColumns(columns), { format }) ?? new Uint8Array();
}

/** The values that a field finds in the column "it". */
function read(bytes: Uint8Array, dataType: FieldDescription['dataType'], timeZone?: string) {
  // The table's column is called "it", like the id; the name "It" differs, so a lookup by name
  // would find nothing.
  const [field] = new Fields([{ id: 'it', name: 'It', dataType, timeZone }]).stored;
  const table = decodeTable([field], bytes);
  // Rows are fetched one by one over the full row count, so the reading crosses from batch to
  // batch where a column has several.
  return range(table.rowCount).map((row) => table.columnOf(field).at(row));
}

/** A column of three rows, made of buffers that may contradict each other. */
function raw(type: DataType, parts: object, entries?: ArrowColumn<unknown>): Columns {
  // The parts are spread last and so replace the defaults: three rows, no nulls, an empty validity
  // bitmap. A test names just the buffers or counts that it wants to be wrong.
  const batch = new (batchType(type))({ type, length: 3, nullCount: 0, validity: new Uint8Array(), ...parts });
  return { it: new ArrowColumn([entries ? batch.setDictionary(entries) : batch]) };
}

/** Three rows as indices to texts. */
function coded(texts: string[], indices: number[], parts: object = {}): Columns {
  // With two entries to a batch, a dictionary of three texts is made of two batches, while one of
  // two texts has a single batch.
  const entries = columnFromArray(texts, utf8(), { maxBatchRows: 2 });
  // Signed 64-bit indices can hold -1, which a test uses as an index before the first entry.
  const values = BigInt64Array.from(indices, BigInt);
  return raw(dictionary(entries.type, int64()), { values, ...parts }, entries);
}

/** Views of texts that are stored one after the other; short ones are in the views themselves. */
function views(texts: string[]) {
  // An Arrow view takes 16 bytes: the length at 0, then either up to 12 bytes of text at 4, or a
  // prefix at 4, a buffer number at 8 and an offset at 12. Prefix and buffer number stay zero
  // here, so long texts refer to the first buffer.
  const values = new Uint8Array(16 * texts.length);
  const view = new DataView(values.buffer);
  const data = new TextEncoder().encode(texts.join(''));
  let start = 0;
  texts.forEach((text, row) => {
    // The length is in UTF-16 units but serves as a byte count, so the texts must be ASCII.
    view.setInt32(16 * row, text.length, true);
    // This has to come before the copying below: a text of 9 to 12 bytes extends over the place of
    // the offset and must overwrite it.
    view.setInt32(16 * row + 12, start, true);
    if (text.length <= 12) values.set(data.subarray(start, start + text.length), 16 * row + 4);
    start += text.length;
  });
  return { values, data: [data] };
}

const DAY = 86_400;
/**
 * Noon of day 20,000 plus a quarter of a second, in milliseconds. Read as a day it falls back to
 * 20,000 * DAY; read as a timestamp in milliseconds or finer it keeps the .25.
 */
const NOON = (20_000.5 * DAY + 0.25) * 1000;

// The last element of a case is what should be read, and may be left out if it equals what was
// written. It differs where units change (5000 ms are 5 s), where decimals are given unscaled
// (1125n with three decimals is 1.125), and for an empty text, which reads as null. The half float
// 2 ** -15 is below the smallest normal one, and 2 ** 32 - 1 would be -1 if the sign were
// mistaken.
test.each<[string, DataType, FieldDescription['dataType'], unknown[], unknown[]?]>([
  ['64-bit integers', int64(), 'NUMBER', [-1, null, 2 ** 40, -(2 ** 33) - 1]],
  ['unsigned integers', uint32(), 'NUMBER', [2 ** 32 - 1, null, 0]],
  ['unsigned 64-bit integers', uint64(), 'NUMBER', [2 ** 63, 5, null]],
  ['half floats', float16(), 'NUMBER', [-1.5, null, 0, 2 ** -15, 1024]],
  ['floats', float32(), 'CURRENCY', [0.25, null, -8]],
  ['a database’s decimals', decimal(38, 2), 'NUMBER', [114.37, null, -0.01, 4e9]],
  ['small decimals', decimal32(9, 3), 'NUMBER', [1125n, null, -2000n], [1.125, null, -2]],
  ['texts', utf8(), 'STRING', ['Å', null, '', 'b'], ['Å', null, null, 'b']],
  ['texts with 64-bit offsets', largeUtf8(), 'STRING', ['Å', null, 'a longer text']],
  ['texts in a dictionary', dictionary(utf8(), int8()), 'STRING', ['a', null, 'b', 'a', 'c']],
  ['days', dateDay(), 'DATE', [NOON, null, 0], [20_000 * DAY, null, 0]],
  ['dates in milliseconds', dateMillisecond(), 'DATE', [-DAY * 1000, null], [-DAY, null]],
  ['seconds', timestamp(TimeUnit.SECOND), 'DATE', [5000, null], [5, null]],
  ['milliseconds', timestamp(TimeUnit.MILLISECOND), 'DATE', [NOON, null], [NOON / 1000, null]],
  ['microseconds', timestamp(TimeUnit.MICROSECOND), 'DATE', [NOON, null], [NOON / 1000, null]],
  ['nanoseconds', timestamp(TimeUnit.NANOSECOND), 'DATE', [NOON, null], [NOON / 1000, null]],
  ['no type', nullType(), 'NUMBER', [null, null, null]],
])('reads %s from streams and files, in one batch or several', (_, type, dataType, values, expected = values) => {
  // Two rows to a batch split the longer columns; ten keep each of them in one batch.
  for (const maxBatchRows of [2, 10]) {
    // This column is written before "it" and no field asks for it, so the reader has to step over
    // its buffers to find the right ones.
    const columns = { unused: columnFromArray(values.map(Boolean), bool(), { maxBatchRows }) };
    const it = columnFromArray(values, type, { maxBatchRows });
    for (const format of ['stream', 'file'] as const) {
      expect(read(write({ ...columns, it }, format), dataType)).toEqual(expected);
    }
  }
});

// Day 20,000 has no zone of its own, so it starts at midnight of the field's -0500, five hours
// after midnight UTC. A timestamp without a zone is treated alike, but one with a zone is an
// instant already and isn't shifted.
test('reads days and local times in the time zone of their field, as those of a CSV', () => {
  const midnight = [20_000 * DAY * 1000];
  const readAt = (type: DataType) => read(write({ it: columnFromArray(midnight, type) }), 'DATE', '-0500');
  const localMidnight = [20_000 * DAY + 5 * 3600];
  expect(readAt(dateDay())).toEqual(localMidnight);
  expect(readAt(timestamp(TimeUnit.SECOND))).toEqual(localMidnight);
  expect(readAt(timestamp(TimeUnit.SECOND, 'Europe/Oslo'))).toEqual([20_000 * DAY]);
});

test('reads a file by its footer, whatever else is between its batches', () => {
  // A file starts with 8 bytes of magic and padding. Zeroing bytes 8 to 23 ruins the start of the
  // message after them, so a reader that went through the file from its beginning would fail.
  const file = write({ it: columnFromArray([1, 2, 3], int32(), { maxBatchRows: 2 }) }, 'file');
  // The schema's message, which the footer repeats.
  expect(read(file.fill(0, 8, 24), 'NUMBER')).toEqual([1, 2, 3]);
});

test('reads views of texts', () => {
  const texts = ['short', 'a text that has no room in its view', ''];
  expect(read(write(raw(utf8View(), views(texts))), 'STRING')).toEqual([texts[0], texts[1], null]);
});

test('takes the entries of a dictionary that was extended or replaced from the one that its rows came after', () => {
  const first = write(coded(['a', 'b', 'c'], [2, 0, 1]));
  const second = write(coded(['c', 'd'], [0, 1, 1]));
  // A message starts with a 4-byte marker and the 4-byte length of its metadata, and a schema has
  // no body, so the two together give the place where the second stream's dictionary begins.
  const schemaSize = 8 + new DataView(second.buffer, second.byteOffset).getInt32(4, true);
  // The last 8 bytes of the first stream are its end marker; left in, they would stop the reader
  // before the second dictionary. The rows 2, 0, 1 then mean c, a, b in the first dictionary, and
  // 0, 1, 1 mean c, d, d in the second.
  const stream = Uint8Array.of(...first.subarray(0, -8), ...second.subarray(schemaSize));
  expect(read(stream, 'STRING')).toEqual(['c', 'a', 'b', 'c', 'd', 'd']);
});

// Each case contradicts itself in one way. The validity byte 3 is binary 011, so the third row is
// missing and its index 7 is no matter, but index 2 in the second row is still beyond two entries.
// The offsets 0, 1, 2, 3 need three bytes where there are two. A null count of 1 without a bitmap
// counts as a column that is too short, and a bitmap with a gap under a null count of 0 as a
// miscount.
test.each<[string, FieldDescription['dataType'], Columns]>([
  ['it refers to an entry that its dictionary lacks', 'STRING', coded(['a', 'b'], [0, 1, 2])],
  ['it refers to an entry that its dictionary lacks', 'STRING', coded(['a', 'b'], [0, -1, 1])],
  [
    'it refers to an entry that its dictionary lacks',
    'STRING',
    coded(['a', 'b'], [0, 2, 7], { nullCount: 1, validity: Uint8Array.of(3) }),
  ],
  [
    'a text lies outside of its buffer',
    'STRING',
    raw(utf8(), { offsets: Int32Array.of(0, 1, -1, 2), values: new Uint8Array(2) }),
  ],
  [
    'a text lies outside of its buffer',
    'STRING',
    raw(utf8(), { offsets: Int32Array.of(0, 1, 2, 3), values: new Uint8Array(2) }),
  ],
  [
    'a text lies outside of its buffer',
    'STRING',
    raw(utf8View(), { ...views(['', '', 'a text of a buffer']), data: [] }),
  ],
  ['it is shorter than its rows', 'NUMBER', raw(int32(), { values: Int32Array.of(1, 2) })],
  ['it is shorter than its rows', 'NUMBER', raw(int32(), { values: Int32Array.of(1, 2, 3), nullCount: 1 })],
  [
    'its missing values are miscounted',
    'NUMBER',
    raw(int32(), { values: Int32Array.of(1, 2, 3), validity: Uint8Array.of(3) }),
  ],
  ['its type, Bool, cannot be read as NUMBER', 'NUMBER', { it: columnFromArray([true], bool()) }],
  ['its type, Struct, cannot be read as STRING', 'STRING', { it: columnFromArray([{ a: 1 }], struct({ a: int8() })) }],
  ['its type, Int, cannot be read as STRING', 'STRING', { it: columnFromArray([1], dictionary(int8(), uint8())) }],
])('refuses a column with "%s" (%s)', (message, dataType, columns) => {
  expect(() => read(write(columns), dataType)).toThrow(`column "it": ${message}`);
});
