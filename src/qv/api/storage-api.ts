import type { FileEntry } from 'platform/native/file-system';
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { API } from 'qv/api/api';
import type { RequestFields } from 'qv/api/network-operation';
import type { PortalRecord, PortalScope, ResourceInfo, StorageRequests } from 'qv/api/storage-requests';
import { StorageAPIV1 } from 'qv/api/v1/storage-api-v1';
import type { ResourceType } from 'qv/api/v2/resource-type';
import { StorageAPIV2 } from 'qv/api/v2/storage-api-v2';
import type { Operation, OperationPromise } from 'qv/execution/operation';
import type { Content } from 'qv/storage/content';
import { type PortalRole, PortalRoles } from 'qv/storage/portal-roles';

function call<Result>(
  name: string,
  scope: PortalScope,
  request: (requests: StorageRequests) => Operation<Result>,
): OperationPromise<Result> {
  return API.call(name, scope, (api) =>
    request(api.version === '1' ? new StorageAPIV1(api) : new StorageAPIV2(api)).execute(),
  );
}

function listFolder(
  scope: PortalScope,
  parentID?: string | null,
  types?: readonly string[] | null,
  zpxOnly = true,
  showRecalled = true,
): OperationPromise<Content[]> {
  const query = { show_recalled: showRecalled, zpx_only: zpxOnly, parent_id: parentID || null, types };
  return call('getContents', scope, (requests) => requests.getContents(scope, query));
}

/** What a server of either version offers an account. Cancelling a promise stops its request. */
export const StorageAPI = {
  getPortals(user: User, account: Account, role?: PortalRole | null): OperationPromise<PortalRecord[]> {
    const scope = { user, account };
    return call('getPortals', scope, (requests) => requests.getPortals(scope, role ?? PortalRoles.ROLE_CREATION));
  },

  /** The entries of a folder, or of the portal's top when there is no parent. `types` are file extensions. */
  getContents(
    user: User,
    account: Account,
    portal: string | undefined,
    parentID?: string | null,
    types?: readonly string[] | null,
    zpxOnly?: boolean,
    showRecalled?: boolean,
    unattended = false,
  ): OperationPromise<Content[]> {
    return listFolder({ user, account, portal, unattended }, parentID, types, zpxOnly, showRecalled);
  },

  /** `getContents` for the sync, which the user did not start. */
  getContentsForSync(
    user: User,
    account: Account,
    portal: string | undefined,
    parentID?: string | null,
    types?: readonly string[] | null,
  ): OperationPromise<Content[]> {
    return listFolder({ user, account, portal, unattended: true }, parentID, types);
  },

  /** Fails on a version-1 server. */
  getResourceInfo(
    user: User,
    account: Account,
    portal: string | undefined,
    type: ResourceType,
    uid: string,
    unattended = false,
    signal?: AbortSignal,
  ): OperationPromise<ResourceInfo> {
    const scope = { user, account, portal, unattended, signal };
    return call('getResourceInfo', scope, (requests) => requests.getResourceInfo(scope, type, uid));
  },

  /**
   * Writes a document to `path`. Given the date of the device's copy in milliseconds, it fails with status 304 or 204
   * when that copy is up to date. Progress comes as the byte counts and the abortable transfer.
   */
  download(
    user: User,
    account: Account,
    portal: string | undefined,
    documentUID: string,
    path: string,
    lastModified?: number | null,
    extraFields: RequestFields = {},
    unattended = false,
  ): OperationPromise<FileEntry> {
    const scope = { user, account, portal, unattended, explainsSilence: true };
    return call('download', scope, (requests) =>
      requests.download(scope, { documentUID, path, lastModified, extraFields }),
    );
  },
};
