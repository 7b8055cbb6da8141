/*
 * Starts the app and the hosted client under varied conditions: first and second visits, missing
 * files, unusable storage, other locales and a white-label build. Routes and init scripts are set
 * before the page loads, because they act only on loads that follow. `app.start` and `app.reload`
 * return once the splash screen has gone, so tests of a failing start call `page.goto` and wait
 * for the message themselves.
 */
import { sampleTitle } from 'support/app';
import { storedAccounts } from 'support/device-storage';
import { addAccount, DEVICES, expect, openByLink, signIn, test } from 'support/journey';

const VIEW_TYPES = ['ROVEN', 'DORVAN', 'STRAVEL', 'GRAVO', 'KIRVO'];

for (const [device, settings] of Object.entries(DEVICES)) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    test('the first start shows the tour and five samples; the second shows no tour and no duplicates', async ({
      app,
      page,
    }) => {
      const expectSamples = async () => {
        await app.showTab('Gallery');
        for (const title of VIEW_TYPES.map(sampleTitle)) {
          await app.manager.getByPlaceholder('Search').first().fill(title);
          // Given an array, `toHaveText` also checks the number of rows, so a duplicate fails just
          // as a missing sample does.
          await expect(app.manager.locator('.document-row h3').filter({ visible: true })).toHaveText([title]);
        }
      };
      await app.start({ tour: true });
      await expect(page.locator('.tour-view iframe')).toBeInViewport({ ratio: 1 });
      await expect(page.locator('#holder > .navigation-controller')).toBeAttached();
      await page.locator('.part-action-close-tour').click();
      await expect(page.locator('.tour-view')).toHaveCount(0);
      await expectSamples();

      // The init script of `app.start` runs again on a reload but fills only keys that are still
      // unset, so what the app has stored meanwhile decides about the tour.
      await app.reload();
      await expect(page.locator('.tour-view')).toHaveCount(0);
      await expectSamples();
    });
  });
}

test('the browser is asked to keep what it stores once that holds a download, and not before', async ({
  app,
  page,
  server,
}) => {
  let requests = 0;
  // The page calls this across to the test process. The increment comes first, so each call
  // answers true (1 > 0), as a browser that agrees would.
  await page.exposeFunction('askToKeep', () => ++requests > 0);
  await page.addInitScript(() => Reflect.set(navigator.storage, 'persist', Reflect.get(window, 'askToKeep')));
  await app.start({ tour: true });
  await page.locator('.part-action-close-tour').click();
  await app.openSample('ROVEN');
  await addAccount(app, server);
  expect(requests).toBe(0);

  await openByLink(app, server, 'sales-by-store');
  await openByLink(app, server, 'regional-sales');
  // `toBe` reads the count once, without retrying. A value of 2 would mean that the second
  // document had asked again.
  expect(requests).toBe(1);
});

test('whoever opens a page at "localhost" is led to the origin at which they can sign in', async ({
  baseURL,
  page,
}) => {
  for (const address of ['/?a=1#b', '/chrome/client?a=1#b']) {
    // The URL is read right after the commit, so the redirect has to come with the response, not
    // from a later script, and must keep query and hash.
    await page.goto(`${baseURL}${address}`.replace('127.0.0.1', 'localhost'), { waitUntil: 'commit' });
    expect(page.url()).toBe(baseURL + address);
  }
});

for (const file of ['tour/*.html', 'assets/tour-*.js']) {
  test(`a tour whose ${file} cannot be loaded does not hold up the start`, async ({ app, page }) => {
    await page.route(`**/${file}`, (route) => route.fulfill({ status: 404, body: 'Not found' }));
    await app.start({ tour: true });
    await expect(page.locator('.tour-view')).toHaveCount(0);
  });
}

for (const [address, script] of Object.entries({ '/': 'framework', '/chrome/client': 'site' })) {
  test(`the page at ${address} says so when its scripts cannot be loaded`, async ({ page }) => {
    await page.route(`**/assets/${script}-*.js`, (route) => route.abort());
    await page.goto(address);
    await expect(page.getByText('Loading failed')).toBeInViewport();
  });
}

for (const file of ['plist.json', 'themes/defaultTheme.json']) {
  test(`a start without ${file} says so, and can be tried again`, async ({ app, page }) => {
    // Only the first request fails. Without `times`, the attempt after "Try Again" would be cut
    // off as well.
    await page.route(`**/${file}`, (route) => route.abort(), { times: 1 });
    await page.goto('/');
    await expect(app.alert).toContainText('Orlani could not start', { timeout: 90_000 });
    await app.alert.getByRole('button', { name: 'Try Again' }).click();
    await expect(page.locator('.client-view-controller').first()).toBeAttached({ timeout: 90_000 });
  });
}

test('a browser that stores nothing runs the hosted client, and says that the app cannot start', async ({
  app,
  page,
}) => {
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('Denied', 'SecurityError');
    };
    // Merely reading either property now throws. Init scripts run on every navigation, so this
    // holds for the hosted client below too.
    for (const store of ['localStorage', 'indexedDB']) Object.defineProperty(window, store, { get });
  });
  await page.goto('/');
  await expect(app.alert).toContainText('Orlani could not start', { timeout: 90_000 });
  await page.goto('/chrome/client');
  await expect(page.getByText('Open Your Library')).toBeVisible({ timeout: 90_000 });
});

test('a browser whose storage never answers says so after a while', async ({ app, page }) => {
  await page.clock.install();
  await page.addInitScript(() => {
    // The returned object never fires `success` or `error`, so only a timer of the page can end
    // the wait.
    IDBFactory.prototype.open = () => new EventTarget() as IDBOpenDBRequest;
  });
  await page.goto('/');
  // A jump made before the page has set its timer would achieve nothing, so each attempt moves the
  // clock on by another minute.
  await expect(async () => {
    await page.clock.fastForward(60_000);
    await expect(app.alert).toContainText('Orlani could not start', { timeout: 1000 });
  }).toPass({ timeout: 90_000 });
});

test.describe('in German', () => {
  test.use({ ...DEVICES.phone, locale: 'de-AT' });

  test('texts and dates are German', async ({ app, page }) => {
    await app.start();
    await expect(app.manager.getByRole('tab', { name: 'Galerie' })).toBeVisible();
    // Matches "3. März 2024" but not "March 3, 2024". `\S+` accepts the umlaut, which `\w+` would
    // not.
    await expect(app.manager.getByText(/\d+\. \S+ \d{4}/).first()).toBeVisible();
    await expect(page.locator('html')).toHaveAttribute('lang', 'de');
  });
});

// Swedish is expected to fall back to the English word, and the pseudo-locale to put its text in
// brackets, as in "[Gallery]".
for (const [locale, tabName] of Object.entries({ sv: /^Gallery$/, 'en-XA': /^\[.+\]$/ })) {
  test.describe(`in ${locale}`, () => {
    test.use({ ...DEVICES.phone, locale });

    test(`the first tab reads ${tabName}`, async ({ app }) => {
      await app.start();
      await expect(app.manager.getByRole('tab').first()).toHaveAccessibleName(tabName);
    });
  });
}

test.describe('a white-label build', () => {
  test.use(DEVICES.phone);

  test('shows its home page until somebody has signed in, and again once the account is removed', async ({
    app,
    page,
    server,
    baseURL,
  }) => {
    // Such a build signs in over https, which the journey's server does not speak.
    const secureURL = String(baseURL).replace('http', 'https');
    // Answers https requests from the http server. Text bodies get their absolute addresses
    // rewritten, so the page stays on https; for other types `body` is undefined and the fetched
    // bytes pass through unchanged.
    await page.route(`${secureURL}/**`, async (route) => {
      const response = await route.fetch({ url: route.request().url().replace('https', 'http') });
      const isText = /html|json/.test(response.headers()['content-type'] ?? '');
      const body = isText ? (await response.text()).replaceAll(String(baseURL), secureURL) : undefined;
      await route.fulfill({ response, body });
    });
    // The route registered last is asked first, so this one wins over the https route above.
    // `page.request` bypasses page routes, so fetching the defaults does not end up here again.
    await page.route('**/plist.json', async (route) => {
      const defaults = await (await page.request.get('/plist.json')).json();
      await route.fulfill({
        json: { ...defaults, OrlaniEnableSimplifiedManager: true, ServerURL: new URL(route.request().url()).host },
      });
    });
    const customerPage = page.frameLocator('.host-browser iframe');
    await app.start({ url: secureURL });

    await customerPage.getByRole('link', { name: 'Help' }).click();
    await customerPage.getByRole('button', { name: 'Close' }).click();
    await customerPage.getByRole('button', { name: 'Login' }).click();
    await signIn(page, server);
    await expect(page.locator('.host-browser')).toHaveCount(0);
    await expect.poll(() => storedAccounts(page)).toContain('alex');

    await app.reload();
    await expect(page.locator('.host-browser')).toHaveCount(0);
    await app.manager.locator('.menu-icon').click();
    await expect(customerPage.getByRole('button', { name: 'Remove Account' })).toBeVisible();
    await customerPage
      .locator('body')
      .evaluate(() => Reflect.get(window, 'orlani').api.link.external('https://a.example/?show'));
    await customerPage.getByRole('link', { name: 'Legal' }).click();
    await customerPage.getByRole('button', { name: 'Close' }).click();
    expect(await storedAccounts(page)).toContain('alex');

    await app.manager.locator('.menu-icon').click();
    // "Cancel" has to leave the account in place, or the second round would find no "Remove
    // Account" button to press.
    for (const answer of ['Cancel', 'Delete']) {
      await customerPage.getByRole('button', { name: 'Remove Account' }).click();
      await expect(app.alert).toContainText('Delete Account?');
      await app.answerAlert(answer);
    }
    await expect(customerPage.getByRole('button', { name: 'Login' })).toBeVisible();
  });
});
