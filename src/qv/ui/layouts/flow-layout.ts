import type { Rectangle } from 'qv/geom/rectangle';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemKey } from 'qv/ui/layouts/layout-handler';
import { placesBetween, TileLayout } from 'qv/ui/layouts/tile-layout';

/** The size of each of `count` tiles that fill a length, with a gap before, between and after them. */
function shareOf(length: number, count: number, gap: number): number {
  return Math.max(0, (length - (count + 1) * gap) / count);
}

/** Rows of tiles in one tall column. The width that a row leaves over is shared by its gaps. */
export class FlowLayout extends TileLayout {
  private readonly perPage: { columns?: number; rows?: number } = {};

  /** When set, it decides the tiles' width. */
  get numColsPerPage(): number | undefined {
    return this.perPage.columns;
  }

  set numColsPerPage(count: number | undefined) {
    this.update(this.perPage, 'columns', count);
  }

  /** The rows that one screen holds. When set, it decides the tiles' height. */
  get numRowsPerPage(): number | undefined {
    return this.perPage.rows;
  }

  set numRowsPerPage(count: number | undefined) {
    this.update(this.perPage, 'rows', count);
  }

  override get itemWidth(): number {
    const { columns } = this.perPage;
    return columns ? shareOf(this.pixelWidth, columns, this.minimumHorizontalGap) : super.itemWidth;
  }

  override set itemWidth(width: number) {
    super.itemWidth = width;
  }

  override get itemHeight(): number {
    const { rows } = this.perPage;
    return rows ? shareOf(this.pixelHeight, rows, this.minimumVerticalGap) : super.itemHeight;
  }

  override set itemHeight(height: number) {
    super.itemHeight = height;
  }

  measure(): void {
    const { rows, rowPitch } = this.grid;
    const pitch = this.numRowsPerPage ? this.pixelHeight / this.numRowsPerPage : rowPitch;
    this.measuredWidth = this.pixelWidth;
    this.measuredHeight = rows * pitch + this.minimumVerticalGap;
  }

  getItemsInView({ left, right, top, bottom }: Rectangle): LayoutAttributes[] {
    const { perRow, rows, columnPitch, rowPitch } = this.grid;
    const columns = placesBetween(Math.floor(left / columnPitch), Math.ceil(right / columnPitch), perRow);
    return placesBetween(Math.floor(top / rowPitch), Math.ceil(bottom / rowPitch), rows)
      .flatMap((row) => columns.map((column) => row * perRow + column))
      .filter((index) => index < this.numItems)
      .map((index) => this.getBoundsForItem(index))
      .map((tile) => Object.assign(tile, { x: Math.round(tile.x) }));
  }

  getBoundsForItem(item: ItemKey): LayoutAttributes {
    const index = Number(item);
    const { perRow, gap, columnPitch, rowPitch } = this.grid;
    return new LayoutAttributes({
      path: [index],
      x: gap + columnPitch * (index % perRow),
      y: this.minimumVerticalGap + rowPitch * Math.floor(index / perRow),
      width: this.itemWidth,
      height: this.itemHeight,
    });
  }

  /** A view too narrow for one tile still gets one per row. */
  private get grid() {
    this.requireOneSize();
    const { pixelWidth, itemWidth, minimumHorizontalGap } = this;
    const fitting = Math.floor((pixelWidth - minimumHorizontalGap) / (itemWidth + minimumHorizontalGap));
    const perRow = this.numColsPerPage || Math.max(1, fitting);
    const gap = Math.max(0, (pixelWidth - itemWidth * perRow) / (perRow + 1));
    const rows = Math.ceil(this.numItems / perRow);
    return { perRow, rows, gap, columnPitch: itemWidth + gap, rowPitch: this.itemHeight + this.minimumVerticalGap };
  }
}
