import type { ItemCategory } from 'qv/ui/layouts/layout-attributes';
import type { IndexPath } from 'qv/utils/path-util';

/** Raised by a renderer provider, before it takes renderers back, so that the collection view lets go of them. */
export class RendererProviderEvent {
  /** The renderers at `paths`. */
  static readonly TYPE_RECALL = 'RECALL';
  static readonly TYPE_RECALL_ALL = 'RECALL_ALL';

  constructor(
    public type: 'RECALL' | 'RECALL_ALL',
    public paths: readonly IndexPath[] = [],
    /** Cells, when unset. */
    public category?: ItemCategory,
    public kind?: string,
  ) {}
}
