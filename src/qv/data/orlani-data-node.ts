import type { ReportId } from 'platform/engine-protocol/actions';
import type { LevelRecord, RovenRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, NodeProperty, NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { isPending } from 'qv/collections/list';
import { CompareChartDataObject } from 'qv/data/compare-chart-data-object';
import { DataObject } from 'qv/data/data-object';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { OrlaniData } from 'qv/data/orlani-data';
import { chain, resolved, whenAll } from 'qv/execution/settled';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** A value at hand, or its promise. Tell them apart with `isPending`. */
export type Cached<T> = T | JQuery.Promise<T>;

/** Turns a record into the form in which a view draws it. It may answer a promise. */
export type Transformer = (record: DataRecord, dataObjectId: string, node: OrlaniDataNode) => unknown;

type Ids = string | readonly (string | null | undefined)[];
type EmptyMode = 'REFRESH' | 'RESET';

const logger = getLogger('qv.data.OrlaniDataNode');

const toList = (ids: Ids | null | undefined): string[] => [ids].flat().filter((id) => id != null);

/**
 * A member of an open document's hierarchy, or its root. It joins what is asked of it during a frame into one engine
 * action, and never asks for a record that it holds or that is on its way.
 */
export class OrlaniDataNode {
  static readonly PROPERTY_DESCENDANT_INDEX = 'descendantIndex';
  static readonly PROPERTY_DESCENDANT_COUNT = 'descendantCount';
  static readonly PROPERTY_LEAF_COUNT = 'leafCount';
  static readonly PROPERTY_CHILD_COUNT = 'count';
  static readonly PROPERTY_INDEX = 'index';

  /** Set by whoever creates the node. */
  declare reportID: ReportId;
  /** Needed only by `getDataObject`. */
  declare widgetMetadata?: WidgetMetadata;

  // The members of the engine's record. A property is absent until fetched, and null when the engine has none.
  declare reference?: NodeReference;
  declare title?: string | number;
  declare hiddenParents?: string[];
  declare depth?: number;
  declare parent?: OrlaniDataNode | NodeRecord | null;
  declare tuple?: string[];
  declare count?: number | null;
  declare leafCount?: number | null;
  declare index?: number | null;
  declare descendantIndex?: number | null;
  declare descendantCount?: number | null;

  /** The records at hand, by data-object id. */
  data: Record<string, DataRecord> = {};
  /** Registered by views, by an id of their choice. */
  transformers: Record<string, Transformer> = {};

  private transformations: Record<string, Record<string, unknown>> = {};
  private readonly dataObjects = new Map<string, DataObject>();
  private readonly queuedIds = new Set<string>();
  private readonly queuedProperties = new Set<NodeProperty>();
  private readonly pendingProperties = new Map<NodeProperty, JQuery.Promise<unknown>>();
  /** Replaced when the node is emptied, which is how a reply knows that its records are out of date. */
  private pendingIds = new Map<string, JQuery.Promise<unknown>>();
  private flushPromise?: JQuery.Promise<this>;

  static fromObject(record: Partial<NodeRecord>): OrlaniDataNode {
    const node = new OrlaniDataNode();
    node.merge(record);
    return node;
  }

  /** The index of the level that shows nodes of this depth, which counts visible levels only. */
  static nodeDepthToLevel(depth: number, levels?: readonly LevelRecord[] | null): number | undefined {
    if (!levels) return depth - 1;
    let visibleLevels = 0;
    for (const [index, level] of levels.entries()) {
      if (!level.hidden) visibleLevels++;
      if (visibleLevels === depth) return index;
    }
    return undefined;
  }

  get id(): number | null {
    return this.reference?.id ?? null;
  }

  /**
   * One record or, for a list of ids, the node's whole `data`. With a transformer, the transformed value or a map of
   * them. What is at hand is answered directly, so that a cell can be drawn without waiting a frame.
   */
  getData(id: string, transformerId?: null, syncIfCached?: boolean): Cached<DataRecord>;
  getData(ids: Exclude<Ids, string>, transformerId?: null, syncIfCached?: boolean): Cached<Record<string, DataRecord>>;
  getData<T = DataRecord>(id: string, transformerId?: string | null, syncIfCached?: boolean): Cached<T>;
  getData<T = DataRecord>(ids: Ids, transformerId?: string | null, syncIfCached?: boolean): Cached<Record<string, T>>;
  getData(ids: Ids, transformerId?: string | null, syncIfCached = true): unknown {
    const select = (values: Record<string, unknown>) => (typeof ids === 'string' ? values[ids] : values);
    if (transformerId) {
      const values = this.getTransformed(toList(ids), transformerId);
      return isPending(values) ? chain(values, select) : select(values);
    }
    const loading = this.load(toList(ids));
    if (loading) return chain(loading, () => select(this.data));
    return syncIfCached ? select(this.data) : resolved(select(this.data));
  }

  /** A promise of one property's value or, for a list of names, of the node. */
  getProperty(name: NodeProperty): JQuery.Promise<number | null>;
  getProperty(names: readonly NodeProperty[]): JQuery.Promise<this>;
  getProperty(names: NodeProperty | readonly NodeProperty[]): JQuery.Promise<unknown> {
    const missing = [names].flat().filter((name) => this[name] === undefined);
    for (const name of missing) this.queuedProperties.add(name);
    const loaded = missing.length > 0 ? this.flush() : resolved(this);
    return typeof names === 'string' ? chain(loaded, () => this[names]) : loaded;
  }

  /** The promise of the node's next request, which leaves on the next frame. */
  flush(): JQuery.Promise<this> {
    if (!this.flushPromise) {
      const frame = $.Deferred<void>();
      requestAnimationFrame(() => frame.resolve());
      this.flushPromise = chain(frame.promise(), () => {
        this.flushPromise = undefined;
        return chain(this.requestQueued(), () => this);
      });
    }
    return this.flushPromise;
  }

  /** Nothing for an id that the document's configuration does not describe. */
  getDataObject(id: string): DataObject | undefined {
    const { widgetMetadata } = this;
    const configuration = widgetMetadata?.dataObjects[id];
    if (configuration && !this.dataObjects.has(id)) {
      const Kind = configuration.type === DataObjectTypes.COMPARE_CHART ? CompareChartDataObject : DataObject;
      const dataObject = new Kind(this.reportID, widgetMetadata, id, this);
      dataObject.configuration = configuration;
      this.dataObjects.set(id, dataObject);
    }
    return this.dataObjects.get(id);
  }

  getRoven(): JQuery.Promise<RovenRecord> {
    return OrlaniData.roven(this.reportID, this.reference);
  }

  /**
   * Forgets the records of some ids, or all, and every transformed value. Whoever is waiting for a record gets a fresh
   * one. Without a mode the node also forgets its `DataObject`s.
   */
  empty(ids?: Ids | null, mode: EmptyMode | null = null): void {
    this.pendingIds = new Map();
    this.transformations = {};
    if (ids == null) this.data = {};
    for (const id of toList(ids)) delete this.data[id];

    if (mode === null) this.dataObjects.clear();
    for (const id of ids == null ? this.dataObjects.keys() : toList(ids)) {
      if (mode === 'RESET') this.dataObjects.get(id)?._reset();
      else this.dataObjects.get(id)?._refresh();
    }
  }

  refresh(ids?: Ids): void {
    this.empty(ids, 'REFRESH');
  }

  reset(ids?: Ids): void {
    this.empty(ids, 'RESET');
  }

  /** Takes over the members of a newer record, and adds its data to what the node holds. */
  merge({ data, ...members }: Partial<NodeRecord>): void {
    Object.assign(this, members);
    setProperties(this.data, data);
  }

  /** The ancestors up to the root, nearest first, each with these data objects and properties fetched. */
  ancestors(ids?: Ids | null, names?: readonly NodeProperty[] | null): JQuery.Promise<OrlaniDataNode[]> {
    return chain(this.getParent(), (parent) => {
      if (!parent) return [];
      parent.reportID = this.reportID;
      const loaded = whenAll([parent.load(toList(ids)), parent.getProperty(names ?? [])]);
      return chain(loaded, () => chain(parent.ancestors(ids, names), (further) => [parent, ...further]));
    });
  }

  private getParent(): JQuery.Promise<OrlaniDataNode | null> {
    if (this.parent === null || this.parent instanceof OrlaniDataNode) return resolved(this.parent);
    return chain(OrlaniData.node(this.reportID, this.reference), ({ parent }) => {
      this.parent = parent ? OrlaniDataNode.fromObject(parent) : null;
      return this.parent;
    });
  }

  /** Nothing when all records are at hand; else a promise that resolves while they all are. */
  private load(ids: readonly string[]): JQuery.Promise<unknown> | undefined {
    const missing = ids.filter((id) => !this.data[id]);
    if (missing.length === 0) return undefined;
    for (const id of missing) this.queuedIds.add(id);
    const { pendingIds } = this;
    return chain(this.flush(), () => (pendingIds === this.pendingIds ? undefined : this.load(ids)));
  }

  private getTransformed(ids: readonly string[], transformerId: string): Cached<Record<string, unknown>> {
    const cached = ids.map((id) => [id, this.transformations[transformerId]?.[id]] as const);
    if (cached.every(([, value]) => value)) return Object.fromEntries(cached);
    const loading = this.load(ids);
    return loading ? chain(loading, () => this.transform(ids, transformerId)) : this.transform(ids, transformerId);
  }

  private transform(ids: readonly string[], transformerId: string): Cached<Record<string, unknown>> {
    this.transformations[transformerId] ??= {};
    const cache = this.transformations[transformerId];
    const values: Record<string, unknown> = {};
    const results = ids.map((id) => {
      const keep = (value: unknown) => {
        values[id] = value;
        cache[id] = value;
      };
      const result = this.transformers[transformerId](this.data[id], id, this);
      return isPending(result) ? result.done(keep) : keep(result);
    });
    return results.some(isPending) ? chain(whenAll(results), () => values) : values;
  }

  private requestQueued(): JQuery.Promise<void> {
    const ids = [...this.queuedIds].filter((id) => !this.data[id]);
    const names = [...this.queuedProperties].filter((name) => this[name] === undefined);
    this.queuedIds.clear();
    this.queuedProperties.clear();

    const newIds = ids.filter((id) => !this.pendingIds.has(id));
    const newNames = names.filter((name) => !this.pendingProperties.has(name));
    if (newIds.length + newNames.length > 0) this.request(newIds, newNames);
    return whenAll([
      ...ids.map((id) => this.pendingIds.get(id)),
      ...names.map((name) => this.pendingProperties.get(name)),
    ]);
  }

  private request(ids: readonly string[], names: readonly NodeProperty[]): void {
    const { pendingIds, pendingProperties } = this;
    const request = OrlaniData.node(this.reportID, this.reference, ids, names);
    for (const id of ids) pendingIds.set(id, request);
    for (const name of names) pendingProperties.set(name, request);
    request
      .done((reply) => {
        for (const name of names) this[name] = reply[name] ?? null;
        if (pendingIds === this.pendingIds) setProperties(this.data, reply.data);
      })
      .fail((reason) => logger.warn(`Failed to get node ${JSON.stringify(this.reference)}`, reason))
      .always(() => {
        for (const id of ids) pendingIds.delete(id);
        for (const name of names) pendingProperties.delete(name);
      });
  }
}
