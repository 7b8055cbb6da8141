/*
 * Shows one block for each layout item of a node's dashboard. Assigning a node hands it to the
 * batch list at once and asks for its layout; when that arrives, the item ids go to the same list,
 * which feeds the tree that the collection view draws. An index therefore means the same item in
 * the list, in `items` and in the cell paths. The configuration, matched by id, decides the class
 * of each block, and `fill` passes the block its configuration, data and saved state.
 */
import { isEqual, mapValues } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { ConfigurationRecord, DataObjectRecord, LayoutItem } from 'platform/engine-protocol/configuration';
import type { DataRecord, NodeRecord } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import type { BatchAnswer } from 'qv/collections/batch-list';
import { BatchNodeDataObjectsList } from 'qv/collections/batch-node-data-objects-list';
import { Tree } from 'qv/collections/tree';
import type { BlockStates } from 'qv/data/bookmarks/widget-bookmark';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { HeterogenousRendererProvider } from 'qv/ui/collectionViewClasses/heterogenous-renderer-provider';
import { PixiCollectionView } from 'qv/ui/pixi-collection-view';
import type { PixiViewOptions } from 'qv/ui/pixi-view';
import type { IndexPath } from 'qv/utils/path-util';
import { ChartBlock } from 'qv/veveravod/client/blocks/chart-block';
import { ComparisonBlock } from 'qv/veveravod/client/blocks/comparison-block';
import { PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { SingleValueBlock } from 'qv/veveravod/client/blocks/single-value-block';
import { TableBlock } from 'qv/veveravod/client/blocks/table-block';
import { TextBlock } from 'qv/veveravod/client/blocks/text-block';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** What a dashboard needs to know of its node. One without a reference is the root. */
export type DashboardNode = Partial<Pick<NodeRecord, 'reference' | 'title' | 'depth'>>;

interface BlockKind {
  Block: new (options: PixiViewOptions) => PixiBlockRenderer;
  /** A table scrolls under a mask, and stays live. */
  autoCacheAsBitmap: boolean;
}

const BLOCK_KINDS: Record<string, BlockKind> = {
  [DataObjectTypes.COMPARE]: { Block: ComparisonBlock, autoCacheAsBitmap: true },
  [DataObjectTypes.CHART]: { Block: ChartBlock, autoCacheAsBitmap: true },
  [DataObjectTypes.SINGLE_VALUE]: { Block: SingleValueBlock, autoCacheAsBitmap: true },
  [DataObjectTypes.TEXT]: { Block: TextBlock, autoCacheAsBitmap: true },
  [DataObjectTypes.TABLE]: { Block: TableBlock, autoCacheAsBitmap: false },
  [DataObjectTypes.DATA_BARS]: { Block: TableBlock, autoCacheAsBitmap: false },
};

const logger = getLogger('qv.veveravod.client.DashboardView');

/** Turns a node into the blocks of its dashboard, and keeps their states. A subclass says where they stand. */
export class DashboardView extends PixiCollectionView {
  /** Set it, the metadata and the renderer before the node. */
  declare reportID: ReportId;
  /**
   * Blocks receive this in `fill`, so a later assignment does not reach them until they are filled
   * again.
   */
  widgetMetadata?: WidgetMetadata;

  /** The dashboard of the node, in block order. */
  protected items: readonly LayoutItem[] = [];

  private readonly records = new BatchNodeDataObjectsList();
  private readonly tree = setProperties(new Tree<unknown, BatchAnswer<DataRecord>>(), { children: this.records });
  private configuration?: ConfigurationRecord;
  private states: BlockStates = {};
  private properties?: object;

  constructor({ renderer }: PixiViewOptions = {}) {
    super({ renderer });
    this.transition = false;
    this.rawNodes = true;
    // Blocks are chosen by the type in the configuration, not by the layout item, which is only
    // used here for its id. An item without a matching configuration has the type `NONE`.
    this.rendererProvider = setProperties(new HeterogenousRendererProvider(), {
      getCellTypeForPath: ([index]: IndexPath) => this.configurationAt(index)?.type ?? DataObjectTypes.NONE,
      cellRenderers: mapValues(BLOCK_KINDS, (kind) => ({ newInstance: () => this.makeBlock(kind) })),
    });
    this.dataRenderer = { newInstance: ([index]) => this.makeEmptyBlock(index) };
    this.applyFunction = (block: PixiBlockRenderer, [index], data: DataRecord) => this.fill(block, index, data);
    this.collection = this.tree;
  }

  get node(): OrlaniDataNode | null | undefined {
    return this.records.node;
  }

  /** The blocks show the node's data at once, and its own dashboard when the engine has sent that. */
  set node(source: DashboardNode | null | undefined) {
    // A new node is made on every assignment, so the getter does not return the object that was
    // passed in, and null gives the root node. The former items stay until the answer comes. A
    // missing dashboard empties them, while a failed request leaves them as they are.
    const node = OrlaniDataNode.fromObject({
      reference: source?.reference,
      title: source?.title,
      depth: source?.depth,
    });
    node.reportID = this.reportID;
    this.records.node = node;
    node
      .getRoven()
      .done((roven) => node === this.node && !this.destroyed && this.showItems(roven?.items ?? []))
      .fail((reason) => logger.warn('Failed to load the dashboard', reason));
  }

  get documentConfiguration(): ConfigurationRecord | undefined {
    return this.configuration;
  }

  set documentConfiguration(configuration: ConfigurationRecord | undefined) {
    this.configuration = configuration;
    const { node } = this;
    // Not a no-op: the setter makes a fresh node and asks for the dashboard again, now that block
    // types can be looked up in the new configuration. Before the first node is set there is
    // nothing to reload.
    if (node) this.node = node;
  }

  /** Live: the blocks write into these objects. */
  get blockStates(): BlockStates {
    return this.states;
  }

  set blockStates(states: BlockStates | null | undefined) {
    // The object is kept, not copied, so `fill` adds entries to the caller's own object. Null
    // starts an empty set.
    this.states = states ?? {};
    // Blocks must drop their old state first. `fill` assigns a state only where one is stored, so
    // a block without an entry would otherwise write its former state into the new set.
    for (const block of this.blocks) block.forgetState();
    this.invalidateRenderers();
  }

  get stateProperties(): object | undefined {
    return this.properties;
  }

  set stateProperties(properties: object | undefined) {
    this.properties = properties;
    this.invalidateRenderers();
  }

  override destroy(): this {
    if (this.destroyed) return this;
    super.destroy();
    this.tree.destroy();
    this.records.destroy();
    return this;
  }

  /** Every block made so far, in view or not. */
  protected get blocks(): PixiBlockRenderer[] {
    return this.rendererProvider.renderers.filter((renderer) => renderer instanceof PixiBlockRenderer);
  }

  protected configurationAt(index: number): DataObjectRecord | undefined {
    // An index beyond the items yields an undefined id rather than an error, and so normally finds
    // no configuration.
    const id = this.items[index]?.id;
    return this.configuration?.dataObjects.find((dataObject) => dataObject.id === id);
  }

  /** Called when `items` has changed, before any block hears of it. */
  protected onItemsChange(): void {}

  protected fill(block: PixiBlockRenderer, index: number, data: DataRecord): void {
    const { id } = this.items[index];
    block.configuration = this.configurationAt(index) ?? null;
    block.widgetMetadata = this.widgetMetadata;
    block.data = data;
    // Only an own entry counts as a stored state, so an id that happens to match an inherited name
    // such as `constructor` is not mistaken for one.
    if (Object.hasOwn(this.states, id)) block.blockState = this.states[id];
    // Reading the state back registers blocks that had no entry. With states for `a` only, filling
    // `b` leaves `b` with its own state and adds that under `b`.
    this.states[id] = block.blockState;
  }

  private showItems(items: readonly LayoutItem[]): void {
    // The comparison is deep. Two nodes with equal layouts keep the same items and ids, and only
    // the node in `records` differs, so no new layout is asked for.
    if (isEqual(items, this.items)) return;
    // `items` has to change before the ids are handed over, because the type lookup and `fill`
    // both find their item in it by index.
    this.items = items;
    this.onItemsChange();
    this.records.dataObjects = new ArrayList(items.map(({ id }) => id));
    this.invalidateLayout();
  }

  private makeBlock({ Block, autoCacheAsBitmap }: BlockKind): PixiBlockRenderer {
    return setProperties(new Block({ renderer: this.renderer }), { autoCacheAsBitmap });
  }

  private makeEmptyBlock(index: number): PixiBlockRenderer {
    // The logged type is `undefined` when the item has no configuration at all. The block is a
    // plain base-class one, so the item still gets a cell.
    console.warn(`Unknown renderer ${this.configurationAt(index)?.type}`);
    return new PixiBlockRenderer({ renderer: this.renderer });
  }
}
