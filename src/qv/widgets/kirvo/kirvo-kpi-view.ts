import type { DataRecord } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import type { NodeDataObjectsList } from 'qv/collections/node-data-objects-list';
import { Tree } from 'qv/collections/tree';
import { CompareChartDataObject } from 'qv/data/compare-chart-data-object';
import { Comparison } from 'qv/data/comparison';
import type { DataObject } from 'qv/data/data-object';
import type { Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { chain } from 'qv/execution/settled';
import { CollectionView } from 'qv/ui/collection-view';
import { ExpandedLayout } from 'qv/ui/layouts/expanded-layout';
import { PagedFlowLayout } from 'qv/ui/layouts/paged-flow-layout';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import type { IndexPath } from 'qv/utils/path-util';
import type { TileMetrics } from 'qv/widgets/kirvo/board/board-frames';
import { cycleChartType, KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { KpiItemView } from 'qv/widgets/kirvo/kpi-item-view';

export type Indicators = NodeDataObjectsList<Cached<KpiItem | undefined>>;
export type TileArrangement = 'column' | 'paged' | 'expanded';

/** What all tiles have in common. */
type TileSettings = Pick<KpiItemView, 'selectedChartType' | 'selectedValueIndex'> & { interactive: boolean };

/**
 * The indicators' tiles, of which one is selected. It raises "propertyChange" when the user asks for another
 * "selectedChartType" or "selectedValueIndex", or to "expand" or "contract" a tile, and leaves the answer to its owner.
 */
export class KirvoKpiView extends CollectionView {
  selectedIndex = 0;
  readonly pagedLayout = new PagedFlowLayout();

  private readonly layouts = {
    column: new VerticalCollectionLayout(),
    paged: this.pagedLayout,
    expanded: new ExpandedLayout(),
  };
  private arrangement?: TileArrangement;
  private readonly tree = new Tree<unknown, Cached<KpiItem | undefined>>();
  private readonly tiles = new Set<KpiItemView>();
  private readonly tileSettings: TileSettings = {
    selectedChartType: KirvoChartType.MEASURE,
    selectedValueIndex: undefined,
    interactive: true,
  };
  /** The user moves the thresholds of these copies, by data object id. */
  private readonly _comparisonCache = new Map<string, Comparison>();
  private list?: Indicators;

  constructor() {
    super({ className: 'kirvo-kpi-view', scrollStyle: 'ELASTIC', enableHorizontalScrollBar: false });
    this.rawNodes = true;
    this.transition = false;
    this.dataRenderer = { newInstance: () => this.makeTile() };
    this.applyFunction = (tile: KpiItemView, _path: IndexPath, item: KpiItem) => {
      this.dress(tile);
      tile.data = item;
    };
    this.collection = this.tree;
    this.layouts.expanded.primaryLayout = this.pagedLayout;
    for (const layout of Object.values(this.layouts)) layout.collectionView = this;
  }

  get indicators(): Indicators | undefined {
    return this.list;
  }

  /** Other indicators start from the document's own thresholds. */
  set indicators(list: Indicators | undefined) {
    this._comparisonCache.clear();
    this.list = list;
    this.tree.children = list;
  }

  get selectedChartType(): KirvoChartType {
    return this.tileSettings.selectedChartType;
  }

  set selectedChartType(selectedChartType: KirvoChartType) {
    this.configureTiles({ selectedChartType });
  }

  get selectedValueIndex(): number | undefined {
    return this.tileSettings.selectedValueIndex;
  }

  set selectedValueIndex(selectedValueIndex: number | undefined) {
    this.configureTiles({ selectedValueIndex });
  }

  set interactive(interactive: boolean) {
    this.configureTiles({ interactive });
  }

  /** Only pages of tiles answer a double tap by expanding one. */
  get doubleTappable(): boolean {
    return this.arrangement !== 'column' && this.list?.length !== 1;
  }

  /** The page that is in view. */
  get page(): number {
    return Math.round(this.horizontalScrollPosition / this.pixelWidth) || 0;
  }

  /** Makes the record of an indicator, for the data node. */
  readonly transformer = (record: DataRecord, id: string, node: OrlaniDataNode): Cached<KpiItem | undefined> => {
    const dataObject = node.getDataObject(id);
    if (!(dataObject instanceof CompareChartDataObject)) return undefined;
    const item = new KpiItem();
    item.title.label = dataObject.title;
    item.comparison = this._cloneComparison(dataObject);
    item.data = record;
    item.selectedChartType = this.selectedChartType;
    return chain(dataObject.getFields(), (fields) => Object.assign(item, { fields }));
  };

  /** The one copy of an indicator's comparison that all its records share. */
  _cloneComparison({ dataObjectID, configuration }: DataObject): Comparison {
    const copy = this._comparisonCache.get(dataObjectID) ?? new Comparison(structuredClone(configuration.comparison));
    this._comparisonCache.set(dataObjectID, copy);
    return copy;
  }

  /** Lays the tiles out, with the selected one in view. Give the view its size first. */
  arrange(arrangement: TileArrangement, { width, height, gapX, gapY }: TileMetrics, animated = false): void {
    const { column, paged, expanded } = this.layouts;
    const isColumn = arrangement === 'column';
    Object.assign(column, { itemWidth: width, itemHeight: height, verticalGap: gapY });
    Object.assign(paged, { itemWidth: width, itemHeight: height, pageGap: 2 * gapX });
    Object.assign(paged, { minimumHorizontalGap: gapX, minimumVerticalGap: gapY });
    expanded.selectedIndex = this.selectedIndex;

    this.arrangement = arrangement;
    this.snappingEnabled = !isColumn;
    this.alwaysBounceVertical = this.enableVerticalScrollBar = isColumn;
    this.scrollingEnabled = arrangement !== 'expanded';
    this.transition = animated;
    if (this.layoutHandler !== this.layouts[arrangement]) this.layoutHandler = this.layouts[arrangement];
    this.revealSelected();
    this.configureTiles({});
    this.invalidateLayout();
    this.validate();
    // Only this one change is animated: new figures must not fade the tiles out and in.
    this.transition = false;
  }

  /** For when the records have changed in place. */
  redraw(): void {
    for (const tile of this.tiles) tile.refresh();
  }

  override destroy(): this {
    super.destroy();
    this.tree.children = undefined;
    for (const layout of Object.values(this.layouts)) layout.destroy();
    return this;
  }

  private revealSelected(): void {
    const { arrangement, pixelWidth, pixelHeight, verticalScrollPosition: top } = this;
    const { x = 0, y = 0, height = 0 } = this.layoutHandler?.getBoundsForItem(this.selectedIndex) ?? {};
    const lowest = y + Number(height) - pixelHeight;
    // The scroller has to know the new sizes of the view and the content before it can go there.
    this.position();
    this.itemContainer.validate();
    this._scroller?.layout();
    // Given a position instead, it would stop at the first page on the way.
    this.horizontalPageIndex = Math.floor(x / pixelWidth);
    this.verticalScrollPosition = arrangement === 'column' ? Math.min(y, Math.max(top, lowest)) : 0;
  }

  private configureTiles(settings: Partial<TileSettings>): void {
    setProperties(this.tileSettings, settings);
    for (const tile of this.tiles) this.dress(tile);
  }

  private dress(tile: KpiItemView): void {
    const selected = tile.path?.[0] === this.selectedIndex;
    Object.assign(tile, this.tileSettings, { selected, expanded: selected && this.arrangement === 'expanded' });
  }

  private makeTile(): KpiItemView {
    const tile = setProperties(new KpiItemView(), { tappable: true, doubleTappable: true });
    this.tiles.add(tile);
    return tile.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => {
      if (path === 'doubleTap' && this.doubleTappable) this.onDoubleTap(tile);
      else if (path === 'tap' || path === 'doubleTap') this.onTap(tile);
      else if ((path === 'selectedChartType' || path === 'selectedValueIndex') && value !== this[path]) {
        this.triggerPropertyChange(path, value);
      }
    });
  }

  private onTap(tile: KpiItemView): void {
    if (tile.expanded || this.select(tile)) return;
    this.triggerPropertyChange('selectedChartType', cycleChartType(this.selectedChartType));
  }

  private onDoubleTap(tile: KpiItemView): void {
    this.select(tile);
    this.triggerPropertyChange(this.arrangement === 'paged' ? 'expand' : 'contract', tile);
  }

  /** Answers whether the selection has moved. The list raises its event once the engine knows. */
  private select({ path: [index] = [this.selectedIndex] }: KpiItemView): boolean {
    if (index === this.selectedIndex || !this.list) return false;
    this.selectedIndex = index;
    this.list.selectedIndices = [index];
    this.configureTiles({});
    return true;
  }
}
