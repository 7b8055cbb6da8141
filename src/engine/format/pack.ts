import { Archive, writeArchive } from 'engine/format/archive';
import { decodeTable, encodeTable } from 'engine/format/arrow';
import { readCsv } from 'engine/format/csv';
import { DESCRIPTION_FILE, type Description, FORMAT_VERSION, parseDescription } from 'engine/format/description';
import { Model } from 'engine/model/model';
import { type RawColumns, Table } from 'engine/table/table';
import { within } from 'engine/validate';

export const TABLE_FILE = 'table.arrow';
const MAX_DESCRIPTION_BYTES = 16 * 2 ** 20;
const MAX_TABLE_BYTES = 512 * 2 ** 20;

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
  if (model.description.requests) {
    if (csv !== undefined) throw new Error('A template takes its data from its requests, not from data.csv');
    return writeArchive({ [DESCRIPTION_FILE]: encodeDescription(model.description) });
  }
  if (csv === undefined) throw new Error('A document needs data.csv, or "requests" to be a template');
  return packColumns(
    model,
    within('data.csv', () => readCsv(csv, model.fields.stored)),
  );
}

/** Makes a `.zpx` from values that are already parsed. */
export function packColumns({ description, fields }: Model, columns: RawColumns): Uint8Array<ArrayBuffer> {
  return writeArchive({
    [DESCRIPTION_FILE]: encodeDescription({ ...description, requests: undefined }),
    [TABLE_FILE]: encodeTable(fields.stored, columns),
  });
}

/** Reads a `.zpx` or `.zpt`. */
export async function unpackDocument(bytes: Uint8Array): Promise<Contents> {
  const archive = new Archive(bytes);
  const json = new TextDecoder().decode(await archive.read(DESCRIPTION_FILE, MAX_DESCRIPTION_BYTES));
  const model = modelOf(within(DESCRIPTION_FILE, () => JSON.parse(json)));
  const { stored } = model.fields;
  if (model.description.requests) return { model, table: Table.empty(stored) };
  const arrow = await archive.read(TABLE_FILE, MAX_TABLE_BYTES);
  return { model, table: within(TABLE_FILE, () => decodeTable(stored, arrow)) };
}

/** Checks a parsed document.json, and resolves its names. */
export function modelOf(json: unknown): Model {
  const description = parseDescription(json);
  return within(DESCRIPTION_FILE, () => new Model(description));
}

function encodeDescription(description: Description): Uint8Array {
  return new TextEncoder().encode(JSON.stringify({ ...description, formatVersion: FORMAT_VERSION }));
}
