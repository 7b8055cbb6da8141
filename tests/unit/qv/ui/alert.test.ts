/*
 * Opens alerts through Alert.show on a real page and checks the buttons drawn, the index each
 * promise resolves with, the focus and the back key. Alerts, their shade and the stack of back
 * handlers belong to the whole page, so the tests look elements up by class and the cleanup hook
 * must leave nothing behind for the next test. A test acts by tap, key or backKey.pop, then reads
 * the promise or the close handler's calls.
 */
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { Alert, type AlertOptions } from 'qv/ui/alert';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

// Popping the shared stack closes each open alert together with its back handler; removing the
// elements alone would leave handlers for the next test. The loop ends only because a pop takes
// the class `in` off an alert at once. The second line clears alerts that are still on their way
// out.
afterEach(() => {
  while ($('.alert.in').length > 0) backKey.pop();
  $('.alert, .alert-shade').remove();
});

/**
 * The hook above can name this constant before its declaration, since its callback runs after the
 * module has been evaluated.
 */
const backKey = BackButtonController2.sharedInstence();
const button = (label: string) => $(`.alert button:contains(${label})`);

beforeAll(() => loadStrings());

// The boolean tells whether the buttons stand on more than one row. Up to two share a row with the
// cancel button first; three are stacked with it last. An empty otherButtons yields no button,
// whereas leaving it out yields OK.
test.each<[AlertOptions, string[], boolean]>([
  [{}, ['OK'], false],
  [{ otherButtons: [] }, [], false],
  [{ cancelButton: 'No', otherButtons: ['Yes'] }, ['No', 'Yes'], false],
  [{ cancelButton: 'No', otherButtons: ['A', 'B'] }, ['A', 'B', 'No'], true],
  [{ otherButtons: ['A', 'B', { label: 'C' }] }, ['A', 'B', 'C'], true],
])('%o shows the buttons %o', (options, labels, stacked) => {
  Alert.show(options);
  const buttons = $('.alert button').toArray();
  expect(buttons.map(({ textContent }) => textContent)).toEqual(labels);
  // Buttons in one row share an offsetTop, so the set holds one value, or none without buttons;
  // only stacking gives more.
  expect(new Set(buttons.map(({ offsetTop }) => offsetTop)).size > 1).toBe(stacked);
});

test('a press answers once, with the index of its button, and the alert leaves the page', async () => {
  const closeHandler = vi.fn();
  const answer = Alert.show('<b>Message</b>', '<b>Title</b>', '<b>No</b>', ['A', 'B'], closeHandler);
  expect($('.alert b')).toHaveLength(0);
  expect($('.alert .message').text()).toBe('<b>Message</b>');
  // B answers 1 although it is the third button: otherButtons are counted from 0 and the cancel
  // button is left out. The tap on A comes while the alert is still in the page and must not
  // answer again.
  button('B').trigger('tap');
  button('A').trigger('tap');
  expect(closeHandler.mock.calls).toEqual([[1, [], {}]]);
  expect(await answer).toBe(1);
  await expect.poll(() => $('.alert, .alert-shade').length).toBe(0);
});

test.each(POINTER_KINDS)('opened by %s, the first field has the focus, and Enter submits once valid', async (kind) => {
  const hand = useHand(kind);
  const answered = vi.fn();
  const options = { inputs: [{ name: 'user' }, { value: '"x"' }], validator: ([user]: string[]) => user.length > 1 };
  await hand.tap(useStage().on('tap', () => Alert.show(options).done(answered))[0]);
  // Typing without a click proves the focus. "a" has length 1 and fails the validator, so neither
  // Enter nor OK answers; "ab" has length 2 and passes.
  await userEvent.keyboard('a{Enter}');
  expect(button('OK').trigger('tap').hasClass('state-disabled')).toBe(true);
  expect(answered).not.toHaveBeenCalled();
  await userEvent.keyboard('b{Enter}');
  // The second field has no name, so its value is in the array but not in the object.
  expect(answered).toHaveBeenCalledWith(0, ['ab', '"x"'], { user: { value: 'ab' } });
});

test('the keyboard stays with the newest alert, even after a press on the shade', async () => {
  useStage().append('<button>Beneath</button>');
  const lower = Alert.show({ cancelButton: 'Later' });
  Alert.show({ cancelButton: 'No', otherButtons: ['Yes'] });
  await useHand('mouse').tap({ x: 5, y: 5 });

  const visited = [];
  // Focus wraps between the two buttons of the newer alert in both directions: back to Yes, on to
  // No, on to Yes, back to No, back to Yes. "Later" and "Beneath" are never reached.
  for (const shift of [true, false, false, true, true]) {
    await userEvent.tab({ shift });
    visited.push(document.activeElement?.textContent);
  }
  expect(visited).toEqual(['Yes', 'No', 'Yes', 'No', 'Yes']);

  await userEvent.keyboard('{Escape}');
  expect(lower.state()).toBe('pending');
  await userEvent.keyboard('{Escape}');
  expect(lower.state()).toBe('resolved');
});

test('a style replaces the fields', () => {
  Alert.show({ style: AlertStyle.LOGIN, inputs: [{ name: 'dropped' }] });
  const fields = $<HTMLInputElement>('.part-input').toArray();
  expect(fields.map(({ placeholder, type }) => `${placeholder} ${type}`)).toEqual([
    'Username text',
    'Password password',
  ]);
});

// Without a cancel button of its own, back answers 0 like OK; with one it answers -1. The prompt
// shows that a validator which rejects everything doesn't stop the user from leaving.
test.each<[AlertOptions, number]>([
  [{}, 0],
  [{ cancelButton: 'Cancel', otherButtons: ['Delete'] }, -1],
  [{ style: AlertStyle.PROMPT, validator: () => false }, -1],
])('the back key answers %o with %i', async (options, index) => {
  const answer = Alert.show(options);
  backKey.pop();
  expect(await answer).toBe(index);
});

test('an alert that is held open, and closes beneath a newer one, takes only its own back handler', async () => {
  const [screenBack, closeHandler, until] = [vi.fn(), vi.fn(), $.Deferred()];
  backKey.push(screenBack, useStage()[0]);
  const held = Alert.show({ until, closeHandler });
  // While `until` is pending, each tap calls the close handler with 0 but leaves the promise open.
  // Resolving `until` then closes the alert with -1, hence the calls 0, 0, -1.
  button('OK').trigger('tap').trigger('tap');
  expect(held.state()).toBe('pending');

  const newer = Alert.show('Newer');
  until.resolve();
  expect(await held).toBe(-1);
  expect(closeHandler.mock.calls.map(([index]) => index)).toEqual([0, 0, -1]);
  // The held alert closed from beneath, so this pop must still reach the newer alert, and the next
  // one the screen's handler.
  backKey.pop();
  expect(newer.state()).toBe('resolved');
  backKey.pop();
  expect(screenBack).toHaveBeenCalledOnce();
});

test('blocking events swallows the release of a press on the shade, but the buttons still answer', async () => {
  const hand = useHand();
  const onRelease = vi.fn();
  const answer = Alert.show({ blockEvents: true });
  $('.alert-shade').on('mouseup', onRelease);
  await hand.tap({ x: 5, y: 5 });
  expect(onRelease).not.toHaveBeenCalled();
  await hand.tap(button('OK')[0]);
  expect(await answer).toBe(0);
});
