import type { EventType } from 'qv/events/event-source';

export type CollectionEventKind = 'insert' | 'update' | 'remove' | 'reset' | 'move' | 'multi';

/** The payload of "collectionChange". Lists fill in locations, trees paths. */
export class CollectionEvent<Item = unknown> {
  static readonly COLLECTION_CHANGE: EventType<[change: CollectionEvent]> = 'collectionChange';
  static readonly KIND_INSERT = 'insert';
  static readonly KIND_UPDATE = 'update';
  static readonly KIND_REMOVE = 'remove';
  static readonly KIND_RESET = 'reset';
  static readonly KIND_MOVE = 'move';
  static readonly KIND_MULTI = 'multi';

  kind?: CollectionEventKind;
  /** The index of the first item concerned; for a move, the new index. */
  location?: number;
  /** The indices, where several separate items are concerned. */
  locations?: number[];
  oldLocation?: number;
  items?: Item[];
  /** The previous values of updated items. */
  oldItems?: Item[];
  paths?: number[][];
  oldPaths?: number[][];

  constructor(kindOrFields?: CollectionEventKind | CollectionEvent<Item>, location?: number, items?: Item[]) {
    Object.assign(this, typeof kindOrFields === 'string' ? { kind: kindOrFields, location, items } : kindOrFields);
  }

  /** Gives a list's event the `paths` of a tree's event, so that one handler serves both. */
  static promote(event: CollectionEvent): asserts event is CollectionEvent & { paths: number[][] } {
    const locations = event.locations ?? (event.location == null ? [] : [event.location]);
    event.paths ??= locations.map((location) => [location]);
  }
}
