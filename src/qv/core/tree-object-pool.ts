import { ObjectPoolResult, type ObjectPoolResultType } from 'qv/core/object-pool-result';
import { type IndexPath, pathAfterInsertion, pathAfterRemoval, siblingPath, startsWith } from 'qv/utils/path-util';

const DEFAULT_MAXIMUM_SIZE = 100;

/** Makes the object for a path. A `ClassFactory` is one. */
export interface PathFactory<T> {
  newInstance(path: IndexPath): T;
}

/** What a pool keeps for one path. */
export interface PoolSlot<T> {
  object?: T;
  /** The object was made in advance and has never been handed out. */
  prefetch?: boolean;
  /** The object shows stale data. */
  dirty?: boolean;
}

interface PlacedSlot<T> extends PoolSlot<T> {
  path: IndexPath;
}

type Key = string | number;

/** Most lists are flat, and every pass looks up all their rows: those are spared the making and hashing of a text. */
const keyOf = (path: IndexPath): Key => (path.length === 1 ? Number(path[0]) : path.join());

/**
 * Keeps the renderers of a virtualised view by the index path of the item that each one shows. A path gets its own
 * object back while it has one; once the pool is full, a new path takes the least recently used one.
 *
 * Only pooled paths take up room, so no cost depends on the size of the collection: a request takes constant time,
 * and following a change takes time in the size of the pool.
 */
export class TreeObjectPool<T> {
  /** The size from which requests recycle instead of creating. Lowering it drops nothing. */
  maximumSize = DEFAULT_MAXIMUM_SIZE;
  id: string | null = null;
  /** Lets the pool recycle before it is full: it does so whenever its least recently used object is spare. */
  isSpare?: (object: T) => boolean;

  /** Least recently used first. */
  private slots = new Map<Key, PlacedSlot<T>>();

  constructor(private objectFactory?: PathFactory<T>) {}

  get factory(): PathFactory<T> {
    if (!this.objectFactory) throw new Error('Factory not initialized');
    return this.objectFactory;
  }

  set factory(factory: PathFactory<T>) {
    this.objectFactory = factory;
  }

  get size(): number {
    return this.slots.size;
  }

  /** Least recently used first. */
  get objects(): T[] {
    return Array.from(this.slots.values(), ({ object }) => object).filter((object) => object !== undefined);
  }

  /** The paths of `objects`, in the same order. */
  get paths(): IndexPath[] {
    return [...this.slots.values()].filter(({ object }) => object !== undefined).map(({ path }) => path);
  }

  /** Forgets everything. The objects are dropped, not destroyed. */
  empty(): void {
    this.slots.clear();
  }

  /** Prefetches the start path and its following siblings until the pool holds `count` paths, or is full. */
  fill(count = this.maximumSize, startPath: IndexPath = [0]): void {
    for (let offset = 0; this.size < Math.min(count, this.maximumSize); offset++) {
      this.prefetchNodeAtPath(siblingPath(startPath, offset));
    }
  }

  /** Marks every object as stale. */
  reset(): void {
    for (const slot of this.slots.values()) slot.dirty = true;
  }

  /** Obtains an object for the path in advance; its first request still answers `TYPE_NEW`. */
  prefetchNodeAtPath(path: IndexPath): void {
    this.getNodeAtPath(path);
    this.flagNodeAtPath(path, 'prefetch');
  }

  /** The path's object. Without `create`, null for a path that has none. */
  getNodeAtPath(path: IndexPath, create?: true): ObjectPoolResult<T>;
  getNodeAtPath(path: IndexPath, create: boolean): ObjectPoolResult<T> | null;
  getNodeAtPath(path: IndexPath, create = true): ObjectPoolResult<T> | null {
    const key = keyOf(path);
    const slot = this.slots.get(key);
    if (slot?.object !== undefined) {
      this.slots.delete(key);
      this.slots.set(key, slot);
      return new ObjectPoolResult(slot.object, takeFlag(slot));
    }
    if (!create) return null;

    this.slots.delete(key);
    const result = this.recycle() ?? new ObjectPoolResult(this.factory.newInstance(path), ObjectPoolResult.TYPE_NEW);
    this.slots.set(key, { path: [...path], object: result.object });
    return result;
  }

  /** Looks the path's object up without touching its flags or its recency. */
  peek(path: IndexPath): T | undefined {
    return this.slots.get(keyOf(path))?.object;
  }

  /** Follows a removal: the objects at and under the path leave the pool, and the others become stale. */
  removeNodeAtPath(path: IndexPath): void {
    this.reset();
    this.movePaths((pooled) => (startsWith(pooled, path) ? null : pathAfterRemoval(pooled, [path])));
  }

  /** Follows an insertion: later siblings keep their objects, one position further on. */
  addNodeAtPath(path: IndexPath, slot: PoolSlot<T> | null = null): void {
    this.movePaths((pooled) => pathAfterInsertion(pooled, [path]));
    if (slot) this.setNodeAtPath(path, slot);
  }

  setNodeAtPath(path: IndexPath, slot: PoolSlot<T> | null): void {
    const key = keyOf(path);
    if (slot || this.slots.has(key)) this.slots.set(key, { ...slot, path: [...path] });
  }

  /** A path without an object needs no flag: whatever it gets will be given fresh data. */
  flagNodeAtPath(path: IndexPath, flag: 'dirty' | 'prefetch' = 'dirty'): void {
    const slot = this.slots.get(keyOf(path));
    if (slot) slot[flag] = true;
  }

  /** Makes the path forget its object. */
  clearNodeAtPath(path: IndexPath): void {
    this.setNodeAtPath(path, null);
  }

  /** Takes every object to the path that `move` answers for its present one; null drops it. */
  movePaths(move: (path: IndexPath) => IndexPath | null): void {
    const moved = new Map<Key, PlacedSlot<T>>();
    for (const slot of this.slots.values()) {
      const path = move(slot.path);
      if (path) moved.set(keyOf(path), { ...slot, path });
    }
    this.slots = moved;
  }

  private get hasSpare(): boolean {
    const [oldest] = this.slots.values();
    return oldest?.object !== undefined && (this.isSpare?.(oldest.object) ?? false);
  }

  private recycle(): ObjectPoolResult<T> | undefined {
    if (this.size < this.maximumSize && !this.hasSpare) return undefined;
    for (const [key, { object, prefetch }] of this.slots) {
      this.slots.delete(key);
      if (object === undefined) continue;
      return new ObjectPoolResult(object, prefetch ? ObjectPoolResult.TYPE_NEW : ObjectPoolResult.TYPE_RECYCLED);
    }
    return undefined;
  }
}

/** Clears the most pressing flag of a slot and answers what it meant. */
function takeFlag(slot: PoolSlot<unknown>): ObjectPoolResultType {
  if (slot.prefetch) {
    slot.prefetch = false;
    return ObjectPoolResult.TYPE_NEW;
  }
  if (slot.dirty) {
    slot.dirty = false;
    return ObjectPoolResult.TYPE_DIRTY;
  }
  return ObjectPoolResult.TYPE_CACHED;
}
