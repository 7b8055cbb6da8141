import { parseDate } from 'engine/format/dates';
import type { StoredField } from 'engine/model/fields';
import { isText } from 'engine/table/table';
import type { TableBuilder } from 'engine/table/table-builder';
import type { FieldValue } from 'platform/engine-protocol/data';

const DECIMAL = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i;
/** Neither a year, "20250131" nor a spreadsheet's day number, which would become days around 1970, nor milliseconds. */
const UNIX_SECONDS = /^-?\d{9,11}(\.\d+)?$/;

/** A number or date in any notation. */
const FIGURE = /^[^\p{L}\d]*\d[^\p{L}]*$/u;

const MOST_REMEMBERED_DATES = 10_000;
const LINES_PER_REPORT = 50_000;

interface CsvRow {
  line: number;
  cells: string[];
  /** How much of the text has been read with it. */
  end: number;
}

/** Is told now and then which part of a task is done, from 0 to 1. */
export type ProgressListener = (done: number) => void;

/**
 * Appends the rows of a CSV text (RFC 4180, with a header) to a table. Columns that it has no field for are ignored, as
 * are spaces around a cell and rows of empty cells, and an empty cell is a missing value.
 */
export function readCsv(csv: string, table: TableBuilder, onProgress?: ProgressListener): void {
  const text = csv.replace(/^\uFEFF/, '');
  const rows = splitRows(text);
  const names: string[] = rows.next().value?.cells ?? [];
  if (names.length === 0) throw new Error('it is empty; write the names of the columns in line 1, and the rows below');
  const header = names.map((name) => name.trim());
  if (isWithoutNames(header, table.fields)) {
    throw new Error('line 1 has values, where it should have the names of the columns');
  }
  const targets = table.fields.map((field) => ({
    field,
    position: positionIn(header, field.header.trim()),
    column: table.column(field.id),
    toDate: rememberingDates(field.definition.timeZone),
  }));

  for (const { line, cells, end } of rows) {
    if (line % LINES_PER_REPORT === 0) onProgress?.(end / text.length);
    if (cells.length !== header.length) {
      throw new Error(`line ${line} has ${cells.length} cells, but the header has ${header.length}`);
    }
    for (const { field, position, column, toDate } of targets) {
      column.append(parseCell(cells[position], field, toDate, line));
    }
  }
}

/** Writes records as CSV text, with the keys of the first as the header. */
export function writeCsv(records: readonly Record<string, FieldValue>[]): string {
  const header = Object.keys(records[0] ?? {});
  const rows = [header, ...records.map((record) => header.map((key) => record[key]))];
  return rows.map((cells) => `${cells.map(quote).join(',')}\n`).join('');
}

function quote(value: FieldValue): string {
  const cell = String(value ?? '');
  return /[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}

/** Whether the rows begin at once. A header may have a year among its names, but then it has others too. */
function isWithoutNames(header: readonly string[], fields: readonly StoredField[]): boolean {
  return header.some((name) => FIGURE.test(name)) && !fields.some((field) => header.includes(field.header.trim()));
}

/** Whether a cell is a number as the format wants it. */
export function isDecimal(cell: string): boolean {
  return DECIMAL.test(cell);
}

function positionIn(header: readonly string[], name: string): number {
  const position = header.indexOf(name);
  if (position !== header.lastIndexOf(name)) throw new Error(`the header has the column "${name}" twice`);
  if (position >= 0) return position;
  const hasOtherSeparator = header.length === 1 && /[;\t]/.test(header[0]);
  const hint = hasOtherSeparator
    ? 'cells are separated by commas'
    : 'the first line is the header, and a field\'s "column" names one of its cells, letter for letter';
  throw new Error(`the header has no column "${name}"; ${hint}`);
}

/** Rows repeat their dates, which take long to parse. */
function rememberingDates(timeZone?: string): (text: string) => number {
  const known = new Map<string, number>();
  return (text) => {
    const seconds = known.get(text) ?? parseDate(text, timeZone);
    if (known.size < MOST_REMEMBERED_DATES) known.set(text, seconds);
    return seconds;
  };
}

function parseCell(
  written: string,
  { header, definition }: StoredField,
  toDate: (text: string) => number,
  line: number,
): FieldValue {
  const cell = written.trim();
  if (cell === '') return null;
  if (isText(definition.dataType)) return cell;
  const isDate = definition.dataType === 'DATE';
  const isNumber = (isDate ? UNIX_SECONDS : DECIMAL).test(cell);
  const value = isNumber ? Number(cell) : isDate ? toDate(cell) : Number.NaN;
  if (Number.isFinite(value)) return value;
  const wanted = isDate ? 'a date such as 2025-03-01' : 'a number such as -1234.5, or 0.35 for 35%';
  const isFigure = (isDate ? /\d/ : FIGURE).test(cell);
  const hint = isFigure ? '' : '; a missing value is an empty cell, and a column of texts has "dataType": "STRING"';
  throw new Error(`line ${line}, column "${header}": "${cell}" is not ${wanted}${hint}`);
}

/** The rows of a CSV text as they are written, the header first, without those of empty cells that spreadsheets add. */
export function* splitRows(csv: string): Generator<CsvRow> {
  const cellPattern = /(?:[ \t]*"([^"]*(?:""[^"]*)*)"[ \t]*|((?![ \t]*")[^,\r\n]*))(,|\r\n?|\n|$)/y;
  let line = 1;
  while (cellPattern.lastIndex < csv.length) {
    const row: CsvRow = { line, cells: [], end: 0 };
    for (let separator = ','; separator === ','; ) {
      const match = cellPattern.exec(csv);
      if (!match) throw new Error(`line ${line} has a quote that is not closed at the end of its cell, before a comma`);
      const [, quoted, plain] = match;
      row.cells.push(plain ?? quoted.replaceAll('""', '"'));
      if (quoted) line += quoted.split('\n').length - 1;
      separator = match[3];
    }
    line++;
    row.end = cellPattern.lastIndex;
    if (row.cells.some((cell) => cell.trim() !== '')) yield row;
  }
}
