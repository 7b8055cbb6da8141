import { nameOf, parentOf, ROOT, toFullPath } from 'host/files/paths';
import { openDatabase } from 'platform/device-storage';
import { completionOf, resultOf } from 'platform/idb-request';
import { FileError, type LookupOptions } from 'platform/native/file-system';

const DATABASE = 'orlani-files';
const STORE = 'entries';
const BY_PARENT = 'parent';
/** How versions of Safari say that a private window stores no blobs. */
const BLOB_REFUSALS = ['UnknownError', 'DataCloneError'];

export type EntryKind = 'file' | 'directory';

export interface StoredEntry {
  path: string;
  parent: string;
  kind: EntryKind;
  content?: Content;
  modified: number;
}

/** A blob, whose bytes are read only when they are needed, or the bytes themselves where the browser stores no blobs. */
type Content = Blob | ArrayBuffer;

const ROOT_ENTRY: StoredEntry = { path: ROOT, parent: '', kind: 'directory', modified: 0 };

let lastModified = 0;

/** No two entries get the same time, so that whoever caches a file can tell that it was replaced. */
function newEntry(path: string, kind: EntryKind, content?: Content): StoredEntry {
  lastModified = Math.max(Date.now(), lastModified + 1);
  return { path, parent: parentOf(path), kind, content, modified: lastModified };
}

async function find(store: IDBObjectStore, path: string): Promise<StoredEntry | undefined> {
  return path === ROOT ? ROOT_ENTRY : resultOf(store.get(path));
}

/** The entry at a path, if any. One of the other kind is an error. */
async function findOfKind(store: IDBObjectStore, path: string, kind: EntryKind): Promise<StoredEntry | undefined> {
  const entry = await find(store, path);
  if (entry && entry.kind !== kind) throw new FileError('TYPE_MISMATCH', path);
  return entry;
}

async function existing(store: IDBObjectStore, path: string, kind: EntryKind): Promise<StoredEntry> {
  const entry = await findOfKind(store, path, kind);
  if (!entry) throw new FileError('NOT_FOUND', path);
  return entry;
}

async function makeFolders(store: IDBObjectStore, path: string): Promise<void> {
  if (await findOfKind(store, path, 'directory')) return;
  await makeFolders(store, parentOf(path));
  store.put(newEntry(path, 'directory'));
}

/** Everything below a folder: "0" is the character after "/". */
function descendantsOf(path: string): IDBKeyRange {
  return IDBKeyRange.bound(`${path}/`, `${path}0`, false, true);
}

/**
 * The device's files, kept in IndexedDB under their paths. Each operation is one transaction, so it happens whole or
 * not at all. Paths may be relative, absolute or a file's address.
 */
class FileStore {
  private database?: Promise<IDBDatabase>;
  private readonly fillings = new Map<string, Promise<void>>();

  async stat(path: string): Promise<StoredEntry | undefined> {
    return this.transact('readonly', (store) => find(store, toFullPath(path)));
  }

  /** Finds or creates an entry in a folder that exists. */
  async lookUp(path: string, kind: EntryKind, { create, exclusive }: LookupOptions = {}): Promise<StoredEntry> {
    const fullPath = toFullPath(path);
    if (!create) return this.transact('readonly', (store) => existing(store, fullPath, kind));
    return this.transact('readwrite', async (store) => {
      if (exclusive && (await find(store, fullPath))) throw new FileError('PATH_EXISTS', fullPath);
      const found = await findOfKind(store, fullPath, kind);
      if (found) return found;
      await existing(store, parentOf(fullPath), 'directory');
      const entry = newEntry(fullPath, kind);
      store.put(entry);
      return entry;
    });
  }

  /** Reads no bytes yet, so it is cheap for a file of any size. */
  async read(path: string): Promise<File> {
    const { path: fullPath, content, modified } = await this.lookUp(path, 'file');
    const type = content instanceof Blob ? content.type : undefined;
    return new File(content ? [content] : [], nameOf(fullPath), { type, lastModified: modified });
  }

  /** Creates or replaces a file, and the folders on its way. */
  write(path: string, content: Blob, signal?: AbortSignal): Promise<void> {
    return this.writeAll(new Map([[path, content]]), signal);
  }

  /** Writes files by path, all or none. A path without content makes a folder. */
  async writeAll(files: ReadonlyMap<string, Blob | undefined>, signal?: AbortSignal): Promise<void> {
    try {
      await this.putAll(files, signal);
    } catch (error) {
      if (!(error instanceof DOMException && BLOB_REFUSALS.includes(error.name))) throw error;
      const readAll = [...files].map(async ([path, blob]) => [path, await blob?.arrayBuffer()] as const);
      await this.putAll(new Map(await Promise.all(readAll)), signal);
    }
  }

  private putAll(files: ReadonlyMap<string, Content | undefined>, signal?: AbortSignal): Promise<void> {
    return this.transact('readwrite', async (store) => {
      for (const [path, content] of files) {
        const fullPath = toFullPath(path);
        await makeFolders(store, content ? parentOf(fullPath) : fullPath);
        if (!content) continue;
        await findOfKind(store, fullPath, 'file');
        await resultOf(store.put(newEntry(fullPath, 'file', content)));
      }
      signal?.throwIfAborted();
    });
  }

  /** A folder's entries, ordered by name. */
  async list(path: string): Promise<StoredEntry[]> {
    const fullPath = toFullPath(path);
    await this.fillings.get(fullPath);
    return this.transact('readonly', async (store) => {
      await existing(store, fullPath, 'directory');
      return resultOf(store.index(BY_PARENT).getAll(fullPath));
    });
  }

  /** Makes listings of a folder wait until it has been filled. */
  awaitFilling(path: string, filling: Promise<void>): void {
    this.fillings.set(toFullPath(path), filling);
  }

  /** Moves a file, replacing one at the target. */
  async move(source: string, target: string): Promise<void> {
    const [from, to] = [toFullPath(source), toFullPath(target)];
    return this.transact('readwrite', async (store) => {
      const { content } = await existing(store, from, 'file');
      await existing(store, parentOf(to), 'directory');
      await findOfKind(store, to, 'file');
      store.delete(from);
      store.put(newEntry(to, 'file', content));
    });
  }

  async remove(path: string, { recursive = false } = {}): Promise<void> {
    const fullPath = toFullPath(path);
    if (fullPath === ROOT) throw new FileError('INVALID_PATH', fullPath);
    return this.transact('readwrite', async (store) => {
      if (!(await find(store, fullPath))) throw new FileError('NOT_FOUND', fullPath);
      const descendants = descendantsOf(fullPath);
      if (!recursive && (await resultOf(store.count(descendants))) > 0) throw new FileError('NOT_EMPTY', fullPath);
      store.delete(descendants);
      store.delete(fullPath);
    });
  }

  /** Settles only when the transaction has. Work that fails undoes all its writes. */
  private async transact<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => Promise<T>): Promise<T> {
    const transaction = (await this.open()).transaction(STORE, mode);
    const working = work(transaction.objectStore(STORE));
    // A failed request aborts the transaction by itself.
    working.catch(() => transaction.error ?? transaction.abort());
    const [result] = await Promise.all([working, completionOf(transaction)]);
    return result;
  }

  private open(): Promise<IDBDatabase> {
    this.database ??= this.connect().catch((error) => {
      this.database = undefined;
      throw error;
    });
    return this.database;
  }

  private async connect(): Promise<IDBDatabase> {
    const request = openDatabase(DATABASE);
    request.onupgradeneeded = () => {
      request.result.createObjectStore(STORE, { keyPath: 'path' }).createIndex(BY_PARENT, 'parent');
    };
    const database = await resultOf(request);
    database.onversionchange = database.onclose = () => {
      database.close();
      this.database = undefined;
    };
    return database;
  }
}

export const fileStore = new FileStore();
