/**
 * The page's own local storage and databases. Each start page plays a device, but a browser gives all pages of a site
 * one storage. So a page other than the first one says which device it is, in its `data-device`, and everything that it
 * stores is named after that. The launcher loads this module first, so it imports no library.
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
  getItem(key) {
    try {
      return refused.get(key) ?? localStorage.getItem(onThisDevice(key));
    } catch {
      return null;
    }
  },
  setItem(key, value) {
    try {
      localStorage.setItem(onThisDevice(key), value);
      refused.delete(key);
    } catch {
      refused.set(key, value);
    }
  },
  removeItem(key) {
    refused.delete(key);
    try {
      localStorage.removeItem(onThisDevice(key));
    } catch {
      // Nothing was stored.
    }
  },
};

let databases: IDBFactory | undefined;

/**
 * Safari keeps a page that was left, with its open transactions, and the next page would wait for them for good. There,
 * a frame has the databases instead: it goes as the page is kept, and the start pages reload when they come back.
 */
function databasesOfFrame(): IDBFactory {
  const frame = document.createElement('iframe');
  frame.hidden = true;
  document.documentElement.append(frame);
  const types = frame.contentWindow as Window & typeof globalThis;
  // What the databases answer is of the frame's types. This lets it pass for the page's own.
  for (const name of ['Blob', 'DOMException'] as const) {
    Object.setPrototypeOf(types[name].prototype, globalThis[name].prototype);
  }
  addEventListener('pagehide', ({ persisted }) => persisted && frame.remove());
  return types.indexedDB;
}

function theDatabases(): IDBFactory {
  databases ??= navigator.vendor.startsWith('Apple') ? databasesOfFrame() : indexedDB;
  return databases;
}

export function openDatabase(name: string, version?: number): IDBOpenDBRequest {
  return theDatabases().open(onThisDevice(name), version);
}

export function deleteDatabase(name: string): IDBOpenDBRequest {
  return theDatabases().deleteDatabase(onThisDevice(name));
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
