/*
 * Checks how ranges are put into words, with equal numbers collapsing to one and missing ends left
 * out or shown as infinity, and how raw values become dates.
 */
import { ParametersUtil } from 'qv/data/parameters/parameters-util';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test } from 'vitest';

const { GetDateRangeDescription, GetNumericRangeDescription, ParseDateValue } = ParametersUtil;
const MARCH = new Date(2025, 2, 5);

beforeAll(() => loadStrings());

test.each([
  [2, 7, '2-7'],
  [5, 5, '5'],
  [0, 5, '0-5'],
  [undefined, 0, '0'],
  [null, undefined, ''],
])('the numbers %s to %s read "%s"', (lower, upper, text) => {
  expect(GetNumericRangeDescription(lower, upper)).toBe(text);
});

test.each([
  [MARCH, null, true, 'March 5, 2025 - ∞'],
  [null, MARCH, true, '∞ - March 5, 2025'],
  [MARCH, null, false, 'March 5, 2025'],
  [null, null, true, ''],
])('the dates %s to %s, open-ended %s, read "%s"', (start, end, openEnded, text) => {
  expect(GetDateRangeDescription(start, end, openEnded)).toBe(text);
});

test('a decimal is seconds, and a whole number milliseconds', () => {
  // The decimal point decides the unit: '90.000' is 90 seconds, or 90,000 milliseconds, while 90
  // stays 90 milliseconds. Text that is no number comes back unchanged.
  expect(['90.000', 90, 'soon'].map(ParseDateValue)).toEqual([new Date(90_000), new Date(90), 'soon']);
});
