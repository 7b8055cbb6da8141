// The journeys' `test`: each one gets the built app and an analytics server of its own, on one origin.
import { test as base, expect, type FrameLocator, type Page } from '@playwright/test';
import { App } from 'support/app';
import { proxyApp } from 'support/proxy-app';
import { AnalyticsServer } from '../../server/analytics-server';
import { publishSamples } from '../../server/documents';
import { serveApp } from '../../tools/serve';

export { expect };

/** For `test.use`. Without one, a journey runs in a desktop window with a mouse. */
export const DEVICES = {
  phone: { viewport: { width: 375, height: 667 }, hasTouch: true, isMobile: true },
  tablet: { viewport: { width: 768, height: 1024 }, hasTouch: true, isMobile: true },
};

/** Two runs that between them cover both devices and both skins. */
export const DEVICES_IN_SKINS = [
  ['phone', 'light'],
  ['tablet', 'dark'],
] as const;

interface Fixtures {
  server: AnalyticsServer;
  app: App;
  /** Any error that the page does not catch, or catches only to log, fails the journey. Add those that it provokes. */
  expectedErrors: RegExp[];
}

export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads a fixture's dependencies from this pattern.
  server: async ({}, use) => {
    const server = new AnalyticsServer();
    await publishSamples(server);
    await use(server);
  },

  /**
   * Also the server's address; API version 1 is at `${baseURL}/v1`. `DIST` names another build than dist/, and
   * `DEV_URL` a running development server to take the app from instead.
   */
  baseURL: async ({ server }, use) => {
    const { DEV_URL, DIST } = process.env;
    const site = await (DEV_URL ? proxyApp(server.middleware, DEV_URL) : serveApp(server.middleware, 0, DIST));
    await use(new URL(site.resolvedUrls?.local[0] ?? '').origin);
    await site.close();
  },

  app: ({ page }, use) => use(new App(page)),

  expectedErrors: [
    async ({ context }, use) => {
      const errors: string[] = [];
      context.on('weberror', (event) => errors.push(event.error().stack ?? String(event.error())));
      context.on('console', (message) => {
        if (message.type() === 'error' || message.text().startsWith('jQuery.Deferred')) errors.push(message.text());
      });
      // The browser reports every refused request, also those that are part of the protocol.
      const expected = [/^Failed to load resource/];
      await use(expected);
      expect(errors.filter((error) => !expected.some((pattern) => pattern.test(error)))).toEqual([]);
    },
    { auto: true },
  ],
});

/** Fills in the server's sign-in page, once the in-app browser shows it. */
export function signIn(page: Page, server: AnalyticsServer, userName = 'alex'): Promise<void> {
  return fillSignIn(page.frameLocator('.host-browser iframe'), server, userName);
}

/** Fills in the server's sign-in page, in a window or a frame. */
export async function fillSignIn(form: Page | FrameLocator, server: AnalyticsServer, userName = 'alex'): Promise<void> {
  await form.getByLabel('User name').fill(userName);
  await form.getByLabel('Password').fill(server.site.directory.password);
  await form.getByRole('button', { name: 'Sign in' }).click();
}

/** Hands the running app a link, as the landing page would. */
export function openLink(page: Page, link: string): Promise<void> {
  return page.evaluate((text) => new BroadcastChannel('orlani-links').postMessage(text), link);
}

/** Adds an account on the journey's server as a person would, and ends on the list of accounts. */
export async function addAccount(app: App, server: AnalyticsServer, userName = 'alex'): Promise<void> {
  await app.submitServerAddress();
  await signIn(app.page, server, userName);
  await expect(app.manager.locator('.organization-cell', { hasText: `${userName}@` })).toBeVisible();
  await app.settled();
}

/** Has the app download one of the server's documents by a link, as a signed-in user of it, and waits for its view. */
export async function openByLink(app: App, server: AnalyticsServer, uid: string, account = 'harbor'): Promise<void> {
  await openLink(app.page, documentLink(app.page, server, uid, account));
  await app.documentShown(server.site.catalog.require(uid).title);
}

/** The link to one of the server's documents. */
export function documentLink(page: Page, server: AnalyticsServer, uid: string, account = 'harbor'): string {
  const { portal } = server.site.catalog.require(uid);
  const query = new URLSearchParams({ type: 'document', protocol: 'http', portal, document: uid, account });
  return `orlani://${new URL(page.url()).host}?${query}`;
}
