import { Event as AppEvent } from 'qv/events/event';
import { EventSource as AppEventSource } from 'qv/events/event-source';

/** An event that reaches every handler, whatever the earlier ones do. */
export class Event extends AppEvent {
  override stopPropagation(): void {}
}

/** A source whose events cannot be stopped. */
export class EventSource extends AppEventSource {
  protected override makeEvent(type: string): Event {
    return new Event(type);
  }
}
