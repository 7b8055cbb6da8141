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
    if (key !== 'ORLANI_VERSION') localStorage.setItem(key, value);
  }
}

function toLibraryItem({ id, serverURL, userID, accountID, portalID, title, viewType, downloadedAt, ...row }: OldItem) {
  const path = row.path.slice(Math.max(0, row.path.indexOf(`/${FilePaths.LIBRARY_PATH}`)));
  // A refresh and a removal find the item's files by these two.
  const [, directoryPath, fileName] = IN_OWN_FOLDER.exec(path) ?? [];
  const owner = { serverURL, userID, accountID, portalID };
  return new LibraryItem({ id, ...owner, path, directoryPath, fileName, title, viewType, downloadedAt });
}

async function copyLibrary(): Promise<void> {
  const folder = await requirePlugin('fileSystem').resolveLocalFileSystemURL(`file://${OLD_PROFILE}/databases/file__0`);
  const [database] = folder.isDirectory ? await folder.readEntries() : [];
  if (!database) return;

  const library = Library.getInstance();
  await library.initializeDatabase();
  const rows = await readTable<OldItem>(database.fullPath.replace(/^file:\/\//, ''), 'library_items');
  const copy = async (row: OldItem) => library.insertItem(toLibraryItem(row));
  // The start-up adds the samples again. One row that is damaged must not cost the others.
  await Promise.allSettled(rows.filter(({ serverURL }) => !serverURL?.includes(SAMPLE_OWNER.serverURL)).map(copy));
}

/** Copies the local storage and the library of the app's earlier web view. It tries once for a device, and never fails. */
export class ChromiumMigration {
  readonly name = 'ChromiumMigration';

  async migrate(): Promise<void> {
    const isAndroid =
      !Environment.isChrome() && !Environment.isWindows() && native.device?.platform === DevicePlatform.ANDROID;
    if (!isAndroid || !native.appinfo?.nativeWebView || localStorage.getItem(MARKER_KEY)) return;
    localStorage.setItem(MARKER_KEY, 'true');
    try {
      await copyLocalStorage();
      await copyLibrary();
    } catch (reason) {
      logger.info(`Nothing more to take over from an earlier version: ${reason}`);
    }
  }
}
