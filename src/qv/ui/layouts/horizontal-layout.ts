/*
 * Lines items up from left to right and answers where each one stands. A setter stores its value
 * through the inherited `update`, which drops the cached run of columns and then announces the
 * change. The next look-up or measurement builds a new run from the item count, the widths and the
 * gap, and later calls share it. The run supplies x and width, while y and height come from the
 * settings or the view.
 */
import type { Rectangle } from 'qv/geom/rectangle';
import { LengthUnit } from 'qv/layout/length-unit';
import { CollectionLayout, type CollectionLayoutOptions } from 'qv/ui/layouts/collection-layout';
import { createRun, DEFAULT_CHUNK_SIZE, type ItemRun, type RunItem } from 'qv/ui/layouts/item-run';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemKey } from 'qv/ui/layouts/layout-handler';
import type { ItemSizeFunction } from 'qv/ui/layouts/vertical-collection-layout';
import type { Length } from 'qv/ui/viewClasses/validating-view';
import { CssUtil } from 'qv/utils/css-util';

const DEFAULT_ITEM_WIDTH = 100;

export interface HorizontalLayoutOptions extends CollectionLayoutOptions {
  itemWidth?: number;
  itemHeight?: Length;
}

/** One row of items, of one width or of a width each. */
export class HorizontalLayout extends CollectionLayout {
  /** With a size function, the position of one item in this many is remembered. */
  cacheChunkSize = DEFAULT_CHUNK_SIZE;

  /**
   * Held in one object so that `update` can store a setting by name. Writing to it directly would
   * leave a stale run in use.
   */
  private readonly settings: {
    width: number;
    height: Length;
    y: number;
    gap: number;
    widthOf?: ItemSizeFunction | null;
  };
  private cachedColumns?: ItemRun;

  constructor(options: HorizontalLayoutOptions = {}) {
    super(options);
    // A width of 0 also falls back to the default here, though the setter accepts it.
    this.settings = {
      width: options.itemWidth || DEFAULT_ITEM_WIDTH,
      height: options.itemHeight || '100%',
      y: 0,
      gap: 0,
    };
  }

  get itemWidth(): number {
    return this.settings.width;
  }

  set itemWidth(width: number) {
    this.update(this.settings, 'width', width);
  }

  /** The view's height while there is a view. */
  get itemHeight(): Length {
    return this.collectionView?.pixelHeight ?? this.settings.height;
  }

  /**
   * With a view attached the value is stored, but the getter keeps returning the view's height.
   */
  set itemHeight(height: Length) {
    this.update(this.settings, 'height', height);
  }

  /**
   * Shifts every item down without adding to the measured height.
   */
  get itemYOffset(): number {
    return this.settings.y;
  }

  set itemYOffset(y: number) {
    this.update(this.settings, 'y', y);
  }

  /** Assign it again when its answers have changed. */
  get itemSizeFunction(): ItemSizeFunction | null | undefined {
    return this.settings.widthOf;
  }

  set itemSizeFunction(widthOf: ItemSizeFunction | null | undefined) {
    this.update(this.settings, 'widthOf', widthOf);
  }

  get horizontalGap(): number {
    return this.settings.gap;
  }

  set horizontalGap(gap: number) {
    this.update(this.settings, 'gap', gap);
  }

  /** Entry k is the x of item k × `cacheChunkSize`. */
  get itemPositionCache(): readonly number[] {
    return this.columns.checkpoints;
  }

  override get contentWidth(): number {
    return this.measuredWidth;
  }

  measure(): void {
    // Dropping the run first makes a size function be asked again for every width.
    this.forgetPositions();
    this.measuredWidth = this.columns.extent;
    this.measuredHeight = this.pixelHeight;
  }

  getItemsInView(rect: Rectangle): LayoutAttributes[] {
    const { itemHeight } = this;
    const pixels = this.itemSizeFunction && CssUtil.convertLength(itemHeight, LengthUnit.PX, this.pixelHeight);
    // Without the clamp, a left edge of -30 with equal items 100 apart would yield an item of
    // index -1. With width 100 and gap 10, a window from 120 to 330 yields items 1 and 2, at x 110
    // and 220.
    const columns = this.columns.itemsBetween(Math.max(0, rect.left), rect.right);
    return columns.map((column) => this.attributesOf(column, pixels ?? itemHeight));
  }

  getBoundsForItem(index: ItemKey): LayoutAttributes {
    return this.attributesOf(this.columns.itemAt(Number(index)), this.itemHeight);
  }

  protected override forgetPositions(): void {
    this.cachedColumns = undefined;
  }

  private get columns(): ItemRun {
    const { collection, itemSizeFunction, numItems } = this;
    // Comparing counts also catches a collection that has grown or shrunk without a change event.
    if (this.cachedColumns?.count !== numItems) {
      // Stays null or undefined unless both collection and function are set, and then the common
      // width applies.
      const width = collection && itemSizeFunction && ((index: number) => itemSizeFunction(collection, index));
      this.cachedColumns = createRun(numItems, width ?? this.itemWidth, this.horizontalGap, this.cacheChunkSize);
    }
    return this.cachedColumns;
  }

  private attributesOf({ index, start, size }: RunItem, height: Length): LayoutAttributes {
    return new LayoutAttributes({ path: [index], x: start, y: this.itemYOffset, width: size, height });
  }
}
