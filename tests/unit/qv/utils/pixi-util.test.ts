/*
 * Pins how texts are measured and shortened and how packed colours are converted. Room is given as
 * a sample text and turned into pixels, so the expectations do not depend on the metrics of the
 * machine's font.
 */
import { ColorUtil } from 'qv/utils/color-util';
import { PixiUtil } from 'qv/utils/pixi-util';
import { expect, test } from 'vitest';

const STYLE = { fontFamily: 'monospace', fontSize: '20px' };
/**
 * The extra pixel keeps a text that fits exactly clear of the limit.
 */
const roomFor = (text: string) => PixiUtil.getTextWidth(text, '20px monospace') + 1;

// An empty room is one pixel wide, yet the first character stays, whole even when it is a
// surrogate pair or a joined emoji. With appendFirst, abc gets its dots although nothing was cut.
test.each([
  { text: 'abcdefg', room: 'abcdefg', shown: 'abcdefg' },
  { text: 'abcdefg', room: 'ab...', shown: 'ab...' },
  { text: 'abcdefg', room: 'a', shown: 'a...' },
  { text: 'a', room: '', shown: 'a' },
  { text: '𝒜𝒜𝒜𝒜', room: '', shown: '𝒜...' },
  { text: '👩🏽‍🚀👩🏽‍🚀', room: '', shown: '👩🏽‍🚀...' },
  { text: 'abc', room: 'abc...', appendFirst: true, shown: 'abc...' },
  { text: 'abcd', room: 'abc...', appendFirst: true, shown: 'abc...' },
])('"$text" with room for "$room" shows "$shown"', ({ text, room, appendFirst, shown }) => {
  expect(PixiUtil.truncateText(text, STYLE, roomFor(room), undefined, null, appendFirst)).toBe(shown);
});

test('a width of 0 sets no limit', () => {
  expect(PixiUtil.truncateText('abcdefg', STYLE, 0)).toBe('abcdefg');
});

test('sizes in rem measure like their pixels', () => {
  expect(PixiUtil.getTextWidth('abc', '2rem serif')).toBe(PixiUtil.getTextWidth('abc', '32px serif'));
});

test('colours with a high red stay positive when they gain an alpha', () => {
  // Shifting 0xff8000 left by eight bits sets the sign bit of a 32-bit integer, so a plain shift
  // would give a negative number.
  expect(ColorUtil.rgbToRGBA(0xff8000)).toBe(0xff8000ff);
  expect(ColorUtil.colorRGBAToRGBAHex(ColorUtil.hexString2ColorRGBA('#F08001'))).toBe(0xf08001ff);
  // A quarter of the way, red is 255 × 0.75 = 191 (bf) and blue is 255 × 0.25, rounded to 64 (40).
  expect(ColorUtil.interpolateColors(0xff0000, 0x0000ff, 0.25)).toBe(0xbf0040);
});
