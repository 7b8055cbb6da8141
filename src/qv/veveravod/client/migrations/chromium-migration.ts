import { attempt } from 'es-toolkit';
import { deviceStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import { native, requirePlugin } from 'platform/native';
import type { DatabaseRow } from 'platform/native/plugins';
import { DevicePlatform } from 'qv/environment/device-platform';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { FilePaths } from 'qv/storage/file-paths';
import { SAMPLE_OWNER } from 'qv/veveravod/client/start/samples';

type OldItem = Record<
  'id' | 'serverURL' | 'userID' | 'accountID' | 'portalID' | 'path' | 'title' | 'viewType' | 'downloadedAt',
  string
>;

const MARKER_KEY = 'ChromiumMigrated';
/** The marker's values: the local storage has been copied, and all is done. */
const HALF_DONE = 'library';
const DONE = 'true';
/** The configuration, which also names the package, is loaded only after this migration. */
const OLD_PROFILE = '/data/data/example.orlani.viewer/app_orlani/Default';
const IN_OWN_FOLDER = new RegExp(`^/(${FilePaths.LIBRARY_PATH}/[^/]+)/(?:.*/)?([^/]+)$`);

const logger = getLogger('qv.veveravod.client.ChromiumMigration');

async function readTable<Row extends DatabaseRow>(name: string, table: string): Promise<Row[]> {
  const database = await requirePlugin('sqlite').openDatabase({ name, location: 'default', createFromLocation: 0 });
  return (await database.query(`select * from ${table};`)) as Row[];
}

async function copyLocalStorage(): Promise<void> {
  const database = `${OLD_PROFILE}/Local Storage/file__0.localstorage`;
  for (const { key, value } of await readTable<{ key: string; value: string }>(database, 'ItemTable')) {
    if (key !== 'ORLANI_VERSION') deviceStorage.setItem(key, value);
  }
}

function toLibraryItem({ id, serverURL, userID, accountID, portalID, title, viewType, downloadedAt, ...row }: OldItem) {
  const path = row.path.slice(Math.max(0, row.path.indexOf(`/${FilePaths.LIBRARY_PATH}`)));
  // A refresh and a removal find the item's files by these two.
  const [, directoryPath, fileName] = IN_OWN_FOLDER.exec(path) ?? [];
  const owner = { serverURL, userID, accountID, portalID };
  return new LibraryItem({ id, ...owner, path, directoryPath, fileName, title, viewType, downloadedAt });
}

/** Passes over the rows that an interrupted run has copied. Answers false when the device refused to store one. */
async function copyLibrary(): Promise<boolean> {
  const folder = await requirePlugin('fileSystem').resolveLocalFileSystemURL(`file://${OLD_PROFILE}/databases/file__0`);
  const [database] = folder.isDirectory ? await folder.readEntries() : [];
  if (!database) return true;

  const library = Library.getInstance();
  await library.initializeDatabase();
  const rows = await readTable<OldItem>(database.fullPath.replace(/^file:\/\//, ''), 'library_items');
  const copied = new Set((await library.findStoredItems()).map(({ path }) => path));
  // The start-up adds the samples again. One row that is damaged must not cost the others.
  const items = rows
    .filter(({ serverURL }) => !serverURL?.includes(SAMPLE_OWNER.serverURL))
    .flatMap((row) => attempt(() => toLibraryItem(row))[1] ?? [])
    .filter(({ path }) => !copied.has(path));
  const outcomes = await Promise.allSettled(items.map((item) => library.insertItem(item)));
  return outcomes.every(({ status }) => status === 'fulfilled');
}

/**
 * Copies the local storage and the library of the app's earlier web view, once for a device, and never fails. A run
 * that is interrupted, or that finds the disk full, is completed at the next start.
 */
export class ChromiumMigration {
  readonly name = 'ChromiumMigration';

  get isDue(): boolean {
    const isAndroid =
      !Environment.isChrome() && !Environment.isWindows() && native.device?.platform === DevicePlatform.ANDROID;
    return isAndroid && Boolean(native.appinfo?.nativeWebView) && deviceStorage.getItem(MARKER_KEY) !== DONE;
  }

  async migrate(): Promise<void> {
    if (!this.isDue) return;
    try {
      if (deviceStorage.getItem(MARKER_KEY) !== HALF_DONE) await copyLocalStorage();
      deviceStorage.setItem(MARKER_KEY, HALF_DONE);
      if (!(await copyLibrary())) return;
    } catch (reason) {
      if (reason instanceof DOMException && reason.name === 'QuotaExceededError') return;
      logger.info('Nothing more to take over from an earlier version', reason);
    }
    deviceStorage.setItem(MARKER_KEY, DONE);
  }
}
