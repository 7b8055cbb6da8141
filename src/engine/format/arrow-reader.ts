/*
 * Turns Arrow bytes into a table of just the columns that the stored fields ask for. `decodeTable`
 * splits the bytes into schema and batches, finds each field's column by name, feeds it the
 * batches and then builds it. Batches have to be taken in order, because rows are tied to the
 * dictionary that is current when they are added.
 */
import { BatchDealer } from 'engine/format/arrow-batch';
import { ArrowColumn } from 'engine/format/arrow-column';
import { DICTIONARY_BATCH, isDelta, type Message, RECORD_BATCH, readFraming } from 'engine/format/arrow-framing';
import type { FlatTable } from 'engine/format/flat-table';
import { checkCount, MAX_ROWS } from 'engine/limits';
import type { StoredField } from 'engine/model/fields';
import type { Column } from 'engine/table/column';
import { MemberCount } from 'engine/table/dimension';
import { Table } from 'engine/table/table';
import { messageOf, within } from 'engine/validate';
import { sumBy } from 'es-toolkit';

/** A column that a field asks for, and its position in the schema. */
interface Wanted {
  id: string;
  position: number;
  column: ArrowColumn;
}

/**
 * Reads an Arrow stream or file, and checks its every count, offset and index. Numbers and codes stay in `bytes` where they
 * can, so the table takes these over.
 */
export function decodeTable(fields: readonly StoredField[], bytes: Uint8Array): Table {
  try {
    const { schema, batches } = readFraming(bytes);
    // Summed from the headers and checked before any column is built, since columns allocate by
    // row count. `addRows` holds each batch to its header's number.
    const rowCount = sumBy(batches, ({ kind, header }) => (kind === RECORD_BATCH ? header.long(0) : 0));
    checkCount('rows', rowCount, MAX_ROWS);
    const memberCount = new MemberCount();
    const names = schema.map((column) => column.text(0));
    const wanted = fields.map((field) => findColumn(schema, names, field, memberCount));
    for (const batch of batches) {
      if (batch.kind === DICTIONARY_BATCH) addEntries(wanted, schema, batch);
      if (batch.kind === RECORD_BATCH) addRows(wanted, schema, batch);
    }
    const columns = wanted.map(({ id, column }): [string, Column] => [id, inColumn(id, () => column.build())]);
    return new Table(rowCount, new Map(columns));
  } catch (cause) {
    // `DataView` throws a RangeError too when an offset leaves the bytes, so this kind counts as
    // damage; other errors pass unchanged.
    throw cause instanceof RangeError ? new Error(`it is damaged: ${messageOf(cause)}`, { cause }) : cause;
  }
}

const inColumn = <T>(id: string, step: () => T) => within(`column "${id}"`, step);

function findColumn(
  schema: readonly FlatTable[],
  names: readonly string[],
  field: StoredField,
  memberCount: MemberCount,
): Wanted {
  const { id } = field;
  const position = names.indexOf(id);
  if (position < 0) throw new Error(`there is no column "${id}"`);
  if (position !== names.lastIndexOf(id)) throw new Error(`there are several columns "${id}"`);
  return { id, position, column: inColumn(id, () => new ArrowColumn(schema[position], field, memberCount)) };
}

function addEntries(wanted: readonly Wanted[], schema: readonly FlatTable[], { header, body }: Message): void {
  const dictionaryId = header.long(0);
  for (const { id, position, column } of wanted) {
    if (column.dictionaryId !== dictionaryId) continue;
    // Columns can share a dictionary id. A dealer only moves forward, so each column gets a new
    // one.
    const entries = new BatchDealer(header.table(1), body).takeValues(schema[position]);
    inColumn(id, () => column.addEntries(entries, isDelta(header)));
  }
}

function addRows(wanted: readonly Wanted[], schema: readonly FlatTable[], { header, body }: Message): void {
  const dealer = new BatchDealer(header, body);
  // Buffers are told apart only by their order, so columns that no field wants are taken as well;
  // skipping the first would give its buffers to the second.
  const parts = schema.map((column) => dealer.take(column));
  dealer.finish();
  for (const { position, column } of wanted) {
    // With 100 rows in the header and 99 in a column, that column's later rows would slip by one
    // against the others.
    if (parts[position].length !== header.long(0)) throw new RangeError('its columns differ in length');
    column.add(parts[position]);
  }
}
