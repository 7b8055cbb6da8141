import type { DataObjectList } from 'qv/collections/data-object-list';
import { Tree } from 'qv/collections/tree';
import { LayoutEvent } from 'qv/events/layout-event';
import { CollectionView } from 'qv/ui/collection-view';
import { CollectionRendererProvider } from 'qv/ui/collectionViewClasses/collection-renderer-provider';
import type { ApplyFunction } from 'qv/ui/collectionViewClasses/item-renderer';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { View2 } from 'qv/ui/view2';

export const ROW_HEIGHT = CellHeight.CONDENSED;
const SPARE_CELLS = 4;

/** One virtualised column of the member list, whose last row can be scrolled to the top. */
export class MemberColumn extends CollectionView {
  private readonly tree = new Tree<unknown, unknown>();
  private readonly rowLayout = new VerticalCollectionLayout({ rowHeight: ROW_HEIGHT });
  private readonly spacer = new View2({ tagName: 'li', height: 0 });
  private readonly cells: CollectionRendererProvider;

  constructor(className: string, newInstance: () => View2, apply: ApplyFunction) {
    const rendererProvider = new CollectionRendererProvider();
    super({
      className,
      rendererProvider,
      dataRenderer: { newInstance },
      contentTagName: 'ul',
      scrollStyle: 'ELASTIC',
      scrollStep: ROW_HEIGHT,
      diagonalScrollingEnabled: false,
      enableHorizontalScrollBar: false,
    });
    this.cells = rendererProvider;
    this.rawNodes = true;
    this.transition = false;
    this.applyFunction = apply;
    this.rowLayout.on(LayoutEvent.LAYOUT_CHANGE, this.limitScrolling, this);
    this.rowLayout.collectionView = this;
    this.layoutHandler = this.rowLayout;
    this.collection = this.tree;
    this.footer = this.spacer;
  }

  set rows(rows: DataObjectList | undefined) {
    if (rows !== this.tree.children) this.tree.children = rows;
  }

  override layout(): void {
    const { cellPool } = this.cells;
    // A cell may hold a canvas, so there are no more of them than the view has ever needed.
    cellPool.maximumSize = Math.max(cellPool.size, Math.ceil(this.pixelHeight / ROW_HEIGHT) + SPARE_CELLS);
    this.spacer.height = Math.max(0, this.pixelHeight - ROW_HEIGHT);
    super.layout();
  }

  override destroy(): this {
    super.destroy();
    this.rows = undefined;
    this.rowLayout.destroy();
    this.spacer.destroy();
    return this;
  }

  /** A limit that was measured would move the rows whenever the view grows before the spacer does. */
  private limitScrolling(): void {
    if (this._scroller) this._scroller.minScrollLimitY = Math.min(0, ROW_HEIGHT - this.rowLayout.contentHeight);
  }
}
