/*
 * Checks that a text is found by a typed fragment once both have become keys, whatever their case,
 * accents or width, while バス and ハス stay apart.
 */
import { searchKey } from 'platform/search-key';
import { expect, test } from 'vitest';

test.each([
  ['São Paulo', 'SAO', true],
  ['Sao Paulo', 'são', true],
  ['İstanbul', 'istanbul', true],
  ['ＫＰＩ ２０２６', 'kpi 2026', true],
  ['ガーデン', 'ｶﾞｰﾃﾞﾝ', true],
  ['バス', 'ハス', false],
  ['مُحَمَّد', 'محمد', true],
])('"%s" is found by "%s": %s', (text, typed, isFound) => {
  expect(searchKey(text).includes(searchKey(typed))).toBe(isFound);
});
