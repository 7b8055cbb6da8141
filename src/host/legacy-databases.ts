import type { DatabasePlugin, DatabaseRow } from 'platform/native/plugins';

/** Rows by table name. */
export type Tables = Readonly<Record<string, readonly DatabaseRow[]>>;

const WHOLE_TABLE = /^\s*select\s+\*\s+from\s+(\w+)\s*;?\s*$/i;

/**
 * The database plugin, over the databases that an earlier version left, by path. A browser never had that version, so
 * there are none unless a test brings some. It reads whole tables, which is all that a migration does.
 */
export function legacyDatabases(databases: Readonly<Record<string, Tables>> = {}): DatabasePlugin {
  return {
    async openDatabase({ name }) {
      if (!Object.hasOwn(databases, name)) throw new Error(`There is no database at ${name}.`);
      const tables = databases[name];
      return {
        async query(sql) {
          const table = WHOLE_TABLE.exec(sql)?.[1];
          if (!table) throw new Error(`Only whole tables can be read: ${sql}`);
          if (!Object.hasOwn(tables, table)) throw new Error(`There is no table ${table} in ${name}.`);
          return tables[table].map((row) => ({ ...row }));
        },
      };
    },
  };
}
