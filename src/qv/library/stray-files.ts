import { onThisDevice } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import type { Entry, FileEntry } from 'platform/native/file-system';
import { isUserListKnown } from 'qv/accounts/stored-users';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { findOwner } from 'qv/storage/document-owner';
import { FilePaths } from 'qv/storage/file-paths';
import { FileUtil } from 'qv/utils/file-util';

/** Every page of the app holds this lock, shared, for as long as it lives. */
const RUNNING = onThisDevice('orlani-running');
/** Not the page's time origin: until a reloaded page arrives, the one before it goes on writing. */
const STARTED_AT = Date.now();
/** A theme's archive, which lies beside the theme's folder while it is being unpacked. */
const THEME_ARCHIVE = new RegExp(`^/${FilePaths.THEMES_PATH}/[^/]+/[^/]+\\.zip$`);

const logger = getLogger('qv.library.StrayFiles');

const rooted = (path: string) => path.replace(/^\/*/, '/');

/** Deletes the files that `isStray` picks, and the folders that held nothing else. Answers whether the entry went. */
async function sweep(entry: Entry, isStray: (file: FileEntry) => Promise<boolean>): Promise<boolean> {
  try {
    if (entry.isDirectory) {
      const gone = await Promise.all((await entry.readEntries()).map((child) => sweep(child, isStray)));
      if (gone.length === 0 || gone.includes(false)) return false;
    } else if (!(await isStray(entry))) {
      return false;
    }
    await entry.remove();
    return true;
  } catch {
    // The app is at work meanwhile, and may have moved or filled the entry.
    return false;
  }
}

/**
 * Deletes what interrupted work has left on the device: downloads, theme archives, sign-in pages, and files in the
 * library folder that no record names. Files written since `before` may belong to work in progress, and stay.
 */
export async function removeStrayFiles(before: number): Promise<void> {
  const items = await Library.getInstance().findStoredItems();
  const named = new Set(items.flatMap((item) => (item.recalled ? [] : item.paths.map(rooted))));
  const isUnnamed = (path: string) => !named.has(path);
  const rules = {
    [FilePaths.DOWNLOADS_PATH]: isUnnamed,
    [FilePaths.LIBRARY_PATH]: isUnnamed,
    [FilePaths.TEMP_PATH]: isUnnamed,
    [FilePaths.THEMES_PATH]: (path: string) => THEME_ARCHIVE.test(path),
  };
  for (const [folder, isLeftOver] of Object.entries(rules)) {
    const isStray = async (file: FileEntry) => isLeftOver(file.fullPath) && (await file.file()).lastModified < before;
    await Promise.all((await FileUtil.readDirectory(folder)).map((entry) => sweep(entry, isStray)));
  }
}

/** Whether an item's user has left. Samples never had one. */
function isOwnerless(item: LibraryItem): boolean {
  return Boolean(item.userID) && item.userID !== Library.SAMPLES_ID && !findOwner(item);
}

/**
 * Deletes the documents of users who have left: the app may have been killed before all of them were gone, and no lock or
 * wipe would reach the rest. Never fails.
 */
export async function removeOwnerlessDocuments(): Promise<void> {
  // The hosted client stores no users, who come back with the site's session.
  if (!isUserListKnown()) return;
  const library = Library.getInstance();
  try {
    const items = await library.findStoredItems();
    await Promise.all(items.filter(isOwnerless).map((item) => library.removeItem(item)));
  } catch (reason) {
    logger.warn('Documents without an account could not be removed', reason);
  }
}

/** Clears up after earlier runs, unless the app is also running in another tab, whose work may be under way. */
export async function clearUpAfterEarlierRuns(): Promise<void> {
  // A page that is not served securely cannot tell whether it is alone.
  if (!navigator.locks) return;
  await navigator.locks
    .request(RUNNING, { ifAvailable: true }, (isAlone) => isAlone && removeStrayFiles(STARTED_AT))
    .catch((reason) => logger.warn('Stray files could not be removed', reason));
  navigator.locks.request(RUNNING, { mode: 'shared' }, () => new Promise(() => {}));
}
