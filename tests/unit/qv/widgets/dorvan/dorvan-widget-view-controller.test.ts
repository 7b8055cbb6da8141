/*
 * Walks through the lists and dashboards of a DorvanWidgetViewController in a real page. The rows
 * are drawn on a shared canvas and are not elements, so the tests read their text from the
 * renderer's stage and tap them by height. showList puts the controller on an outer navigation
 * controller; the screens under test are stacked in the inner one, its first child. Titles of that
 * stack tell where the user is. Many tests then step back, follow a bookmark or load a node that
 * does not exist, and check that the stack and the back handlers still agree.
 */
import { writeCsv } from 'engine/format/csv';
import { range } from 'es-toolkit';
import { type DisplayObject, Text } from 'pixi.js-legacy';
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { OrlaniData } from 'qv/data/orlani-data';
import { NavigationController } from 'qv/ui/navigation-controller';
import { RendererProvider } from 'qv/utils/renderer-provider';
import { DorvanColumnViewController } from 'qv/widgets/dorvan/dorvan-column-view-controller';
import { DorvanListViewController } from 'qv/widgets/dorvan/dorvan-list-view-controller';
import { DorvanRovenViewController } from 'qv/widgets/dorvan/dorvan-roven-view-controller';
import { DorvanWidgetViewController } from 'qv/widgets/dorvan/dorvan-widget-view-controller';
import { type Fixture, LIST_WITH_CHILDLESS_NODE, SHOP_CSV, shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

/**
 * Twenty-five stores in one region, so that a store in the middle of a long list has a sibling on
 * either side.
 */
const STORES = range(25).map((store) => ({
  region: 'North',
  store: `Store ${store}`,
  month: '2025-01-01',
  product: 'Tea',
  sales: store,
  plan: 10,
  manager: 'Ada',
}));

/**
 * Collects the text that can be seen under an object: a hidden or fully transparent object hides
 * its whole branch, and a Text gives its own text without a look at its children.
 */
function textsIn(object: DisplayObject): string[] {
  if (!object.visible || object.alpha === 0) return [];
  return object instanceof Text ? [object.text] : ((object.children ?? []) as DisplayObject[]).flatMap(textsIn);
}

const drawnTexts = () => textsIn(RendererProvider.sharedInstance().getRenderer().stage);

async function showList(fixture: Fixture) {
  const { reportID, document } = await openDocument(fixture);
  const backButton = BackButtonController2.sharedInstence();
  const controller = new DorvanWidgetViewController({ reportID, document, title: document.title });
  const outer = new NavigationController();
  useStage({ width: 700 }).append(outer.$el);
  outer.pushViewController(controller, null, true, false);
  onTestFinished(() => outer.destroy());

  const [inner] = controller.childViewControllers;
  // Read anew at each call, because the stack changes as screens open and close.
  const screens = () => inner.childViewControllers;
  const top = () => screens().at(-1);
  /** Taps the top list, once it has arrived and shows the text. */
  const tapRow = async (text: string, y: number) => {
    // Until the top screen is a list that has finished arriving, tapRow sees no text at all, so a
    // text that is still drawn by the previous screen cannot set off the tap too early.
    const hasArrived = () => top() instanceof DorvanListViewController && top()?._isVisible;
    await expect.poll(() => (hasArrived() ? drawnTexts() : [])).toContain(text);
    const $rows = $(top()?.el ?? [])
      .children()
      .last();
    // The y counts from the top of the rows' element, so it stays right wherever the list stands
    // on the page. It alone decides which row is hit; the text only says when to tap.
    $rows.trigger($.Event('tap', { clientY: $rows[0].getBoundingClientRect().top + y }));
  };
  return { controller, backButton, tapRow, top, titles: () => screens().map(({ title }) => title), $el: outer.$el };
}

beforeAll(() => loadStrings('en'));

test('a node without children opens its dashboard at once, and a double tap opens it once', async () => {
  const { controller, tapRow, top, titles } = await showList(LIST_WITH_CHILDLESS_NODE);
  // Kept before the tap, since the dashboard takes its place as the top screen.
  const list = top();
  // The first row starts at 44 and rows are 66 high, so 186 lies 10 into the third one.
  await tapRow('Online', 44 + 2 * 66 + 10);
  // Plays the second tap, on another row of the list that has just been left. It must be ignored,
  // and the titles are compared at once, without waiting.
  list?.trigger(DorvanListViewController.CELL_TAPPED, [0], { title: 'North', count: 2, depth: 1 }, false, false);
  expect(titles()).toEqual(['Shop', 'Online']);
  expect(top()).toBeInstanceOf(DorvanRovenViewController);
  expect(controller.getNavItem('Sort')?.enabled).toBe(false);
});

test('a date level is titled by its format, in the bar and in the breadcrumb', async () => {
  const { tapRow, titles, $el } = await showList(shop({ viewType: 'DORVAN', hierarchy: ['month', 'store'] }));
  await tapRow('Jan 2025', 10);
  await tapRow('Oslo', 10);
  await expect.poll(titles).toEqual(['Shop', 'Jan 2025', 'Oslo']);
  await expect.poll(() => $el.text()).toContain('Shop :: Jan 2025 :');
});

test('every level and the leaf draw on the one shared canvas', async () => {
  const { tapRow, top, $el } = await showList(LIST_WITH_CHILDLESS_NODE);
  const { view } = RendererProvider.sharedInstance().getRenderer();
  // The list must be exactly [true]: no canvas, a second canvas or one of another renderer would
  // each fail.
  const expectOneCanvas = () =>
    expect
      .poll(() =>
        $el
          .find('canvas')
          .toArray()
          .map((it) => it === view),
      )
      .toEqual([true]);
  await expectOneCanvas();
  await tapRow('North', 50);
  await expectOneCanvas();
  await tapRow('Oslo', 10);
  // Waits for the dashboard to arrive; until then, the list that is leaving could still satisfy
  // the check on its own.
  await expect.poll(() => top()?._isVisible && top()?.title).toBe('Oslo');
  await expectOneCanvas();
});

test('a node that the engine doesn’t know leaves a top list that works, and no back handlers', async () => {
  const { controller, backButton, tapRow, titles, $el } = await showList(LIST_WITH_CHILDLESS_NODE);
  const beneath = vi.fn();
  const done = vi.fn();
  // A marker under the handlers that the walk is about to add. If a single press reaches it
  // afterwards, North and Oslo have taken theirs away.
  backButton.push(beneath, $el[0]);
  await tapRow('North', 50);
  await tapRow('Oslo', 10);
  // The lookup fails while the user is two levels down, and the stack has to go back to the top
  // list.
  controller.loadNode({ id: 404 }, null, done);
  await expect.poll(titles).toEqual(['Shop']);
  expect(controller.getNavItem('Sort')?.enabled).toBe(true);
  backButton.pop();
  expect(beneath).toHaveBeenCalledOnce();

  // The top list must still react to taps after the failure, and the callback stays uncalled to
  // the end.
  await tapRow('South', 50 + 66);
  await expect.poll(titles).toEqual(['Shop', 'South']);
  expect(done).not.toHaveBeenCalled();
});

test('a bookmark of a node that has gone leaves the top list its rows', async () => {
  const { controller } = await showList(LIST_WITH_CHILDLESS_NODE);
  await expect.poll(drawnTexts).toContain('South');
  // The spy lets the real lookup run and gives access to its promise. Waiting for the rejection
  // matters, because the rows are there beforehand and the last check would otherwise pass too
  // early.
  const lookUp = vi.spyOn(OrlaniData, 'findNode');
  controller.applyBookmark(Object.assign(await controller.createBookmark('Lost'), { nodeReference: { id: 404 } }));
  await expect.poll(() => lookUp.mock.results.at(0)?.value.state()).toBe('rejected');
  await expect.poll(drawnTexts).toContain('South');
});

test('a bookmarked list whose top row has gone shows the others', async () => {
  const { controller, backButton, tapRow, titles } = await showList(LIST_WITH_CHILDLESS_NODE);
  await tapRow('North', 50);
  await expect.poll(drawnTexts).toContain('Oslo');
  const bookmark = await controller.createBookmark('North');
  // Goes back up, so that applying the bookmark has to open North again.
  backButton.pop();
  await expect.poll(drawnTexts).toContain('South');
  // The node of the bookmark is still good and only its row is unknown, so the list opens and
  // shows its rows regardless.
  controller.applyBookmark(Object.assign(bookmark, { rowReference: { id: 404 } }));
  await expect.poll(titles).toEqual(['Shop', 'North']);
  await expect.poll(drawnTexts).toContain('Oslo');
});

test('a sibling that arrives late does not replace the one that the user has stepped back to', async () => {
  const { controller, top, $el } = await showList(shop({ viewType: 'DORVAN' }, writeCsv(STORES)));
  await expect.poll(drawnTexts).toContain('North');
  const [ninth] = await OrlaniData.search(controller.reportID, 'store 9');
  controller.loadNode(ninth.reference);
  await expect.poll(() => top()?._isVisible && top()?.title).toBe('Store 9');

  $el.find('.part-page-down-arrow').trigger('tap');
  // The title has not changed yet, since the next sibling has still to come from the engine.
  expect(top()?.title).toBe('Store 9');
  // Steps back before that sibling arrives.
  $el.find('.part-page-up-arrow').trigger('tap');
  // The engine answers in order.
  await OrlaniData.getState(controller.reportID);
  // The sibling was asked for before the state, so by now its answer has come, and it must not
  // have been shown.
  expect(top()?.title).toBe('Store 9');
  $el.find('.part-page-down-arrow').trigger('tap');
  // Needs no waiting this time, as the sibling is already at hand.
  expect(top()?.title).toBe('Store 10');
});

test('a bookmark of a summary comes back as one, over the list that holds its node', async () => {
  const summaries = shop({ viewType: 'DORVAN', summaryDashboards: [['trend'], ['toPlan']] });
  const { controller, backButton, tapRow, titles, $el } = await showList(summaries);
  await tapRow('North', 70);
  // Waits for Oslo to be drawn, but the tap at 10 hits the summary, as the titles then show.
  await tapRow('Oslo', 10);
  await expect.poll(titles).toEqual(['Shop', 'North', 'Summary']);
  const bookmark = await controller.createBookmark('Overview');

  // The trip through JSON shows that a bookmark holds plain data only and can be stored as text.
  controller.applyBookmark(JSON.parse(JSON.stringify(bookmark)));
  // The summary belongs to North, so it opens under that title directly over the top list. One
  // step back therefore leads to Shop, not to the list of North where the bookmark was made.
  await expect.poll(titles).toEqual(['Shop', 'North']);
  await expect.poll(() => $el.find('.dorvan-breadcrumb').text()).toContain('Shop :: Summary :');
  expect($el.find('.rightContent .state-disabled')).toHaveLength(2);
  backButton.pop();
  await expect.poll(titles).toEqual(['Shop']);
});

test('a dashboard opens at its top, unless a bookmark remembers a block', async () => {
  const dashboard = ['trend', 'toPlan', 'sales', 'plan'].map((id) => ({ id, colSpan: 3, rowSpan: 2 }) as const);
  const { controller, backButton, tapRow, top } = await showList(
    shop({ viewType: 'DORVAN', hierarchy: ['store'], dashboard }),
  );
  // Gives undefined until a dashboard has arrived, so that polling topBlock waits for it.
  const shownDashboard = () => {
    const screen = top();
    return screen instanceof DorvanRovenViewController && screen._isVisible ? screen.rovenView : undefined;
  };
  const topBlock = () => shownDashboard()?.topBlockId;
  await tapRow('Oslo', 10);
  await expect.poll(topBlock).toBe('trend');
  shownDashboard()?.scrollToBlock('sales');
  expect(topBlock()).toBe('sales');
  const bookmark = await controller.createBookmark('Sales');

  backButton.pop();
  await tapRow('Bergen', 70);
  // Where Oslo was scrolled to does not carry over to Bergen.
  await expect.poll(topBlock).toBe('trend');
  controller.applyBookmark(bookmark);
  // Title and block are polled together, so a block of the dashboard that is still leaving cannot
  // count for Oslo.
  await expect.poll(() => [top()?.title, topBlock()]).toEqual(['Oslo', 'sales']);
});

test('a document without columns has rows, and no indicator', async () => {
  const { $el } = await showList(shop({ viewType: 'DORVAN', columns: [] }));
  await expect.poll(drawnTexts).toEqual(expect.arrayContaining(['North', '2 items']));
  expect($el.find('.swipe-group-indicator')).toHaveLength(0);
});

test('the columns screen offers the known columns in the document’s order', () => {
  const dataObjects = ['a', 'b', 'c'].map((id) => ({ id, title: id.toUpperCase(), type: 'CHART' as const }));
  // Lists c before a, yet the screen offers A and then C, in the order of dataObjects. The unknown
  // id 'gone' is dropped, and b is not offered because it is not among the columns.
  const columnDataObjects = [{ id: 'c' }, { id: 'gone' }, { id: 'a' }];
  const screen = new DorvanColumnViewController({ delegate: { configuration: { dataObjects, columnDataObjects } } });
  expect(screen.groups[0].items).toMatchObject([{ titles: ['A', 'C'], values: ['a', 'c'] }]);
});

test('a document without rows says so', async () => {
  // Keeps the header line alone, which leaves the columns known but gives no rows.
  const [header] = SHOP_CSV.split('\n');
  const { $el } = await showList(shop({ viewType: 'DORVAN' }, header));
  await expect.poll(() => $el.text()).toContain('no chartable data');
});

test('a comparison’s legend names the first row, and explains its figures', async () => {
  const { $el } = await showList(shop({ viewType: 'DORVAN', columns: ['toPlan'] }));
  await expect.poll(drawnTexts).toContain('North');
  $el.find('.inspector .group-inspector').trigger('tap');
  // The figures belong to North: sales of $43 less a plan of $60 is -$17. The s flag lets the gaps
  // between them run over line breaks.
  await expect.poll(() => $('body').text()).toMatch(/To Plan\s*North.*Sales\s+\$43.*Plan\s+\$60.*Var\s+-\$17/s);
});
