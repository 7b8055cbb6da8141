/*
 * Journeys that open documents by link, share page, gallery row and Back, and check what becomes
 * of them when they are revised, recalled, expired, unreadable or gone. They drive the app through
 * its fixture while the analytics server fixture plays the other side: a test publishes, revises
 * or recalls there, then looks at what the app shows. Order matters throughout: accounts come
 * before their links, and waits for short-lived states start before the action that causes them.
 * The first group runs once for each device profile, the rest once.
 */
import type { Page, Route } from '@playwright/test';
import { packDocument } from 'engine/format/pack';
import { countBy } from 'es-toolkit';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { sampleTitle } from 'support/app';
import { packFixture, shop } from 'support/document-fixtures';
import { addAccount, DEVICES, documentLink, expect, openByLink, openLink, signIn, test } from 'support/journey';
import { watchActions } from 'support/page-engine';
import { sceneOf } from 'support/page-scene';
import type { AnalyticsServer } from '../../server/analytics-server';
import { readSource } from '../../tools/pack/read-source';

const MINUTE_MS = 60_000;

const { description, csv } = readSource('samples/server/regional-sales');

/** Publishes a dashboard that may be opened for an hour after its download. */
function publishFlashReport(server: AnalyticsServer): void {
  const title = 'Flash Report';
  // The lifetime of one hour is what the jumps of 61 minutes in the tests below are measured
  // against.
  const bytes = packDocument({ ...description, title, expirationTime: 1, expirationUnit: 'HOURS' }, csv);
  server.publish({ uid: 'flash', portal: 'sales', title, viewType: 'ROVEN', bytes });
}

/** Counts the reports that the app opens and closes in the engine. */
async function countOpenReports(page: Page): Promise<() => Promise<number>> {
  // Watching starts with this call, so a report that was opened earlier is not counted.
  const actions = await watchActions(page);
  return async () => {
    // An action that has not happened yet has no key in the result of countBy, hence the zeros.
    // Three opens and two closes give 1, the one report still open.
    const { openReport = 0, closeReport = 0 } = countBy(await actions(), ({ action }) => action);
    return openReport - closeReport;
  };
}

for (const [device, settings] of Object.entries(DEVICES)) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    test('a document grows in behind its account’s splash, and Back returns to the one before', async ({
      app,
      page,
      server,
    }) => {
      await app.start();
      await addAccount(app, server);
      const openReports = await countOpenReports(page);
      await app.openSample('ROVEN');

      // The wait starts before the link is opened and is awaited afterwards, because the scale is
      // below 1 only while the screen grows. A screen without a transform yields the identity
      // matrix, whose scale is 1, so it does not match.
      const isScaled = page.waitForFunction(() =>
        Array.from(document.querySelectorAll('#holder .navigation-view')).some((screen) => {
          const { a: scale } = new DOMMatrix(getComputedStyle(screen).transform);
          return scale < 1;
        }),
      );
      await openLink(page, documentLink(page, server, 'regional-sales'));
      await expect(page.locator('.document-splash')).toContainText('Regional Sales');
      await expect(page.locator('.document-splash h2')).toHaveText(/^Refreshed \w+ \d+, \d{4} \d+:\d\d [AP]M$/);
      await expect(page.locator('.document-splash img')).toBeVisible();
      await isScaled;
      await app.documentShown('Regional Sales');

      await page.goBack();
      await app.documentShown('Sales Overview');
      // After Back, one report may remain in the engine. The close can trail the change of
      // screens, so the count is polled.
      await expect.poll(openReports).toBe(1);
      await expect.poll(() => JSON.stringify(server.events())).toMatch(/app_zpx_open.*app_zpx_close/);
    });

    test('Refresh says that nothing is new, or offers an update with the new numbers', async ({
      app,
      page,
      server,
    }) => {
      const values = () => sceneOf(page).named('value').texts();
      await app.start({ skin: 'dark' });
      await addAccount(app, server);
      await openByLink(app, server, 'regional-sales');
      // Until a value with a digit is drawn there may be nothing to compare, so the snapshot is
      // taken only after that.
      await expect.poll(values).toContainEqual(expect.stringMatching(/\d/));
      const before = await values();

      await page.context().setOffline(true);
      await expect(page.locator('.part-action-sync')).toBeDisabled();
      await page.context().setOffline(false);
      // As when the server has been restarted.
      server.revokeTokens();
      await app.chooseMenuItem('sync');
      await signIn(page, server);
      await expect(app.alert).toContainText('most recent data');
      await app.answerAlert('OK');

      // Puts a 9 in front of whatever follows a cell ending in -01, so that 120 there would become
      // 9120. The structure stays the same and only numbers change, which is how the update can be
      // told from the old data.
      await server.revise('regional-sales', { bytes: packDocument(description, csv?.replace(/-01,/g, '-01,9')) });
      await app.chooseMenuItem('sync');
      await app.answerAlert('Later');
      // Choosing Later must leave the old numbers on screen; the same offer is then made again and
      // accepted.
      expect(await values()).toEqual(before);

      await app.chooseMenuItem('sync');
      await app.answerAlert('Update');
      await expect(page.locator('.document-splash')).toBeVisible();
      await app.documentShown('Regional Sales');
      await expect.poll(values).toContainEqual(expect.stringMatching(/\d/));
      expect(await values()).not.toEqual(before);

      await test.step('a document that refreshes itself does so when it is opened', async () => {
        const pack = (figures?: string) => packDocument({ ...description, refreshType: 'AUTO' }, figures);
        const bytes = pack(csv);
        server.publish({ uid: 'live', title: 'Live', portal: 'sales', viewType: 'ROVEN', bytes, modifiedAt: 1e12 });
        await openByLink(app, server, 'live');
        // Requests for other paths turn into an empty list, which flatMap drops, so only the
        // statuses for this document remain, in order.
        const statuses = () => server.requests().flatMap(({ path, status }) => (path.includes('/live/') ? status : []));
        // The 200 is the download. The 304 answers the check that the document makes by itself on
        // opening, while the server still has the same version.
        await expect.poll(statuses).toEqual([200, 304]);
        await server.revise('live', { bytes: pack(csv?.replace(/-01,/g, '-01,9')) });
        await expect(app.alert).toHaveCount(0);
        // Another document has to come in between, so that the link opens the live one afresh and
        // triggers its own refresh. No question is expected for it, only the notice that it is
        // done.
        await app.openSample('DORVAN');
        await openLink(page, documentLink(page, server, 'live'));
        await expect(app.alert).toContainText('Update Complete');
      });
    });

    test('only a long pause rechecks the recalls, and a document that has expired meanwhile closes', async ({
      app,
      page,
      server,
    }) => {
      const pauseFor = async (milliseconds: number) => {
        // The clock moves between the two events, so the app sees a pause of the given length
        // without the test waiting for it. Setting the system time does not fire timers, so the
        // reaction comes from the resume. The new time is counted from the page's own clock, which
        // lets several pauses add up.
        await app.raise('pause');
        await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + milliseconds);
        await app.raise('resume');
      };
      publishFlashReport(server);
      await page.clock.install();
      await app.start();
      await addAccount(app, server);
      // An account whose server cannot be reached does not keep the others from being asked.
      await app.submitServerAddress(`${new URL(page.url()).origin}/v1`);
      await signIn(page, server, 'sam');
      await expect(app.manager.locator('.organization-cell')).toHaveCount(2);
      // Cut off only once both organizations are listed, so that the second account exists before
      // its address goes dead.
      await page.context().route('**/v1/**', (route) => route.abort());
      await openByLink(app, server, 'regional-sales');

      server.recall('regional-sales');
      // Ten seconds, too short for a recheck, although the recall is already in force on the
      // server.
      await pauseFor(MINUTE_MS / 6);
      // An expectation of no alert passes at once, so a trip into the menu and back first gives an
      // unwanted one time to appear.
      await app.chooseMenuItem('info');
      await app.raise('backbutton');
      await expect(app.alert).toHaveCount(0);
      await pauseFor(2 * MINUTE_MS);
      await expect(app.alert).toContainText(/recalled/i);
      await app.alert.getByRole('button').click();
      await expect(app.document).toHaveCount(0);

      await openByLink(app, server, 'flash');
      // One minute more than the hour that the report may be kept. Its document then has to be
      // gone when the app resumes.
      await pauseFor(61 * MINUTE_MS);
      await expect(app.document).toHaveCount(0);

      await test.step('its row then fetches it again without a question', async () => {
        await app.showTab('Gallery');
        await app.manager.getByRole('searchbox').fill('flash');
        await app.manager.getByText('Flash Report').click();
        // A row that has just changed its place is still leaving the old one.
        await expect(app.manager.locator('.state-available:visible', { hasText: 'Flash Report' })).toHaveCount(1);
        await expect(app.alert).toHaveCount(0);
      });
    });

    test('Back and links open a document as it is now, and none that has expired', async ({
      app,
      page,
      server,
      expectedErrors,
    }) => {
      // Opening the expired report offline, at the end of this test, makes a download fail on
      // purpose.
      expectedErrors.push(/Download \S+ failed/);
      publishFlashReport(server);
      await page.clock.install();
      await app.start();
      await addAccount(app, server);
      await openByLink(app, server, 'regional-sales');
      await app.openSample('STRAVEL');
      await server.revise('regional-sales');
      await app.showTab('Connect');
      await app.press('Harbor Trading', 'Sales', 'Regional Sales');
      await expect(app.manager.getByText('Tap To Update')).toHaveCount(0);
      // Back leaves the manager one step at a time, and the loop spares the test from knowing how
      // many steps there are. The single Back after it moves between documents.
      while (await app.manager.isVisible()) await app.goBack();
      await app.goBack();
      await app.documentShown('Regional Sales');

      await openByLink(app, server, 'flash');
      await app.openSample('STRAVEL');
      await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + 61 * MINUTE_MS);
      // The history now holds Regional Sales, Flash Report and the sample. The report ran out a
      // minute ago, so Back has to pass over it and land on Regional Sales.
      await app.goBack();
      await app.documentShown('Regional Sales');

      const link = documentLink(page, server, 'flash');
      await page.context().setOffline(true);
      // With its hour over, the report has to be fetched again, which fails offline. The same link
      // works once the connection is back.
      await openLink(page, link);
      await expect(app.alert).toContainText('Import Failed');
      await app.answerAlert('OK');
      await page.context().setOffline(false);
      await openLink(page, link);
      await app.documentShown('Flash Report');
    });
  });
}

test('a private link starts the app, asks for a sign-in and opens; Share then offers its link', async ({
  app,
  page,
  server,
  baseURL,
}) => {
  // Puts the page on the site's origin without starting the app, so that the link can be built
  // first.
  await page.goto('/plist.json');
  const link = documentLink(page, server, 'regional-sales');
  // URLSearchParams encodes the link, so that characters such as & and ? in it are not taken for
  // parts of the outer address. The tour is switched on here to show that a start with a link goes
  // past it.
  await app.start({ url: `/#${new URLSearchParams({ link })}`, tour: true });
  await expect(page.locator('.tour-view')).toHaveCount(0);
  await expect(app.alert).toContainText(new URL(page.url()).host);
  await app.answerAlert('Connect');
  await signIn(page, server);
  await app.documentShown('Regional Sales');

  await app.chooseMenuItem('share');
  await expect(page.getByLabel('Share this link')).toHaveValue(new RegExp(`^${baseURL}.*regional-sales`));
  await expect(page.getByText('Email', { exact: true })).toBeVisible();
});

test('a link to a server that stays silent can be left, and the next one opens', async ({ app, page, server }) => {
  const splash = page.locator('.app-service-splash');
  // Requests that are held without an answer. They are kept so that they can be failed at the end.
  const unanswered: Route[] = [];
  let isSilent = true;
  const openPublic = async () => {
    await openLink(page, documentLink(page, server, 'sales-overview'));
    await app.answerAlert('Connect');
  };
  await app.start();
  // The handler reads isSilent for each request. While it is true, the route is neither continued
  // nor aborted, so the request hangs; setting it to false lets later ones through.
  await page.route('**/api', (route) => (isSilent ? unanswered.push(route) : route.continue()));
  for (const leave of [() => app.press('Cancel'), () => app.goBack()]) {
    await openPublic();
    // The splash has to be fully shown before it is left, so that both ways out are tried on a
    // finished splash and not on one still fading in.
    await expect(splash).toHaveCSS('opacity', '1');
    await leave();
    await expect(splash).toHaveCount(0);
  }
  isSilent = false;
  await openPublic();
  await app.documentShown(server.site.catalog.require('sales-overview').title);
  // The abandoned requests fail only now, with a document open. Such a late failure must neither
  // raise an alert nor bring up the host browser.
  for (const route of unanswered) await route.abort();
  await app.showTab('Favorites');
  await expect(page.locator('.host-browser').or(app.alert)).toHaveCount(0);
});

test('a share page starts the app with its document, also when that has been downloaded before', async ({
  app,
  page,
  server,
}) => {
  const { uid, title } = server.site.catalog.require('sales-overview');
  for (const time of ['first', 'second']) {
    await page.goto(`/share/${uid}`);
    await page.getByRole('link', { name: 'Open in Orlani' }).click();
    // The app asks about the server only the first time; on the second round it already knows it
    // and must open the document without a question.
    if (time === 'first') await app.answerAlert('Connect');
    await app.documentShown(title);
  }
});

test('a document that cannot be read says why, whether it is tapped or opened by a link', async ({
  app,
  page,
  server,
}) => {
  const entries = unzipSync(packFixture(shop()));
  // Declares a text column to be a number while the packed data keeps its text, so that the
  // description and the data contradict each other. The replacement depends on the exact spelling
  // of the JSON, without spaces after the colon.
  const json = strFromU8(entries['document.json']).replace('"name":"Manager"', '"name":"Manager","dataType":"NUMBER"');
  const bytes = zipSync({ ...entries, 'document.json': strToU8(json) });
  server.publish({ uid: 'unreadable', title: 'Unreadable', portal: 'sales', viewType: 'STRAVEL', bytes });
  await app.start();
  await addAccount(app, server);
  for (const open of [
    () => app.press('Harbor Trading', 'Sales', 'Unreadable'),
    () => openLink(page, documentLink(page, server, 'unreadable')),
  ]) {
    await open();
    // The s flag lets the pattern run across line breaks in the alert.
    await expect(app.alert).toContainText(/could not be opened.*column "manager": its type, Utf8/s);
    await app.answerAlert('OK');
  }
});

test('a document of a view type that the app does not show is refused', async ({ app, page, server }) => {
  const bytes = packFixture(shop({ viewType: 'VESK' }));
  server.publish({ uid: 'schedule', title: 'Schedule', portal: 'sales', viewType: 'VESK', bytes });
  await app.start();
  await addAccount(app, server);
  await openLink(page, documentLink(page, server, 'schedule'));
  await expect(app.alert).toContainText('cannot be opened with this version of Orlani');
  await app.answerAlert('OK');
  // Opening a sample shows that the refusal left the app usable.
  await app.openSample('GRAVO');
});

test('a document whose file is gone says so, in the log as well, and gives way to the home screen', async ({
  app,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/Failed to open report/);
  // An init script runs before the page's own scripts, so persistent logging is already on when
  // the app reads its options.
  await page.addInitScript(() => {
    localStorage.OrlaniDeveloperOptions = '{"persistentLogging":true}';
  });
  await app.start();
  await page.evaluate(async () => {
    const path = '/app_samples/roven-sales-overview.zpx';
    // Only the file goes; the gallery still lists the document, so the tap reaches the open that
    // fails.
    await (await window.orlaniNative?.fileSystem?.resolveLocalFileSystemURL(path))?.remove();
  });
  await app.showTab('Gallery');
  await app.manager.getByText('Sales Overview').click();
  await expect(app.alert).toContainText('could not be opened');
  expect(await page.evaluate(() => localStorage.OrlaniDeveloperLog)).toMatch(/Failed to open report: .*NOT_FOUND/);
  await app.answerAlert('OK');
  await expect(page.locator('.document-view-controller')).toHaveCount(0);
  await app.showTab('Gallery');
});

test('a document opens behind a spinner while its view is on the way, and gets no blame when that is lost', async ({
  app,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/view could not be loaded/);
  const spinner = page.locator('.document-view-controller .spin-view');
  // Holds the request for the view until the spinner is visible and only then drops it. Aborted at
  // once, it could fail before there was a spinner to see.
  const loseWhenAwaited = async (route: Route) => {
    await spinner.waitFor();
    await route.abort();
  };
  // Limited to one request, so that the second attempt at the end of the test gets the real file.
  await page.route('**/assets/dorvan-widget-view-controller-*.js', loseWhenAwaited, { times: 1 });
  await app.start();
  await app.showTab('Gallery');
  await app.manager.getByText(sampleTitle('DORVAN')).click();
  await expect(app.alert).toContainText('check your connection');
  await expect(spinner).toHaveCount(0);
  await app.answerAlert('OK');
  await app.openSample('DORVAN');
});

test.describe('on a phone, in a hurry', () => {
  test.use(DEVICES.phone);

  test('a menu that is pressed as the manager slides in stays shut, and does the manager no harm', async ({
    app,
    page,
  }) => {
    await app.start();
    await app.openSample('STRAVEL');
    // A key press does not wait for its target to stand still, as a tap would, so the next press
    // reaches the More button while the manager is still sliding in.
    await app.document.locator('.part-action-show-manager').press('Enter');
    await app.document.getByRole('button', { name: 'More' }).press('Enter');
    await app.settled();
    await expect(app.manager).toBeVisible();
    await expect(page.getByText('Help', { exact: true })).toHaveCount(0);
    await app.raise('backbutton');
    await expect(app.manager).toBeHidden();
    await app.openSample('DORVAN');
  });
});
