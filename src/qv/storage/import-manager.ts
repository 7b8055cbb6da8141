import { getLogger } from 'platform/logging';
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { namedOperation } from 'qv/api/promises';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { CollectionEvent } from 'qv/events/collection-event';
import { isUnfinished, OperationQueue } from 'qv/execution/operation-queue';
import { Library } from 'qv/library/library';
import { isInLibrary, locationOf, newLocation } from 'qv/library/library-files';
import type { LibraryItem } from 'qv/library/library-item';
import { type DocumentIdentity, isSameDocument } from 'qv/library/library-record';
import { type Content, isOther } from 'qv/storage/content';
import { findOwner, identityOf } from 'qv/storage/document-owner';
import { DownloadManager } from 'qv/storage/download-manager';
import { FilePaths } from 'qv/storage/file-paths';
import { ImportOperation } from 'qv/storage/import-operation';
import { askForContent } from 'qv/storage/latest-content';

export interface ImportOptions {
  /** Nobody has asked for the document. */
  unattended?: boolean;
}

export interface RefreshOptions extends ImportOptions {
  /** The server's latest record of the document. Without it, the job asks for that. */
  content?: Content;
}

const CONSTRUCTION_KEY = Symbol('getInstance');

const logger = getLogger('qv.library.ImportManager');

/** The queue through which every server document enters the library. */
export class ImportManager {
  static readonly LIBRARY_PATH = FilePaths.LIBRARY_PATH;

  private static instance?: ImportManager;

  readonly libraryPath = FilePaths.LIBRARY_PATH;
  readonly imports = new OperationQueue<ImportOperation>();
  readonly downloads = DownloadManager.downloads;
  /** While the folder sync has imports outstanding, new ones go to the front. */
  syncInProgress = false;

  /** Use `getInstance`. */
  constructor(key?: symbol) {
    if (key !== CONSTRUCTION_KEY) {
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
    }
    this.imports.on(CollectionEvent.COLLECTION_CHANGE, () => logger.debug(`Imports remaining: ${this.imports.length}`));
    Library.getInstance().on(Library.COLLECTION_CHANGE, (_event, { kind, items: [item] }) => {
      if (kind === CollectionEvent.KIND_REMOVE) this.cancelJobs(item);
    });
  }

  static getInstance(): ImportManager {
    ImportManager.instance ??= new ImportManager(CONSTRUCTION_KEY);
    return ImportManager.instance;
  }

  /** Queues a document, unless it is queued for that account already. `uriPath` is an address to fetch it from. */
  import(
    user: User,
    account: Pick<Account, 'uid'>,
    content: Content,
    uriPath?: string | null,
    { unattended }: ImportOptions = {},
  ): ImportOperation {
    const { portalID, uid } = content;
    const queued = this.findJob(identityOf(user, account, content));
    if (queued && isUnfinished(queued)) return queued;
    const download = DownloadManager.download(user, account, portalID, uid, undefined, null, uriPath, { unattended });
    return this.enqueue(new ImportOperation(content, download, newLocation()), 'Import', this.syncInProgress);
  }

  /**
   * Fetches a document anew, ahead of other imports. Given a date, the job fails with status 304 or 204 if the copy is
   * up to date: the server has nothing later, or sends the file that the device has.
   */
  refresh(
    item: LibraryItem,
    dateModified: number | null = item.downloadedAt?.valueOf() ?? null,
    appServiceResource: AppServiceResource | null = null,
    { content, unattended }: RefreshOptions = {},
  ): ImportOperation {
    const { serverURL, userID, accountID, portalID, id, directoryPath, fileName, path } = item;
    const location = isInLibrary(directoryPath) && fileName ? { directoryPath, fileName } : locationOf(path);
    const [user, account] = [{ uid: userID, serverURL }, { uid: accountID }];
    // Asked before the download, the server's record can't be of a later version than the file.
    const learnVersion = async () => {
      const owner = findOwner(item);
      // If the user has to sign in first, the download sees to that.
      const latest = await (owner && askForContent(owner, item.content, true));
      job.latest = latest;
      // Unlike the date of the download, the server's own date of the version needs no clock of the device.
      if (dateModified) download.dateUpdated = 1000 * Number(item.metadataObject.content?.dateModified) || dateModified;
      // The server may also have gone back to an earlier version, which it would not send for that date.
      if (latest && (item.isOlderThan(latest) || isOther(latest, item.content))) download.dateUpdated = null;
    };
    const preconditions = content ? undefined : namedOperation('latest-content', learnVersion);
    const options = { unattended, preconditions };
    const download = DownloadManager.download(user, account, portalID, id, dateModified, null, null, options);
    const job = new ImportOperation(content ?? item.content, download, location ?? newLocation());
    job.appServiceResource = appServiceResource;
    job.latest = content;
    return this.enqueue(job, 'Refresh Import', true);
  }

  /** The first job for the document, whoever it is for. */
  findByID(contentUID: string | undefined): ImportOperation | null {
    return this.imports.find((job) => job.content.uid === contentUID);
  }

  /** The first job for one account's copy of a document. */
  findJob(identity: DocumentIdentity): ImportOperation | null {
    return this.imports.find((job) => isSameDocument(job.identity, identity));
  }

  /** A later version that is on its way would bring a removed document back. It may have been asked for twice. */
  private cancelJobs(identity: DocumentIdentity): void {
    const jobs = this.imports.toArray().filter((job) => isSameDocument(job.identity, identity));
    // The last job goes first: cancelling the one that is running would start the next.
    for (const job of jobs.reverse()) job.cancel();
  }

  private enqueue(job: ImportOperation, kind: string, atFront: boolean): ImportOperation {
    logger.debug(`${kind} ${job.uid} queued`);
    job.promise.done(() => logger.debug(`Import ${job.uid} complete`));
    this.imports.addItemAt(atFront ? 0 : this.imports.length, job);
    return job;
  }
}
