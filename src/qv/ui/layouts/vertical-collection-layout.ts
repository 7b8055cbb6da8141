import type { List } from 'qv/collections/list';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Rectangle } from 'qv/geom/rectangle';
import { CollectionLayout, type CollectionLayoutOptions } from 'qv/ui/layouts/collection-layout';
import { createRun, DEFAULT_CHUNK_SIZE, type ItemRun, type RunItem } from 'qv/ui/layouts/item-run';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemCollection, ItemKey } from 'qv/ui/layouts/layout-handler';
import type { Length } from 'qv/ui/viewClasses/validating-view';

const DEFAULT_ROW_HEIGHT = 100;

/** The size of the item at an index. */
export type ItemSizeFunction = (collection: ItemCollection, index: number) => number;

export interface VerticalCollectionLayoutOptions extends CollectionLayoutOptions {
  rowHeight?: number;
}

/** One column of rows, of one height or of a height each. */
export class VerticalCollectionLayout extends CollectionLayout {
  /** With a height function, the position of one row in this many is remembered. */
  chunkSize = DEFAULT_CHUNK_SIZE;

  private readonly settings: { rowHeight: number; gap: number; itemWidth?: Length; heightOf?: ItemSizeFunction | null };
  private heights?: List<number> | null;
  private cachedRows?: ItemRun;

  constructor(options: VerticalCollectionLayoutOptions = {}) {
    super(options);
    this.settings = { rowHeight: options.rowHeight ?? DEFAULT_ROW_HEIGHT, gap: 0 };
  }

  /** Also becomes the view's keyboard scroll step. */
  get rowHeight(): number {
    return this.settings.rowHeight;
  }

  set rowHeight(height: number) {
    if (this.collectionView) this.collectionView.scrollStep = height;
    this.update(this.settings, 'rowHeight', height);
  }

  get itemHeight(): number {
    return this.rowHeight;
  }

  set itemHeight(height: number) {
    this.rowHeight = height;
  }

  /** Assign it again when its answers have changed. */
  get rowHeightFunction(): ItemSizeFunction | null | undefined {
    return this.settings.heightOf;
  }

  set rowHeightFunction(heightOf: ItemSizeFunction | null | undefined) {
    this.update(this.settings, 'heightOf', heightOf);
  }

  get itemSizeFunction(): ItemSizeFunction | null | undefined {
    return this.rowHeightFunction;
  }

  set itemSizeFunction(heightOf: ItemSizeFunction | null | undefined) {
    this.rowHeightFunction = heightOf;
  }

  /** A list of heights, whose changes are followed. A row without an entry has `rowHeight`. */
  get rowHeights(): List<number> | null | undefined {
    return this.heights;
  }

  set rowHeights(heights: List<number> | null | undefined) {
    this.heights?.off?.(CollectionEvent.COLLECTION_CHANGE, this.announceChange, this);
    this.heights = heights;
    heights?.on?.(CollectionEvent.COLLECTION_CHANGE, this.announceChange, this);
    this.rowHeightFunction = heights && ((_collection, index) => heights.getItemAt(index) ?? this.rowHeight);
  }

  /** Reads as the view's width while there is a view, although rows get the width that was set. */
  get itemWidth(): Length | undefined {
    return this.collectionView?.pixelWidth ?? this.settings.itemWidth;
  }

  set itemWidth(width: Length | undefined) {
    this.update(this.settings, 'itemWidth', width);
  }

  get verticalGap(): number {
    return this.settings.gap;
  }

  set verticalGap(gap: number) {
    this.update(this.settings, 'gap', gap);
  }

  override get contentWidth(): Length {
    return this.settings.itemWidth ?? this.pixelWidth;
  }

  /** With a height function, every row is asked afresh, and the last one is followed by a gap too. */
  override get contentHeight(): number {
    this.forgetPositions();
    const { extent, count } = this.rows;
    return this.rowHeightFunction && count > 0 ? extent + this.verticalGap : extent;
  }

  measure(): void {
    this.measuredWidth = this.pixelWidth;
    this.measuredHeight = this.contentHeight;
  }

  getItemsInView(rect: Rectangle): LayoutAttributes[] {
    const top = Math.max(0, rect.top);
    const bottom = this.rowHeightFunction ? rect.bottom : top + rect.height;
    return this.rows.itemsBetween(top, bottom).map((row) => this.attributesOf(row));
  }

  getBoundsForItem(index: ItemKey): LayoutAttributes {
    return this.attributesOf(this.rows.itemAt(Number(index)));
  }

  override destroy(): this {
    if (this.heights) this.rowHeights = null;
    return super.destroy();
  }

  protected override forgetPositions(): void {
    this.cachedRows = undefined;
  }

  private get rows(): ItemRun {
    const { collection, rowHeightFunction, numItems } = this;
    // Some lists grow without saying so.
    if (this.cachedRows?.count !== numItems) {
      const height = collection && rowHeightFunction && ((index: number) => rowHeightFunction(collection, index));
      this.cachedRows = createRun(numItems, height ?? this.rowHeight, this.verticalGap, this.chunkSize);
    }
    return this.cachedRows;
  }

  private attributesOf({ index, start, size }: RunItem): LayoutAttributes {
    const width = this.settings.itemWidth ?? this.collectionView?.pixelWidth ?? '100%';
    const attributes = new LayoutAttributes();
    attributes.path = [index];
    attributes.y = start;
    attributes.width = width;
    attributes.height = size;
    return attributes;
  }
}
