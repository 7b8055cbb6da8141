/*
 * Opens the editor for one parameter, works it through taps, keypad presses and date fields, and
 * then looks at the parameter record itself. The controller writes into the object it was given,
 * so `edit` returns that same object and `currentValues` can be read after each input without a
 * save step. Choices, number ranges and date ranges each have their own shape of value, and the
 * tests pin down how loosely typed input is normalized into it.
 */
import type { ParameterRecord } from 'platform/engine-protocol/document';
import { $ } from 'platform/page';
import { ParameterViewController } from 'qv/ui/parameters/parameter-view-controller';
import { pressKeys, showScreen, tapText, textsOf } from 'support/option-screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test } from 'vitest';

/**
 * Month 2 is March, and the date is local midnight, so the expected day names hold in whatever
 * time zone the tests run.
 */
const seconds = (day: number) => new Date(2025, 2, day).getTime() / 1000;
const values = ['1', '2'].map((value) => ({ value, description: `Size ${value}` }));

function edit(fields: Partial<ParameterRecord>): ParameterRecord {
  const base = { id: '7', name: 'Size', type: 'SINGLE_RANGE_VALUE', dataType: 'NUMBER' } as const;
  // `fields` is spread last, so a test can override both the base record and the empty list of
  // values.
  const parameter = { ...base, currentValues: [], ...fields };
  showScreen(new ParameterViewController({ parameter }));
  return parameter;
}

beforeAll(() => loadStrings());

test('a required choice falls back to its first value, and takes a custom one', async () => {
  // The current value is the number 2 while the choice holds the string "2"; they must still
  // match, or the tap below would select "Size 2" instead of clearing it.
  const parameter = edit({ type: 'MULTIPLE_DISCRETE_VALUE', isOptional: false, values, currentValues: [{ value: 2 }] });
  await tapText('Size 2');
  expect(parameter.currentValues).toEqual([values[0]]);

  await tapText('Add Custom Value');
  pressKeys(1, 2, 'enter');
  await expect.poll(() => textsOf('.state-selected .title'), { timeout: 10_000 }).toEqual(['Size 1', '12']);
  expect(parameter.currentValues[1]).toEqual({ value: '12', description: '12', dataType: 'NUMBER', paramterId: '7' });
});

test('"Less Than" takes the first field as its upper bound', async () => {
  const parameter = edit({});
  await tapText('Less Than');
  pressKeys(1, 0, 0);
  const bounds = { lowerBoundType: 'EXCLUSIVE', upperBoundType: 'EXCLUSIVE' };
  // There is no `lowerValue`, yet both bound types are written.
  expect(parameter.currentValues).toEqual([{ upperValue: 100, description: '100', ...bounds }]);
});

test('a range of numbers opens with its bounds, and keeps the one that is not retyped', () => {
  // A lower bound of 0 is a real bound: it has to appear as "0" and not as an empty field.
  const parameter = edit({ currentValues: [{ lowerValue: 0, upperValue: '500' }] });
  expect(
    $('.numeric-input input')
      .toArray()
      .map((input) => $(input).val()),
  ).toEqual(['0', '500']);
  // The first key replaces the 0 that was there, which gives 7 to 500.
  pressKeys(7);
  expect(parameter.currentValues).toMatchObject([{ lowerValue: 7, upperValue: 500, lowerBoundType: 'INCLUSIVE' }]);
  // The first field now reads 700, above the other bound, so the record swaps them to 500-700. The
  // fields themselves do not swap: the three deletes below still empty the first one, and the 500
  // left over becomes an upper bound alone.
  pressKeys(0, 0);
  expect(parameter.currentValues).toMatchObject([{ lowerValue: 500, upperValue: 700, description: '500-700' }]);
  pressKeys('delete', 'delete', 'delete');
  // The trip through JSON drops keys whose value is undefined, which leaves what a serialized
  // record would contain.
  expect(JSON.parse(JSON.stringify(parameter.currentValues))).toEqual([
    { upperValue: 500, description: '500', lowerBoundType: 'INCLUSIVE', upperBoundType: 'INCLUSIVE' },
  ]);
});

test('the keypad types into the field that took the focus', () => {
  const parameter = edit({ currentValues: [{ lowerValue: 0, upperValue: '500' }] });
  $('.numeric-input input').last().trigger('focus');
  pressKeys(7);
  // Here the 7 is appended to "500" instead of replacing it.
  expect(parameter.currentValues).toMatchObject([{ lowerValue: 0, upperValue: 5007 }]);
});

test('a range of dates that was chosen backwards is put in order', () => {
  const parameter = edit({ dataType: 'DATE', currentValues: [{ value: seconds(5), endValue: seconds(9) }] });
  // The start moves to March 12, past the end on March 9, so the two trade places in the record.
  $('.date-input input').first().val('2025-03-12').trigger('input');
  expect(parameter.currentValues).toMatchObject([
    { value: `${seconds(9)}.000`, endValue: `${seconds(12)}.000`, description: 'March 9, 2025 - March 12, 2025' },
  ]);
});

test('"Before this date" shows its date in the visible field, and reads it from there', () => {
  const parameter = edit({ dataType: 'DATE', currentValues: [{ upperValue: seconds(5) }] });
  const $field = $('.date-input.state-focus input');
  expect($field.val()).toBe('2025-03-05');
  $field.val('2025-03-09').trigger('input');
  // The bound came in as `upperValue` but is written back as `endValue`, a string of seconds with
  // milliseconds.
  expect(parameter.currentValues).toEqual([
    { endValue: `${seconds(9)}.000`, upperBoundType: 'INCLUSIVE', id: '7', description: '∞ - March 9, 2025' },
  ]);
});

test('bounds within one day open as that whole day', () => {
  // Opening is enough to rewrite the value: 60 and 90 seconds after midnight widen to the first
  // and the last millisecond of March 5, the latter being one second before March 6 plus .999.
  const parameter = edit({ dataType: 'DATE', currentValues: [{ value: seconds(5) + 60, endValue: seconds(5) + 90 }] });
  expect(parameter.currentValues).toMatchObject([
    { value: `${seconds(5)}.000`, endValue: `${seconds(6) - 1}.999`, description: 'March 5, 2025' },
  ]);
});
