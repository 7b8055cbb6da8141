import { register } from 'qv/utils/register';

/** Answers −1 for "less", 0 for "equal" and 1 for "greater". */
export type Comparison<A, B = A> = (first: A, second: B) => number;

function compareValues<T>(first: T, second: T): number {
  if (first === second) return 0;
  return first < second ? -1 : 1;
}

function lowerCased(value: unknown): unknown {
  return typeof value === 'string' ? value.toLowerCase() : value;
}

/** Folds with `pick`, starting again after every NaN. */
function scan(values: readonly number[], pick: (a: number, b: number) => number): number | undefined {
  let running: number | undefined;
  for (const value of values) {
    running = typeof running === 'number' && !Number.isNaN(running) ? pick(running, value) : value;
  }
  return running;
}

function copyDeep(entry: unknown): unknown {
  return Array.isArray(entry) ? entry.map(copyDeep) : entry;
}

/** Searching, comparing and small in-place operations on arrays. */
export const ArrayUtil = {
  /**
   * The position of an entry equal to the item in an ascending list. When there is none: −1 if `exact`, else the
   * position at which inserting the item keeps the order.
   */
  binarySearch<T, I = T>(
    list: readonly T[] | null | undefined,
    item: I,
    exact = false,
    comparison: Comparison<I, T> = compareValues<unknown>,
  ): number {
    if (!list?.length) return exact ? -1 : 0;
    let low = 0;
    let high = list.length - 1;
    while (low < high) {
      const middle = low + Math.floor((high - low) / 2);
      const order = comparison(item, list[middle]);
      if (order === 0) return middle;
      if (order === -1) high = middle - 1;
      else low = middle + 1;
    }
    const order = comparison(item, list[low]);
    if (order === 0) return low;
    if (exact) return -1;
    return order === -1 ? low : high + 1;
  },

  /** A comparison of two records by one of their fields. */
  compareFunctionBy<T extends object>(field: string, ignoreCase = false): Comparison<T> {
    const read = (record: T): unknown => {
      const value: unknown = Reflect.get(record, field);
      return ignoreCase ? lowerCased(value) : value;
    };
    return (first, second) => compareValues(read(first), read(second));
  },

  /** Removes every entry identical to the value, in place. */
  removeValueFromArray<T>(array: T[] | null | undefined, value: T): void {
    if (!array) return;
    for (let index = array.length - 1; index >= 0; index--) {
      if (array[index] === value) array.splice(index, 1);
    }
  },

  /** A deep copy copies nested arrays and shares everything else. */
  copy<T>(array: readonly T[], deep = false): T[] {
    return deep ? (array.map(copyDeep) as T[]) : array.slice();
  },

  empty(array: unknown[]): void {
    array.length = 0;
  },

  append<T>(target: T[], source: readonly T[]): void {
    for (const entry of source.slice()) target.push(entry);
  },

  /** Moves one entry; `to` is counted after the entry has left. */
  reorder(array: unknown[], from: number, to: number): void {
    array.splice(to, 0, ...array.splice(from, 1));
  },

  /** Whether two arrays of one length agree on `count` entries from `start`. Unless strict, entries compare as text. */
  compare(first: readonly unknown[], second: readonly unknown[], strict = true, start = 0, count = -1): boolean {
    if (first.length !== second.length) return false;
    const end = count < 0 ? first.length : Math.min(first.length, start + count);
    for (let index = start; index < end; index++) {
      if (strict ? first[index] !== second[index] : String(first[index]) !== String(second[index])) return false;
    }
    return true;
  },

  /** With `bySorting`, the array is left sorted. */
  minimum(array?: number[] | null, bySorting = false, comparison: Comparison<number> = compareValues) {
    return bySorting ? array?.sort(comparison).at(0) : scan(array ?? [], Math.min);
  },

  /** With `bySorting`, the array is left sorted. */
  maximum(array?: number[] | null, bySorting = false, comparison: Comparison<number> = compareValues) {
    return bySorting ? array?.sort(comparison).at(-1) : scan(array ?? [], Math.max);
  },

  /** NaN for an empty array. */
  average(array: readonly number[]): number {
    return ArrayUtil.sum(array) / array.length;
  },

  sum(array: readonly number[]): number {
    return array.reduce((total, value) => total + value, 0);
  },

  /** Inserts a value that lies `fraction` of the way between the two neighbours of the position. */
  insertInterpolatedPoint(array: number[], index: number, fraction = 0.5, zeroForMissing = true): void {
    const neighbour = (at: number): number => {
      const value = array[at] ?? Number.NaN;
      return zeroForMissing && Number.isNaN(value) ? 0 : value;
    };
    const before = neighbour(index - 1);
    array.splice(index, 0, before + (neighbour(index) - before) * fraction);
  },

  /** The entries by the value of a field, or by themselves without one. Later entries win. */
  arrayToDictionary<T>(array: readonly T[], field?: keyof T): Record<string, T> {
    return Object.fromEntries(array.map((entry) => [String(field === undefined ? entry : entry[field]), entry]));
  },
};

register('qv.utils.ArrayUtil', ArrayUtil);
