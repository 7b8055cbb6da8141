import { pick } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import type { FileEntry } from 'platform/native/file-system';
import { setProperties } from 'platform/set-properties';
import { APIError, apiErrorIn } from 'qv/api/api-error';
import { FileDownloadOperation } from 'qv/api/filedownload-operation';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields } from 'qv/api/network-operation';
import { StorageAPI } from 'qv/api/storage-api';
import { Operation, type OperationPromise } from 'qv/execution/operation';
import { isUnfinished } from 'qv/execution/operation-queue';
import { chain, rejected, resolved } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { discardFile } from 'qv/library/library-files';
import { findOwner } from 'qv/storage/document-owner';
import { FileUtil } from 'qv/utils/file-util';
import { UidUtil } from 'qv/utils/uid-util';

/** A transfer writes the file itself, or hands over its bytes. */
type Delivery = FileEntry | ArrayBuffer;

const WRITE_TIMEOUT_MS = 20_000;
const WRITE_FAILURE = 'Could not save file';
const SERIALIZED = [
  'uid',
  'serverURL',
  'userID',
  'accountID',
  'portalID',
  'contentUID',
  'downloadPath',
  'dateUpdated',
] as const;

const logger = getLogger('qv.storage.DownloadOperation');

/** Fetches one document into a file. Resolves with `downloadPath`; progress comes as the byte counts. */
export class DownloadOperation extends Operation<string> {
  readonly uid: string;
  serverURL?: string;
  userID?: string;
  accountID?: string;
  portalID?: string;
  contentUID = '';
  downloadPath = '';
  /**
   * For a refresh, in milliseconds: the server's own date of the version that the device has or, if there is none, when that
   * was downloaded. Where the server has nothing later, the job fails with 304 or 204.
   */
  dateUpdated?: number | null;
  /** An address to fetch in place of asking the server's API. */
  uriPath?: string | null;
  /** Further fields for the request. */
  options: RequestFields = {};
  /** Whether the app fetches the document of its own accord. */
  unattended = false;
  /** When the file was asked for, in milliseconds. Whatever the server publishes later is not in it. */
  startedAt = 0;

  private transfer?: OperationPromise<Delivery>;

  constructor(uid = UidUtil.generateUID()) {
    super();
    this.uid = uid;
    this.name = `Download_${uid}`;
    this.executionFunction = () => this.download();
  }

  /** A new job with the serialised fields. */
  static deserialize(text: string): DownloadOperation {
    const fields: Pick<DownloadOperation, (typeof SERIALIZED)[number]> = JSON.parse(text);
    return setProperties(new DownloadOperation(fields.uid), fields);
  }

  serialize(): string {
    return JSON.stringify(pick(this, SERIALIZED));
  }

  /** Stops the transfer and deletes whatever it brought. A job that is over stays as it is. */
  override cancel(): void {
    if (!isUnfinished(this)) return;
    this.transfer?.cancel();
    if (this.transfer) discardFile(this.downloadPath);
    super.cancel();
  }

  private download(): JQuery.Promise<string> {
    const { downloadPath } = this;
    this.startedAt = Date.now();
    // A token that can no longer be renewed fails the request that finds out, and the next one signs in. A visitor's
    // would be refused again.
    const delivery = this.fetch().pipe(null, (failure: unknown) => {
      const isSignInDue = apiErrorIn(failure).code === APIError.INVALID_TOKEN && !findOwner(this)?.user.isPublic;
      return isSignInDue ? this.fetch() : rejected(failure);
    }) as JQuery.Promise<Delivery>;
    return chain(delivery, (file) =>
      file instanceof ArrayBuffer ? toDeferred(this.write(file)) : resolved(downloadPath),
    );
  }

  private fetch(): JQuery.Promise<Delivery> {
    this.transfer = this.startTransfer();
    return this.transfer ?? rejected('Cannot download without User');
  }

  private startTransfer(): OperationPromise<Delivery> | undefined {
    const { uriPath, portalID, contentUID, downloadPath, dateUpdated, options, unattended } = this;
    if (uriPath) {
      const request = { url: uriPath, type: HttpMethod.GET, headers: { responseType: 'arraybuffer' } };
      return new FileDownloadOperation<Delivery>(request, null, null, downloadPath).execute();
    }
    const owner = findOwner(this);
    if (!owner) return undefined;
    const { user, account } = owner;
    return StorageAPI.download(user, account, portalID, contentUID, downloadPath, dateUpdated, options, unattended);
  }

  private async write(bytes: ArrayBuffer): Promise<string> {
    const writer = await FileUtil.getFileWriter(this.downloadPath);
    const guard = setTimeout(() => writer.abort(), WRITE_TIMEOUT_MS);
    try {
      await writer.write(bytes);
    } catch (reason) {
      logger.warn(`${this.downloadPath} could not be written`, reason);
      return Promise.reject(WRITE_FAILURE);
    } finally {
      clearTimeout(guard);
    }
    if (this.status === Operation.STATUS_CANCELLED) await discardFile(this.downloadPath);
    return this.downloadPath;
  }
}
