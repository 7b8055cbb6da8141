import { IndexedDbUtil } from 'qv/utils/indexed-db-util';

export interface ObjectStoreOptions {
  name?: string;
  version?: number;
  keyPath?: string;
  indices?: readonly string[];
  uniqueIndices?: readonly string[];
  autoIncrement?: boolean;
}

/** The description of one object store, and of the database of the same name that holds it. */
export class QVObjectStore {
  static readonly READ_ONLY = 'readonly';
  static readonly READ_WRITE = 'readwrite';
  static readonly VERSION_CHANGE = 'versionchange';

  name?: string;
  version?: number;
  /** The field that holds each record's key. */
  keyPath?: string;
  /** The fields that have an index, named after the field. */
  indices: readonly string[];
  uniqueIndices: readonly string[];
  /** Whether the store generates keys. */
  autoIncrement: boolean;

  constructor(options: ObjectStoreOptions = {}) {
    this.name = options.name || undefined;
    this.version = options.version || undefined;
    this.keyPath = options.keyPath || undefined;
    this.indices = options.indices ?? [];
    this.uniqueIndices = options.uniqueIndices ?? [];
    this.autoIncrement = options.autoIncrement ?? false;
    if (this.version && !Number.isInteger(this.version)) {
      console.warn(`Database version number will round down to ${Math.floor(this.version)}`);
    }
  }

  /** Adds the store and its indices, as far as they are missing, during a database upgrade. Removes nothing. */
  create(upgrade: IDBVersionChangeEvent): JQuery.Promise<globalThis.Event> {
    const { result: database, transaction } = upgrade.target as IDBOpenDBRequest;
    const { name, keyPath, autoIncrement } = this;
    if (!name || !transaction) throw new Error('A store needs a name and a running upgrade to be created');

    const store = database.objectStoreNames.contains(name)
      ? transaction.objectStore(name)
      : database.createObjectStore(name, { keyPath, autoIncrement });
    for (const field of this.indices) {
      if (store.indexNames.contains(field)) continue;
      store.createIndex(field, field, { unique: this.uniqueIndices.includes(field) });
    }
    return IndexedDbUtil.transactionToPromise(transaction);
  }
}
