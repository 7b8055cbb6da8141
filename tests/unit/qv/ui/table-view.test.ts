/*
 * Drives a TableView and its TableViewDataSource by taps, drags and scrolling, then compares the
 * source's data, the selection and the titles on the page. Each test gets its table from open(),
 * which fills the source, puts the table on a stage, validates it and has it destroyed at the end
 * of the test. The helpers titles(), row() and grip() search the whole page by class name, so they
 * rely on one table being there at a time. Results that arrive after an animation are polled, and
 * the others are read at once.
 */
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { ItemPendingError } from 'qv/collections/item-pending-error';
import { TableView } from 'qv/ui/table-view';
import { TableViewCell } from 'qv/ui/tableViewClasses/table-view-cell';
import { TableViewDataSource } from 'qv/ui/tableViewClasses/table-view-data-source';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import radioHeader from 'templates/qv/ui/table-view/plain-table-view-header-radio.html';
import { beforeAll, expect, onTestFinished, test } from 'vitest';

/**
 * Given to polls that wait for sliding, collapsing or scrolling. A poll ends as soon as its
 * condition holds, so the long limit costs time only on failure.
 */
const SLOW = { timeout: 15_000 };

/** Sections "A", "B", ... with the cells "A0", "A1", ..., in a table 300 px high. */
function open(
  counts: number[],
  settings: Partial<TableView> = {},
  sourceSettings: Partial<TableViewDataSource<string>> = {},
) {
  const source = new TableViewDataSource<string>();
  source.headerRendererFunction = (data) => ({ data, editingStyle: 'delete', reorderEnabled: true });
  // Counts of [3, 1] give A0 A1 A2 under A and B0 under B, with the flat indices 0 to 3. There are
  // letters for four sections at most.
  source.hierarchicalData = counts.map((count, section) => {
    const headerText = 'ABCD'[section];
    return { headerText, data: range(count).map((cell) => headerText + cell) };
  });
  // The caller's settings come last and win over the defaults. An explicit undefined is copied
  // too, which is how a test removes the header renderer set above.
  Object.assign(source, { editingStyle: 'delete', reorderEnabled: true }, sourceSettings);
  const table = new TableView();
  useStage({ height: 300 }).append(table.el);
  // The table is already on the page here, so its first layout can measure the stage. Validating
  // now makes the rows available to the test without waiting.
  Object.assign(table, { style: 'plain', dataSource: source }, settings).validate();
  onTestFinished(() => table.destroy());
  return { table, source };
}

/**
 * Headers have titles too, so one section of two cells reads "A A0 A1", in page order.
 */
const titles = () =>
  $('.part-table-view .title')
    .toArray()
    .map((title) => title.textContent)
    .join(' ');
/**
 * The whole title must match, so "A" finds the header and not A0. The search runs anew on each
 * call, because rendering may have replaced the row.
 */
const row = (text: string) =>
  $('.part-table-view .table-cell').filter((_, cell) => $(cell).find('.title').text() === text);
const grip = (text: string) => row(text).find('.part-grippy')[0];

function scroll(table: TableView, position: number): void {
  table.verticalScrollPosition = position;
  table.validate();
}

beforeAll(() => loadStrings());

test.each([{}, { rowHeight: 44, sectionHeaderHeight: 32 }])(
  'a header sticks until the next pushes it up (%o)',
  (heights) => {
    const { table } = open([3, 20], heights);
    // Section A is 32 + 3 * 44 = 164 px high. At 150 only 14 px of it are left, which pushes the
    // 32 px header up to 14 - 32 = -18. At 170 section B has taken over, and at 0 the holder is
    // hidden.
    const held = [0, 10, 150, 170].map((position) => {
      scroll(table, position);
      const $holder = $('.sticky-header');
      return $holder.is(':visible') && `${$holder.find('.title').text()} ${$holder.position().top}`;
    });
    expect(held).toEqual([false, 'A 0', 'A -18', 'B 0']);
  },
);

test('taps select within the limits, and an accessory tap is only that', () => {
  const itemRendererFunction = (label: string) => new TableViewCell({ label, accessoryType: 'help' });
  const limits = { multipleSelectionEnabled: true, minSelections: 1, maxSelections: 2 };
  const { table } = open([3], limits, { itemRendererFunction });
  const log = recordEvents(table, ['change', 'selectionPrevent', 'deselectionPrevent', 'accessoryTapped']);
  // The second tap on A0 would leave nothing selected, below the minimum of 1, and A1 would be a
  // third selection, above the maximum of 2. Both are refused with an event of their own and
  // without a change.
  for (const text of ['A0', 'A0', 'A2', 'A1']) row(text).trigger('tap');
  row('A2').find('.part-accessory-view').trigger('tap');
  table.validate();
  expect(log).toEqual(['change', 'deselectionPrevent', 'change', 'selectionPrevent', 'accessoryTapped']);
  expect($('.state-selected .title').text()).toBe('A0A2');
});

test('a header tap toggles its section in the data source, within the limits', () => {
  const headerRendererFunction = (label?: string) => ({ label, enabled: true, tmpl: radioHeader });
  const rules = { headerRendererFunction, multipleSelectionEnabled: true };
  const { source } = open([2, 2], { selectionsFromDataSource: true }, rules);
  row('B').trigger('tap');
  expect($('.state-selected .title').text()).toBe('BB0B1');
  row('B0').trigger('tap');
  expect(row('B').hasClass('state-partially-selected')).toBe(true);
  // B1 is still selected, so a limit of 2 leaves room for one more cell: the tap on A takes A0 and
  // stops before A1.
  source.maxSelections = 2;
  row('A').trigger('tap');
  expect($('.part-table-cell.state-selected .title').text()).toBe('A0B1');
});

test('the editing controls slide in when the mode is switched, and stand at once in new rows', () => {
  const { table, source } = open([2]);
  const isSliding = () => row('A0').find('.cell-edit-mask.left')[0].getAnimations().length > 0;
  expect(isSliding()).toBe(false);
  Object.assign(table, { editing: true }).validate();
  expect(isSliding()).toBe(true);
  // Assigning the same source renders the rows again. The new A0 must be in edit state with no
  // animation running.
  Object.assign(table, { dataSource: source }).validate();
  expect([row('A0').hasClass('state-edit'), isSliding()]).toEqual([true, false]);
});

test('deleting takes two taps, and the row leaves the page and the selection', async () => {
  const hand = useHand();
  const { table, source } = open([3, 1], { editing: true, selectedIndices: [1, 2] });
  await hand.tap(row('A1').find('.part-delete-icon')[0]);
  // The first tap only uncovers the button. The second has to wait until the button has slid out
  // to its full 100 px.
  await expect.poll(() => row('A1').find('.cell-edit-mask.button').width(), SLOW).toBe(100);
  await hand.tap(row('A1').find('.part-delete-button')[0]);
  row('B').find('.part-delete-button').trigger('tap');
  // The selection held A1 and A2. With A1 gone, A2 moves from index 2 to 1 and stays selected, and
  // deleting header B took B0 along.
  expect([source.data, table.selectedIndices]).toEqual([['A0', 'A2'], [1]]);
  await expect.poll(titles, SLOW).toBe('A A0 A2');
});

test.each([
  { isRenderedAgain: false, virtualLayout: false },
  { isRenderedAgain: true, virtualLayout: false },
  { isRenderedAgain: true, virtualLayout: true },
])('a postponed delete finds its row again, and does nothing when that has gone (%o)', (state) => {
  const { table, source } = open([4], { editing: true });
  const permission = $.Deferred();
  // Throwing the pending error from the handler postpones the delete until the promise is
  // resolved. The other items are deleted at once.
  $(table).on('willDelete', (_event, _index, item) => {
    if (item === 'A2') throw new ItemPendingError('Asking', permission);
  });
  // A2 is asked for twice, and then A0 goes, so A2 moves from index 2 to 1. A remembered index
  // would now hit A3, and the second request must find nothing left to delete.
  for (const text of ['A2', 'A2', 'A0']) row(text).find('.part-delete-button').trigger('tap');
  if (state.isRenderedAgain)
    Object.assign(table, { dataSource: source, virtualLayout: state.virtualLayout }).validate();
  permission.resolve();
  expect(source.data).toEqual(['A1', 'A3']);
});

test.each(POINTER_KINDS)(
  'a row dragged to the edge by %s scrolls the table and lands in the last section',
  async (kind) => {
    const hand = useHand(kind);
    const { table, source } = open([3, 5], { editing: true, selectedIndices: [0] });
    await hand.press(grip('A0'));
    // The content is 32 + 132 + 32 + 220 = 416 px high in a table of 300, so the end of B is out
    // of view. Holding the row near the lower edge has to scroll until the placeholder is last.
    await hand.move({ y: 240 });
    await expect.poll(() => $('.part-placeholder').is('ul:last-child > :last-child'), SLOW).toBe(true);
    await hand.release();
    expect([source.data?.join(' '), table.selectedIndices]).toEqual(['A1 A2 B0 B1 B2 B3 B4 A0', [7]]);
    await expect.poll(titles, SLOW).toBe('A A1 A2 B B0 B1 B2 B3 B4 A0');
  },
);

test('a cancelled touch reorders nothing', async () => {
  const hand = useHand('touch');
  const { source } = open([3], { editing: true });
  await hand.press(grip('A0'));
  await hand.move({ y: 90 });
  // The cancel comes while the finger is still down, so the release after it must find no drag to
  // complete.
  $(document).trigger('touchcancel');
  await hand.release();
  expect([source.data?.join(' '), titles()]).toEqual(['A0 A1 A2', 'A A0 A1 A2']);
});

test('dragging a section collapses the rows, and the drop restores them in the new order', async () => {
  const hand = useHand();
  const { source } = open([1, 2, 1], { editing: true });
  await hand.press(grip('A'));
  // The 34 px move below counts on collapsed rows, where it is enough to pass one header. With the
  // rows at full height it would not get beyond section A.
  await expect.poll(() => row('B0').height(), SLOW).toBe(0);
  await hand.move({ y: 34 });
  await hand.release();
  await expect.poll(() => row('B0').height(), SLOW).toBe(44);
  expect([source.data?.join(' '), titles()]).toEqual(['B0 B1 A0 C0', 'B B0 B1 A A0 C C0']);
});

test('the virtual layout renders only what is in view, in its place and under its true index', () => {
  const { table } = open([1000, 1000], { virtualLayout: true });
  scroll(table, table.positionForIndex(998) - 10);
  scroll(table, table.positionForIndex(998));
  // From the top of A998, two rows take 88 px and header B ends at 120, where B0 begins. B4 starts
  // at 296, so 4 px of it still show. B1 has the flat index 1000 + 1.
  expect(titles()).toBe('A998 A999 B B0 B1 B2 B3 B4');
  expect(row('B0')[0].getBoundingClientRect().top).toBe(120);
  row('B1').trigger('tap');
  expect(table.selectedIndices).toEqual([1001]);
});

test.each(POINTER_KINDS)('in the virtual layout a row dragged by %s lands under its true index', async (kind) => {
  const hand = useHand(kind);
  const { table, source } = open([40, 40], { virtualLayout: true, editing: true });
  scroll(table, table.positionForIndex(36));
  await hand.press(grip('A38'));
  // A38 starts at 88 px in the view and B0 covers 208 to 252. Moving the grip from about 110 to
  // 234 takes it just past the middle of B0, so the row lands behind it.
  await hand.move({ y: 124 });
  await hand.release();
  expect(source.data?.slice(37, 42)).toEqual(['A37', 'A39', 'B0', 'A38', 'B1']);
  await expect.poll(titles, SLOW).toBe('A36 A37 A39 B B0 A38 B1 B2');
});

test('in the virtual layout a section is dragged, and the rows come back in the new order', async () => {
  const hand = useHand();
  const { source } = open([1, 2, 40], { virtualLayout: true, editing: true });
  await hand.press(grip('A'));
  await expect.poll(() => row('B0').height(), SLOW).toBe(0);
  await hand.move({ y: 34 });
  await hand.release();
  // C1 starts at 272 px and is the last row to reach into the 300 px, so C2 and later rows are not
  // rendered.
  await expect.poll(titles, SLOW).toBe('B B0 B1 A A0 C C0 C1');
  expect(source.data?.slice(0, 4)).toEqual(['B0', 'B1', 'A0', 'C0']);
});

test('a pending cell is filled in, and outside text shows literally', async () => {
  // The quote and bracket would end an attribute, the tag would make an element, and the braces
  // are template syntax. The text goes into the label, id, class and image class, so each of these
  // places must escape it.
  const text = '"><b>&{{:1}}</b>';
  const late = $.Deferred();
  const itemRendererFunction = (_item: string, index: number) => {
    if (index === 1) throw new ItemPendingError('Loading', late);
    return new TableViewCell({ label: text, id: text, classes: [text], imageViewClassName: text });
  };
  const { table } = open([2], { style: 'grouped' }, { itemRendererFunction, headerRendererFunction: undefined });
  late.resolve({ label: 'Late' });
  await expect.poll(titles).toBe(`${text} Late`);
  expect(table.$el.find('b')).toHaveLength(0);
});
