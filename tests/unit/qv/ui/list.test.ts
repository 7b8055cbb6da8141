/*
 * Renders lists of one-letter values and works them by taps, keys and drags of a grip. Each
 * outcome is checked both in the list's properties and in its rows, because selection and order
 * are held in the data and shown in the elements.
 */
import { $ } from 'platform/page';
import { DRILL_DOWN_EVENT, List } from 'qv/ui/list';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { recordEvents, useStage } from 'support/screens';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * The fixed height of 40 gives the drag distances their meaning: 85 pixels are just over two rows.
 */
const GRIP_ROW =
  '<li style="height: 40px">{{>#data.value}}<button class="part-grippy" style="padding: 9px"></button></li>';

function makeList(properties: Partial<List<string>> = {}) {
  const list = new List<string>();
  // Validating builds the rows at once, so they exist before the first tap.
  Object.assign(list, { data: ['a', 'b', 'c', 'd'].map((value) => ({ value })) }, properties).validate();
  useStage().append(list.el);
  const tap = (...indices: number[]) => indices.map((index) => list.$el.children().eq(index).trigger('tap'));
  const values = () => list.data?.map(({ value }) => value).join('');
  return { list, tap, values };
}

test.each([
  [{}, ['a'], 4],
  [{ multipleSelectionEnabled: true }, ['c', 'a'], 4],
  [{ enabled: false }, [], 0],
])('with %o, taps on b, c, b and a select %o', (properties, selected, changes) => {
  const { list, tap } = makeList(properties);
  const log = recordEvents(list, ['change']);
  // In single mode each tap replaces the choice. In multiple mode the second tap on b takes it out
  // again, which leaves c and a in the order of choosing. Both ways make four changes.
  tap(1, 2, 1, 0);
  expect([list.selectedItems, log.length]).toEqual([selected, changes]);
  expect(list.$el.children('.state-selected').text()).toBe(selected.toSorted().join(''));
});

test('a key chooses like a tap, and an answer that assigns the selection anew keeps the focus', async () => {
  const { list } = makeList({ selectedIndices: [0] });
  $(list).on('change', (_event, index) => {
    list.selectedIndices = [index];
    // This redraws the rows while the key is still being handled, so the focus has to end up on
    // the row for c afterwards.
    list.validate();
  });
  list.$el.children()[2].focus();
  await userEvent.keyboard(' ');
  expect(list.$el.children('[aria-checked="true"]').text()).toBe('c');
  expect(document.activeElement?.textContent).toBe('c');
});

test('assigned values select the items that have them, and items are shown as text', () => {
  const { list } = makeList({ data: [{ value: '<b>' }, { value: 'x' }], selectedItems: ['x', 'gone', '<b>'] });
  // The indices come in list order, not in the order assigned, and the value that no item has is
  // dropped.
  expect([list.selectedIndices, list.$el.children('.selected').text()]).toEqual([[0, 1], '<b>x']);
});

test('a drill-down spares the selection of the tapped list, and does not affect the others', () => {
  const [tapped, other] = [makeList(), makeList()];
  const log = recordEvents(tapped.list, ['change']);
  // The announcement comes before the tap. The tapped list still reports its change but ends with
  // nothing selected, while the other list selects as usual.
  $(document).trigger(DRILL_DOWN_EVENT);
  tapped.tap(1);
  other.tap(2);
  expect([tapped.list.selectedItems, log.length, other.list.selectedItems]).toEqual([[], 1, ['c']]);
});

test.each(POINTER_KINDS)('a %s drag of a grip moves the item, and the selection with it', async (kind) => {
  const hand = useHand(kind);
  const { list, values } = makeList({ itemTmpl: GRIP_ROW, selectedIndices: [0, 2] });
  await hand.drag(list.$el.find('button')[0], { y: 85 });
  // From the first place, 85 pixels down puts a behind c. The selection follows the values, so a
  // and c stay selected although their indices are now 2 and 1.
  await expect.poll(values).toBe('bcad');
  expect([list.$el.text(), list.el.children.length, list.selectedItems]).toEqual(['bcad', 4, ['a', 'c']]);
});

test('a cancelled touch puts the item back', async () => {
  const hand = useHand('touch');
  const { list, values } = makeList({ itemTmpl: GRIP_ROW });
  await hand.press(list.$el.find('button')[3]);
  await hand.move({ y: -85 });
  // The cancellation comes while the item is held two rows up, so the release after it must not
  // drop the item there. The row count returns to 4 once the drag's extra element is gone.
  list.el.dispatchEvent(new Event('touchcancel'));
  await hand.release();
  await expect.poll(() => list.el.children.length).toBe(4);
  expect([list.$el.text(), values()]).toEqual(['abcd', 'abcd']);
});
