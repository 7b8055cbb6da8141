import { EventSource } from 'qv/events/event-source';
import { LayoutEvent } from 'qv/events/layout-event';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { Area, ItemCollection, ItemKey, LayoutHandler } from 'qv/ui/layouts/layout-handler';
import type { IndexPath } from 'qv/utils/path-util';

/** An item and the rectangle of cells that it covers. */
export interface GridItem {
  path: IndexPath;
  /** Counts the items in the order of addition. */
  id: number;
  col: number;
  row: number;
  colSpan: number;
  rowSpan: number;
}

/** A grid of equal cells on which the owner places every item itself. The collection plays no part. */
export class GridCollectionLayout extends EventSource implements LayoutHandler {
  collection?: ItemCollection | null;
  /** Neighbours are a whole gap apart, and the outer items are inset by half of one. */
  horizontalGap?: number;
  verticalGap?: number;

  private readonly grid = { columns: 0, rows: 0, columnWidth: 0, rowHeight: 0 };
  private placed: GridItem[] = [];
  /** By row and column, the item that covers the cell. */
  private cells: (GridItem | undefined)[][] = [];

  get columns(): number {
    return this.grid.columns;
  }

  set columns(count: number) {
    this.resize('columns', count);
  }

  get rows(): number {
    return this.grid.rows;
  }

  set rows(count: number) {
    this.resize('rows', count);
  }

  get columnWidth(): number {
    return this.grid.columnWidth;
  }

  set columnWidth(width: number) {
    if (width !== this.columnWidth) this.resize('columnWidth', width);
  }

  get rowHeight(): number {
    return this.grid.rowHeight;
  }

  set rowHeight(height: number) {
    if (height !== this.rowHeight) this.resize('rowHeight', height);
  }

  get contentWidth(): number {
    return this.columnWidth * this.columns;
  }

  get contentHeight(): number {
    return this.rowHeight * this.rows;
  }

  get items(): readonly GridItem[] {
    return this.placed;
  }

  numItems(): number {
    return this.placed.length;
  }

  /** Announces nothing: set `columns` or `rows` after the last item. A cell that is taken keeps its first item. */
  addItem(path: IndexPath, col: number, row: number, colSpan = 1, rowSpan = 1): void {
    const item = { path, id: this.placed.length, col, row, colSpan, rowSpan };
    this.placed.push(item);
    for (let y = row; y < row + rowSpan; y++) {
      this.cells[y] ??= [];
      for (let x = col; x < col + colSpan; x++) {
        if (this.cells[y][x]) console.warn('overlap other cells');
        else this.cells[y][x] = item;
      }
    }
  }

  purgeItems(): void {
    this.placed = [];
    this.cells = [];
    this.collection = null;
  }

  /** In the order in which a scan, row by row, first meets each item. */
  getItemsInView({ x, y, width, height }: Area): LayoutAttributes[] {
    if (!this.columnWidth || !this.rowHeight) return [];
    const met = cellsWithin(this.cells, y, height, this.rowHeight)
      .flatMap((row) => cellsWithin(row ?? [], x, width, this.columnWidth))
      .filter((item) => item !== undefined);
    return Array.from(new Set(met), (item) => this.attributesOf(item));
  }

  getBoundsForItem(index: ItemKey): LayoutAttributes | null {
    const item = this.placed.find(({ path }) => Number(path[0]) === Number(index));
    return item ? this.attributesOf(item) : null;
  }

  getItemAtPoint(x: number, y: number): LayoutAttributes | null {
    return this.getItemsInView({ x, y, width: 1, height: 1 })[0] ?? null;
  }

  /** The id and the area of the item that covers the cell at the point. */
  getItemAt(x: number, y: number): (Area & { id: number }) | null {
    const row = this.cells[Math.floor(Math.max(0, y) / this.rowHeight)];
    const item = row?.[Math.floor(Math.max(0, x) / this.columnWidth)];
    return item ? { id: item.id, ...this.areaOf(item) } : null;
  }

  private resize(name: keyof typeof this.grid, value: number): void {
    if (typeof value !== 'number' || !(value >= 0)) return;
    this.grid[name] = value;
    this.trigger(LayoutEvent.LAYOUT_CHANGE);
  }

  private attributesOf(item: GridItem): LayoutAttributes {
    return new LayoutAttributes({ path: item.path, ...this.areaOf(item) });
  }

  private areaOf({ col, row, colSpan, rowSpan }: GridItem): Area {
    const { columnWidth, rowHeight, horizontalGap = 0, verticalGap = 0 } = this;
    return {
      x: col * columnWidth + horizontalGap / 2,
      y: row * rowHeight + verticalGap / 2,
      width: colSpan * columnWidth - horizontalGap,
      height: rowSpan * rowHeight - verticalGap,
    };
  }
}

/** The entries of a line of cells that a stretch of whole pixels meets. */
function cellsWithin<T>(line: readonly T[], from: number, length: number, cellSize: number): T[] {
  const start = Math.max(0, from);
  return line.slice(Math.floor(start / cellSize), Math.floor((start + Math.trunc(length) - 1) / cellSize) + 1);
}
