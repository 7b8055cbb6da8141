import { clamp, cloneDeep } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { ConfigurationRecord, LayoutItem } from 'platform/engine-protocol/configuration';
import type { NodeRecord } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { ArrayList } from 'qv/collections/array-list';
import { Tree } from 'qv/collections/tree';
import type { BlockStates, RovenDetails } from 'qv/data/bookmarks/widget-bookmark';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { chain } from 'qv/execution/settled';
import type { Size } from 'qv/geom/size';
import { Orientation } from 'qv/layout/orientation';
import { BlockRenderer } from 'qv/ui/blocks/block-renderer';
import { CollectionView } from 'qv/ui/collection-view';
import { GridCollectionLayout } from 'qv/ui/layouts/grid-collection-layout';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { createNotice } from 'qv/ui/screens/screen-notice';
import type { View2Options } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import type { BlockState, ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';
import { DataObjectNode } from 'qv/veveravod/client/dto/data-object-node';
import { gridRowCount, placeInOrder, placeOf } from 'qv/veveravod/client/roven/grid-places';
import { listHeightOf } from 'qv/veveravod/client/widgets/roven/block-geometry';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** The member whose dashboard is shown; none stands for the whole document. */
type NodeSource = OrlaniDataNode | Partial<NodeRecord> | null | undefined;
type ViewOrientation = typeof Orientation.PORTRAIT | typeof Orientation.LANDSCAPE;
type BlockLayout = GridCollectionLayout | VerticalCollectionLayout | HorizontalLayout;

export interface RovenViewOptions extends View2Options {
  reportID: ReportId;
  configuration: ConfigurationRecord;
  widgetMetadata: WidgetMetadata;
  node?: NodeSource;
}

const NONE = -1;
const LIST_ROWS = 2;
const SELECTION_SCROLL_MS = 300;
/** For this long after the scroll to a selected block, taps and scrolling still count for nothing. */
const SELECTION_SETTLE_MS = 400;

const logger = getLogger('qv.veveravod.client.widgets.roven.RovenViewV1');

/**
 * The first-generation dashboard, made of page elements. A tablet shows its blocks as two columns or, on its side, as
 * the document's pages; a phone as a list or, on its side, one to the page. The owner gives it its size by `resize`.
 */
export class RovenViewV1 extends CollectionView {
  static readonly LANDSCAPE_COLUMNS = 3;
  static readonly LANDSCAPE_ROWS = 2;
  static readonly PORTRAIT_COLUMNS = 2;
  static readonly PORTRAIT_ROWS = 3;
  static readonly STATE_LANDSCAPE_PHONE = 'landscape phone';
  static readonly STATE_LANDSCAPE_TABLET = 'landscape tablet';
  static readonly STATE_PORTRAIT_PHONE = 'portrait phone';
  static readonly STATE_PORTRAIT_TABLET = 'portrait tablet';

  /** In a phone's list, this block stays expanded after scrolling has deselected its frame. Writing selects nothing. */
  selectedBlockIndex = NONE;
  /** Absent until the view has blocks and a size. */
  currentLayout?: BlockLayout;

  private readonly options: RovenViewOptions;
  private readonly tree = new Tree<unknown, ClassicBlock>();
  private blocks: ClassicBlock[] = [];
  private filter = new OrlaniDataNode();
  private states = new Map<string, BlockState | null | undefined>();
  /** The size, orientation and form factor as of the last `resize`. */
  private shape?: Size & { orientation: ViewOrientation; formFactor: string };
  /** Resolved once the blocks of the current node stand in a layout. */
  private arranged = $.Deferred<void>();
  private isLoaded = false;
  /** The block whose frame is selected. */
  private activeIndex = NONE;
  private savedPortraitPosition?: number;
  private isPositioning = false;
  private selectionScrollTimer?: number;

  constructor(options: RovenViewOptions) {
    super({ ...options, scrollStyle: CollectionView.SCROLL_STYLE_ELASTIC });
    this.options = options;
    this.transition = false;
    this.rawNodes = true;
    this.dataRenderer = { newInstance: () => this.makeFrame() };
    this.itemPreparer = (frame: BlockRenderer) => this.prepareFrame(frame);
    this.collection = this.tree;
    this.on(CollectionView.EVENT_PAGE_CHANGE, (_event, { pageIndex }) => this.onPageChange(pageIndex));
    this.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }) => {
      if (path === 'verticalScrollPosition') this.onVerticalScroll();
    });
    this.node = options.node;
  }

  get node(): OrlaniDataNode {
    return this.filter;
  }

  /** The old blocks stay on show until the engine has sent the node's dashboard. */
  set node(source: NodeSource) {
    const node = source instanceof OrlaniDataNode ? source : OrlaniDataNode.fromObject(source ?? {});
    node.reportID = this.options.reportID;
    this.filter = node;
    this.isLoaded = false;
    this.arranged = $.Deferred();
    node
      .getRoven()
      .done((roven) => node === this.filter && this.showItems(roven?.items ?? []))
      .fail((reason) => node === this.filter && this.showFailure(reason));
  }

  get orientation(): ViewOrientation {
    return this.shape?.orientation ?? Orientation.PORTRAIT;
  }

  get formFactor(): string {
    return this.shape?.formFactor ?? FormFactor.getCurrent();
  }

  get viewState(): string {
    return `${this.orientation} ${this.formFactor}`;
  }

  /** Arranges the blocks for a new size, and keeps the user's place. */
  resize(width: number, height: number): void {
    const formFactor = FormFactor.getCurrent();
    if (width === this.shape?.width && height === this.shape.height && formFactor === this.formFactor) return;
    const index = this.getScrollIndex();
    if (this.currentLayout && this.orientation === Orientation.PORTRAIT) {
      this.savedPortraitPosition = this.verticalScrollPosition;
    }
    this.shape = {
      width,
      height,
      formFactor,
      orientation: width > height ? Orientation.LANDSCAPE : Orientation.PORTRAIT,
    };
    Object.assign(this, { width, height, state: this.orientation });
    this.updateOrientation(index);
  }

  /** Lays the blocks out for the present orientation, and brings one of them into view. */
  updateOrientation(index = 0): void {
    if (!this.shape) return;
    const isPager = this.viewState === RovenViewV1.STATE_LANDSCAPE_PHONE;
    this.isPositioning = true;
    this.pagingEnabled = this.snappingEnabled = this.orientation === Orientation.LANDSCAPE;
    this.alwaysBounceHorizontal = isPager;
    this.alwaysBounceVertical = !isPager;

    const previous = this.currentLayout;
    this.currentLayout = this.makeLayout(this.shape);
    this.layoutHandler = this.currentLayout;
    previous?.destroy();
    this.validate();
    this.bringIntoView(index);
    this.validate();
    this.isPositioning = false;
    if (isPager) this.selectBlock(index);
    if (this.isLoaded) this.arranged.resolve();
  }

  /** The selected block, or else the first one in view. */
  getScrollIndex(): number {
    if (this.selectedBlockIndex !== NONE) return this.selectedBlockIndex;
    // A layout also counts the block that ends exactly where the viewport begins.
    return Number(this.currentLayout?.getItemsInView(this.viewport.offsets(1, 1))[0]?.path[0] ?? 0);
  }

  getScrollObjectId(): string | null {
    return this.blocks[this.getScrollIndex()]?.config.id ?? null;
  }

  /** A copy of what the user has chosen in each block. */
  getBlockStates(): BlockStates {
    return cloneDeep(
      Object.fromEntries(this.blocks.map(({ config, stateProperties }) => [config.id, stateProperties])),
    );
  }

  /** The states hold for the blocks of later nodes too. With `reset`, the blocks on show are drawn again. */
  setBlockStates(states?: BlockStates | null, reset = true): void {
    this.states = new Map(Object.entries(cloneDeep(states ?? {})));
    for (const block of this.blocks) block.stateProperties = this.stateOf(block.config.id);
    if (reset) this.invalidateRenderers();
  }

  /** Waits until the blocks have their places. An unknown block has no bounds. */
  getBoundsForItemById(id: string): JQuery.Promise<LayoutAttributes | undefined> {
    return chain(this.arranged.promise(), () => this.boundsOf(this.blocks.findIndex((block) => block.id === id)));
  }

  /** Restores the blocks' states at once, and the place when the blocks are there. */
  loadBookmark({ blockStates, selectedBlockIndex, scrollObjectId }: RovenDetails, keepFrames = false): void {
    this.setBlockStates(blockStates, !keepFrames);
    if (!scrollObjectId) return;
    this.getBoundsForItemById(scrollObjectId).done((bounds) => {
      if (!bounds) return;
      this.activate(NONE);
      this.selectedBlockIndex = selectedBlockIndex || NONE;
      this.updateListHeights();
      const index = Number(bounds.path[0]);
      this.savedPortraitPosition = this.orientation === Orientation.PORTRAIT ? this.boundsOf(index)?.y : undefined;
      this.updateOrientation(index);
    });
  }

  override destroy(): this {
    clearTimeout(this.selectionScrollTimer);
    this.filter = new OrlaniDataNode();
    this.releaseBlocks();
    super.destroy();
    this.currentLayout?.destroy();
    this.tree.destroy();
    return this;
  }

  private showItems(items: readonly LayoutItem[]): void {
    this.$el.children('.screen-notice').remove();
    this.releaseBlocks();
    this.blocks = this.makeBlocks(items);
    for (const block of this.blocks) {
      block.id = block.config.id;
      block.stateProperties = this.stateOf(block.id);
      // The heights in a phone's list depend on the data, also of the blocks that are out of view.
      block.dataProvider.on(DataObjectData.DATA_LOADED, this.updateListHeights, this).getData();
    }
    this.selectedBlockIndex = NONE;
    this.activate(NONE);
    // The old layout may have places for blocks that are gone.
    this.layoutHandler = null;
    this.tree.children = new ArrayList(this.blocks);
    this.savedPortraitPosition = undefined;
    this.isLoaded = true;
    this.updateOrientation();
  }

  private showFailure(reason: unknown): void {
    logger.warn('Failed to load the dashboard', reason);
    this.arranged.reject(reason);
    this.showItems([]);
    this.$el.append(createNotice('info-icon', getString('veveravod_client.The data could not be loaded')));
  }

  /** An item whose id is unknown gets the data object at its own position. */
  private makeBlocks(items: readonly LayoutItem[]): ClassicBlock[] {
    const { reportID, configuration, widgetMetadata: metadata } = this.options;
    const root = new DataObjectNode({ reportID, filter: this.filter });
    root.fieldsById = metadata.fields;
    root.fieldFormatsById = metadata.fieldFormats;
    const pairs = items.flatMap((item, index) => {
      const config = metadata.dataObjects[item.id] ?? configuration.dataObjects.at(index);
      return config ? [{ config, item: { ...item, ...placeOf(item) } }] : [];
    });
    root.setDataFromDataObjects(
      pairs.map(({ config }) => config),
      pairs.map(({ item }) => item),
    );
    return root.data.toArray();
  }

  private releaseBlocks(): void {
    for (const { dataProvider } of this.blocks)
      dataProvider.off(DataObjectData.DATA_LOADED, this.updateListHeights, this);
  }

  private stateOf(id: string): BlockState {
    const state = this.states.get(id) ?? {};
    this.states.set(id, state);
    return state;
  }

  /** Sizes are whole pixels, which keeps the charts sharp, except where they must add up to a page. */
  private makeLayout({ width, height }: Size): BlockLayout {
    const isLandscape = this.orientation === Orientation.LANDSCAPE;
    if (this.formFactor === FormFactor.PHONE) {
      const line = isLandscape
        ? new HorizontalLayout({ itemWidth: width })
        : this.makeList(Math.floor(height / LIST_ROWS));
      line.collectionView = this;
      return line;
    }

    const { LANDSCAPE_COLUMNS, LANDSCAPE_ROWS, PORTRAIT_COLUMNS, PORTRAIT_ROWS } = RovenViewV1;
    const columns = isLandscape ? LANDSCAPE_COLUMNS : PORTRAIT_COLUMNS;
    const places = this.blocks.map(({ rovenItem }, index) =>
      isLandscape ? placeOf(rovenItem) : placeInOrder(index, columns),
    );
    const grid = new GridCollectionLayout();
    for (const [index, { col, row, colSpan, rowSpan }] of places.entries())
      grid.addItem([index], col, row, colSpan, rowSpan);
    return Object.assign(grid, {
      columns,
      columnWidth: Math.floor(width / columns),
      rows: gridRowCount(places, isLandscape ? LANDSCAPE_ROWS : 1),
      rowHeight: isLandscape ? height / LANDSCAPE_ROWS : Math.floor(height / PORTRAIT_ROWS),
    });
  }

  private makeList(rowHeight: number): VerticalCollectionLayout {
    const list = new VerticalCollectionLayout({ rowHeight });
    list.rowHeightFunction = (_blocks, index) =>
      listHeightOf(this.blocks[index], rowHeight, index === this.selectedBlockIndex);
    return list;
  }

  private updateListHeights(): void {
    if (!(this.currentLayout instanceof VerticalCollectionLayout)) return;
    this.currentLayout.invalidateSize();
    this.itemContainer.invalidateSize();
    this.invalidateLayout();
  }

  private boundsOf(index: number): LayoutAttributes | undefined {
    return this.blocks[index] && (this.currentLayout?.getBoundsForItem(index) ?? undefined);
  }

  private withinContent(y: number): number {
    return clamp(y, 0, Math.max(0, (this.currentLayout?.contentHeight ?? 0) - this.pixelHeight));
  }

  /** The scroll position that has a block in the middle, as far as the list allows. */
  private centerOf(index: number): number {
    const { y = 0, height = 0 } = this.boundsOf(index) ?? {};
    return this.withinContent(y - Math.round((this.pixelHeight - Number(height)) / 2));
  }

  private bringIntoView(index: number): void {
    const y = this.boundsOf(index)?.y ?? 0;
    const isPhone = this.formFactor === FormFactor.PHONE;
    if (this.orientation === Orientation.LANDSCAPE) {
      this.horizontalPageIndex = isPhone ? index : 0;
      this.verticalPageIndex = Math.floor(y / this.pixelHeight);
    } else {
      this.horizontalScrollPosition = 0;
      this.verticalScrollPosition = this.withinContent(
        this.savedPortraitPosition ?? (isPhone ? this.centerOf(index) : y),
      );
    }
  }

  private makeFrame(): BlockRenderer {
    const frame = new BlockRenderer();
    frame.$el.on('tap', () => frame.data && this.selectBlock(this.blocks.indexOf(frame.data)));
    return frame;
  }

  private prepareFrame(frame: BlockRenderer & { path?: readonly unknown[] }): void {
    frame.fixedSize = this.viewState !== RovenViewV1.STATE_LANDSCAPE_TABLET;
    frame.isSelected = frame.path?.[0] === this.activeIndex;
  }

  /** Selects the frame of one block, and no other. */
  private activate(index: number): void {
    this.activeIndex = index;
    for (const frame of this.rendererProvider.renderers) {
      if (frame instanceof BlockRenderer) this.prepareFrame(frame);
    }
  }

  /** In a phone's list the block also grows, and moves to the middle. */
  private selectBlock(index: number): void {
    if (index === this.activeIndex || !this.blocks[index] || this.selectionScrollTimer !== undefined) return;
    this.selectedBlockIndex = index;
    this.activate(index);
    if (this.viewState !== RovenViewV1.STATE_PORTRAIT_PHONE) return;

    this.selectionScrollTimer = window.setTimeout(() => {
      this.selectionScrollTimer = undefined;
    }, SELECTION_SCROLL_MS + SELECTION_SETTLE_MS);
    this.updateListHeights();
    this.validate();
    this.scrollTo(0, this.centerOf(index), SELECTION_SCROLL_MS);
  }

  private onPageChange(page: number): void {
    if (this.isPositioning || page < 0 || this.orientation !== Orientation.LANDSCAPE) return;
    this.savedPortraitPosition = undefined;
    if (this.formFactor === FormFactor.PHONE) this.selectBlock(page);
  }

  private onVerticalScroll(): void {
    const isOwnMove = this.isPositioning || this.selectionScrollTimer !== undefined;
    if (isOwnMove || this.viewState === RovenViewV1.STATE_LANDSCAPE_PHONE) return;
    if (this.formFactor !== FormFactor.PHONE) this.selectedBlockIndex = NONE;
    if (this.activeIndex !== NONE) this.activate(NONE);
  }
}
