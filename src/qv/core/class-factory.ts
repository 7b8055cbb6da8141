import { setProperties } from 'platform/set-properties';
import { register } from 'qv/utils/register';

/** Makes objects of one class with preset properties. */
export class ClassFactory<T extends object = object> {
  /** Copied onto every new object. */
  properties?: Partial<T>;
  /** Called with every new object, in order, after the properties have been set. */
  initializers?: ((instance: T) => void)[];

  constructor(public clazz: new () => T) {}

  newInstance(): T {
    const instance = setProperties(new this.clazz(), this.properties);
    for (const initialize of this.initializers ?? []) initialize(instance);
    return instance;
  }
}

register('qv.core.ClassFactory', ClassFactory);
