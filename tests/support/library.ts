// The real library, on the real database and files, for tests that run in the browser.
import { fileStore } from 'host/files/file-store';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { StorageAPI } from 'qv/api/storage-api';
import { OrlaniData } from 'qv/data/orlani-data';
import { Library } from 'qv/library/library';
import { type ItemFields, LibraryItem } from 'qv/library/library-item';
import type { Content } from 'qv/storage/content';
import { FilePaths } from 'qv/storage/file-paths';
import { ImportManager } from 'qv/storage/import-manager';
import { SyncManager } from 'qv/storage/sync-manager';
import { useAccounts } from 'support/accounts';
import { type Fixture, packFixture, shop } from 'support/document-fixtures';
import type { TestServer } from 'support/server';
import { afterEach, beforeEach, vi } from 'vitest';
import type { Publication } from '../../server/catalog';

/** A store of its own, since test files share their origin's databases. */
export const library = Library.getInstance({ objStoreName: `reports-${crypto.randomUUID()}`, dbName: 'test' });
export const importManager = ImportManager.getInstance();

/** Gives each test of the file an empty library, on a device on which nobody is signed in. */
export function useLibrary(): void {
  useAccounts();
  beforeEach(() => {
    Object.assign(AccountManager.getInstance(), { library, importManager });
    localStorage.removeItem(SyncManager.LOCAL_STORAGE_KEY);
  });
  afterEach(async () => {
    for (const job of importManager.imports.toArray()) job.cancel();
    library.openLibraryItem = null;
    await Promise.all((await library.findStoredItems()).map((item) => library.removeItem(item)));
  });
}

/** Stores a record, and a file at its path. Answers the item as a query finds it. */
export async function addItem(fields: ItemFields = {}): Promise<LibraryItem> {
  const item = new LibraryItem({ id: 'shop', serverURL: 'https://example.test', downloadedAt: Date.now(), ...fields });
  if (item.path) await fileStore.write(item.path, new Blob(['content']));
  await library.insertItem(item);
  return reload(item);
}

/** Another object for the item's record, as it is stored now. */
export async function reload({ _dbID }: LibraryItem): Promise<LibraryItem> {
  const [stored] = await library.findItems([{ dbID: _dbID }]);
  return stored;
}

/** The paths of all files in and below a folder of the device, but for settings, accounts and their themes. */
export async function deviceFiles(folder = '/'): Promise<string[]> {
  const isLeftOut = (path: string) => /^\/[^/]+\.json$/.test(path) || path === `/${FilePaths.THEMES_PATH}`;
  const entries = (await fileStore.list(folder)).filter(({ path }) => !isLeftOut(path));
  const below = entries.map(({ path, kind }) => (kind === 'file' ? [path] : deviceFiles(path)));
  return (await Promise.all(below)).flat().sort();
}

/** Publishes a small document in the portal "sales", dated a minute ago. */
export function publish(server: TestServer, uid: string, place: Partial<Publication> = {}, fixture: Fixture = shop()) {
  const document = { uid, title: uid, portal: 'sales', viewType: 'STRAVEL', modifiedAt: Date.now() - 60_000 };
  return server.publish({ ...document, bytes: packFixture(fixture), ...place });
}

/** The server's record of a document at the top of the portal "sales". */
export async function contentOf({ user, account }: { user: User; account: Account }, uid: string): Promise<Content> {
  const content = (await StorageAPI.getContents(user, account, 'sales')).find((entry) => entry.uid === uid);
  if (!content) throw new Error(`"${uid}" is not published`);
  return content;
}

/** Imports a document from the top of the portal "sales". */
export async function download(owner: { user: User; account: Account }, uid: string): Promise<LibraryItem> {
  return importManager.import(owner.user, owner.account, await contentOf(owner, uid)).promise;
}

/** Waits for the imports that have begun, however long the engine takes to load. */
export async function importsEnded(): Promise<void> {
  await Promise.allSettled(importManager.imports.toArray().map(({ promise }) => promise));
}

/** Syncs the followed folders, and waits for the imports that this starts. */
export async function sync(): Promise<void> {
  await SyncManager.getInstance().sync();
  await importsEnded();
}

/** The title that the engine reads from the item's stored file, which shows that it opens, and which version it is. */
export async function titleInFile(item: LibraryItem): Promise<string> {
  return (await OrlaniData.getDocumentByPath((await reload(item)).path)).title;
}

/** Waits for an alert with that button, and presses it. */
export async function answerAlert(label: string): Promise<void> {
  const buttons = () => [...document.querySelectorAll<HTMLElement>('.alert .part-button')];
  const find = () => buttons().findLast((button) => button.textContent?.trim() === label);
  $(await vi.waitUntil(find, { timeout: 10_000 })).trigger('tap');
}
