import type { Renderer } from 'qv/display/renderer';
import type { Position } from 'qv/geom/point';
import { type CollectionOptions, withCollection } from 'qv/ui/collectionViewClasses/collection-behavior';
import { PixiLayoutView } from 'qv/ui/collectionViewClasses/pixi-layout-view';
import type { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import { PixiView } from 'qv/ui/pixi-view';
import { snapToPixel } from 'qv/utils/pixi-util';

/** Lets a new view be drawn in the frame in which it was made, rather than from the next one on. */
export function initialized<View extends PixiView>(view: View): View {
  view.initialize();
  return view;
}

/** A window onto content that is scrolled by its owner. */
class ScrolledView extends PixiView {
  horizontalScrollPosition = 0;
  verticalScrollPosition = 0;

  get contentHeight(): number {
    return this.measuredHeight;
  }
}

export interface GridPaneOptions<Layout extends CollectionLayout> extends CollectionOptions {
  renderer: Renderer;
  layoutHandler: Layout;
}

/**
 * A collection view for one region of the grid. It takes no input and has no page element: the grid's one scroll view
 * moves all panes. Nor does it clip, since its neighbours are drawn over whatever reaches out of it.
 */
export class GridPane<Layout extends CollectionLayout> extends withCollection(ScrolledView) {
  readonly itemContainer = initialized(new PixiLayoutView());
  /** The layout, which is the pane's own. */
  readonly items: Layout;

  constructor(options: GridPaneOptions<Layout>) {
    super(options);
    this.transition = this.tryCatchEnabled = false;
    this.items = options.layoutHandler;
    this.items.collectionView = this;
    this.addChild(this.itemContainer);
    this.applyOptions(options);
    this.initialize();
  }

  /** Shows the items at that position now. */
  scrollTo(x: number, y: number): void {
    this.horizontalScrollPosition = x;
    this.verticalScrollPosition = y;
    this.itemContainer.displayObject.position.set(-snapToPixel(x), -snapToPixel(y));
    this.onViewPortMoved();
  }

  fromPage(point: Position): Position {
    const { left = 0, top = 0 } = this.renderer?.view.getBoundingClientRect() ?? {};
    return this.displayObject.toLocal({ x: point.x - scrollX - left, y: point.y - scrollY - top });
  }

  override destroy(): this {
    if (this.destroyed) return this;
    super.destroy();
    this.items.destroy();
    this.displayObject.removeFromParent();
    return this;
  }
}
