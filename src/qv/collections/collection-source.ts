import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import { EventSource } from 'qv/events/event-source';

/** The base of the collections: an event source that describes its changes in "collectionChange" records. */
export class CollectionSource extends EventSource {
  /** When cleared, no change record is raised. */
  triggerEvents = true;

  protected raiseChange(kind: CollectionEventKind, details: CollectionEvent = {}): void {
    if (!this.triggerEvents) return;
    this.trigger(CollectionEvent.COLLECTION_CHANGE, new CollectionEvent({ kind, ...details }));
  }
}
