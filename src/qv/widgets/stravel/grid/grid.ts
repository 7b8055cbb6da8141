import { clamp } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import { isPending } from 'qv/collections/list';
import { Tree } from 'qv/collections/tree';
import type { Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { CollectionEvent } from 'qv/events/collection-event';
import { EventSource, type EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { Position } from 'qv/geom/point';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { PixiView } from 'qv/ui/pixi-view';
import type { GridNodeList } from 'qv/widgets/stravel/data/grid-node-list';
import type { ColumnObject } from 'qv/widgets/stravel/data/stravel-columns-collection';
import { GROUP_BAND_HEIGHT } from 'qv/widgets/stravel/layouts/column-headers-layout';
import { GravoStyles } from 'qv/widgets/stravel/pixi/gravo-styles';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { type GridStyles, StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import type { RowCollection } from 'qv/widgets/stravel/row-pane';
import { StravelColumnHeaders } from 'qv/widgets/stravel/stravel-column-headers';
import { StravelCorner } from 'qv/widgets/stravel/stravel-corner';
import { StravelRowHeaders } from 'qv/widgets/stravel/stravel-row-headers';
import { StravelRows, type StravelRowsOptions } from 'qv/widgets/stravel/stravel-rows';
import { StravelScrollView } from 'qv/widgets/stravel/stravel-scroll-view';

export type GridOptions = Omit<StravelRowsOptions, 'collection'>;

/** How the grid's room is divided, in pixels. */
export interface GridFrame {
  width: number;
  height: number;
  keyWidth: number;
  /** What the side panel takes. */
  rightInset: number;
  /** Whether there is blank room above and below the rows, so that each of them can reach the panel's arrow. */
  hasSpacer: boolean;
}

/** A row, whose node may still be loading. */
export interface RowDetails {
  index: number;
  node: Cached<OrlaniDataNode>;
}

const { ROW_HEIGHT } = StravelStyles;

/** Hands over a row's node: in this turn, if it is at hand. */
export function whenLoaded({ node }: RowDetails, use: (node: OrlaniDataNode) => void): void {
  if (isPending(node)) node.done(use);
  else use(node);
}

/** A row's node, if it is at hand. */
export function loadedNode(row: RowDetails | null | undefined): OrlaniDataNode | undefined {
  return row && !isPending(row.node) ? row.node : undefined;
}

/** Gives a view its box, and lets it lay out now. */
export function place(view: PixiView, x: number, y: number, width: number, height: number): void {
  Object.assign(view, { x, y, width: Math.max(0, width), height: Math.max(0, height) }).validate();
}

/** The panes of a grid on their stage, and the scroll view that moves them together. */
export class Grid extends EventSource {
  /** The grid has scrolled, or its room has been divided anew. */
  static readonly EVENT_MOVE: EventType<[]> = 'move';

  readonly frame: GridFrame = {
    width: 0,
    height: 0,
    keyWidth: StravelSizes.LEFT_WIDTH,
    rightInset: 0,
    hasSpacer: false,
  };
  readonly collection: RowCollection = new Tree();
  readonly scrollView = new StravelScrollView();
  readonly styles: GridStyles;
  readonly rows: StravelRows;
  readonly rowHeaders: StravelRowHeaders;
  readonly columnHeaders: StravelColumnHeaders;
  readonly corner: StravelCorner;

  private nodes?: GridNodeList;
  private shownPosition?: Position;

  /** Without `enableSecondaryViews`, the key column, the headers and the corner stay off the stage. */
  constructor(
    readonly options: GridOptions,
    enableSecondaryViews = true,
  ) {
    super();
    const { renderer, columns, widgetMetadata, viewType } = options;
    const { collection } = this;
    const isHierarchy = viewType === ViewType.STRAVEL;
    const styles = isHierarchy ? StravelStyles : GravoStyles;
    this.styles = styles;
    this.rows = new StravelRows({ ...options, collection });
    this.rowHeaders = new StravelRowHeaders({ renderer, collection, viewType, widgetMetadata, styles });
    const { fieldFormats } = widgetMetadata;
    this.columnHeaders = new StravelColumnHeaders({
      renderer,
      collection: columns,
      fieldFormats,
      showGroupedColumns: isHierarchy,
      styles,
    });
    this.corner = new StravelCorner({ renderer, styles, paddingTop: isHierarchy ? GROUP_BAND_HEIGHT : 0 });

    // From back to front: the frozen panes cover what the rows draw outside their own box.
    const { rows, rowHeaders, columnHeaders, corner } = this;
    const panes = enableSecondaryViews ? { rows, rowHeaders, columnHeaders, corner } : { rows };
    for (const [name, view] of Object.entries(panes)) {
      view.name = name;
      renderer.addChild(view.displayObject);
    }
    this.scrollView.on(StravelScrollView.EVENT_SCROLL, this.follow, this);
    this.scrollView.on(PropertyChangeEvent.PROPERTY_CHANGE, this.follow, this);
    columns.on(CollectionEvent.COLLECTION_CHANGE, this.onColumnsChange, this);
  }

  get rowCount(): number {
    return this.nodes?.length ?? 0;
  }

  get rowsHeight(): number {
    return Math.max(0, this.frame.height - StravelSizes.HEADER_HEIGHT);
  }

  /** The blank room above the rows that puts row _n_ at the arrow when the scroll position is _n_ row heights. */
  get rovenSpacerHeight(): number {
    return Math.max(0, Math.round((this.rowsHeight - ROW_HEIGHT) / 2));
  }

  get spacerHeight(): number {
    return this.frame.hasSpacer ? this.rovenSpacerHeight : 0;
  }

  /** Changes the frame. The rows keep their place on the screen; if the height changes, the one at the arrow does. */
  arrange({ hasSpacer = this.frame.hasSpacer, ...changes }: Partial<GridFrame> = {}): void {
    const { x, y } = this.scrollView.scrollPosition;
    setProperties(this.frame, changes);
    const spacerBefore = this.spacerHeight;
    const { width, height, keyWidth, rightInset } = setProperties(this.frame, { hasSpacer });
    const { rowsHeight, spacerHeight } = this;
    const top = StravelSizes.HEADER_HEIGHT;

    this.rows.spacerHeight = this.rowHeaders.spacerHeight = spacerHeight;
    place(this.rows, keyWidth, top, width - keyWidth - rightInset, rowsHeight);
    place(this.rowHeaders, 0, top, keyWidth, rowsHeight);
    place(this.columnHeaders, keyWidth, 0, width - keyWidth - rightInset, top);
    place(this.corner, 0, 0, keyWidth, top);

    // Even a short list must be able to scroll its spacer out of sight.
    const contentHeight = top + spacerHeight + Math.max(this.rowCount * ROW_HEIGHT + spacerHeight, rowsHeight);
    const contentWidth = keyWidth + this.options.columns.visibleColumnsWidth;
    this.scrollView.fit({ width: width - rightInset, height }, contentWidth, contentHeight);
    this.jumpTo(x, y + spacerHeight - spacerBefore);
  }

  /** Replaces the rows. `locate` answers where to scroll to, once the grid has its new size and before any row is filled. */
  show(nodes: GridNodeList, locate: () => Position): void {
    const { currentLevel, levelsConfiguration } = this.options.depthSource;
    const panes = [this.rows, this.rowHeaders];
    for (const pane of panes) {
      pane.blockRender = true;
      if (this.options.viewType === ViewType.STRAVEL) pane.items.stickyHeaderDepth = currentLevel;
      pane.items.levelsConfiguration = structuredClone(levelsConfiguration);
    }
    this.corner.label = levelsConfiguration[currentLevel]?.name;
    this.scrollView.stopScrolling();
    this.collection.children = this.nodes = nodes;
    // With no rows to fall on, the shadow would run through the notice.
    this.rowHeaders.shadow.visible = this.rowCount > 0;
    this.arrange();
    const { x, y } = locate();
    this.jumpTo(x, y);
    for (const pane of panes) {
      pane.blockRender = false;
      pane.onViewPortMoved();
    }
  }

  /** Scrolls at once, as far as the content allows. */
  jumpTo(x: number, y: number): void {
    const { scrollView } = this;
    const toX = clamp(x, 0, scrollView.contentWidth - scrollView.pixelWidth);
    const toY = clamp(y, 0, scrollView.contentHeight - scrollView.pixelHeight);
    Object.assign(scrollView, { horizontalScrollPosition: toX, verticalScrollPosition: toY }).validate();
    this.shownPosition = undefined;
    this.follow();
  }

  /** A point of the page, on the canvas. */
  fromPage({ x, y }: Position): Position {
    const { left, top } = this.options.renderer.view.getBoundingClientRect();
    return { x: x - scrollX - left, y: y - scrollY - top };
  }

  /** The topmost row at a height of the canvas. Its `y` counts from the first row. */
  _getRowsAttributesAtPoint(canvasY: number): LayoutAttributes | undefined {
    if (canvasY < StravelSizes.HEADER_HEIGHT) return undefined;
    const area = this.rows.viewport.offsets(0, -this.spacerHeight);
    const y = area.y + canvasY - StravelSizes.HEADER_HEIGHT;
    const hits = this.rows.items.getItemsInView(area).filter((row) => y >= row.y && y < row.y + ROW_HEIGHT);
    return hits.sort((a, b) => (b.z ?? 0) - (a.z ?? 0))[0];
  }

  /** The column at a distance from the start of the columns, or the one after the gap there. */
  columnAt(x: number): ColumnObject | undefined {
    return this.options.columns.visibleColumnObjects.find((column) => this.startOf(column) + column.width > x);
  }

  startOf(column: ColumnObject): number {
    return this.rows.columnLayout.getBoundsForItem(this.options.columns.visibleColumnObjects.indexOf(column)).x;
  }

  /** The row nearest to the middle of the rows. */
  get rowAtArrow(): RowDetails | null {
    return this.rowNear(this.rowsHeight / 2);
  }

  /** The first row that no pinned parent covers. */
  get rowAtTop(): RowDetails | null {
    for (let slot = 0; slot < this.rows.items.parentDepth; slot++) {
      const row = this.rowNear((slot + 0.5) * ROW_HEIGHT);
      if (Number(loadedNode(row)?.depth) <= slot + 1) return row;
    }
    return this.rowNear((this.rows.items.parentDepth + 0.5) * ROW_HEIGHT);
  }

  rowAt(index: number): RowDetails | null {
    return this.nodes && index >= 0 && index < this.rowCount ? { index, node: this.nodes.getItemAt(index) } : null;
  }

  override destroy(): this {
    this.options.columns.off(CollectionEvent.COLLECTION_CHANGE, this.onColumnsChange, this);
    for (const part of [
      this.scrollView,
      this.rows,
      this.rowHeaders,
      this.columnHeaders,
      this.corner,
      this.collection,
    ]) {
      part.destroy();
    }
    return super.destroy();
  }

  private rowNear(y: number): RowDetails | null {
    const index = Math.floor((this.scrollView.verticalScrollPosition - this.spacerHeight + y) / ROW_HEIGHT);
    return this.rowAt(clamp(index, 0, this.rowCount - 1));
  }

  private onColumnsChange(): void {
    this.arrange();
  }

  /** The scroll view announces each step more than once. */
  private follow(): void {
    const { x, y } = this.scrollView.scrollPosition;
    const before = this.shownPosition;
    if (x === before?.x && y === before.y) return;
    this.shownPosition = { x, y };
    this.rows.scrollTo(x, y);
    if (x !== before?.x) {
      this.columnHeaders.scrollTo(x, 0);
      this.rowHeaders.shadow.overlap = this.corner.shadow.overlap = x;
    }
    if (y !== before?.y) this.rowHeaders.scrollTo(0, y);
    if (before && y !== before.y) this.loadAhead(y > before.y);
    this.trigger(Grid.EVENT_MOVE);
  }

  /** Asks for the next screen of rows before it comes into view. */
  private loadAhead(isDownwards: boolean): void {
    const screenful = Math.ceil(this.rowsHeight / ROW_HEIGHT);
    const top = Math.floor((this.scrollView.verticalScrollPosition - this.spacerHeight) / ROW_HEIGHT);
    const start = top + (isDownwards ? screenful : -screenful);
    this.nodes?.preload(start, start + screenful);
  }
}
