type ClassOf<T> = { prototype: T };

export const SuperUtil = {
  /**
   * Redefines one half of an ancestor's accessor, or both. A half without a wrapper stays the ancestor's, which a
   * class body cannot express. Wrappers reach the ancestor's accessor through their `ancestor` argument.
   */
  override<Base, Derived extends Base, Name extends keyof Base & string>(
    type: ClassOf<Derived>,
    ancestorType: ClassOf<Base>,
    name: Name,
    getter?: ((this: Derived, ancestor: Pick<Base, Name>) => Base[Name]) | null,
    setter?: ((this: Derived, value: Base[Name], ancestor: Pick<Base, Name>) => void) | null,
  ): void {
    const missing = (what: string) =>
      new Error(`Cannot override "${name}" ${what} from ancestor class: ${ancestorType}`);
    const inherited = Object.getOwnPropertyDescriptor(ancestorType.prototype, name);
    if (!inherited) throw missing('property');
    const { get, set } = inherited;
    if (getter && !get) throw missing('getter');
    if (setter && !set) throw missing('setter');

    const ancestorOf = (instance: Derived) =>
      Object.defineProperty({} as Pick<Base, Name>, name, { get: get?.bind(instance), set: set?.bind(instance) });

    function wrappedGet(this: Derived) {
      return getter?.call(this, ancestorOf(this));
    }
    function wrappedSet(this: Derived, value: Base[Name]) {
      setter?.call(this, value, ancestorOf(this));
    }

    Object.defineProperty(type.prototype, name, {
      get: getter ? wrappedGet : get,
      set: setter ? wrappedSet : set,
      enumerable: true,
      configurable: true,
    });
  },
};
