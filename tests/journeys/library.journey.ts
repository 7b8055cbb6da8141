/*
 * Drives the document library through its screens: downloading, listing, filtering, syncing,
 * recalling and deleting. A test first shapes the server with `publish`, then adds accounts,
 * reaches the portal with `browse` or `download`, and reads the result back from the Gallery with
 * `titles` and `row`. Several tests change the server halfway, holding or cutting downloads, so
 * that passing states stand still long enough to be checked. The list is read as a snapshot, so
 * expectations on it are polled until the app has caught up. The tests in the loop run once per
 * device and skin, the two at the end just once.
 */
import type { Locator, Route } from '@playwright/test';
import { packDocument } from 'engine/format/pack';
import { type App, sampleTitle } from 'support/app';
import { deviceFiles, storedIn } from 'support/device-storage';
import { addAccount, DEVICES, DEVICES_IN_SKINS, expect, test } from 'support/journey';
import type { AnalyticsServer } from '../../server/analytics-server';
import type { Publication } from '../../server/catalog';
import { readSource } from '../../tools/pack/read-source';

/**
 * The account that `addAccount` creates when no user is named; with 'sam' it creates the Juniper
 * one.
 */
const HARBOR = 'Harbor Trading';
const JUNIPER = 'Juniper Labs';
/**
 * The sample that passes the same view-type filter as the published copies, so it shows up beside
 * them in several expected lists.
 */
const SAMPLE = sampleTitle('ROVEN');

/** Publishes copies of a small dashboard at the top of the portal "Sales", unless `place` says otherwise. */
function publish(server: AnalyticsServer, titles: string[], place: Partial<Publication> = {}): void {
  const model = server.site.catalog.require('regional-sales');
  // A one-word title is its own uid, which is why tests can pass 'Leaving' or 'Staying' straight
  // to the server. Other characters turn into hyphens one by one: 'Plan (Q1)' becomes 'Plan--Q1-'
  // and 'Plan Q1' becomes 'Plan-Q1', so the two stay apart. `place` is spread last and overrides
  // everything before it.
  for (const title of titles) server.publish({ ...model, uid: title.replace(/\W/g, '-'), title, ...place });
}

/**
 * `:visible` leaves out pooled cells that are not in use at the moment.
 */
const rows = (app: App): Locator => app.manager.locator('.library-listing-cell:visible');
/**
 * Matches a part of the row's whole text, ignoring case. So a row can also be found by its state,
 * such as 'Tap To Update', and two copies of one title both match.
 */
const row = (app: App, title: string): Locator => rows(app).filter({ hasText: title });
const button = (app: App, name: string): Locator => app.manager.getByRole('button', { name, exact: true }).last();

/** The titles in view from top to bottom, which is not the order of the pooled elements. */
function titles(app: App): Promise<string[]> {
  // Position and text are read in one call inside the page, so they belong to the same moment.
  // Nothing here waits or retries; callers poll.
  return rows(app)
    .locator('h3')
    .evaluateAll((headings) =>
      headings
        .sort((first, second) => first.getBoundingClientRect().top - second.getBoundingClientRect().top)
        .map((heading) => heading.textContent),
    );
}

/**
 * Waits for the app to settle, so that the next step does not act on a screen that is still
 * changing.
 */
async function press(app: App, name: string): Promise<void> {
  await button(app, name).click();
  await app.settled();
}

/**
 * Takes the texts one after another, because a text may first appear on the screen that the
 * previous one opened.
 */
async function choose(app: App, ...texts: string[]): Promise<void> {
  for (const text of texts) {
    await app.manager.getByText(text, { exact: true }).filter({ visible: true }).last().click();
    await app.settled();
  }
}

/**
 * Choices add to those of earlier visits: the sheet is not reset when it opens.
 */
async function useSheet(app: App, name: 'Filter' | 'Sort', ...choices: string[]): Promise<void> {
  await press(app, name);
  await choose(app, ...choices);
  await press(app, 'Done');
}

/** Goes from the list of accounts to the top of the portal "Sales". */
async function browse(app: App, account = HARBOR): Promise<void> {
  // The first call switches to the tab, wherever the app is. The second, on a tab already in view,
  // returns from a folder to the list of accounts.
  await app.showTab('Connect');
  await app.showTab('Connect');
  await choose(app, account, 'Sales');
}

async function download(app: App, account: string, ...wanted: string[]): Promise<void> {
  await browse(app, account);
  for (const title of wanted) {
    await row(app, title).click();
    // Waiting here keeps the downloads from overlapping, and guarantees that the document is on
    // the device when the function returns.
    await expect(row(app, title).locator('.state-available')).toBeVisible();
  }
}

async function search(app: App, text: string): Promise<void> {
  // Replaces the previous text and does not wait for the list, so what follows has to poll.
  await app.manager.getByRole('searchbox').fill(text);
}

/** Hides the samples, so that every download is in view. */
async function showDownloadsOnly(app: App): Promise<void> {
  await app.showTab('Gallery');
  await useSheet(app, 'Filter', 'Show Samples');
}

async function libraryFiles(app: App): Promise<number> {
  // Counts the files of downloaded documents; the bundled samples add nothing to it.
  return (await deviceFiles(app.page)).filter((path) => path.includes('__ORLANI_LIBRARY__')).length;
}

for (const [device, skin] of DEVICES_IN_SKINS) {
  test.describe(`on a ${device}`, () => {
    test.use(DEVICES[device]);
    test.beforeEach(async ({ app, server }) => {
      server.unpublish('sales-by-store');
      server.unpublish('retail-operations');
      await app.start({ skin });
    });

    test('downloads queue up, run one at a time and can be cancelled', async ({ app, server }) => {
      publish(server, ['East', 'North']);
      await addAccount(app, server);
      await browse(app);
      // Held downloads stop partway, which keeps one row at 'Downloading' and the others at
      // 'Queued' for the checks below.
      server.set({ downloads: 'held' });
      // The second click must not cancel what the first began.
      await row(app, 'East').dblclick();
      await choose(app, 'North', 'Regional Sales');
      await expect(row(app, 'East')).toContainText('Downloading');
      // Two digits without a leading zero, 10 to 99: the download has begun and is not complete.
      await expect(row(app, 'East').getByRole('progressbar')).toHaveAttribute('aria-valuenow', /^[1-9]\d$/);
      await expect(rows(app).filter({ hasText: 'Queued' })).toHaveCount(2);
      // One running and two queued.
      await expect(app.manager.locator('.qv-badge')).toHaveText('3');

      await app.showTab('Downloads');
      // A click on the running download cancels it, and the next in the queue must take its place.
      await row(app, 'East').click();
      await expect.poll(() => titles(app)).toEqual(['North', 'Regional Sales']);
      await expect(row(app, 'North')).toContainText('Downloading');
      server.set({ downloads: 'normal' });
      await expect(app.manager.getByText('No Downloads')).toBeVisible();

      await showDownloadsOnly(app);
      // East is missing here too: a cancelled download leaves no document behind.
      await expect.poll(() => titles(app)).toEqual(['North', 'Regional Sales']);
      await expect(app.manager.getByRole('tab', { name: 'Downloads' })).toBeHidden();
    });

    test('documents, favourites, filters and sort outlast a reload and the network', async ({
      app,
      server,
      context,
    }) => {
      publish(server, ['East', 'North']);
      await addAccount(app, server);
      await download(app, HARBOR, 'East', 'North');
      await showDownloadsOnly(app);
      // Descending puts North above East, the order to look for after the reload.
      await useSheet(app, 'Sort', 'Title', 'Descending');
      await row(app, 'East').getByRole('button', { name: 'Details' }).click();
      await press(app, 'Favorite');
      // The favourite must have reached the device's storage before the reload, or the reload
      // could overtake the write.
      await expect
        .poll(() => storedIn(app.page, 'reports'))
        .toContainEqual(expect.objectContaining({ favorite: true }));

      await app.reload();
      // Lets the page finish loading before the network is taken away.
      await app.page.waitForLoadState('networkidle');
      await app.showTab('Gallery');
      await expect.poll(() => titles(app)).toEqual(['North', 'East']);
      await expect(rows(app).locator('.new')).toHaveCount(2);
      await context.setOffline(true);
      // Offline, the document can come from the device alone. Opening it also clears its unread
      // mark, while East keeps its own.
      await app.openDocument('North');
      await app.showTab('Gallery');
      await expect(row(app, 'North').locator('.new')).toHaveCount(0);
      await expect(row(app, 'East').locator('.new.favorite')).toBeVisible();
      await app.showTab('Favorites');
      await expect.poll(() => titles(app)).toEqual(['East']);
    });

    test('searches literally, and filters by view type, unread and account', async ({ app, server }) => {
      publish(server, ['Plan (Q1)', 'Plan Q1']);
      await addAccount(app, server);
      await addAccount(app, server, 'sam');
      await download(app, HARBOR, 'Plan (Q1)');
      await download(app, JUNIPER, 'Plan Q1');
      await app.showTab('Gallery');
      // The unbalanced parenthesis would be a syntax error in a regular expression. Taken
      // literally, it is found in 'Plan (Q1)' and not in 'Plan Q1'.
      await search(app, '(Q1');
      await expect.poll(() => titles(app)).toEqual(['Plan (Q1)']);
      await search(app, 'nothing');
      await expect(app.manager.getByText('No Matches Found')).toBeVisible();
      await search(app, '');
      await expect(button(app, 'Filter')).toHaveAttribute('aria-pressed', 'false');

      // Switches off four view types, which leaves the sample of the remaining type and the two
      // downloads that share it.
      await useSheet(app, 'Filter', 'Dorvan', 'Stravel', 'Gravo', 'Kirvo');
      await expect.poll(() => titles(app)).toEqual([SAMPLE, 'Plan (Q1)', 'Plan Q1']);
      await expect(button(app, 'Filter')).toHaveAttribute('aria-pressed', 'true');
      // Joins the view-type filter that is still set. Harbor's document goes, while the sample
      // stays.
      await useSheet(app, 'Filter', JUNIPER);
      await expect.poll(() => titles(app)).toEqual([SAMPLE, 'Plan Q1']);
      // Opening the document marks it as read, so the Unread filter must drop it next.
      await app.openDocument('Plan Q1');
      await app.showTab('Gallery');
      await useSheet(app, 'Filter', 'Unread');
      await expect.poll(() => titles(app)).toEqual([SAMPLE]);
      await useSheet(app, 'Filter', 'Reset Filters');
      await expect(button(app, 'Filter')).toHaveAttribute('aria-pressed', 'false');

      await test.step('a filter goes with its account', async () => {
        await useSheet(app, 'Filter', JUNIPER);
        await app.showTab('Connect');
        await app.showTab('Connect');
        await app.manager.locator('.table-cell', { hasText: JUNIPER }).locator('.accessory-view.right').click();
        await choose(app, 'Delete Account');
        await app.answerAlert('Delete');
        // The document opened above came from the deleted account, so it has to close as well.
        await expect(app.document).toHaveCount(0);
        await app.showTab('Gallery');
        // Lower case on purpose: the search ignores case. Harbor's document could not appear if
        // the filter for Juniper had outlived its account.
        await search(app, 'plan');
        await expect.poll(() => titles(app)).toEqual(['Plan (Q1)']);
        await expect(button(app, 'Filter')).toHaveAttribute('aria-pressed', 'false');
      });
    });

    test('a followed folder is mirrored once it may be, and another account’s copy is spared', async ({
      app,
      server,
    }) => {
      publish(server, ['Leaving', 'Staying'], { parent: 'stores' });
      await addAccount(app, server, 'sam');
      await browse(app, JUNIPER);
      // Sam's account gets its own copy of 'Leaving' first, so the same id later exists under two
      // accounts.
      await choose(app, 'Stores', 'Leaving');
      await expect(row(app, 'Leaving').locator('.state-available')).toBeVisible();
      await app.showTab('Connect');
      await addAccount(app, server);
      await browse(app);
      // Pretends to be on a mobile connection, which makes the sync wait until 'Wi-Fi Only' is
      // switched off below.
      await app.page.evaluate('orlaniNative.connection.type = "4g"');
      await app.manager.getByRole('switch', { name: 'Sync Folder' }).click();
      await expect(app.manager.locator('.sync-item')).toContainText('Waiting for Wi-Fi');
      await app.openSettings();
      await app.press('Wi-Fi Only', 'Done');
      await showDownloadsOnly(app);
      // Sorted, because the order of arrival does not matter here. 'Leaving' is there twice, once
      // per account.
      await expect.poll(async () => (await titles(app)).sort()).toEqual(['Leaving', 'Leaving', 'Staying']);

      // One change of each kind for the mirror to pick up: a document added, one withdrawn and one
      // replaced.
      publish(server, ['Arriving'], { parent: 'stores' });
      server.unpublish('Leaving');
      await server.revise('Staying', { bytes: server.site.catalog.require('sales-overview').bytes });
      await app.raise('resume');
      // The samples are hidden, so the sample's title here belongs to 'Staying' with its new
      // content. The withdrawn document is still listed after this first sync.
      await expect.poll(async () => (await titles(app)).sort()).toEqual(['Arriving', 'Leaving', 'Leaving', SAMPLE]);
      // The withdrawn document goes with a second sync, two minutes later on the page's clock.
      await app.page.clock.setSystemTime(Date.now() + 2 * 60_000);
      await app.raise('resume');
      await expect.poll(async () => (await titles(app)).sort()).toEqual(['Arriving', 'Leaving', SAMPLE]);
      expect(await storedIn(app.page, 'reports')).toContainEqual(
        expect.objectContaining({ id: 'Leaving', userID: 'sam' }),
      );
      // The surviving copy must still have its content, not just its record.
      await app.openDocument('Leaving');
    });

    test('a recall marks a closed document, and closes and removes the open one', async ({ app, server }) => {
      publish(server, ['Closed', 'Open']);
      await addAccount(app, server);
      await download(app, HARBOR, 'Closed', 'Open');
      await showDownloadsOnly(app);
      await app.openDocument('Open');
      for (const uid of ['Closed', 'Open']) server.recall(uid);
      // Coming back to the foreground makes the app learn of the recalls.
      await app.raise('resume');
      await expect(app.alert).toContainText('Report Recalled');
      await app.answerAlert('OK');
      await expect(app.document).toHaveCount(0);

      await app.showTab('Gallery');
      await expect.poll(() => titles(app)).toEqual(['Closed']);
      await expect(row(app, 'Closed').locator('.alert-icon')).toBeVisible();
      // The recalled 'Closed' keeps its row, but its file is gone already. A tap on the row and
      // the alert's OK then remove the row too.
      await expect.poll(() => libraryFiles(app)).toBe(0);
      await row(app, 'Closed').click();
      await app.answerAlert('OK');
      await expect(app.manager.getByText('No Documents')).toBeVisible();
    });

    test('deleting a sample and a download leaves the others whole', async ({ app, server }) => {
      publish(server, ['Sales East']);
      await addAccount(app, server);
      await addAccount(app, server, 'sam');
      for (const account of [HARBOR, JUNIPER]) await download(app, account, 'Sales East');
      await app.showTab('Gallery');
      await search(app, 'Sales ');
      // Waits until the search has taken effect, so that the deletions below start from the
      // narrowed list.
      await expect(row(app, sampleTitle('GRAVO'))).toBeHidden();
      for (const title of [sampleTitle('DORVAN'), 'Sales East']) {
        await press(app, 'Delete');
        // Both accounts' copies of 'Sales East' match, and one of them is to be deleted.
        await row(app, title).first().click();
        await press(app, 'Delete');
      }
      await expect.poll(() => titles(app)).toEqual([SAMPLE, 'Sales East']);
      // Two copies were downloaded and one was deleted; the other account's file must remain.
      await expect.poll(() => libraryFiles(app)).toBe(1);
      await app.openDocument('Sales East');
      await app.openDocument(SAMPLE);
    });

    test('a cut connection is reported once, and leaves the old version', async ({ app, server, expectedErrors }) => {
      expectedErrors.push(/Download \S+ failed/);
      publish(server, ['East', 'North']);
      await addAccount(app, server);
      await download(app, HARBOR, 'Regional Sales');
      await showDownloadsOnly(app);
      // Makes a newer version available while the device holds the old one, so the row offers an
      // update.
      await server.revise('regional-sales');
      server.set({ downloads: 'held' });
      await browse(app);
      await row(app, 'Tap To Update').click();
      // These two queue up behind the held update, and must not raise alerts of their own when it
      // fails.
      await choose(app, 'East', 'North');
      await expect(row(app, 'Regional Sales').getByRole('progressbar')).toBeVisible();
      server.set({ downloads: 'cut' });
      // The `s` flag lets the dot match line breaks between the alert's title and its message.
      await expect(app.alert).toContainText(/Download Failed.*check your connection/s);
      await app.answerAlert('OK');
      // Comes before the check for further alerts, so that the queue has emptied by then.
      await expect(rows(app).filter({ hasText: /Queued|Downloading/ })).toHaveCount(0);
      await expect(row(app, 'Tap To Update')).toBeVisible();
      await expect(app.alert).toHaveCount(0);

      // The failed update must not have damaged the version on the device. Downloads are still
      // being cut, so a sync asked for by hand reports its own failure.
      await app.openDocument('Regional Sales');
      await app.chooseMenuItem('sync');
      await expect(app.alert).toContainText(/Download Failed.*check your connection/s);
      await app.answerAlert('OK');
    });

    test('Info describes a document, and browsing offline shows an error until the network is back', async ({
      app,
      server,
      context,
    }) => {
      const { bytes, summary = '' } = server.site.catalog.require('sales-overview');
      publish(server, ['Overview'], { bytes });
      await addAccount(app, server);
      await browse(app);
      await row(app, 'Overview').getByRole('button', { name: 'Details' }).click();
      await press(app, 'Tap To Download');
      await expect(row(app, 'Overview').locator('.state-available')).toBeVisible();
      await row(app, 'Overview').getByRole('button', { name: 'Details' }).click();
      const info = app.manager.locator('.veveravod-detail-view').last();
      // The size is worked out from the published bytes in units of 2^20: 1,572,864 bytes would
      // read '1.50 MB'.
      for (const fact of [`${(bytes.length / 2 ** 20).toFixed(2)} MB`, summary, /Updated\s+January 19, 2026/]) {
        await expect(info).toContainText(fact);
      }
      await choose(app, 'Creator');
      await expect(info).toContainText('@');

      await browse(app);
      await context.setOffline(true);
      await choose(app, 'Stores');
      await expect(app.manager.getByText('Cannot Connect to Internet')).toBeVisible();
      await expect(app.manager.getByRole('searchbox')).toBeHidden();
      // Nothing is clicked after this: the folder has to load by itself once the network returns.
      await context.setOffline(false);
      await expect(app.manager.getByText('Operations')).toBeVisible();

      // The account is opened offline this time, and the network returns while it is on show. The
      // click on 'Sales' waits until the portal can be clicked.
      await context.setOffline(true);
      await app.showTab('Connect');
      await choose(app, HARBOR);
      await context.setOffline(false);
      await choose(app, 'Sales');
      await expect(row(app, 'Overview')).toBeVisible();
      await app.goBack();
      await app.goBack();
      await expect(app.manager.getByText(HARBOR)).toBeVisible();
    });
  });
}

test('a template is filled in from its server with progress, and then opens offline', async ({
  app,
  page,
  server,
  context,
  baseURL,
}) => {
  // The download address of the document with the uid 'data', published below. The template
  // requests it twice, so that its progress has a halfway point.
  const address = `${baseURL}/api/2/documents/data/download`;
  const { description, csv = '' } = readSource('samples/server/regional-sales');
  const template = packDocument({ ...description, requests: [{ url: address }, { url: address }] });
  publish(server, ['data'], { portal: 'public', bytes: new TextEncoder().encode(csv) });
  publish(server, ['Forecast'], { extension: 'zpt', bytes: template });
  // Runs ahead of the page's own scripts, so the option is in place when the app first loads.
  await page.addInitScript(() => localStorage.setItem('OrlaniDeveloperOptions', '{"developerMode":true}'));
  await app.start();
  await app.showTab('Gallery');
  await press(app, 'Settings');
  await choose(app, 'Template Documents');
  await press(app, 'Done');
  await addAccount(app, server);
  await browse(app);

  const held: Route[] = [];
  // Keeps the request without answering it, so it hangs until the test lets it continue.
  await page.route(address, (route) => void held.push(route));
  await row(app, 'Forecast').click();
  for (const percent of ['0', '50']) {
    // A single waiting request shows that the second is not sent before the first is answered.
    // None of two done is 0 percent, one of two is 50. Taking the route out of the array lets the
    // next round wait for a new one.
    await expect.poll(() => held.length).toBe(1);
    await expect(row(app, 'Forecast').getByRole('progressbar')).toHaveAttribute('aria-valuenow', percent);
    await held.pop()?.continue();
  }
  await expect(row(app, 'Forecast').locator('.state-available')).toBeVisible();
  await showDownloadsOnly(app);
  // The fetched data must have been stored along with the template.
  await context.setOffline(true);
  await app.openDocument('Forecast');
});

test('a library of 1,000 documents scrolls and searches with a screenful of rows', async ({ app, page }) => {
  await app.start();
  const [sample] = await storedIn(app.page, 'reports');
  // The sample's key is dropped, because `add` fails on a key that already exists.
  await page.evaluate(async ({ dbID: _key, ...record }) => {
    const request = indexedDB.open('reports');
    await new Promise((resolve) => request.addEventListener('success', resolve));
    const transaction = request.result.transaction('reports', 'readwrite');
    for (let n = 1; n <= 1000; n++)
      transaction.objectStore('reports').add({ ...record, id: `n${n}`, title: `Report ${n}` });
    // The records are sure to be stored once the transaction completes, not when `add` returns.
    await new Promise((resolve) => transaction.addEventListener('complete', resolve));
  }, sample);
  await app.reload();
  await app.showTab('Gallery');
  // Wheel events go to whatever lies under the pointer.
  await rows(app).first().hover();
  // One turn of the wheel may not reach the end, so scrolling is repeated until the last title is
  // in view.
  await expect(async () => {
    await page.mouse.wheel(0, 20_000);
    expect(await titles(app)).toContain('Report 1000');
  }).toPass({ intervals: [100] });
  // Counts hidden cells as well, so it limits the whole pool and not just the rows in view.
  expect(await app.manager.locator('.library-listing-cell').count()).toBeLessThan(50);
  // Starts in the middle of a word, and still fits just one of the thousand titles.
  await search(app, 'port 777');
  await expect.poll(() => titles(app)).toEqual(['Report 777']);
});
