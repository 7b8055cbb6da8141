// What the app has stored in the browser, as journeys read it.
import type { Page } from '@playwright/test';

export type StoredRecord = Record<string, unknown>;

/** The records of one of the page's databases, a file's content as text. Writes follow their cause, so poll it. */
export function storedIn(page: Page, name: string): Promise<StoredRecord[]> {
  return page.evaluate(async (databaseName) => {
    const resultOf = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)));
    // The hosted client is a device of its own.
    const { device } = document.documentElement.dataset;
    const database = await resultOf(indexedDB.open(device ? `${device}:${databaseName}` : databaseName));
    const [store] = database.objectStoreNames;
    const records = await resultOf(database.transaction(store).objectStore(store).getAll());
    database.close();
    const readable = async ({ content, ...record }: { content?: Blob; path?: string }) =>
      content && !/\.(zpx|png)$/.test(record.path ?? '') ? { ...record, content: await content.text() } : record;
    return Promise.all(records.map(readable));
  }, name);
}

/** The signed-in accounts, as stored text. */
export async function storedAccounts(page: Page): Promise<string> {
  const files = await storedIn(page, 'orlani-files');
  return String(files.find(({ path }) => path === '/accounts.json')?.content);
}

/** The paths of the device's files, but for settings, accounts, samples and unpacked themes. */
export async function deviceFiles(page: Page): Promise<string[]> {
  const files = (await storedIn(page, 'orlani-files')).filter(({ kind }) => kind === 'file');
  return files
    .map(({ path }) => String(path))
    .filter((path) => !/^\/([\w-]+\.json$|(app_samples|__ORLANI_THEMES__\/\d+\/\d+)\/)/.test(path));
}

/** A bookmark reaches the library's record half a second after it was made or deleted. */
export async function storedBookmarkCount(page: Page): Promise<number> {
  const items = await storedIn(page, 'reports');
  return items.flatMap((item) => JSON.parse(String(item.widgetPreferences || '{}')).bookmarks ?? []).length;
}
