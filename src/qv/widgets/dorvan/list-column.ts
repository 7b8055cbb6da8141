import { setProperties } from 'platform/set-properties';
import 'qv/ui/collectionViewClasses/pixi-layout-view';
import { Container } from 'pixi.js-legacy';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { Tree } from 'qv/collections/tree';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Renderer } from 'qv/display/renderer';
import type { Size } from 'qv/geom/size';
import { CollectionView } from 'qv/ui/collection-view';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { PixiView } from 'qv/ui/pixi-view';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { ALL_HEIGHT, type CellStyle, type RowMetrics } from 'qv/widgets/dorvan/row-metrics';

/** What the columns of one list have in common. */
export interface ColumnContext {
  reportID: ReportId;
  metadata: WidgetMetadata;
  renderer: Renderer;
  collection: Tree<unknown, unknown>;
}

type Cell = PixiView & { style: CellStyle };

/** A list's rows as one virtualised layer of the scene. It takes no input: the list tells it where to scroll. */
export abstract class ListColumn<RowCell extends Cell> {
  /** For the list to place. */
  readonly scene = new Container();
  readonly collectionView: CollectionView;

  protected allCell?: RowCell;
  protected summaryCell?: RowCell;

  private readonly rowLayout = new VerticalCollectionLayout();
  private readonly header: PixiView;
  private style: CellStyle = 'SPLIT';

  constructor(protected readonly context: ColumnContext) {
    const { renderer, collection } = context;
    const view = new CollectionView({
      renderType: CollectionView.RENDER_TYPE_PIXI,
      scrollStyle: CollectionView.SCROLL_STYLE_HIDDEN,
      layoutHandler: this.rowLayout,
      dataRenderer: { newInstance: () => this.createCell() },
      renderer,
    });
    this.collectionView = this.rowLayout.collectionView = view;
    this.header = view.header = new PixiView({ renderer });
    view.transition = false;
    view.rawNodes = true;
    view.itemPreparer = (cell: RowCell) => Object.assign(cell, { style: this.style });
    view.applyFunction = (cell: RowCell, _path, node: OrlaniDataNode) => this.fill(cell, node);
    // The subclass's hooks must not be called before it is constructed.
    view.blockRender = true;
    view.collection = collection;
    this.scene.addChild(view.pixiView.displayObject);
  }

  /** The first call brings the rows out. */
  fit({ width, height }: Size, { style, rowHeight, summaryTop, headerHeight }: RowMetrics): void {
    const view = this.collectionView;
    this.style = style;
    if (this.rowLayout.rowHeight !== rowHeight) this.rowLayout.rowHeight = rowHeight;
    setProperties(this.header, { width, height: headerHeight });
    this.placeInHeader(this.allCell, { y: 0, width, height: ALL_HEIGHT });
    this.placeInHeader(this.summaryCell, { y: summaryTop, width, height: rowHeight });
    Object.assign(view, { width, height, blockRender: false }).invalidateLayout();
    view.validate();
  }

  /** Shows the rows at this position at once, on a whole pixel so that their texts stay sharp. */
  scrollTo(position: number): void {
    this.collectionView.verticalScrollPosition = Math.round(position);
    this.collectionView.validate();
  }

  destroy(): void {
    this.scene.removeFromParent();
    this.collectionView.destroy();
    for (const part of [this.rowLayout, this.header, this.allCell, this.summaryCell]) part?.destroy();
  }

  protected abstract createCell(): RowCell;

  protected abstract fill(cell: RowCell, node: OrlaniDataNode): void;

  private placeInHeader(cell: RowCell | undefined, box: Size & { y: number }): void {
    if (!cell) return;
    if (!cell.parent) this.header.addChild(cell);
    Object.assign(cell, box, { style: this.style }).validate();
  }
}
