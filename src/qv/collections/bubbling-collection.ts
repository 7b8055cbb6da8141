import { CollectionSource } from 'qv/collections/collection-source';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';

/** A collection over an array, which passes the property changes of the array's entries on as "update" records. */
export class BubblingCollection<T> extends CollectionSource {
  /** When cleared, entries that enter from now on are not watched. */
  bubbleChanges = true;
  protected entries: T[] = [];

  constructor(source?: T[] | null) {
    super();
    if (source) this.source = source;
  }

  /** The array that holds the entries. The collection owns it and works on it in place. */
  get source(): T[] {
    return this.entries;
  }

  set source(source: T[]) {
    for (const entry of this.entries) this.unwatch(entry);
    this.entries = source ?? [];
    for (const entry of this.entries) this.watch(entry);
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  /** A shallow copy of the source. */
  toArray(): T[] {
    return this.entries.slice();
  }

  toJSON(): T[] {
    return this.entries;
  }

  override destroy(): this {
    for (const entry of this.entries) this.unwatch(entry);
    return super.destroy();
  }

  protected watch(entry: T): void {
    if (this.triggerEvents && this.bubbleChanges && entry instanceof EventSource) {
      entry.on(PropertyChangeEvent.PROPERTY_CHANGE, this.onEntryChange, this);
    }
  }

  protected unwatch(entry: T | undefined): void {
    if (entry instanceof EventSource) entry.off(PropertyChangeEvent.PROPERTY_CHANGE, this.onEntryChange, this);
  }

  private onEntryChange(event: Event): void {
    this.raiseChange(CollectionEvent.KIND_UPDATE, { items: [event.target] });
  }
}
