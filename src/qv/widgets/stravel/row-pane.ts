import type { Tree } from 'qv/collections/tree';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Renderer } from 'qv/display/renderer';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import { PixiView } from 'qv/ui/pixi-view';
import { StravelRowsRendererProvider } from 'qv/widgets/stravel/data/stravel-rows-renderer-provider';
import { GridPane, initialized } from 'qv/widgets/stravel/grid-pane';
import { RowHeadersLayout } from 'qv/widgets/stravel/layouts/row-headers-layout';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** The tree whose children are the grid's rows. */
export type RowCollection = Tree<unknown, unknown>;

export interface RowPaneOptions {
  renderer: Renderer;
  collection: RowCollection;
}

/** A pane with one view in each row of the grid. Parent rows may stick to the top. It starts with `blockRender` set. */
export abstract class RowPane<Item extends ItemRenderer & PixiView> extends GridPane<RowHeadersLayout> {
  private readonly spacer = new PixiView();

  constructor({ renderer, collection }: RowPaneOptions) {
    const layoutHandler = new RowHeadersLayout({ rowHeight: StravelStyles.ROW_HEIGHT });
    super({ renderer, layoutHandler, rendererProvider: new StravelRowsRendererProvider() });
    this.blockRender = true;
    this.rawNodes = true;
    this.header = this.spacer;
    this.dataRenderer = { newInstance: () => initialized(this.createItem(false)) };
    this.supplementaryViewRenderers = {
      [RowHeadersLayout.STICKY_HEADER]: { newInstance: () => initialized(this.createItem(true)) },
    };
    this.applyFunction = (item: Item, [index], node: OrlaniDataNode) => {
      // A recycled parent row may be of another depth now, and shallower parents lie above deeper ones.
      if (item.z !== undefined) this.itemContainer.addChild(item);
      this.fill(item, node, index);
    };
    this.collection = collection;
  }

  /** Blank room above the first row. */
  set spacerHeight(height: number) {
    this.spacer.height = height;
  }

  override onViewPortMoved(): void {
    super.onViewPortMoved();
    this.afterPass();
  }

  override layout(): void {
    super.layout();
    this.afterPass();
  }

  override destroy(): this {
    this.spacer.destroy();
    return super.destroy();
  }

  /** The rows that were filled ahead of their time are not drawn. */
  protected afterPass(): void {
    if (this.destroyed) return;
    const { top, bottom } = this.viewport;
    for (const row of this.itemContainer.displayObject.children) {
      row.renderable = row.y + StravelStyles.ROW_HEIGHT > top && row.y < bottom;
    }
  }

  protected abstract createItem(isSticky: boolean): Item;

  protected abstract fill(item: Item, node: OrlaniDataNode, index: number): void;
}
