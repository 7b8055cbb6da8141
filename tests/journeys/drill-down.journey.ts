/*
 * Journeys through the store sales sample, whose rows lead from regions to stores to months and on
 * to a dashboard. Expected figures are computed here from the sample's own weekly rows and
 * compared with the text that the canvas scene reports, so the app's sums are checked against an
 * independent calculation. Each test works the document through the object that drillDown returns;
 * its gestures take coordinates, so most of its steps wait for screen and scene to come to rest.
 * Sort, column and scroll carry over from step to step, which makes the order within a test
 * significant.
 */
import type { Page } from '@playwright/test';
import { groupBy, orderBy, sumBy, uniq } from 'es-toolkit';
import type { App } from 'support/app';
import { dollars, dollarsAndCents } from 'support/figures';
import { DEVICES, DEVICES_IN_SKINS, expect, test } from 'support/journey';
import { watchActions } from 'support/page-engine';
import { handOn } from 'support/page-gestures';
import { sceneAtRest, sceneOf } from 'support/page-scene';
import { rows } from '../../samples/dorvan-sales-by-store/data';

type Week = ReturnType<typeof rows>[number];

const WEEKS = rows();
/**
 * Regions in the order in which the data first mentions them, which the sort test expects at the
 * top level as long as no sort applies there.
 */
const REGIONS = uniq(WEEKS.map(({ region }) => region));
const SEATTLE = WEEKS.filter(({ store }) => store === 'Seattle');
const NORTHWEST = WEEKS.filter(({ region }) => region === 'Northwest');

const total = (weeks: Week[], measure: 'sales' | 'profit' | 'plan' | 'orders') => sumBy(weeks, (week) => week[measure]);
const inMonth = (weeks: Week[], month: string) => weeks.filter((week) => week.month.startsWith(month));
/**
 * Counts pairs of store and month, not weeks: two stores with the same three months give 6,
 * however many weeks each month has.
 */
const monthCount = (weeks: Week[]) => uniq(weeks.map(({ store, month }) => store + month)).length;
/**
 * Sums the profit of each group, puts the highest first and names each group by its first week,
 * since all weeks of a group share that name.
 */
const byProfit = (weeks: Week[], level: 'region' | 'store') =>
  orderBy(Object.values(groupBy(weeks, (week) => week[level])), [(group) => total(group, 'profit')], ['desc']).map(
    ([week]) => week[level],
  );

/** The open document, as a person works it. */
async function drillDown(app: App) {
  const { page } = app;
  const hand = await handOn(page);
  const scene = sceneOf(page);
  // More than one level can match a selector, so the last visible match is taken. The locator is
  // evaluated at each use and follows the document from level to level.
  const shown = (selector: string) => page.locator(selector).filter({ visible: true }).last();
  // The page settles first and the canvas after it. A tap aimed at a row that still moves could
  // hit another one.
  const rest = async () => {
    await app.settled();
    await sceneAtRest(page);
  };
  return {
    shown,
    row: (title: string) => scene.named('row').withText(title),
    titles: scene.named('row').named('title').texts,
    values: scene.named('value').texts,
    block: (title: string) => scene.named('block').withText(title),
    groupTitle: shown('[data-part-id="swipe-group-title"]'),
    // Each title is looked up only after the level before it has come to rest, so the titles must
    // form a path from the current level down.
    async open(...titles: string[]) {
      for (const title of titles) {
        await hand.tap(await scene.named('row').withText(title).spot(0.3, 0.3));
        await rest();
      }
    },
    // Returns without waiting for the column to arrive, so callers poll for what they expect next.
    async swipe(direction: 'left' | 'right') {
      await hand.fling({ x: 190, y: 300 }, { x: direction === 'left' ? -150 : 150 });
    },
    async scroll(distance: number) {
      // A positive distance moves the finger up and so brings later rows into view.
      await hand.drag({ x: 150, y: 600 }, { y: -distance });
      await rest();
    },
    async back() {
      await app.goBack();
      await sceneAtRest(page);
    },
    async showColumn(title: string) {
      await app.chooseMenuItem('columns');
      await app.press(title);
    },
    async bookmark(name: string) {
      await app.addBookmark(name);
      await rest();
    },
  };
}

/** The batches of rows that the app asks the engine for from now on. */
async function watchBatches(page: Page): Promise<() => Promise<{ length: number; dataObjects: string[] }[]>> {
  const actions = await watchActions(page);
  return async () =>
    (await actions()).flatMap(({ args }) => {
      // Object() turns a missing argument into an empty object, so that actions without one can be
      // destructured and then dropped. What is left are the requests that name both a range and
      // data objects.
      const { range, dataObjects } = Object(args[1]);
      return range && dataObjects ? { length: range.length, dataObjects } : [];
    });
}

for (const [device, skin] of DEVICES_IN_SKINS) {
  test.describe(`on a ${device}`, () => {
    test.use(DEVICES[device]);
    test.beforeEach(async ({ app }) => {
      await app.start({ skin });
      await app.openSample('DORVAN');
    });

    test('three levels lead to a month, and the column comes along, down and back', async ({ app, page }) => {
      const list = await drillDown(app);
      const count = (weeks: Week[]) =>
        `${monthCount(weeks).toLocaleString('en-US')}${device === 'phone' ? '' : ' items'}`;
      await expect.poll(list.row('All').named('detail').text).toBe(count(WEEKS));
      await expect.poll(list.row('Northwest').named('detail').text).toBe(count(NORTHWEST));

      // Starting on the first column, a swipe to the right wraps round to the last one. Two swipes
      // to the left then lead back over the first to the second, whose indicator is checked below.
      await list.swipe('right');
      await expect(list.groupTitle).toHaveText('Customers : Average Basket');
      // The average is total sales divided by total orders, not the mean of the weekly averages:
      // 100 from 2 orders and 300 from 2 orders give 400 / 4 = 100.
      const baskets = [WEEKS, NORTHWEST].map((weeks) =>
        dollarsAndCents(total(weeks, 'sales') / total(weeks, 'orders')),
      );
      await expect.poll(async () => (await list.values()).slice(0, 2)).toEqual(baskets);
      await list.swipe('left');
      await list.swipe('left');
      await expect(list.groupTitle).toHaveText('Sales to Plan');
      await expect(list.shown('.page-indicators').locator('li').nth(1)).toHaveClass(/state-selected/);
      await expect.poll(list.values).toEqual(expect.arrayContaining([dollars(total(WEEKS, 'plan'))]));

      await list.open('Northwest', 'Seattle');
      await expect(list.groupTitle).toHaveText('Sales to Plan');
      await list.swipe('left');
      await expect
        .poll(async () => (await list.values())[0])
        .toBe(dollars(total(inMonth(SEATTLE, '2024-01'), 'profit')));

      await list.open('January 2024');
      const salesOf = (month: string) => dollars(total(inMonth(SEATTLE, month), 'sales'));
      await expect.poll(list.block('Sales to Plan').texts).toContain(salesOf('2024-01'));
      // January 2024 is the first month of the store, so there is no page before it.
      await expect(list.shown('.part-page-up-arrow')).toHaveClass(/state-disabled/);
      await app.press('Next');
      await expect.poll(list.block('Sales to Plan').texts).toContain(salesOf('2024-02'));
      await expect(list.shown(device === 'phone' ? '.subtitle' : '.breadcrumb-header')).toHaveText(
        device === 'phone' ? 'Northwest :: Seattle' : 'Sales by Store :: Northwest :: Seattle : February 2024',
      );

      // Three steps back: from the dashboard to Seattle's months, then to the stores of Northwest,
      // then to the regions. The column chosen further down has to come along all the way.
      await app.press('Back');
      await list.back();
      await list.back();
      await expect(list.groupTitle).toHaveText('Gross Profit');
      await expect.poll(list.values).toContain(dollars(total(NORTHWEST, 'profit')));
      await list.open('Northwest');
      await expect.poll(list.values).toContain(dollars(total(SEATTLE, 'profit')));
      // However many levels have been visited, one canvas may remain on the page.
      await expect(page.locator('canvas')).toHaveCount(1);
    });

    test('"Summary" is a dashboard without siblings, and "All" fills in ten rows at a time', async ({ app, page }) => {
      const list = await drillDown(app);
      await list.open('Northwest', 'Summary');
      await expect.poll(list.block('Sales to Plan').texts).toContain(dollars(total(NORTHWEST, 'sales')));
      // Both paging arrows are disabled, as a summary has no neighbour to page to.
      await expect(list.shown('.rightContent').locator('.state-disabled')).toHaveCount(2);
      await list.back();

      // Watching starts after the earlier levels have loaded, so that only the batches for "All"
      // are counted.
      const batches = await watchBatches(page);
      await list.open('All');
      await expect.poll(async () => (await list.titles())[0]).toBe('January 2024');
      // Each attempt of the poll scrolls a little further before it reads the titles, hence the
      // long timeout. From January 2024 to December 2025 is a run of 24 months, which three
      // batches of ten cover; the bound of six below leaves some room and still rules out a
      // request for each row.
      await expect.poll(() => list.scroll(400).then(list.titles), { timeout: 60_000 }).toContain('December 2025');
      expect((await batches()).length).toBeGreaterThan(0);
      expect((await batches()).length).toBeLessThan(6);
      for (const batch of await batches()) expect(batch).toEqual({ length: 10, dataObjects: ['weeklySales'] });
    });

    test('a search result opens its dashboard, and Back walks up through its ancestors', async ({ app, page }) => {
      const list = await drillDown(app);
      await list.open('Pacific');
      await app.chooseMenuItem('search');
      // Typed in capitals to show that the search ignores case.
      await page.locator('.search-view-controller input').fill('MARCH 2025');
      await page.getByText(/^Northwest : Seattle/).click();
      await app.settled();
      await expect
        .poll(list.block('Sales to Plan').texts)
        .toContain(dollars(total(inMonth(SEATTLE, '2025-03'), 'sales')));
      await app.press('Previous');
      await expect
        .poll(list.block('Sales to Plan').texts)
        .toContain(dollars(total(inMonth(SEATTLE, '2025-02'), 'sales')));

      // The search began in Pacific, yet Back has to follow the ancestors of the result: the
      // months of Seattle, the stores of Northwest, then the regions.
      for (const title of ['January 2024', 'Seattle', 'Northwest']) {
        await list.back();
        await expect.poll(list.titles).toContain(title);
      }
      await list.open('Northwest');
      await expect.poll(list.titles).toContain('Seattle');
    });

    test('a sort orders one level or all, and the legend chooses every row’s series', async ({ app }) => {
      const list = await drillDown(app);
      // Skips the two rows that stand ahead of the nodes and takes the next four, which a sort can
      // move.
      const firstNodes = async () => (await list.titles()).slice(2, 6);
      // Three significant digits, with trailing zeros dropped by Number: 12345 becomes $12.3K and
      // 12000 becomes $12K.
      const thousands = (amount: number) => `$${Number((amount / 1000).toPrecision(3))}K`;
      await list.open('Northwest');
      await expect.poll(list.values).toContain(thousands(SEATTLE[0].sales));
      await app.press('Legend', 'Year Before');
      await list.back();
      await expect.poll(list.values).toContain(thousands(SEATTLE[0].lastYear));

      await list.showColumn('Gross Profit');
      await app.chooseMenuItem('sort');
      await app.press('Descending', 'Gross Profit', 'Apply');
      await expect.poll(firstNodes).toEqual(byProfit(NORTHWEST, 'store').slice(0, 4));
      await list.back();
      // The sort was applied inside Northwest only, so the regions keep the order of the data.
      await expect.poll(firstNodes).toEqual(REGIONS.slice(0, 4));

      await list.open('Northwest');
      await app.chooseMenuItem('sort');
      // With global sorting the same choice, again made among the stores, has to reorder the
      // regions above as well.
      await app.press('Global Sorting', 'Descending', 'Gross Profit', 'Apply');
      await list.back();
      await expect.poll(firstNodes).toEqual(byProfit(WEEKS, 'region').slice(0, 4));
    });

    test('after reopening, bookmarks bring back level, column, sort and scroll', async ({ app }) => {
      // Triples the time limit, as this test opens the document twice and restores several views.
      test.slow();
      const list = await drillDown(app);
      const picture = async () => ({ titles: await list.titles(), values: await list.values() });
      await list.open('Northwest', 'All');
      await list.showColumn('Gross Profit');
      await app.chooseMenuItem('sort');
      await app.press('Descending', 'Gross Profit', 'Apply');
      await list.scroll(400);
      await list.bookmark('Best months');
      // A bookmark goes to the top of a row, so that is where the list is compared.
      await app.openBookmark('Best months');
      await sceneAtRest(app.page);
      // The expected order, worked out from the data: the profit of each store and month in
      // Northwest, highest first, in the form the list displays.
      const ranking = Object.values(groupBy(NORTHWEST, ({ store, month }) => store + month))
        .map((weeks) => total(weeks, 'profit'))
        .sort((a, b) => b - a)
        .map((profit) => dollars(profit));
      // An index above 2 means that at least the three best rows have been scrolled away. A value
      // missing from the ranking gives -1 and fails as well.
      await expect.poll(async () => ranking.indexOf((await list.values())[0])).toBeGreaterThan(2);
      const before = await picture();

      await list.open(before.titles[0]);
      const figures = list.block('Sales to Plan').texts;
      // The dashboard is compared later, so it is read only once a dollar figure has been drawn.
      await expect.poll(figures).toContainEqual(expect.stringMatching(/^\$/));
      const dashboard = await figures();
      await list.bookmark('One month');

      // Another document in between makes the sample open anew, so the bookmarks cannot lean on a
      // view that is still standing.
      await app.openSample('ROVEN');
      await app.openSample('DORVAN');
      await app.openBookmark('One month');
      await expect.poll(figures).toEqual(dashboard);
      await app.openBookmark('Best months');
      await expect.poll(picture).toEqual(before);
      await expect(list.groupTitle).toHaveText('Gross Profit');
    });
  });
}

test('in a narrow window the breadcrumb collapses to a button, and a phone’s size stacks the rows', async ({
  app,
  page,
}) => {
  await app.start();
  await app.openSample('DORVAN');
  const list = await drillDown(app);
  await list.open('Northwest', 'Seattle', 'February 2024');
  const header = page.locator('.dorvan-breadcrumb');
  await expect(header).toContainText('Northwest :: Seattle');

  await page.setViewportSize({ width: 480, height: 800 });
  await expect(header).toHaveText('February 2024');
  await app.press('Details');
  await expect(page.locator('.dorvan-breadcrumb-popover')).toContainText('Northwest :: Seattle');

  // A click away from the popover, meant to dismiss it before the window changes size again.
  await page.mouse.click(240, 700);
  await page.setViewportSize({ width: 375, height: 667 });
  await expect(list.shown('.subtitle')).toContainText('Northwest :: Seattle');
  await list.back();
  await expect(list.shown('.subtitle')).toHaveText('Seattle');
  // At a phone's width the row takes up the full 375 pixels.
  expect(await list.row('February 2024').box()).toMatchObject({ width: 375, height: 88 });
});
