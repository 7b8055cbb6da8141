import { ICollectionEvents } from 'qv/collections/i-collection-events';
import type { ChangeOptions } from 'qv/collections/unique-collection';
import { IEventSource } from 'qv/core/i-event-source';

/** Sorts or filters the collection that is its receiver, and answers whether that changed anything. */
export type Organizer<C> = (this: C) => boolean | number | undefined;

/** A collection that keeps named organizers and raises "reset" when one of them has changed it. */
export class OrganizableCollection extends IEventSource {
  private readonly organizers = new Map<string, () => unknown>();

  /** Runs every organizer, in the order of addition. */
  organize(): void {
    const results = [...this.organizers.values()].map((organizer) => organizer());
    if (results.some(Boolean)) this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
  }

  addOrganizer(name: string, organizer: Organizer<this>, options?: ChangeOptions): void {
    this.organizers.set(name, () => organizer.call(this));
    if (!options?.silent) this.organize();
  }

  removeOrganizer(name: string, options?: ChangeOptions): void {
    if (this.organizers.delete(name) && !options?.silent) this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
  }
}
