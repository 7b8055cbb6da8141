// Kinds of servers that exist, and what their users see.
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Locator } from '@playwright/test';
import type { App } from 'support/app';
import { packFixture, shop } from 'support/document-fixtures';
import { expect, test as journey, signIn } from 'support/journey';
import type { AnalyticsServer } from '../../server/analytics-server';

const BYTES = packFixture(shop());
const LONG_PAUSE_MS = 15 * 60_000;

/** Somebody with an account on the server, who is looking at its portals. */
interface Visit {
  app: App;
  server: AnalyticsServer;
  /** A document at the top of the portal "Sales", which the row has to itself. */
  title: string;
  /** The origin of another host, whose answers every page may read. */
  store: string;
  /** The origin of a host whose answers no page may read. */
  closedHost: string;
}

/** What the user does, and then sees. Whatever is set on the server ends with the row. */
type Row = (visit: Visit) => Promise<void>;

async function find({ app, title }: Visit): Promise<Locator> {
  await app.press('Sales');
  return app.manager.locator('.library-listing-cell:visible', { hasText: title });
}

async function download(visit: Visit): Promise<void> {
  const row = await find(visit);
  await row.click();
  await expect(row.locator('.state-available')).toBeVisible();
}

/** Makes a folder in one of the account's portals, and follows it. */
async function follow({ app, server }: Visit, portal: string, title: string): Promise<void> {
  server.putFolder({ uid: title, title, portal: portal.toLowerCase() });
  await app.showTab('Connect');
  await app.showTab('Connect');
  await app.press('Harbor Trading', portal);
  await app.manager.locator('.folder-cell:visible', { hasText: title }).getByRole('switch').click();
}

/** Comes back to the app, which syncs then, a while later each time, until the Gallery has these documents of the folder. */
async function expectSynced({ app }: Visit, folder: string, titles: string[]): Promise<void> {
  await app.showTab('Gallery');
  await app.manager.getByRole('searchbox').fill(folder);
  await expect(async () => {
    await app.page.clock.setSystemTime((await app.page.evaluate(() => Date.now())) + LONG_PAUSE_MS);
    await app.raise('resume');
    await expect(app.manager.locator('.library-listing-cell:visible h3')).toHaveText(titles, { timeout: 3000 });
  }).toPass();
}

const KINDS: Record<string, Row> = {
  'leads to files of its own': async (visit) => {
    visit.server.set({ redirects: { status: 302, strangers: 'refused' } });
    await download(visit);
  },
  'leads to files of its own, and answers strangers with an error of status 200': async (visit) => {
    visit.server.set({ redirects: { status: 302, strangers: 'told' } });
    await download(visit);
  },
  'leads to files of its own, and strangers to a login page': async (visit) => {
    visit.server.set({ redirects: { status: 303, strangers: 'signIn' } });
    await download(visit);
  },
  'has the same form sent to another address': async (visit) => {
    visit.server.set({ redirects: { status: 307, strangers: 'signIn' } });
    await download(visit);
  },
  'leads to a file store on another host': async (visit) => {
    visit.server.set({ redirects: { status: 301, strangers: 'signIn', origin: visit.store } });
    await download(visit);
  },
  'leads to a file store on another host, and strangers to a login page on a third': async (visit) => {
    const { server, store, closedHost } = visit;
    const row = await find(visit);
    server.set({ redirects: { status: 302, strangers: 'signIn', origin: store, login: closedHost } });
    await row.click();
    await expect(row.locator('.state-available')).toBeVisible();
  },
  'leads to an error page': async (visit) => {
    const { app, server, store } = visit;
    const row = await find(visit);
    server.set({ redirects: { status: 302, strangers: 'alike', origin: `${store}/down` } });
    await row.click();
    await expect(app.alert).toContainText('Download Failed');
    await app.answerAlert('OK');
  },
  'sends everybody to another host, which gets no token': async (visit) => {
    const { app, server, closedHost } = visit;
    const row = await find(visit);
    server.set({ redirects: { status: 307, strangers: 'alike', origin: closedHost } });
    const earlier = server.requests().length;
    await row.click();
    await expect(app.alert).toContainText('Download Failed');
    await app.answerAlert('OK');
    const statuses = server
      .requests()
      .slice(earlier)
      .map(({ status }) => status);
    expect(statuses).toContain(307);
    expect(statuses).not.toContain(200);
  },
  'goes back to an earlier version': async (visit) => {
    await follow(visit, 'Sales', 'Plans');
    const place = { uid: 'plan', portal: 'sales', parent: 'Plans', viewType: 'STRAVEL' };
    const now = Date.now();
    const good = { title: 'Good Plans', modifiedAt: now - 60_000 };
    const faulty = { title: 'Faulty Plans', modifiedAt: now };
    for (const version of [good, faulty, good]) {
      visit.server.publish({ ...place, ...version, bytes: packFixture(shop({ title: version.title })) });
      await expectSynced(visit, 'Plans', [version.title]);
    }
  },
  'has folders of the same uid in two portals': async (visit) => {
    for (const portal of ['Pharma', 'Sales']) {
      const title = `${portal} Reports`;
      const place = { portal: portal.toLowerCase(), parent: 'Reports' };
      visit.server.publish({ uid: title, title, ...place, viewType: 'STRAVEL', bytes: BYTES });
      await follow(visit, portal, 'Reports');
    }
    await expectSynced(visit, 'Reports', ['Pharma Reports', 'Sales Reports']);
  },
};

/** `elsewhere` is the server under another origin. It lets every page read its answers, unless it is asked as "closed". */
const test = journey.extend<{ elsewhere: string }>({
  elsewhere: async ({ server }, use) => {
    const host = createServer((request, response) => {
      const { host = '', 'access-control-request-headers': headers = '' } = request.headers;
      if (!host.startsWith('closed')) {
        response.setHeader('Access-Control-Allow-Origin', '*');
        response.setHeader('Access-Control-Allow-Headers', headers);
      }
      if (request.method === 'OPTIONS') response.writeHead(204).end();
      else server.middleware(request, response, () => response.writeHead(503, { 'Content-Type': 'text/html' }).end());
    });
    await once(host.listen(0, '127.0.0.1'), 'listening');
    await use(`http://127.0.0.1:${(host.address() as AddressInfo).port}`);
    host.closeAllConnections();
    host.close();
  },
});

for (const [version, path] of Object.entries({ 1: '/v1', 2: '' })) {
  for (const place of ['the app’s origin', 'another origin']) {
    test(`version ${version} on ${place}`, async ({ app, page, server, elsewhere, expectedErrors }) => {
      expectedErrors.push(
        /Blocked autofocusing/,
        /Download \S+ failed/,
        /blocked by CORS policy/,
        /Unsafe attempt to load/,
      );
      const store = elsewhere.replace('127.0.0.1', 'localhost');
      const closedHost = elsewhere.replace('127.0.0.1', 'closed.localhost');
      await app.start();
      const { origin } = new URL(page.url());
      // The sign-in page hands over to its own origin, where the app mostly is.
      await page.route(`${elsewhere}/oauth/authorize*`, async (route) => {
        const response = await route.fetch();
        await route.fulfill({ response, body: (await response.text()).replaceAll('location.origin', `'${origin}'`) });
      });
      await app.submitServerAddress((place === 'another origin' ? elsewhere : origin) + path);
      await signIn(page, server);
      await expect(app.manager.locator('.organization-cell')).toBeVisible();
      // While a route is set, no host is asked whether it takes a request from another origin.
      await page.unrouteAll({ behavior: 'wait' });

      for (const [kind, row] of Object.entries(KINDS)) {
        await test.step(`a server that ${kind}`, async () => {
          const before = { ...server.site.switches };
          const title = kind.replace(/\W+/g, '-');
          server.publish({ uid: title, title, portal: 'sales', viewType: 'STRAVEL', bytes: BYTES });
          await app.showTab('Connect');
          await app.showTab('Connect');
          await app.press('Harbor Trading');
          await row({ app, server, title, store, closedHost });
          server.unpublish(title);
          server.set(before);
        });
      }
    });
  }
}
