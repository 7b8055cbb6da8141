import { Event } from 'qv/events/event';
import type { EventHandler } from 'qv/events/event-handler';

/**
 * An event's name that also tells the compiler which arguments its handlers receive:
 * `static readonly EVENT_OPEN: EventType<[item: LibraryItem]> = 'open'`. At run time it is a plain text.
 */
export type EventType<Args extends unknown[] = []> = string & { readonly __arguments?: Args };

type Listener<E, Args extends unknown[]> = (event: E, ...args: Args) => unknown;

/** Like `NoInfer`, which would refuse a handler that leaves its last arguments out. */
export type Uninferred<T> = [T] extends [infer Same extends unknown[]] ? Same : never;

/** Base of the objects that raise events. Handlers run by descending priority; among equals, the newest first. */
export class EventSource {
  /** Lists are replaced, never changed, so an event under way reaches the handlers that it started with. */
  private readonly handlersByType = new Map<string, readonly EventHandler[]>();

  /** For a name that is a plain text, the handler declares its own arguments. */
  on<Args extends unknown[] = never, Target = unknown, Data = unknown>(
    type: EventType<Args>,
    callback: Listener<Event<Target, Data>, Uninferred<Args>>,
    context: unknown = null,
    data: Data | null = null,
    useCapture = false,
    priority = 0,
  ): this {
    const handlers = this.handlersByType.get(type) ?? [];
    const next = handlers.findIndex((handler) => handler.priority <= priority);
    const handler = { type, callback, context, data, useCapture, priority };
    this.handlersByType.set(type, handlers.toSpliced(next < 0 ? handlers.length : next, 0, handler));
    return this;
  }

  /** Removes the handlers of `type` that match every argument given. Without arguments it removes all handlers. */
  off(
    type: string | null = null,
    callback: EventHandler['callback'] | null = null,
    context: unknown = null,
    useCapture: boolean | null = null,
  ): this {
    if (type === null) {
      if (callback === null && context === null && useCapture === null) this.handlersByType.clear();
      return this;
    }
    const stays = (handler: EventHandler) =>
      (callback !== null && handler.callback !== callback) ||
      (context !== null && handler.context !== context) ||
      (useCapture !== null && handler.useCapture !== useCapture);
    this.handlersByType.set(type, this.handlersByType.get(type)?.filter(stays) ?? []);
    return this;
  }

  /** Calls the handlers, each with an `Event` of its own followed by `args`. A handler's error is not caught. */
  trigger<Args extends unknown[] = unknown[]>(type: EventType<Args>, ...args: NoInfer<Args>): this {
    const handlers = this.handlersByType.get(type);
    if (!handlers) return this;
    for (const { callback, context, data } of handlers) {
      if (!callback) continue;
      const event = this.makeEvent(type);
      event.target = this;
      event.data = data;
      Reflect.apply(callback, context, [event, ...args]);
      if (event.stopPropagating) break;
    }
    return this;
  }

  destroy(): this {
    return this.off();
  }

  protected makeEvent(type: string): Event {
    return new Event(type);
  }
}
