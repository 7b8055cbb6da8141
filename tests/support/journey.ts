// The journeys' `test`: each one gets the built app and an analytics server of its own, on one origin.
import { test as base, type Page } from '@playwright/test';
import { AnalyticsServer } from '../../server/analytics-server';
import { publishSamples } from '../../server/documents';
import { serveApp } from '../../tools/serve';

export { expect } from '@playwright/test';

export const test = base.extend<{ server: AnalyticsServer }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads a fixture's dependencies from this pattern.
  server: async ({}, use) => {
    const server = new AnalyticsServer();
    await publishSamples(server);
    await use(server);
  },

  /** Also the server's address; API version 1 is at `${baseURL}/v1`. `DIST` names another build than dist/. */
  baseURL: async ({ server }, use) => {
    const app = await serveApp(server.middleware, 0, process.env.DIST);
    await use(new URL(app.resolvedUrls?.local[0] ?? '').origin);
    await app.close();
  },
});

/** Fills in the server's sign-in page, once the in-app browser shows it. */
export async function signIn(page: Page, server: AnalyticsServer, userName = 'alex'): Promise<void> {
  const form = page.frameLocator('.host-browser iframe');
  await form.getByLabel('User name').fill(userName);
  await form.getByLabel('Password').fill(server.site.directory.password);
  await form.getByRole('button', { name: 'Sign in' }).click();
}

/** Hands the running app a link, as the landing page would. */
export function openLink(page: Page, link: string): Promise<void> {
  return page.evaluate((text) => new BroadcastChannel('orlani-links').postMessage(text), link);
}
