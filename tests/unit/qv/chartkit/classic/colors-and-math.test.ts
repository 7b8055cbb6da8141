/*
 * Checks the pure helpers for colours, palettes, statistics, lists and hashing with fixed inputs
 * and results. Nothing is drawn, and no test needs another to have run.
 */
import { TQColorUtil } from 'qv/chartkit/src/utils/tq-color-util';
import { ColorUtils } from 'qv/chartkit/view/utils/chart-color-utils';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';
import { ChartPalette } from 'qv/chartkit/view/utils/chart-palette';
import { expect, test } from 'vitest';

test.each([
  [ColorUtils.hexString2ColorRGBA('#FF9100'), 'rgb(255, 145, 0)'],
  [ColorUtils.hexString2ColorRGBA('FF9100'), 'rgb(0, 0, 0)'],
  [ColorUtils.rgbString2ColorRGBA('rgba(1,2, 3, 0.5)'), 'rgba(1, 2, 3, 0.5)'],
  [ColorUtils.rgbString2ColorRGBA('rgb(red)'), 'rgb(0, 0, 0)'],
  [ColorUtils.INT_TO_RGBA(TQColorUtil.adjustBrightness(0xff080033, -16)), 'rgba(239, 0, 0, 0.2)'],
  [TQColorUtil.hex2string(TQColorUtil.adjustBrightness2(0x00f0ff, 16)), '#10ffff'],
])('%s prints as %s', (color, text) => {
  expect(String(color)).toBe(text);
});

test('unreadable colours and palettes are refused', () => {
  // This conversion throws, whereas the ones that yield a colour object fall back to black.
  expect(() => ColorUtils.hexString2HexNumber('#zz')).toThrow('hexString is invalid');
  expect(() => ChartPalette.getFromTheme(null)).toThrow('themePalette must be specified');
  expect(() => ChartPalette.getFromTheme2({ seriesPalettes: [] })).toThrow('must be an array');
});

test('a built-in palette is a copy, and an unknown id gives the product palette', () => {
  // Writes into the returned palette; the built-in colours must not change for the next caller.
  ChartPalette.getDefaultForId(4).seriesPalettes[0].color.r = 0;
  expect(String(ChartPalette.getDefaultForId(99).seriesPalettes[0].color)).toBe('rgb(255, 145, 0)');
  expect(String(ChartPalette.getDefaultForId('2').seriesPalettes[0].color)).toBe('rgb(0, 107, 227)');
});

test('statistics leave out zero and NaN', () => {
  // After leaving out 0 and NaN the first list is 1, 2, 3 with median 2. For the same reason the
  // mean of [0, 0, 6] is 6, not 2.
  expect([MathUtils.median([3, 0, 1, NaN, 2]), MathUtils.median([4, 1]), MathUtils.mean([0, 0, 6])]).toEqual([
    2, 2.5, 6,
  ]);
  // Divides by the count less one: 2 and 4 give a variance of 2. One value would mean 0 / 0, hence
  // NaN, and an empty list gives 0.
  expect([[2, 4], [2], []].map(MathUtils.standardDeviation)).toEqual([Math.SQRT2, NaN, 0]);
});

test('lists are merged, grouped, resampled and searched', () => {
  expect(MathUtils.union2SortedArray([1, 3, 5], [2, 3, 6])).toEqual([1, 2, 3, 5, 6]);
  expect(MathUtils.bucketSort([1, 2], [2, 1, 2])).toEqual([0, 2, 1]);
  expect(MathUtils.reSampling([0, 10], 3)).toEqual([0, 5, 10]);
  // 7 is as far from 5 as from 9, and the tie goes to the lower index.
  expect(MathUtils.searchClosestData(7, [1, 5, 9])).toBe(1);
  expect(MathUtils.searchClosestSmallerData(8, [{ at: 1 }, { at: 5 }, { at: 9 }], 'at')).toBe(1);
  expect(MathUtils.truncateDataPoints([1, 5, 9, 12], 5, 10)).toEqual({ startIndex: null, endIndex: 3 });
});

test('the remainder is never negative, and ends for any input', () => {
  // The large value would keep a loop of repeated subtraction busy for some 10^15 rounds.
  expect([-1, 7, 3e15 + 1, Infinity].map((value) => MathUtils.fmod(value, 3))).toEqual([2, 1, 1, NaN]);
});

test('the hash passes the published check value of MurmurHash2', () => {
  const bytes = (value: number) => String.fromCharCode(...new Uint8Array(Uint32Array.of(value).buffer));
  const key = String.fromCharCode(...Array(256).keys());
  // Keys of 0 to 255 bytes are hashed with seeds from 256 down to 1. Each hash becomes four
  // characters, one per byte, and the joined text is hashed once more.
  const hashes = Array.from(key, (_, length) => bytes(MathUtils.hash(key.slice(0, length), 256 - length)));
  expect(MathUtils.hash(hashes.join(''), 0)).toBe(0x27864c1e);
});
