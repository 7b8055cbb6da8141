import { deleteDatabase, openDatabase } from 'platform/device-storage';
import { $ } from 'platform/page';
import { ArrayList } from 'qv/collections/array-list';
import { DatabaseList } from 'qv/collections/database-list';
import { SortOrder } from 'qv/data/sort-order';
import { chain, rejected } from 'qv/execution/settled';
import { QVObjectStore } from 'qv/storage/object-store';
import { ArrayUtil, type Comparison } from 'qv/utils/array-util';
import { compareNames } from 'qv/utils/compare-names';
import { IdbQueryUtil, type Query } from 'qv/utils/idb-query-util';
import { IndexedDbUtil } from 'qv/utils/indexed-db-util';

export interface FindSort {
  field?: string | null;
  type?: string;
  /** The direction in which to walk the field's index. */
  direction?: IDBCursorDirection;
}

export interface FindOptions {
  /** Answers every match, even for a query that could be looked up directly. */
  multiple?: boolean;
  /** A sort on an indexed field leaves out the records that lack the field. */
  sort?: FindSort | null;
}

function listOf<T extends object>(records: T[]): DatabaseList<T> {
  return new DatabaseList({ storageList: new ArrayList(records), resolved: true });
}

function comparisonBy<T extends object>(field: string): Comparison<T> {
  const byValue = ArrayUtil.compareFunctionBy<T>(field);
  return (first, second) => {
    const [name, other]: unknown[] = [Reflect.get(first, field), Reflect.get(second, field)];
    const areNames = typeof name === 'string' && typeof other === 'string';
    return areNames ? Math.sign(compareNames(name, other)) : byValue(first, second);
  };
}

function sorted<T extends object>(records: T[], sort?: FindSort | null): T[] {
  if (!sort?.field) return records;
  const comparison = comparisonBy<T>(sort.field);
  const result: T[] = [];
  for (const record of records) result.splice(ArrayUtil.binarySearch(result, record, false, comparison), 0, record);
  return sort.type === SortOrder.DESCENDING ? result.reverse() : result;
}

/**
 * A database that holds one object store of records `T`, with keys `K`.
 *
 * Calls made before `open` has finished wait for it, in order, and are rejected if it fails. Each call runs in a
 * transaction of its own and settles with that transaction, so a resolved write has really been stored. Operations on
 * several records resolve with one value per record.
 */
export class IndexedDb<T extends object = Record<string, unknown>, K extends IDBValidKey = number> {
  private readonly name: string;
  private connection = $.Deferred<IDBDatabase>();
  /** Set when the browser has closed the database by itself, or would not open it. The next call connects anew. */
  private isLost = false;

  constructor(private readonly store: QVObjectStore) {
    if (!store?.name) throw new Error('Must pass QVObjectStore during construction');
    this.name = store.name;
  }

  /** Opens the database, creating or upgrading it as needed. It may be called again after a failure or `close`. */
  open(): JQuery.Promise<IDBDatabase> {
    if (this.connection.state() !== 'pending') {
      this.close();
      this.connection = $.Deferred<IDBDatabase>();
    }
    this.isLost = false;
    const { connection, store } = this;
    const lose = () => {
      this.isLost = true;
    };
    connection.fail(lose);
    try {
      const request = openDatabase(this.name, store.version && Math.floor(store.version));
      request.onupgradeneeded = (event) => store.create(event);
      request.onerror = (event) => connection.reject(event);
      request.onsuccess = () => {
        request.result.onclose = lose;
        connection.resolve(request.result);
      };
    } catch (error) {
      connection.reject(error);
    }
    return connection.promise();
  }

  /** Later calls are rejected until the next `open`. */
  close(): void {
    this.connection.done((database) => database.close());
  }

  /** Resolves with the new record's key. */
  add(record: T): JQuery.Promise<K> {
    if (record == null) return rejected('item is undefined');
    return this.transact(QVObjectStore.READ_WRITE, (store) => {
      const request = store.add(record);
      return () => request.result as K;
    });
  }

  import(records: readonly T[]): JQuery.Promise<K> {
    return $.when(...records.map((record) => this.add(record)));
  }

  /**
   * Scans the store for the records that match. Unless `multiple` is set, a query of one term, on the key or with a
   * text on an indexed field, is looked up directly and answers at most one record.
   */
  find(query: Query = {}, options?: FindOptions | null): JQuery.Promise<DatabaseList<T>> {
    const terms = Object.entries(query ?? {});
    if (terms.length === 1 && !options?.multiple) {
      const [field, value] = terms[0];
      const isIndexedText = this.store.indices.includes(field) && typeof value === 'string';
      if (field === this.store.keyPath || isIndexedText) return this.findOne(field, value as IDBValidKey);
    }
    return chain(this.scan(query, options?.sort), listOf);
  }

  /** The first record with that value in the key or in an indexed field. */
  findOne(field: string, value: IDBValidKey): JQuery.Promise<DatabaseList<T>> {
    const isKey = field === this.store.keyPath;
    if (!isKey && !this.store.indices.includes(field)) {
      console.warn(`${field} is not an index on ${this.name}`);
      return rejected();
    }
    return this.transact(QVObjectStore.READ_ONLY, (store) => {
      const request = (isKey ? store : store.index(field)).get(value);
      return () => listOf<T>(request.result === undefined ? [] : [request.result]);
    });
  }

  /**
   * Merges the changes into the stored record and resolves with its key. Rejected when there is no such record.
   * A function works the changes out from the stored record, with no other write in between.
   */
  update(key: K, changes: Partial<T> | ((stored: T) => Partial<T>)): JQuery.Promise<K> {
    return this.transact(QVObjectStore.READ_WRITE, (store) => {
      let written: IDBRequest | undefined;
      const read = store.get(key);
      read.onsuccess = () => {
        if (read.result === undefined) return store.transaction.abort();
        const record = { ...read.result, ...(typeof changes === 'function' ? changes(read.result) : changes) };
        written = store.put(record, store.keyPath === null ? key : undefined);
      };
      return () => written?.result as K;
    });
  }

  findAndUpdate(query: Query, changes: Partial<T>): JQuery.Promise<K> {
    return this.forEachMatch(query, (key) => this.update(key, changes));
  }

  delete(key: K): JQuery.Promise<undefined> {
    return this.transact(QVObjectStore.READ_WRITE, (store) => {
      const request = store.delete(key);
      return () => request.result;
    });
  }

  deleteAll(query: Query = {}): JQuery.Promise<undefined> {
    return this.forEachMatch(query, (key) => this.delete(key));
  }

  count(query?: Query): JQuery.Promise<number> {
    if (query) return chain(this.scan(query), (records) => records.length);
    return this.transact(QVObjectStore.READ_ONLY, (store) => {
      const request = store.count();
      return () => request.result;
    });
  }

  /** Closes the connection and deletes the whole database. */
  removeDatabase(): JQuery.Promise<unknown> {
    this.close();
    return IndexedDbUtil.requestToPromise(deleteDatabase(this.name));
  }

  private forEachMatch<R>(query: Query, action: (key: K) => JQuery.Promise<R>): JQuery.Promise<R> {
    const keyOf = (record: T) => Reflect.get(record, this.store.keyPath ?? '') as K;
    return chain(this.scan(query), (records) => $.when(...records.map((record) => action(keyOf(record)))));
  }

  private scan(query: Query, sort?: FindSort | null): JQuery.Promise<T[]> {
    return this.transact(QVObjectStore.READ_ONLY, (store) => {
      const index = sort?.field && this.store.indices.includes(sort.field) ? store.index(sort.field) : undefined;
      const request: IDBRequest<T[]> = index ? index.getAll() : this.readCandidates(store, query);
      return () => {
        const visited = index && sort?.direction === 'prev' ? request.result.reverse() : request.result;
        const matches = visited.filter((record) => IdbQueryUtil.match(record, query));
        return sorted(matches, sort);
      };
    });
  }

  /** All records in the order of their keys; or, when the query names a text in an indexed field, those that have it. */
  private readCandidates(store: IDBObjectStore, query: Query): IDBRequest<T[]> {
    const field = this.store.indices.find((name) => typeof query?.[name] === 'string');
    return field ? store.index(field).getAll(String(query[field])) : store.getAll();
  }

  /** Runs `start` in a new transaction, and the function that it answers, for the result, once that has completed. */
  private transact<R>(mode: IDBTransactionMode, start: (store: IDBObjectStore) => () => R): JQuery.Promise<R> {
    return chain(this.isLost ? this.open() : this.connection.promise(), (database) => {
      try {
        const transaction = database.transaction(this.name, mode);
        const readResult = start(transaction.objectStore(this.name));
        return chain(IndexedDbUtil.transactionToPromise(transaction), readResult);
      } catch (error) {
        return rejected<R>(error);
      }
    });
  }
}
