import { once } from 'node:events';
import { createServer } from 'node:http';
import type { Page } from '@playwright/test';
import { storedAccounts, storedIn } from 'support/device-storage';
import { addAccount, DEVICES, documentLink, expect, openByLink, openLink, signIn, test } from 'support/journey';

const PASSCODE = '25801379';

/** The elements beside the lock that a pointer can hit or that take the focus. */
function besideLock(page: Page): Promise<string[]> {
  return page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('body > :not(.lock-layer) *')]
      .filter((element) => {
        const { x, y, width, height } = element.getBoundingClientRect();
        element.focus();
        return [document.activeElement, document.elementFromPoint(x + width / 2, y + height / 2)].includes(element);
      })
      .map(({ tagName, className }) => `${tagName} ${className}`),
  );
}

for (const [version, path] of Object.entries({ 1: '/v1', 2: '' })) {
  test(`no secret of a version-${version} server can be read in storage, the log or the console`, async ({
    app,
    page,
    server,
    baseURL,
    expectedErrors,
  }) => {
    expectedErrors.push(/Download \S+ failed/, /HTTP error/);
    const secrets = new Set([server.site.directory.password]);
    const { accessTokens, refreshTokens, codes } = server.site;
    for (const tickets of [accessTokens, refreshTokens, codes]) {
      const issue = tickets.issue.bind(tickets);
      tickets.issue = (subject: never) => {
        const ticket = issue(subject);
        secrets.add(ticket);
        return ticket;
      };
    }
    const written: Promise<unknown>[] = [];
    page.on('console', (message) => {
      const values = message.args().map((value) => value.jsonValue().catch(() => undefined));
      // The browser's own line about a failed request has the address as its location.
      written.push(Promise.resolve([message.text(), message.location().url]), ...values);
    });
    await page.addInitScript(() => {
      localStorage.OrlaniDeveloperOptions = '{"persistentLogging":true}';
    });
    server.putFolder({ uid: 'stores', title: 'Stores', portal: 'sales', followed: true });
    server.set({ downloads: 'cut' });
    await app.start();
    await app.submitServerAddress(baseURL + path);
    await signIn(page, server);
    const log = () => page.evaluate(() => localStorage.OrlaniDeveloperLog);
    await expect.poll(log).toMatch(/Download \S+ failed/);

    server.set({ downloads: 'normal' });
    server.expireTokens();
    await app.reload();
    await expect.poll(log).toMatch(/Import \S+ complete/);

    await test.step('a request with the token in its address is refused by CORS', async () => {
      const gateway = createServer((_request, response) => response.writeHead(502).end());
      await once(gateway.listen(0, '127.0.0.1').unref(), 'listening');
      const elsewhere = `http://127.0.0.1:${Object(gateway.address()).port}`;
      await page.route(`${baseURL}${path}/api`, async (route) => {
        const description = await (await route.fetch()).text();
        await route.fulfill({ json: JSON.parse(description.replace(/[^"]*\/user"/, `${elsewhere}$&`)) });
      });
      await app.reload();
      const [[request]] = await Promise.all([once(gateway, 'request'), app.raise('resume')]);
      expect(request.url).toContain('access_token=');
      await expect.poll(log).toMatch(/API error: undefined for getUser/);
      gateway.close();
      await page.unrouteAll({ behavior: 'wait' });
    });

    await app.reload();
    server.expireTokens();
    await app.raise('resume');
    await expect.poll(log).toMatch(/API error: invalid_token for getUser/);

    const databases = await page.evaluate(() => indexedDB.databases());
    const readable = JSON.stringify([
      await page.evaluate(() => [{ ...localStorage }, { ...sessionStorage }, document.cookie, location.href]),
      await Promise.all(databases.map(({ name = '' }) => storedIn(page, name))),
      await Promise.all(written),
    ]);
    expect(secrets.size).toBeGreaterThan(4);
    expect([...secrets].filter((secret) => readable.includes(secret))).toEqual([]);
  });
}

for (const [device, settings] of Object.entries(DEVICES)) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    test('no document can be reached before the passcode is entered', async ({ app, page, server }) => {
      const prompt = page.locator('.passcodePrompt');
      const tryEverything = async () => {
        for (const key of ['Escape', 'Escape']) await page.keyboard.press(key);
        for (const y of [20, 100, settings.viewport.height - 10]) await page.touchscreen.tap(20, y);
        await page.goBack();
        await app.raise('backbutton');
        await expect(prompt).toBeVisible();
        await expect(app.manager).toBeHidden();
        expect(await besideLock(page)).toEqual([]);
      };
      await app.start();
      await addAccount(app, server);
      await app.openSample('ROVEN');
      await openByLink(app, server, 'regional-sales');
      server.set({ passcode: { status: 'enabled', length: 4 } });
      await app.raise('resume');
      await expect.poll(() => storedAccounts(page)).toContain('"length":4');
      await app.raise('resume');
      await expect(page.getByText('4 or more digits')).toBeVisible();
      await app.enterPasscode(PASSCODE);
      await expect(page.getByText('Re-enter your passcode')).toBeVisible();
      await app.enterPasscode(PASSCODE);
      await expect(page.locator('.pin-registration')).toHaveCount(0);

      await test.step('on resume, at once', async () => {
        await app.showTab('Gallery');
        const isLocked = await page.evaluate(() => {
          document.dispatchEvent(new Event('resume'));
          return document.querySelector('.passcodePrompt') !== null;
        });
        expect(isLocked).toBe(true);
        await tryEverything();
        await app.enterPasscode(PASSCODE);
        await expect(app.document).toContainText('Regional Sales');
      });

      await test.step('on a start by a link, when the passcode has become too short', async () => {
        server.set({ passcode: { status: 'enabled', length: 10 } });
        await app.raise('resume');
        await expect.poll(() => storedAccounts(page)).toContain('"length":10');
        await app.reload();
        await openLink(page, documentLink(page, server, 'regional-sales'));
        await expect(app.document).toBeAttached();
        await tryEverything();
        await page.keyboard.type(PASSCODE);
        await expect(page.getByText('10 or more digits')).toBeVisible();
      });
      expect(JSON.stringify(await storedIn(page, 'orlani-files'))).not.toContain(PASSCODE);
    });
  });
}
