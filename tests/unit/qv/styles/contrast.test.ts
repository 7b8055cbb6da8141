import { contrastOf, legibleOn } from 'qv/styles/contrast';
import { expect, test } from 'vitest';

test('contrast follows the published ratios, in either order', () => {
  expect(contrastOf(0x000000, 0xffffff)).toBeCloseTo(21);
  expect(contrastOf(0xffffff, 0x767676)).toBeCloseTo(4.54);
});

test('a colour that can be read is left alone', () => {
  expect(legibleOn(0xffffff, 0x006be3)).toBe(0x006be3);
});

test.each([
  { ground: 0xffffff, color: 0xfffa76 },
  { ground: 0x1f1f1f, color: 0x273dc3 },
])('$color is shaded just enough for $ground', ({ ground, color }) => {
  const contrast = contrastOf(ground, legibleOn(ground, color));
  expect(contrast).toBeGreaterThanOrEqual(4.5);
  expect(contrast).toBeLessThan(5.5);
});
