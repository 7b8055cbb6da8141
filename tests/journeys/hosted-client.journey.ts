import { appendFileSync, cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page, Request } from '@playwright/test';
import { delay } from 'es-toolkit';
import { App } from 'support/app';
import { storedBookmarkCount } from 'support/device-storage';
import { packFixture, shop } from 'support/document-fixtures';
import { addAccount, expect, fillSignIn, openByLink, test } from 'support/journey';
import { sceneOf } from 'support/page-scene';
import type { AnalyticsServer } from '../../server/analytics-server';
import { addReleaseFolder, writeServiceWorker } from '../../tools/hosted-client-plugin';
import { serveApp } from '../../tools/serve';

const CLIENT = '/chrome/client';
const PATIENCE = { timeout: 90_000 };

const splashOf = (page: Page) => page.locator('.splash-screen.spinner');

async function uncovered(page: Page): Promise<void> {
  await expect(page.locator('#holder > .navigation-controller')).toBeAttached(PATIENCE);
  await expect(splashOf(page)).toHaveCount(0, PATIENCE);
}

/** Does not wait for the page's load event: some browsers delay it for the engine, which a journey may hold back. */
async function visit(page: Page, address = CLIENT): Promise<void> {
  await page.goto(address, { ...PATIENCE, waitUntil: 'commit' });
  await uncovered(page);
}

/** Keeps a file from the page until the returned function is called. */
async function holdBack(page: Page, pattern: string): Promise<() => void> {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(pattern, (route) => released.then(() => route.continue()));
  return release;
}

/** Signs in to the site itself, after which the host page names the user and the account. */
async function visitSignedIn(page: Page, server: AnalyticsServer): Promise<void> {
  await page.goto(`/sign-in?next=${CLIENT}`);
  await fillSignIn(page, server);
  await uncovered(page);
}

/** The page's address with a link to one of the server's documents. */
function addressOf(server: AnalyticsServer, uid: string): string {
  const { portal } = server.site.catalog.require(uid);
  return `${CLIENT}?type=document&protocol=http&portal=${portal}&document=${uid}&account=harbor`;
}

async function dropDocument(page: Page, title: string): Promise<void> {
  const csv = 'region,store,month,product,sales,plan,manager\nWest,Cork,2025-03-01,Tea,12,10,Di\n';
  const bytes = packFixture(shop({ title, viewType: 'DORVAN' }, csv));
  const dataTransfer = await page.evaluateHandle((content) => {
    const transfer = new DataTransfer();
    transfer.items.add(new File([new Uint8Array(content)], 'my figures.zpx'));
    return transfer;
  }, Array.from(bytes));
  await page.dispatchEvent('#holder', 'drop', { dataTransfer });
}

const cacheIsFilled = (page: Page) => page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined));

test.describe('the start', () => {
  test.use({ serviceWorkers: 'block' });

  test('the splash comes before the main bundle, changes its label, and fades to the library', async ({
    app,
    page,
  }) => {
    const release = await holdBack(page, '**/assets/main-*.js');
    await page.goto(CLIENT, { waitUntil: 'commit' });
    await expect(splashOf(page)).toBeInViewport({ ratio: 1 });
    await expect(splashOf(page)).toContainText(/Starting the Zaderudar|Checking browser|just about ready|Almost there/);

    const fading = await splashOf(page).evaluateHandle((splash) => ({
      overFirstScreen: new Promise((resolve) => {
        const look = () => resolve(splash.matches('.navigation-controller ~ .fadeOut'));
        new MutationObserver(look).observe(splash, { attributeFilter: ['class'] });
      }),
    }));
    release();
    expect(await fading.evaluate(({ overFirstScreen }) => overFirstScreen)).toBe(true);
    await uncovered(page);
    await app.showTab('Gallery');
    await expect(page.locator('.tour-view')).toHaveCount(0);
  });

  test('a client that runs before the bridge script still starts', async ({ page, server }) => {
    await visitSignedIn(page, server);
    const release = await holdBack(page, '**/assets/browser-bridge-*.js');
    await page.reload({ waitUntil: 'commit' });
    await page.waitForFunction('window.webClientReady');
    release();
    await uncovered(page);
  });

  test('opening a document before the engine runs brings the splash back', async ({ app, page }) => {
    await visit(page);
    await dropDocument(page, 'Early');
    await app.documentShown('Early');
    const release = await holdBack(page, '**/engine-script-*.js');
    await visit(page);

    await app.showTab('Gallery');
    await app.manager.locator('.document-row').first().click();
    await expect(splashOf(page)).toBeVisible();
    release();
    await app.documentShown('Early');
  });

  for (const script of [
    'assets/engine-script-*.js',
    'assets/worker-*.js',
    'assets/main-*.js',
    'assets/browser-bridge-*.js',
  ]) {
    test(`the splash says so when ${script} cannot be loaded`, async ({ page, context, expectedErrors }) => {
      expectedErrors.push(/The client could not be loaded/);
      await context.route(`**/${script}`, (route) => route.abort());
      await page.goto(CLIENT);
      await expect(splashOf(page)).toContainText('Loading failed');
    });
  }

  test('without WebAssembly only the unsupported page loads', async ({ page }) => {
    const requested: string[] = [];
    page.on('request', (request) => requested.push(request.url()));
    await page.addInitScript('delete window.WebAssembly');
    await page.goto(CLIENT, { waitUntil: 'networkidle' });

    await expect(page.getByRole('heading', { level: 3 })).toHaveText(
      'This Orlani View Requires a browser that supports WebAssembly',
    );
    await expect(page.locator('#holder img')).not.toHaveJSProperty('naturalWidth', 0);
    expect(requested.filter((address) => /main|bridge|engine|worker/.test(address))).toEqual([]);
    expect(await page.evaluate(() => localStorage.length)).toBe(0);
  });
});

test.describe('a site', () => {
  test.use({ serviceWorkers: 'block' });

  const connect = async (app: App, server: AnalyticsServer) => {
    await app.submitServerAddress();
    const [window] = await Promise.all([app.page.waitForEvent('popup'), app.answerAlert('OK')]);
    await fillSignIn(window, server);
    await expect(app.manager.locator('.organization-cell')).toBeVisible();
  };

  for (const [answer, reply] of Object.entries({
    'a 404': { status: 404 },
    'a 403': { status: 403 },
    'its home page': { contentType: 'text/html', body: '<!doctype html>' },
    'a way to another site': { status: 302, headers: { Location: 'http://localhost:1/sign-in' } },
  })) {
    test(`that knows only files, and answers with ${answer}, shows private documents in their user's tab alone`, async ({
      app,
      page,
      context,
      server,
    }) => {
      await context.route('**/chrome/session.js?*', (route) => route.fulfill(reply));
      const { title } = server.site.catalog.require('regional-sales');
      await visit(page);
      await connect(app, server);
      await app.manager.locator('.organization-cell').click();
      await app.press('Sales', title);
      await app.openDocument(title);

      const other = new App(await context.newPage());
      await visit(other.page);
      await other.showTab('Gallery');
      await expect(other.manager.getByText('No Documents')).toBeVisible();
      await page.bringToFront();
      await app.raise('resume');
      await app.chooseMenuItem('info');
      await expect(app.document).toBeVisible();
    });
  }

  test('that is slow to name its user gets a client that has started, and keeps whoever has signed in', async ({
    app,
    page,
    server,
  }) => {
    await visitSignedIn(page, server);
    const release = await holdBack(page, '**/chrome/session.js?*');
    await visit(page);
    await connect(app, server);
    const known = page.evaluate(() => new Promise((resolve) => document.addEventListener('sessionKnown', resolve)));
    release();
    await known;
    await app.manager.locator('.organization-cell').click();
    await expect(app.manager.getByText('Sales', { exact: true })).toBeVisible();
  });

  test('that is slow to name its user opens a link as that user', async ({ app, page, server }) => {
    const { uid, title } = server.site.catalog.require('regional-sales');
    await visitSignedIn(page, server);
    const release = await holdBack(page, '**/chrome/session.js?*');
    await page.goto(addressOf(server, uid), { waitUntil: 'commit' });
    await page.waitForFunction('window.webClientReady');
    // Without a link, the client would have started by then.
    await delay(7000);
    release();
    await app.documentShown(title);
  });

  test('whose first word comes late hides documents only if it has sessions', async ({
    app,
    page,
    context,
    server,
  }) => {
    const { title } = server.site.catalog.require('regional-sales');
    let reply: object = { status: 404 };
    await context.route('**/chrome/session.js?*', (route) => route.fulfill(reply));
    await visit(page);
    await connect(app, server);
    await app.manager.locator('.organization-cell').click();
    await app.press('Sales', title);
    await app.openDocument(title);
    reply = { status: 503 };
    await visit(page);
    await app.openDocument(title);
    for (reply of [{ status: 404 }, { status: 403 }, { contentType: 'text/html', body: '<!doctype html>' }]) {
      const answered = page.waitForResponse('**/chrome/session.js?*');
      await app.raise('resume');
      await answered;
    }
    await app.chooseMenuItem('info');
    await expect(app.document).toBeVisible();
    // A site that was being installed has sessions after all.
    reply = { contentType: 'text/javascript', body: '' };
    await app.raise('resume');
    await expect(app.document).toHaveCount(0);

    await context.unrouteAll();
    await visitSignedIn(page, server);
    await app.openDocument(title);
    await context.route('**/chrome/session.js?*', (route) => route.fulfill(reply));
    reply = { status: 503 };
    await visit(page);
    await app.openDocument(title);
    // Now that it has named a user, this may be its word to visitors.
    reply = { status: 403 };
    await app.raise('resume');
    await expect(app.document).toHaveCount(0);
  });
});

test('two tabs may show one document, and keep the bookmarks of both', async ({ app, page, context }) => {
  await visit(page);
  await dropDocument(page, 'Shared');
  await app.documentShown('Shared');
  const other = new App(await context.newPage());
  await visit(other.page);
  await other.openDocument('Shared');
  await app.addBookmark('Here');
  await other.addBookmark('There');
  await expect.poll(() => storedBookmarkCount(page)).toBe(2);
});

test.describe('with a server', () => {
  test('two tabs keep one copy of each document, and learn of its recall together', async ({
    app,
    page,
    context,
    server,
  }) => {
    server.putFolder({ uid: 'news', title: 'News', portal: 'sales', followed: true });
    const { title } = server.site.catalog.require('regional-sales');
    await visitSignedIn(page, server);
    const other = new App(await context.newPage());
    await visit(other.page);
    const tabs = [app, other];
    const expectInBoth = async (titles: string[]) => {
      for (const tab of tabs) {
        await tab.showTab('Gallery');
        await expect(tab.manager.locator('.document-row h3').filter({ visible: true })).toHaveText(titles);
      }
    };

    await test.step('of followed documents that wait for a connection', async () => {
      for (const tab of tabs) {
        await tab.showTab('Connect');
        await expect(tab.manager.getByText('Sales', { exact: true })).toBeVisible();
      }
      await context.setOffline(true);
      for (const uid of ['First', 'Second']) {
        const bytes = packFixture(shop({ title: uid }));
        server.publish({ uid, title: uid, portal: 'sales', parent: 'news', viewType: 'STRAVEL', bytes });
      }
      await context.setOffline(false);
      await expectInBoth(['First', 'Second']);
    });

    await test.step('of a document that is tapped in both', async () => {
      server.set({ downloads: 'held' });
      for (const tab of tabs) {
        await tab.showTab('Connect');
        await tab.press('Sales', title);
        await expect(tab.manager.getByRole('progressbar')).toBeVisible();
      }
      server.set({ downloads: 'normal' });
      for (const tab of tabs) await expect(tab.manager.getByRole('progressbar')).toHaveCount(0);
      await expectInBoth(['First', 'Second', title]);
    });

    await test.step('which is then recalled, while only one of them shows it', async () => {
      await other.openDocument(title);
      server.recall('regional-sales');
      await visit(page);
      await expect(other.alert).toContainText('Report Recalled');
      await other.answerAlert('OK');
      await expect(other.document).toHaveCount(0);
      await expectInBoth(['First', 'Second']);
    });
  });

  test('private documents are shown to their user alone, and to nobody while the device is locked', async ({
    app,
    page,
    context,
    server,
  }) => {
    test.slow();
    const { uid, title } = server.site.catalog.require('regional-sales');
    const link = addressOf(server, uid);
    const expectNoTrace = async () => {
      await visit(page, `${CLIENT}?type=document&protocol=http&title=${encodeURIComponent(title)}`);
      await expect(app.alert).toContainText('Invalid Link');
      await visit(page);
      await app.showTab('Gallery');
      await expect(app.manager.getByText(title)).toHaveCount(0);
    };
    await test.step('a visitor, beside the app at "/"', async () => {
      await app.start();
      await addAccount(app, server);
      await openByLink(app, server, uid);
      expect(await context.cookies()).toEqual([]);
      await expectNoTrace();
    });
    await test.step('whoever comes after a user has signed out', async () => {
      await visitSignedIn(page, server);
      await visit(page, link);
      await app.documentShown(title);
      await context.clearCookies();
      await expectNoTrace();
    });
    await test.step('the user is back', async () => {
      await visitSignedIn(page, server);
      await app.openDocument(title);
    });
    await test.step('the device is locked for a while', async () => {
      const lock = page.getByText('This device has been locked.');
      server.set({ device: 'locked' });
      await visit(page);
      await expect(lock).toBeVisible();
      server.set({ device: 'allowed' });
      await app.raise('resume');
      await expect(lock).toHaveCount(0);
      await uncovered(page);
      await app.openDocument(title);
    });
    await test.step('the device is locked', async () => {
      server.set({ device: 'locked' });
      await visit(page, link);
      await expect(page.locator('.alert')).toContainText('Import Failed');
      await expect(page.getByText('This device has been locked.')).toBeVisible();
      await context.clearCookies();
      await expectNoTrace();
    });
  });

  test('a tab that comes back hides the documents of a user who has signed out of the site', async ({
    app,
    page,
    context,
    server,
  }) => {
    const { uid, title } = server.site.catalog.require('regional-sales');
    const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await visitSignedIn(page, server);
    await visit(page, addressOf(server, uid));
    await app.documentShown(title);
    await comeBack();
    await app.chooseMenuItem('info');
    await expect(app.document).toBeVisible();

    await context.clearCookies();
    // As many sites and proxies refuse whoever is not signed in.
    await context.route('**/chrome/session.js?*', (route) => route.fulfill({ status: 403 }));
    await comeBack();
    await expect(app.document).toHaveCount(0);
    await uncovered(page);
    await app.showTab('Gallery');
    await expect(app.manager.getByText('No Documents')).toBeVisible();
  });

  test('an address with a query opens its document for a visitor, who has a library if that fails', async ({
    app,
    page,
    server,
    expectedErrors,
  }) => {
    expectedErrors.push(/Download \S+ failed/, /HTTP error/);
    const { uid, title } = server.site.catalog.require('sales-overview');
    const link = addressOf(server, uid);
    server.set({ downloads: 'cut' });
    await visit(page, link);
    await app.answerAlert('OK');
    await page.getByRole('button', { name: 'Open Your Library' }).click();
    await expect(app.manager).toBeVisible();
    await dropDocument(page, 'My Figures');
    await app.documentShown('My Figures');
    await app.showTab('Gallery');

    server.set({ downloads: 'normal' });
    await visit(page, link);
    await app.documentShown(title);
  });

  test('a query that is no link is ignored', async ({ app, page }) => {
    await visit(page, `${CLIENT}?utm_source=mail`);
    await expect(app.alert).toHaveCount(0);
    await expect(page).toHaveURL(new RegExp(`${CLIENT}$`));
  });

  test("an enterprise server's address opens its document after a sign-in in a window", async ({
    app,
    page,
    server,
  }) => {
    await page.addInitScript("globalES = true; globalServerURL = location.origin + '/v1/'");
    const { uid, portal, title } = server.site.catalog.require('sales-by-store');
    await page.goto(`${CLIENT}?portal_uid=${portal}&analytic_uid=${uid}`);
    await expect(app.alert).toContainText('Authentication Needed', PATIENCE);
    const [window] = await Promise.all([page.waitForEvent('popup'), app.alert.getByRole('button').click()]);
    await fillSignIn(window, server);
    await app.documentShown(title);
  });

  test('a sign-in through Connect lasts beyond a reload, unless the account is deleted, be it offline', async ({
    app,
    page,
    context,
    server,
  }) => {
    const account = app.manager.locator('.table-cell', { hasText: 'alex@harbor.example' });
    const connect = async () => {
      await visit(page);
      await app.submitServerAddress();
      const [window] = await Promise.all([page.waitForEvent('popup'), app.answerAlert('OK')]);
      await fillSignIn(window, server);
      await expect(account).toBeVisible();
    };
    await connect();
    await account.locator('.accessory-view.right').click();
    await app.press('Delete Account');
    await context.setOffline(true);
    await app.answerAlert('Delete');
    await expect(app.manager.getByText('No Accounts')).toBeVisible();
    await page.goto('about:blank');
    await context.setOffline(false);
    await connect();

    await visit(page);
    await app.showTab('Connect');
    await expect(app.manager.getByText('Pharma')).toBeVisible();
  });

  test("the site's session signs the client in, which then offers the server's documents and the samples", async ({
    app,
    page,
    server,
  }) => {
    // The samples stand below the documents of an account's only portal.
    for (const portal of ['pharma', 'public']) server.site.catalog.portals.delete(portal);
    await visitSignedIn(page, server);
    await app.showTab('Gallery');
    await expect(app.manager.getByText('No Documents')).toBeVisible();
    await app.showTab('Connect');
    await expect(app.manager.getByRole('banner').getByText('Sales', { exact: true })).toBeVisible();
    await expect(app.manager.getByText(server.site.catalog.require('regional-sales').title)).toBeVisible();

    await app.manager.getByText('Orlani Samples').click();
    await app.settled();
    const row = app.manager.locator('.samples-view-controller .document-row', { hasText: 'Roven Dashboard' });
    await expect(row).toContainText('Tap To Download');
    // The first tap downloads the sample, and a later one opens it.
    await expect(async () => {
      if (await row.isVisible()) await row.click({ timeout: 1000 });
      await expect(app.document).toBeVisible({ timeout: 1000 });
    }).toPass(PATIENCE);
    await expect.poll(sceneOf(page).texts).toContain('Monthly Sales');
  });
});

test.describe('offline', () => {
  test.slow();

  for (const who of ['a visitor', 'a signed-in user']) {
    test(`a file that ${who} drops on the page opens, also after an offline reload`, async ({
      app,
      page,
      context,
      server,
    }) => {
      await (who === 'a visitor' ? visit(page) : visitSignedIn(page, server));
      await dropDocument(page, 'My Figures');
      await app.documentShown('My Figures');
      await cacheIsFilled(page);

      await context.setOffline(true);
      // As by a link on the start page.
      await page.goto(CLIENT, { referer: new URL('/', page.url()).href });
      await uncovered(page);
      await app.openDocument('My Figures');
      await expect.poll(sceneOf(page).texts).toEqual(expect.arrayContaining(['West', '$12']));
      await expect(app.alert).toHaveCount(0);
    });
  }

  test("a server's document opens offline, though the session cannot be reached", async ({
    app,
    page,
    context,
    server,
  }) => {
    const { uid, title } = server.site.catalog.require('regional-sales');
    await visitSignedIn(page, server);
    await visit(page, addressOf(server, uid));
    await app.documentShown(title);
    await cacheIsFilled(page);

    await context.setOffline(true);
    await page.reload();
    await uncovered(page);
    await expect(page.evaluate(() => fetch('/chrome/session.js'))).rejects.toThrow('Failed to fetch');
    await app.openDocument(title);
    await expect(app.alert).toHaveCount(0);

    // The network is back, and the document stays open.
    await server.revise('regional-sales', { bytes: packFixture(shop()) });
    await context.setOffline(false);
    await expect(async () => {
      await app.chooseMenuItem('sync');
      await expect(app.alert).toContainText('Update Complete', { timeout: 2000 });
    }).toPass(PATIENCE);
    await app.answerAlert('Later');
    await app.showTab('Connect');
    await expect(app.manager.getByText('alex@harbor.example')).toBeVisible();
  });

  test('a new release keeps its texts apart, deletes the old cache, and starts when its server is gone', async ({
    page,
    server,
  }, testInfo) => {
    const folder = testInfo.outputPath('release');
    cpSync(process.env.DIST ?? 'dist', folder, { recursive: true, filter: (file) => !file.endsWith('.map') });
    const middleware: typeof server.middleware = (request, response, next) => {
      // Then the client's requests look like the start page's.
      response.setHeader('Referrer-Policy', 'strict-origin');
      server.middleware(request, response, next);
    };
    const site = await serveApp(middleware, 0, folder);
    const client = new URL(CLIENT, site.resolvedUrls?.local[0]).href;
    const cacheNames = () => page.evaluate(() => caches.keys());
    const publish = async (news: string) => {
      writeFileSync(join(folder, 'news.txt'), news);
      addReleaseFolder(folder);
      await writeServiceWorker(folder);
    };
    const readNews = (base = '') => page.evaluate(async (url) => (await fetch(url)).text(), `${base}news.txt`);
    try {
      await publish('Old');
      await visit(page, client);
      await cacheIsFilled(page);
      const [old] = await cacheNames();

      // The start page is not held to the stored release.
      appendFileSync(join(folder, 'index.html'), '<!-- rebuilt -->');
      expect(await (await page.goto(new URL('/', client).href))?.text()).toContain('rebuilt');
      await publish('New');
      await visit(page, client);
      expect(await readNews()).toBe('Old');
      // Some hosts get the new page at once.
      const [newBase] = readFileSync(join(folder, 'chrome/client.html'), 'utf8').match(/\/release-\w+\//) ?? [];
      expect(await readNews(newBase)).toBe('New');
      await page.evaluate(() => navigator.serviceWorker.ready.then((registration) => void registration.update()));
      await expect
        .poll(() => page.evaluate(async () => (await navigator.serviceWorker.ready).waiting?.state), PATIENCE)
        .toBe('installed');
      expect(await cacheNames()).toEqual([old, expect.any(String)]);

      await expect(async () => {
        // The new worker takes over once no page uses the old one.
        await page.goto('about:blank');
        await visit(page, client);
        expect(await cacheNames()).not.toContain(old);
      }).toPass(PATIENCE);
    } finally {
      await site.close();
    }
    await visit(page, client);
    expect(await readNews()).toBe('New');
  });

  test('the device page opens every sample without asking the network for anything', async ({ app, page, context }) => {
    const underWay = new Set<Request>();
    page.on('request', (request) => underWay.add(request));
    page.on('requestfinished', (request) => underWay.delete(request));
    // The pictures are the last thing that the page fetches ahead.
    await Promise.all([page.waitForRequest(/micro-chart\/.*png/, PATIENCE), app.start()]);
    await expect.poll(() => underWay.size).toBe(0);
    await context.setOffline(true);
    const missed: string[] = [];
    page.on('requestfailed', (request) => missed.push(request.url()));
    for (const viewType of ['ROVEN', 'DORVAN', 'KIRVO', 'STRAVEL', 'GRAVO'] as const) await app.openSample(viewType);
    expect(missed).toEqual([]);
  });
});
