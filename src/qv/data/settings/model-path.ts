import { memberOf } from 'qv/utils/member-of';

/** A record whose fields may be records again, addressed by paths such as "syncing.wifiOnly". */
export type ModelRecord = Record<string, unknown>;

/** A key below its group's key. Either may be missing. */
export function joinPath(...keys: (string | null | undefined)[]): string {
  return keys.filter(Boolean).join('.');
}

/** The fields that lead to the record which holds the value, and the value's own field. */
export function splitPath(path: string): { owners: string[]; field: string } {
  const owners = path.split('.');
  return { field: owners.pop() ?? '', owners };
}

/** Null when a record on the way is missing, and undefined when only the last field is. */
export function readPath(model: object, path: string): unknown {
  return path.split('.').reduce<unknown>((owner, name) => (owner == null ? null : memberOf(owner, name)), model);
}

/** The record at the end of the fields. Those that are missing on the way are created. */
export function ensureRecord(model: object, fields: readonly string[]): ModelRecord {
  let record = model as ModelRecord;
  for (const name of fields) {
    record[name] ??= {};
    record = record[name] as ModelRecord;
  }
  return record;
}
