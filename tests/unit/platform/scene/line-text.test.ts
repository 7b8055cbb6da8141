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

test.each([1, 2])('at resolution %i, a rewritten line looks exactly like a new text of the library', (resolution) => {
  const renderer = new CanvasRenderer({ width: 200, height: 50, resolution });
  onTestFinished(() => renderer.destroy());
  const look = (label: Text) => {
    renderer.render(label);
    return [label.width, label.height, renderer.view.toDataURL?.()];
  };
  const line = new LineText();
  for (const [text, style] of STEPS) {
    expect(look(Object.assign(line, { text, style })), text).toEqual(look(new Text(text, style)));
  }
});
