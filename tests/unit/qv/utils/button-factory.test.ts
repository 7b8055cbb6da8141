/*
 * Checks which classes, label and behaviour ButtonFactory.create gives a button for its options,
 * and which arguments it refuses.
 */
import { ButtonFactory } from 'qv/utils/button-factory';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test, vi } from 'vitest';

// The label "Done" comes from the loaded strings, so they must be there before a button is
// created.
beforeAll(() => loadStrings());

// An upper-case type is accepted inside an options object, and "done" ignores extra classes where
// "close" keeps them. The label "<i>" must appear as text and not become markup.
test.each([
  [{ type: 'DONE', classes: 'dropped' }, 'qv-button completion', 'Done'],
  [{ type: 'close', label: '<i>', classes: 'kept' }, 'qv-button kept', '<i>'],
  [{ type: 'icon', classes: 'add-icon' }, 'qv-button font-icon center add-icon', ''],
])('%o makes a button of the classes "%s"', (options, classes, label) => {
  const [button] = ButtonFactory.create(options);
  expect([button.className, button.textContent]).toEqual([classes, label]);
});

test('a button calls back only while enabled, and a new type restyles it', () => {
  const callback = vi.fn();
  const button = ButtonFactory.create({ type: 'edit', enabled: false }, callback);
  button[0].click();
  button.enable();
  button[0].click();
  // One context for two clicks: the disabled click is swallowed, and the callback runs with the
  // button as its this.
  expect(callback.mock.contexts).toEqual([button]);

  button.type = 'done';
  expect([button.type, button[0].className, button.text()]).toEqual(['done', 'qv-button completion', 'Done']);
});

test.each([
  ['DONE', 'valid button type'],
  [{ type: 'done', openInNew: true }, "'href' must be defined"],
  [{ type: 'done', callback: () => {} }, 'already defined'],
])('%o is refused', (options, text) => {
  // A callback is passed here as well, which makes the one in the last row's options a duplicate.
  expect(() => ButtonFactory.create(options, () => {})).toThrow(text);
});
