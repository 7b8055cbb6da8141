import { PUBLIC_USER_PREFIX } from 'qv/accounts/user';
import { isSameServer } from 'qv/api/same-server';
import { mergePreferences } from 'qv/data/bookmarks/merge-preferences';
import type { ParameterSet } from 'qv/data/parameters/parameter-set';
import type { ViewType } from 'qv/data/view-type';
import type { Content } from 'qv/storage/content';
import { parseJsonBody } from 'qv/utils/json-body';

/** The user, account, portal and version of the sample documents. */
export const SAMPLES_ID = 'ORLANI-SAMPLE-ID';

/** One document as the library's database stores it. */
export interface LibraryRecord {
  id: string;
  serverURL: string;
  portalID?: string;
  accountID?: string;
  favorite: boolean;
  /** Milliseconds since 1970; 0 when never opened. */
  openedAt: number;
  /** ISO 8601 with the local offset; empty when never downloaded. */
  downloadedAt: string;
  path: string;
  /** The document's own folder. The samples that ship with the app have none. */
  directoryPath?: string;
  fileName: string;
  title: string;
  userID?: string;
  viewType: ViewType | '';
  widgetPreferences: string;
  /** `ItemMetadata` as JSON. */
  metadata?: string;
}

export interface ItemFile {
  fileName: string;
  path: string;
}

/** What is kept about a document besides the fields that queries use. */
export interface ItemMetadata {
  content?: Content;
  files?: ItemFile[];
  selectedFileIndex?: number;
  templates?: ItemFile[];
  selectedTemplateIndex?: number;
  versionUID?: string;
  /** Milliseconds since 1970; 0 for never. */
  expires?: number;
  recalled?: boolean;
  parameterSets?: ParameterSet[];
  fileSize?: number;
}

/** Changes to a record that leave the rest of it, and of its metadata, alone. */
export interface RecordPatch {
  fields: Partial<LibraryRecord>;
  entries: ItemMetadata;
  /** What a view's `widgetPreferences` were made from. Bookmarks that others have stored since are kept. */
  preferencesBase?: string;
}

/** Whose copy of which document. Several accounts may each hold a copy of one document. */
export interface DocumentIdentity {
  /** Two servers may use the same ids. Where it is not known, any server will do. */
  serverURL?: string;
  userID?: string;
  accountID?: string;
  portalID?: string;
  id?: string;
}

/** Whether both name the same copy. */
export function isSameDocument(first: DocumentIdentity, second: DocumentIdentity): boolean {
  const fields = ['id', 'userID', 'accountID', 'portalID'] as const;
  return fields.every((field) => first[field] === second[field]) && isSameServer(first, second);
}

/** Whether it is one user's alone: not a public document, a sample or a file that somebody has dropped on the page. */
export function isPrivate({ userID }: DocumentIdentity): boolean {
  return Boolean(userID && userID !== SAMPLES_ID && !userID.startsWith(PUBLIC_USER_PREFIX));
}

/** Text that is absent or damaged reads as no metadata. */
export function parseMetadata(text: string | undefined): ItemMetadata {
  return parseJsonBody<ItemMetadata>(text) ?? {};
}

/** The uid of the version that the device has; empty if the server gave none. */
export function versionOf({ content, versionUID }: ItemMetadata): string {
  return content?.versionUid || versionUID || '';
}

/** What tells one version from the next, also on a server that gives them no uid, or not even a date. */
export function markOf(content: Content | undefined): string | number | undefined {
  return content?.versionUid || content?.dateModified || content?.fileSize;
}

/**
 * A copy of the record with the patch applied. Bookmarks point into the data, so another version's file starts without, and
 * the parameter sets still have the data of the version before. What else becomes known of the same file changes neither.
 */
export function applyPatch(record: LibraryRecord, { fields, entries, preferencesBase }: RecordPatch): LibraryRecord {
  const patched = { ...record, ...fields };
  if (preferencesBase !== undefined) {
    patched.widgetPreferences = mergePreferences(record.widgetPreferences, preferencesBase, patched.widgetPreferences);
  }
  if (Object.keys(entries).length > 0) {
    const metadata = parseMetadata(patched.metadata);
    const latest = { ...metadata, ...entries };
    if (entries.files && markOf(latest.content) !== markOf(metadata.content)) {
      patched.widgetPreferences = withoutBookmarks(patched.widgetPreferences);
      latest.parameterSets = latest.parameterSets?.map((set) => ({ ...set, isOutdated: !set.original }));
    }
    patched.metadata = JSON.stringify(latest);
  }
  return patched;
}

function withoutBookmarks(preferences: string): string {
  const parsed = parseJsonBody(preferences);
  return parsed ? JSON.stringify({ ...parsed, bookmarks: [] }) : preferences;
}
