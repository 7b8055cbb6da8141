// Whatever stops the library's work, and wherever: after a restart every document opens and no other file is left.
import { fileStore } from 'host/files/file-store';
import { legacyDatabases } from 'host/legacy-databases';
import { native } from 'platform/native';
import { AccountManager } from 'qv/accounts/account-manager';
import { ParametersApi } from 'qv/api/parameters-api';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import type { LibraryItem } from 'qv/library/library-item';
import { removeOwnerlessDocuments, removeStrayFiles } from 'qv/library/stray-files';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { RecallManager } from 'qv/storage/recall-manager';
import { SyncManager } from 'qv/storage/sync-manager';
import { ChromiumMigration } from 'qv/veveravod/client/migrations/chromium-migration';
import { SAMPLE_OWNER } from 'qv/veveravod/client/start/samples';
import { signInAs } from 'support/accounts';
import { BAD_ANSWERS } from 'support/bad-answers';
import { eraseDeviceFiles } from 'support/device';
import { packFixture, shop } from 'support/document-fixtures';
import { withFailingDisk } from 'support/failing-disk';
import {
  addItem,
  deviceFiles,
  download,
  importManager,
  library,
  publish,
  sync,
  titleInFile,
  useLibrary,
} from 'support/library';
import { startServer, type TestServer, whileDisturbed } from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

/**
 * Where the migration test places the older app's data. restart leaves paths under it out of its
 * comparison, because they belong to no library record.
 */
const OLD_PROFILE = '/data/data/example.orlani.viewer/app_orlani/Default';
/**
 * Dated an hour ahead of the moment this module loads, so that it counts as more recent than the
 * copy already on the device.
 */
const NEWER = { bytes: packFixture(shop({ title: 'Newer' })), modifiedAt: Date.now() + 3_600_000 };

/**
 * What one round of a test has ready before its work is prepared: a running server, a signed-in
 * user and a freshly downloaded document.
 */
interface Scene {
  server: TestServer;
  alex: DocumentOwner;
  /** The one document on the device. */
  item: LibraryItem;
}

/**
 * Splits a task in two, because the disk fails only during the second half. What prepare does
 * itself, such as publishing, runs undisturbed; the function it returns is what gets interrupted.
 */
interface Work {
  name: string;
  /** Prepares the work, and answers it. */
  prepare(scene: Scene): Promise<() => unknown>;
  /** What the library may hold afterwards, as the titles in its files; the last when nothing went wrong. */
  outcomes: string[];
}

/** The requests of each step, in both API versions. */
const STEPS = {
  'a token': /\/token/,
  'the user': /\/user/,
  'a listing': /\/contents|\/sales\/north/,
  'a download': /\/download|\/sales\/shop/,
  'a parameter set': /\/download|\/sales\/shop/,
  'the recalls': /status/,
};

/**
 * Taking the names from STEPS makes the compiler demand a matching entry in the works of the
 * server test when a step is added.
 */
type Step = keyof typeof STEPS;

// Each test repeats its work once for every write or answer that can fail.
vi.setConfig({ testTimeout: 180_000 });
useLibrary();

/**
 * Builds the entry that tells the sync what to follow for a user. The sync work passes null and
 * gets both published documents, while the server test names the folder "north".
 */
function followed({ user, account }: DocumentOwner, uid: string | null) {
  return { uid, portalUID: 'sales', userUID: user.uid, accountUID: account.uid, isManual: true };
}

/**
 * An outcome is the sorted titles joined by spaces, so it does not tell which document finished
 * first. For the import, "Newer Shop" means the new document arrived beside the old one.
 */
const WORKS: Work[] = [
  {
    name: 'an import',
    async prepare({ server, alex }) {
      await publish(server, 'other', NEWER);
      return () => download(alex, 'other');
    },
    outcomes: ['Shop', 'Newer Shop'],
  },
  {
    name: 'a refresh',
    async prepare({ server, item }) {
      await publish(server, 'shop', NEWER);
      return () => importManager.refresh(item).promise;
    },
    outcomes: ['Shop', 'Newer'],
  },
  {
    name: 'a sync',
    // One published document is already on the device in an older version and the other is absent,
    // so a stopped sync may have finished either, both or neither. That gives four acceptable
    // outcomes, with "Newer Newer" as the complete one.
    async prepare({ server, alex }) {
      for (const uid of ['shop', 'other']) await publish(server, uid, NEWER);
      SyncManager.addSyncItem(followed(alex, null), false);
      return sync;
    },
    outcomes: ['Shop', 'Newer', 'Newer Shop', 'Newer Newer'],
  },
  {
    name: 'a parameter set’s download',
    // The server holds a newer document at this point, yet the single outcome is "Shop": fetching
    // a parameter set must not swap the document's own content, even when it runs to the end.
    async prepare({ server, item }) {
      await publish(server, 'shop', NEWER);
      return async () => {
        await ParametersApi.downloadParameterSet(item, new ParameterSet());
        await item.save();
      };
    },
    outcomes: ['Shop'],
  },
  { name: 'a removal', prepare: async ({ item }) => library.removeItem.bind(library, item), outcomes: ['Shop', ''] },
];

/** Clears up as the start-up does, checks that the files are those of the records, and opens each document. */
async function restart(): Promise<string> {
  await removeStrayFiles(Number.POSITIVE_INFINITY);
  const items = (await library.findItems()).filter(({ onDisk }) => onDisk);
  const files = (await deviceFiles()).filter((path) => !path.startsWith(OLD_PROFILE));
  // Compares in both directions: a record whose file is missing fails here just as a file without
  // a record does. The set removes paths that several records share.
  expect(files).toEqual([...new Set(items.flatMap(({ paths }) => paths))].sort());
  // Reading the title out of each file proves that it can still be opened, which a comparison of
  // paths would not show.
  return (await Promise.all(items.map(titleInFile))).sort().join(' ');
}

async function emptyDevice(): Promise<void> {
  // Entries left from an earlier round would be followed again by a later sync, so they go before
  // the documents. The files are erased last, which also catches those that an interrupted round
  // left without a record.
  localStorage.removeItem(SyncManager.LOCAL_STORAGE_KEY);
  await Promise.all((await library.findItems()).map((item) => library.removeItem(item)));
  await eraseDeviceFiles();
}

describe.each(['full', 'gone'] as const)('when the disk is %s at any write', (fault) => {
  test.each(WORKS)('of $name', async ({ prepare, outcomes }) => {
    const server = await startServer();
    await server.set({ theme: 'none' });
    const alex = await signInAs(server);
    // Has no upper limit because the number of writes is not known beforehand. Round 0 refuses the
    // first write, round 1 the second, and so on, until the work gets through without being
    // stopped.
    for (let allowed = 0; ; allowed++) {
      await emptyDevice();
      // Undoes what the previous round's prepare published. Without this and the publish after it,
      // the device would start with the newer version and the outcomes would mean nothing.
      await server.unpublish('other');
      await publish(server, 'shop');
      const item = await download(alex, 'shop');
      const work = await prepare({ server, alex, item });
      // allSettled absorbs the rejection that a refused write may cause, since failing is allowed
      // here. What counts is the state after the restart and whether the fault struck at all.
      const wasStopped = await withFailingDisk(fault, allowed, () => Promise.allSettled([work()]));
      // An object does not outlive its page, and so gets no second try at saving.
      item.onDisk = false;
      const outcome = await restart();
      // A stopped work may end in any of its listed outcomes, but one that ran undisturbed must
      // reach the last. An import that was not stopped, for instance, may not leave just "Shop".
      expect(wasStopped ? outcomes : outcomes.slice(-1), `after ${allowed} writes`).toContain(outcome);
      // Must come after the check, so that the complete run is judged too.
      if (!wasStopped) break;
    }
  });

  test('of the migration, the next start completes it', async () => {
    // Two documents, so that a stop can fall between them.
    const paths = ['a', 'b'].map((id) => `/__ORLANI_LIBRARY__/${id}/${id}.zpx`);
    const rows = paths.map((path) => ({
      id: path,
      path,
      serverURL: 'https://old.example',
      downloadedAt: '2014-05-01',
    }));
    native.sqlite = legacyDatabases({
      [`${OLD_PROFILE}/Local Storage/file__0.localstorage`]: { ItemTable: [] },
      [`${OLD_PROFILE}/databases/file__0/1`]: { library_items: rows },
    });
    // The keys are 0 and 1: the migration is stopped once before its first write and once after
    // it.
    for (const allowed of paths.keys()) {
      await emptyDevice();
      // Removes the mark of a finished migration, which the previous round has set; otherwise the
      // next one would not be due.
      localStorage.removeItem('ChromiumMigrated');
      for (const path of [...paths, `${OLD_PROFILE}/databases/file__0/1`]) {
        await fileStore.write(path, new Blob([packFixture(shop())]));
      }
      const migration = new ChromiumMigration();
      await withFailingDisk(fault, allowed, () => migration.migrate());
      // An interrupted migration must still count as due, or the documents not yet taken over
      // would never be.
      expect(migration.isDue).toBe(true);
      await migration.migrate();
      // isDue is read before restart clears up, and both documents have to open, hence "Shop
      // Shop".
      expect([migration.isDue, await restart()]).toEqual([false, 'Shop Shop']);
    }
  });
});

describe.each([1, 2] as const)('a version-%i server that fails or answers rubbish', (version) => {
  test.each(Object.keys(STEPS) as Step[])('when asked for %s costs no document', async (step) => {
    const server = await startServer();
    await server.set({ theme: 'none' });
    await server.putFolder({ uid: 'north', title: 'North', portal: 'sales' });
    await publish(server, 'shop', { parent: 'north' });
    const { user, account } = await signInAs(server, version);
    SyncManager.addSyncItem(followed({ user, account }, 'north'), false);
    // Runs while the server still answers properly, so there is a good document to lose before the
    // disturbances begin.
    await sync();
    const [item] = await library.findItems();
    // Gives each sync a reason to ask for the download again; with nothing newer on the server, a
    // bad answer might never be met.
    await publish(server, 'shop', { parent: 'north', ...NEWER });
    // Pairs each step with an action that makes its request happen. The tokens are expired first
    // because a sync with a valid one need not ask for another.
    const works: Record<Step, () => unknown> = {
      'a token': () => server.expireTokens().then(sync),
      'the user': () => AccountManager.getInstance().refresh(),
      'a listing': sync,
      'a download': sync,
      'a parameter set': () => ParametersApi.updateParameterSet(item, new ParameterSet({ path: item.path }), true),
      'the recalls': () => RecallManager.status(user, account),
    };
    // Some answers pass for the request to sign in, which the user declines.
    const decline = setInterval(() => document.querySelector<HTMLElement>('.host-browser button')?.click(), 20);
    onTestFinished(() => clearInterval(decline));
    for (const answer of Object.keys(BAD_ANSWERS)) {
      // The step's pattern selects which requests get the bad answer, while the others are served
      // as usual. Failures of the work itself are ignored.
      await whileDisturbed(server, STEPS[step], answer, () => Promise.allSettled([works[step]()]));
      // Saving brings out damage that the work may have done to the object in memory, which would
      // otherwise not reach the record.
      await item.save();
      // Polled because leftovers of a failed download may be cleared after the work has settled.
      // In the end the one original file must remain, still with its old title.
      await expect.poll(deviceFiles, { message: answer }).toEqual([item.path]);
      expect(await titleInFile(item), answer).toBe('Shop');
    }
    // Nor does it cost the sign-in. A version that could not be read is left alone for a while, so there is another.
    await publish(server, 'shop', { parent: 'north', ...NEWER, modifiedAt: NEWER.modifiedAt + 1000 });
    await sync();
    expect(await titleInFile(item)).toBe('Newer');
  });
});

test('clearing up spares themes, samples and what this run has written', async () => {
  const strays = ['/__ORLANI_THEMES__/0/1.zip', '/__ORLANI_TEMP__/page.html', '/__ORLANI_DOWNLOADS__/old'];
  const kept = ['/__ORLANI_THEMES__/0/0/theme.json', '/app_samples/a.zpx'];
  // Written last, and its own time serves as the cutoff. It stays, so a file dated exactly at the
  // cutoff counts as written by this run.
  const running = '/__ORLANI_DOWNLOADS__/running';
  for (const path of [...strays, ...kept, running]) await fileStore.write(path, new Blob(['content']));
  await removeStrayFiles((await fileStore.read(running)).lastModified);
  // The themes folder is listed separately because the default listing does not cover it. Joining
  // two lists loses the order, so both sides are sorted.
  const left = [...(await deviceFiles('/__ORLANI_THEMES__')), ...(await deviceFiles())];
  expect(left.sort()).toEqual([...kept, running].sort());
});

test('documents outlive a start only with their user, unless they never had one', async () => {
  const { user } = await signInAs(await startServer());
  const { serverURL, uid } = user;
  const publicUser = AccountManager.getInstance().getPublicUser(serverURL, 'harbor');
  // The first owner's server address has an extra slash at the end and must still match the user.
  // The last one has the right uid but another server, so a comparison of uids alone would wrongly
  // keep it.
  const owners = [
    { id: 'own', serverURL: `${serverURL}/`, userID: uid },
    { id: 'public', serverURL, userID: publicUser.uid },
    { id: 'sample', ...SAMPLE_OWNER },
    { id: 'unknown' },
    { id: 'left', serverURL, userID: 'somebody' },
    { id: 'elsewhere', serverURL: 'https://example.test', userID: uid },
  ];
  for (const owner of owners) await addItem({ ...owner, path: `/__ORLANI_LIBRARY__/${owner.id}/file.zpx` });
  const idsOf = (items: LibraryItem[]) => items.map(({ id }) => id);
  const lasting = ['own', 'public', 'sample', 'unknown'];
  const revision = localStorage.OrlaniAccountsRevision;
  // Without the revision the list of accounts cannot be relied on, so nothing may be deleted: six
  // records stay stored, although queries show just the four that last.
  localStorage.removeItem('OrlaniAccountsRevision');
  await removeOwnerlessDocuments();
  expect(await library.findStoredItems()).toHaveLength(owners.length);
  // Whoever damages the list would get past its passcode policy.
  expect(idsOf(await library.findItems())).toEqual(lasting);

  // With the revision back, the same call deletes the two ownerless records and their files, which
  // leaves four of each.
  localStorage.OrlaniAccountsRevision = revision;
  await removeOwnerlessDocuments();
  expect(idsOf(await library.findStoredItems())).toEqual(lasting);
  expect(await deviceFiles()).toHaveLength(4);

  // Recalls and wipes reach a document too whose server's address was stored in another spelling.
  expect(await library.findByUserID(serverURL, uid ?? '')).toMatchObject([{ id: 'own' }]);
  // Removes the documents of this user alone. The public user of the same server has a uid of its
  // own, so its document stays.
  await AccountManager.getInstance().removeLibraryItems(user);
  expect(idsOf(await library.findItems())).toEqual(['public', 'sample', 'unknown']);
});
