import type { Event } from 'qv/events/event';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';

/** Copies a bindable property to another object whenever it changes, and back again when `twoWay` is set. */
export class Binding {
  private isLive = false;
  /** Two properties that both raise on every assignment would otherwise copy back and forth for ever. */
  private isCopying = false;

  constructor(
    readonly source: EventSource,
    readonly sourcePropertyName: string,
    readonly dest: object,
    readonly destPropertyName: string,
    readonly twoWay = false,
  ) {
    this.live = true;
  }

  get live(): boolean {
    return this.isLive;
  }

  /** Changes made while the binding was not live are not copied afterwards. */
  set live(live: boolean) {
    this.isLive = live;
    const method = live ? 'on' : 'off';
    this.source[method](PropertyChangeEvent.PROPERTY_CHANGE, this.onSourceChange, this);
    if (this.twoWay && this.dest instanceof EventSource) {
      this.dest[method](PropertyChangeEvent.PROPERTY_CHANGE, this.onDestChange, this);
    }
  }

  private onSourceChange(_event: Event, { path }: PropertyChangeEvent): void {
    if (path !== this.sourcePropertyName) return;
    this.copy(this.source, this.sourcePropertyName, this.dest, this.destPropertyName);
  }

  private onDestChange(): void {
    this.copy(this.dest, this.destPropertyName, this.source, this.sourcePropertyName);
  }

  private copy(from: object, fromName: string, to: object, toName: string): void {
    if (this.isCopying) return;
    this.isCopying = this.twoWay;
    try {
      Reflect.set(to, toName, Reflect.get(from, fromName));
    } finally {
      this.isCopying = false;
    }
  }
}
