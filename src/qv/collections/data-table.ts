import type { Table } from 'qv/collections/array-table';
import { SpanTable } from 'qv/collections/span-table';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { EventSource } from 'qv/events/event-source';

type FormatArguments = Parameters<typeof NumberFormatter2.format>;

/** A number or date format, as the formatter takes it. */
export type CellFormat = NonNullable<FormatArguments[1]>;

/**
 * Header rows, header columns and number formats around any table. "Item" operations take the table's own
 * coordinates; "data" operations count from the first cell past the headers.
 */
export class DataTable<T = unknown> extends EventSource implements Table<T> {
  /** By the coordinates of the whole table. */
  formats = new SpanTable<CellFormat>();
  /** The number of rows at the top that hold column headers. */
  numColHeaders = 0;
  /** The number of columns at the left that hold row headers. */
  numRowHeaders = 0;

  constructor(public table?: Table<T> | null) {
    super();
  }

  get numRows(): number {
    return this.table?.numRows ?? 0;
  }

  get numCols(): number {
    return this.table?.numCols ?? 0;
  }

  get numRowsData(): number {
    return this.numRows - this.numColHeaders;
  }

  get numColsData(): number {
    return this.numCols - this.numRowHeaders;
  }

  getItemAt(row: number, column: number): T | null | undefined {
    return this.table ? this.table.getItemAt(row, column) : null;
  }

  /** An empty cell without a format gives the empty text. */
  getFormattedItemAt(row: number, column: number): string {
    const value = this.getItemAt(row, column);
    const format = this.formats.valueAt(row, column);
    return format ? NumberFormatter2.format(value as FormatArguments[0], format) : String(value ?? '');
  }

  getDataAt(row: number, column: number): T | null | undefined {
    return this.getItemAt(row + this.numColHeaders, column + this.numRowHeaders);
  }

  getFormattedDataAt(row: number, column: number): string {
    return this.getFormattedItemAt(row + this.numColHeaders, column + this.numRowHeaders);
  }

  getFormatAt(row: number, column: number): CellFormat | undefined {
    return this.formats.valueAt(row + this.numColHeaders, column + this.numRowHeaders) ?? undefined;
  }

  /** For tables that know their headers; this one doesn't. */
  getRowHeaders(_index: number): unknown[] | null {
    return null;
  }

  /** For tables that know their headers; this one doesn't. */
  getColumnHeaders(_index: number): unknown[] | null {
    return null;
  }
}
