/*
 * Runs the storage calls, and the account, share and usage-event calls near them, against a test
 * server with known documents. setUp starts that server, fills it, signs a user in and returns a
 * download function bound to document q1. A test then changes how the server behaves, makes its
 * call, and judges by the result, by the file stored at PATH or by the requests the server
 * counted. The change has to come before the call that should meet it, so calls that must be
 * caught halfway are started without await. The first group runs for both API versions, the later
 * tests fix one.
 */
import { fileStore } from 'host/files/file-store';
import type { TransferProgress } from 'platform/native/file-transfer';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { ClientEventsAPI, ClientEventTypes } from 'qv/api/client-events-api';
import { after } from 'qv/api/promises';
import { ShareAPI } from 'qv/api/share-api';
import { StorageAPI } from 'qv/api/storage-api';
import { failureOf, signInAs, useAccounts } from 'support/accounts';
import { countRequests, dismissBrowserLogins, fillSignIn, startServer, whileDisturbed } from 'support/server';
import { describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

/**
 * Shared by the downloads here. The checks that nothing was written need this file to be absent
 * when their test starts.
 */
const PATH = 'downloads/file';
/**
 * Plain ASCII, 8 characters times 20,000, so its length of 160,000 is also its size in bytes,
 * which the checks of fileSize and progress rely on.
 */
const TEXT = 'figures '.repeat(20_000);
const MODIFIED_AT = Date.UTC(2024, 0, 15);

const stored = async () => (await fileStore.read(PATH)).text();

/**
 * The top level of portal "sales" holds the folder "stores" and the document "q1", so listing it
 * gives two entries. "north" lies inside the folder, while "open" and "trial" belong to other
 * portals and serve the tests of access.
 */
async function setUp(version: 1 | 2, userName = 'sam') {
  const server = await startServer();
  const document = { viewType: 'ROVEN', bytes: new TextEncoder().encode(TEXT), modifiedAt: MODIFIED_AT };
  await server.putFolder({ uid: 'stores', title: 'Stores', portal: 'sales' });
  await server.publish({ ...document, uid: 'q1', title: 'Q1 <Sales> & more', portal: 'sales' });
  await server.publish({ ...document, uid: 'north', title: 'North', portal: 'sales', parent: 'stores' });
  await server.publish({ ...document, uid: 'open', title: 'Open', portal: 'public' });
  await server.publish({ ...document, uid: 'trial', title: 'Trial', portal: 'pharma' });
  const { user, account } = await signInAs(server, version, userName);
  const download = (lastModified?: number) => StorageAPI.download(user, account, 'sales', 'q1', PATH, lastModified);
  return { server, user, account, download };
}

describe.each([1, 2] as const)('API version %i', (version) => {
  test('lists folders and documents', async () => {
    const { user, account } = await setUp(version);
    // The folder is expected first, and the extension filter must not drop it although it has no
    // such extension itself.
    const [folder, document] = await StorageAPI.getContents(user, account, 'sales', null, ['zpx']);
    expect(folder).toMatchObject({ uid: 'stores', isFolder: true, portalID: 'sales' });
    expect(document).toMatchObject({
      uid: 'q1',
      displayName: 'Q1 <Sales> & more',
      fileSize: TEXT.length,
      view_type: 'ROVEN',
      extension: 'zpx',
      isFolder: false,
    });
    // The listing gives seconds where MODIFIED_AT holds milliseconds. Number() lets the check pass
    // for a numeric string as well.
    expect(Number(document.dateModified)).toBe(MODIFIED_AT / 1000);
    expect(await StorageAPI.getContents(user, account, 'sales', 'stores')).toMatchObject([{ uid: 'north' }]);
    expect(await StorageAPI.getContents(user, account, 'sales', 'stores', ['zpt'])).toEqual([]);
  });

  test('a list of portals may be empty, but not missing', async () => {
    const { server, user, account } = await setUp(version);
    const getPortals = () => StorageAPI.getPortals(user, account);
    // An object without a list, a list that is null and a list whose entry has no fields must each
    // fail, or a broken answer would pass for a user without portals.
    for (const answer of ['{"error":"maintenance"}', '{"portals":null}', '[{}]']) {
      await whileDisturbed(server, /portals/, answer, async () => {
        expect(await failureOf(getPortals())).toBeInstanceOf(Error);
      });
    }
    // Version 1 sends the bare array, version 2 wraps it in an object.
    await whileDisturbed(server, /portals/, version === 1 ? '[]' : '{"portals":[]}', async () => {
      expect(await getPortals()).toEqual([]);
    });
  });

  test('a download survives a job and an expired token, and reports its progress', async () => {
    const { server, download } = await setUp(version);
    await server.set({ jobs: 1 });
    // Expired after sign-in, so the download itself has to cope with the stale token as well as
    // with the job.
    await server.expireTokens();
    const reports: TransferProgress[] = [];
    const entry = await download().progress((progress: TransferProgress) => reports.push(progress));
    expect(entry.fullPath).toBe(`/${PATH}`);
    expect(await stored()).toBe(TEXT);
    // How many reports come before depends on how the data arrives, so just the last one is
    // compared.
    expect(reports.at(-1)).toEqual({ loaded: TEXT.length, total: TEXT.length });
    expect(await countRequests(server, / 202$/)).toBe(1);
  });

  test('a listing that waits for a job is not lost to the renewal of its token', async () => {
    const { server, user, account } = await setUp(version);
    await server.set({ jobs: 1 });
    const listing = StorageAPI.getContents(user, account, 'sales');
    // The token may be dropped only once the server has answered 202. Any earlier, and the listing
    // would start without a token instead of losing it while it waits.
    await expect.poll(() => countRequests(server, / 202$/)).toBe(1);
    Object.assign(user.oauthToken ?? {}, { accessToken: null });
    expect(await listing).toHaveLength(2);
  });

  test('"up to date" and a cut connection both leave the file as it was', async () => {
    const { server, download } = await setUp(version);
    await fileStore.write(PATH, new Blob(['old']));
    // The current time is later than MODIFIED_AT, so the server answers 304, which reaches the
    // caller as a failure and not as an empty success.
    expect(await failureOf(download(Date.now()))).toMatchObject({ status: 304 });
    await server.set({ downloads: 'cut' });
    expect(await failureOf(download())).toMatchObject({ status: 0 });
    expect(await stored()).toBe('old');

    await server.set({ downloads: 'normal' });
    // One second before the document's own time, so the document counts as newer and replaces
    // "old".
    await download(MODIFIED_AT - 1000);
    expect(await stored()).toBe(TEXT);
  });

  test('a download resumes after form sign-in', async () => {
    const { server, download } = await setUp(version);
    await server.set({ gate: 'form' });
    // Not awaited, because the download cannot finish until the form below is filled in.
    const downloading = download();
    await fillSignIn(server);
    await downloading;
    expect(await stored()).toBe(TEXT);
  });

  test('a public user gets public documents only, and nobody gets those of a foreign portal', async () => {
    const { server, user, account } = await setUp(version);
    const stranger = AccountManager.getInstance().getPublicUser(server.url[version], account.uid);
    // This has to succeed first: it shows that the refusals below come from missing rights and not
    // from a stranger who can fetch nothing at all.
    await StorageAPI.download(stranger, account, 'public', 'open', PATH);
    for (const [asker, uid] of [
      [stranger, 'q1'],
      [user, 'trial'],
    ] as const) {
      const failure = await failureOf(StorageAPI.download(asker, account, 'sales', uid, PATH));
      // Both versions must come out of parseFail with the same code, whatever their error answers
      // look like.
      expect(API.apiForAccount(asker)?.parseFail(failure)?.code).toBe('access_denied');
    }
  });

  test('names the recalled versions, also earlier ones', async () => {
    const { server, user, account } = await setUp(version);
    await server.set({ bearer: true });
    API.clearAPI(user);
    // Skips the folder and keeps the version uid of q1 from before the revision, so by the time of
    // the recall it names an earlier version.
    const [, { versionUid }] = await StorageAPI.getContents(user, account, 'sales');
    await server.revise('q1');
    await server.recall('q1');
    // The server knows no version "other", so the answer must leave it out. The key of the
    // remaining entry differs: report_uuid in version 1, version_uid in version 2.
    const reports = [{ version_uid: versionUid }, { version_uid: 'other' }];
    expect(await AccountAPI.getRecalledItems(user, account, { reports })).toEqual({
      reports: [{ [version === 1 ? 'report_uuid' : 'version_uid']: versionUid }],
    });
  });

  test('a share link leads to a page of the server and carries no token', async () => {
    const { server, user, account } = await setUp(version);
    const item = { id: 'q1', serverURL: user.serverURL, userID: user.uid, accountID: account.uid, portalID: 'sales' };
    const link = await ShareAPI.url(item);
    // Comparing the whole link also rules out a token, since any further parameter would make it
    // differ.
    expect(link).toBe(server.url[version] + (version === 1 ? '/analytics/q1?portal_uid=sales' : '/share/q1'));
    expect(await (await fetch(link)).text()).toContain('Open in Orlani');
  });
});

test.each([
  ['a redirect', 1],
  ['a redirect of those who show a token', 1],
  ['a redirect to another origin', 0],
  ['a redirect to another origin of those who show a token', 0],
])('the token of a download follows %s: %i', async (answer, downloads) => {
  const { server, download } = await setUp(1);
  // allSettled because the download may fail in some of these cases, and what counts is how often
  // the server answered q1 with 200.
  await whileDisturbed(server, /q1$/, answer, () => Promise.allSettled([download()]));
  expect(await countRequests(server, /q1 200/)).toBe(downloads);
});

test('version 1 follows task ids, for listings and for downloads', async () => {
  const { server, user, account, download } = await setUp(1);
  await server.set({ taskIds: true });
  // The spy still lets the requests through. It is set after sign-in, so the count below covers
  // the listing alone.
  const fetch = vi.spyOn($, 'ajax');
  expect(await StorageAPI.getContents(user, account, 'sales')).toHaveLength(2);
  // The folder, and its task twice: it is asked again after a while, not all the time.
  expect(fetch).toHaveBeenCalledTimes(3);
  await download();
  expect(await stored()).toBe(TEXT);
});

test('cancelling a download or a listing stops its transfer, and writes nothing', async () => {
  const { server, user, account, download } = await setUp(2);
  await server.set({ downloads: 'held' });
  const abort = vi.spyOn(AbortController.prototype, 'abort');
  const downloading = download();
  // Waits for the first progress report, so that the cancel falls into a running transfer.
  await new Promise((resolve) => downloading.progress(resolve));
  downloading.cancel();
  expect(abort).toHaveBeenCalledOnce();
  expect(await fileStore.stat(PATH)).toBeUndefined();
  abort.mockClear();
  // Cancelled in the same turn in which it was started, and the abort is expected at once, without
  // waiting.
  StorageAPI.getContents(user, account, 'sales').cancel();
  expect(abort).toHaveBeenCalledOnce();
});

test.each([
  ['announces', { 'Content-Length': String(3 * 2 ** 30) }],
  ['does not announce', {}],
])('a download of more than any document has is given up, also if the server %s its length', async (_name, headers) => {
  const { download } = await setUp(2);
  // 32 MB. Without an announced length, 16 of these pieces make up 512 MB and the next one exceeds
  // it.
  const piece = new Uint8Array(2 ** 25);
  // Each pull hands out the same piece again and the stream has no end, so the download can stop
  // only by its own limit.
  const endless = new ReadableStream({ pull: (controller) => controller.enqueue(piece) });
  // Replaces just the next fetch, so it must come after setUp, whose sign-in could otherwise use
  // it up.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(endless, { headers }));
  expect(await failureOf(download())).toMatchObject({ errorThrown: expect.stringContaining('512 MB') });
  expect(await fileStore.stat(PATH)).toBeUndefined();
});

test('a job is polled until it is done, and no more once its request is cancelled', async () => {
  const { server, user, account, download } = await setUp(2);
  await server.set({ jobs: 3 });
  const cancelled = [download(), StorageAPI.getContents(user, account, 'public')];
  // Both requests must be waiting for their jobs before they are cancelled. More than two answers
  // may have come by then, as polling goes on.
  await expect.poll(() => countRequests(server, / 202$/)).toBeGreaterThanOrEqual(2);
  for (const request of cancelled) request.cancel();
  await server.set({ jobs: 1 });

  // This job's wait outlasts those of the cancelled ones.
  const before = await countRequests(server, /public|download/);
  expect(await StorageAPI.getContents(user, account, 'sales')).toHaveLength(2);
  expect(await countRequests(server, /public|download/)).toBe(before);
});

test('a download asks for Basic credentials', async () => {
  const { server, download } = await setUp(2);
  await server.set({ gate: 'basic' });
  await dismissBrowserLogins();
  const downloading = download();
  await page.getByPlaceholder('Username').fill('sam');
  await page.getByPlaceholder('Password').fill(server.password);
  await page.getByRole('button', { name: 'OK' }).click();
  await downloading;
  expect(await stored()).toBe(TEXT);
});

test("a server's notice is shown without holding its answer back", async () => {
  const { server, user, account } = await setUp(2);
  await server.set({ alert: { title: 'Maintenance tonight' } });
  // Nothing closes the notice before this answer is awaited, so a call that waited for the user
  // would hang here.
  expect(await StorageAPI.getResourceInfo(user, account, 'sales', 'document', 'q1')).toMatchObject({ uid: 'q1' });
  await expect.element(page.getByText('Maintenance tonight')).toBeVisible();
});

describe('usage events', () => {
  const { ZPX_OPEN, ZPX_CLOSE } = ClientEventTypes;

  test('a burst is one request, and users who share a uid on two servers are kept apart', async () => {
    const [first, second] = [await setUp(2), await setUp(2)];
    // Given no user, the startup event is still expected at both servers, which is why the second
    // one ends up with two events and the first with three.
    ClientEventsAPI.appStartup();
    ClientEventsAPI.send(ZPX_OPEN, first.user, first.account, 'q1', 'v1');
    await Promise.all([first, second].map(({ user, account }) => ClientEventsAPI.send(ZPX_CLOSE, user, account)));

    expect(await first.server.events()).toMatchObject([
      { event_type: 'veveravod_app_startup', account_uid: 'juniper' },
      { event_type: ZPX_OPEN, zpx_uid: 'q1', version_uid: 'v1' },
      { event_type: ZPX_CLOSE },
    ]);
    expect(await second.server.events()).toHaveLength(2);
    expect(await countRequests(first.server, /client_events/)).toBe(1);
  });

  test('none is lost to a failed request, or by arriving while one is on its way', async () => {
    const { server, user, account } = await setUp(2);
    await server.set({ device: 'locked' });
    await failureOf(ClientEventsAPI.send(ZPX_OPEN, user, account, 'failed'));
    await server.set({ device: 'allowed' });

    const sendAnother = () => ClientEventsAPI.send(ZPX_OPEN, user, account, 'late');
    // ajaxSend fires just before a request leaves, and after(0) puts the next event off until that
    // request is on its way. With one() this happens a single time; otherwise the request for
    // "late" would set off yet another.
    $(document).one('ajaxSend', () => void after(0).done(sendAnother));
    ClientEventsAPI.send(ZPX_OPEN, user, account, 'next');
    // Polled, since nobody awaits the request that carries "late". The match also fixes number and
    // order: the failed event is kept, goes first and is not doubled.
    await expect.poll(() => server.events()).toMatchObject(['failed', 'next', 'late'].map((zpx_uid) => ({ zpx_uid })));
  });
});
