import { CollectionSource } from 'qv/collections/collection-source';
import { findId, type ItemId, requireId } from 'qv/collections/item-id';
import type { List } from 'qv/collections/list';
import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import { ArrayUtil } from 'qv/utils/array-util';

export interface ChangeOptions {
  /** Suppresses the record that sums the change up. */
  silent?: boolean;
}

/**
 * Items that are unique by an identifier field, in the order in which they were first added. Adding an item whose
 * identifier is present replaces the stored one. Its records carry `items` and no positions.
 */
export class UniqueCollection<T extends object = object> extends CollectionSource implements List<T> {
  idField: string;

  private itemsById: Record<ItemId, T> = Object.create(null);
  private order: string[] = [];

  constructor({ idField = 'uid' }: { idField?: string } = {}) {
    super();
    this.idField = idField;
  }

  get length(): number {
    return this.order.length;
  }

  /** Raises "insert" or "update" for each item, whatever the options, and then one "update" for them all. */
  add(items: readonly T[], options?: ChangeOptions): void {
    const replaced: T[] = [];
    const added: T[] = [];
    for (const item of items) {
      const id = requireId(item, this.idField);
      const isNew = !(id in this.itemsById);
      this.itemsById[id] = item;
      if (isNew) this.order.push(String(id));
      (isNew ? added : replaced).push(item);
      this.announce(isNew ? CollectionEvent.KIND_INSERT : CollectionEvent.KIND_UPDATE, [item]);
    }
    this.announce(CollectionEvent.KIND_UPDATE, [...replaced, ...added], options);
  }

  remove(items: readonly T[], options?: ChangeOptions): void {
    const removed = items.filter((item) => this.forget(requireId(item, this.idField)));
    this.announce(CollectionEvent.KIND_REMOVE, removed, options);
  }

  removeItemAt(index: number, options?: ChangeOptions): void {
    const item = this.getItemAt(index);
    if (!item) return;
    this.forget(this.order[index]);
    this.announce(CollectionEvent.KIND_REMOVE, [item], options);
  }

  reset(items: readonly T[] = []): void {
    this.itemsById = Object.create(null);
    this.order = [];
    this.add(items, { silent: true });
    this.announce(CollectionEvent.KIND_RESET, [...items]);
  }

  /** Replaces a stored item. `id` serves for an item that has none, and must otherwise agree with the item's. */
  setById(item: T, id?: ItemId): void {
    const key = findId(item, this.idField) ?? id ?? requireId(item, this.idField);
    if (!(key in this.itemsById)) throw new Error('Item does not exist in the collection');
    if (id !== undefined && id !== key) throw new Error('Item ids do not match!');
    this.itemsById[key] = item;
    this.announce(CollectionEvent.KIND_UPDATE, [item]);
  }

  getById(id: ItemId): T | undefined {
    return this.itemsById[id];
  }

  getItemAt(index: number): T | undefined {
    return index in this.order ? this.itemsById[this.order[index]] : undefined;
  }

  toJSON(): T[] {
    return Object.values(this.itemsById);
  }

  /** Every change passes through here, also the silent ones. */
  protected announce(kind: CollectionEventKind, items: T[], options?: ChangeOptions): void {
    if (!options?.silent) this.raiseChange(kind, { items });
  }

  private forget(id: ItemId): boolean {
    if (!(id in this.itemsById)) return false;
    delete this.itemsById[id];
    ArrayUtil.removeValueFromArray(this.order, String(id));
    return true;
  }
}
