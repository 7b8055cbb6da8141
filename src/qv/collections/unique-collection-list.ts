import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { findId } from 'qv/collections/item-id';
import { Tree } from 'qv/collections/tree';
import { type ChangeOptions, UniqueCollection } from 'qv/collections/unique-collection';
import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import type { IndexPath } from 'qv/utils/path-util';

function notImplemented(): never {
  throw new Error('Not implemented');
}

/**
 * A keyed collection that can stand in for a one-level `Tree`. After `reset` its list holds exactly the given items,
 * even those that share an identifier. It is changed by identifier, never by position.
 */
export class UniqueCollectionList<T extends object = object> extends UniqueCollection<T> {
  private list: T[] = [];

  get children(): this {
    return this;
  }

  override get length(): number {
    return this.list.length;
  }

  override getItemAt(index: number): T | undefined {
    return this.list[index];
  }

  /** A fresh childless node around the item at the path's one position. */
  getNodeAtPath(path: IndexPath): Tree<T> {
    if (path.length > 1) throw new Error('Invalid path');
    return setProperties(new Tree<T>(), { data: this.getItemAt(path[0]), children: new ArrayList<never>() });
  }

  addItem(_item: T): never {
    return notImplemented();
  }

  addItemAt(_index: number, _item: T): never {
    return notImplemented();
  }

  setItemAt(_index: number, _item: T): never {
    return notImplemented();
  }

  override removeItemAt(_index: number): never {
    return notImplemented();
  }

  protected override announce(kind: CollectionEventKind, items: T[], options?: ChangeOptions): void {
    if (kind === CollectionEvent.KIND_RESET) this.list = [...items];
    else if (kind === CollectionEvent.KIND_INSERT) this.list.push(...items);
    else if (kind === CollectionEvent.KIND_REMOVE) for (const item of items) this.unlist(item);
    super.announce(kind, items, options);
  }

  private unlist(item: T): void {
    const id = String(findId(item, this.idField));
    const index = this.list.findIndex((listed) => String(findId(listed, this.idField)) === id);
    if (index >= 0) this.list.splice(index, 1);
  }
}
