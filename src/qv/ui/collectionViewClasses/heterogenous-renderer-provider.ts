import { TreeObjectPool } from 'qv/core/tree-object-pool';
import type { RendererFactories } from 'qv/ui/collectionViewClasses/item-renderer';
import { PooledRendererProvider, type RendererPool } from 'qv/ui/collectionViewClasses/pooled-renderer-provider';
import type { IndexPath } from 'qv/utils/path-util';

/** Keeps one pool per cell type, so that a renderer is only ever reused for an item of its own type. */
export class HeterogenousRendererProvider extends PooledRendererProvider {
  /** By cell type. A type without a factory falls back to `cellRenderer`. */
  cellRenderers: RendererFactories = {};
  defaultPoolSize = 100;
  poolSizesByType?: Record<string, number>;

  private readonly poolsByType = new Map<string, RendererPool>();

  /** For the owner to replace. It is asked on every request. */
  getCellTypeForPath(_path: IndexPath): string {
    return 'default';
  }

  getCellPool(type: string): RendererPool {
    let pool = this.poolsByType.get(type);
    if (!pool) {
      // Types come from documents, and must not find the members that every object has.
      const hasFactory = Object.hasOwn(this.cellRenderers, type);
      pool = hasFactory ? new TreeObjectPool(this.cellRenderers[type]) : this.createCellPool();
      pool.maximumSize = Number(this.poolSizesByType?.[type]) || this.defaultPoolSize;
      this.poolsByType.set(type, pool);
    }
    return pool;
  }

  protected get cellPools(): Iterable<RendererPool> {
    return this.poolsByType.values();
  }

  protected cellPoolFor(path: IndexPath): RendererPool {
    return this.getCellPool(this.getCellTypeForPath(path));
  }
}
