import { register } from 'qv/utils/register';

/** The first argument of every handler of an `EventSource`. */
export class Event<Target = unknown, Data = unknown> {
  /** The source that raised the event. */
  declare target: Target;
  /** The data that the handler was registered with. */
  declare data: Data;
  stopPropagating = false;

  constructor(public type: string) {}

  get_type(): string {
    return this.type;
  }

  set_type(type: string): void {
    this.type = type;
  }

  /** Keeps the handlers after this one from being called. */
  stopPropagation(): void {
    this.stopPropagating = true;
  }
}

register('qv.events.Event', Event);
