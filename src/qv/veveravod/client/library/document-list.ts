import 'css/library/library.css';
import { Tree } from 'qv/collections/tree';
import { CollectionView } from 'qv/ui/collection-view';
import type { RendererFactory } from 'qv/ui/collectionViewClasses/item-renderer';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';

/** One column of pooled rows that fills its parent. */
export class DocumentList extends CollectionView {
  private readonly column: VerticalCollectionLayout;

  constructor(dataRenderer: RendererFactory, rowHeight?: number) {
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
    this.column = Object.assign(new VerticalCollectionLayout({ rowHeight }), { collectionView: this });
    this.layoutHandler = this.column;
  }

  /** Lists plain rows, in place of a collection. */
  showRows(rows: readonly object[]): void {
    this.collection = Object.assign(new Tree(), { source: { children: rows } });
  }

  override destroy(): this {
    super.destroy();
    this.column.destroy();
    return this;
  }
}
