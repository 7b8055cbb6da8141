import { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { Area, ItemKey, LayoutHandler } from 'qv/ui/layouts/layout-handler';

/** Shows one item, above everything else and filling the view wherever that is scrolled to. */
export class ExpandedLayout extends CollectionLayout {
  /** Shows at the view's next pass. Nothing is shown while it is unset. */
  selectedIndex?: number;
  /** Says where the other items are, for the animation from and to this layout. */
  primaryLayout?: LayoutHandler | null;
  expandedZIndex = 1000;

  measure(): void {
    this.measuredWidth = this.pixelWidth;
    this.measuredHeight = this.pixelHeight;
  }

  getItemsInView({ x, y, width, height }: Area): LayoutAttributes[] {
    const { selectedIndex, expandedZIndex: z } = this;
    if (selectedIndex === undefined || (this.collection && selectedIndex >= this.numItems)) return [];
    return [new LayoutAttributes({ path: [selectedIndex], x, y, z, width, height })];
  }

  getBoundsForItem(item: ItemKey): LayoutAttributes | null {
    const path = [Number(item)];
    if (path[0] === this.selectedIndex) {
      return new LayoutAttributes({ path, z: this.expandedZIndex, width: this.pixelWidth, height: this.pixelHeight });
    }
    return this.primaryLayout ? this.primaryLayout.getBoundsForItem(item) : new LayoutAttributes({ path, z: 0 });
  }
}
