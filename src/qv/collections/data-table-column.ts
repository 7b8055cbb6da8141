/*
 * Presents one table column by list position, reading through to the table on each call and
 * keeping no cells. For a `DataTable`, the length and the reads skip the same number of header
 * rows, so position 0 is the first row past them. A table of the other make is read without a
 * shift.
 */
import { CellData } from 'qv/collections/cell-data';
import type { DataTable } from 'qv/collections/data-table';
import type { List } from 'qv/collections/list';
import { EventSource } from 'qv/events/event-source';

/** A table of another make, without header rows, that a column can show as well. */
export interface GDataTable {
  getNumberOfRows(): number;
  getValue(row: number, column: number): unknown;
  getFormattedValue(row: number, column: number): string;
}

type ColumnTable = Pick<DataTable, 'numRows' | 'numColHeaders' | 'getItemAt' | 'getFormattedItemAt'>;

/** One column of a table as a list of `CellData` records, or of bare values. */
export class DataTableColumn extends EventSource implements List<unknown> {
  /** Takes precedence over `dataTable`. */
  gDataTable?: GDataTable | null;
  columnIndex = 0;
  valueOnly = false;
  excludeHeaders = true;

  constructor(public dataTable?: ColumnTable | null) {
    super();
  }

  get length(): number | undefined {
    if (this.gDataTable) return this.gDataTable.getNumberOfRows();
    if (!this.dataTable) return undefined;
    const { numRows } = this.dataTable;
    // With 10 rows and 2 header rows the length is 8. With fewer rows than headers the full row
    // count is given, so the length doesn't turn negative.
    return numRows >= this.skippedRows ? numRows - this.skippedRows : numRows;
  }

  getItemAt(index: number): unknown {
    const { gDataTable, dataTable, columnIndex } = this;
    if (gDataTable) {
      const value = gDataTable.getValue(index, columnIndex);
      return this.valueOnly ? value : new CellData(value, gDataTable.getFormattedValue(index, columnIndex));
    }
    if (!dataTable) return undefined;
    // With 2 header rows, index 0 reads row 2, for the value and its formatted text alike.
    const row = index + this.skippedRows;
    const value = dataTable.getItemAt(row, columnIndex);
    return this.valueOnly ? value : new CellData(value, dataTable.getFormattedItemAt(row, columnIndex));
  }

  toJSON(): object {
    return {};
  }

  private get skippedRows(): number {
    return this.excludeHeaders ? (this.dataTable?.numColHeaders ?? 0) : 0;
  }
}
