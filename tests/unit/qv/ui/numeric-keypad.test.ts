/*
 * Drives a numeric keypad through its on-screen keys and through the real keyboard, and judges it
 * by the text left in the input it was given. A live pad picks up keys typed anywhere on the page,
 * so `mount` registers a `destroy` for the end of the test, which keeps one test's pad from
 * reacting to the next one's typing. Each test follows the same path: mount with a starting text,
 * press or type, read the input.
 */
import { $ } from 'platform/page';
import { Alert } from 'qv/ui/alert';
import { NumericKeypad } from 'qv/ui/numeric-keypad';
import { pressKeys } from 'support/option-screens';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * The input is not put on the stage here, so typed text can reach it only by way of the pad.
 */
function mount(text = '') {
  const keypad = new NumericKeypad();
  const $input = $('<input>').val(text);
  keypad.$displayInput = $input;
  useStage().append(keypad.el);
  onTestFinished(() => void keypad.destroy());
  return { keypad, $input };
}

beforeAll(() => loadStrings());

// Deleting never leaves a bare sign or a lone zero: "-5" and "0.5" both become empty, while "10.5"
// keeps its point as "10.". Leading zeros collapse, so 0, 0, 5 gives "5".
test.each([
  { from: '', keys: [0], to: '0' },
  { from: '', keys: [0, 0, 5], to: '5' },
  { from: '', keys: ['abs', 0], to: '-0' },
  { from: '', keys: ['decimal', 5, 'decimal'], to: '0.5' },
  { from: '42', keys: [1, 'abs'], to: '-421' },
  { from: '-12', keys: ['abs'], to: '12' },
  { from: '0.5', keys: ['delete'], to: '' },
  { from: '10.5', keys: ['delete'], to: '10.' },
  { from: '-5', keys: ['delete'], to: '' },
])('$keys make $to of $from', ({ from, keys, to }) => {
  const { $input } = mount(from);
  pressKeys(...keys);
  expect($input.val()).toBe(to);
});

test('keys that are typed while an alert is open are not meant for the pad', async () => {
  const { $input } = mount('4');
  const answer = Alert.show('Sure?');
  // This 2 must be lost: the result is "43", not "423".
  await userEvent.keyboard('2');
  $('.alert button').trigger('tap');
  await answer;
  await userEvent.keyboard('3');
  expect($input.val()).toBe('43');
});

test('the keyboard replaces a number that is selected', async () => {
  const { $input } = mount('500');
  // An element has to be in the document to take focus and hold a selection, so this test attaches
  // the input itself.
  $input.appendTo(useStage()).trigger('focus').trigger('select');
  await userEvent.keyboard('72');
  expect($input.val()).toBe('72');
  $input.trigger('select');
  await userEvent.keyboard('{Backspace}');
  expect($input.val()).toBe('');
});

test('the keyboard types and submits until the pad is destroyed', async () => {
  const { keypad, $input } = mount();
  const submitted = vi.fn();
  keypad.on(NumericKeypad.EVENT_SUBMIT, (_event, value) => submitted(value));
  // The x is ignored, Backspace turns 12.59 into 12.5, the minus flips the sign of the whole
  // number, and Enter submits "-12.5".
  await userEvent.keyboard('12x.59{Backspace}-{Enter}');
  expect(submitted.mock.calls).toEqual([['-12.5']]);
  keypad.destroy();
  await userEvent.keyboard('7');
  expect($input.val()).toBe('-12.5');
});

// The comma counts as the decimal key only where the language writes decimals that way. "C" is not
// a valid language tag, and must act like English rather than throw.
test.each([
  { language: 'de-DE', text: '1.5' },
  { language: 'en-US', text: '15' },
  { language: 'C', text: '15' },
])('in $language, typing "1,5" gives $text', async ({ language, text }) => {
  const spy = vi.spyOn(navigator, 'language', 'get').mockReturnValue(language);
  onTestFinished(() => spy.mockRestore());
  const { $input } = mount();
  await userEvent.keyboard('1,5');
  expect($input.val()).toBe(text);
});
