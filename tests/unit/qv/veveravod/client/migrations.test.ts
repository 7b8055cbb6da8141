/*
 * Checks what happens to stored settings, themes and documents when the client starts after an
 * update. The version left in localStorage decides which migrations run, and afterwards it is
 * replaced by the current one. A separate migration takes over the settings and documents of an
 * earlier web view, read here from made-up databases. Storage and library outlive a single test,
 * so they are cleared or emptied around it.
 */
import { fileStore } from 'host/files/file-store';
import { legacyDatabases } from 'host/legacy-databases';
import { native } from 'platform/native';
import { Library } from 'qv/library/library';
import { ChromiumMigration } from 'qv/veveravod/client/migrations/chromium-migration';
import { MigrationManager } from 'qv/veveravod/client/migrations/migration-manager';
import { SAMPLE_OWNER } from 'qv/veveravod/client/start/samples';
import { useDeviceHost } from 'support/device';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

const THEME = '/__ORLANI_THEMES__/harbor/theme.json';
const PROFILE = '/data/data/example.orlani.viewer/app_orlani/Default';

useDeviceHost();
beforeEach(() => localStorage.clear());

// Versions are compared part by part: 1.0.11 comes after 1.0.9, though as text it would sort
// before it. Themes are dropped for 1.0.9 but not for 1.0.11, and the sync record is completed up
// to 1.0.11. Neither 1.0 nor a missing version starts any of this.
test.each([
  { stored: '1.0.9', dropsThemes: true, completesSync: true },
  { stored: '1.0.11', dropsThemes: false, completesSync: true },
  { stored: '1.0.12', dropsThemes: false, completesSync: false },
  { stored: '2.0', dropsThemes: false, completesSync: false },
  { stored: '1.0', dropsThemes: false, completesSync: false },
  { stored: undefined, dropsThemes: false, completesSync: false },
])('coming from version $stored', async ({ stored, dropsThemes, completesSync }) => {
  if (stored) localStorage.ORLANI_VERSION = stored;
  localStorage.OrlaniSyncItems = '{"wifiOnly":false}';
  await fileStore.write(THEME, new Blob(['{}']));

  await MigrationManager.migrate();

  expect(!(await fileStore.stat(THEME))).toBe(dropsThemes);
  // Spreading false adds no fields, so without the migration the record must be unchanged.
  expect(JSON.parse(localStorage.OrlaniSyncItems)).toEqual({
    wifiOnly: false,
    ...(completesSync && { included: [], excluded: [], revision: 1 }),
  });
  expect(localStorage.ORLANI_VERSION).toBe(native.appinfo?.versionName);
});

test('a failed migration is reported, and the next one still runs', async () => {
  // The replaced reportError keeps the expected failure from counting as an uncaught error of the
  // test run.
  const reportError = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  onTestFinished(() => reportError.mockRestore());
  // The manager takes classes and creates the migrations itself, so the given function is wrapped
  // in one.
  const step = (migrate: () => Promise<void>) => [
    class {
      name = 'Step';
      migrate = migrate;
    },
  ];
  const last = vi.fn(async () => {});
  localStorage.ORLANI_VERSION = '1';

  await new MigrationManager([
    { version: '2', migrations: step(() => Promise.reject(new Error('no'))) },
    { version: '3', migrations: step(last) },
  ]).checkForMigrations();

  expect(reportError.mock.calls[0][0].message).toBe('Step failed to migrate from version: 1 to version 2');
  expect(last).toHaveBeenCalledOnce();
});

test('the earlier web view’s settings and documents are taken over once, each document with its own folder', async () => {
  const owner = { serverURL: 'https://harbor.example', userID: 'old-user', accountID: 'old-account' };
  const row = { ...owner, viewType: 'ROVEN', downloadedAt: '2014-05-01T10:20:30+02:00' };
  // The file store gets an empty file at the database's path, while the rows come from the object
  // below.
  await fileStore.write(`${PROFILE}/databases/file__0/1`, new Blob());
  native.sqlite = legacyDatabases({
    [`${PROFILE}/Local Storage/file__0.localstorage`]: {
      ItemTable: [
        { key: 'OrlaniTourManager', value: '{"lastTourTaken":1}' },
        { key: 'ORLANI_VERSION', value: '0.9' },
      ],
    },
    [`${PROFILE}/databases/file__0/1`]: {
      library_items: [
        { ...row, id: 'damaged', path: '/x.zpx', viewType: 'NO_SUCH_TYPE' },
        { ...row, id: 'filed', path: 'file:///sdcard/__ORLANI_LIBRARY__/abc/sales.zpx' },
        { ...row, id: 'loose', path: '/__ORLANI_LIBRARY__/loose.zpx' },
        { ...row, id: 'sample', path: '/sample.zpx', serverURL: SAMPLE_OWNER.serverURL },
      ],
    },
  });

  // The second run has to find nothing left to do, or the documents would appear twice.
  await new ChromiumMigration().migrate();
  await new ChromiumMigration().migrate();

  // Two of the four rows arrive. The one with an unknown view type and the one with the sample
  // owner's server are left out, and neither stops the others.
  const items = await Library.getInstance().findStoredItems([{ accountID: owner.accountID }]);
  onTestFinished(
    async () => void (await Promise.allSettled(items.map((item) => Library.getInstance().removeItem(item)))),
  );
  // The path loses everything before the library folder. A document in a folder of its own keeps
  // that folder and its file name, while one lying directly in the library has no folder to
  // record.
  expect(items.map(({ id, path, directoryPath, fileName }) => [id, path, directoryPath, fileName])).toEqual([
    ['filed', '/__ORLANI_LIBRARY__/abc/sales.zpx', '__ORLANI_LIBRARY__/abc', 'sales.zpx'],
    ['loose', '/__ORLANI_LIBRARY__/loose.zpx', undefined, ''],
  ]);
  expect(localStorage.OrlaniTourManager).toBe('{"lastTourTaken":1}');
  // The earlier version number is not taken over with the other settings.
  expect(localStorage.ORLANI_VERSION).toBeUndefined();
});
