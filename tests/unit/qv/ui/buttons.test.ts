/*
 * Drives small controls from code and by tap or key, and compares the events they report with the
 * state they end in. The recurring rule is that an event stands for a real change: repeating a
 * value or naming an unknown one reports nothing. Controls with an `on` of their own are heard
 * through it, the others by wrapping the object itself in jQuery. One test renders the button-bar
 * template directly.
 */
import { $ } from 'platform/page';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Button } from 'qv/ui/button';
import { ButtonBar } from 'qv/ui/button-bar';
import { Checkbox } from 'qv/ui/checkbox';
import { Checkbox2 } from 'qv/ui/checkbox2';
import { MenuItem } from 'qv/ui/menu-item';
import { TextInput } from 'qv/ui/text-input';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import buttonBarTemplate from 'templates/qv/ui/button-bar.html';
import searchTemplate from 'templates/qv/ui/search-input.html';
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

beforeAll(() => loadStrings());

test('a button carries the classes of its current icon only, and calls its current callback only', () => {
  const button = new Button({ label: 'Go', icon: 'next-icon', iconPosition: 'left' });
  // A new icon must take the old icon's class away but keep `font-icon` and the position; clearing
  // the icon removes all three.
  button.icon = 'previous-icon';
  expect([...button.el.classList].sort()).toEqual(['font-icon', 'left', 'previous-icon']);
  button.icon = null;
  // Clearing the label empties the element, yet the property still reads "Go".
  button.label = null;
  expect([button.el.className, button.el.textContent, button.label]).toEqual(['', '', 'Go']);

  const [first, second] = [vi.fn(), vi.fn()];
  button.callback = first;
  // Replaces the first callback; if it merely added a second one, one tap would call both.
  button.callback = second;
  button.$el.trigger('tap');
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
});

test('a button bar reports each change of its selection once', () => {
  const bar = new ButtonBar<string>({ key: 'order' });
  const [a, b] = ['a', 'b'].map((value) => new Button({ value }));
  bar.addChild(a);
  bar.addChild(b);
  const changes: PropertyChangeEvent[] = [];
  // Copies each event into a plain object, so the comparison sees just its fields at that moment.
  bar.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, change) => changes.push({ ...change }));

  bar.selectedValue = 'b';
  // Only the first tap changes the selection from b to a. The second finds a already selected, and
  // "c" below belongs to no button, so both leave the value and the log alone.
  a.$el.trigger('tap').trigger('tap');
  bar.selectedValue = 'c';
  expect(changes).toEqual([
    { path: 'order', value: 'b' },
    { path: 'order', value: 'a', oldValue: 'b' },
  ]);
  expect([a.state, b.state, bar.selectedValue]).toEqual(['selected', 'default', 'a']);
});

test('the button-bar template escapes its texts and writes the data attributes that have a value', () => {
  const dataAttributes = [
    { name: 'value', value: '"OR"' },
    { name: 'empty', value: '' },
  ];
  // The second button has no `data`, so the template must cope without it. For the first, the
  // empty value writes no attribute and the quotes around OR survive the round trip through
  // markup.
  const buttons = [{ label: '<b>', selected: true, data: { dataAttributes } }, { label: 'All' }];
  const [first, second] = parseMarkup(buttonBarTemplate({ buttons })).children();
  expect([first.textContent, { ...first.dataset }]).toEqual(['<b>', { value: '"OR"' }]);
  expect([first.className, second.className]).toEqual(['qv-button state-selected', 'qv-button']);
});

test('a menu item announces real changes, and keeps its value when given a wrong one', () => {
  const item = new MenuItem({ icon: 'a-icon' });
  const log = recordEvents(item, [MenuItem.EVENT_ITEM_UPDATED]);
  Object.assign(item, { icon: 'a-icon', classes: 'wide', label: 'New' });
  // The number is rejected before it is stored, so the icon remains "a-icon" and the log gets no
  // further entry.
  expect(() => Object.assign(item, { icon: 1 })).toThrow('MenuItem.icon: Must be a string.');
  expect([log.length, item.icon]).toEqual([1, 'a-icon']);
});

test.each([Checkbox, Checkbox2])('a switch toggles by tap, row and keyboard unless disabled (%#)', async (Class) => {
  const control = new Class();
  const changes: boolean[] = [];
  const record = (_event: unknown, checked: boolean) => void changes.push(checked);
  // The two classes take the same steps but announce them differently: one through its own event,
  // the other through a jQuery event on the object.
  if (control instanceof Checkbox2) control.on(Checkbox2.EVENT_CHANGE, record);
  else $(control).on('change', record);
  useStage().append(control.el);

  await useHand().tap(control.el);
  await expect.poll(() => control.$el.find('input').prop('checked')).toBe(true);
  expect(control.el).toHaveClass('state-checked');
  // Starting from checked, this tap switches off and the space key on again; the tap after
  // disabling does nothing. That gives true, false, true. The key reaches the switch only if the
  // first tap has left the focus there.
  control.$el.trigger('tap.Checkbox');
  await userEvent.keyboard(' ');
  control.enabled = false;
  control.$el.trigger('tap');
  expect([changes, control.checked]).toEqual([[true, false, true], true]);
});

test.each(POINTER_KINDS)('the search field reports every keystroke, submits and clears by %s', async (kind) => {
  const input = new TextInput({ tmpl: searchTemplate });
  const log: string[] = [];
  $(input).on('change submit', ({ type }, text: string) => void log.push(`${type} ${text}`));
  useStage().append(input.el);
  // Found in document order: the field first, then its clear button.
  const [field, clear] = input.$el.find('input, button');

  await userEvent.type(field, 'ab{Enter}');
  await expect.element(clear).toBeVisible();
  await useHand(kind).tap(clear);
  await expect.element(clear).not.toBeVisible();
  // Enter submits without another change, and clearing reports a change with empty text, hence the
  // trailing space.
  expect(log).toEqual(['change a', 'change ab', 'submit ab', 'change ']);
  // The user goes on typing.
  await userEvent.keyboard('c');
  // The letter lands here only if the focus is in the field after the press on the clear button.
  expect(field).toHaveValue('c');
});
