import { setProperties } from 'platform/set-properties';
import 'css/library/library.css';
import { clamp } from 'es-toolkit';
import { Tree } from 'qv/collections/tree';
import { CollectionView } from 'qv/ui/collection-view';
import type { RendererFactory } from 'qv/ui/collectionViewClasses/item-renderer';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';

const NEIGHBOUR_PEEK = 16;

/** One column of pooled rows that fills its parent. */
export class DocumentList extends CollectionView {
  private readonly column: VerticalCollectionLayout;

  constructor(dataRenderer: RendererFactory) {
    super({
      className: 'table-view document-list',
      contentTagName: 'ul',
      contentClassName: 'table-view-group',
      scrollStyle: CollectionView.SCROLL_STYLE_ELASTIC,
      width: '100%',
      height: '100%',
      dataRenderer,
    });
    this.transition = false;
    this.column = setProperties(new VerticalCollectionLayout({ rowHeight: CellHeight.TRIPLE }), {
      collectionView: this,
    });
    this.layoutHandler = this.column;
    this.$el.on('focusin', ({ target }) => {
      // The browser's own scrolling to the focus comes first.
      if (target.matches(':focus-visible')) requestAnimationFrame(() => target.isConnected && this.reveal(target));
    });
  }

  /** Lists plain rows, in place of a collection. */
  showRows(rows: readonly object[]): void {
    this.collection = setProperties(new Tree(), { source: { children: rows } });
  }

  override destroy(): this {
    super.destroy();
    this.column.destroy();
    return this;
  }

  /** Scrolls to a row that the keyboard has reached, and far enough for its neighbour to be made. */
  private reveal(control: Element): void {
    const row = (control.closest('.table-cell') ?? control).getBoundingClientRect();
    const view = this.el.getBoundingClientRect();
    const above = Math.min(0, row.top - NEIGHBOUR_PEEK - view.top);
    const below = Math.max(0, row.bottom + NEIGHBOUR_PEEK - view.bottom);
    const end = Math.max(0, this.contentHeight - view.height);
    this.verticalScrollPosition = clamp(this.verticalScrollPosition + above + below, 0, end);
  }
}
