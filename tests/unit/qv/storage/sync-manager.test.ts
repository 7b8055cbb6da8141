import { omit } from 'es-toolkit';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { StorageAPI } from 'qv/api/storage-api';
import { chain, rejected } from 'qv/execution/settled';
import type { LibraryItem } from 'qv/library/library-item';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { SyncManager } from 'qv/storage/sync-manager';
import { readSyncSettings, restoreSyncSettings, writeSyncSettings } from 'qv/storage/sync-settings';
import { FileUtil } from 'qv/utils/file-util';
import { ExpirationUnit } from 'qv/veveravod/publisher/publish/expiration-unit';
import { signInAs } from 'support/accounts';
import { packFixture, shop } from 'support/document-fixtures';
import { withFailingDisk } from 'support/failing-disk';
import {
  deviceFiles,
  download,
  importManager,
  library,
  publish,
  reload,
  sync as syncFolders,
  titleInFile,
  useLibrary,
} from 'support/library';
import { countRequests, startServer, whileDisturbed } from 'support/server';
import { expect, onTestFinished, test, vi } from 'vitest';

const manager = SyncManager.getInstance();

useLibrary();

function folderOf({ user, account }: DocumentOwner, uid: string | null, portalUID = 'sales') {
  return { uid, portalUID, serverURL: user.serverURL, userUID: user.uid, accountUID: account.uid, isManual: true };
}

/** Syncs to the end, and answers what the library holds then. */
async function sync(): Promise<string[]> {
  await syncFolders();
  return (await library.findItems()).map(({ userID, id }) => `${userID} ${id}`).sort();
}

function letMinutesPass(count = 1): void {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + count * 60_000 + 1 });
  onTestFinished(() => void vi.useRealTimers());
}

/** What one sync finds missing is removed by the next, if that comes a minute later. */
async function syncTwice(): Promise<string[]> {
  await sync();
  letMinutesPass();
  return sync();
}

async function setUp() {
  const server = await startServer();
  for (const uid of ['north', 'south']) await server.putFolder({ uid, title: uid, portal: 'sales' });
  await server.putFolder({ uid: 'deep', title: 'deep', portal: 'sales', parent: 'north' });
  await publish(server, 'a', { parent: 'north' });
  const alex = await signInAs(server);
  SyncManager.addSyncItem(folderOf(alex, 'north'), false);
  return { server, alex };
}

test('keeps apart the folders of two servers that use the same ids', async () => {
  await setUp();
  const { server } = await setUp();
  await publish(server, 'b', { parent: 'north' });
  expect(await sync()).toEqual(['alex a', 'alex a', 'alex b']);
  await server.unpublish('a');
  expect(await syncTwice()).toEqual(['alex a', 'alex b']);
});

test('mirrors a folder and its subfolders, and fetches nothing twice', async () => {
  const { server } = await setUp();
  await publish(server, 'b', { parent: 'deep' });
  await publish(server, 'foreign', { parent: 'north', viewType: 'VESK' });
  expect(await sync()).toEqual(['alex a', 'alex b']);
  await sync();
  expect(await countRequests(server, /download/)).toBe(2);

  await publish(server, 'c', { parent: 'north' });
  await server.unpublish('a');
  expect(await syncTwice()).toEqual(['alex b', 'alex c']);
  expect(await deviceFiles()).toHaveLength(2);
  await server.unpublish('b');
  expect(await syncTwice()).toEqual(['alex c']);
});

test.each([
  { answer: '{"contents":[]}', folder: /parent_id=north/ },
  { answer: 'not found', folder: /parent_id=deep/ },
])('loses nothing by an odd moment of the server ($answer), however many syncs fall into it', async (oddity) => {
  const { server } = await setUp();
  await publish(server, 'b', { parent: 'deep' });
  await sync();
  const syncOddly = () =>
    whileDisturbed(server, oddity.folder, oddity.answer, async () => {
      for (const _ of [1, 2]) expect(await sync()).toEqual(['alex a', 'alex b']);
    });
  await syncOddly();
  await sync();
  letMinutesPass();
  await syncOddly();
});

test('leaves a document that it cannot read alone for a while, but not a later version', async () => {
  const { server } = await setUp();
  await publish(server, 'b', { parent: 'north', bytes: new Uint8Array(9) });
  for (const _ of [1, 2]) expect(await sync()).toEqual(['alex a']);
  expect(await countRequests(server, /b\/download/)).toBe(1);
  await server.revise('b', { bytes: packFixture(shop()) });
  expect(await sync()).toEqual(['alex a', 'alex b']);
});

test('has a document soon after a day on which it could not be read', async () => {
  const { server } = await setUp();
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const comeBackAfter = (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000);
    return sync();
  };
  await whileDisturbed(server, /a\/download/, 'other bytes', async () => {
    for (let hour = 0; hour < 8; hour++) expect(await comeBackAfter(60)).toEqual([]);
  });
  expect(await comeBackAfter(15)).toEqual(['alex a']);
});

test('fetches a document again that has expired, or whose recall has been lifted', async () => {
  await setUp();
  await sync();
  const [item] = await library.findItems();
  const { path } = item;
  const expired = { downloadedAt: 1, expirationTime: 1, expirationUnit: ExpirationUnit.HOURS };
  const expire = (copy: LibraryItem) => Object.assign(copy, expired).save();
  for (const spoil of [(copy: LibraryItem) => library.removeFiles(copy), expire]) {
    await spoil(await reload(item));
    expect(await reload(item)).toMatchObject({ onDisk: false });
    await sync();
    expect(await reload(item)).toMatchObject({ onDisk: true, path });
  }
});

test('refreshes each account’s copy, and removes only that of the account that follows', async () => {
  const { server, alex } = await setUp();
  SyncManager.addSyncItem(folderOf(await signInAs(server, 2, 'sam'), 'north'), false);
  await sync();
  await server.revise('a', { bytes: packFixture(shop({ title: 'Second' })) });
  await sync();
  expect(await Promise.all((await library.findItems()).map(titleInFile))).toEqual(['Second', 'Second']);

  SyncManager.removeSyncItem(folderOf(alex, 'north'));
  await server.unpublish('a');
  expect(await syncTwice()).toEqual(['alex a']);
});

test.each(['south', 'deep'])('keeps a document that moves to the followed folder "%s"', async (parent) => {
  const { server, alex } = await setUp();
  SyncManager.addSyncItem(folderOf(alex, 'south'), false);
  await sync();
  await publish(server, 'a', { parent });
  expect(await sync()).toEqual(['alex a']);
  expect(await syncTwice()).toEqual(['alex a']);
});

test('has one copy of a document that moves to a followed folder of another portal', async () => {
  const { server, alex } = await setUp();
  SyncManager.addSyncItem(folderOf(alex, null, 'pharma'), false);
  await sync();
  await publish(server, 'a', { portal: 'pharma' });
  expect(await syncTwice()).toEqual(['alex a']);
  expect((await library.findItems())[0].portalID).toBe('pharma');
});

test('keeps a document that may have moved to a subfolder that does not answer', async () => {
  const { server } = await setUp();
  await sync();
  await publish(server, 'a', { parent: 'deep' });
  await whileDisturbed(server, /parent_id=deep/, 'a gateway’s error page', async () => {
    expect(await syncTwice()).toEqual(['alex a']);
  });
});

test.each([1, 2] as const)('empties a folder that a version-%i server has emptied', async (version) => {
  const server = await startServer();
  await publish(server, 'a');
  SyncManager.addSyncItem(folderOf(await signInAs(server, version), null), false);
  expect(await sync()).toEqual(['alex a']);
  await server.unpublish('a');
  // The app may be closed halfway.
  vi.spyOn(library, 'removeItem').mockReturnValueOnce(rejected('closed'));
  expect(await syncTwice()).toEqual(['alex a']);
  expect(await sync()).toEqual([]);
  await publish(server, 'a');
  expect(await sync()).toEqual(['alex a']);
});

test('does not remove a withdrawn document again that the user has fetched by hand', async () => {
  const { server, alex } = await setUp();
  await sync();
  await publish(server, 'a');
  // The app is closed before the sync could forget what it has removed.
  vi.spyOn(library, 'removeItem').mockReturnValueOnce(rejected('closed'));
  await syncTwice();
  const [item] = await library.findItems();
  await library.removeItem(item);
  await download(alex, 'a');
  expect(await sync()).toEqual(['alex a']);
});

test('leaves out what the user has deleted until there is another version, also after a refresh', async () => {
  const { server } = await setUp();
  await sync();
  await server.revise('a', { bytes: packFixture(shop({ title: 'Second' })) });
  const [item] = await library.findItems();
  await library.removeItem(await importManager.refresh(item).promise);
  expect(await sync()).toEqual([]);
  await publish(server, 'a', { parent: 'north' });
  for (const _ of [1, 2]) expect(await sync()).toEqual([]);
  await server.revise('a', { bytes: packFixture(shop({ title: 'Third' })) });
  expect(await sync()).toEqual(['alex a']);
});

test('follows a server back to an earlier version once two syncs have found that, but not within minutes', async () => {
  const { server } = await setUp();
  const publishedAt = Date.now() - 120_000;
  const versions = ['First', 'Second'].map((title, index) => ({
    parent: 'north',
    modifiedAt: publishedAt + index * 60_000,
    bytes: packFixture(shop({ title })),
  }));
  const [first, second] = versions;
  await publish(server, 'a', first);
  await sync();
  const [item] = await library.findItems();
  await publish(server, 'a', second);
  // No sync has seen the second version yet.
  await importManager.refresh(item).promise;
  const titles: string[] = [];
  for (const listed of [first, first, second, first, first]) {
    await publish(server, 'a', listed);
    letMinutesPass();
    await sync();
    titles.push(await titleInFile(item));
  }
  expect(titles).toEqual(Array(5).fill('Second'));
  letMinutesPass(10);
  await sync();
  expect(await titleInFile(item)).toBe('First');
});

test('keeps one copy of a document that is revised while its user’s documents are hidden', async () => {
  const { server, alex } = await setUp();
  await sync();
  library.showDocumentsOf([]);
  await server.revise('a', { bytes: packFixture(shop({ title: 'Second' })) });
  expect(await sync()).toEqual([]);
  library.showDocumentsOf([alex.user]);
  expect(await Promise.all((await library.findItems()).map(titleInFile))).toEqual(['Second']);
});

test('keeps a document that another followed folder remembers', async () => {
  const { server, alex } = await setUp();
  await sync();
  const [{ contents }] = manager.syncItems;
  // This folder cannot be listed, so its own walk changes nothing.
  SyncManager.addSyncItem({ ...folderOf(alex, 'unreachable'), contents }, false);
  await server.unpublish('a');
  expect(await syncTwice()).toEqual(['alex a']);
});

test('goes on following the folders of a user who is not known yet', async () => {
  const { alex } = await setUp();
  const folder = { ...folderOf(alex, 'south'), userUID: 'sam' };
  SyncManager.addSyncItem(folder, false);
  expect(await sync()).toEqual(['alex a']);
  expect(SyncManager.isSyncItem(folder)).toBe(true);
});

test.each([null, 'reports'])('tells the folders "%s" of two portals apart', async (uid) => {
  const server = await startServer();
  const parent = uid ?? undefined;
  for (const portal of ['sales', 'pharma']) await server.putFolder({ uid: 'reports', title: 'Reports', portal });
  await publish(server, 'a', { parent });
  await publish(server, 'b', { portal: 'pharma', parent });
  const alex = await signInAs(server);
  SyncManager.addSyncItem(folderOf(alex, uid), false);
  expect(SyncManager.isSyncItem(folderOf(alex, uid, 'pharma'))).toBe(false);
  SyncManager.addSyncItem(folderOf(alex, uid, 'pharma'), false);
  await sync();
  expect(await sync()).toEqual(['alex a', 'alex b']);
  expect(manager.syncItems.map(({ contents }) => contents.map(({ uid }) => uid))).toEqual([['a'], ['b']]);
});

test('follows the folders that a portal lists until the user refuses one', async () => {
  const server = await startServer();
  await server.putFolder({ uid: 'auto', title: 'Auto', portal: 'sales', followed: true });
  await publish(server, 'a', { parent: 'auto' });
  await signInAs(server);
  expect(await sync()).toEqual(['alex a']);
  SyncManager.removeSyncItem(manager.syncItems[0]);
  await server.unpublish('a');
  expect([manager.syncItems, await syncTwice()]).toEqual([[], ['alex a']]);
  manager.excludedItems = manager.excludedItems.map((folder) => omit(folder, ['portalUID']));
  expect(manager.syncItems).toEqual([]);
});

test.each([1, 2] as const)(
  'finds a folder new when its version-%i account is deleted and added again',
  async (version) => {
    const accounts = Object.assign(AccountManager.getInstance(), { syncManager: manager });
    onTestFinished(() => void Object.assign(accounts, { syncManager: undefined }));
    const server = await startServer();
    await server.putFolder({ uid: 'auto', title: 'Auto', portal: 'sales', followed: true });
    await publish(server, 'a', { parent: 'auto' });
    const { user } = await signInAs(server, version);
    expect(await sync()).toEqual(['alex a']);
    accounts.removeAccount(user);
    await expect.poll(() => library.findItems()).toEqual([]);
    await signInAs(server, version);
    expect(await sync()).toEqual(['alex a']);
  },
);

test('waits for Wi-Fi unless told otherwise, and loses nothing when the server cannot be reached', async () => {
  const { server } = await setUp();
  native.connection = { type: '4g' };
  expect(await sync()).toEqual([]);
  writeSyncSettings({ wifiOnly: false });
  expect(await sync()).toEqual(['alex a']);
  await whileDisturbed(server, /contents/, 'not found', async () => expect(await sync()).toEqual(['alex a']));
});

test('brings back what local storage lost when the browser was killed, and nothing older', async () => {
  const { alex } = await setUp();
  const lost = localStorage.getItem(SyncManager.LOCAL_STORAGE_KEY) ?? '';
  SyncManager.removeSyncItem(folderOf(alex, 'north'));
  await expect.poll(() => FileUtil.read('sync-settings.json')).toContain('"excluded":[{');
  localStorage.setItem(SyncManager.LOCAL_STORAGE_KEY, lost);
  await restoreSyncSettings();
  expect(readSyncSettings()).toMatchObject({ included: [], excluded: [{ uid: 'north' }] });

  await withFailingDisk('full', 0, async () => {
    writeSyncSettings({ wifiOnly: false });
    await restoreSyncSettings();
  });
  expect(readSyncSettings().wifiOnly).toBe(false);
});

test('fetches what a broken connection left out as soon as there is one again', async () => {
  const { server } = await setUp();
  await whileDisturbed(server, /download/, 'a cut connection', async () => expect(await sync()).toEqual([]));
  dispatchEvent(new Event('online'));
  await expect.poll(async () => (await library.findItems()).map(({ id }) => id)).toEqual(['a']);
});

test('keeps what arrived while an earlier listing was on its way', async () => {
  const { server } = await setUp();
  const { getContentsForSync } = StorageAPI;
  const released = $.Deferred<void>();
  vi.spyOn(StorageAPI, 'getContentsForSync').mockImplementationOnce((...folder) => {
    const answer = getContentsForSync(...folder);
    return Object.assign(
      chain(released.promise(), () => answer),
      { cancel: answer.cancel, abort: answer.abort },
    );
  });
  const late = manager.sync();
  await expect.poll(() => countRequests(server, /contents.* 200/)).toBeGreaterThan(0);
  await publish(server, 'b', { parent: 'north' });
  expect(await sync()).toEqual(['alex a', 'alex b']);
  released.resolve();
  await late;
  expect((await library.findItems()).map(({ id }) => id)).toEqual(['a', 'b']);
});

test.each([0, 1])(
  'fetches a document again that changed during its download, after %i further syncs',
  async (count) => {
    const { server } = await setUp();
    await server.set({ downloads: 'held' });
    const first = sync();
    await expect.poll(() => importManager.imports.length).toBe(1);
    await expect.poll(() => importManager.downloads.getItemAt(0)?.startedAt).toBeGreaterThan(0);
    await server.revise('a', { bytes: packFixture(shop({ title: 'Second' })) });
    for (let index = 0; index < count; index++) await manager.sync();
    await server.set({ downloads: 'normal' });
    await first;
    await sync();
    expect(await Promise.all((await library.findItems()).map(titleInFile))).toEqual(['Second']);
  },
);
