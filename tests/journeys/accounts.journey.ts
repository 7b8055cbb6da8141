// What keeps accounts apart, and safe from other tabs and from strangers' links.
import { App } from 'support/app';
import { storedIn } from 'support/device-storage';
import { addAccount, expect, openByLink, signIn, test } from 'support/journey';
import { AnalyticsServer } from '../../server/analytics-server';
import { publishSamples } from '../../server/documents';
import { serveApp } from '../../tools/serve';

const PASSCODE = '2580';

/**
 * The code goes in twice, once as the choice and once as its repetition. Waiting for each request
 * keeps the digits from reaching the wrong screen.
 */
async function enterNewPasscode(app: App): Promise<void> {
  for (const request of ['4 or more digits', 'Re-enter your passcode']) {
    await expect(app.page.getByText(request)).toBeVisible();
    await app.enterPasscode(PASSCODE);
  }
  await expect(app.page.locator('.pin-registration')).toHaveCount(0);
}

// Both servers offer Regional Sales from one origin and differ only by the path /twin. Whatever is
// kept by document id or by origin alone would mix them up, and each check below looks at one such
// place.
test('two servers that use the same ids share no filter, permission, usage report or recall', async ({
  app,
  page,
  server,
}) => {
  // Its accounts are permitted to use another app, not this one.
  const twin = new AnalyticsServer({ base: '/twin', productDomain: 'twin.example' });
  await publishSamples(twin);
  twin.site.directory.users[0].accounts = [{ uid: 'harbor', title: 'Twin Trading' }];
  // The twin gets each request first and passes on what it does not answer, so both live on one
  // port. Port 0 lets the system pick a free one.
  const site = await serveApp(
    (request, response, next) => twin.middleware(request, response, () => server.middleware(request, response, next)),
    0,
    process.env.DIST,
  );
  const origin = new URL(site.resolvedUrls?.local[0] ?? '').origin;
  const rows = app.manager.locator('.library-listing-cell:visible');
  // The filter must leave exactly one row, or the click could open the other server's document of
  // the same title.
  const openOnly = async (organization: string) => {
    await app.showTab('Gallery');
    await app.press('Filter', organization, 'Done');
    await expect(rows).toHaveCount(1);
    await rows.click();
    await app.documentShown('Regional Sales');
  };
  const share = page.locator('.share-options-controller');
  const closeShare = async () => {
    while (await page.locator('.popover:visible').count()) await app.goBack();
  };
  const reportsOf = ({ site: { events } }: AnalyticsServer) => events.map((event) => Object(event).event_type);
  const recalled = async () =>
    (await storedIn(page, 'reports')).filter(({ metadata }) => String(metadata).includes('"recalled":true'));

  await app.start({ url: origin });
  for (const [address, each, organization] of [
    [origin, server, 'Harbor Trading'],
    [`${origin}/twin`, twin, 'Twin Trading'],
  ] as const) {
    await app.submitServerAddress(address);
    await signIn(page, each);
    await app.press(organization, 'Sales', 'Regional Sales');
    await expect(rows.locator('.state-available')).toBeVisible();
    await app.showTab('Connect');
  }
  await app.showTab('Gallery');
  await app.press('Filter', 'Show Samples', 'Done');
  await expect(rows).toHaveCount(2);

  await openOnly('Harbor Trading');
  await app.chooseMenuItem('share');
  await expect(share).toContainText('Email');
  await closeShare();
  await openOnly('Twin Trading');
  await app.chooseMenuItem('share');
  await expect(share.getByRole('textbox')).toHaveValue(/\/twin\/share/);
  await expect(share).not.toContainText('Email');
  await closeShare();
  // Opening the twin's document has closed the first one, so the first server has heard of an
  // opening and a closing. The twin's document is still open.
  await expect.poll(() => reportsOf(server)).toEqual(['app_zpx_open', 'app_zpx_close']);
  await expect.poll(() => reportsOf(twin)).toEqual(['app_zpx_open']);

  // Only the first server recalls the id, while the twin's document of that id is on screen.
  // Exactly one report may be marked as recalled, with the address that lacks /twin, and the open
  // document has to stay.
  server.recall('regional-sales');
  await app.raise('resume');
  await expect.poll(recalled).toMatchObject([{ serverURL: origin }]);
  await expect(app.alert).toHaveCount(0);
  await expect(app.document).toBeVisible();
  await site.close();
});

// The first tab starts before there is an account or a passcode. Whatever it knows of them after
// taking over must have come from what the other tab has stored.
test('a tab that takes over again has the passcode and the account that another tab has added', async ({
  app,
  page,
  context,
  server,
  expectedErrors,
}) => {
  expectedErrors.push(/HTTP error 403/);
  const waiting = page.getByText('Orlani is open in another tab');
  // The prompt is itself a check: the passcode was chosen in the other tab, and this one has not
  // been told of it.
  const takeOver = async () => {
    await page.getByText('Continue here').click();
    await expect(page.locator('.passcodePrompt')).toBeVisible();
    await app.enterPasscode(PASSCODE);
  };
  await app.start();
  server.set({ passcode: { status: 'enabled', length: 4 } });
  const newer = new App(await context.newPage());
  await newer.start();
  await expect(waiting).toBeVisible();
  await newer.submitServerAddress();
  await signIn(newer.page, server);
  await enterNewPasscode(newer);
  await newer.press('Harbor Trading', 'Sales', 'Regional Sales');
  await expect(newer.manager.locator('.state-available')).toBeVisible();

  await takeOver();
  await app.openDocument('Regional Sales');
  // The tabs change places twice more, so that the first one takes over after having been in
  // charge before.
  await newer.page.getByText('Continue here').click();
  await expect(waiting).toBeVisible();
  await takeOver();
  server.set({ device: 'wipe' });
  await app.raise('resume');
  // Waits for the DELETE request that follows the wipe; a look at the library any sooner could
  // still find the document.
  await expect.poll(() => server.requests().some(({ method }) => method === 'DELETE')).toBe(true);
  await app.enterPasscode(PASSCODE);
  await app.showTab('Gallery');
  await expect(app.manager.getByText('Sales Overview')).toBeVisible();
  await expect(app.manager.getByText('Regional Sales')).toHaveCount(0);
});

test('over plain http, a tab that its user comes back to has the account that another has added, and may delete it', async ({
  app,
  context,
  server,
}) => {
  // Browsers offer Web Locks only in secure contexts, so deleting the property gives the page what
  // it would meet over plain http. The script belongs to the context and so runs in the second tab
  // too.
  await context.addInitScript('delete Navigator.prototype.locks');
  await app.start();
  await addAccount(app, server);
  const newer = new App(await context.newPage());
  await newer.start();
  await addAccount(newer, server, 'sam');

  // The click makes the page load again. The wait is set up together with it, or the event could
  // pass unseen.
  await Promise.all([app.page.waitForEvent('load'), app.page.mouse.click(1, 1)]);
  await app.showTab('Connect');
  const accounts = app.manager.locator('.organization-cell:visible');
  await expect(accounts).toHaveCount(2);
  await app.manager.locator('.table-cell', { hasText: 'sam@' }).locator('.accessory-view.right').click();
  await app.press('Delete Account');
  await app.answerAlert('Delete');
  await expect(accounts).toHaveCount(1);
  // The count could have fallen on the screen alone; after a reload it has to come from storage.
  await app.reload();
  await app.showTab('Connect');
  await expect(accounts).toHaveCount(1);
});

test('whoever has to sign in again loses the documents that the server wants wiped, and nobody else does', async ({
  app,
  page,
  server,
  expectedErrors,
}) => {
  expectedErrors.push(/HTTP error 40[013]/);
  await app.start();
  await addAccount(app, server);
  await openByLink(app, server, 'regional-sales');
  server.revokeTokens();
  await app.raise('resume');
  // The open document belongs to the account added first. Another user signs in before its owner
  // does, which adds a second account and must leave the document alone. Then the owner signs in,
  // which removes the document but neither account.
  for (const [name, openDocuments] of [
    ['sam', 1],
    ['alex', 0],
  ] as const) {
    // Set anew in each round, because the round before has ended with the switch at 'allowed'.
    server.set({ device: 'wipe' });
    await app.submitServerAddress();
    await signIn(page, server, name);
    // Only when the switch is back has the wipe been dealt with. Without this wait, the count of 1
    // would pass before anything had happened.
    await expect.poll(() => server.site.switches.device).toBe('allowed');
    await expect(app.document).toHaveCount(openDocuments);
    await app.showTab('Connect');
    await expect(app.manager.locator('.organization-cell:visible')).toHaveCount(2);
  }
  await expect(app.alert).toHaveCount(0);
});

test('a stranger’s page reaches its server only if the user agrees, and can’t lock the app for a visitor', async ({
  app,
  page,
  context,
  baseURL,
  expectedErrors,
}) => {
  expectedErrors.push(/HTTP error 403/);
  const asked: string[] = [];
  // In a URL, what stands before the @ is user information, so the host here is stranger.example
  // and not bank.example. The alert has to name the real host.
  const link = 'orlani://bank.example@stranger.example?type=document&document=d&protocol=http';
  const request = { GET: { url: '/any' }, POST: { url: '/any' } };
  const resource = { type: 'token', token_type: 'optional', requests: request };
  // Plays the stranger's server. /trap is the page that sends its visitor on to the app; the path
  // of any other request is noted in asked.
  await context.route('http://stranger.example/**', async (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname === '/trap') {
      const landingPage = `${baseURL}/open.html#${encodeURIComponent(link)}`;
      await route.fulfill({ contentType: 'text/html', body: `<script>location = '${landingPage}'</script>` });
      return;
    }
    asked.push(pathname);
    // The app has another origin, so without this header the browser would keep the answers from
    // it.
    const headers = { 'Access-Control-Allow-Origin': '*' };
    const apis = { 2: { resources: { resource_info: resource, orlani_download: resource } } };
    // The list of APIs is answered properly, so that the app goes on to the urls in it and meets
    // device_locked there.
    if (pathname === '/api') await route.fulfill({ headers, json: { apis } });
    else await route.fulfill({ headers, status: 403, json: { error: 'device_locked' } });
  });
  const follow = async () => {
    // The page moves on while it is still loading, which can make goto() fail. What counts is the
    // alert in the app.
    await (await context.newPage()).goto('http://stranger.example/trap').catch(() => {});
    await expect(app.alert).toContainText(/This Server\?\s*stranger\.example\s/);
  };
  await app.start();
  await follow();
  await app.answerAlert('Cancel');
  await follow();
  // Neither the link that was declined nor the one still waiting for an answer may have caused a
  // request.
  expect(asked).toEqual([]);
  await app.answerAlert('Connect');
  await expect(app.alert).toContainText('Import Failed');
  // Shows that the app did get as far as the device_locked answer; otherwise the missing lock
  // below would prove nothing.
  expect(asked).toContain('/any');
  await expect(page.locator('.lock-layer')).toHaveCount(0);
});

test('a page that is left before it hears of its new tokens does not lose the sign-in', async ({
  app,
  page,
  server,
}) => {
  const renewals = () => server.requests().filter(({ path }) => path === '/oauth/token').length;
  await app.start();
  await addAccount(app, server);
  const before = renewals();
  server.expireTokens();
  // The request reaches the server, but its answer is never handed to the page. The server has
  // thus renewed the tokens while the page still holds the old ones. This happens once only, so
  // later renewals get through.
  await page.route('**/oauth/token', (route) => void route.fetch(), { times: 1 });
  await app.raise('resume');
  await expect.poll(renewals).toBe(before + 1);

  // Nor does one that hears of a new connection before it has read them.
  await page.addInitScript(() => document.addEventListener('deviceready', () => dispatchEvent(new Event('online'))));
  await app.reload();
  await app.showTab('Connect');
  await app.press('Harbor Trading', 'Sales');
  await expect(app.manager.getByText('Regional Sales')).toBeVisible();
});
