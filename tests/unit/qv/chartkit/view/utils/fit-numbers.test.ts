import { fitNumbers } from 'qv/chartkit/view/utils/fit-numbers';
import { expect, test } from 'vitest';

const PEOPLE = 'visitors and their companions';

/** Each letter is a pixel wide, and legible down to three quarters of its size. */
test.each([
  { texts: ['0 €', '50 €'], width: 8, share: 1 },
  { texts: ['0 visitors', '50 visitors'], width: 9, share: 9 / 11 },
  {
    texts: [`0 ${PEOPLE}`, `1 500 ${PEOPLE}`],
    width: 24,
    shown: [`0 ${PEOPLE}`, '1 500 visitors and their comp...'],
    share: 24 / 32,
  },
  { texts: [`50K ${PEOPLE}`], width: 14, shown: ['50K visitors and their...'], share: 14 / 25 },
  { texts: ['durchschnittlich 110 €', 'durchschnittlich 1 120 €'], width: 12, share: 12 / 24 },
  { texts: ['CHF 12,406.46 Mio.'], width: 9, share: 9 / 18 },
  { texts: ['12 visitors (in thousands)'], width: 13, share: 13 / 26 },
  { texts: ['12 €'], width: -3, share: 0 },
])('in a width of $width, $texts keep what makes them these numbers', ({ texts, width, shown = texts, share }) => {
  expect(fitNumbers(texts, (text) => text.length, width, 3 / 4)).toEqual({ texts: shown, share });
});
