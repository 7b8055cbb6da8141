/*
 * Plays the tour, which is drawn on a canvas inside an iframe, by touch, messages, mouse and
 * keyboard. A canvas has no elements to query, so the tests judge it by the `scroll/<index>`
 * messages it sends to the app's window, its pixels, the texts it draws and its accessible name.
 * Page indexes count from 0. Tests that operate the stage first wait until `#splash` and `#loader`
 * have left the frame.
 */
import type { Route } from '@playwright/test';
import { DEVICES, expect, test } from 'support/journey';
import { handOn } from 'support/page-gestures';

/** The middle of the stage's "Get Started" button, as shares of the frame. */
const GET_STARTED = { x: 0.5, y: 931.4 / 1536 };

for (const [name, device] of Object.entries(DEVICES)) {
  test.describe(name, () => {
    test.use(device);

    test('a new user pages through the tour and gets started', async ({ app, page }) => {
      await app.start({ tour: true });
      const iframe = page.locator('.tour-view iframe');
      const canvas = iframe.contentFrame().locator('canvas');
      await expect(iframe).toBeInViewport({ ratio: 1 });
      await expect(iframe.contentFrame().locator('#splash, #loader')).toHaveCount(0);
      // This watches the animations of the app's own document only, so the frame's loading was
      // awaited separately above.
      await app.settled();

      // A handle keeps the array alive in the page, where the listener goes on filling it. A plain
      // `evaluate` would return a copy of the still empty list.
      const reports = await page.evaluateHandle(() => {
        const heard: unknown[] = [];
        addEventListener('message', ({ data }) => /^scroll\//.test(data) && heard.push(data));
        return heard;
      });
      // Compares the whole history, so a report too many fails as well: `expectPages(1, 0)`
      // accepts only `scroll/1` followed by `scroll/0`.
      const expectPages = (...pages: number[]) =>
        expect.poll(() => reports.jsonValue()).toEqual(pages.map((index) => `scroll/${index}`));
      const ask = (message: string) =>
        iframe.evaluate((frame: HTMLIFrameElement, text) => frame.contentWindow?.postMessage(text, '*'), message);
      const picture = () => canvas.evaluate((element: HTMLCanvasElement) => element.toDataURL());

      await test.step('the app turns pages, and no other sender can', async () => {
        const firstPage = await picture();
        await ask('scroll/next');
        await expectPages(1);
        await ask('scroll/previous');
        // Here the frame posts to itself, so the sender is not the app's window. Were the message
        // obeyed, a third report would follow.
        await canvas.evaluate(() => postMessage('scroll/next', '*'));
        await expect.poll(async () => (await picture()) === firstPage).toBe(true);
        await expectPages(1, 0);
      });

      const hand = await handOn(page);
      await test.step('each flick moves one page', async () => {
        // Starts with the two reports of the previous step. The first flick makes the history 1,
        // 0, 1 and the last one 1, 0, 1, 2, 3, 4, 5.
        const pages = [1, 0];
        for (const next of [1, 2, 3, 4, 5]) {
          await hand.fling(iframe, { x: -100 });
          pages.push(next);
          await expectPages(...pages);
        }
      });

      const { x, y, width, height } = await iframe.evaluate((frame) => frame.getBoundingClientRect().toJSON());
      // In a frame of 390 by 844 at the origin, the tap lands at x = 195 and y ≈ 511.8.
      await hand.tap({ x: x + GET_STARTED.x * width, y: y + GET_STARTED.y * height });
      await expect(page.locator('.tour-view')).toHaveCount(0);
      await expect(app.manager).toBeVisible();
    });
  });
}

test('whoever is done with the tour before the samples have arrived still gets started', async ({ app, page }) => {
  const tour = page.locator('.tour-view');
  const holdSamples = async (route: Route) => {
    // Waiting for "detached" alone would succeed at once if the tour had not appeared yet, and the
    // samples would not be held.
    await tour.waitFor({ state: 'attached' });
    await tour.waitFor({ state: 'detached' });
    await route.continue();
  };
  await page.route('**/samples/*', holdSamples, { times: 1 });
  // Not awaited yet, because the start may depend on the samples, which are held until the tour
  // has closed.
  const started = app.start({ tour: true });
  const stage = tour.locator('iframe').contentFrame();
  await expect(stage.locator('#splash, #loader')).toHaveCount(0);
  await stage.locator('canvas').evaluate(() => parent.postMessage('getStarted', '*'));
  await started;
  await expect(app.manager).toBeVisible();
});

test.describe('in German', () => {
  test.use({ locale: 'de-DE' });

  test('the tour draws its words in the user’s language', async ({ app, page }) => {
    await page.addInitScript(() => {
      const { fillText } = CanvasRenderingContext2D.prototype;
      const drawn: string[] = Object.assign(window, { drawnTexts: [] }).drawnTexts;
      // A `function`, not an arrow, so that `this` is the drawing context to pass on. Init scripts
      // also run in the iframe, before its own code draws.
      CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
        drawn.push(text);
        fillText.call(this, text, ...place);
      };
    });
    await app.start({ tour: true });
    const canvas = page.frameLocator('.tour-view iframe').locator('canvas');
    await expect(canvas).toHaveAccessibleName('Orlani auf sechs Seiten vorgestellt');
    const texts = () => canvas.evaluate(() => Reflect.get(window, 'drawnTexts').join(''));
    await expect.poll(texts).toContain('Das ist Orlani');
  });
});

test('with a mouse, arrows turn the pages, and Escape closes the tour', async ({ app, page }) => {
  await app.start({ tour: true });
  await expect(page.frameLocator('.tour-view iframe').locator('#splash, #loader')).toHaveCount(0);
  const [back, next] = ['Back', 'Next'].map((name) => page.getByRole('button', { name }));
  await expect(back).toBeHidden();
  await next.click();
  await expect(back).toBeVisible();
  await back.press('Enter');
  await expect(back).toBeHidden();
  await page.keyboard.press('ArrowRight');
  await expect(back).toBeVisible();

  // The click takes the focus into the frame.
  await page.locator('.tour-view iframe').click({ position: { x: 10, y: 10 } });
  // Presses again until the last page hides "Next", so it does not matter how many presses take
  // effect.
  await expect(async () => {
    await page.keyboard.press('ArrowRight');
    await expect(next).toBeHidden({ timeout: 1000 });
  }).toPass();
  await page.keyboard.press('Escape');
  await expect(page.locator('.tour-view')).toHaveCount(0);
});

test('the tour page loads neither the client nor the scene graph', async ({ page }) => {
  const scripts: Promise<string>[] = [];
  page.on('response', (response) => response.request().resourceType() === 'script' && scripts.push(response.text()));
  await page.goto('/tour/tabletSquareTour-crossPlatform.html');
  await expect(page.locator('#loader')).toHaveCount(0);
  const code = (await Promise.all(scripts)).join();
  // Expecting `tourReady` proves that scripts were collected at all; with none, the list would be
  // empty and the test would fail.
  expect(['tourReady', 'webClientReady', 'PixiJS'].filter((mark) => code.includes(mark))).toEqual(['tourReady']);
});
