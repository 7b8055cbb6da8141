import { omit } from 'es-toolkit';
import { chain, rejected } from 'qv/execution/settled';
import type { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { applyPatch, type LibraryRecord, type RecordPatch } from 'qv/library/library-record';
import type { LibrarySort } from 'qv/library/library-sort';
import { IndexedDb } from 'qv/storage/indexed-db';
import { QVObjectStore } from 'qv/storage/object-store';
import type { Query } from 'qv/utils/idb-query-util';

/**
 * One test of a record. A list of them finds the records that pass all.
 *
 *     { userID: 'a' }, { userID: ['b', 'c'] }    equal to any value that the list gives for the field
 *     { 'viewType!': 'KIRVO' }                   not equal
 *     { 'title%': 'sales' }                      contains the text, in any case, with or without accents
 *     { accountID: 'a', userID: 'b' }            either
 */
export type Condition = Record<string, unknown>;

type StoredRecord = LibraryRecord & { dbID?: number };

const KEY_PATH = 'dbID';

const oneOf = (values: unknown[]) => (values.length === 1 ? values[0] : { $or: values });

/** The library's records, in the device's object-store database. */
export class LibraryDatabaseIndexedDB {
  static readonly OBJECT_STORE_NAME = 'reports';
  static readonly INDICIES = [
    'id',
    'serverURL',
    'portalID',
    'userID',
    'accountID',
    'title',
    'viewType',
    'openedAt',
    'downloadedAt',
  ] as const;

  private readonly library?: Library;
  private readonly store: IndexedDb<StoredRecord>;
  private opening?: JQuery.Promise<unknown>;

  constructor({ objStoreName, library }: { objStoreName?: string; library?: Library } = {}) {
    this.library = library;
    this.store = new IndexedDb(
      new QVObjectStore({
        name: objStoreName ?? LibraryDatabaseIndexedDB.OBJECT_STORE_NAME,
        version: 1,
        keyPath: KEY_PATH,
        autoIncrement: true,
        indices: LibraryDatabaseIndexedDB.INDICIES,
      }),
    );
  }

  /** The object store's query for a list of conditions. */
  static getConditions(conditions?: readonly Condition[] | null): Query | null {
    if (!conditions) return null;
    const allowed = new Map<string, unknown[]>();
    const others: Query[] = [];
    for (const condition of conditions) {
      const entries = Object.entries(condition);
      if (entries.length === 0) continue;
      const [[name, value]] = entries;
      if (entries.length > 1) others.push({ $or: entries.map(([field, any]) => ({ [field]: oneOf([any].flat()) })) });
      else if (name.endsWith('%')) others.push({ $contains: { [name.slice(0, -1)]: value } });
      else if (name.endsWith('!')) others.push({ [name.slice(0, -1)]: { $nin: [value].flat() } });
      else allowed.set(name, [allowed.get(name) ?? [], value].flat());
    }
    const query = Object.fromEntries([...allowed].map(([field, values]) => [field, oneOf(values)]));
    return others.length > 0 ? { ...query, $and: others } : query;
  }

  /** Opens the database, once. Calls made before that wait for it. */
  initialize(): JQuery.Promise<unknown> {
    this.opening ??= this.store.open();
    return this.opening;
  }

  /** New items, bound to the library. An `id` alone is looked up directly, and finds the oldest such record only. */
  findItems(conditions?: readonly Condition[] | null, sort?: LibrarySort | null): JQuery.Promise<LibraryItem[]> {
    const query = LibraryDatabaseIndexedDB.getConditions(conditions) ?? {};
    const found = this.store.find(query, { multiple: typeof query.id !== 'string', sort });
    return chain(found, (list) => list.toJSON().map((record) => new LibraryItem({ ...record, library: this.library })));
  }

  /** Resolves with the new record's key. */
  insertItem(item: LibraryItem): JQuery.Promise<number> {
    return this.store.add(item.toJSON());
  }

  /** Writes the item's whole record. Rejected when it has none. */
  updateItem(item: LibraryItem): JQuery.Promise<number> {
    return withKey(item, (key) => this.store.update(key, item.toJSON()));
  }

  /** Changes a part of the item's record, and resolves with the whole of it. */
  patchItem(item: LibraryItem, patch: RecordPatch): JQuery.Promise<LibraryRecord> {
    let patched: LibraryRecord;
    const change = (stored: StoredRecord) => {
      patched = applyPatch(omit(stored, [KEY_PATH]), patch);
      return patched;
    };
    return withKey(item, (key) => chain(this.store.update(key, change), () => patched));
  }

  removeItem(item: LibraryItem): JQuery.Promise<undefined> {
    return withKey(item, (key) => this.store.delete(key));
  }
}

function withKey<T>({ _dbID }: LibraryItem, action: (key: number) => JQuery.Promise<T>): JQuery.Promise<T> {
  return _dbID === undefined ? rejected('The item has never been stored') : action(_dbID);
}
