import type { Event } from 'qv/events/event';
import { EventSource, type EventType } from 'qv/events/event-source';

/**
 * Base of the kit's objects that raise events. Unlike elsewhere, handlers run in the order in which they were bound,
 * so the kit has reacted to a change by the time its owner hears of it.
 */
export class ChartEventSource extends EventSource {
  private lowestPriority = 0;

  override on<Args extends unknown[] = never, Target = unknown, Data = unknown>(
    ...[type, callback, context, data, useCapture, priority]: Parameters<
      typeof EventSource.prototype.on<Args, Target, Data>
    >
  ): this {
    return super.on(type, callback, context, data, useCapture, priority ?? --this.lowestPriority);
  }

  /** Binds a handler for the next event of the type only. */
  one(type: string, callback: (event: Event) => void): this {
    const once = (event: Event) => {
      this.off(type, once);
      callback(event);
    };
    return this.on<[]>(type, once);
  }

  /** Raises the events of `source` again on this object, without their arguments. `stopListening` ends it. */
  protected relay(source: EventSource, ...types: EventType[]): void {
    for (const type of types) source.on(type, () => this.trigger(type), this);
  }

  /** Removes every handler of these types that this object has bound on `source`. */
  protected stopListening(source: EventSource, ...types: string[]): void {
    for (const type of types) source.off(type, null, this);
  }
}
