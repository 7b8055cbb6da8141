import { setProperties } from 'platform/set-properties';
import { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemKey } from 'qv/ui/layouts/layout-handler';
import type { ItemSizeFunction } from 'qv/ui/layouts/vertical-collection-layout';

/** The whole numbers from `first` to `last` that are also valid among `count` places. */
export function placesBetween(first: number, last: number, count: number): number[] {
  const start = Math.max(0, first);
  return Array.from({ length: Math.min(last, count - 1) - start + 1 }, (_, offset) => start + offset);
}

/** Base of the layouts that flow tiles of one size into rows. */
export abstract class TileLayout extends CollectionLayout {
  private readonly tile: {
    width: number;
    height: number;
    horizontalGap: number;
    verticalGap: number;
    sizeOf?: ItemSizeFunction | null;
  } = { width: 100, height: 100, horizontalGap: 10, verticalGap: 10 };

  abstract override getBoundsForItem(index: ItemKey): LayoutAttributes;

  get itemWidth(): number {
    return this.tile.width;
  }

  set itemWidth(width: number) {
    this.update(this.tile, 'width', width);
  }

  get itemHeight(): number {
    return this.tile.height;
  }

  set itemHeight(height: number) {
    this.update(this.tile, 'height', height);
  }

  get minimumHorizontalGap(): number {
    return this.tile.horizontalGap;
  }

  set minimumHorizontalGap(gap: number) {
    this.update(this.tile, 'horizontalGap', gap);
  }

  get minimumVerticalGap(): number {
    return this.tile.verticalGap;
  }

  set minimumVerticalGap(gap: number) {
    this.update(this.tile, 'verticalGap', gap);
  }

  /** Tiles have one size: while this is set, the layout refuses to answer. */
  get itemSizeFunction(): ItemSizeFunction | null | undefined {
    return this.tile.sizeOf;
  }

  set itemSizeFunction(sizeOf: ItemSizeFunction | null | undefined) {
    this.tile.sizeOf = sizeOf;
  }

  override get contentWidth(): number {
    return this.measuredWidth;
  }

  getInitialLayoutAttributesForAppearingCell(): null {
    return null;
  }

  /** A removed tile shrinks into its top-left corner while it fades. */
  getFinalLayoutAttributesForDisappearingCell(index: ItemKey): LayoutAttributes {
    return setProperties(this.getBoundsForItem(index), { width: 0, height: 0, opacity: 0 });
  }

  protected requireOneSize(): void {
    if (this.itemSizeFunction) throw new Error('Not supported');
  }
}
