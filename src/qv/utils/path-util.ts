import { CollectionEvent } from 'qv/events/collection-event';

/** One position per level: `[i, j]` is child `j` of child `i` of the root, and `[]` is the root. */
export type IndexPath = readonly number[];

export function pathsEqual(first?: IndexPath | null, second?: IndexPath | null): boolean {
  return !!first && first.length === second?.length && startsWith(first, second);
}

/** Whether the path is `ancestor` or lies under it. */
export function startsWith(path: IndexPath, ancestor: IndexPath): boolean {
  return ancestor.every((position, level) => Number(position) === Number(path[level]));
}

/** The path `offset` places further along under the same parent. */
export function siblingPath(path: IndexPath, offset: number): number[] {
  return path.map((position, level) => Number(position) + (level === path.length - 1 ? offset : 0));
}

/** The first difference between two paths, over the levels that both have. */
function comparePositions(first: IndexPath, second: IndexPath): number {
  for (let level = 0; level < Math.min(first.length, second.length); level++) {
    if (first[level] - second[level] !== 0) return Math.sign(first[level] - second[level]);
  }
  return 0;
}

/** A sorted copy, in the order in which a depth-first walk meets the paths: a parent before its children. */
export function inTreeOrder<P extends IndexPath>(paths: readonly P[]): P[] {
  return [...paths].sort((first, second) => comparePositions(first, second) || first.length - second.length);
}

/** What becomes of a position when a sibling at `changed` comes or goes. */
type Shift = (position: number, changed: number) => number;

const afterInsertion: Shift = (position, changed) => (changed <= position ? position + 1 : position);
const afterRemoval: Shift = (position, changed) => (changed <= position ? position - 1 : position);
const beforeInsertion: Shift = (position, changed) => (changed === position ? -1 : afterRemoval(position, changed));

function shiftAcross(path: IndexPath, changes: readonly IndexPath[], shift: Shift): number[] {
  const shifted = path.map(Number);
  for (const changed of changes) {
    const level = changed.length - 1;
    if (level < 0 || level >= shifted.length || !startsWith(shifted, changed.slice(0, level))) continue;
    shifted[level] = shift(shifted[level], Number(changed[level]));
  }
  return shifted;
}

/** Where the entry at `path` stands once entries have been inserted, at the given final positions. */
export function pathAfterInsertion(path: IndexPath, inserted: readonly IndexPath[]): number[] {
  return shiftAcross(path, inTreeOrder(inserted), afterInsertion);
}

/** Where the entry at `path` stands once entries have been removed. A removed path falls to its predecessor. */
export function pathAfterRemoval(path: IndexPath, removed: readonly IndexPath[]): number[] {
  return shiftAcross(path, inTreeOrder(removed).reverse(), afterRemoval);
}

function pathAfterMove(path: IndexPath, from: readonly IndexPath[], to: readonly IndexPath[]): number[] {
  const moved = from.findIndex((candidate) => pathsEqual(candidate, path));
  return moved >= 0 ? to[moved].map(Number) : pathAfterInsertion(pathAfterRemoval(path, from), to);
}

/** Ordering index paths, and following them across the changes of a collection. */
export const PathUtil = {
  /** Orders by position, a child before its parent: [0, 1], [0], [1]. */
  pathCompareFunction(first?: IndexPath | null, second?: IndexPath | null, descending = false): number {
    const [a, b] = descending ? [second ?? [], first ?? []] : [first ?? [], second ?? []];
    return comparePositions(a, b) || Math.sign(b.length - a.length);
  },

  /**
   * Where the entry at `path` stands after the change or, in `reverse`, where it stood before (−1 at the level at
   * which it didn't exist). Null for a "multi" record, which doesn't say. `presorted` takes the record's paths in
   * the order given.
   */
  adjustIndexPath(path: IndexPath, change?: CollectionEvent | null, presorted = false, reverse = false) {
    if (!change) return path;
    if (change.kind === CollectionEvent.KIND_MULTI) return null;
    CollectionEvent.promote(change);
    const { paths = [], oldPaths = [] } = change;

    if (change.kind === CollectionEvent.KIND_MOVE) {
      const newPaths = oldPaths.map((_, offset) => siblingPath(paths[0], offset));
      return reverse ? pathAfterMove(path, newPaths, oldPaths) : pathAfterMove(path, oldPaths, newPaths);
    }
    const inserted = change.kind === CollectionEvent.KIND_INSERT;
    if (!inserted && change.kind !== CollectionEvent.KIND_REMOVE) return path.map(Number);

    if (inserted !== reverse) return shiftAcross(path, presorted ? paths : inTreeOrder(paths), afterInsertion);
    const descending = presorted ? paths : inTreeOrder(paths).reverse();
    return shiftAcross(path, descending, inserted ? beforeInsertion : afterRemoval);
  },
};
