export type ObjectPoolResultType = 'CACHED' | 'DIRTY' | 'RECYCLED' | 'NEW';

/** A pool's answer: the object, and what the caller has to do before showing it. */
export class ObjectPoolResult<T> {
  /** It already shows this path and is up to date. */
  static readonly TYPE_CACHED = 'CACHED';
  /** It is this path's, but its data is stale. */
  static readonly TYPE_DIRTY = 'DIRTY';
  /** It was taken from another path and needs this one's data. */
  static readonly TYPE_RECYCLED = 'RECYCLED';
  /** It has never been handed out: it needs data and a place in the display. */
  static readonly TYPE_NEW = 'NEW';

  constructor(
    readonly object: T,
    readonly type: ObjectPoolResultType,
  ) {}
}
