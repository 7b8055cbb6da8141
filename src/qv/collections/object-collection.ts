/*
 * Holds items in a map under their identifier, read from the field that `idField` names and turned
 * into a string. `add` and `remove` change the map item by item and raise an event after each
 * change, then one summarising change event, and run the inherited organizers last. Those
 * organizers may raise a reset event of their own, so listeners can hear it after the summary.
 */
import { ICollectionEvents } from 'qv/collections/i-collection-events';
import { findId, type ItemId, requireId } from 'qv/collections/item-id';
import { OrganizableCollection } from 'qv/collections/organizable-collection';
import type { Comparison } from 'qv/utils/array-util';

function checkList(items: unknown): void {
  if (!Array.isArray(items)) throw new Error('Items must be an array');
}

/** A keyed collection for the template-rendered views: it raises the `ICollectionEvents` as page events. */
export class ObjectCollection<T extends object = object> extends OrganizableCollection {
  idField: string;
  /** Kept for the owner's organizers. */
  sortComparator: Comparison<T> | null;

  /** In the order of addition. */
  private readonly items = new Map<string, T>();

  constructor(options: { idField?: string; sortComparator?: Comparison<T> } = {}) {
    super();
    this.idField = options.idField ?? 'uid';
    this.sortComparator = options.sortComparator ?? null;
  }

  get length(): number {
    return this.items.size;
  }

  setItemAt(_index: number, _item: T): never {
    throw new Error('Not implemented');
  }

  getItemAt(index: number): T | undefined {
    // Copies all the values to reach one position, so a loop over indexes costs quadratic time;
    // iterate over one `toJSON()` result instead.
    return this.toJSON()[index];
  }

  add(items: readonly T[]): void {
    checkList(items);
    const added: T[] = [];
    const updated: T[] = [];
    for (const item of items) {
      // Must be asked before the `set` below. With ids 1, 1 in one call, the first item lands in
      // `added` and the second in `updated`.
      const isNew = !this.items.has(this.keyOf(item));
      // Replacing under a present key keeps its original position in the map.
      this.items.set(this.keyOf(item), item);
      (isNew ? added : updated).push(item);
      this.trigger(isNew ? ICollectionEvents.EVENT_ITEM_ADD : ICollectionEvents.EVENT_ITEM_UPDATE, item);
    }
    this.trigger(ICollectionEvents.EVENT_ITEM_CHANGE, { added, updated, removed: [] });
    this.organize();
  }

  remove(items: readonly T[]): void {
    checkList(items);
    const removed: T[] = [];
    for (const item of items) {
      // Matching is by identifier, so `removed` holds the caller's objects, which need not be the
      // stored instances.
      if (!this.items.delete(this.keyOf(item))) continue;
      removed.push(item);
      this.trigger(ICollectionEvents.EVENT_ITEM_REMOVE, item);
    }
    this.trigger(ICollectionEvents.EVENT_ITEM_CHANGE, { added: [], updated: [], removed });
    this.organize();
  }

  reset(items?: readonly T[]): void {
    this.items.clear();
    if (items) this.add(items);
    else this.organize();
  }

  /** Replaces a held item. `id` serves for an item that has none. */
  setById(item: T, id?: ItemId): void {
    const key = String(findId(item, this.idField) ?? id ?? this.keyOf(item));
    if (!this.items.has(key)) throw new Error('Item does not exist in the collection');
    this.items.set(String(id ?? key), item);
    this.trigger(ICollectionEvents.EVENT_ITEM_UPDATE, item);
  }

  getById(id: ItemId): T | undefined {
    return this.items.get(String(id));
  }

  toJSON(): T[] {
    return [...this.items.values()];
  }

  private keyOf(item: T): string {
    return String(requireId(item, this.idField));
  }
}
