import { Binding } from 'qv/events/binding';
import type { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';

type Accessor = Pick<PropertyDescriptor, 'get' | 'set'>;

/** Storage for a property that its class declares without an accessor. */
function hiddenField(name: string): Accessor {
  const field = `___${name}`;
  return {
    get(this: Record<string, unknown>) {
      return this[field];
    },
    set(this: Record<string, unknown>, value: unknown) {
      this[field] = value;
    },
  };
}

/** Makes properties bindable: assigning one raises "propertyChange" on the instance. */
export const BindingUtil = {
  /** Call it once per class, from a static block. */
  setup<T extends EventSource>(
    type: { prototype: T },
    names: readonly (keyof T & string)[],
    onlyOnChange = false,
  ): void {
    for (const name of names) BindingUtil.setupProperty(type, name, !onlyOnChange);
  },

  /** With `always`, assigning the current value raises the event too. */
  setupProperty<T extends EventSource>(type: { prototype: T }, name: keyof T & string, always = false): void {
    const { get, set }: Accessor = Object.getOwnPropertyDescriptor(type.prototype, name) ?? hiddenField(name);
    Object.defineProperty(type.prototype, name, {
      get,
      set(this: T, value: unknown) {
        if (!always && get?.call(this) === value) return;
        set?.call(this, value);
        this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path: name, value }));
      },
      enumerable: true,
      configurable: true,
    });
  },

  /** The destination is first written on the source's next change. */
  bind<Source extends EventSource, Dest extends object>(
    source: Source,
    sourcePropertyName: keyof Source & string,
    dest: Dest,
    destPropertyName: keyof Dest & string,
    twoWay = false,
  ): Binding {
    return new Binding(source, sourcePropertyName, dest, destPropertyName, twoWay);
  },
};
