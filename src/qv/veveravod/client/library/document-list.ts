/*
 * Provides a full-size scrolling list whose rows come from the renderer factory that its owner
 * passes in. The owner either assigns a collection itself or hands over plain objects, which are
 * wrapped in a one-level tree.
 */
import 'css/library/library.css';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { CollectionView } from 'qv/ui/collection-view';
import type { RendererFactory } from 'qv/ui/collectionViewClasses/item-renderer';
import { revealFocusedRows } from 'qv/ui/collectionViewClasses/reveal-focused-rows';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';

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
    revealFocusedRows(this);
  }

  /** Lists plain rows, in place of a collection. */
  showRows(rows: readonly object[]): void {
    // Builds a new tree on each call, so the former rows are replaced as a whole; an empty array
    // leaves an empty list.
    this.collection = setProperties(new Tree(), { source: { children: rows } });
  }

  override destroy(): this {
    super.destroy();
    // The layout was made here, so it is released here, after the view that uses it.
    this.column.destroy();
    return this;
  }
}
