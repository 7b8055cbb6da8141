type ModuleExports = Readonly<Record<string, unknown>>;

// Exports are read only when asked for: a module in an import cycle is announced before it has run.
const modules = new Map<string, () => unknown>();

/** The export that is named after the module's file, else its only one. */
function mainExport(id: string, exports: ModuleExports): unknown {
  const fileName = id.slice(id.lastIndexOf('/') + 1).replaceAll('-', '');
  const names = Object.keys(exports);
  const main = names.length === 1 ? names[0] : names.find((name) => name.toLowerCase() === fileName.toLowerCase());
  return main === undefined ? undefined : exports[main];
}

/**
 * The modules that can be named in text, by id. It knows only what has announced itself, so that it keeps nothing in
 * the bundle: classes that `register` a class path, and those that an imported template names.
 */
export const Modules = {
  /** Announces a module by its main export. */
  define(id: string, value: unknown): void {
    modules.set(id, () => value);
  },

  /** Announces a module by all its exports, unless it is known already. */
  defineExports(id: string, exports: ModuleExports): void {
    if (!modules.has(id)) modules.set(id, () => mainExport(id, exports));
  },

  has(id: string): boolean {
    return modules.has(id);
  },

  /** The main export of a known module. Loads nothing. */
  get(id: string): unknown {
    return modules.get(id)?.();
  },
};
