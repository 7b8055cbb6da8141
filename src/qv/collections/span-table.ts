import { ArrayTable } from 'qv/collections/array-table';
import { Span } from 'qv/collections/span';
import { SpanList } from 'qv/collections/span-list';
import { Rectangle } from 'qv/geom/rectangle';

/** Everything that applies to one cell, from the widest scope to the narrowest. */
export interface SpanLayers<T> {
  table: T | null;
  row?: T;
  col?: T;
  span?: T | null;
  cell?: T | null;
}

/**
 * A table in which one value can cover a range, rows, columns or everything. A cell's own value wins over a range,
 * a range over a row, a row over a column and a column over the table.
 */
export class SpanTable<T = unknown> extends ArrayTable<T | SpanLayers<T>> {
  override rowBased = false;
  readonly rowSpans = new SpanList<T>();
  readonly colSpans = new SpanList<T>();
  /** In columns and rows, edges included. Each range's value is stored in its top-left cell. */
  readonly rangeSpans: Rectangle[] = [];
  tableItem: T | null = null;
  /** When set, values are written out cell by cell, over the table's present extent. */
  expand = false;
  /** When set, `getItemAt` answers all the layers of a cell instead of the winning one. */
  merge = false;

  applyItemToRows(item: T, first: number, last: number): void {
    if (this.expand) this.fill(item, Span.between(first, last), new Span(0, this.numCols - 1));
    else this.rowSpans.applyItemToSpan(item, first, last);
  }

  applyItemToColumns(item: T, first: number, last: number): void {
    if (this.expand) this.fill(item, new Span(0, this.numRows - 1), Span.between(first, last));
    else this.colSpans.applyItemToSpan(item, first, last);
  }

  applyItemToTable(item: T): void {
    if (this.expand) this.fill(item, new Span(0, this.numRows - 1), new Span(0, this.numCols - 1));
    else this.tableItem = item;
  }

  applyItemToRange(item: T, left: number, top: number, right: number, bottom: number): void {
    const rows = Span.between(top, bottom);
    const columns = Span.between(left, right);
    if (this.expand) {
      this.fill(item, rows, columns);
      return;
    }
    if (left !== right || top !== bottom) {
      this.rangeSpans.push(
        new Rectangle({ left: columns.start, top: rows.start, right: columns.end, bottom: rows.end }),
      );
    }
    this.setItemAt(item, rows.start, columns.start);
  }

  override getItemAt(row: number, column: number): T | SpanLayers<T> | null | undefined {
    if (this.expand) return this.storedAt(row, column);
    return this.merge ? this.layersAt(row, column) : this.valueAt(row, column);
  }

  /** The value that wins for a cell, whether or not `merge` is set. */
  valueAt(row: number, column: number): T | null {
    const layers = this.layersAt(row, column);
    return layers.cell ?? layers.span ?? layers.row ?? layers.col ?? layers.table;
  }

  private layersAt(row: number, column: number): SpanLayers<T> {
    const range = this.rangeSpans.find((candidate) => candidate.contains(column, row));
    return {
      table: this.tableItem,
      row: this.rowSpans.getItemAt(row),
      col: this.colSpans.getItemAt(column),
      span: range && this.storedAt(range.top, range.left),
      cell: this.storedAt(row, column),
    };
  }

  /** Layers are only ever answered, never stored. */
  private storedAt(row: number, column: number): T | null | undefined {
    return super.getItemAt(row, column) as T | null | undefined;
  }

  private fill(item: T, rows: Span, columns: Span): void {
    for (let column = columns.start; column <= columns.end; column++) {
      for (let row = rows.start; row <= rows.end; row++) this.setItemAt(item, row, column);
    }
  }
}
