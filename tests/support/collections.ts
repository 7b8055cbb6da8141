import { CollectionEvent } from 'qv/events/collection-event';
import type { EventSource } from 'qv/events/event-source';

/** The change records that a collection raises from now on, as plain objects. */
export function recordChanges(collection: EventSource): CollectionEvent[] {
  const changes: CollectionEvent[] = [];
  collection.on(CollectionEvent.COLLECTION_CHANGE, (_event, change) => changes.push({ ...change }));
  return changes;
}
