import { BubblingCollection } from 'qv/collections/bubbling-collection';
import type { MutableList } from 'qv/collections/list';
import { CollectionEvent } from 'qv/events/collection-event';
import { ObjectUtil } from 'qv/utils/object-util';

/**
 * The observable list: every change is followed, synchronously, by a "collectionChange" record.
 * The list may be sparse, and positions are not checked.
 */
export class ArrayList<T = unknown> extends BubblingCollection<T> implements MutableList<T> {
  /** Rebuilds a list of class instances from their stored records. */
  static fromObject<T extends object>(stored: { itemClass: new () => T; source: readonly object[] }): ArrayList<T> {
    return new ArrayList(stored.source.map((record) => ObjectUtil.deserialize(record, stored.itemClass)));
  }

  get length(): number {
    return this.entries.length;
  }

  addItem(item: T): void {
    this.addItemAt(this.length, item);
  }

  addItemAt(index: number, item: T): void {
    this.entries.splice(index, 0, item);
    this.watch(item);
    this.raiseChange(CollectionEvent.KIND_INSERT, { location: index, items: [item] });
  }

  /** Appends in bulk under one record. These items are not watched for property changes. */
  addItems(items: T[]): void {
    if (items.length === 0) return;
    const locations = items.map((item) => this.entries.push(item) - 1);
    this.raiseChange(CollectionEvent.KIND_INSERT, { locations, items });
  }

  /** Answers the replaced item. A position past the end extends the list. */
  setItemAt(index: number, item: T): T | undefined {
    const oldItem = this.entries[index];
    this.unwatch(oldItem);
    this.entries[index] = item;
    this.watch(item);
    this.raiseChange(CollectionEvent.KIND_UPDATE, { location: index, items: [item], oldItems: [oldItem] });
    return oldItem;
  }

  getItemAt(index: number): T | undefined {
    return this.entries[index];
  }

  removeItemAt(index: number): void {
    const items = index < 0 ? [] : this.entries.splice(index, 1);
    this.unwatch(items[0]);
    this.raiseChange(CollectionEvent.KIND_REMOVE, { location: index, items });
  }

  [Symbol.iterator](): Iterator<T> {
    return this.entries.values();
  }
}
