/*
 * Compares LineText with the Text of pixi.js by drawing both on a canvas and comparing width,
 * height and picture. lookAt makes a renderer for one resolution and returns the function that
 * draws and measures a label.
 */
import { CanvasRenderer, type ITextStyle, Text } from 'pixi.js-legacy';
import { LineText } from 'platform/scene/line-text';
import { expect, onTestFinished, test } from 'vitest';

const PLAIN = { fontFamily: 'sans-serif', fontSize: 14, fill: '#224466' };
const STEPS: [text: string, style: Partial<ITextStyle>][] = [
  ['A rather long line of text', PLAIN],
  ['Short', PLAIN],
  ['Short', { ...PLAIN, fill: '#cc0000' }],
  ['Larger', { ...PLAIN, fontSize: 20, fontWeight: 'bold' }],
  ['Two\nlines', PLAIN],
  ['One again', PLAIN],
  ['Outlined', { ...PLAIN, strokeThickness: 2, padding: 3 }],
  ['', PLAIN],
  ['Last', PLAIN],
];

const RESOLUTIONS = [1, 2];

function lookAt(resolution: number) {
  const renderer = new CanvasRenderer({ width: 200, height: 50, resolution });
  onTestFinished(() => renderer.destroy());
  return (label: Text) => {
    renderer.render(label);
    return [label.width, label.height, renderer.view.toDataURL?.()];
  };
}

test.each(RESOLUTIONS)(
  'at resolution %i, a rewritten line looks exactly like a new text of the library',
  (resolution) => {
    const look = lookAt(resolution);
    const line = new LineText();
    // One line goes through all the steps, while its counterpart is new each time, so a size,
    // colour or outline left over from an earlier step would show.
    for (const [text, style] of STEPS) {
      expect(look(Object.assign(line, { text, style })), text).toEqual(look(new Text(text, style)));
    }
  },
);

test.each(RESOLUTIONS)('at resolution %i, high and low marks reach out of their line', (resolution) => {
  const look = lookAt(resolution);
  const line = new LineText('', PLAIN);
  for (const text of ['Ẫ\u0323\u0331', 'Short', 'jẪ\nẪ\u0323\u0331']) {
    // The wide padding keeps the library from cutting off the marks, which gives the picture to
    // match; the size has to be that of a text without padding.
    const [, , uncut] = look(Object.assign(new Text(text, { ...PLAIN, padding: 15 }), { x: 20, y: 10 }));
    const [width, height, picture] = look(Object.assign(line, { text, x: 20, y: 10 }));
    expect(picture, text).toBe(uncut);
    expect([width, height]).toEqual(look(new Text(text, PLAIN)).slice(0, 2));
  }
});

test('a text from right to left ends on the left', () => {
  const look = lookAt(1);
  // The invisible right-to-left marks settle the direction of the dots, so the same picture shows
  // that LineText finds the direction without them.
  const marked = '\u200fقهوة (2)...\u200f';
  expect(look(new LineText('قهوة (2)...', PLAIN))).toEqual(look(new LineText(marked, PLAIN)));
});
