import { randomBytes } from 'node:crypto';
import { deviceFiles, storedIn } from 'support/device-storage';
import { packFixture, shop } from 'support/document-fixtures';
import { addAccount, documentLink, expect, openByLink, openLink, test } from 'support/journey';

const QUOTA_BYTES = 4 * 2 ** 20;

test('reloads, a full disk and a server that talks rubbish cost no document and leave no file', async ({
  app,
  page,
  context,
  server,
  baseURL,
  expectedErrors,
}) => {
  expectedErrors.push(/Download \S+ failed/, /HTTP error/);
  const files = async () => (await deviceFiles(page)).filter((path) => path.includes('__ORLANI_'));
  const browser = await context.newCDPSession(page);
  await browser.send('Storage.overrideQuotaForOrigin', { origin: baseURL ?? '', quotaSize: QUOTA_BYTES });
  await app.start();
  await addAccount(app, server);
  await openByLink(app, server, 'regional-sales');
  const [file] = await files();

  await test.step('the disk is full', async () => {
    const bytes = packFixture(shop({ summary: randomBytes(QUOTA_BYTES).toString('hex') }));
    server.publish({ uid: 'large', title: 'Large', portal: 'sales', viewType: 'STRAVEL', bytes });
    await openLink(page, documentLink(page, server, 'large'));
    await expect(app.alert).toContainText(/Import Failed.*could not be downloaded or saved/s);
    await app.answerAlert('OK');
  });

  await test.step('an update waits for its answer', async () => {
    await server.revise('regional-sales', { bytes: packFixture(shop()) });
    await app.chooseMenuItem('sync');
    await expect(app.alert).toContainText('Update Complete');
    expect(await files()).toEqual([expect.stringContaining('__ORLANI_DOWNLOADS__'), file]);
  });

  await test.step('the page is reloaded in the middle of a download', async () => {
    server.set({ downloads: 'held' });
    const begun = page.waitForResponse(/prescribers\/download/);
    await openLink(page, documentLink(page, server, 'prescribers'));
    await begun;
    await page.route(`${baseURL}/api`, (route) => route.fulfill({ json: [1] }));
    await app.reload();
    server.set({ downloads: 'cut' });
  });

  await expect.poll(files).toEqual([file]);
  expect((await storedIn(page, 'reports')).filter(({ userID }) => userID === 'alex')).toHaveLength(1);
  await app.openDocument('Regional Sales');
});
