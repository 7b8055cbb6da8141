/*
 * Pins down the results of the array helpers at their edges: missing and repeated items, letter
 * case, NaN and empty lists.
 */
import { ArrayUtil } from 'qv/utils/array-util';
import { expect, test } from 'vitest';

test.each([
  { list: [1, 3, 5], item: 4, place: 2, exact: -1 },
  { list: [1, 3, 5], item: 6, place: 3, exact: -1 },
  { list: [1, 3, 5], item: 0, place: 0, exact: -1 },
  { list: [2, 4], item: 1, place: 0, exact: -1 },
  { list: [1, 3, 3, 3, 5], item: 3, place: 2, exact: 2 },
  { list: [], item: 3, place: 0, exact: -1 },
])('$item belongs at $place in $list', ({ list, item, place, exact }) => {
  // By default the search returns the insertion index, so 4 in [1, 3, 5] gives 2; with true it
  // returns -1 for an absent item. Among equal items it need not be the first: 3 is found at index
  // 2, not 1.
  expect(ArrayUtil.binarySearch(list, item)).toBe(place);
  expect(ArrayUtil.binarySearch(list, item, true)).toBe(exact);
});

test('records compare by a field, with or without case', () => {
  // By character code "B" (66) precedes "a" (97); without case, "a" comes first.
  expect(ArrayUtil.compareFunctionBy('name')({ name: 'B' }, { name: 'a' })).toBe(-1);
  expect(ArrayUtil.compareFunctionBy('name', true)({ name: 'B' }, { name: 'a' })).toBe(1);
});

test('a scan for the minimum starts again after NaN', () => {
  expect([[3, Number.NaN, 5], [3, 1, Number.NaN], [0, 2], []].map((list) => ArrayUtil.minimum(list))).toEqual([
    5,
    Number.NaN,
    0,
    undefined,
  ]);
  expect(ArrayUtil.maximum([9, 10, 2], true)).toBe(10);
});

test.each([
  { values: [10, 20], zeroForMissing: true, inserted: 15 },
  { values: [Number.NaN, 20], zeroForMissing: true, inserted: 10 },
  { values: [Number.NaN, 20], zeroForMissing: false, inserted: Number.NaN },
])('$inserted is interpolated into $values', ({ values, zeroForMissing, inserted }) => {
  // Works on a copy, because the row's own values are needed for the expectation. Halfway between
  // 10 and 20 is 15; a NaN counted as zero gives 10.
  const array = [...values];
  ArrayUtil.insertInterpolatedPoint(array, 1, 0.5, zeroForMissing);
  expect(array).toEqual([values[0], inserted, values[1]]);
});
