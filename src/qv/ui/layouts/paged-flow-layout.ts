import { LayoutEvent } from 'qv/events/layout-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { Rectangle } from 'qv/geom/rectangle';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemKey, LayoutHost } from 'qv/ui/layouts/layout-handler';
import { placesBetween, TileLayout } from 'qv/ui/layouts/tile-layout';

/** A view that was sized for a whole number of rows must not lose one to a fraction of a pixel. */
const ROUNDING = 1e-6;

/** Pages as wide as the view, side by side, each with as many rows of as many tiles as fit, and at least one. */
export class PagedFlowLayout extends TileLayout {
  private readonly page: { gap: number; width?: number } = { gap: 10 };
  private pageCount = 0;

  /** The margin between two pages, half of it on each. */
  get pageGap(): number {
    return this.page.gap;
  }

  set pageGap(gap: number) {
    this.update(this.page, 'gap', gap);
  }

  /** Counts only while there is no collection view. */
  get pageWidth(): number | undefined {
    return this.page.width;
  }

  set pageWidth(width: number | undefined) {
    this.update(this.page, 'width', width);
  }

  /** As of the last layout, which raises "propertyChange" when it finds another number. */
  get numPages(): number {
    return this.pageCount;
  }

  override get pixelWidth(): number {
    return this.collectionView?.pixelWidth ?? this.pageWidth ?? super.pixelWidth;
  }

  measure(): void {
    this.measuredWidth = this.pixelWidth * this.grid.pages;
    this.measuredHeight = this.pixelHeight;
    this.layout();
  }

  override layout(): void {
    const [oldValue, value] = [this.pageCount, this.grid.pages];
    if (value === oldValue) return;
    this.pageCount = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path: 'numPages', value, oldValue }));
  }

  getItemsInView({ left, right, top, bottom }: Rectangle): LayoutAttributes[] {
    const { perRow, rowsPerPage, pages, columnPitch } = this.grid;
    const { pixelWidth, pageGap } = this;
    const rowPitch = this.itemHeight + this.minimumVerticalGap;
    const rows = placesBetween(Math.floor(top / rowPitch), Math.ceil(bottom / rowPitch), rowsPerPage);

    const indicesOn = (page: number): number[] => {
      const columnAt = (x: number) => (x - pixelWidth * page - pageGap / 2) / columnPitch;
      const columns = placesBetween(Math.floor(columnAt(left)), Math.ceil(columnAt(right)), perRow);
      return rows.flatMap((row) => columns.map((column) => (page * rowsPerPage + row) * perRow + column));
    };
    return placesBetween(Math.floor(left / pixelWidth), Math.ceil(right / pixelWidth) - 1, pages)
      .flatMap(indicesOn)
      .filter((index) => index < this.numItems)
      .map((index) => this.getBoundsForItem(index));
  }

  getBoundsForItem(item: ItemKey): LayoutAttributes {
    const index = Number(item);
    const { perRow, rowsPerPage, columnPitch, verticalGap } = this.grid;
    const row = Math.floor(index / perRow);
    const page = Math.floor(row / rowsPerPage);
    return new LayoutAttributes({
      path: [index],
      x: Math.round(this.pixelWidth * page + this.pageGap / 2 + columnPitch * (index % perRow)),
      y: verticalGap + (this.itemHeight + verticalGap) * (row % rowsPerPage),
      width: this.itemWidth,
      height: this.itemHeight,
    });
  }

  protected override announceChange(): void {
    this.invalidateLayout();
    super.announceChange();
  }

  /** The pages depend on the view's height as much as on its width. */
  protected override follow(view: LayoutHost, subscription: 'on' | 'off'): void {
    view[subscription](LayoutEvent.LAYOUT_INVALIDATED, this.announceChange, this);
  }

  private get grid() {
    this.requireOneSize();
    const { itemWidth, itemHeight, minimumHorizontalGap, minimumVerticalGap } = this;
    const width = this.pixelWidth - this.pageGap;
    const height = this.pixelHeight - 2 * minimumVerticalGap;
    const perRow = Math.max(1, Math.floor((width + minimumHorizontalGap) / (itemWidth + minimumHorizontalGap)));
    const rowsPerPage = Math.max(1, Math.floor((height + ROUNDING) / (itemHeight + minimumVerticalGap)));
    return {
      perRow,
      rowsPerPage,
      pages: Math.ceil(this.numItems / (perRow * rowsPerPage)),
      columnPitch: itemWidth + (perRow > 1 ? (width - itemWidth * perRow) / (perRow - 1) : 0),
      verticalGap: Math.max(0, (height - itemHeight * rowsPerPage) / (rowsPerPage + 1)),
    };
  }
}
