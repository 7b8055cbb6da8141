import type { ViewType } from 'qv/data/view-type';

/** A document or folder in a server's listing. It takes every member of the entry that it is deserialised from. */
export class Content {
  declare uid: string;
  declare id?: string;
  declare displayName: string;
  declare dateCreated?: string | number;
  declare dateModified?: string | number;
  declare fileType?: string;
  declare fileSize?: number;
  declare isFolder?: boolean;
  declare portalID?: string;
  declare view_type?: ViewType;
  declare versionUid?: string;
  declare summary?: string;
  declare account?: unknown;
  declare extension?: string;
}

/** Whether a server's record is of another version than `known`, be it an earlier one. Not every server gives uids. */
export function isOther(latest: Content, known?: Partial<Content>): boolean {
  return Boolean(latest.versionUid) && latest.versionUid !== known?.versionUid;
}

/**
 * Whether a server's record is of a later version than `known`, its record of the copy on the device. Both dates are the
 * server's, so no device's clock matters. Where they tell nothing, another uid means a later version.
 */
export function isNewer(latest: Content, known?: Partial<Content>): boolean {
  const lead = (Number(latest.dateModified) || Number.NaN) - (Number(known?.dateModified) || 0);
  return lead ? lead > 0 : isOther(latest, known);
}
