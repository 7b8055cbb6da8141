import type { ObjectPoolResult } from 'qv/core/object-pool-result';
import { TreeObjectPool } from 'qv/core/tree-object-pool';
import { CollectionEvent } from 'qv/events/collection-event';
import { EventSource } from 'qv/events/event-source';
import type { ItemRenderer, RendererFactories, RendererFactory } from 'qv/ui/collectionViewClasses/item-renderer';
import { type ItemCategory, LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { type IndexPath, inTreeOrder, PathUtil } from 'qv/utils/path-util';

export type RendererPool = TreeObjectPool<ItemRenderer>;

/**
 * Hands a collection view its renderers, from pools that follow the changes of the collection. It owns every
 * renderer in its pools. Subclasses say which pool serves a cell; each supplementary kind has a pool of its own.
 */
export abstract class PooledRendererProvider extends EventSource {
  supplementaryViewRenderers: RendererFactories = {};

  private readonly supplementaryPools = new Map<string, RendererPool>();
  private cellFactory?: RendererFactory;

  protected abstract get cellPools(): Iterable<RendererPool>;
  protected abstract cellPoolFor(path: IndexPath): RendererPool;

  get cellRenderer(): RendererFactory {
    if (!this.cellFactory) throw new Error('dataRenderer not initialized');
    return this.cellFactory;
  }

  set cellRenderer(factory: RendererFactory) {
    this.cellFactory = factory;
  }

  /** Every renderer in the pools. */
  get renderers(): ItemRenderer[] {
    return this.pools.flatMap((pool) => pool.objects);
  }

  /** The item's renderer and what it needs. Without `create`, null for an item that has none. */
  getRenderer(
    path: IndexPath,
    category?: ItemCategory,
    kind?: string,
    create = true,
  ): ObjectPoolResult<ItemRenderer> | null {
    return this.poolFor(path, category, kind).getNodeAtPath(path, create);
  }

  /** Looks the item's renderer up and changes nothing. */
  peekRenderer(path: IndexPath, category?: ItemCategory, kind?: string): ItemRenderer | undefined {
    return this.poolFor(path, category, kind).peek(path);
  }

  /** The item has left the view. Its renderer stays pooled under its path, in case it comes back. */
  releaseRenderer(_path: IndexPath, _category?: ItemCategory, _kind?: string): void {}

  hasSupplementaryPool(kind: string): boolean {
    return this.supplementaryPools.has(kind);
  }

  getSupplementaryPool(kind: string): RendererPool {
    let pool = this.supplementaryPools.get(kind);
    if (!pool) {
      const factory = this.supplementaryViewRenderers[kind];
      if (!factory) throw new Error(`No renderer for provider kind: ${kind}`);
      pool = new TreeObjectPool(factory);
      this.supplementaryPools.set(kind, pool);
    }
    return pool;
  }

  /** Keeps the renderers with their items across a change, and marks those that may be stale. */
  applyCollectionEvent(change?: CollectionEvent | null): void {
    if (!change) return;
    CollectionEvent.promote(change);
    for (const pool of this.pools) followChange(pool, change, inTreeOrder(change.paths));
  }

  override destroy(): this {
    for (const renderer of this.renderers) renderer.destroy();
    for (const pool of this.pools) pool.empty();
    return super.destroy();
  }

  /** A pool that asks for `cellRenderer` each time, so that it can be made before the factory is known. */
  protected createCellPool(): RendererPool {
    return new TreeObjectPool({ newInstance: (path) => this.cellRenderer.newInstance(path) });
  }

  private get pools(): RendererPool[] {
    return [...this.cellPools, ...this.supplementaryPools.values()];
  }

  private poolFor(path: IndexPath, category?: ItemCategory, kind = ''): RendererPool {
    const isSupplementary = category === LayoutAttributes.CATEGORY_SUPPLEMENTARY_VIEW;
    return isSupplementary ? this.getSupplementaryPool(kind) : this.cellPoolFor(path);
  }
}

function followChange(pool: RendererPool, change: CollectionEvent, paths: IndexPath[]): void {
  switch (change.kind) {
    case CollectionEvent.KIND_INSERT:
      // Inserted paths are final positions and removed paths are former ones, hence the opposite orders.
      for (const path of paths) pool.addNodeAtPath(path);
      break;
    case CollectionEvent.KIND_REMOVE:
      // A keyed collection doesn't say where its items were, so any renderer may now be stale.
      pool.reset();
      for (const path of paths.reverse()) pool.removeNodeAtPath(path);
      break;
    case CollectionEvent.KIND_UPDATE:
      for (const path of paths) pool.flagNodeAtPath(path);
      break;
    case CollectionEvent.KIND_MOVE:
      pool.movePaths((path) => PathUtil.adjustIndexPath(path, change));
      pool.reset();
      break;
    case CollectionEvent.KIND_RESET:
      pool.reset();
      break;
  }
}
