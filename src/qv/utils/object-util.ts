import { isPlainObject } from 'es-toolkit';
import { iteratee } from 'es-toolkit/compat';
import { memberOf } from 'qv/utils/member-of';

type Members = Record<string, unknown>;
type Mapping = string | Record<string, string> | ((value: never) => unknown);

/** A class that `deserialize` can build. */
export interface Deserializable<T> {
  new (): T;
  fromObject?(data: never): T;
}

/** jQuery keeps its bookkeeping on objects under names that begin like this. */
const DATA_KEY_PREFIX = 'jQuery';

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** The names that an object shows to the outside: its enumerable members and the getters of its classes. */
function memberNames(object: object | null | undefined): string[] {
  if (object == null) return [];
  const names = new Set<string>();
  for (const name in object) names.add(name);
  if (!isPlainObject(object)) {
    for (let owner = Object.getPrototypeOf(object); owner; owner = Object.getPrototypeOf(owner)) {
      for (const [name, { get }] of Object.entries(Object.getOwnPropertyDescriptors(owner))) {
        if (get) names.add(name);
      }
    }
  }
  // Parsed JSON can hold this name as an ordinary member; assigning it would change the target's class.
  names.delete('__proto__');
  return [...names];
}

function dataNames(object: object): string[] {
  return memberNames(object).filter((name) => !name.startsWith(DATA_KEY_PREFIX));
}

function mapOne(value: unknown, mapping: Mapping, inverse: boolean): unknown {
  if (!isObject(value)) return null;
  if (typeof mapping === 'function') return Reflect.apply(mapping, undefined, [value]);
  if (typeof mapping === 'string') return Reflect.get(value, mapping);
  if (!isObject(mapping)) return undefined;
  const renamed = (name: string) => (Object.hasOwn(mapping, name) && mapping[name]) || name;
  const names = memberNames(inverse ? mapping : value);
  return Object.fromEntries(names.map((name) => [renamed(name), Reflect.get(value, name)]));
}

function clean(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(clean);
  return isObject(value) ? cleanMembers(value, dataNames(value)) : value === null ? '' : value;
}

function cleanMembers(object: object, names: string[]): Members {
  const result: Members = {};
  for (const name of names) {
    const member: unknown = Reflect.get(object, name);
    if (member !== undefined) result[name] = clean(member);
  }
  return result;
}

type Path = (string | number)[];

/** A deep copy of plain data. A member that closes a cycle is left without a value, and `onCycle` is told where. */
export function copyData<T>(value: T, onCycle?: (path: Path) => void): T {
  return deepCopy(value, new Set(), [], onCycle) as T;
}

function deepCopy(value: unknown, ancestors: Set<object>, path: Path, onCycle?: (path: Path) => void): unknown {
  if (!isObject(value)) return value;
  if (ancestors.has(value)) {
    onCycle?.(path);
    return undefined;
  }
  const copyMember = (name: string | number) => {
    path.push(name);
    const member = deepCopy(Reflect.get(value, name), ancestors, path, onCycle);
    path.pop();
    return member;
  };
  ancestors.add(value);
  const result = Array.isArray(value)
    ? value.map((_, index) => copyMember(index))
    : Object.fromEntries(dataNames(value).map((name) => [name, copyMember(name)]));
  ancestors.delete(value);
  return result;
}

/** Copying, cleaning and (de)serialising of records. An instance's members include the getters of its classes. */
export const ObjectUtil = {
  /**
   * Maps an object, or each object of a list, through a function, to one member, or by a table of new names.
   * With `inverse`, only the members that the table names are taken.
   */
  map(source: unknown, mapping: Mapping, inverse = false): unknown {
    return Array.isArray(source)
      ? source.map((item) => mapOne(item, mapping, inverse))
      : mapOne(source, mapping, inverse);
  },

  /** The value at a dotted path, or `undefined` where the path breaks off. */
  walk(path: string | null | undefined, root: unknown = globalThis): unknown {
    if (!path) return root;
    return path.split('.').reduce(memberOf, root);
  },

  /** A deep, plain copy fit for a template: no bookkeeping, no absent members, and "" in place of null. */
  sanitize(value: object | null | undefined): Members {
    return ObjectUtil.purge(value, []);
  },

  /** Like `sanitize`, without the named top-level members. */
  purge(value: object | null | undefined, names: readonly string[] = []): Members {
    if (!value) return {};
    const kept = dataNames(value).filter((name) => !names.includes(name));
    return cleanMembers(value, kept);
  },

  /** The public data of an object, one level deep: no functions, and no names that begin with "_". */
  serialize(object: object): Members {
    const members = memberNames(object)
      .filter((name) => !name.startsWith('_'))
      .map((name) => [name, Reflect.get(object, name)]);
    return Object.fromEntries(members.filter(([, value]) => typeof value !== 'function'));
  },

  /** An instance from plain data: the class's own `fromObject`, or else a new instance with every member assigned. */
  deserialize<T extends object>(data: object | null | undefined, Class: Deserializable<T>): T {
    if (Class.fromObject) return Reflect.apply(Class.fromObject, Class, [data]);
    return ObjectUtil.apply(data, new Class(), null, null, true);
  },

  /**
   * Assigns the named members of `source` to `target`, or all but the excluded ones. Setters run; a member that
   * the target can only read is passed over.
   */
  apply<T extends object>(
    source: object | null | undefined,
    target: T,
    names?: readonly string[] | null,
    excluded?: readonly string[] | null,
    copyAbsent = false,
    underscore = false,
  ): T {
    if (!source) return target;
    for (const name of names ?? memberNames(source).filter((member) => !excluded?.includes(member))) {
      const value: unknown = Reflect.get(source, name);
      if (copyAbsent || value !== undefined) Reflect.set(target, underscore ? `_${name}` : name, value);
    }
    return target;
  },

  /** A deep copy of plain data; instances come out as plain objects. A cycle is logged and cut. */
  copy<T>(value: T): T {
    return copyData(value, (path) => console.error(`Circular reference detected.\n Path: ${path.join('.')}`));
  },

  /** Swaps names and values; of equal values the later wins. */
  reverseHash(object: Readonly<Record<string, string | number>>): Record<string, string> {
    return Object.fromEntries(Object.entries(object).map(([name, value]) => [value, name]));
  },

  /** Splits a collection by a test, a member name or a pattern. Each element comes as `{ [its key]: element }`. */
  partition<T>(
    collection: readonly T[] | Readonly<Record<string, T>>,
    predicate: string | object | ((element: T, key: string | number, collection: unknown) => unknown),
    context?: unknown,
  ): [matching: Record<string, T>[], others: Record<string, T>[]] {
    const test = typeof predicate === 'function' ? predicate : iteratee(predicate);
    const matching: Record<string, T>[] = [];
    const others: Record<string, T>[] = [];
    for (const [key, element] of Array.isArray(collection) ? collection.entries() : Object.entries(collection)) {
      (Reflect.apply(test, context, [element, key, collection]) ? matching : others).push({ [key]: element });
    }
    return [matching, others];
  },
};
