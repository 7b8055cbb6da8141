/*
 * Checks the ROVEN dashboard, whose blocks are drawn as a scene and not built from elements, on a
 * wide screen, a tablet and a phone. Texts, boxes and colours are read through sceneOf(), and the
 * expected figures are added up from the sample's rows. A gesture takes effect over several
 * frames, so its results are polled, or read once the scene is at rest. Two tests look behind the
 * picture, at the draws made when idle and at the messages sent to the engine.
 */
import type { Page } from '@playwright/test';
import { groupBy, uniqBy } from 'es-toolkit';
import type { App } from 'support/app';
import { dollars, sumWhere } from 'support/figures';
import { DEVICES, expect, test } from 'support/journey';
import { watchEngine } from 'support/page-engine';
import { handOn } from 'support/page-gestures';
import { countDraws, sceneAtRest, sceneOf } from 'support/page-scene';
import { rows } from '../../samples/roven-sales-overview/data';

type Row = ReturnType<typeof rows>[number];

/** The rows that the sample's CSV is written from. The figures below are added up without the engine. */
const ROWS = rows();
const BAR_HEIGHT = 44;
/**
 * The colour of a favourable figure in each skin; the phone test checks the light one and the
 * tablet test the dark one.
 */
const GOOD = { light: '#2e8000', dark: '#75e300' };

/**
 * A fraction of 0.1234 becomes 12.3%, always with one decimal.
 */
const percent = (fraction: number) => `${(100 * fraction).toFixed(1)}%`;
const total = (measure: keyof Row, where: Partial<Row>) => sumWhere(ROWS, measure, where);

const blocksOn = (page: Page) => sceneOf(page).named('block');
/**
 * Gives the function that reads the titles, not the titles, so that expect.poll() can call it
 * again and again.
 */
const titlesOn = (page: Page) => blocksOn(page).named('title').texts;

function blockOn(page: Page, title: string) {
  return blocksOn(page).titled(title);
}

/**
 * Picks the region and then the market within it, and returns once the subtitle names both and the
 * filter view is gone. The blocks may still be waiting for their new figures then, so callers have
 * to poll those.
 */
async function chooseMarket({ page, document }: App, region: string, market: string): Promise<void> {
  await document.getByRole('button', { name: 'Filters' }).click();
  await page.locator('.filters-view-controller').getByText(region, { exact: true }).click();
  await page.locator('.filters-view-controller').getByText(market, { exact: true }).click();
  await expect(document.locator('.subtitle')).toHaveText(`${region} : ${market}`);
  await expect(page.locator('.filters-view-controller')).toHaveCount(0);
}

/** With the mouse over the dashboard. */
async function turnPages(page: Page, key: 'PageDown' | 'PageUp', count = 1): Promise<void> {
  for (let turn = 0; turn < count; turn++) {
    // The page has to be still before each key, and again after the last, so that callers can read
    // boxes at once. The mouse goes one pixel lower per turn, which makes each move a real one.
    await sceneAtRest(page);
    await page.mouse.move(630, 400 + turn);
    await page.keyboard.press(key);
  }
  await sceneAtRest(page);
}

test.describe('on a wide screen, with a mouse', () => {
  test.use({ viewport: { width: 1200, height: 844 } });

  test.beforeEach(async ({ app }) => {
    await app.start();
    await app.openSample('ROVEN');
  });

  test('pages of three by two show the figures of the chosen market', async ({ app, page }) => {
    // Three columns and two rows of 400 fill the 1200 by 800 under the bar, with a margin of 5
    // around each block. Monthly Sales spans two columns, so it is 2 * 400 - 10 = 790 wide.
    expect(await blockOn(page, 'Monthly Sales').box()).toEqual({ x: 5, y: BAR_HEIGHT + 5, width: 790, height: 390 });
    expect(await blockOn(page, 'Net Sales').box()).toEqual({ x: 805, y: BAR_HEIGHT + 405, width: 390, height: 390 });

    const expectFigures = async (market: string) => {
      const december = { market, month: '2025-12-01' };
      const [sales, plan] = [total('sales', { market }), total('plan', { market })];
      // Monthly Sales and Sales by Channel open on December, while the other blocks add up all
      // months. Number() drops the zeros that toFixed() leaves at the end, so 98.50 is expected as
      // 98.5%.
      const shown = {
        'Monthly Sales': { value: dollars(total('sales', december)), category: 'Dec' },
        'Sales to Plan': { main: `${Number(((100 * sales) / plan).toFixed(2))}%`, target: dollars(plan) },
        'Sales by Division': { value: dollars(total('sales', { market, division: 'Apparel' })), axis: dollars(sales) },
        'Sales by Channel': { value: dollars(total('inStore', december)), axis: dollars(total('sales', december)) },
        'Net Sales': { value: dollars(sales) },
      };
      for (const [title, labels] of Object.entries(shown)) {
        for (const [name, text] of Object.entries(labels))
          await expect.poll(blockOn(page, title).named(name).text).toBe(text);
      }
    };
    await expect(app.document.locator('.subtitle')).toHaveText('Northwest : Washington');
    await expectFigures('Washington');
    // A second market shows that the figures follow the filter and are not just those of the first
    // screen.
    await chooseMarket(app, 'Mountain', 'Colorado');
    await expectFigures('Colorado');

    await turnPages(page, 'PageDown', 3);
    const colorado = (measure: keyof Row) => total(measure, { market: 'Colorado' });
    const keyFigures = await blockOn(page, 'Key Figures').named('value').texts();
    // The first three values of the table are left out. The percentages are ratios of totals, not
    // averages over the rows.
    expect(keyFigures.slice(3, 8)).toEqual([
      percent(colorado('change') / colorado('lastYear')),
      dollars(colorado('markdowns')),
      dollars(colorado('returns')),
      dollars(colorado('profit')),
      percent(colorado('profit') / colorado('sales')),
    ]);
  });

  test('at rest it draws nothing, and only tables and the selected block are not bitmaps', async ({ page }) => {
    const hand = await handOn(page);
    await turnPages(page, 'PageDown');
    await hand.tap(await blockOn(page, 'Gross Profit and Margin').spot());
    const live = async () => (await blocksOn(page).all()).map(({ isBitmap }) => !isBitmap);
    // The two blocks that are not bitmaps are the first, which was just tapped, and the last,
    // which is the table.
    await expect.poll(live).toEqual([true, false, false, true]);
    // The tap sets off drawing of its own, which has to end before the count starts.
    await sceneAtRest(page);
    expect(await countDraws(page, 30)).toBe(0);
  });

  test('the blocks ask the engine together, in one message per frame at most', async ({ app, page }) => {
    // Watching has to begin before the filter changes, since that is what makes the blocks ask.
    const messages = await watchEngine(page);
    await chooseMarket(app, 'Mountain', 'Colorado');
    await turnPages(page, 'PageDown', 3);
    const sent = await messages();
    // If dropping repeated frames leaves the list as it was, no two messages share a frame. The
    // next check wants at least one message with several actions, so sending the questions singly,
    // one per frame, would not pass.
    expect(uniqBy(sent, ({ frame }) => frame)).toEqual(sent);
    expect(Math.max(...sent.map(({ actions }) => actions.length))).toBeGreaterThan(1);
  });

  test('data bars sort, turn into values and widen their keys, and stay so', async ({ app, page }) => {
    const hand = await handOn(page);
    const bars = blockOn(page, 'Change on Last Year');
    // Finds the product line with the lowest change, where a loss comes before any gain. Once the
    // bars are sorted, their first row has to be this one.
    const leastChanged = (market: string) => {
      const lines = Object.keys(groupBy(ROWS, ({ line }) => line));
      const changes = lines.map((line) => ({ line, change: total('change', { market, line }) }));
      return changes.toSorted((a, b) => a.change - b.change)[0];
    };
    await turnPages(page, 'PageDown');
    await hand.tap(await bars.spot());
    // At first the bars stand alone; the texts appear only when the bars are turned into values
    // below.
    expect(await bars.named('value').texts()).toEqual([]);

    await hand.tap(await bars.named('valueHeader').spot());
    await expect.poll(bars.named('key').nth(0).text).toBe(leastChanged('Washington').line);
    // At 0.7 of the width the tap falls on the bars and turns them into values; at 0.1, further
    // down, it falls on the keys and widens their column.
    await hand.tap(await bars.spot(0.7));
    await expect.poll(bars.named('value').nth(0).text).toBe(dollars(leastChanged('Washington').change));
    // A precision of -1 allows a difference of less than 5, so a width between 88 and 98 passes.
    expect((await bars.named('keyColumn').box()).width).toBeCloseTo(93, -1);
    await hand.tap(await bars.spot(0.1));
    expect((await bars.named('keyColumn').box()).width).toBe(185);

    // Leaves the page, changes the market and comes back. The order, the values and the wide keys
    // have to be as they were chosen, although the rows now hold other data.
    await turnPages(page, 'PageUp');
    await chooseMarket(app, 'Mountain', 'Colorado');
    await turnPages(page, 'PageDown');
    await expect.poll(bars.named('value').nth(0).text).toBe(dollars(leastChanged('Colorado').change));
    expect((await bars.named('keyColumn').box()).width).toBe(185);

    // A drag within the table scrolls its rows. The block itself must stay where it is, or else
    // the page has scrolled instead.
    await hand.drag(await bars.spot(0.7, 0.8), { y: -120 });
    await expect.poll(bars.named('key').texts).not.toContain(leastChanged('Colorado').line);
    expect((await bars.box()).y).toBe(BAR_HEIGHT + 405);
  });

  test('taps on the read-out of a bubble chart go through its three axes', async ({ page }) => {
    const hand = await handOn(page);
    const bubbles = blockOn(page, 'Growth and Margin by Department');
    await turnPages(page, 'PageDown', 2);
    await hand.tap(await bubbles.named('value').spot());
    // Each round checks the axis that the tap before it has brought up, then taps for the next.
    // After the third, the first axis has to be back.
    for (const axis of ['Gross Margin', 'Net Sales', 'Growth']) {
      await expect.poll(bubbles.named('axis').text).toBe(axis);
      if (axis === 'Net Sales') {
        // The department is read from the block, as the test does not choose it; the amount must
        // then match that department.
        const department = await bubbles.named('category').text();
        expect(await bubbles.named('value').text()).toBe(dollars(total('sales', { market: 'Washington', department })));
      }
      await hand.tap(await bubbles.named('value').spot());
    }
    await expect.poll(bubbles.named('axis').text).toBe('Gross Margin');
  });
});

test.describe('on an upright tablet', () => {
  test.use(DEVICES.tablet);

  test('a selected block takes drags and taps, and keeps what they chose; any other scrolls', async ({ app, page }) => {
    await app.start({ skin: 'dark' });
    await app.openSample('ROVEN');
    const hand = await handOn(page);
    const [trend, toPlan] = [blockOn(page, 'Monthly Sales'), blockOn(page, 'Sales to Plan')];
    expect(await toPlan.box()).toMatchObject({ x: 389, y: BAR_HEIGHT + 10, width: 369 });

    await hand.tap(await trend.spot());
    // The drag to the left ends on the first month. The very last check of this test relies on
    // that and on the series chosen next.
    await hand.drag(await trend.spot(0.6, 0.6), { x: -170 });
    await expect.poll(trend.named('category').text).toBe('Jan');
    await hand.tap(await trend.named('series').spot());
    await expect.poll(trend.named('series').text).toBe('Last Year');

    // The first tap selects the block, and the second changes its figure from a percentage to the
    // amount over plan.
    await hand.tap(await toPlan.spot());
    await hand.tap(await toPlan.spot());
    // The plus sign is written in, so this fits only markets whose sales exceed their plan.
    const overPlan = (market: string) => `+${dollars(total('sales', { market }) - total('plan', { market }))}`;
    await expect.poll(toPlan.named('main').text).toBe(overPlan('Washington'));
    expect(await toPlan.named('main').color()).toBe(GOOD.dark);

    // Net Sales is not selected, so the drag scrolls the page, until Monthly Sales is out of
    // sight.
    await hand.drag(await blockOn(page, 'Net Sales').spot(), { y: -500 });
    await expect.poll(titlesOn(page)).not.toContain('Monthly Sales');
    await chooseMarket(app, 'Northwest', 'Oregon');
    // Scrolls back to the top, where both blocks have to show for Oregon what was chosen under
    // Washington: the amount over plan, and Last Year in January.
    await hand.drag({ x: 200, y: 200 }, { y: 600 });
    await expect.poll(toPlan.named('main').text).toBe(overPlan('Oregon'));
    await expect
      .poll(trend.named('value').text)
      .toBe(dollars(total('lastYear', { market: 'Oregon', month: '2025-01-01' })));
  });
});

test.describe('on a phone', () => {
  test.use(DEVICES.phone);

  test.beforeEach(async ({ app }) => {
    await app.start();
    await app.openSample('ROVEN');
  });

  test('a tapped block grows into the middle, and on its side the phone pages without a bar', async ({ app, page }) => {
    const hand = await handOn(page);
    const toPlan = blockOn(page, 'Sales to Plan');
    expect(await toPlan.box()).toMatchObject({ width: 375, height: 302 });
    expect(await toPlan.named('main').color()).toBe(GOOD.light);
    await hand.tap(await toPlan.spot());
    const { y, height } = await toPlan.box();
    expect(height).toBe(436);
    // The middle of the room between the bar and the lower edge is (44 + 667) / 2 = 355.5, and the
    // block's own middle may be off by less than 5.
    expect(y + height / 2).toBeCloseTo((BAR_HEIGHT + 667) / 2, -1);

    await page.setViewportSize({ width: 667, height: 375 });
    await expect(app.document.locator('.navigation-bar')).toBeHidden();
    await expect.poll(() => toPlan.box()).toEqual({ x: 0, y: 0, width: 667, height: 375 });
    // One fling goes on by a single page, from Sales to Plan to Sales by Division.
    await hand.fling({ x: 500, y: 200 }, { x: -250 });
    await expect.poll(titlesOn(page)).toEqual(['Sales by Division']);
    await sceneAtRest(page);

    await page.setViewportSize({ width: 375, height: 667 });
    await expect(app.document.locator('.navigation-bar')).toBeVisible();
    // The block reached on its side is the grown one when the phone is upright again, with the 436
    // that Sales to Plan had before.
    await expect.poll(async () => (await blockOn(page, 'Sales by Division').box()).height).toBe(436);
  });

  test('Back leaves the screens behind More one by one, and the library opens over the document', async ({
    app,
    page,
  }) => {
    await app.chooseMenuItem('info');
    await expect(page.getByText('Nora Castellan')).toBeVisible();
    // Each Back may close one layer only: the information goes first, and the menu it was opened
    // from has to be still there.
    await app.raise('backbutton');
    await expect(page.getByText('Nora Castellan')).toHaveCount(0);
    await expect(page.locator('.overflow-view-controller')).toBeVisible();
    await app.raise('backbutton');
    await expect(page.locator('.overflow-view-controller')).toHaveCount(0);

    await app.showTab('Gallery');
    // With the library lying over the document, Back closes the library and does not leave the
    // document.
    await app.raise('backbutton');
    await expect(app.manager).toBeHidden();
    await app.openSample('ROVEN');
    // Choosing the sample from the library again has to bring up the document with its first two
    // blocks in view.
    await expect.poll(titlesOn(page)).toEqual(['Monthly Sales', 'Sales to Plan']);
  });
});
