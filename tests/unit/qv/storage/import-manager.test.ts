import { getLogger } from 'platform/logging';
import { AccountManager } from 'qv/accounts/account-manager';
import { isUpToDate } from 'qv/api/http-error';
import { NativeHttpError } from 'qv/api/native-http-error';
import { StorageAPI } from 'qv/api/storage-api';
import { rejected } from 'qv/execution/settled';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { DevAppender } from 'qv/logging/dev-appender';
import { Content } from 'qv/storage/content';
import { DownloadManager } from 'qv/storage/download-manager';
import { ImportOperation } from 'qv/storage/import-operation';
import { RecallManager } from 'qv/storage/recall-manager';
import { SyncManager } from 'qv/storage/sync-manager';
import { FileUtil } from 'qv/utils/file-util';
import { failureOf, signInAs } from 'support/accounts';
import { packFixture, shop } from 'support/document-fixtures';
import {
  addItem,
  answerAlert,
  contentOf,
  deviceFiles,
  download,
  importManager,
  importsEnded,
  library,
  publish,
  reload,
  sync,
  titleInFile,
  useLibrary,
} from 'support/library';
import { useQuota } from 'support/quota';
import { countRequests, startServer, whileDisturbed } from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

const DAY = 86_400_000;
const SECOND_VERSION = { bytes: packFixture(shop({ title: 'Second' })) };

useLibrary();

async function setUp(version: 1 | 2 = 2) {
  const server = await startServer();
  await publish(server, 'shop');
  const alex = await signInAs(server, version);
  const start = async (uid: string, owner = alex) =>
    importManager.import(owner.user, owner.account, await contentOf(owner, uid));
  return { server, alex, start };
}

describe('a first import', () => {
  test.each([1, 2] as const)('from a version-%i server puts the document into a folder of its own', async (version) => {
    const { alex } = await setUp(version);
    const item = await download(alex, 'shop');
    expect(await reload(item)).toMatchObject({ id: 'shop', title: 'shop', viewType: 'STRAVEL', isNew: true });
    expect(await deviceFiles()).toEqual([`/${item.directoryPath}/${item.fileName}`]);
    expect(await titleInFile(item)).toBe('Shop');
  });

  test('waits its turn, is merged per account, and takes its download along when cancelled', async () => {
    const { server, start } = await setUp();
    await publish(server, 'other');
    const sam = await signInAs(server, 2, 'sam');
    await server.set({ downloads: 'held' });
    const [first, second, third] = [await start('shop'), await start('other'), await start('shop', sam)];
    expect(await start('shop')).toBe(first);
    const statuses = () => DownloadManager.downloads.toArray().map(({ status }) => status);
    expect(statuses()).toEqual(['EXECUTING', 'PENDING', 'PENDING']);

    first.cancel();
    expect(statuses()).toEqual(['EXECUTING', 'PENDING']);
    await server.set({ downloads: 'normal' });
    const items = await Promise.all([second.promise, third.promise]);
    expect(items.map(({ id, userID }) => `${userID} ${id}`)).toEqual(['alex other', 'sam shop']);
    expect(await deviceFiles()).toEqual(items.map(({ path }) => path).sort());
  });

  test.each([
    { kind: 'a damaged file', bytes: new Uint8Array([1, 2, 3]), failure: expect.any(String) },
    { kind: 'a damaged template', bytes: new Uint8Array([1]), extension: 'zpt' as const, failure: expect.any(String) },
    { kind: 'an empty file', bytes: new Uint8Array(), failure: expect.any(Error) },
    {
      kind: 'a foreign type',
      bytes: packFixture(shop({ viewType: 'VESK' })),
      failure: ImportOperation.ERROR_UNSUPPORTED_VIEW_TYPE,
    },
  ])('of $kind leaves nothing behind', async ({ bytes, extension, failure }) => {
    const { server, alex } = await setUp();
    await publish(server, 'bad', { bytes, extension });
    expect(await failureOf(download(alex, 'bad'))).toEqual(failure);
    expect([await deviceFiles(), await library.findItems()]).toEqual([[], []]);
  });

  test('that is cancelled as its file moves leaves nothing behind', async () => {
    const { start } = await setUp();
    const { moveFile } = FileUtil;
    const moved = vi
      .spyOn(FileUtil, 'moveFile')
      .mockImplementation((from, to) => moveFile(from, to).done(() => job.cancel()));
    const job = await start('shop');
    await expect.poll(() => job.status).toBe('CANCELLED');
    await expect.poll(deviceFiles).toEqual([]);
    expect(moved).toHaveBeenCalledOnce();
    expect(await library.findItems()).toEqual([]);
  });

  test('keeps the server’s extension out of the path, and takes the unit OFF for no expiry', async () => {
    const { server, alex } = await setUp();
    await publish(server, 'off', {}, shop({ expirationTime: 5, expirationUnit: 'OFF' }));
    const content = { ...(await contentOf(alex, 'off')), extension: '/../../evil' };
    const item = await importManager.import(alex.user, alex.account, content).promise;
    expect(item.path).toMatch(/^\/__ORLANI_LIBRARY__\/[\w-]+\/[\w-]+\.zpx$/);
    expect(item.metadataObject.expires).toBeFalsy();
  });

  test('goes to the right one of two servers that use the same ids, and outlasts the other’s account', async () => {
    const { alex, start } = await setUp();
    const other = await startServer();
    for (const uid of ['shop', 'late']) await publish(other, uid, SECOND_VERSION);
    const namesake = await signInAs(other);
    const items = [await download(alex, 'shop'), await download(namesake, 'shop')];
    expect(await Promise.all(items.map(titleInFile))).toEqual(['Shop', 'Second']);
    expect(await titleInFile(await importManager.refresh(items[1], null).promise)).toBe('Second');

    const running = await start('late', namesake);
    AccountManager.getInstance().removeAccount(alex.user);
    expect(running.status).not.toBe('CANCELLED');
    const late = await running.promise;
    await expect.poll(deviceFiles).toEqual([items[1].path, late.path].sort());
  });

  test('in the browser host asks for room first, and fetches nothing when it is refused', async () => {
    const { server, alex } = await setUp();
    const quota = useQuota();
    expect(await failureOf(download(alex, 'shop'))).toBe('No room');
    expect(await countRequests(server, /download/)).toBe(0);
    quota.isGranted = true;
    const { content } = await download(alex, 'shop');
    expect(quota.requested).toBe(Number(content.fileSize) + 2 ** 20 + 2 ** 30);
  });

  test('is wiped with its account', async () => {
    const { server, alex } = await setUp();
    await download(alex, 'shop');
    const kept = await download(await signInAs(server, 2, 'sam'), 'shop');
    AccountManager.getInstance().removeAccount(alex.user);
    await expect.poll(deviceFiles).toEqual([kept.path]);
  });
});

describe('a later version', () => {
  test.each([
    { clock: 'a day ahead', error: DAY, version: 1 },
    { clock: 'a day ahead', error: DAY, version: 2 },
    { clock: 'a year slow', error: -365 * DAY, version: 1 },
    { clock: 'a year slow', error: -365 * DAY, version: 2 },
  ] as const)(
    'is found by a device whose clock is $clock, on a version-$version server',
    async ({ error, version }) => {
      const { server, alex } = await setUp(version);
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + error });
      onTestFinished(() => void vi.useRealTimers());
      const expiring = shop({ title: 'Second', expirationTime: 1, expirationUnit: 'DAYS' });
      const item = await download(alex, 'shop');
      const countListings = () => countRequests(server, /sales\/ |contents/);
      const listings = await countListings();
      expect(await failureOf(importManager.refresh(item).promise)).toMatchObject({ status: 304 });
      // A portal may have hundreds of folders.
      expect(await countListings()).toBe(listings);

      await server.revise('shop', { bytes: packFixture(expiring) });
      const latest = await contentOf(alex, 'shop');
      expect(item.isOlderThan(latest)).toBe(true);
      const refreshed = await importManager.refresh(item).promise;
      expect(await titleInFile(refreshed)).toBe('Second');
      // What such a clock has left in doubt, the next download settles.
      expect(await failureOf(importManager.refresh(refreshed).promise)).toSatisfy(isUpToDate);
      const updated = await reload(refreshed);
      expect(updated.isOlderThan(latest)).toBe(false);
      expect(await failureOf(importManager.refresh(updated).promise)).toMatchObject({ status: 304 });

      library.openDocument(updated);
      expect(updated).toMatchObject({ isNew: false, expired: false });
      vi.setSystemTime(Date.now() + DAY + 1000);
      expect(updated.expired).toBe(true);
    },
  );

  test.each([1, 2] as const)(
    'is found after one that it overtook on its way from a version-%i server',
    async (version) => {
      const { server, alex } = await setUp(version);
      const item = await download(alex, 'shop');
      await server.revise('shop', SECOND_VERSION);
      await server.set({ downloads: 'held' });
      const job = importManager.refresh(item);
      await expect.poll(() => countRequests(server, /shop.* 200/)).toBe(2);
      await server.revise('shop', { bytes: packFixture(shop({ title: 'Third' })) });
      await server.set({ downloads: 'normal' });
      const second = await job.promise;
      expect(await titleInFile(second)).toBe('Second');
      expect(second.isOlderThan(await contentOf(alex, 'shop'))).toBe(true);
      expect(await titleInFile(await importManager.refresh(second).promise)).toBe('Third');
    },
  );

  test('that its publisher takes back gives way to the one before at a refresh', async () => {
    const { server, alex } = await setUp();
    await server.revise('shop', SECOND_VERSION);
    const second = await download(alex, 'shop');
    await publish(server, 'shop');
    const restored = await importManager.refresh(second).promise;
    expect(await titleInFile(restored)).toBe('Shop');
    expect(await failureOf(importManager.refresh(restored).promise)).toMatchObject({ status: 304 });
  });

  test.each([1, 2] as const)(
    'with the same file is no news, however a version-%i server dates it, and costs nothing',
    async (version) => {
      const { server, alex } = await setUp(version);
      const expiring = { bytes: packFixture(shop({ expirationTime: 1, expirationUnit: 'DAYS' })) };
      await server.revise('shop', expiring);
      const earlier = await contentOf(alex, 'shop');
      const item = await download(alex, 'shop');
      const kept = { widgetPreferences: '{"bookmarks":[1]}', path: item.path, isNew: false };
      const { downloadedAt } = item;
      library.openDocument(Object.assign(item, { widgetPreferences: kept.widgetPreferences }));
      await item.save();

      await server.revise('shop', { ...expiring, title: 'Renamed' });
      expect(await failureOf(importManager.refresh(item).promise)).toSatisfy(isUpToDate);
      // The server need not send it again.
      expect(await failureOf(importManager.refresh(item).promise)).toMatchObject({ status: 304 });
      const latest = await contentOf(alex, 'shop');
      for (const way of [
        () => download(alex, 'shop'),
        () => importManager.refresh(item, null, null, { content: latest }).promise,
      ]) {
        vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY + 1000 });
        expect(item.onDisk).toBe(false);
        await way();
        expect(await reload(item)).toMatchObject({ ...kept, downloadedAt, title: 'Renamed', onDisk: true });
        for (const listed of [earlier, latest]) expect((await reload(item)).isOlderThan(listed)).toBe(false);
      }
      vi.useRealTimers();
      expect([await deviceFiles(), document.querySelector('.alert')]).toEqual([[item.path], null]);
    },
  );

  test('whose record cannot be had takes the bookmarks along, unless its file is the same', async () => {
    const { server, alex } = await setUp(1);
    const item = await download(alex, 'shop');
    item.widgetPreferences = '{"bookmarks":[1]}';
    await item.save();
    const latest = await contentOf(alex, 'shop');
    const listing = vi.spyOn(StorageAPI, 'getContents').mockImplementation(() => {
      throw new Error('The server is busy');
    });
    const link = Object.assign(new Content(), { uid: 'shop', portalID: 'sales' });
    for (const way of [
      () => importManager.refresh(item, null),
      () => importManager.import(alex.user, alex.account, link),
    ]) {
      await way().promise;
      const same = await reload(item);
      expect(same).toMatchObject({ title: 'shop', widgetPreferences: '{"bookmarks":[1]}' });
      expect(same.isOlderThan(latest)).toBe(false);
    }
    await server.revise('shop', SECOND_VERSION);
    await importManager.refresh(item).promise;
    listing.mockRestore();
    expect(await titleInFile(item)).toBe('Second');
    const other = await reload(item);
    expect(other.widgetPreferences).toBe('{"bookmarks":[]}');
    expect(other.isOlderThan(await contentOf(alex, 'shop'))).toBe(true);
  });

  test('whose file has come, but not its record, is news again', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    item.widgetPreferences = '{"bookmarks":[1]}';
    await item.save();
    await server.revise('shop', SECOND_VERSION);
    const save = vi.spyOn(LibraryItem.prototype, 'save').mockReturnValue(rejected('The device is full'));
    expect(await failureOf(importManager.refresh(item).promise)).toBe('The device is full');
    // The item tries once more by itself.
    await expect.poll(() => save.mock.calls.length).toBe(2);
    save.mockRestore();
    expect(await titleInFile(item)).toBe('Second');
    await importManager.refresh(await reload(item)).promise;
    expect((await reload(item)).widgetPreferences).toBe('{"bookmarks":[]}');
  });

  test('with the same file restores a copy whose own was lost or damaged', async () => {
    const { alex } = await setUp();
    const item = await download(alex, 'shop');
    for (const spoil of [FileUtil.removeFileByPath, (path: string) => FileUtil.write(path, null, 'rubbish')]) {
      await spoil(item.path);
      await importManager.refresh(item, null).promise;
      expect(await titleInFile(item)).toBe('Shop');
    }
  });

  test('replaces the file in the item’s own folder, and clears the bookmarks and a recall', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    Object.assign(item, { favorite: true, recalled: true, widgetPreferences: '{"bookmarks":[1],"level":2}' });
    await item.save();
    await server.revise('shop', SECOND_VERSION);
    const updated = await download(alex, 'shop');
    expect(await reload(item)).toMatchObject({
      favorite: true,
      onDisk: true,
      widgetPreferences: '{"bookmarks":[],"level":2}',
    });
    expect(updated.path).toContain(item.directoryPath);
    await expect.poll(deviceFiles).toEqual([updated.path]);
    expect(await titleInFile(item)).toBe('Second');
  });

  test('that nobody has asked for is fetched without a prompt, though its record cannot be had', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    await server.revise('shop', SECOND_VERSION);
    useQuota().isGranted = true;
    await whileDisturbed(server, /resource_info/, 'a cut connection', async () => {
      await importManager.refresh(item, undefined, null, { unattended: true }).promise;
    });
    expect(await titleInFile(item)).toBe('Second');
  });

  test('that is up to date, or cut off while its import waits, leaves the old one', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    expect(await failureOf(importManager.refresh(item).promise)).toMatchObject({ status: 304 });

    await server.revise('shop', SECOND_VERSION);
    await server.set({ downloads: 'cut' });
    const content = await contentOf(alex, 'shop');
    const jobs = [importManager.refresh(item), importManager.import(alex.user, { uid: 'elsewhere' }, content)];
    for (const job of jobs) expect(await failureOf(job.promise)).toBeInstanceOf(NativeHttpError);
    expect(await deviceFiles()).toEqual([item.path]);
    expect(await titleInFile(item)).toBe('Shop');
  });

  test('does not bring back a document that was removed meanwhile', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    await server.revise('shop', SECOND_VERSION);
    await server.set({ downloads: 'held' });
    // Closing and opening a document asks for it again.
    for (const _ of [1, 2]) importManager.refresh(item);
    await expect.poll(() => countRequests(server, /download.* 200/)).toBe(2);
    await library.removeItem(item);
    await server.set({ downloads: 'normal' });
    await importsEnded();
    expect([await library.findItems(), await deviceFiles()]).toEqual([[], []]);
  });

  test('that is cancelled just before its file would move leaves the old one', async () => {
    const { server, alex } = await setUp();
    const item = await download(alex, 'shop');
    await publish(server, 'shop', { ...SECOND_VERSION, modifiedAt: Date.now() + 60_000 });
    const move = vi.spyOn(FileUtil, 'moveFile');
    const discard = vi.spyOn(FileUtil, 'removeFileByPath');
    const findCopy = library.findCopy.bind(library);
    vi.spyOn(library, 'findCopy').mockImplementationOnce((identity) => findCopy(identity).done(() => job.cancel()));
    const job = importManager.refresh(item);
    // Once on cancelling, and once more when the import has given up.
    await expect.poll(() => discard.mock.calls.filter(([path]) => path === job.downloadPath)).toHaveLength(2);
    expect(move).not.toHaveBeenCalled();
    expect([await titleInFile(item), await deviceFiles()]).toEqual(['Shop', [item.path]]);
  });

  test('gives items without a folder one each', async () => {
    const { server, alex } = await setUp();
    await publish(server, 'other', SECOND_VERSION);
    const { serverURL } = alex.user;
    const owner = { serverURL, userID: 'alex', accountID: alex.account.uid, portalID: 'sales', downloadedAt: 1000 };
    const items = [
      await addItem({ ...owner, id: 'shop', path: '/__ORLANI_LIBRARY__/a.zpx' }),
      await addItem({ ...owner, id: 'other', path: '/__ORLANI_LIBRARY__/b.zpx' }),
    ];
    const refreshed = await Promise.all(items.map((item) => importManager.refresh(item).promise));
    expect(await Promise.all(items.map(titleInFile))).toEqual(['Shop', 'Second']);
    expect(await deviceFiles()).toEqual(refreshed.map(({ path }) => path).sort());
    expect((await reload(items[0])).directoryPath).not.toBe((await reload(items[1])).directoryPath);
  });

  test.each([1, 2] as const)('comes with its id and size when a version-%i document is refreshed', async (version) => {
    const { server, alex } = await setUp(version);
    await server.putFolder({ uid: 'north', title: 'North', portal: 'sales' });
    const item = await download(alex, 'shop');
    await server.revise('shop', { ...SECOND_VERSION, parent: 'north' });
    const { versionUID } = item;
    const refreshed = await importManager.refresh(item).promise;
    expect(refreshed.versionUID).toMatch(/./);
    expect(refreshed.versionUID).not.toBe(versionUID);
    expect((await reload(item)).content).toMatchObject({
      versionUid: refreshed.versionUID,
      fileSize: SECOND_VERSION.bytes.length,
    });
  });

  test('of the open document waits for Update, and outlasts the closing screen’s save', async () => {
    const { server, alex } = await setUp();
    const open = await download(alex, 'shop');
    library.openDocument(open);
    await server.revise('shop', SECOND_VERSION);
    const declined = failureOf(importManager.refresh(open).promise);
    const { user, account } = alex;
    // A download behind it that fails need not wait for the answer.
    await failureOf(importManager.import(user, account, { ...open.content, uid: 'missing' }).promise);
    await answerAlert('Later');
    await declined;
    expect([await titleInFile(open), await deviceFiles()]).toEqual(['Shop', [open.path]]);

    // The view answers the closing screen whenever the engine gets to it.
    const bookmarks = [{ uid: 'old' }];
    const base = JSON.stringify({ bookmarks });
    open.widgetPreferences = base;
    await open.save();
    const savePreferences = () => open.savePreferences(JSON.stringify({ level: 1, bookmarks }), base);
    library.on(Library.EVENT_CLOSE_DOCUMENT, savePreferences);
    onTestFinished(() => void library.off(Library.EVENT_CLOSE_DOCUMENT, savePreferences));
    await expect.poll(() => document.querySelector('.alert')).toBeNull();
    const job = importManager.refresh(open);
    await answerAlert('Update');
    const updated = await job.promise;
    expect(library.openLibraryItem).toBe(updated);
    const preferences = async () => (await reload(open)).widgetPreferences;
    await expect.poll(preferences).toBe('{"level":1,"bookmarks":[]}');
    savePreferences();
    await open.save();
    expect(await preferences()).toBe('{"level":1,"bookmarks":[]}');
    expect(await titleInFile(open)).toBe('Second');
    expect(await failureOf(importManager.refresh(await reload(open)).promise)).toMatchObject({ status: 304 });
  });

  test('of a document that is removed takes its question along', async () => {
    const { server, alex } = await setUp();
    const open = await download(alex, 'shop');
    library.openDocument(open);
    await server.revise('shop', SECOND_VERSION);
    importManager.refresh(open);
    const question = () => document.querySelector('.alert');
    await expect.poll(question, { timeout: 10_000 }).toBeTruthy();
    await library.removeItem(await reload(open));
    await expect.poll(question).toBeNull();
    expect([await library.findItems(), await deviceFiles()]).toEqual([[], []]);
  });
});

describe.each([1, 2] as const)('a wipe by a version-%i server', (version) => {
  test('takes documents, downloads and every mention of them, and is confirmed only then', async () => {
    const { server, alex, start } = await setUp(version);
    const log = DevAppender.getInstance();
    getLogger('qv').addAppender(log);
    const folder = { uid: null, portalUID: 'sales', userUID: 'alex', accountUID: alex.account.uid, isManual: true };
    Object.assign(AccountManager.getInstance(), { syncManager: SyncManager.getInstance() });
    onTestFinished(() => void Object.assign(AccountManager.getInstance(), { syncManager: undefined }));
    SyncManager.addSyncItem({ ...folder, serverURL: alex.user.serverURL }, false);
    await sync();
    expect([localStorage[SyncManager.LOCAL_STORAGE_KEY], log.toJSON()]).toEqual(
      Array(2).fill(expect.stringMatching('shop')),
    );
    await publish(server, 'late');
    await server.set({ downloads: 'held' });
    const job = await start('late');
    await server.set({ device: 'wipe' });

    const confirmations = () => countRequests(server, /^DELETE/);
    const removal = vi.spyOn(library, 'removeItem').mockReturnValue(rejected('The disk is broken'));
    await failureOf(StorageAPI.getPortals(alex.user, alex.account));
    await expect.poll(() => removal.mock.calls.length).toBeGreaterThan(0);
    removal.mockRestore();
    expect([job.status, await confirmations()]).toEqual(['CANCELLED', 0]);

    await failureOf(StorageAPI.getPortals(alex.user, alex.account));
    await expect.poll(confirmations).toBe(1);
    expect([await library.findItems(), await deviceFiles()]).toEqual([[], []]);
    expect(localStorage[SyncManager.LOCAL_STORAGE_KEY] + log.toJSON()).not.toMatch(/shop|late/);
  });
});

describe.each([1, 2] as const)('a recall on a version-%i server', (version) => {
  test('takes the files of a closed document, and the whole of the open one after an alert', async () => {
    const { server, alex } = await setUp(version);
    for (const uid of ['open', 'kept']) await publish(server, uid);
    const [closed, open, kept] = [
      await download(alex, 'shop'),
      await download(alex, 'open'),
      await download(alex, 'kept'),
    ];
    library.openDocument(open);
    for (const uid of ['shop', 'open']) await server.recall(uid);
    await RecallManager.status(alex.user, alex.account);
    await expect.poll(async () => (await reload(closed)).recalled).toBe(true);
    await expect.poll(deviceFiles).toEqual([open.path, kept.path].sort());

    await answerAlert('OK');
    await expect.poll(deviceFiles).toEqual([kept.path]);
    await expect.poll(async () => [await reload(open), library.openLibraryItem]).toEqual([undefined, null]);
  });

  test('spares the same version from another server that uses the same ids', async () => {
    const [server, other] = [await startServer(), await startServer()];
    for (const each of [server, other]) await publish(each, 'shop', { modifiedAt: 1e12 });
    const [owner, namesake] = [await signInAs(server, version), await signInAs(other, version)];
    const [recalled, spared] = [await download(owner, 'shop'), await download(namesake, 'shop')];
    await server.recall('shop');
    for (const { user, account } of [owner, namesake]) await RecallManager.status(user, account);
    await expect.poll(async () => (await reload(recalled)).recalled).toBe(true);
    expect((await reload(spared)).recalled).toBe(false);
  });
});
