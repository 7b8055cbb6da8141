const MAX_NODES = 1000;
const MAX_DEPTH = 5;
const TRUNCATED = '[Truncated]';
/** Members of page nodes that hold what the user sees. */
const REDACTED_KEYS = new Set(['innerText', 'outerHTML', 'outerText', 'textContent']);
const VALUE_CLASSES = [Boolean, Number, String, Date, RegExp];

function readMember(owner: object, key: string): unknown {
  try {
    return Reflect.get(owner, key);
  } catch {
    return undefined;
  }
}

/** An error's name, message and stack are what a report is for, though they are not enumerable. */
function keysOf(value: object): string[] {
  return [...new Set([...(value instanceof Error ? ['name', 'message', 'stack'] : []), ...Object.keys(value)])];
}

/** A copy that is fit to leave the page: bounded in size and depth, without cycles and without the page's text. */
export function cutCopy(root: unknown): unknown {
  const firstPaths = new Map<object, string>();
  let nodes = 0;

  function copy(value: unknown, key: string, path: string, depth: number): unknown {
    if (++nodes > MAX_NODES) return TRUNCATED;
    if (REDACTED_KEYS.has(key)) return '[Redacted]';
    if (typeof value === 'symbol' || typeof value === 'bigint') return String(value);
    if (typeof value !== 'object' || value === null || VALUE_CLASSES.some((Class) => value instanceof Class))
      return value;
    if (firstPaths.has(value)) return `[Circular ~${firstPaths.get(value)}]`;
    if (depth > MAX_DEPTH) return TRUNCATED;
    firstPaths.set(value, path);
    // A container counts through its members only.
    nodes--;
    return copyMembers(value, path, depth);
  }

  function copyMembers(value: object, path: string, depth: number): object {
    const isList = Array.isArray(value);
    const copies: [string, unknown][] = [];
    for (const key of isList ? value.keys() : keysOf(value)) {
      if (++nodes >= MAX_NODES) break;
      const name = String(key);
      const member = readMember(value, name);
      if (isList || member !== undefined) copies.push([name, copy(member, name, `${path}.${name}`, depth + 1)]);
    }
    return isList ? copies.map(([, member]) => member) : Object.fromEntries(copies);
  }

  return copy(root, '', '', 1);
}
