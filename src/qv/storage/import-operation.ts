import { onThisDevice } from 'platform/device-storage';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { getLogger } from 'platform/logging';
import type { FileEntry } from 'platform/native/file-system';
import { $ } from 'platform/page';
import { takeLock } from 'platform/tab-lock';
import { Cancel } from 'qv/api/cancel';
import { HttpError, UpToDate } from 'qv/api/http-error';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { OrlaniData } from 'qv/data/orlani-data';
import { ViewType } from 'qv/data/view-type';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Operation } from 'qv/execution/operation';
import { isUnfinished } from 'qv/execution/operation-queue';
import { lifetime } from 'qv/library/expiry';
import { Library, type LibraryChange } from 'qv/library/library';
import { discardFile, eraseDocument, type FileLocation, findSameFile, isInLibrary } from 'qv/library/library-files';
import { LibraryItem } from 'qv/library/library-item';
import { type DocumentIdentity, markOf } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';
import { type DocumentOwner, findOwner } from 'qv/storage/document-owner';
import type { DownloadOperation } from 'qv/storage/download-operation';
import { latestContent } from 'qv/storage/latest-content';
import { isSupportedViewType } from 'qv/storage/supported-view-types';
import { Alert } from 'qv/ui/alert';
import { FileUtil } from 'qv/utils/file-util';
import { getString } from 'qv/utils/localization-string-handler';
import { UidUtil } from 'qv/utils/uid-util';
import { ExpirationUnit } from 'qv/veveravod/publisher/publish/expiration-unit';

/** What the downloaded file says about itself. */
type Description = Partial<Pick<DocumentRecord, 'title' | 'expirationTime' | 'expirationUnit'>> & {
  viewType: ViewType;
};

/** Held while a download enters the library, which takes a moment. */
const STORING = onThisDevice('orlani-import');
const STORING_PATIENCE_MS = 10_000;
const TEMPLATE = 'zpt';
const DOCUMENT = 'zpx';
const UPDATE_BUTTON = 0;
const LATER_BUTTON = -1;

const logger = getLogger('qv.library.ImportManager');

/**
 * Turns a download into a new or updated library item, with which it resolves. Nothing in the library is touched until
 * the file has proved readable, and an import that fails or is cancelled leaves no file behind.
 */
export class ImportOperation extends Operation<LibraryItem> {
  static readonly ERROR_UNSUPPORTED_VIEW_TYPE = 'Unsupported View Type';

  readonly uid = UidUtil.generateUID();
  override name = `Import_${this.uid}`;
  /** In milliseconds. */
  readonly queuedAt = Date.now();
  readonly serverURL?: string;
  readonly userID?: string;
  readonly accountID?: string;
  readonly portalID?: string;
  readonly downloadID: string;
  readonly downloadPath: string;
  /** Where the file goes, unless the document has a folder already. */
  readonly directoryPath: string;
  readonly fileName: string;
  readonly uriPath?: string | null;
  /** For a refresh: when the device's copy was downloaded, in milliseconds. */
  readonly contentDateModified?: number | null;
  /** The server's record of the version that is being fetched, once that is known. */
  latest?: Content;
  /** For a refresh: the link that opened the document, with which it is opened again. */
  appServiceResource: AppServiceResource | null = null;

  private readonly library = Library.getInstance();

  constructor(
    public content: Content,
    private readonly download: DownloadOperation,
    location: FileLocation,
  ) {
    super();
    this.serverURL = download.serverURL;
    this.userID = download.userID;
    this.accountID = download.accountID;
    this.portalID = download.portalID;
    this.downloadID = download.uid;
    this.downloadPath = download.downloadPath;
    this.uriPath = download.uriPath;
    this.contentDateModified = download.dateUpdated;
    this.directoryPath = location.directoryPath;
    this.fileName = location.fileName;
    // A link gives no more than the document's uid.
    if (content.versionUid || content.dateModified || download.uriPath) this.latest = content;
    this.executionFunction = () => this.importWithProgress();
    download.on(
      PropertyChangeEvent.PROPERTY_CHANGE,
      () => {
        if (download.status === Operation.STATUS_CANCELLED) this.cancel();
        // Until its turn came, a document that won't arrive would pass for one that is on its way.
        if (download.status === Operation.STATUS_REJECTED) this.execute();
      },
      this,
    );
  }

  get identity(): DocumentIdentity {
    const { serverURL, userID, accountID, portalID } = this;
    return { serverURL, userID, accountID, portalID, id: this.content.uid };
  }

  /** Cancels the download too. A job that is over stays as it is. */
  override cancel(): void {
    if (!isUnfinished(this)) return;
    super.cancel();
    this.dropDownload();
  }

  /** Whatever the server says, only these two extensions get into the file's path. */
  private get extension(): string {
    return this.content.extension === TEMPLATE ? TEMPLATE : DOCUMENT;
  }

  private importWithProgress(): JQuery.Promise<LibraryItem> {
    const outcome = $.Deferred<LibraryItem>();
    this.download.promise.progress((progress) => outcome.notify(progress));
    this.importDownload().then(outcome.resolve, async (failure) => {
      await this.dropDownload();
      outcome.reject(failure);
    });
    return outcome.promise();
  }

  private async importDownload(): Promise<LibraryItem> {
    const owner = findOwner(this);
    if (!owner) throw new HttpError('403');
    await this.download.promise;
    this.latest ??= await this.findRecord(owner);
    const description = await this.describeFile();

    const known = await this.findExisting();
    // A parameter set on show has a file of its own, which its screen brings up to date afterwards.
    const isOpen = known && this.library.isOpen(known) && !this.library.openLibraryItem?.shownParameterSet;
    const isOnScreen = Boolean(isOpen && !(await this.isFileOf(known)));
    if (known && isOnScreen && !known.expired) {
      this.throwIfCancelled();
      if (!(await confirmUpdate(known))) return Promise.reject();
    }
    const { item, isNews } = await this.store(owner.user.serverURL, description, isOnScreen);
    // Another tab may have stored the same file while the user was asked.
    if (isOnScreen) this.library.openDocument(item, false, this.appServiceResource);
    else if (!isNews && this.contentDateModified) throw new UpToDate();
    return item;
  }

  /**
   * Asked only after the download, the server's record may be of a later version than the file. So the date of one that was
   * not known before counts only if it is no later than the download's start.
   */
  private async findRecord(owner: DocumentOwner): Promise<Content | undefined> {
    const latest = await latestContent(owner, this.content, this.download.unattended);
    const isLate = latest && 1000 * Number(latest.dateModified) > this.download.startedAt;
    return isLate && markOf(latest) !== markOf(this.content) ? { ...latest, dateModified: undefined } : latest;
  }

  /**
   * Whether the download is the file that the device has, and that the item's record is about: an update may have been cut
   * off between the two. A set of parameters has files of its own.
   */
  private async isFileOf({ content, path, templates, selectedTemplateIndex }: LibraryItem): Promise<boolean> {
    const own = this.extension === TEMPLATE ? templates[selectedTemplateIndex]?.path : path;
    return content.fileSize === this.content.fileSize && Boolean(await findSameFile(own, this.downloadPath));
  }

  /** Fails for a file that this app could not open or keep. */
  private async describeFile(): Promise<Description> {
    const { size: fileSize, fullPath } = await FileUtil.getFile(this.downloadPath);
    if (fileSize === 0) throw new Error('The file is empty');
    this.throwIfCancelled();
    const read = await OrlaniData.getDocumentByPath(fullPath);
    this.content = { ...this.content, versionUid: undefined, dateModified: undefined, ...this.latest, fileSize };
    // A template only has to be readable. Its title and expiry are for the documents that are made from it.
    const record: Partial<DocumentRecord> = this.extension === TEMPLATE ? {} : read;
    const viewType = ViewType.fromZPXViewType(record.viewType ?? this.content.view_type);
    if (!isSupportedViewType(viewType)) throw ImportOperation.ERROR_UNSUPPORTED_VIEW_TYPE;
    const { title, expirationTime, expirationUnit } = record;
    const expires = lifetime(expirationTime, expirationUnit) > 0;
    return { title, viewType, expirationTime, expirationUnit: expires ? expirationUnit : ExpirationUnit.OFF };
  }

  /** Two tabs that fetch one document take turns, or each would find no copy and add one. */
  private async store(serverURL: string, description: Description, isOnScreen: boolean) {
    const release = await takeLock(STORING, STORING_PATIENCE_MS);
    try {
      const existing = await this.findExisting();
      const isSameFile = existing && (await this.isFileOf(existing));
      this.throwIfCancelled();
      if (isOnScreen) this.library.closeDocument();
      if (existing && isSameFile) return { item: await this.renew(existing, description), isNews: false };
      const item = await (existing ? this.update(existing, description) : this.insert(serverURL, description));
      return { item, isNews: true };
    } finally {
      release();
    }
  }

  private async findExisting(): Promise<LibraryItem | undefined> {
    return this.uriPath ? (await this.library.findByID(this.content.uid)).at(0) : this.library.findCopy(this.identity);
  }

  private async insert(serverURL: string, { title, ...description }: Description): Promise<LibraryItem> {
    const { content, directoryPath, library } = this;
    try {
      const file = await this.moveInto(directoryPath);
      this.throwIfCancelled();
      const item = new LibraryItem({
        ...this.identity,
        library,
        content,
        serverURL,
        directoryPath,
        title: content.displayName || title,
        versionUID: content.versionUid,
        downloadedAt: this.download.startedAt,
        ...description,
      });
      item.addFile(file);
      logger.debug(`Adding Library item: ${file.fullPath}`);
      await library.insertItem(item);
      return item;
    } catch (failure) {
      await eraseDocument(directoryPath, []);
      throw failure;
    }
  }

  /** Keeps the file and all that the user has made of it, for another lifetime. Only the server's record may be new. */
  private async renew(item: LibraryItem, { expirationTime, expirationUnit }: Description): Promise<LibraryItem> {
    const { content, latest } = this;
    const period = lifetime(expirationTime, expirationUnit);
    const expires = period && this.download.startedAt + period;
    if (latest) {
      // After an update, the title is the document's own.
      if (item.title === item.content.displayName) item.title = content.displayName;
      Object.assign(item, { content, versionUID: content.versionUid || item.versionUID });
    }
    Object.assign(item, { recalled: false, expires });
    await item.save();
    await discardFile(this.downloadPath);
    return item;
  }

  /** Once the file has moved there is no way back, since it may have taken the place of the old one. */
  private async update(item: LibraryItem, description: Description): Promise<LibraryItem> {
    const directoryPath = isInLibrary(item.directoryPath) ? item.directoryPath : this.directoryPath;
    const file = await this.moveInto(directoryPath);
    const { content, extension } = this;
    const downloadedAt = this.download.startedAt;
    const { path: oldPath } = item;
    if (content.versionUid) item.versionUID = content.versionUid;
    // A recall has deleted all of the document's files.
    if (item.recalled) Object.assign(item, { files: [], templates: [] });
    Object.assign(item, { content, directoryPath, recalled: false, downloadedAt }, description);
    const listed = (extension === TEMPLATE ? item.templates : item.files).findIndex(
      ({ path }) => path === file.fullPath,
    );
    const selected = extension === TEMPLATE ? item.selectedTemplateIndex : item.selectedFileIndex;
    item.replaceFileAt(listed >= 0 ? listed : selected, file);

    logger.debug(`Updating Library item ${file.fullPath}`);
    try {
      await item.save();
    } catch (failure) {
      const wasRemoved = !(await this.findExisting());
      if (wasRemoved) await eraseDocument(directoryPath, []);
      throw failure;
    }
    if (isInLibrary(oldPath) && !item.paths.includes(oldPath)) await discardFile(oldPath);
    return item;
  }

  private moveInto(directoryPath: string): JQuery.Promise<FileEntry> {
    const ending = `.${this.extension}`;
    const name = this.fileName.endsWith(ending) ? this.fileName : this.fileName + ending;
    return FileUtil.moveFile(this.downloadPath, `${directoryPath}/${name}`);
  }

  private throwIfCancelled(): void {
    if (this.status === Operation.STATUS_CANCELLED) throw new Cancel();
  }

  private dropDownload(): Promise<void> {
    this.download.off(PropertyChangeEvent.PROPERTY_CHANGE, null, this).cancel();
    return discardFile(this.downloadPath);
  }
}

/**
 * Asks whether a new version may take the place of the document on screen. The question leaves with the document, should
 * that be removed meanwhile.
 */
export async function confirmUpdate({ _dbID }: LibraryItem): Promise<boolean> {
  const library = Library.getInstance();
  const answer = $.Deferred<number>();
  const onChange = (_event: Event, { kind, items: [item] }: LibraryChange) => {
    if (kind === CollectionEvent.KIND_REMOVE && item._dbID === _dbID) answer.resolve(LATER_BUTTON);
  };
  library.on(Library.COLLECTION_CHANGE, onChange);
  Alert.show({
    title: getString('veveravod_client.Update Complete'),
    message: getString('veveravod_client.Update Confirmation'),
    cancelButton: getString('veveravod_client.Later'),
    otherButtons: [getString('veveravod_client.Update')],
    blockEvents: true,
    closeHandler: (button) => answer.resolve(button),
    until: answer,
  });
  const button = await answer;
  library.off(Library.COLLECTION_CHANGE, onChange);
  return button === UPDATE_BUTTON;
}
