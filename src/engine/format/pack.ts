import { Archive, writeArchive } from 'engine/format/archive';
import { decodeTable } from 'engine/format/arrow-reader';
import { encodeTable } from 'engine/format/arrow-writer';
import { type ProgressListener, readCsv } from 'engine/format/csv';
import { DESCRIPTION_FILE, type Description, FORMAT_VERSION, parseDescription } from 'engine/format/description';
import { checkCount, MAX_DESCRIPTION_VALUES, MAX_ROWS, MAX_TABLE_MEGABYTES } from 'engine/limits';
import { Model } from 'engine/model/model';
import { Report } from 'engine/report';
import type { Table } from 'engine/table/table';
import { TableBuilder } from 'engine/table/table-builder';
import { within } from 'engine/validate';

export const TABLE_FILE = 'table.arrow';
const MEGABYTE = 2 ** 20;
const MAX_DESCRIPTION_MEGABYTES = 16;
/** By byte, 1 for the signs of JSON that come with each value. */
const VALUE_SIGNS = Uint8Array.from({ length: 256 }, (_, byte) => Number('[{:,'.includes(String.fromCharCode(byte))));

/** The content of a document file. A template's table is empty. */
export interface Contents {
  model: Model;
  table: Table;
}

/**
 * Makes a `.zpx` from a parsed document.json and CSV text, or a `.zpt` from a description with `requests` alone.
 * Whatever would keep the document from opening is reported here.
 */
export function packDocument(json: unknown, csv?: string): Uint8Array<ArrayBuffer> {
  const model = modelOf(json);
  if (csv !== undefined) return packTable(model, readTable(model, csv));
  if (!model.description.requests) throw new Error('A document needs data.csv, or "requests" to be a template');
  return writeArchive({ [DESCRIPTION_FILE]: encodeDescription(model.description) });
}

/** Reads the facts of a document from CSV text. */
export function readTable({ description, fields }: Model, csv: string, onProgress?: ProgressListener): Table {
  if (description.requests) throw new Error('A template takes its data from its requests, not from data.csv');
  const rows = new TableBuilder(fields.stored);
  within('data.csv', () => readCsv(csv, rows, onProgress));
  return rows.build();
}

/** Makes a `.zpx` of a table that is within the limits. */
export function packTable(model: Model, table: Table): Uint8Array<ArrayBuffer> {
  checkCount('rows', table.rowCount, MAX_ROWS);
  // What cannot be opened must not be packed.
  new Report({ model, table });
  const encoded = encodeTable(model.fields.stored, table);
  checkCount('MB of data', Math.ceil(encoded.length / MEGABYTE), MAX_TABLE_MEGABYTES);
  const description = encodeDescription({ ...model.description, requests: undefined });
  return writeArchive({ [DESCRIPTION_FILE]: description, [TABLE_FILE]: encoded });
}

/** Reads a `.zpx` or `.zpt`. */
export async function unpackDocument(bytes: Uint8Array<ArrayBuffer>): Promise<Contents> {
  const archive = new Archive(bytes);
  const json = await archive.read(DESCRIPTION_FILE, MAX_DESCRIPTION_MEGABYTES * MEGABYTE);
  checkValues(json);
  const model = modelOf(within(DESCRIPTION_FILE, () => JSON.parse(new TextDecoder().decode(json))));
  const { stored } = model.fields;
  if (model.description.requests) return { model, table: new TableBuilder(stored).build() };
  const arrow = await archive.read(TABLE_FILE, MAX_TABLE_MEGABYTES * MEGABYTE);
  return { model, table: within(TABLE_FILE, () => decodeTable(stored, arrow)) };
}

/** Checks a parsed document.json, and resolves its names. */
export function modelOf(json: unknown): Model {
  const description = parseDescription(json);
  return within(DESCRIPTION_FILE, () => new Model(description));
}

function encodeDescription(description: Description): Uint8Array {
  const encoded = new TextEncoder().encode(JSON.stringify({ ...description, formatVersion: FORMAT_VERSION }));
  checkCount(`MB of ${DESCRIPTION_FILE}`, Math.ceil(encoded.length / MEGABYTE), MAX_DESCRIPTION_MEGABYTES);
  checkValues(encoded);
  return encoded;
}

/** Counts the signs that begin or part values. The few in texts don't matter. */
function checkValues(json: Uint8Array): void {
  if (json.length <= MAX_DESCRIPTION_VALUES) return;
  let count = 0;
  for (let at = 0; at < json.length; at++) count += VALUE_SIGNS[json[at]];
  checkCount(`values in ${DESCRIPTION_FILE}`, count, MAX_DESCRIPTION_VALUES);
}
