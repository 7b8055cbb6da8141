/*
 * Runs the grid's view controller on freshly opened fixture documents, through bookmarks, filters
 * and sorts. Each test gets its controller from show, which returns once a first row and column
 * can be named; the tests then call the engine through OrlaniData or drive the controller, and
 * read back bookmark names, preferences or the spinner. Where the engine has to refuse, a spy
 * takes the place of one OrlaniData call, and is removed after the test.
 */
import { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import { WidgetPreferences } from 'qv/data/bookmarks/widget-preferences';
import { Field } from 'qv/data/fields/field';
import { OrlaniData } from 'qv/data/orlani-data';
import { rejected } from 'qv/execution/settled';
import { NavigationController } from 'qv/ui/navigation-controller';
import { WidgetSortLevelsViewController } from 'qv/veveravod/client/sort/widget-sort-levels-view-controller';
import { WidgetSortViewController } from 'qv/veveravod/client/sort/widget-sort-view-controller';
import { StravelWidget } from 'qv/widgets/stravel/stravel-widget';
import { StravelWidgetViewController } from 'qv/widgets/stravel/stravel-widget-view-controller';
import { type Fixture, GRID_BY_DATE, shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

async function show(fixture: Fixture): Promise<StravelWidgetViewController> {
  await loadStrings();
  const controller = new StravelWidgetViewController(await openDocument(fixture));
  const navigation = new NavigationController();
  useStage({ width: 700, height: 500 }).append(navigation.el);
  navigation.pushViewController(controller, null, false, false);
  navigation.requestLayout();
  onTestFinished(() => {
    navigation.$el.detach();
    navigation.destroy();
  });
  // Data arrive after the push, so the tests wait for a name with its separator, such as "South :
  // To Plan", before they touch the controller.
  await expect.poll(() => controller.getBookmarkName()).toContain(' : ');
  return controller;
}

afterEach(() => vi.restoreAllMocks());

test('a flat grid has no Levels item, and offers a bookmark the formatted key and the first column', async () => {
  const controller = await show(GRID_BY_DATE);
  expect(controller.navItems.map(({ id }) => id)).not.toContain('Levels');
  expect(controller.getBookmarkName()).toBe('Mar 10, 2025 : Visitors');
});

test('a stored bookmark brings its filters and columns to a later opening', async () => {
  const first = await show(shop());
  const conditions = [{ fieldId: 'sales', type: 'GREATER_THAN' as const, values: [100] }];
  const filters = {
    enabled: true,
    levels: { region: { enabled: true, operator: 'AND' as const, filters: conditions } },
  };
  // Object.assign changes the preferences' own filters object and hands that same object to the
  // engine, so the bookmark finds both in agreement. Of the regions, with sales of 43 and 120,
  // only South passes the limit of 100.
  await OrlaniData.filter(first.reportID, Object.assign(first.widgetPreferences.filters, filters));
  first.columnsModel?.setVisibleColumns([2]);
  first.widgetPreferences.addBookmark(await first.createBookmark('Large'));
  // The second opening shares nothing with the first but this text, as if the bookmark came from
  // storage.
  const stored = JSON.stringify(first.widgetPreferences.toJson());

  const second = await show(shop());
  await second.applyBookmark(new WidgetPreferences('STRAVEL', JSON.parse(stored)).bookmarks[0]);
  // South is the first row that the filter leaves, and To Plan the column at index 2.
  expect(second.getBookmarkName()).toBe('South : To Plan');
  expect(second.widgetPreferences.filters).toMatchObject(filters);
});

test('a bookmark leaves behind the conditions on fields that the document has lost', async () => {
  const first = await show(shop());
  const condition = { fieldId: 'plan', type: 'GREATER_THAN' as const, values: [60] };
  const levels = { region: { enabled: true, operator: 'AND' as const, filters: [condition] } };
  await OrlaniData.filter(first.reportID, Object.assign(first.widgetPreferences.filters, { enabled: true, levels }));
  const bookmark = await first.createBookmark('Planned');

  const fields = shop().description.fields.filter(({ id }) => id !== 'plan');
  // The second document also gets no data objects and only the sales column, so that nothing it
  // has to show names the removed field.
  const second = await show(shop({ fields, dataObjects: [], columns: ['sales'] }));
  await second.applyBookmark(bookmark);
  const { filters } = second.widgetPreferences;
  // The filter call below has no expectation of its own: a refusal would reject the awaited
  // promise and fail the test.
  expect(filters.isFiltering).toBe(false);
  // The engine refuses a condition on an unknown field, and with it all the others.
  await OrlaniData.filter(second.reportID, filters);
});

test('Apply, without a change, keeps the sort of a bookmark whose levels were sorted one after all', async () => {
  const controller = await show(shop());
  const { reportID } = controller;
  // A null level sorts all levels; the second call then overrides region alone, which leaves store
  // ascending.
  await OrlaniData.sort(reportID, null, 'ASCENDING', new Field('sales', 'Sales'));
  await OrlaniData.sort(reportID, 'region', 'DESCENDING', new Field('sales', 'Sales'));
  await controller.applyBookmark(await controller.createBookmark('Sorted'));

  controller.showSort();
  const screen = controller.widgetPopover?.navController?.topViewController;
  if (!(screen instanceof WidgetSortLevelsViewController)) throw new Error('No sort screen');
  // Nothing is touched on the screen before its request is read, so the orders are those that it
  // took over from the grid.
  const orders = () => screen.request.map(({ levelId, order }) => [levelId, order]);
  await expect.poll(orders).toEqual([
    ['region', 'DESCENDING'],
    ['store', 'ASCENDING'],
  ]);
  controller.widgetPopover?.dismiss();
});

test('later changes to the view do not reach a bookmark that it has made or loaded', async () => {
  const controller = await show(shop());
  const bookmark = await controller.createBookmark('Start');
  // A nested state is added so that the comparison of texts would also notice a change deep inside
  // the bookmark.
  bookmark.roven = { blockStates: { trend: { selectedSeries: 1 } } };
  const stored = JSON.stringify(bookmark);
  const changeView = () => {
    controller.hierarchy[1].hidden = true;
    controller.columnsModel?.setAllNonVisible();
  };
  // The first change follows the making of the bookmark and the second its loading, so levels or
  // columns shared with the view in either case would show up below.
  changeView();
  await controller.applyBookmark(bookmark);
  expect([controller.hierarchy[1].hidden, controller.columnsModel?.visibleColumnObjects.length]).toEqual([false, 3]);
  changeView();
  expect(JSON.stringify(bookmark)).toBe(stored);
});

test('a bookmark is not lost to a level change that begins while the engine takes its state', async () => {
  const controller = await show(shop());
  // The spy records the object on which each reset is called, which gives the test the
  // controller's own widget after a first application.
  const reset = vi.spyOn(StravelWidget.prototype, 'reset');
  const bookmark = await controller.createBookmark('Regions');
  await controller.applyBookmark(bookmark);
  const [widget] = reset.mock.contexts.filter((context) => context instanceof StravelWidget);

  // The real setState is taken before the spy goes in, since a call through OrlaniData afterwards
  // would run the mock again. Once the engine has answered, the widget is moved to level 1, like a
  // level change begun in the meantime; the bookmark's level 0 must still win.
  const { setState } = OrlaniData;
  vi.spyOn(OrlaniData, 'setState').mockImplementation((...request) =>
    setState.apply(OrlaniData, request).done(() => Object.assign(widget, { currentLevel: 1 })),
  );
  await controller.applyBookmark(bookmark);
  expect(widget.currentLevel).toBe(0);
});

test('a sort that the engine refuses takes its spinner away, and the next change goes through', async () => {
  const controller = await show(GRID_BY_DATE);
  // Only the first sort is refused; the second reaches the engine.
  const sort = vi.spyOn(OrlaniData, 'sort').mockReturnValueOnce(rejected('refused'));
  const sortDescending = () => {
    controller.showSort();
    const request = { levelId: 'day', order: 'DESCENDING', field: { id: 'visitors' } };
    controller.widgetPopover?.navController?.topViewController?.trigger(WidgetSortViewController.SORT_EVENT, request);
  };
  sortDescending();
  await expect.poll(() => sort).toHaveBeenCalledOnce();
  await expect.poll(() => controller.el.querySelector('.spin-view')).toBeNull();
  sortDescending();
  // The descending sort by visitors brings Mar 31 to the top, where Mar 10 stood before.
  await expect.poll(() => controller.getBookmarkName()).toBe('Mar 31, 2025 : Visitors');
});

test.each(['no state', 'a state that the engine refuses'])('a bookmark with %s changes nothing', async (flaw) => {
  const controller = await show(shop());
  // One bookmark has no state to hand over, and the engine rejects that of the other. Both also
  // carry a hidden level and enabled filters, which would show if they were applied before the
  // state was accepted.
  vi.spyOn(OrlaniData, 'setState').mockReturnValue(rejected('refused'));
  const dataState = flaw === 'no state' ? undefined : { levels: {} };
  const levelsConfiguration = [{ id: 'region', name: 'Region', hidden: true }];
  await controller.applyBookmark(
    new StravelWidgetBookmark(1, { dataState, levelsConfiguration, filterLevelsEnabled: true }),
  );
  // The level's hidden flag has to stay undefined, not false, which shows that the level was not
  // written to at all.
  expect([controller.hierarchy[0].hidden, controller.widgetPreferences.filters.enabled]).toEqual([undefined, false]);
  await expect.poll(() => controller.el.querySelector('.spin-view')).toBeNull();
});
