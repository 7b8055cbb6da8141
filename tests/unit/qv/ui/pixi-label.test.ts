/*
 * Tests how a label fits text into its box: cutting, shrinking, wrapping, aligning and sizing the
 * font. The results are read from `_textPart`, the object that is actually drawn. Property changes
 * reach it on a later frame, so a test sets properties, steps frames and then reads; measured
 * sizes are the exception and must be right at once. The `label` helper steps enough frames for
 * the first layout.
 */
import { setProperties } from 'platform/set-properties';
import { FontStyle, fontSizeInPixels } from 'qv/ui/font-style';
import { PixiLabel } from 'qv/ui/pixi-label';
import { frames, useFrames } from 'support/frames';
import { expect, test, vi } from 'vitest';

useFrames();

const TEXT = 'one two three four five six seven eight nine ten eleven twelve';

function label(settings: Partial<PixiLabel>): PixiLabel {
  const view = setProperties(new PixiLabel({ label: TEXT }), settings);
  frames(3);
  return view;
}

test('a truncated label fits its box, and shows more as the box grows', () => {
  const view = label({ truncate: true, width: 100, paddingRight: 10 });
  expect(view._textPart.text).toMatch(/^one.*\.\.\.$/);
  // The limit is the width of 100 less the right padding of 10.
  expect(view._textPart.width).toBeLessThanOrEqual(90);
  view.width = 2000;
  frames();
  expect(view._textPart.text).toBe(TEXT);
});

test('a number is drawn smaller rather than cut, and the whole box still answers to a pointer', () => {
  const view = label({ label: '$1,234,567.89', truncate: true, shrink: true, hAlign: 'right', width: 50, height: 20 });
  const part = view._textPart;
  expect(part.text).toBe('$1,234,567.89');
  // One pixel of tolerance covers rounding in the scaled width.
  expect(part.width).toBeLessThanOrEqual(51);
  // The hit area is in the text's own scaled coordinates, so the left edge of the box is found by
  // undoing the offset and then the scale. The point lies just inside that edge, left of the
  // right-aligned digits.
  expect(part.hitArea?.contains(-part.x / part.scale.x + 1, 0)).toBe(true);
  view.width = 500;
  frames();
  expect(part.scale.x).toBe(1);
});

test('a wrapped label shows the lines that fit and marks only a cut', () => {
  // An unwrapped label measures one line, so 2.5 times that has room for two whole lines and must
  // not show a sliced third.
  const lineHeight = label({}).measuredHeight;
  const view = label({ wordWrap: true, width: 100, height: 2.5 * lineHeight });
  expect(view._textPart.text).toMatch(/^one[^.]*\n[^.\n]*\.\.\.$/);
  view.height = 1000;
  frames();
  // A line break takes the place of a space, so putting the spaces back restores the text.
  expect(view._textPart.text.replaceAll('\n', ' ')).toBe(TEXT);
});

test('a text without spaces wraps between its words, and keeps punctuation with them', () => {
  const text = '売上高は「前年同期」と比べて、大きく増加しました。'.repeat(3);
  const view = label({ label: text, wordWrap: true, width: 100, height: 1000 });
  const lines = view._textPart.text.split('\n');
  // Here there are no spaces to replace, so the lines must join up with nothing added or lost.
  expect(lines.join('')).toBe(text);
  expect(lines.length).toBeGreaterThan(3);
  // No line may start with a comma, full stop or closing quote, or end with an opening quote.
  expect(lines.filter((line) => /^[、。」]|「$/.test(line))).toEqual([]);
});

test('alignment places the text, and the whole box answers to a pointer', () => {
  const box = { label: 'text', width: 200, height: 60, paddingLeft: 5, paddingRight: 10, indent: 20 };
  // x is the left padding of 5 plus the indent of 20.
  expect(label(box)._textPart.position).toMatchObject({ x: 25, y: 0 });
  const part = label({ ...box, hAlign: 'right', vAlign: 'bottom' })._textPart;
  // At the right, only the padding counts: 200 - 10 = 190. The indent plays no part.
  expect([part.x + part.width, part.y + part.height].map(Math.round)).toEqual([190, 60]);
  expect(part.hitArea?.contains(1 - part.x, 1 - part.y)).toBe(true);
});

test('an auto-sized label fills its box within its limits, and comes to rest', () => {
  const view = label({ label: '1,234', autoSize: true, width: 300, height: 60 });
  frames(5);
  expect(view._textPart.height).toBeLessThanOrEqual(60);
  expect(view._textPart.height).toBeGreaterThan(50);
  // No pending timer means that the search for a font size has ended, instead of asking for
  // another frame forever.
  expect(vi.getTimerCount()).toBe(0);

  view.maxFontSize = 20;
  frames();
  expect(view._textPart.style.fontSize).toBe(20);
  // No readable size fits a width of 5, so the minimum has to stop the shrinking.
  Object.assign(view, { width: 5, minFontSize: 9 });
  frames();
  expect(view._textPart.style.fontSize).toBe(9);
});

test('style and font style stay in step, and a shared record is left alone', () => {
  // Writing to a frozen object throws in module code, so the view has to work on a copy.
  const shared = Object.freeze({ fontSize: '12pt', fill: '#ff0000' });
  const view = label({ style: shared, hAlign: 'center' });
  expect(view.fontStyle).toMatchObject({ size: '12pt', fontSizeUnit: 'pt', color: '#ff0000' });
  view.fontStyle.color = 0x00ff00;
  frames();
  // 12pt is 16 CSS pixels, and the numeric color comes out as a hex string.
  expect(view._textPart.style).toMatchObject({ fontSize: 16, fill: '#00ff00' });
});

test('a new text is measured at once', () => {
  const view = label({ truncate: true, width: 50 });
  // No frame is stepped before the width is read, so a size cached from the old text would show up
  // here.
  view.label = null;
  expect(view.measuredWidth).toBe(0);
});

test('a font style reads and writes the CSS shorthand', () => {
  // Style words are written back in a fixed order, and the color stays empty because the shorthand
  // carries none. With a root size of 16px, 1.5rem is 24.
  const font = FontStyle.fromFontString('italic bold 1.5rem Georgia, serif');
  font.lineHeight = '29px';
  expect([font.toFontStyle(), font.color]).toEqual(['bold italic 1.5rem/29px Georgia, serif', '']);
  expect(fontSizeInPixels(font.size)).toBe(24);
});
