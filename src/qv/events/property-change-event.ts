import type { EventType } from 'qv/events/event-source';

/** The payload of "propertyChange". */
export class PropertyChangeEvent<Value = unknown> {
  static readonly PROPERTY_CHANGE: EventType<[change: PropertyChangeEvent]> = 'propertyChange';

  /** The property's name or dotted path. */
  path?: string;
  /** Absent where the raiser does not know it. */
  oldValue?: Value;
  value?: Value;

  constructor({ path, oldValue, value }: PropertyChangeEvent<Value> = {}) {
    if (path !== undefined) this.path = path;
    if (oldValue !== undefined) this.oldValue = oldValue;
    if (value !== undefined) this.value = value;
  }
}
