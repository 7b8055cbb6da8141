/*
 * Feeds keypads with clicks on their buttons and with keys typed at the page, and compares the
 * resulting pin and callbacks. One keypad is built by a screen template, the others directly.
 */
import { Keypad } from 'qv/ui/keypad';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import pinRegistrationTemplate from 'templates/qv/account/pin-registration.html';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

beforeAll(() => loadStrings());

test('the passcode screen builds a keypad that takes taps and keys alike', async () => {
  const screen = new TemplateViewController<object, { keypad: Keypad }>({
    tmpl: pinRegistrationTemplate,
    hasKORM: true,
  });
  useStage().append(screen.el);
  const keypad = screen.view?.keypad ?? expect.unreachable();
  // Keys reach a keypad without any focus in it, so one left alive would also take the keys of the
  // next test.
  onTestFinished(() => keypad.destroy());
  Object.assign(keypad, { onChange: vi.fn(), onSubmit: vi.fn(), showEnterButton: false });
  expect(keypad.el.id).toBe('keypad');
  expect(keypad.$el.find('button:visible').text()).toBe('1234567890');

  for (const key of ['[data-value=1]', '[data-value=2]', '.delete', '[data-value=0]']) {
    await userEvent.click(keypad.$el.find(key)[0]);
  }
  // The clicks leave 10. Then 4, 2 and 7 make 10427 and Backspace gives 1042. That is four clicks
  // and four keys with an effect, hence 8 changes; x and Enter change nothing, and Enter submits
  // although its button is hidden.
  await userEvent.keyboard('4x27{Backspace}{Enter}');
  expect(keypad.getPin()).toBe('1042');
  expect(keypad.onChange).toHaveBeenCalledTimes(8);
  expect(keypad.onSubmit).toHaveBeenCalledOnce();
});

test('a destroyed keypad stops listening, and leaves another one at it', async () => {
  const [destroyed, alive] = [new Keypad(), new Keypad()];
  useStage().append(alive.el);
  onTestFinished(() => alive.destroy());
  destroyed.destroy();
  // Both ways in are tried on the destroyed keypad: its own button and the keyboard.
  destroyed.$el.find('button')[0].click();
  await userEvent.keyboard('5');
  expect([destroyed.getPin(), alive.getPin()]).toEqual(['', '5']);
});
