/*
 * Tests TableView2 with its cells, its multi renderer and its pull-to-refresh header, mostly by
 * real gestures. mountTable() shows a tree of one section, logs the table's events with their
 * paths and returns helpers that read the rows from the page on each call. In the delete and
 * reorder tests the table only announces the wish: a handler in the test changes the tree, and the
 * rows follow the tree. The last group validates single cells without a table.
 */
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { MultiRenderer } from 'qv/ui/multi-renderer';
import { PullToRefresh } from 'qv/ui/pull-to-refresh';
import type { ScrollStyle } from 'qv/ui/scroll-view';
import { TableView2 } from 'qv/ui/table-view2';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { View2 } from 'qv/ui/view2';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const ROW = 44;

async function mountTable(labels: string[], newInstance: () => View2, scrollStyle: ScrollStyle = 'ELASTIC') {
  const tree = new Tree<{ label: string }>();
  // The root holds one section and the section holds the rows, so the second label has the path
  // [0, 1], which the log shows as "0,1".
  tree.source = { children: [{ children: labels.map((label) => ({ label })) }] };
  const table = new TableView2({
    contentTagName: 'ul',
    scrollStyle,
    width: 320,
    height: 400,
    dataRenderer: { newInstance },
  });
  Object.assign(table, { sectionHeaderHeight: 0, collection: tree });
  const events: string[] = [];
  // The log listens before the table is on the page and before a test adds handlers of its own. A
  // list with one path, as the reorder event carries, also reads "0,1".
  for (const type of Object.values<string>(TableViewEvent)) {
    table.on<unknown[]>(type, (_event, path) => events.push(`${type} ${path}`));
  }
  useStage().append(table.el);
  onTestFinished(() => void table.destroy());

  // The order of the elements in the page is not relied on. Hidden rows are dropped and the others
  // sorted by their upper edge, so index 0 is the topmost row shown.
  const rows = () =>
    [...table.el.querySelectorAll<HTMLElement>('.table-cell')]
      .filter((row) => row.style.visibility !== 'hidden')
      .sort((first, second) => first.getBoundingClientRect().top - second.getBoundingClientRect().top);
  await expect.poll(rows).not.toHaveLength(0);
  return {
    table,
    tree,
    events,
    titles: () =>
      rows()
        .map((row) => row.querySelector('.title')?.textContent)
        .join(' '),
    /** A part of a row, once it has finished sliding in. */
    async part(row: number, selector: string): Promise<Element> {
      const element = rows()[row].querySelector(selector);
      if (!element) throw new Error(`Row ${row} has no ${selector}`);
      // This waits for the animations of the whole document, not only those of the element, since
      // a moving neighbour could still shift it. An endless animation anywhere would make it time
      // out.
      await expect
        .poll(() => getComputedStyle(element).visibility === 'visible' && document.getAnimations().length === 0)
        .toBe(true);
      return element;
    },
  };
}

/**
 * Returns a function, because the table asks for a new cell for each row it needs. The settings
 * object is shared by these cells.
 */
const cellWith = (settings: Partial<TableViewCell2>) => () => setProperties(new TableViewCell2(), settings);

beforeAll(() => loadStrings());

describe.each(POINTER_KINDS)('with %s input', (kind) => {
  test('taps on the accessory and the delete controls are no taps on the row', async () => {
    const hand = useHand(kind);
    const cell = cellWith({ accessoryType: CellAccessoryType.DETAIL_DISCLOSURE_BUTTON, editingStyle: 'delete' });
    const { table, tree, events, titles, part } = await mountTable([...'abc'], cell);
    table.on(TableViewEvent.DELETE, (_event, path) => tree.removeNodeAtPath(path));
    await hand.tap(await part(0, '.title'));
    await hand.tap(await part(2, '.accessory-view.right'));
    table.editing = true;
    await hand.tap(await part(1, '.part-delete'));
    // The first tap on the delete control only activates editing, and this one confirms it. The
    // log must hold one entry for each of the four taps, so none of the last three may also count
    // as a tap on its row.
    await hand.tap(await part(1, '.destructive'));
    await expect.poll(titles).toBe('a c');
    expect(events).toEqual(['cellTapped 0,0', 'accessoryTapped 0,2', 'editActivate 0,1', 'delete 0,1']);
    // titles() skips hidden rows, so the elements are counted as well, to show that the deleted
    // row is not left behind.
    expect(table.el.querySelectorAll('li')).toHaveLength(2);
  });

  test.each(['ELASTIC', 'DEFAULT'] as const)(
    'in the %s style a grip drags its row, but not by the right button',
    async (style) => {
      const hand = useHand(kind);
      const { table, tree, events, titles, part } = await mountTable(
        [...'abcdef'],
        cellWith({ reorderEnabled: true }),
        style,
      );
      table.on(TableViewEvent.REORDER, (_event, paths, dropPath) => tree.reorderNodesAtPaths(paths, dropPath));
      table.editing = true;
      // Button 2 is the right one. The event has to bubble to reach handlers on the elements
      // around the grip.
      (await part(0, '.part-grippy')).dispatchEvent(new MouseEvent('mousedown', { button: 2, bubbles: true }));
      expect(table.isReordering).toBe(false);
      // Three rows are 132 px, which takes b past c, d and e and leaves it in front of f.
      await hand.drag(await part(1, '.part-grippy'), { y: 3 * ROW });
      await expect.poll(titles).toBe('a c d e b f');
      expect(events).toEqual(['reorder 0,1']);
    },
  );

  test('each pull past the threshold refreshes once', async () => {
    const hand = useHand(kind);
    const { table } = await mountTable(range(30).map(String), cellWith({}));
    const onRefresh = vi.fn();
    const header = setProperties(new PullToRefresh(), { tableView: table }).on(PullToRefresh.EVENT_REFRESH, onRefresh);
    for (const pulls of [1, 2]) {
      await hand.press({ x: 100, y: 20 });
      await hand.move({ y: 320 });
      await expect.poll(() => header.el.textContent?.trim()).toBe('Refreshing');
      await hand.rest();
      await hand.release();
      // While the table scrolls this yields true, which is not 0, so the poll passes only once
      // scrolling has ended and the position is back at 0.
      await expect.poll(() => table.$el.hasClass('state-scrolling') || table.verticalScrollPosition).toBe(0);
      await expect.poll(() => header.el.textContent?.trim()).toBe('Pull to refresh');
      // The mock counts over both rounds: one call after the first pull and two after the second.
      // Holding the pull while it says "Refreshing" must not add another.
      expect(onRefresh).toHaveBeenCalledTimes(pulls);
    }
  });
});

test("a multi renderer shows each item in a row of its own kind, and taps carry the table's path", async () => {
  const hand = useHand();
  // The cell is made with its label already in capitals. Forwarding is off, as the item's own data
  // would otherwise replace that label with the small letters.
  const itemRendererFunction = ({ label }: { label: string }) => cellWith({ data: { label: label.toUpperCase() } })();
  const create = () => setProperties(new MultiRenderer(), { itemRendererFunction, forwardData: false });
  const { table, tree, events, titles, part } = await mountTable([...'ab'], create);
  // Replacing the node has to exchange the content of the second row, and the count of elements at
  // the end shows that no extra row came with it.
  tree.setNodeAtPath([0, 1], { data: { label: 'x' } });
  await expect.poll(titles).toBe('A X');
  await hand.tap(await part(1, '.title'));
  await expect.poll(() => events).toEqual(['cellTapped 0,1']);
  expect(table.el.querySelectorAll('li')).toHaveLength(2);
});

test('the keyboard presses rows, and is told which are selected', async () => {
  const { table, events, part } = await mountTable(['a', 'b'], () =>
    setProperties(new TableViewCell2(), { selectionMode: SelectionMode.MULTI }),
  );
  const row = await part(1, '[role="button"]');
  $(row).trigger('focus');
  await userEvent.keyboard('{Enter}');
  expect(events).toEqual([`${TableViewEvent.CELL_TAPPED} 0,1`]);
  // The new function marks each cell it is applied to as selected. The row element found above is
  // checked afterwards, so the table must update it in place: a rebuilt row would lose the focus
  // and leave the old attribute.
  table.applyFunction = (cell: TableViewCell2, path, data) => Object.assign(cell, { path, data, selected: true });
  table.invalidateRenderers();
  await expect.poll(() => row.getAttribute('aria-pressed')).toBe('true');
  expect(document.activeElement).toBe(row);
});

describe('a row', () => {
  // Gives the class of the last mark on the left and on the right, with an empty text for a side
  // that has none.
  const marksOf = (cell: TableViewCell2) =>
    ['left', 'right'].map((side) => cell.$el.find(`.accessory-view.${side} > :last-child`).attr('class') ?? '');

  test('moves its marks as its selection mode and accessory change', () => {
    const cell = new TableViewCell2();
    // The steps build on each other, as one cell keeps what the earlier ones set. The radio mark
    // starts on the right and moves left when the disclosure mark needs that side, while the check
    // mark stands left even with the right side empty.
    const steps: [Partial<TableViewCell2>, string[]][] = [
      [{ selectionMode: 'single' }, ['', 'radio']],
      [{ accessoryType: CellAccessoryType.DISCLOSURE_INDICATOR }, ['radio', 'disclosure chevron']],
      [{ accessoryType: CellAccessoryType.NONE, selectionMode: 'multi' }, ['css-icon checked', '']],
      [{ selectionMode: 'none', accessoryType: CellAccessoryType.HELP }, ['', '']],
    ];
    for (const [settings, marks] of steps) {
      Object.assign(cell, settings).validate();
      expect(marksOf(cell)).toEqual(marks);
    }
    cell.accessoryView = new View2({ tagName: 'output' });
    cell.validate();
    expect(cell.$el.find('.accessory-right output')).toHaveLength(1);
  });

  test('shows outside text literally', () => {
    // Used as markup, this text would close an attribute and open an element. Finding no such
    // element shows that the labels and the image address are all escaped.
    const text = '"><b>{{:1}}&';
    const cell = cellWith({ data: { label: text, detailLabel: text }, imageViewUrl: `data:,${text}` })();
    cell.validate();
    expect([cell.$el.find('.title').text(), cell.$el.find('.detail').text(), cell.$el.find('b').length]).toEqual([
      text,
      text,
      0,
    ]);
  });
});
