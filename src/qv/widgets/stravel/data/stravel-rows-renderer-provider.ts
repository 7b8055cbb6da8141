import { CollectionRendererProvider } from 'qv/ui/collectionViewClasses/collection-renderer-provider';
import type { RendererPool } from 'qv/ui/collectionViewClasses/pooled-renderer-provider';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

const POOLED_SCREENS = 2;

/** Pools whatever stands once in each row. A pool holds twice the rows that fit the screen, whichever way it is held. */
export class StravelRowsRendererProvider extends CollectionRendererProvider {
  constructor() {
    super();
    const longestSide = Math.max(screen.availWidth, screen.availHeight, window.innerHeight);
    const rowsPerScreen = Math.ceil((longestSide - StravelSizes.HEADER_HEIGHT) / StravelStyles.ROW_HEIGHT);
    this.cellPool.maximumSize = rowsPerScreen * POOLED_SCREENS;
  }

  /** Nearly every row in view can be a parent. Mostly few are, and a fling should not build one for each that passes. */
  override getSupplementaryPool(kind: string): RendererPool {
    const pool = super.getSupplementaryPool(kind);
    pool.maximumSize = this.cellPool.maximumSize;
    pool.isSpare ??= (row) => !row.visible;
    return pool;
  }
}
