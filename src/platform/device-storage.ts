import { attempt } from 'es-toolkit';

/**
 * The page's own local storage and databases. Each start page plays a device, but a browser gives all pages of a site
 * one storage. So a page other than the first one says which device it is, in its `data-device`, and everything that it
 * stores is named after that.
 */
const { device } = document.documentElement.dataset;

/** The name under which this device stores something, or locks it, in a browser that it shares with others. */
export function onThisDevice(name: string): string {
  return device ? `${device}:${name}` : name;
}

/** What local storage refuses, since it is full or switched off. It lasts as long as the page. */
const refused = new Map<string, string>();

/** The device's settings. Neither reading nor writing ever fails. */
export const deviceStorage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> = {
  getItem: (key) => refused.get(key) ?? attempt(() => localStorage.getItem(onThisDevice(key)))[1],
  setItem(key, value) {
    const [refusal] = attempt(() => localStorage.setItem(onThisDevice(key), value));
    if (refusal) refused.set(key, value);
    else refused.delete(key);
  },
  removeItem(key) {
    refused.delete(key);
    attempt(() => localStorage.removeItem(onThisDevice(key)));
  },
};

export function openDatabase(name: string, version?: number): IDBOpenDBRequest {
  return indexedDB.open(onThisDevice(name), version);
}

export function deleteDatabase(name: string): IDBOpenDBRequest {
  return indexedDB.deleteDatabase(onThisDevice(name));
}

let isKept = false;

/**
 * Asks the browser not to delete the site's data when it runs short of room. Some ask their user in turn, so call this
 * only when the user brings something that is worth keeping.
 */
export function keepStorage(): void {
  if (isKept) return;
  isKept = true;
  navigator.storage?.persist();
}
