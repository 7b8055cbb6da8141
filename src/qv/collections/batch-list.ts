import { $ } from 'platform/page';
import { ArrayList } from 'qv/collections/array-list';
import { CollectionSource } from 'qv/collections/collection-source';
import { ItemPendingError } from 'qv/collections/item-pending-error';
import { isPending, type List, type Pending } from 'qv/collections/list';
import { CollectionEvent } from 'qv/events/collection-event';
import 'qv/execution/promise-override';
import { chain, promiseOf } from 'qv/execution/settled';

const DEFAULT_BATCH_SIZE = 100;

/** Where a batch list keeps the items that have arrived. Without insertion and removal it is only ever filled. */
export interface BatchStorage<T> {
  readonly length: number;
  getItemAt(index: number): T | null | undefined;
  setItemAt(index: number, item: T): unknown;
  addItemAt?(index: number, item: T): void;
  removeItemAt?(index: number): void;
}

/** An item, or its promise while its batch loads. */
export type BatchAnswer<T> = T | undefined | JQuery.Promise<T | undefined>;

/**
 * A list that loads its items in batches, the first time that one of a batch is asked for. Requests for a batch
 * that is on its way share it; a batch that failed, or came back short, is asked for again by the next request.
 */
export class BatchList<T = unknown> extends CollectionSource implements List<BatchAnswer<T>> {
  batchSize = DEFAULT_BATCH_SIZE;
  /** When set, `getItemAt` answers a promise even for an item at hand. */
  standardize = false;

  private storage: BatchStorage<T> = new ArrayList<T>();
  private knownLength: number | undefined;
  /** The batches on their way. Each promise resolves after its items have been stored. */
  private batches = new Map<number, JQuery.Promise<void>>();
  private pendingItems = new Map<number, { error: ItemPendingError<T>; deferred: JQuery.Deferred<T> }>();

  /**
   * Supplied by the subclass or the owner. Answers a promise of the items from `offset` on, or anything else after
   * having filled the storage list itself.
   */
  batchFunction?(size: number, offset: number): unknown;

  /** The full number of items, once the owner or the subclass knows it. */
  get length(): number | undefined {
    return this.knownLength;
  }

  set length(length: number | undefined) {
    this.knownLength = length;
  }

  /** Writing, even of the same list, disowns the batches on their way. */
  get storageList(): BatchStorage<T> {
    return this.storage;
  }

  set storageList(list: BatchStorage<T>) {
    this.storage = list;
    this.batches = new Map();
    this.pendingItems = new Map();
  }

  addItem(item: T): void {
    this.addItemAt(this.storage.length, item);
  }

  addItemAt(index: number, item: T): void {
    this.storage.addItemAt?.(index, item);
    this.raiseChange(CollectionEvent.KIND_INSERT, { location: index, items: [item] });
  }

  setItemAt(index: number, item: T): T | undefined {
    const oldItem = this.storedAt(index);
    this.storage.setItemAt(index, item);
    this.raiseChange(CollectionEvent.KIND_UPDATE, { location: index, items: [item], oldItems: [oldItem] });
    return oldItem;
  }

  removeItemAt(index: number): void {
    const item = this.storedAt(index);
    if (this.knownLength !== undefined) this.knownLength--;
    this.storage.removeItemAt?.(index);
    this.raiseChange(CollectionEvent.KIND_REMOVE, { location: index, items: [item] });
  }

  /** The item, or a promise of it, which is rejected when its batch fails. */
  getItemAt(index: number): BatchAnswer<T> {
    const answer = this.load(index);
    return this.standardize ? promiseOf(answer) : answer;
  }

  toJSON(): unknown {
    return {};
  }

  hasAllItems(): boolean {
    return this.length === this.storage.length;
  }

  _indexToBatchIndex(index: number): number {
    return Math.floor(index / this.batchSize);
  }

  /** For subclasses that signal a pending item by throwing. Its promise settles with the item's batch. */
  _getItemPendingError(index: number): ItemPendingError<T> {
    let record = this.pendingItems.get(index);
    if (!record) {
      const deferred = $.Deferred<T>();
      record = { deferred, error: new ItemPendingError<T>('Query Pending', deferred.promise()) };
      this.pendingItems.set(index, record);
    }
    return record.error;
  }

  private storedAt(index: number): T | undefined {
    return this.storage.getItemAt(index) ?? undefined;
  }

  private load(index: number): BatchAnswer<T> {
    const stored = this.storedAt(index);
    if (stored !== undefined) return stored;
    const batch = this.requestBatch(this._indexToBatchIndex(index));
    if (!batch) return this.storedAt(index);
    const { batches } = this;
    // A disowned batch has stored nothing, so its waiters follow a fresh request.
    return chain(batch, () => (batches === this.batches ? this.storedAt(index) : this.load(index)));
  }

  private requestBatch(batchIndex: number): JQuery.Promise<void> | undefined {
    const onItsWay = this.batches.get(batchIndex);
    if (onItsWay) return onItsWay;

    const offset = batchIndex * this.batchSize;
    const answer = this.batchFunction?.(this.batchSize, offset);
    if (!isPending(answer)) return undefined;

    const { batches } = this;
    const batch = $.Deferred<void>();
    batches.set(batchIndex, batch.promise());
    (answer as Pending<T[] | undefined>).done((items) => {
      if (batches === this.batches) this.store(items ?? [], offset);
      batches.delete(batchIndex);
      batch.resolve();
    });
    answer.fail((reason) => {
      batches.delete(batchIndex);
      if (batches === this.batches) this.rejectPendingItems(batchIndex, reason);
      batch.reject(reason);
    });
    return batch.promise();
  }

  private store(items: readonly T[], offset: number): void {
    items.forEach((item, position) => {
      this.storage.setItemAt(offset + position, item);
      this.pendingItems.get(offset + position)?.deferred.resolve(item);
    });
  }

  private rejectPendingItems(batchIndex: number, reason: unknown): void {
    for (const [index, { deferred }] of [...this.pendingItems]) {
      if (this._indexToBatchIndex(index) !== batchIndex) continue;
      this.pendingItems.delete(index);
      deferred.reject(reason);
    }
  }
}
