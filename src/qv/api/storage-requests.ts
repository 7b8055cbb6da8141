import type { FileEntry } from 'platform/native/file-system';
import { setProperties } from 'platform/set-properties';
import type { Account } from 'qv/accounts/account';
import type { Organization } from 'qv/accounts/organization';
import type { CallScope } from 'qv/api/api';
import { FileDownloadOperation } from 'qv/api/filedownload-operation';
import type { RequestFields, RequestSettings } from 'qv/api/network-operation';
import { PRESENT } from 'qv/api/reply-shape';
import type { ResourceType } from 'qv/api/v2/resource-type';
import type { Operation } from 'qv/execution/operation';
import type { Content } from 'qv/storage/content';
import type { PortalData } from 'qv/storage/portal';
import type { PortalRole } from 'qv/storage/portal-roles';
import * as v from 'valibot';

/** Whose portal a request concerns. */
export interface PortalScope extends CallScope {
  account: Account;
}

/** A portal as a server lists it. */
export type PortalRecord = PortalData & { uid: string; small_logo_url?: string; large_logo_url?: string };

export const PORTAL_LIST = v.array(v.looseObject({ uid: PRESENT }));

/** One document's details, with the account that publishes it. */
export type ResourceInfo = Content & { account?: { organization?: Organization } | null };

/** Which entries of a folder are wanted, under the names that both versions use. */
export interface ListingQuery {
  parent_id?: string | null;
  types?: readonly string[] | null;
  zpx_only: boolean;
  show_recalled: boolean;
}

/** Which document goes where. */
export interface DownloadOrder {
  documentUID: string;
  path: string;
  /** Milliseconds: when the copy on the device was fetched. */
  lastModified?: number | null;
  extraFields: RequestFields;
}

/** The storage requests of one API version. */
export interface StorageRequests {
  getPortals(scope: PortalScope, role: PortalRole): Operation<PortalRecord[]>;
  getContents(scope: PortalScope, query: ListingQuery): Operation<Content[]>;
  getResourceInfo(scope: PortalScope, type: ResourceType, uid: string): Operation<ResourceInfo>;
  download(scope: PortalScope, order: DownloadOrder): Operation<FileEntry>;
}

/** A download to a file, whose settings are made anew for every run. */
export function fileDownload(name: string, path: string, settings: () => RequestSettings): FileDownloadOperation {
  const ajaxSettingsFunction = (): RequestSettings => ({
    ...settings(),
    dataType: 'binary',
    xhrFields: { responseType: 'arraybuffer' },
  });
  return setProperties(new FileDownloadOperation(null, null, null, path), { name, ajaxSettingsFunction });
}
