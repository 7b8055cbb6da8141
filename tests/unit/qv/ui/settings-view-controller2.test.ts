/*
 * Exercises the second settings form, whose model is read and written by path through get and set.
 * Groups come as plain objects, specifier instances or finished views, and the tests tap rows,
 * then compare the model with the rows that are really visible. The lists are checked for
 * selection, caps and corrections made by listeners. The final test covers the stacked view alone,
 * with its margins and its reaction to a child's new height.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { ButtonSpecifier } from 'qv/data/settings/button-specifier';
import { CheckboxSpecifier } from 'qv/data/settings/checkbox-specifier';
import { GroupSpecifier } from 'qv/data/settings/group-specifier';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { SettingsViewController2, type SettingsViewController2Options } from 'qv/ui/settings-view-controller2';
import { GroupView } from 'qv/ui/settingsViewClasses/group-view';
import type { ChoiceRow } from 'qv/ui/settingsViewClasses/list-select-table-view';
import { StackedView } from 'qv/ui/stacked-view';
import { View2 } from 'qv/ui/view2';
import { useHand } from 'support/gestures';
import { useStage } from 'support/screens';
import { expect, onTestFinished, test, vi } from 'vitest';

/**
 * Resolves one animation frame after layout was requested, so work scheduled for that frame has
 * had its turn before a test measures or taps.
 */
async function open(options: SettingsViewController2Options) {
  const screen = new SettingsViewController2(options);
  useStage().append(screen.$el);
  screen.requestLayout();
  onTestFinished(() => screen.destroy());
  await new Promise(requestAnimationFrame);
  return screen;
}

/**
 * Hidden rows may remain in the DOM, so the helpers below look only at rows that are actually
 * visible.
 */
const shown = (selector: string) => $(selector).filter((_, row) => row.checkVisibility({ visibilityProperty: true }));
/**
 * Compares the whole title and gives undefined when no visible row has it, which a test uses to
 * show that a row is gone.
 */
const row = (text: string) => shown('li').filter((_, item) => $(item).find('.title').text() === text)[0];
const marked = () =>
  shown('li.state-selected')
    .toArray()
    .map((item) => $(item).find('.title').text())
    .sort();

test('a switch writes its path and shows a conditional group at once, which leaves no gap when it goes', async () => {
  const hand = useHand();
  // Conditions name the full path, group key included, so a group can depend on a row of another
  // group.
  const conditions = [{ type: 'EQUAL_TO', key: 'sync.on', value: true }];
  const screen = await open({
    groups: [
      { key: 'sync', items: [{ type: 'checkbox', key: 'on', title: 'Sync' }] },
      { title: 'More', conditions, items: [{ type: 'title', title: 'Extra' }] },
      { type: 'title', title: 'Last' },
    ],
  });
  const top = (text: string) => row(text).getBoundingClientRect().top;
  const before = top('Last');
  await hand.tap(row('Sync'));
  expect(screen.sanitizedModel).toEqual({ sync: { on: true } });
  // Last must lie more than one 44 px row below Extra, so the new group has pushed it down and
  // nothing overlaps.
  expect(top('Last')).toBeGreaterThan(top('Extra') + 44);
  await hand.tap($('.qv-switch')[0]);
  // Last returns to exactly its former position, so the hidden group leaves neither height nor
  // margin behind.
  expect([screen.model.get('sync.on'), row('Extra'), top('Last')]).toEqual([false, undefined, before]);
});

test('a form can be described by specifiers', async () => {
  const hand = useHand();
  const sync = setProperties(new CheckboxSpecifier(), { key: 'on', title: 'Sync' });
  // Shares its key with the checkbox: tapping it writes its own value to sync.on, replacing the
  // true that the switch has set.
  const reset = setProperties(new ButtonSpecifier(), { key: 'on', label: 'Reset', value: 'default' });
  const group = setProperties(new GroupSpecifier(), { key: 'sync', title: 'Syncing', items: [sync, reset] });
  const screen = await open({ groups: [group] });
  await hand.tap(row('Sync'));
  expect(screen.sanitizedModel).toEqual({ sync: { on: true } });
  await hand.tap(shown('li:contains(Reset)')[0]);
  expect(screen.model.get('sync.on')).toBe('default');
});

test('a screen that was destroyed follows its model again when it comes back', async () => {
  const screen = await open({ groups: [{ type: 'url', key: 'server' }], model: { server: 'old' } });
  screen.destroy();
  useStage().append(screen.$el);
  // The change comes after the element is back on the stage, so the field shows it only if the
  // model is being observed again.
  screen.model.set('server', 'new');
  await expect.poll(() => $('input').val()).toBe('new');
});

test('a single choice can be 0, false or the empty text', async () => {
  // All three values are falsy, so a selection tested by truthiness would be taken for no
  // selection.
  const values = [0, false, ''];
  const screen = await open({ groups: [{ type: 'radio', key: 'pick', titles: ['a', 'b', 'c'], values }] });
  for (const [index, title] of ['a', 'b', 'c'].entries()) {
    $(row(title)).trigger('tap');
    expect([screen.model.get('pick'), marked()]).toEqual([values[index], [title]]);
  }
  // Three rows of 44 px each.
  expect(screen.listFor('pick')?.pixelHeight).toBe(132);
});

test('a capped list refuses one more, an arrow selects nothing, and the bar selects all and none', async () => {
  const hand = useHand('touch');
  // Only the first row gets an arrow, since drill has one entry. No titles are given, so the
  // values serve as titles.
  const groups = [{ type: 'multi', key: 'picks', values: ['a', 'b', 'c'], drill: [true], max: 2, tabBar: {} }];
  const screen = await open({ groups, fullScreenView: true, model: { picks: ['b'] } });
  const opened: unknown[] = [];
  screen.on('child', (_event, _list: unknown, { value }: ChoiceRow) => opened.push(value));
  await hand.tap($(row('a')).find('.accessory-view.right')[0]);
  await hand.tap(row('c'));
  await hand.tap(row('a'));
  // The arrow on a only reports the row. Then c joins b and fills the list to its maximum of 2, so
  // the tap on a is refused.
  expect([opened, screen.model.get('picks')]).toEqual([['a'], ['b', 'c']]);
  await hand.tap($('.qv-all-button')[0]);
  // The cap of 2 applies to taps on rows; the bar still selects all three.
  expect(marked()).toEqual(['a', 'b', 'c']);
  await hand.tap($('.qv-none-button')[0]);
  expect(screen.model.get('picks')).toEqual([]);
});

test('the list shows what a listener has corrected the model to', async () => {
  const screen = await open({ groups: [{ type: 'multi', key: 'picks', values: ['a', 'b'] }], model: { picks: ['b'] } });
  screen.model.on(PropertyChangeEvent.PROPERTY_CHANGE, () => {
    // Setting the model here raises the event again, but the list then has one entry, so the
    // handler does not repeat itself.
    if (screen.model.get<string[]>('picks')?.length === 0) screen.model.set('picks', ['a']);
  });
  // Deselects the only pick: the model goes from b to empty, and the listener refills it with a.
  // The list must show that final state, not the empty one it wrote.
  $(row('b')).trigger('tap');
  expect([screen.model.get('picks'), marked()]).toEqual([['a'], ['a']]);
});

test('new groups replace the old, a finished group keeps its handlers, and only keys reach the model', async () => {
  const [callback, tapped] = [vi.fn(), vi.fn()];
  const finished = setProperties(new GroupView(), { type: 'groupView', content: new View2() });
  finished.$el.on('tap', tapped);
  const screen = await open({ groups: [finished, { type: 'url', key: 'server' }] });
  // The finished group is in both sets. Its tap handler was attached before the first and must
  // still fire, exactly once, after the swap.
  screen.groups = [
    finished,
    {
      items: [
        { type: 'button', key: 'go', label: 'Go', callback },
        { type: 'text', key: 'name' },
      ],
    },
  ];
  finished.$el.add('.part-button-cell > button').trigger('tap');
  // contexts holds the this value of each call, so this checks that the callback ran once and was
  // bound to the screen.
  expect([tapped.mock.calls.length, callback.mock.contexts]).toEqual([1, [screen]]);
  // The old server key is gone, and merely showing the rows has written nothing to the model.
  expect([Object.keys(screen.specifiers), screen.sanitizedModel]).toEqual([['go', 'name'], {}]);
});

test('a stack puts its margin after every child, and follows their heights', async () => {
  const stack = setProperties(new StackedView(), { margin: 10 });
  const children = [44, 88, 44].map((height) => new View2({ width: '100%', height }));
  for (const child of children) stack.addChild(child);
  useStage().append(stack.el);
  stack.validate();
  // Each child starts after the previous height plus 10: 0, 44 + 10 = 54, 54 + 88 + 10 = 152. The
  // total of 206 includes a margin after the last child.
  expect([...children.map(({ y }) => y), stack.measuredHeight]).toEqual([0, 54, 152, 206]);
  children[0].height = 10;
  // The first child is 34 px shorter, so the third moves up from 152 to 118.
  await expect.poll(() => children[2].y).toBe(118);
});
