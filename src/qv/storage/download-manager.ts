import { noop } from 'es-toolkit';
import { keepStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { APIError } from 'qv/api/api-error';
import type { RequestFields } from 'qv/api/network-operation';
import { namedOperation } from 'qv/api/promises';
import { StorageAPI } from 'qv/api/storage-api';
import { ResourceType } from 'qv/api/v2/resource-type';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Precondition } from 'qv/execution/operation';
import { OperationQueue } from 'qv/execution/operation-queue';
import { findOwner } from 'qv/storage/document-owner';
import { DownloadOperation } from 'qv/storage/download-operation';
import { FilePaths } from 'qv/storage/file-paths';
import { MEGABYTE, QuotaOperation } from 'qv/storage/quota-operation';

/** Further fields for the request, something that the download waits for, and whether nobody has asked for it. */
export type DownloadOptions = { preconditions?: Precondition; unattended?: boolean } | RequestFields;

const logger = getLogger('qv.library.DownloadManager');

const downloads = new OperationQueue<DownloadOperation>();
downloads.on(CollectionEvent.COLLECTION_CHANGE, () => logger.debug(`Downloads remaining: ${downloads.length}`));

/** The serialised jobs that wait for a sign-in, by realm and workflow. */
const pending: Record<string, Record<string, string>> = Object.create(null);

/** The queue through which every document is fetched, one at a time. */
export const DownloadManager = {
  DOWNLOADS_PATH: FilePaths.DOWNLOADS_PATH,
  downloads,
  pending,

  /** Queues a download, by default to a new file in the downloads folder. */
  download(
    user: Pick<Partial<User>, 'uid' | 'serverURL'>,
    account: Pick<Partial<Account>, 'uid'>,
    portalID: string | undefined,
    contentUID: string,
    dateUpdated?: number | null,
    downloadPath?: string | null,
    uriPath?: string | null,
    { preconditions, unattended = false, ...options }: DownloadOptions = {},
  ): DownloadOperation {
    keepStorage();
    const job = new DownloadOperation();
    Object.assign(job, {
      serverURL: uriPath ? undefined : user.serverURL,
      userID: user.uid,
      accountID: account.uid,
      portalID,
      contentUID,
      dateUpdated,
      uriPath,
      options,
      unattended,
    });
    job.downloadPath = downloadPath || `${FilePaths.DOWNLOADS_PATH}/${job.uid}`;
    if (preconditions) job.preconditions.push(preconditions as Precondition);
    if (Environment.isChrome()) job.preconditions.push(quotaFor(job));
    enqueue(job);
    return job;
  },

  findByID(uid: string | undefined): DownloadOperation | null {
    return downloads.find((job) => job.uid === uid);
  },

  cachePendingOperation(job: DownloadOperation, authWorkflowUid: string, realm: string): void {
    pending[realm] = { ...pending[realm], [authWorkflowUid]: job.serialize() };
  },

  /** Queues copies of the jobs that were parked under the realm. */
  executePendingOperation(realm: string): void {
    const parked = Object.values(pending[realm] ?? {});
    delete pending[realm];
    for (const text of parked) enqueue(DownloadOperation.deserialize(text));
  },
};

function enqueue(job: DownloadOperation): void {
  logger.debug(`Download ${job.uid} queued`);
  job.promise
    .done(() => logger.debug(`Download ${job.uid} completed`))
    .fail((failure: unknown) => {
      logger.error(`Download ${job.uid} failed`, failure);
      if (!(failure instanceof APIError) || failure.code !== APIError.AUTH_WORKFLOW) return;
      const { auth_workflow_uid = '', realm = '' } = typeof failure.context === 'object' ? failure.context : {};
      DownloadManager.cachePendingOperation(job, auth_workflow_uid, realm);
    });
  downloads.addItem(job);
}

/** The check that the browser has room for the document, whose size the server is asked for first. */
function quotaFor(job: DownloadOperation): QuotaOperation {
  const { portalID, contentUID, uriPath, unattended } = job;
  const quota = new QuotaOperation();
  if (uriPath) return Object.assign(quota, { requestedSpace: MEGABYTE });
  const learnSize = () => {
    const owner = findOwner(job);
    if (!owner) return undefined;
    const asked = $.Deferred<undefined>();
    StorageAPI.getResourceInfo(owner.user, owner.account, portalID, ResourceType.DOCUMENT, contentUID, unattended)
      .done(({ fileSize }) => {
        if (fileSize) quota.requestedSpace = Number(fileSize) + MEGABYTE;
      })
      .fail(noop)
      .always(() => asked.resolve(undefined));
    return asked.promise();
  };
  quota.preconditions.push(namedOperation('document-size', learnSize));
  return quota;
}
