import type { Page, Route } from '@playwright/test';
import { App, sampleTitle } from 'support/app';
import { addAccount, DEVICES, documentLink, expect, openByLink, signIn, test } from 'support/journey';

test.describe('in a window narrower than 415 pixels', () => {
  test.use({ viewport: { width: 800, height: 414 } });

  test('the tabs fill the screen, and can be laid over a document and closed again', async ({ app, page }) => {
    await app.start();
    expect(await app.manager.boundingBox()).toEqual({ x: 0, y: 0, width: 800, height: 414 });
    await page.setViewportSize({ width: 414, height: 800 });
    await app.openSample('ROVEN');
    await app.showTab('Connect');
    await app.manager.getByRole('button', { name: 'Accounts' }).click();
    await app.manager.getByRole('button', { name: 'Close' }).click();
    await app.documentShown('Sales Overview');
  });
});

test.describe('on a large phone on its side', () => {
  test.use({ viewport: { width: 932, height: 430 }, hasTouch: true, isMobile: true });

  test('every popover has a name, and keeps its last row and its buttons within reach', async ({ app, page }) => {
    await app.start();
    for (const tab of ['Favorites', 'Connect', 'Gallery'] as const) await app.showTab(tab);
    await app.openSample('STRAVEL');
    await app.chooseMenuItem('filter');
    await app.press('Enable Filters', 'Region', 'Add', 'Region', 'Select All', 'Apply', 'Sales');
    await expect(page.getByRole('dialog', { name: 'Sales', exact: true })).toBeVisible();
    await app.press('Greater Than', '0');
    await page.locator('.keypad .done-icon').tap();
    await app.settled();
    await expect(page.getByText('Add New Filters')).toBeVisible();
  });
});

test.describe('in a larger window', () => {
  test.use(DEVICES.tablet);

  test('after the only account is added or deleted, no press of Back goes to waste', async ({ app, page, server }) => {
    await page.route('**/plist.json', async (route) => {
      const defaults = await (await route.fetch()).json();
      await route.fulfill({ json: { ...defaults, OrlaniNumberOfAccountsAllowed: '1' } });
    });
    const add = app.manager.getByRole('button', { name: 'Add Account' });
    await app.start();
    await addAccount(app, server);
    await expect(add).toBeHidden();
    await app.raise('backbutton');
    await expect(app.manager).toBeHidden();

    await app.showTab('Connect');
    await app.manager.locator('.table-cell:has(.organization-cell) .accessory-view.right').click();
    await app.manager.getByText('Delete Account').click();
    await app.answerAlert('Delete');
    // With no account left, the tab offers to add one.
    await expect(app.manager.getByRole('button', { name: 'Connect to Enterprise Server' })).toBeVisible();
    await app.raise('backbutton');
    await expect(app.manager.getByText('No Accounts')).toBeVisible();
    await expect(add).toBeVisible();
    await app.raise('backbutton');
    await expect(app.manager).toBeHidden();
  });

  test('Back passes over what a hidden tab has stacked, and undoes it when the tab is back', async ({
    app,
    server,
  }) => {
    await app.start();
    await addAccount(app, server);
    await app.manager.locator('.organization-cell').click();
    await app.settled();
    await app.manager.getByText('Sales', { exact: true }).filter({ visible: true }).click();
    await app.settled();
    await app.showTab('Gallery');
    await app.goBack();
    await expect(app.manager).toBeHidden();

    await app.showTab('Connect');
    await expect(app.manager.locator('.organization-cell')).toBeHidden();
    await app.goBack();
    await app.goBack();
    await expect(app.manager.locator('.organization-cell')).toBeVisible();
    await app.goBack();
    await expect(app.manager).toBeHidden();
  });

  test('the browser’s own Back leads home from a document after a sign-in, and then out of the app', async ({
    app,
    page,
    server,
  }) => {
    // A script's way back stops at history entries that the browser passes over. A mouse's Back is the browser's.
    const mouse = await page.context().newCDPSession(page);
    const pressBack = async () => {
      const button = { x: 600, y: 800, button: 'back', clickCount: 1 } as const;
      await mouse.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...button });
      await mouse.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...button });
    };
    await page.goto('/icon.svg');
    // Browsers keep 50 entries.
    await page.evaluate(() => Array.from({ length: 50 }, () => history.pushState(null, '')));
    await app.start();
    await addAccount(app, server);
    await app.openSample('ROVEN');
    await pressBack();
    await expect(app.document).toHaveCount(0);
    // A page that came after the app is no part of the way out.
    await page.goto('/plist.json');
    await page.goBack();
    await app.showManager();
    await pressBack();
    await expect(app.manager).toBeHidden();
    await app.settled();
    await pressBack();
    await expect(page).toHaveURL(/icon\.svg$/);

    // Left before it has started, the app cannot tell where its way out begins.
    await page.goto('/', { waitUntil: 'commit' });
    for (const later of ['/plist.json', '/icon.svg?later']) await page.goto(later);
    await page.goBack();
    await page.goBack();
    await app.showManager();
    await pressBack();
    await expect(app.manager).toBeHidden();
    await app.settled();
    await pressBack();
    await expect(page).toHaveURL(/icon\.svg$/);
  });

  test('in a full history, Back leaves the app after any number of looks at a frame', async ({ app, page }) => {
    await page.goto('/icon.svg');
    await page.evaluate(() => Array.from({ length: 50 }, () => history.pushState(null, '')));
    await app.start();
    await app.openSample('ROVEN');
    await page.evaluate(async () => {
      for (let look = 0; look < 17; look++) {
        const frame = document.createElement('iframe');
        frame.src = `plist.json?${look}`;
        document.body.append(frame);
        await new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
        frame.remove();
      }
    });
    await page.goBack();
    await expect(app.document).toHaveCount(0);
    await app.settled();
    await page.goBack();
    await expect(page).toHaveURL(/icon\.svg$/);
  });

  test('Back closes one thing at a time, however long ago the last touch was, and also in a hurry', async ({
    app,
    page,
    server,
  }) => {
    // Unlike what a test evaluates, and unlike a mouse's Back, this is no touch to the browser.
    const session = await page.context().newCDPSession(page);
    const evaluate = (expression: string) => session.send('Runtime.evaluate', { expression, returnByValue: true });
    const isTouched = async () => (await evaluate('navigator.userActivation.isActive')).result.value;
    const pressBack = (times = 1) => evaluate('history.back();'.repeat(times));
    await page.goto('/icon.svg');
    await app.start({ tour: true });
    await page.locator('.tour-view iframe').click({ position: { x: 100, y: 100 } });
    await pressBack();
    await expect(page.locator('.tour-view')).toHaveCount(0);

    await app.openSample('ROVEN');
    await app.showTab('Connect');
    await app.press('Connect to Enterprise Server');
    await pressBack(2);
    await expect(app.manager.getByText('No Accounts')).toBeVisible();

    // A touch may come before the page has returned from a press.
    await app.press('Add Account');
    const touch = "dispatchEvent(new PointerEvent('pointerup'))";
    await evaluate(`addEventListener('popstate', () => ${touch}, { once: true })`);
    await pressBack();
    await expect(app.manager.getByText('No Accounts')).toBeVisible();

    // Whoever signs in may be quicker than a page's last picture.
    await page.route('**/late.png', () => undefined);
    const addPicture = async (route: Route) => {
      const response = await route.fetch();
      await route.fulfill({ response, body: `${await response.text()}<img src="/late.png">` });
    };
    await page.route('**/oauth/authorize?*', addPicture);
    await app.submitServerAddress();
    await signIn(page, server, 'nobody');
    await expect(page.frameLocator('.host-browser iframe').getByRole('alert')).toBeVisible();
    await expect.poll(isTouched, { timeout: 15_000 }).toBe(false);
    const address = app.manager.getByLabel('Orlani Server');
    const enterprise = app.manager.getByRole('button', { name: 'Connect to Enterprise Server' });
    for (const open of [page.locator('.host-browser'), address, enterprise, app.manager, app.document]) {
      await expect(open).toBeVisible();
      await pressBack();
      await expect(open).toBeHidden();
    }
  });

  test('Settings show the tour again, and its Get Started leads back to the tabs', async ({ app, page }) => {
    await app.start();
    await app.openSettings();
    await app.manager.getByText('View', { exact: true }).click();
    await expect(page.locator('.tour-view iframe')).toBeInViewport({ ratio: 1 });
    await page
      .frameLocator('.tour-view iframe')
      .locator('body')
      .evaluate(() => parent.postMessage('getStarted', '*'));
    await expect(page.locator('.tour-view')).toHaveCount(0);
    await expect(app.manager.getByText('Version', { exact: true })).toBeHidden();
    await expect(app.manager.getByText('Sales Overview')).toBeVisible();
  });

  test('the tabs are in a popover, which Back closes, and so does opening a document', async ({ app, page }) => {
    const popover = page.locator('.manager-popover');
    await app.start();
    await page.locator('.action-open-orlani').tap({ position: { x: 600, y: 800 } });
    await expect(app.manager).toBeVisible();
    expect(await popover.boundingBox()).toMatchObject({ width: 430, height: 470 });
    await page.goBack();
    await expect(popover).toHaveCount(0);

    await app.openSample('ROVEN');
    await expect(popover).toHaveCount(0);
    await app.openSettings();
    await page.keyboard.press('Escape');
    await expect(popover).toHaveCount(0);
    // Settings have gone with the popover.
    await app.showTab('Favorites');
    await expect(popover).toBeVisible();
  });

  test('in a window that becomes as narrow as a phone, the tabs fill it, until they fit a popover again', async ({
    app,
    page,
  }) => {
    const closeButton = app.manager.getByRole('button', { name: 'Close' });
    const boardFor = (formFactor: string) => expect(page.locator(`[data-form-factor="${formFactor}"]`)).toBeVisible();
    const lastSample = app.manager.getByText('Retail Operations');
    await app.start();
    await app.showManager();
    await page.setViewportSize(DEVICES.phone.viewport);
    await expect(lastSample).toBeInViewport({ ratio: 1 });
    await page.setViewportSize(DEVICES.tablet.viewport);
    await app.openSample('KIRVO');
    await app.showManager();
    await page.goBack();

    await page.setViewportSize(DEVICES.phone.viewport);
    await boardFor('phone');
    await app.showManager();
    await expect(lastSample).toBeInViewport({ ratio: 1 });
    await closeButton.tap();

    // A device that unfolds may also turn.
    await page.evaluate(() => dispatchEvent(new Event('orientationchange')));
    await page.setViewportSize(DEVICES.tablet.viewport);
    await boardFor('tablet');
    await app.showManager();
    await expect(closeButton).toHaveCount(0);
  });
});

for (const [device, settings] of Object.entries(DEVICES)) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    test('Settings reveal Debug and then Developer, whose Dark Theme also darkens Help', async ({ app, page }) => {
      const row = (text: string) => app.manager.getByText(text, { exact: true });
      await app.start();
      await app.openSettings();
      for (let taps = 0; taps < 5; taps++) {
        await expect(row('View Log')).toBeHidden();
        await row('Version').tap();
      }
      await row('View Log').tap();
      await expect(app.alert).toContainText('Session Start');
      await app.answerAlert('OK');

      for (let changes = 0; changes < 11; changes++) {
        await expect(row('Dark Theme')).toBeHidden();
        await row('Persistent Logging').tap();
        await expect
          .poll(() => page.evaluate(() => JSON.parse(localStorage.OrlaniDeveloperOptions).persistentLogging))
          .toBe(changes % 2 === 0);
      }

      await page.mouse.move(200, 300);
      await page.mouse.wheel(0, 600);
      await row('Dark Theme').tap();
      await expect(page.locator('body')).toHaveClass(/qv-theme-dark/);
      await app.manager.getByRole('button', { name: 'Done' }).tap();

      await app.openSample('ROVEN');
      await app.chooseMenuItem('help');
      await expect(page.frameLocator('.help-iframe').locator('html')).toHaveCSS('color-scheme', 'dark');
    });

    test('an account is added once, keeps its sign-in without showing a token, and takes its documents along', async ({
      app,
      page,
      server,
      baseURL,
    }) => {
      await app.start();
      await app.submitServerAddress('');
      await expect(app.alert).toContainText('Invalid URL');
      await app.answerAlert('OK');
      await app.manager.getByLabel('Orlani Server').fill(`${baseURL}`);
      await app.press('Submit');
      const submit = app.manager.locator('.part-action-submit');
      await expect(submit).toHaveAttribute('aria-busy', 'true');
      await page.locator('.host-browser').getByRole('button', { name: 'Close' }).click();
      await expect(submit).not.toHaveAttribute('aria-busy');
      await app.raise('backbutton');
      await expect(app.manager.getByLabel('Orlani Server')).toHaveCount(0);
      await expect(app.alert).toHaveCount(0);
      const tapTab = async (route: Route) => {
        await app.manager.getByRole('tab', { name: 'Connect' }).tap();
        await app.settled();
        await route.continue();
      };
      await page.route('**/oauth/token', tapTab, { times: 1 });
      await addAccount(app, server);

      await app.submitServerAddress();
      await signIn(page, server);
      await expect(app.alert).toContainText('Account Exists');
      await app.answerAlert('Dismiss');

      await app.reload();
      await openByLink(app, server, 'regional-sales');
      const words = (await page.evaluate(() => JSON.stringify(localStorage))).match(/[\w-]{16,}/g) ?? [];
      expect(
        words.filter((word) => server.site.accessTokens.check(word) ?? server.site.refreshTokens.check(word)),
      ).toEqual([]);

      await app.showTab('Connect');
      await app.manager.locator('.table-cell:has(.organization-cell) .accessory-view.right').click();
      await app.manager.getByText('Delete Account').click();
      await app.raise('backbutton');
      await expect(app.alert).toHaveCount(0);
      await app.manager.getByText('Delete Account').click();
      await app.answerAlert('Delete');
      await expect(app.document).toHaveCount(0);
      await app.showTab('Gallery');
      await expect(app.manager.getByText('Sales Overview')).toBeVisible();
      await expect(app.manager.getByText('Regional Sales')).toBeHidden();
    });
  });
}

test.describe('on a phone, Back', () => {
  test.use(DEVICES.phone);

  test('leads from the manager to the document, on to the home screen, and only then out', async ({ app, page }) => {
    await app.start();
    const exits = await page.evaluateHandle(() => {
      const calls: string[] = [];
      Object(window.orlaniNative?.bridge).exitApp = () => calls.push('exit');
      return calls;
    });
    await app.manager.locator('.document-row').first().waitFor();
    await app.manager.locator('.table-cell', { hasText: 'Sales Overview' }).locator('.accessory-view.right').tap();
    await app.settled();
    await app.press('Open');
    await app.documentShown('Sales Overview');
    await app.showTab('Favorites');
    await app.goBack();
    await expect(app.manager).toBeHidden();
    await app.goBack();
    await expect(app.document).toHaveCount(0);
    await expect(app.manager).toBeVisible();
    await app.showTab('Gallery');
    await app.press('Delete');
    await app.goBack();
    await expect(app.manager.getByRole('button', { name: 'Cancel' })).toHaveCount(0);
    expect(await exits.evaluate(({ length }) => length)).toBe(0);
    await app.goBack();
    expect(await exits.evaluate(({ length }) => length)).toBe(1);
  });

  test('passes over a document that has been wiped meanwhile', async ({ app, server, expectedErrors }) => {
    expectedErrors.push(/HTTP error 403/);
    await app.start();
    await addAccount(app, server);
    await app.openSample('ROVEN');
    await openByLink(app, server, 'regional-sales');
    await app.openSample('STRAVEL');
    server.set({ device: 'wipe' });
    await app.raise('resume');
    await expect.poll(() => server.requests().some(({ method }) => method === 'DELETE')).toBe(true);
    await app.goBack();
    await app.documentShown(sampleTitle('ROVEN'));
    await app.goBack();
    await expect(app.manager).toBeVisible();
  });

  test('leaves a sheet, and then one by one the screens beneath it', async ({ app, page }) => {
    await app.start();
    await app.openSample('STRAVEL');
    await app.chooseMenuItem('bookmark');
    await app.press('Add');
    for (const screen of ['.bookmark-text-input', '.bookmarks-view-controller', '.overflow-view-controller']) {
      await expect(page.locator(screen)).toBeVisible();
      await app.goBack();
      await expect(page.locator(screen)).toHaveCount(0);
    }
    await expect(app.document).toBeVisible();
  });
});

test.describe('a server’s policies', () => {
  test.use(DEVICES.phone);

  test('a passcode has to be set and confirmed, and is asked for on every resume', async ({ app, page, server }) => {
    server.set({ passcode: { status: 'enabled', length: 4 } });
    await app.start();
    await app.submitServerAddress();
    await signIn(page, server);
    await expect(page.getByText('4 or more digits')).toBeVisible();
    await app.enterPasscode('2580');
    await expect(page.getByText('Re-enter your passcode')).toBeVisible();
    await app.enterPasscode('2580');
    await expect(page.locator('.pin-registration')).toHaveCount(0);

    await app.raise('pause');
    await app.raise('resume');
    await expect(app.manager).toBeHidden();
    await app.enterPasscode('1111');
    await expect(app.manager).toBeHidden();
    await app.enterPasscode('2580');
    await expect(app.manager).toBeVisible();
  });

  test('a lock covers the app until it is lifted, and a wipe removes the documents', async ({
    app,
    page,
    server,
    expectedErrors,
  }) => {
    expectedErrors.push(/HTTP error 403/);
    await app.start();
    await addAccount(app, server);
    await openByLink(app, server, 'regional-sales');

    server.set({ device: 'locked' });
    await app.raise('resume');
    await expect(page.getByText('This device has been locked')).toBeVisible();
    server.set({ device: 'allowed' });
    await app.raise('resume');
    await expect(app.document).toBeVisible();

    server.set({ device: 'wipe' });
    await app.raise('resume');
    await expect(app.document).toHaveCount(0);
    await app.showTab('Gallery');
    await expect(app.manager.getByText('Sales Overview')).toBeVisible();
    await expect(app.manager.getByText('Regional Sales')).toBeHidden();
    expect(server.requests().filter(({ method }) => method === 'DELETE')).toMatchObject([{ status: 200 }]);
  });
});

test('the app runs in one tab: the newest takes over, gets the links, and can be taken over from again', async ({
  app,
  page,
  context,
  server,
}) => {
  const newer = new App(await context.newPage());
  const wayBack = (tab: Page) => tab.getByRole('link', { name: 'Continue here' });
  await app.start();
  await newer.start();
  await expect(wayBack(page)).toBeVisible();
  await expect(page.locator('#holder')).toHaveCount(0);
  await addAccount(newer, server);

  const link = documentLink(newer.page, server, 'regional-sales');
  const landing = new App(await context.newPage());
  await landing.page.goto('/icon.svg');
  await landing.page.goto(`/open.html#${encodeURIComponent(link)}`);
  await expect(wayBack(landing.page)).toBeVisible();
  await newer.documentShown('Regional Sales');

  await wayBack(landing.page).click();
  await landing.documentShown('Regional Sales');
  await expect(wayBack(newer.page)).toBeVisible();
  await landing.goBack();
  await expect(landing.document).toHaveCount(0);
  await landing.page.goBack();
  await expect(landing.page).toHaveURL(/icon\.svg$/);

  await wayBack(page).click();
  await app.openDocument('Regional Sales');
});
