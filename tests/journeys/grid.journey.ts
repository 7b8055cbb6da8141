import type { Page } from '@playwright/test';
import { storedBookmarkCount } from 'support/device-storage';
import { DEVICES, expect, test } from 'support/journey';
import { handOn } from 'support/page-gestures';
import { sceneAtRest, sceneOf } from 'support/page-scene';

const ROW_HEIGHT = 36;
const FAR = 10_000;

/** The regions of the grid. */
function gridOf(page: Page) {
  const part = (name: string) => sceneOf(page).named(name);
  return {
    keys: part('rowHeaders'),
    headings: part('columnHeaders'),
    rows: part('rows'),
    panel: part('panel'),
    popover: part('headerPopover'),
    bars: part('numericColumns'),
  };
}

/** Scrolls by an exact distance, which a finger cannot. */
async function scroll(page: Page, x: number, y: number): Promise<void> {
  await page.mouse.move(160, 300);
  await page.mouse.wheel(x, y);
  await sceneAtRest(page);
}

for (const [device, skin] of [
  ['phone', 'dark'],
  ['tablet', 'light'],
] as const) {
  test.describe(`on a ${device}`, () => {
    test.use(DEVICES[device]);
    test.beforeEach(({ app }) => app.start({ skin }));

    test('drilling into a hierarchy under frozen headers and pinned parents', async ({ app, page }) => {
      await app.openSample('STRAVEL');
      const { keys, headings, rows } = gridOf(page);
      const hand = await handOn(page);
      const top = (await keys.box()).y;
      const rowOf = async (key: string) => Math.floor(((await keys.getByText(key).spot()).y - top) / ROW_HEIGHT);

      await hand.tap(await keys.getByText('Pacific').spot());
      await hand.pinch(await keys.getByText('Los Angeles').spot(), 40, 140);
      await expect.poll(keys.texts).toContain('Outerwear');
      expect(await rowOf('Pacific')).toBe(0);

      const heading = await headings.getByText('Monthly Sales').box();
      await hand.drag({ x: 250, y: 600 }, { y: -420 });
      expect(await headings.getByText('Monthly Sales').box()).toEqual(heading);
      expect(await rowOf('Pacific')).toBe(0);
      const keysBefore = await keys.texts();
      await hand.drag({ x: 320, y: 400 }, { x: -150 });
      expect((await headings.getByText('Monthly Sales').box()).x).toBeLessThan(heading.x - 100);
      expect(await keys.texts()).toEqual(keysBefore);

      await hand.pinch({ x: 170, y: 500 }, 140, 40);
      await expect.poll(keys.texts).not.toContain('Outerwear');
      await hand.doubleTap({ x: 60, y: 400 });
      await expect.poll(async () => (await rows.box()).x).toBe(200);
      await hand.tap(await keys.getByText('Pacific').spot());
      await expect.poll(keys.texts).toHaveLength(14);
    });

    test('the panel follows the arrow, and a bookmark restores it all after a reload', async ({ app, page }) => {
      test.slow(true, 'It starts the app twice.');
      await app.openSample('STRAVEL');
      const { keys, headings, panel } = gridOf(page);
      const hand = await handOn(page);
      const grip = page.getByRole('button', { name: 'Details' });
      await app.chooseMenuItem('sort');
      await app.press('Global Sorting', 'Descending', 'Apply');
      await hand.tap(await keys.getByText('Pacific').spot());
      const store = await keys.getByText('Las Vegas').spot();
      await scroll(page, 400, 0);
      await hand.doubleTap({ x: 200, y: store.y });
      await expect.poll(panel.texts).toEqual(expect.arrayContaining(['Las Vegas', 'Sales to Plan']));
      if (device === 'tablet') {
        await sceneAtRest(page);
        await scroll(page, 0, ROW_HEIGHT);
        await expect.poll(panel.texts).not.toContain('Las Vegas');
      }
      await sceneAtRest(page);
      const state = async () => [
        await keys.texts(),
        (await panel.texts())[0],
        (await headings.texts()).includes('Sales'),
      ];
      const before = await state();

      await app.addBookmark('Here');
      await expect.poll(() => storedBookmarkCount(page)).toBe(1);
      await app.reload();
      await app.openSample('STRAVEL');
      await app.openBookmark('Here');
      await expect.poll(state).toEqual(before);

      await sceneAtRest(page);
      await hand.tap({ x: ((await grip.boundingBox())?.x ?? 0) + 40, y: 400 });
      await expect(grip).toHaveAttribute('aria-expanded', 'false');
      await sceneAtRest(page);

      await hand.doubleTap({ x: 200, y: 400 });
      await expect(grip).toHaveAttribute('aria-expanded', 'true');
      await app.goBack();
      await expect(grip).toHaveAttribute('aria-expanded', 'false');
    });

    test('a flat grid names a column in a popover and shows it as bars', async ({ app, page }) => {
      // It takes the canvas over from another grid, which must not take its taps along.
      if (device === 'tablet') await app.openSample('STRAVEL');
      await app.openSample('GRAVO');
      const { headings, rows, popover, bars } = gridOf(page);
      const hand = await handOn(page);
      const [heading, cell] = [await headings.getByText('Total Rx').spot(), await rows.getByText('969').spot()];

      // A double tap on nothing must not make the next single tap count as one.
      await hand.doubleTap({ x: cell.x + 35, y: cell.y });
      await hand.hold(600);
      await hand.tap(heading);
      await expect.poll(popover.texts).toEqual(['Total Rx']);
      expect(await bars.all()).toEqual([]);
      await hand.tap(cell);
      await expect.poll(popover.all).toEqual([]);

      await hand.doubleTap(cell);
      await expect.poll(bars.all).toHaveLength(1);
      if (device === 'tablet') await expect.poll(bars.texts).toContain('969');
      await hand.doubleTap(cell);
      await expect.poll(bars.all).toEqual([]);
      await hand.doubleTap(cell);
      await expect.poll(bars.all).toHaveLength(1);
      await app.goBack();
      await expect.poll(bars.all).toEqual([]);
      await expect.poll(rows.texts).toContain('969');

      // The title must not stay over the columns that scroll in.
      await hand.hold(600);
      await hand.tap(heading);
      await expect.poll(popover.texts).toEqual(['Total Rx']);
      await hand.drag(cell, { x: -120 });
      await expect.poll(popover.all).toEqual([]);
    });
  });
}

test.describe('on a tablet only', () => {
  test.use(DEVICES.tablet);

  test('a tap on a micro chart opens its legend, which lists another series and leaves the rows alone', async ({
    app,
    page,
  }) => {
    await app.start();
    await app.openSample('STRAVEL');
    const { headings, rows } = gridOf(page);
    await rows.box();
    await scroll(page, FAR, 0);
    await scroll(page, -900, 0);
    const { x } = await headings.getByText('Sales to Last Year').spot();
    const before = await rows.texts();
    await (await handOn(page)).tap({ x, y: (await rows.box()).y + ROW_HEIGHT / 2 });
    const january = page.locator('.data-legend .detail').first();
    const sales = await january.innerText();
    await app.press('Last Year');
    await expect(january).not.toHaveText(sales);
    await sceneAtRest(page);
    expect(await rows.texts()).toEqual(before);
  });
});
