import { BubblingCollection } from 'qv/collections/bubbling-collection';

/** What a `DataTable` asks of the table that it wraps. */
export interface Table<T = unknown> {
  readonly numRows: number;
  readonly numCols: number;
  getItemAt(row: number, column: number): T | null | undefined;
}

/** A table over an array of rows, or of columns. Setting a single cell raises no record. */
export class ArrayTable<T = unknown> extends BubblingCollection<T[]> implements Table<T> {
  /** Whether the outer array holds rows. */
  rowBased = true;

  get numRows(): number {
    return this.rowBased ? this.entries.length : (this.entries[0]?.length ?? 0);
  }

  get numCols(): number {
    return this.rowBased ? (this.entries[0]?.length ?? 0) : this.entries.length;
  }

  setItemAt(value: T, row: number, column: number): void {
    const [outer, inner] = this.rowBased ? [row, column] : [column, row];
    this.entries[outer] ??= [];
    this.entries[outer][inner] = value;
  }

  /** Null when the whole row (or column) is missing. */
  getItemAt(row: number, column: number): T | null | undefined {
    const line = this.entries[this.rowBased ? row : column];
    return line ? line[this.rowBased ? column : row] : null;
  }
}
