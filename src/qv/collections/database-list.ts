/*
 * Answers positions from the records already stored, and hands out promises for the others while a
 * worker runs the query. A miss registers a waiter and may post a request. Replies go into the
 * storage list, whose change event is passed on to listeners and settles the waiters it now
 * covers. The final reply, or the creator, marks the list resolved, which settles the promises for
 * the whole list and rejects the waiters that are left.
 */
import { onThisDevice } from 'platform/device-storage';
import { $ } from 'platform/page';
import { ArrayList } from 'qv/collections/array-list';
import { isPending, type List } from 'qv/collections/list';
import { SortOrder } from 'qv/data/sort-order';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { EventSource } from 'qv/events/event-source';
import { resolved } from 'qv/execution/settled';
import { ArrayUtil } from 'qv/utils/array-util';
import type { Query } from 'qv/utils/idb-query-util';
import { WebWorker } from 'qv/utils/web-worker';
import { WorkerUtil } from 'qv/utils/worker-util';
import type { QueryReply, QueryRequest } from 'qv/workers/indexed-db-query';

const QUERY_WORKER = 'qv/workers/indexed-db-query';
const ALL_REMAINING = 1e100;

export interface DatabaseListSettings<T> {
  storageList?: ArrayList<T>;
  batchSize?: number;
  batchInterval?: number;
  options?: { sort?: { field: string; type?: string; isIndex?: boolean } };
  dbName?: string;
  objectStoreName?: string;
  query?: Query;
  resolved?: boolean;
}

/**
 * The records that answer a database query. Either its creator fills it and marks it resolved, or a worker reads
 * the database in the background, as far as the positions asked for.
 */
export class DatabaseList<T extends object = object> extends EventSource implements List<T | JQuery.Promise<T>> {
  readonly storageList: ArrayList<T>;
  /** The smallest number of records asked of the worker at a time. */
  batchSize = 10;
  /** A pacing hint for the worker, in milliseconds. */
  batchInterval = 30;
  options: NonNullable<DatabaseListSettings<T>['options']> = {};
  dbName?: string;
  objectStoreName?: string;
  query?: Query;

  /**
   * Settled once, by the `resolved` setter. A worker failure leaves it pending, unlike the promise
   * of `getAllItems`, so a later successful request can still fulfil it.
   */
  private readonly completion = $.Deferred<T[]>();
  /** Resolves with all the records once they have arrived. */
  readonly $promise = this.completion.promise();

  private complete = false;
  /**
   * The furthest position requested since the last failure. A miss before it only waits, because
   * the earlier request reaches past it.
   */
  private highestRequested = -1;
  private readonly waiters = new Map<number, JQuery.Deferred<T>>();
  private allItemsWaiter?: JQuery.Deferred<T[]>;
  private worker?: WebWorker<QueryReply<T>>;

  constructor({ storageList = new ArrayList<T>(), ...settings }: DatabaseListSettings<T> = {}) {
    super();
    this.storageList = storageList;
    storageList.on(CollectionEvent.COLLECTION_CHANGE, this.onStorageChange, this);
    // Comes last because a `resolved` among the settings runs the setter, which needs the storage
    // list and the deferreds in place.
    Object.assign(this, settings);
  }

  /** Never 0, so that a view asks for the first record and thereby starts the query. */
  get length(): number {
    return this.storageList.length || 1;
  }

  /** Whether every record has arrived. */
  get resolved(): boolean {
    return this.complete;
  }

  set resolved(resolved: boolean) {
    // Anything but a boolean is ignored, such as an undefined that comes in with the settings.
    if (typeof resolved !== 'boolean' || resolved === this.complete) return;
    this.complete = resolved;
    if (!resolved) return;
    this.completion.resolve(this.storageList.source);
    // Has to precede the rejection below, which covers this waiter too: a jQuery deferred that is
    // already resolved ignores a later reject.
    this.allItemsWaiter?.resolve(this.storageList.source);
    // Positions still waited for got no record, so their promises fail, with the length as the
    // reason.
    this.rejectWaiters(this.length);
  }

  getItemAt(index: number): T | JQuery.Promise<T> | undefined {
    const record = this.storageList.getItemAt(index);
    // Once the list is resolved, a position past the end gives undefined and not a promise that
    // nothing would settle.
    if (record || this.resolved) return record;

    // Callers that ask for the same position share one deferred.
    const waiter = this.waiters.get(index) ?? $.Deferred<T>();
    this.waiters.set(index, waiter);
    if (index >= this.highestRequested) {
      this.highestRequested = index;
      // With 25 records stored and a batch size of 10, position 27 needs 3 more and asks for 10,
      // while position 60 asks for the 36 it needs.
      this.request(Math.max(index - this.storageList.length + 1, this.batchSize));
    }
    return waiter.promise();
  }

  getItemAtAsync(index: number): JQuery.Promise<T | undefined> {
    const answer = this.getItemAt(index);
    if (isPending(answer)) return answer as JQuery.Promise<T>;
    return resolved(answer);
  }

  getAllItems(): JQuery.Promise<T[]> {
    if (this.resolved) return resolved(this.storageList.source);
    this.allItemsWaiter ??= $.Deferred<T[]>();
    this.request(ALL_REMAINING);
    return this.allItemsWaiter.promise();
  }

  toJSON(): T[] {
    return this.storageList.source;
  }

  override destroy(): this {
    this.worker?.terminate();
    this.worker = undefined;
    this.storageList.off(CollectionEvent.COLLECTION_CHANGE, this.onStorageChange, this);
    return super.destroy();
  }

  private get descending(): boolean {
    return this.options.sort?.type === SortOrder.DESCENDING;
  }

  private request(batchSize: number): void {
    const { dbName = '', objectStoreName = '', query, batchInterval } = this;
    const request: QueryRequest = { dbName: onThisDevice(dbName), objectStoreName, query, batchInterval, batchSize };
    if (this.options.sort) {
      request.direction = this.descending ? 'prev' : 'next';
      request.sortIndex = this.options.sort.field;
    }
    // The first request starts the worker and later ones reuse it, so a list that is resolved
    // before anything is missed runs without one.
    if (!this.worker) {
      this.worker = new WebWorker(WorkerUtil.addressOf(QUERY_WORKER), (reply: QueryReply<T>) => this.onReply(reply));
      this.worker.onerror = (error) => this.fail(error);
    }
    this.worker.postMessage(request);
  }

  private onReply({ status, values, message }: QueryReply<T>): void {
    if (status === 'ERROR') this.fail(new Error(message));
    else if (values) {
      // Inserting comes first, since the storage change resolves the waiters whose records have
      // just arrived; marking the list resolved rejects the remaining ones.
      this.insert(values);
      if (status === 'SUCCESS') this.resolved = true;
    }
  }

  private insert(records: T[]): void {
    const { sort } = this.options;
    // Without a sort, or with one by an index, records are appended as they come. Otherwise each
    // is placed by binary search, which relies on the storage already being in that order.
    if (!sort || sort.isIndex) {
      this.storageList.addItems(records);
      return;
    }
    const ascending = ArrayUtil.compareFunctionBy<T>(sort.field);
    // Swapping the arguments reverses the order, so the search works on a descending list as well.
    const comparison = this.descending ? (first: T, second: T) => ascending(second, first) : ascending;
    for (const record of records) {
      this.storageList.addItemAt(ArrayUtil.binarySearch(this.storageList.source, record, false, comparison), record);
    }
  }

  private onStorageChange(_event: Event, change: CollectionEvent): void {
    this.trigger(CollectionEvent.COLLECTION_CHANGE, change);
    if (change.kind !== CollectionEvent.KIND_INSERT) return;
    // An insertion in the middle also fills the position at the end, so every waiter is looked at.
    for (const [index, waiter] of [...this.waiters]) {
      const record = this.storageList.getItemAt(index);
      if (!record) continue;
      // Taken out before it is resolved, because jQuery runs the callbacks at once and they may
      // ask this list for items again.
      this.waiters.delete(index);
      waiter.resolve(record);
    }
  }

  /** The list stays unresolved, so the next request tries again. */
  private fail(reason: unknown): void {
    // Lets a repeated miss at any position pass the check in `getItemAt` and post a new request.
    this.highestRequested = -1;
    this.rejectWaiters(reason);
  }

  private rejectWaiters(reason: unknown): void {
    // The waiters are copied and cleared before the first rejection, so a callback that asks again
    // registers a fresh waiter which this loop doesn't reject.
    const waiters = [...this.waiters.values(), this.allItemsWaiter];
    this.waiters.clear();
    this.allItemsWaiter = undefined;
    for (const waiter of waiters) waiter?.reject(reason);
  }
}
