import { $ } from 'platform/page';
import type { EventType, Uninferred } from 'qv/events/event-source';

export type PageEventHandler<Args extends unknown[]> = (event: JQuery.TriggeredEvent, ...args: Args) => unknown;

function checked(name: string): string {
  if (!name) throw new Error(`(IEventSource) Invalid event name specified: ${name}`);
  return name;
}

/** On its own, an object with a `length` would be taken for a list of event targets. */
function wrap(source: IEventSource): JQuery<object> {
  return $([source]);
}

/**
 * Base of the older classes, whose events live on the page library's event system: names may carry a namespace
 * ("propertyChange.Settings"), and handlers run in the order in which they were bound.
 */
export class IEventSource {
  /** For a name that is a plain text, the handler declares its own arguments. */
  on<Args extends unknown[] = never>(name: EventType<Args>, handler: PageEventHandler<Uninferred<Args>>): this {
    wrap(this).on(checked(name), handler as PageEventHandler<unknown[]>);
    return this;
  }

  /** Without a handler, it unbinds every handler of that name or namespace. */
  off<Args extends unknown[]>(name: string, handler?: PageEventHandler<Args>): this {
    wrap(this).off(checked(name), handler as PageEventHandler<unknown[]>);
    return this;
  }

  /** A single argument that is itself a list reaches the handlers as separate arguments. */
  trigger(name: string, ...args: unknown[]): void {
    wrap(this).triggerHandler(checked(name), args.length === 1 && Array.isArray(args[0]) ? args[0] : args);
  }
}
