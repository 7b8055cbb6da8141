/*
 * Drives the KIRVO sample board in desktop, tablet and phone windows and compares what it shows
 * with figures summed from the records behind the sample. Each journey starts with openBoard,
 * which opens the sample, waits for its first figures and returns locators and reading functions.
 * The reading functions are passed uncalled to expect.poll, which calls them again until the board
 * has caught up. Expected values come from total and the formatters, so they follow the sample's
 * data, while drag distances and tile counts are fixed numbers tied to the layout.
 */
import type { Locator } from '@playwright/test';
import { sortBy, uniq } from 'es-toolkit';
import type { App } from 'support/app';
import { dollars, sumWhere } from 'support/figures';
import { DEVICES, expect, test } from 'support/journey';
import { handOn, spotIn } from 'support/page-gestures';
import { sceneOf } from 'support/page-scene';
import { rows } from '../../samples/kirvo-pharma-kpi-dashboard/data';

type Measure = 'sales' | 'quota' | 'scripts' | 'scriptsGoal';

/** The records from which the sample's CSV is written. */
const FACTS = rows();
/**
 * Sorting makes the positions meaningful: the first brand and the first territory are what the
 * board shows when it opens, and journeys refer to members by index.
 */
const BRANDS = uniq(FACTS.map(({ brand }) => brand)).sort();
const MONTHS = uniq(FACTS.map(({ month }) => month)).sort();
const TERRITORIES = uniq(FACTS.map(({ territory }) => territory)).sort();
/**
 * An index into MONTHS, which counts from 0, so 0 is January and 11 is December, the period the
 * board opens with.
 */
const DECEMBER = 11;
const GOOD = 'rgb(46, 128, 0)';
const FAIR = 'rgb(148, 100, 0)';

/**
 * Sums one measure over the records that match brand, territory and month. The defaults are the
 * board's opening state, so total('sales', FIRST) is the first figure shown, and an index of 0
 * asks for January instead.
 */
function total(measure: Measure, territory: string, month = DECEMBER, brand = BRANDS[0]): number {
  return sumWhere(FACTS, measure, { brand, territory, month: MONTHS[month] });
}

const count = (value: number) => value.toLocaleString('en-US', { maximumFractionDigits: 0 });
/**
 * The sign is put before the currency text, so the amount is formatted without its own sign. A
 * difference of zero gets a plus.
 */
const signed = (value: number) => `${value < 0 ? '-' : '+'}${dollars(Math.abs(value))}`;
/**
 * Rounds to two decimals and drops trailing zeros: 1.0342 gives 103.42 and 0.5 gives 50. The
 * percent sign is left to the caller, because list cells show the number without it.
 */
const percent = (fraction: number) => `${Math.round(fraction * 10_000) / 100}`;

/** The texts of the elements that can be seen inside a box, from top to bottom and left to right. */
function textsIn(box: Locator, selector: string): () => Promise<string[]> {
  return () =>
    box.evaluate((element, wanted) => {
      // Elements that start more than 2 pixels above or left of the box are dropped, such as rows
      // that have been scrolled past. The bottom edge is not tested, so elements below the box
      // count as well, and callers cut the list with firstCells where they need only the top.
      const { top, left, right } = element.getBoundingClientRect();
      return [...element.querySelectorAll(wanted)]
        .filter((it) => it.textContent && it.checkVisibility({ visibilityProperty: true }))
        .map((it) => ({ text: it.textContent ?? '', at: it.getBoundingClientRect() }))
        .filter(({ at }) => at.top > top - 2 && at.left > left - 2 && at.left < right - 2)
        .sort((a, b) => Math.round(a.at.top - b.at.top) || a.at.left - b.at.left)
        .map(({ text }) => text);
    }, selector);
}

/**
 * Returns only when the first territory and its December sales are shown, so callers can act on
 * the board at once. The locators are looked up on each use and keep working after the board is
 * closed and opened again.
 */
async function openBoard(app: App) {
  const { page } = app;
  await app.start();
  await app.openSample('KIRVO');
  const list = page.locator('.kirvo-list-view');
  const keys = list.locator('.part-kirvo-title-column');
  const tiles = page.locator('.kirvo-kpi-view');
  // The title must match exactly, as one indicator's name may be part of another text.
  const tile = (title: string) => tiles.locator('.kpi-item-view', { has: page.getByText(title, { exact: true }) });
  const cells = textsIn(list.locator('.part-kirvo-values'), '.part-kirvo-list-cell');
  const board = {
    list,
    keys,
    tiles,
    tile,
    chart: page.locator('.kpi-item-view.state-expanded:visible'),
    member: page.locator('.kirvo-view-label h5'),
    period: page.locator('.kirvo-view-label h2'),
    dots: page.locator('.part-widget-kirvo .page-indicators > li:visible'),
    heading: (text: string) => list.locator('.kirvo-list-header').getByText(text, { exact: true }),
    headings: textsIn(list.locator('.part-kirvo-list-column-header'), '.part-kirvo-list-cell'),
    names: textsIn(keys, 'li'),
    // Takes the count first and gives back a reading function, which is what expect.poll needs.
    // Cells run row by row, so with quota and sales columns a count of 4 covers two rows.
    firstCells: (howMany: number) => async () => (await cells()).slice(0, howMany),
    figures: (title = 'Net Sales') => textsIn(tile(title), '.kpi-figure .part-text'),
    salesFigure: tile('Net Sales').locator('h2'),
  };
  await expect(board.member).toHaveText(TERRITORIES[0]);
  await expect(board.salesFigure).toHaveText(dollars(total('sales', TERRITORIES[0])));
  await app.settled();
  return board;
}

/**
 * Rounded so that fractions of a pixel do not break an exact comparison. An element without a box
 * gives 0, the same as one at the very top.
 */
const topOf = (locator: Locator) => async () => Math.round((await locator.boundingBox())?.y ?? 0);

/** Atlanta is just above its quota, so a higher upper threshold turns it from good to fair. */
async function raiseUpperThreshold(app: App) {
  // Expects the default limits of 92 and 100 percent, so they must be restored before a second
  // call. The screen is left open and returned, since journeys differ in how they close it.
  const { page } = app;
  await app.chooseMenuItem('thresholds');
  const screen = page.locator('.part-ui-thresholds');
  await expect(screen.locator('.indicator')).toHaveText('Net Sales');
  await expect(screen.locator('.upper-limit')).toHaveText(/%$/);
  await expect(screen.locator('.values > div')).toHaveText(['92.00%', '100.00%']);
  // The drag is given in pixels, so the new limit is not checked by value, only that it has left
  // 100 percent.
  await (await handOn(page)).drag(screen.locator('.thumb.max'), { x: 40 });
  await expect(screen.locator('.values .upper')).not.toHaveText('100.00%');
  return screen;
}

const [FIRST, SECOND] = TERRITORIES;

test.describe('in a desktop window', () => {
  test.use({ viewport: { width: 1280, height: 800 } });

  test('tapping the selected tile cycles measure, variation and percent everywhere', async ({ app, page }) => {
    const board = await openBoard(app);
    const hand = await handOn(page);
    const [sales, quota] = [total('sales', FIRST), total('quota', FIRST)];
    // The three states in the order in which taps reach them. The tile shows sales first, whereas
    // the list puts the quota before the sales, so row is not simply the tile's figures.
    const steps = [
      { second: dollars(quota), headings: ['Quota', 'Net Sales'], row: [dollars(quota), dollars(sales)], tick: '$0' },
      { second: signed(sales - quota), headings: ['Variation'], row: [signed(sales - quota)], tick: /^-\$/ },
      { second: `${percent(sales / quota)}%`, headings: ['%'], row: [percent(sales / quota)], tick: /0%$/ },
    ];
    // Adding the first step again proves that the cycle closes: the third tap must lead from
    // percent back to the quota. The tap comes after the checks, so the opening state is checked
    // too.
    for (const { second, headings, row, tick } of [...steps, steps[0]]) {
      await expect.poll(board.figures()).toEqual([dollars(sales), second]);
      await expect.poll(board.headings).toEqual([...headings, 'Dec 2025']);
      await expect.poll(board.firstCells(row.length)).toEqual(row);
      await expect.poll(sceneOf(page).getByText(tick).texts).not.toEqual([]);
      await hand.tap(board.tile('Net Sales'));
    }
  });

  test('a drag in the chart, the keys and the wheel choose the period of every tile and row', async ({ app, page }) => {
    const board = await openBoard(app);
    // Checks a period in three places: the label, a tile other than the selected one, and the
    // first two rows of the list.
    const expectMonth = async (month: number, label: string) => {
      await expect(board.period).toHaveText(label);
      await expect
        .poll(board.figures('Total Prescriptions'))
        .toEqual([count(total('scripts', FIRST, month)), count(total('scriptsGoal', FIRST, month))]);
      await expect
        .poll(board.firstCells(4))
        .toEqual([FIRST, SECOND].flatMap((it) => [total('quota', it, month), total('sales', it, month)].map(dollars)));
    };
    await (await handOn(page)).drag(await spotIn(board.chart, 0.3, 0.6), { x: -215 });
    await expectMonth(0, 'Jan 2025');
    // The board is already at January, so the left key must do nothing. Had it wrapped round or
    // been remembered, the right key would not end at February.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('ArrowRight');
    await expectMonth(1, 'Feb 2025');
    await page.mouse.wheel(0, -100);
    await expectMonth(2, 'Mar 2025');
  });

  test('scrolling snaps a member under the highlight, and a filter starts from the first', async ({ app, page }) => {
    const board = await openBoard(app);
    // The drag need not end exactly on a row. The member's top must then equal the top of the
    // list, which shows that the row has snapped into place.
    await (await handOn(page)).drag(await spotIn(board.keys, 0.7, 0.7), { y: -105 });
    const member = TERRITORIES[3];
    await expect(board.member).toHaveText(member);
    await expect.poll(topOf(board.keys.getByText(member))).toBe(await topOf(board.keys)());
    await expect.poll(board.figures()).toEqual([total('sales', member), total('quota', member)].map(dollars));
    await expect.poll(board.firstCells(2)).toEqual([total('quota', member), total('sales', member)].map(dollars));

    // Goes to the second brand and back to the first. Both times the selection has to return from
    // wherever it was to the first territory.
    for (const brand of [BRANDS[1], BRANDS[0]]) {
      await app.chooseMenuItem('filter');
      await page.getByText(brand, { exact: true }).last().click();
      await expect(board.member).toHaveText(FIRST);
      await expect(board.salesFigure).toHaveText(dollars(total('sales', FIRST, DECEMBER, brand)));
      await app.settled();
    }

    await board.keys.hover();
    // Far more than the list is long, so it runs to its end. Every other row is then above the box
    // and dropped by textsIn, which leaves just the last territory.
    await page.mouse.wheel(0, 5000);
    await expect.poll(board.names).toEqual(TERRITORIES.slice(-1));
    await expect(board.member).toHaveText(TERRITORIES.slice(-1));
  });

  test('a heading sorts and selects the first row; another indicator changes the values', async ({ app, page }) => {
    const board = await openBoard(app);
    const bySales = sortBy(
      TERRITORIES.map((name) => ({ name, sales: total('sales', name) })),
      ['sales'],
    );
    await board.keys.hover();
    // Moves the selection to the fourth territory first, so that the click on the heading has a
    // selection to change.
    await page.mouse.wheel(0, 96);
    await expect(board.member).toHaveText(TERRITORIES[3]);

    // Each list's first entry is taken, so best is the lowest sales on the first click and the
    // highest on the second. toReversed makes a copy and leaves bySales ascending for the use
    // further down.
    for (const [state, [best]] of [
      [/ascending/, bySales],
      [/descending/, bySales.toReversed()],
    ] as const) {
      await board.heading('Net Sales').click();
      await expect(board.heading('Net Sales')).toHaveClass(new RegExp(` state-${state.source}`));
      await expect(board.member).toHaveText(best.name);
      await expect(board.salesFigure).toHaveText(dollars(best.sales));
      await expect.poll(async () => (await board.names())[0]).toBe(best.name);
    }

    // The last of the ascending list has the highest sales, and the descending sort has just
    // selected it. Choosing another indicator must keep this member while the heading's sort state
    // goes back to default.
    const [{ name }] = bySales.slice(-1);
    const hand = await handOn(page);
    await hand.tap(board.tile('Total Prescriptions'));
    await expect.poll(board.firstCells(2)).toEqual([total('scriptsGoal', name), total('scripts', name)].map(count));
    await expect(board.heading('Prescriptions')).toHaveClass(/ state-default/);
    await expect(board.member).toHaveText(name);

    // It is compared with the month before, and both figures are shares.
    await hand.tap(board.tile('Market Share'));
    await expect(board.chart.locator('h5')).toHaveText(['Dec 2025', 'Nov 2025', 'Variation', '% Variation']);
  });

  test('the chart rests under the manager, and the board opens again after another document', async ({ app, page }) => {
    const board = await openBoard(app);
    await app.showTab('Gallery');
    // Pressed while the manager is open, this key must not reach the chart. The one after closing
    // then leads from December to November; if both had counted, the label would be October.
    await page.keyboard.press('ArrowLeft');
    await app.raise('backbutton');
    await app.manager.waitFor({ state: 'hidden' });
    await app.settled();
    await board.chart.hover();
    await page.keyboard.press('ArrowLeft');
    await expect(board.period).toHaveText('Nov 2025');

    await app.openSample('ROVEN');
    await app.openSample('KIRVO');
    // The period was November before the other document was opened, so December shows that the
    // board starts afresh.
    await expect(board.period).toHaveText('Dec 2025');
    await expect.poll(board.firstCells(2)).toEqual([total('quota', FIRST), total('sales', FIRST)].map(dollars));
  });

  test('a threshold recolours at once, until Defaults or another filter restores it', async ({ app, page }) => {
    const board = await openBoard(app);
    // Checks the colour in three places: the tile, the expanded chart and the list row, which is
    // found by its December sales text.
    const expectColor = async (color: string) => {
      const row = board.list.getByText(dollars(total('sales', FIRST)));
      for (const figure of [board.salesFigure, board.chart.locator('h2'), row]) {
        await expect(figure).toHaveCSS('color', color);
      }
    };
    await expectColor(GOOD);
    const screen = await raiseUpperThreshold(app);
    // The threshold screen is still open here: in this window the colour changes at once, unlike
    // on the phone, where it waits for the screen to close.
    await expectColor(FAIR);
    await screen.getByRole('button', { name: 'Defaults' }).click();
    await expect(screen.locator('.values .upper')).toHaveText('100.00%');
    await expectColor(GOOD);

    await app.raise('backbutton');
    // The screen has to be gone before the menu is used again, and the limits are back at their
    // defaults by now, as raiseUpperThreshold requires.
    await screen.waitFor({ state: 'detached' });
    await raiseUpperThreshold(app);
    await app.raise('backbutton');
    await screen.waitFor({ state: 'detached' });
    await expectColor(FAIR);
    await board.chart.hover();
    await page.keyboard.press('ArrowLeft');
    await expect(board.period).toHaveText('Nov 2025');
    await page.keyboard.press('ArrowRight');
    // Ends on the brand it began with, after the month has gone to November and back. The figures
    // are the same as before, so a return to the good colour can only come from the restored
    // limits.
    for (const brand of [BRANDS[1], BRANDS[0]]) {
      await app.chooseMenuItem('filter');
      await page.getByText(brand, { exact: true }).last().click();
      await app.settled();
    }
    await expectColor(GOOD);
  });
});

test.describe('in an upright window', () => {
  test.use({ ...DEVICES.tablet, isMobile: false });

  test('the dots count real pages, and an expanded tile outlasts every resize', async ({ app, page }) => {
    const board = await openBoard(app);
    const hand = await handOn(page);
    await expect(board.dots).toHaveCount(2);
    await hand.tap(board.dots.last());
    await expect(board.tile('Rejected Claims')).toBeInViewport({ ratio: 1 });
    await app.settled();
    await hand.doubleTap(board.tile('Rejected Claims'));
    await expect(board.chart.locator('h5').first()).toHaveText('Rejected Claims');

    // Turns the window to landscape while the tile is expanded. The tile must stay selected and
    // the chart must keep its title.
    await page.setViewportSize({ width: 1024, height: 768 });
    await expect(board.tile('Rejected Claims')).toHaveClass(/ state-selected/);
    await expect(board.tile('Rejected Claims')).toBeInViewport({ ratio: 0.95 });
    await expect(board.chart.locator('h5').first()).toHaveText('Rejected Claims');

    // At phone size the tile becomes compact and the list has a single heading, that of the
    // expanded tile.
    await page.setViewportSize(DEVICES.phone.viewport);
    await expect(board.tile('Rejected Claims')).toHaveAttribute('data-form', 'compact');
    await expect.poll(board.headings).toEqual(['Rejected Claims']);
    // A double tap near the corner of the chart closes it again. The pages are counted anew for
    // the narrow window, three instead of two, and the second one, which holds the tile, must be
    // showing.
    await hand.doubleTap(await spotIn(board.chart, 0.02, 0.05));
    await expect(board.dots).toHaveCount(3);
    await expect(board.dots.nth(1)).toHaveClass(/selected/);
    await expect(board.tile('Rejected Claims')).toBeInViewport({ ratio: 1 });
  });
});

test.describe('on a phone that counts as a tablet', () => {
  test.use({ viewport: { width: 430, height: 932 } });

  test('the list shows every figure and heading whole', async ({ app }) => {
    const { list, firstCells } = await openBoard(app);
    await expect.poll(firstCells(2)).toEqual([total('quota', FIRST), total('sales', FIRST)].map(dollars));
    // Content wider than its cell would be clipped. The texts of such cells are collected instead
    // of a count, so a failure names the figures concerned. The poll before it makes sure that the
    // list has been filled.
    const cut = await list
      .locator('.kirvo-row > .part-kirvo-list-cell')
      .evaluateAll((cells) =>
        cells.filter((cell) => cell.scrollWidth > cell.clientWidth).map((cell) => cell.textContent),
      );
    expect(cut).toEqual([]);
  });
});

test.describe('on a phone', () => {
  test.use(DEVICES.phone);

  test('tiles page and expand, the list snaps, and landscape leaves only the tiles', async ({ app, page }) => {
    const board = await openBoard(app);
    const hand = await handOn(page);
    await expect(board.dots).toHaveCount(3);
    await hand.fling(await spotIn(board.tiles, 0.8, 0.5), { x: -150 });
    await expect(board.dots.nth(1)).toHaveClass(/selected/);

    // An expanded tile takes the place of the pages, so the dots disappear. Going back later must
    // return to the second page, not the first.
    await hand.doubleTap(board.tile('New Prescribers'));
    await expect(board.dots).toHaveCount(0);
    await expect(board.period).toHaveText('Nov 2025 - Dec 2025');
    await expect(board.chart.locator('canvas')).toBeVisible();
    await app.settled();
    await hand.drag(await spotIn(board.chart, 0.6, 0.6), { x: -160 });
    await expect(board.period).toHaveText('Jan 2025');
    await app.goBack();
    await expect(board.dots.nth(1)).toHaveClass(/selected/);
    await app.settled();

    const restingTop = await topOf(board.list)();
    await hand.drag(board.list.locator('.part-drag-gripper'), { y: -80 });
    // The grip is dragged by 80 pixels, but the list comes to rest 112 higher, so it moves on to a
    // fixed position. The tiles then have less room and need four pages.
    await expect.poll(topOf(board.list)).toBe(restingTop - 112);
    await expect(board.dots).toHaveCount(4);

    // In landscape the list is hidden and the board starts at the top edge. Turning back must
    // bring the list and the filter button into view again.
    await page.setViewportSize({ width: 667, height: 375 });
    await expect(board.list).toBeHidden();
    await expect.poll(topOf(page.locator('.part-widget-kirvo'))).toBe(0);
    await expect(board.dots).toHaveCount(3);
    await page.setViewportSize(DEVICES.phone.viewport);
    await expect(board.list).toBeVisible();
    await expect(page.locator('.part-action-filter')).toBeInViewport();
  });

  test('the list takes taps, double taps and flings', async ({ app, page }) => {
    const board = await openBoard(app);
    const hand = await handOn(page);
    await hand.tap(await spotIn(board.keys.getByText(SECOND), 0.2, 0.5));
    await expect(board.member).toHaveText(SECOND);
    const [sales, quota] = [total('sales', SECOND), total('quota', SECOND)];
    // Flings to the left go from the quota to variation, percent and round to Net Sales again; the
    // fling to the right steps back across that same seam to percent. The tile's second figure
    // must follow the list each time.
    const pages = [
      { x: -120, heading: 'Variation', second: signed(sales - quota) },
      { x: -120, heading: '%', second: `${percent(sales / quota)}%` },
      { x: -120, heading: 'Net Sales', second: dollars(quota) },
      { x: 120, heading: '%', second: `${percent(sales / quota)}%` },
    ];
    for (const { x, heading, second } of pages) {
      await hand.fling(await spotIn(board.keys, 0.5, 0.5), { x });
      await expect.poll(board.headings).toEqual([heading]);
      await expect.poll(board.figures()).toEqual([dollars(sales), second]);
      await app.settled();
    }

    await hand.doubleTap(await spotIn(board.keys, 0.8, 0.5));
    await expect.poll(sceneOf(page).texts).toContain(`${Math.round((sales / quota) * 10_000) / 100}%`);
    const values = board.list.locator('.part-kirvo-values');
    // The same double tap switches between two positions of the value column, first 281 pixels and
    // then 200, and the selected member must survive both.
    for (const left of ['281px', '200px']) {
      await hand.doubleTap(await spotIn(board.keys, 0.3, 0.5));
      await expect(values).toHaveCSS('left', left);
    }
    await expect(board.member).toHaveText(SECOND);
  });

  test('a threshold applies when its screen closes', async ({ app, page }) => {
    const board = await openBoard(app);
    await raiseUpperThreshold(app);
    // While the screen is open the figure keeps its old colour, and only Back brings the new limit
    // to the board. The check before closing is what tells this apart from the desktop behaviour.
    await expect(board.salesFigure).toHaveCSS('color', GOOD);
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(board.salesFigure).toHaveCSS('color', FAIR);
  });
});
