/*
 * Drives the classic form of the ROVEN sample, switched on by the option rovenV1, and measures it
 * against the other dashboard's labels and against totals of the sample's own rows. The classic
 * labels are elements found by CSS selectors, while the other dashboard's are read from its scene
 * by block title and label name. One test walks through both in the same order and compares label
 * by label. The others use gestures on selected blocks, on a wide screen, a tablet and a phone.
 */
import type { Locator, Page } from '@playwright/test';
import type { App } from 'support/app';
import { dollars, sumWhere } from 'support/figures';
import { DEVICES, expect, test } from 'support/journey';
import { handOn, spotIn } from 'support/page-gestures';
import { sceneAtRest, sceneOf } from 'support/page-scene';
import { rows } from '../../samples/roven-sales-overview/data';

type Row = ReturnType<typeof rows>[number];

const ROWS = rows();
const BAR_HEIGHT = 44;
/** Where a classic chart's first value lies. */
const PLOT_LEFT = '40';

/**
 * Adds up one measure over the rows that match, as formatted text, so that it can be compared with
 * a label directly.
 */
const total = (measure: keyof Row, where: Partial<Row>) => dollars(sumWhere(ROWS, measure, where));

/**
 * Locators are looked up anew at each use, so the result outlasts a redraw of the block. They
 * match visible blocks only.
 */
function blockOn(page: Page, title: string) {
  const frame = page.locator('.block:visible', { has: page.getByRole('heading', { name: title, exact: true }) });
  return {
    frame,
    title: frame.locator('.block-title'),
    chart: frame.locator('.chart-view-holder'),
    field: frame.locator('.field-label'),
    value: frame.locator('.field-value-label'),
    total: frame.locator('.total-label'),
    totalValue: frame.locator('.total-value-label'),
    figure: frame.locator('.part-trend-value'),
  };
}

/** Waits until the first canvas of a chart has paint on it. */
async function expectDrawn(chart: Locator): Promise<void> {
  // An untouched canvas has all its bytes at zero, so a single other byte means paint. A width or
  // height of 0 becomes 1, because getImageData() throws on an empty area.
  const isPainted = (canvas: HTMLCanvasElement) =>
    canvas
      .getContext('2d')
      ?.getImageData(0, 0, canvas.width || 1, canvas.height || 1)
      .data.some(Boolean);
  await expect.poll(() => chart.locator('canvas').first().evaluate(isPainted)).toBe(true);
}

/**
 * Paint on the first chart is the sign that the dashboard is ready for gestures.
 */
async function openClassic(app: App, skin: 'light' | 'dark' = 'light'): Promise<void> {
  await app.start({ rovenV1: true, skin });
  await app.openSample('ROVEN');
  await expectDrawn(blockOn(app.page, 'Monthly Sales').chart);
}

/**
 * The keys are label names in the other dashboard, and the values find the same text in a classic
 * block. A name that is changed here must change there too.
 */
const CHART = { series: '.field-label', value: '.field-value-label', category: '.total-label' };
const TOTALLED = { ...CHART, axis: '.total-value-label' };
const COMPARISON = { main: '.part-trend-value', target: '.total-value-label' };
const SINGLE = { value: '.sv-value' };
const TABLE = { key: '.key-column-cell', value: '.table-value' };
/** By page and title: the other dashboard's labels, each with the selector of its classic counterpart. */
const LABELS: Record<string, Record<string, string>>[] = [
  {
    'Monthly Sales': CHART,
    'Sales to Plan': COMPARISON,
    'Sales by Division': TOTALLED,
    'Sales by Channel': TOTALLED,
    'Net Sales': SINGLE,
  },
  {
    'Gross Profit and Margin': CHART,
    'Margin to Goal': COMPARISON,
    'From Gross Sales to Profit': CHART,
    'Change on Last Year': { key: TABLE.key },
  },
  {
    'Growth and Margin by Department': TOTALLED,
    'Price and Volume by Product Line': TOTALLED,
    'Online Share to Goal': COMPARISON,
    'Online Sales': CHART,
  },
  {
    'Units Sold': CHART,
    'Average Price': SINGLE,
    'Key Figures': TABLE,
    'Regional Office': { key: TABLE.key },
    'From the Regional Director': { text: '.block-text' },
  },
];
/**
 * Both sides are cut to the same number, so tables that have unequal numbers of rows on show can
 * still agree.
 */
const ROWS_COMPARED = 6;

/** Visits every label, turning the page whenever the last one has come to rest. */
async function eachLabel(
  page: Page,
  atRest: () => Promise<unknown>,
  visit: (title: string, name: string, selector: string) => Promise<void>,
): Promise<void> {
  // Each entry stands for one page, so the entries must keep the order of the pages; a title
  // listed under another page would be looked for while it is out of sight.
  for (const [index, blocks] of LABELS.entries()) {
    for (const [title, labels] of Object.entries(blocks)) {
      for (const [name, selector] of Object.entries(labels)) await visit(title, name, selector);
    }
    await atRest();
    // The spot is one pixel lower on each page, which makes every move a real one and leaves the
    // mouse over the dashboard for the key.
    await page.mouse.move(630, 400 + index);
    await page.keyboard.press('PageDown');
  }
}

test.describe('on a wide screen, with a mouse', () => {
  test.use({ viewport: { width: 1200, height: 844 } });

  test('every block shows the same values as in the other dashboard', async ({ app, page }) => {
    test.slow();
    // Filled on the walk through the other dashboard and read on the walk through the classic one,
    // with title and label name together as the key.
    const expected = new Map<string, string[]>();
    await app.start();
    await app.openSample('ROVEN');
    await eachLabel(
      page,
      () => sceneAtRest(page),
      async (title, name) => {
        const { texts } = sceneOf(page).named('block').titled(title).named(name);
        // Without this wait, a label that has not been filled yet would be recorded as the
        // expected value.
        await expect.poll(async () => (await texts())[0] ?? '', { message: `${name} of ${title}` }).not.toBe('');
        // Scene texts can hold line breaks where they wrap; the classic labels are expected
        // without them.
        const unwrapped = (await texts()).map((text) => text.replaceAll('\n', ' '));
        expected.set(title + name, unwrapped.slice(0, ROWS_COMPARED));
      },
    );

    // Tells how far the content is from the top of a page. A page is 800 high, the window's 844
    // less the bar's 44. On the second page the content lies at -756, and (44 + 756) % 800 is 0.
    // Without a box the result is 44, so the poll goes on.
    const offPage = async () =>
      (BAR_HEIGHT - ((await page.locator('.page-scroller .collectionViewContent').first().boundingBox())?.y ?? 0)) %
      800;
    const atPageTop = () => expect.poll(offPage).toBe(0);
    // Stored before the reload, so that the app finds the option when it starts again.
    await page.evaluate(() => localStorage.setItem('OrlaniDeveloperOptions', JSON.stringify({ rovenV1: true })));
    await app.reload();
    await app.openSample('ROVEN');
    await eachLabel(page, atPageTop, async (title, name, selector) => {
      const texts = async () =>
        (await blockOn(page, title).frame.locator(selector).allTextContents()).slice(0, ROWS_COMPARED);
      await expect.poll(texts, { message: `${name} of ${title}` }).toEqual(expected.get(title + name));
    });
  });

  test('a selected chart follows drags, taps and the wheel, and keeps its series under another filter', async ({
    app,
    page,
  }) => {
    await openClassic(app);
    const hand = await handOn(page);
    const trend = blockOn(page, 'Monthly Sales');
    const [laser, dot] = [trend.chart.locator('#laserAdornment'), trend.chart.locator('#pointAdornment')];
    expect(await trend.frame.boundingBox()).toEqual({ x: 0, y: BAR_HEIGHT, width: 800, height: 400 });

    await hand.tap(trend.title);
    await hand.press(await spotIn(trend.chart, 0.4, 0.5));
    // The move goes beyond the first value. The dot stops there, while the laser stays with the
    // hand and joins the dot only after the release.
    await hand.move({ x: -260 });
    await expect(trend.value).toHaveText(total('sales', { market: 'Washington', month: '2025-01-01' }));
    await expect(dot).toHaveAttribute('cx', PLOT_LEFT);
    await expect(laser).not.toHaveAttribute('x', PLOT_LEFT);
    await hand.rest();
    await hand.release();
    await expect(laser).toHaveAttribute('x', PLOT_LEFT);

    await trend.chart.hover();
    // One turn of the wheel goes on by one month, from Jan, where the drag ended, to Feb.
    await page.mouse.wheel(0, -100);
    await expect(trend.total).toHaveText('Feb');
    await hand.tap(trend.chart);
    await expect(trend.field).toHaveText('Last Year');
    await expect(trend.total).toHaveText('Feb');
    // A tap on the series label switches the series, as one on the chart does. The second of these
    // two taps leaves Last Year chosen, which the check after the filter relies on.
    await hand.tap(trend.field);
    await expect(trend.field).toHaveText('Net Sales');
    await hand.tap(trend.field);

    await app.document.getByRole('button', { name: 'Filters' }).click();
    for (const member of ['Mountain', 'Colorado']) {
      await page.locator('.filters-view-controller').getByText(member, { exact: true }).click();
    }
    // The series outlives the change of market, but the month does not: Feb has given way to
    // December.
    await expect(trend.value).toHaveText(total('lastYear', { market: 'Colorado', month: '2025-12-01' }));
  });
});

test.describe('on an upright tablet', () => {
  test.use(DEVICES.tablet);

  test('a pie turns and spins onto the wedge that its read-out names, and scrolling deselects it', async ({
    app,
    page,
  }) => {
    await openClassic(app, 'dark');
    const hand = await handOn(page);
    const pie = blockOn(page, 'Sales by Division');
    const wedges = pie.chart.locator('#animation-layer-canvas');
    const expectSettled = async () => {
      // The identity matrix means that the wedges have stopped turning. The name is read only
      // after that, since a turning pie could still change it.
      await expect(wedges).toHaveCSS('transform', 'matrix(1, 0, 0, 1, 0, 0)', { timeout: 30_000 });
      const name = await pie.field.innerText();
      const division = ROWS.find((row) => row.division === name)?.division;
      await expect(pie.value).toHaveText(total('sales', { market: 'Washington', division }));
    };
    await hand.tap(pie.title);
    await hand.drag(await spotIn(pie.chart, 0.5, 0.2), { x: -70, y: 90 });
    await expect(pie.field).not.toHaveText('Apparel');
    await expectSettled();

    await hand.fling(await spotIn(pie.chart, 0.35, 0.25), { x: 110 });
    // Makes sure that the fling has set the pie spinning, so that the press below catches it in
    // motion. Even then it has to settle on a wedge.
    await expect(wedges).not.toHaveCSS('transform', 'matrix(1, 0, 0, 1, 0, 0)');
    await hand.press(pie.chart);
    await hand.hold(300);
    await hand.release();
    await expectSettled();
    await hand.tap(pie.value);
    await expect(pie.value).toHaveText(/%$/);

    // Starts on another block, so that the drag scrolls the page and does not turn the pie.
    await hand.drag(blockOn(page, 'Net Sales').frame, { y: -200 });
    await expect(page.locator('.block.selected')).toHaveCount(0);
  });
});

test.describe('on a phone', () => {
  test.use(DEVICES.phone);

  test('a tapped chart grows, and on its side the phone pages without a bar', async ({ app, page }) => {
    await openClassic(app);
    const hand = await handOn(page);
    const [trend, toPlan] = [blockOn(page, 'Monthly Sales'), blockOn(page, 'Sales to Plan')];
    await expect(trend.frame).toHaveCSS('height', '311px');
    await hand.tap(trend.frame);
    await expect(trend.frame).toHaveCSS('height', '467px');

    await page.setViewportSize({ width: 667, height: 375 });
    await expect(app.document.locator('.navigation-bar')).toBeHidden();
    // On its side, the selected block fills the whole screen, including the place of the bar.
    await expect.poll(() => trend.frame.boundingBox()).toEqual({ x: 0, y: 0, width: 667, height: 375 });
    await hand.drag({ x: 600, y: 20 }, { x: -450 });
    await expect.poll(() => toPlan.frame.boundingBox()).toMatchObject({ x: 0 });
    // Paging has also moved the selection, so the tap below reaches the figure at once.
    await expect(toPlan.frame).toHaveClass(/selected/);
    await hand.tap(toPlan.figure);
    await expect(toPlan.figure).toHaveText(/^\$[\d,]+$/);

    await page.setViewportSize({ width: 375, height: 667 });
    await expect(app.document.locator('.navigation-bar')).toBeVisible();
    // The block paged to on its side now lies in the middle of the room under the bar: (667 - 44 -
    // 311) / 2 is 156.
    await expect.poll(() => toPlan.frame.boundingBox()).toEqual({ x: 0, y: BAR_HEIGHT + 156, width: 375, height: 311 });
  });
});
