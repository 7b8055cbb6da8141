import { Graphics } from 'pixi.js-legacy';
import type { Position } from 'qv/geom/point';
import { type CollectionOptions, withCollection } from 'qv/ui/collectionViewClasses/collection-behavior';
import { PixiLayoutView } from 'qv/ui/collectionViewClasses/pixi-layout-view';
import { PixiScrollView } from 'qv/ui/pixi-scroll-view';

/** The virtualised collection view of the scene graph. Nothing of its content shows outside it. */
export class PixiCollectionView extends withCollection(PixiScrollView<PixiLayoutView>) {
  readonly itemContainer = new PixiLayoutView();

  private readonly mask = new Graphics();

  constructor(options: CollectionOptions = {}) {
    super(options);
    this.content = this.itemContainer;
    this.addChild(this.mask);
    this.itemContainer.displayObject.mask = this.mask;
    this.applyOptions(options);
    this.on(PixiScrollView.EVENT_SCROLL, () => this.onViewPortMoved());
  }

  fromPage({ x, y }: Position): Position {
    const canvas = this.renderer?.view.getBoundingClientRect();
    return this.displayObject.toLocal({ x: x - scrollX - (canvas?.left ?? 0), y: y - scrollY - (canvas?.top ?? 0) });
  }

  override layout(): void {
    if (this.destroyed) return;
    // The content's fades have to reach whichever renderer the view has by now.
    this.itemContainer.renderer = this.renderer;
    super.layout();
    this.mask.clear().beginFill(0).drawRect(0, 0, this.pixelWidth, this.pixelHeight).endFill();
  }

  /** Until the pointer is released it moves the dragged item, not the content. */
  override handleDrag(...args: Parameters<PixiScrollView['handleDrag']>): void {
    if (!this.isReordering) super.handleDrag(...args);
  }

  override destroy(): this {
    if (this.destroyed) return this;
    this.itemContainer.displayObject.mask = null;
    this.removeChild(this.mask);
    this.mask.destroy();
    return super.destroy();
  }
}
