import { minBy } from 'es-toolkit';

/** An element of a list together with its place. */
export interface IndexedValue<T = number> {
  index: number;
  value: T;
}

type Accept = (value: number, element: number) => boolean;

/** What a bisection of the whole list meets: the place of the value if it is there, and the elements on the way. */
function bisect(value: number, length: number, keyAt: (index: number) => number) {
  const visited: IndexedValue[] = [];
  let low = 0;
  let high = length - 1;
  while (low <= high) {
    const index = (low + high) >>> 1;
    const key = keyAt(index);
    if (key === value) return { match: index, visited };
    visited.push({ index, value: key });
    if (value < key) high = index - 1;
    else low = index + 1;
  }
  return { match: undefined, visited };
}

function nearest(value: number, candidates: readonly IndexedValue[]): number | undefined {
  return minBy(candidates, (candidate) => Math.abs(candidate.value - value))?.index;
}

function nearestBelow(value: number, candidates: readonly IndexedValue[]): number | undefined {
  const below = candidates.filter((candidate) => candidate.value < value);
  return nearest(value, below);
}

/** The index of the element nearest to the value; of two as near, the one that the bisection meets first. */
export function searchClosestData(value: number | null | undefined, sorted: readonly number[]): number | undefined {
  if (value == null) return undefined;
  const { match, visited } = bisect(value, sorted.length, (index) => sorted[index]);
  return match ?? nearest(value, visited);
}

/** The index of the value, or else of the nearest element below it. Records are compared by `property`. */
export function searchClosestSmallerData<Key extends string>(
  value: number,
  sorted: readonly (number | Record<Key, number>)[],
  property?: Key,
): number | undefined {
  const { match, visited } = bisect(value, sorted.length, (index) => {
    const element = sorted[index];
    if (typeof element === 'number') return element;
    return property === undefined ? NaN : element[property];
  });
  return match ?? nearestBelow(value, visited);
}

/** The elements just outside a window. A side is null when nothing lies beyond it, or its bound is in the list. */
export function truncateDataPoints(sorted: readonly number[], start: number, end: number) {
  const around = (bound: number) => {
    const { match, visited } = bisect(bound, sorted.length, (index) => sorted[index]);
    return match === undefined ? visited : [];
  };
  const aboveEnd = around(end).filter((candidate) => candidate.value > end);
  return { startIndex: nearestBelow(start, around(start)) ?? null, endIndex: nearest(end, aboveEnd) ?? null };
}

/** Bisects upwards from accepted elements and downwards from the others, collecting the accepted ones. */
export function binarySearchWithFunc(
  value: number,
  list: readonly number[],
  low: number,
  high: number,
  results: IndexedValue[],
  accept: Accept,
): void {
  if (low > high) return;
  const index = low + Math.floor((high - low) / 2);
  const accepted = accept(value, list[index]);
  if (accepted) results.push({ index, value: list[index] });
  if (list[index] === value) return;
  binarySearchWithFunc(value, list, accepted ? index + 1 : low, accepted ? high : index - 1, results, accept);
}

/** The index of the nearest element that such a bisection accepts, or -1. */
export function binarySearchClosest(
  value: number,
  list: readonly number[],
  accept: Accept,
  distance: (value: number, element: number) => number,
): number {
  const results: IndexedValue[] = [];
  binarySearchWithFunc(value, list, 0, list.length - 1, results, accept);
  return minBy(results, (result) => Math.abs(distance(value, result.value)))?.index ?? -1;
}

/** Merges two sorted lists. An element that both have is taken once, from the first. */
export function union2SortedArray<T>(
  first: readonly T[] | null | undefined,
  second: readonly T[] | null | undefined,
  compare: (a: T, b: T) => number = (a, b) => Number(a) - Number(b),
): readonly T[] {
  if (!first?.length) return second ?? [];
  if (!second?.length) return first;
  const merged: T[] = [];
  let [i, j] = [0, 0];
  while (i < first.length && j < second.length) {
    const order = compare(first[i], second[j]);
    merged.push(order > 0 ? second[j++] : first[i++]);
    if (order === 0) j++;
  }
  return merged.concat(first.slice(i), second.slice(j));
}

/** The indices of the values, grouped by value; the groups come in the order of the keys, from the last. */
export function bucketSort<T>(keys: readonly T[], values: readonly T[]): number[] {
  if (!Array.isArray(keys)) throw new TypeError('MathUtils:bucketSort: The input keys are not valid..');
  const buckets = new Map<T, number[]>(keys.map((key) => [key, []]));
  for (const [index, value] of values.entries()) buckets.get(value)?.push(index);
  return [...buckets.values()].reverse().flat();
}
