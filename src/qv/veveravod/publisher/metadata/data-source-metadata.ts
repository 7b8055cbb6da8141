/** Servers give ids as numbers or as texts. */
export type Id = string | number;
export type OptionalId = Id | null | undefined;

/** A record as a server stores it. Members that the app does not know pass through unchanged. */
export type Stored<Known = unknown> = Known & Record<string, unknown>;

/** Whether two ids are the same, a number and its decimal text included. An absent id matches nothing. */
export function sameId(a: OptionalId, b: OptionalId): boolean {
  return a != null && b != null && String(a) === String(b);
}

/** Base of the descriptions of a document's data sources. */
export abstract class DataSourceMetadata {
  declare id?: Id;
  /** The structure, while the document is being designed. */
  declare type?: string;
  /** The type that the server gave the source, which it expects back. */
  declare _originalType?: string;

  abstract readExternal(stored: Stored): void;
  abstract writeExternal(): Stored;
}
