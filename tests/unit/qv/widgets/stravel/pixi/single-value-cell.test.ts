/*
 * Draws one cell per table row in a real renderer, checks its text and colour, then clicks it and
 * checks which event reaches the view and what is opened. The value and its format decide all of
 * these, so each row pairs a value with its expected outcome.
 */
import { $ } from 'platform/page';
import { type CellValue, SingleValueCell } from 'qv/widgets/stravel/pixi/single-value-cell';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { frames, useFrames } from 'support/frames';
import { mountRenderer, ScenePointer } from 'support/scene';
import { expect, test, vi } from 'vitest';

useFrames();

const { ROW_FONT_COLOR: PLAIN, NEGATIVE_DATA_FONT_COLOR: NEGATIVE, LINK_COLOR: LINK } = StravelStyles;
const number = (value: number | null): CellValue => ({ value, format: { dataType: 'NUMBER', formatString: '0.0' } });
const text = (value: string): CellValue => ({ value, format: { dataType: 'STRING' } });

// The colour follows the text as shown: -0.04 rounds to 0.0 and stays plain. Dates count seconds
// from 1970, so -86,400 is the day before. Values without a format are reported as taps in a
// header, with the shown text in place of the column title.
test.each<{ data?: CellValue; shown: string; color: string; event?: string[]; opens?: string }>([
  { data: number(-12.5), shown: '-12.5', color: NEGATIVE },
  { data: number(-0.04), shown: '0.0', color: PLAIN },
  { data: number(null), shown: '-', color: PLAIN },
  { data: { value: -86_400, format: { dataType: 'DATE' } }, shown: 'Dec 31, 1969', color: PLAIN },
  { data: text('Plain'), shown: 'Plain', color: PLAIN },
  {
    data: text('See [it](https://example.com/r) now'),
    shown: 'See it now',
    color: LINK,
    opens: 'https://example.com/r',
  },
  { data: text('[Report](javascript:steal)'), shown: '[Report](javascript:steal)', color: PLAIN },
  { data: { value: '555', format: { dataType: 'PHONE' } }, shown: '555', color: LINK, opens: 'tel:555' },
  { data: { value: 0 }, shown: '0', color: PLAIN, event: ['tapInHeader', '0'] },
  { shown: '-', color: PLAIN, event: ['tapInHeader', '-'] },
])('$data shows $shown, and a click is reported and opens $opens', ({ data, shown, color, event, opens }) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const renderer = mountRenderer();
  const cell = new SingleValueCell({ renderer, dataObject: { title: 'Sales' } });
  renderer.addChild(Object.assign(cell, { width: 300, height: 36, data }).displayObject);
  // Lets a few frames pass, so the cell is drawn before its text is read and it is clicked.
  frames(3);
  expect([cell._textPart.text, cell.fontStyle.color]).toEqual([shown, color]);

  const reported: string[] = [];
  $(renderer.view).on('tapInCell tapInHeader', ({ type }, title: string) => void reported.push(type, title));
  new ScenePointer(renderer).press(20, 20).release();
  expect(reported).toEqual(event ?? ['tapInCell', 'Sales']);
  // For a row without an address the list must be empty, so an unwanted opening fails as well.
  expect(open.mock.calls).toEqual(opens ? [[opens, '_system', 'noopener']] : []);
});
