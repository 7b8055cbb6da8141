import type { Event } from 'qv/events/event';
import { register } from 'qv/utils/register';

/** A listener of an `EventDispatcher`. */
export type EventCallback<E> = (event: E) => unknown;

interface Registration {
  callback: EventCallback<never>;
  callbackContext: unknown;
  useCapture: boolean;
  priority: number;
}

/** A listener registry in the style of the page's own, with priorities: the highest first, then the newest. */
export class EventDispatcher<E extends Event = Event> {
  /** Lists are replaced, never changed, so an event under way reaches the listeners that it started with. */
  private readonly listenersByType = new Map<string, readonly Registration[]>();

  /** Adding the same callback, context and capture flag again has no effect. */
  addEventListener(
    type: string,
    callback: EventCallback<E>,
    context?: unknown,
    useCapture?: boolean | null,
    priority?: number | null,
  ): void {
    const listeners = this.listenersOf(type);
    if (listeners.some(matching(callback, context, useCapture))) return;
    const added = { callback, callbackContext: context, useCapture: useCapture ?? false, priority: priority ?? 0 };
    const next = listeners.findIndex((listener) => listener.priority <= added.priority);
    this.listenersByType.set(type, listeners.toSpliced(next < 0 ? listeners.length : next, 0, added));
  }

  removeEventListener(type: string, callback: EventCallback<E>, context?: unknown, useCapture?: boolean | null): void {
    const listeners = this.listenersOf(type);
    const index = listeners.findIndex(matching(callback, context, useCapture));
    if (index >= 0) this.listenersByType.set(type, listeners.toSpliced(index, 1));
  }

  dispatchEvent(event: E | null): void {
    if (!event) return;
    for (const { callback, callbackContext } of this.listenersOf(event.get_type())) {
      Reflect.apply(callback, callbackContext, [event]);
    }
  }

  /** Whether a listener of the type has ever been added. */
  hasEventListener(type: string): boolean {
    return this.listenersByType.has(type);
  }

  protected listenersOf(type: string): readonly Registration[] {
    return this.listenersByType.get(type) ?? [];
  }

  protected removeAllListeners(): void {
    this.listenersByType.clear();
  }
}

function matching(callback: EventCallback<never>, context: unknown, useCapture?: boolean | null) {
  return (listener: Registration) =>
    listener.callback === callback &&
    listener.callbackContext === context &&
    listener.useCapture === (useCapture ?? false);
}

register('qv.events.EventDispatcher', EventDispatcher);
