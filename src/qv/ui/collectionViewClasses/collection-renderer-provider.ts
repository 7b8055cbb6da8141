import { PooledRendererProvider, type RendererPool } from 'qv/ui/collectionViewClasses/pooled-renderer-provider';

/** The default provider of the collection views: all cells share one pool. */
export class CollectionRendererProvider extends PooledRendererProvider {
  readonly cellPool = this.createCellPool();

  protected get cellPools(): RendererPool[] {
    return [this.cellPool];
  }

  protected cellPoolFor(): RendererPool {
    return this.cellPool;
  }
}
