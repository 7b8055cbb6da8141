import { onThisDevice } from 'platform/device-storage';
import { isSameServer } from 'qv/api/same-server';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import { EventSource, type EventType } from 'qv/events/event-source';
import { chain } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { type Condition, LibraryDatabaseIndexedDB } from 'qv/library/library-database-indexed-db';
import { eraseDocument } from 'qv/library/library-files';
import { LibraryItem } from 'qv/library/library-item';
import { isReadable, type Reader, storeReaders } from 'qv/library/library-readers';
import { type DocumentIdentity, type LibraryRecord, type RecordPatch, SAMPLES_ID } from 'qv/library/library-record';
import type { LibrarySort } from 'qv/library/library-sort';
import { FileUtil } from 'qv/utils/file-util';

export interface LibraryOptions {
  db?: LibraryDatabaseIndexedDB;
  /** Together, these two choose another store, whose name is also its database's. */
  objStoreName?: string;
  dbName?: string;
  /** Leaves it to the caller to call `initializeDatabase`. */
  deferInit?: boolean;
}

/** A change as the other tabs hear of it. */
interface Notice {
  kind: CollectionEventKind;
  record: LibraryRecord & { dbID?: number };
}

/** An insertion, update or removal of one item. */
export type LibraryChange = CollectionEvent<LibraryItem> & { items: [LibraryItem]; changed?: object };

/**
 * The documents on the device. It announces every change of them, also those that other tabs make, and is the switchboard
 * through which any part of the app has a document opened or closed.
 */
export class Library extends EventSource {
  /** Raised while `openLibraryItem` is still the previous item. `refresh` asks for a sync with the server. */
  static readonly EVENT_OPEN_DOCUMENT: EventType<
    [item: LibraryItem, refresh: boolean, resource: AppServiceResource | null]
  > = 'openDocument';
  static readonly EVENT_CLOSE_DOCUMENT: EventType<[forget: boolean, item: LibraryItem | null]> = 'closeDocument';
  static readonly COLLECTION_CHANGE: EventType<[change: LibraryChange]> = 'collectionChange';
  /** Raised only in the tab that has removed the item. Its files may still be there. */
  static readonly EVENT_REMOVE: EventType<[item: LibraryItem]> = 'remove';
  /** Other users have signed in or out, so other documents may be shown than before. */
  static readonly EVENT_READERS_CHANGE: EventType = 'readersChange';
  static readonly SAMPLES_ID = SAMPLES_ID;

  private static instance?: Library;

  /** The document that was opened last, until it is removed. */
  openLibraryItem: LibraryItem | null = null;

  private readonly db: LibraryDatabaseIndexedDB;
  private readonly otherTabs: BroadcastChannel;

  constructor({ db, objStoreName, dbName, deferInit }: LibraryOptions = {}) {
    super();
    const store = (dbName && objStoreName) || LibraryDatabaseIndexedDB.OBJECT_STORE_NAME;
    this.db = db ?? new LibraryDatabaseIndexedDB({ library: this, objStoreName: store });
    this.otherTabs = new BroadcastChannel(onThisDevice(`orlani-library-${store}`));
    this.otherTabs.onmessage = ({ data: { kind, record } }: MessageEvent<Notice>) =>
      this.follow(kind, new LibraryItem({ ...record, library: this }));
    if (!deferInit) this.initializeDatabase();
  }

  /** The options count on the first call only. */
  static getInstance(options?: LibraryOptions): Library {
    Library.instance ??= new Library(options);
    return Library.instance;
  }

  initializeDatabase(): JQuery.Promise<unknown> {
    return this.db.initialize();
  }

  /** A document that may not be opened, such as one that has expired, gives way to the home screen instead. */
  openDocument(item: LibraryItem, refresh = true, appServiceResource: AppServiceResource | null = null): void {
    if (!item.onDisk) {
      this.closeDocument(true);
      return;
    }
    // The clock may have been ahead when the document came.
    item.openedAt = Math.max(Date.now(), Number(item.downloadedAt));
    this.trigger(Library.EVENT_OPEN_DOCUMENT, item, refresh, appServiceResource);
    this.openLibraryItem = item;
  }

  closeDocument(forget = false): void {
    this.trigger(Library.EVENT_CLOSE_DOCUMENT, forget, this.openLibraryItem);
    if (forget) this.openLibraryItem = null;
  }

  /** Shows the open document anew, after another of its files has been selected. */
  reopenDocument(item: LibraryItem, appServiceResource?: AppServiceResource | null): void {
    this.closeDocument();
    this.openDocument(item, false, appServiceResource);
  }

  /** Closes a document that has expired, or that another tab has removed, recalled, or hidden by signing its user out. */
  async recheckOpenDocument(): Promise<void> {
    const open = this.openLibraryItem;
    if (!open) return;
    const readable = open.expired ? [] : await this.findByID(open.id, open.serverURL, open.userID);
    const isReadable = readable.some((item) => !item.recalled && this.isOpen(item));
    if (this.openLibraryItem === open && !isReadable) this.closeDocument(true);
  }

  /** Whether the item stands for the record of the open document. Another account's copy does not. */
  isOpen(item: LibraryItem): boolean {
    const open = this.openLibraryItem;
    return open === item || (item._dbID !== undefined && open?._dbID === item._dbID);
  }

  /** With the id alone, at most one item is found. */
  findByID(id: string, serverURL?: string | null, userID?: string | null): JQuery.Promise<LibraryItem[]> {
    return this.findItems([{ id }, serverURL ? { serverURL } : {}, userID ? { userID } : {}]);
  }

  findByUserID(serverURL: string, userID: string, accountID?: string | null): JQuery.Promise<LibraryItem[]> {
    return this.findOnServer(serverURL, [{ userID }, accountID ? { accountID } : {}]);
  }

  /** On any server. */
  findByAccountID(accountID: string): JQuery.Promise<LibraryItem[]> {
    return this.findItems([{ accountID }]);
  }

  /** One account's own copy of a document. */
  findCopy(identity: DocumentIdentity): JQuery.Promise<LibraryItem | undefined> {
    const { userID, accountID, portalID, id } = identity;
    const copies = this.findOnServer(identity.serverURL, [{ userID }, { accountID }, { portalID }, { id }]);
    return chain(copies, ([copy]) => copy);
  }

  /** Only documents that may be shown. */
  findItems(conditions?: readonly Condition[] | null, sort?: LibrarySort | null): JQuery.Promise<LibraryItem[]> {
    return chain(this.db.findItems(conditions, sort), (items) => items.filter(isReadable()));
  }

  /** Also the documents that are hidden, for whoever clears up or keeps copies up to date. */
  findStoredItems(conditions?: readonly Condition[] | null): JQuery.Promise<LibraryItem[]> {
    return this.db.findItems(conditions);
  }

  /** Hides the private documents of all other users. */
  showDocumentsOf(users: readonly Reader[]): void {
    if (storeReaders(users)) this.trigger(Library.EVENT_READERS_CHANGE);
  }

  /** Stores the item as a new record, and resolves with the key, which the item has by then. */
  insertItem(item: LibraryItem): JQuery.Promise<number> {
    const record = item.toJSON();
    const insertion = this.db.insertItem(item).done((dbID) => item.set({ dbID }));
    item.followWrite(() => chain(insertion, () => record));
    return insertion.done(() => this.announce(CollectionEvent.KIND_INSERT, item));
  }

  /** Writes the item's whole record, over whatever others have stored since it was read. */
  updateItem(item: LibraryItem, changes?: object): JQuery.Promise<unknown> {
    const record = item.toJSON();
    return item
      .followWrite(() => chain(this.db.updateItem(item), () => record))
      .done(() => this.announce(CollectionEvent.KIND_UPDATE, item, changes));
  }

  /** How items save themselves: writes the patch alone, and brings the item up to date with the rest. */
  patchItem(item: LibraryItem, patch: RecordPatch): JQuery.Promise<unknown> {
    const hasEntries = Object.keys(patch.entries).length > 0;
    return item
      .followWrite(() => this.db.patchItem(item, patch))
      .done(() => {
        const changes = hasEntries ? { ...patch.fields, metadata: item.metadata } : patch.fields;
        this.announce(CollectionEvent.KIND_UPDATE, item, changes);
      });
  }

  /** Deletes the record, closes the document if it is open, and then deletes its files. */
  removeItem(item: LibraryItem): JQuery.Promise<void> {
    return chain(this.db.removeItem(item), () => {
      this.announce(CollectionEvent.KIND_REMOVE, item);
      this.trigger(Library.EVENT_REMOVE, item);
      return toDeferred(eraseDocument(item.directoryPath, item.paths));
    });
  }

  removeFile(path: string): JQuery.Promise<void> {
    return FileUtil.removeFileByPath(path);
  }

  /** Deletes the files of a withdrawn document, and then marks its record, which a full device may refuse. */
  removeFiles(item: LibraryItem): JQuery.Promise<unknown> {
    return chain(toDeferred(eraseDocument(item.directoryPath, item.paths)), () => {
      item.path = null;
      item.recalled = true;
      return this.updateItem(item, { path: null, recalled: true });
    });
  }

  /**
   * Documents may have been stored under another spelling of the address. Hidden ones count: their owner's sync goes on, and
   * would fetch them a second time.
   */
  private findOnServer(serverURL: string | undefined, conditions: Condition[]): JQuery.Promise<LibraryItem[]> {
    return chain(this.findStoredItems(conditions), (items) =>
      items.filter((item) => isSameServer(item, { serverURL })),
    );
  }

  private announce(kind: CollectionEventKind, item: LibraryItem, changed?: object): void {
    this.otherTabs.postMessage({ kind, record: { ...item.toJSON(), dbID: item._dbID } } satisfies Notice);
    this.follow(kind, item, changed);
  }

  /** What a change means for this tab, whichever has made it. */
  private follow(kind: CollectionEventKind, item: LibraryItem, changed?: object): void {
    const open = this.isOpen(item) ? this.openLibraryItem : null;
    if (kind === CollectionEvent.KIND_REMOVE) {
      item.onDisk = false;
      if (open) {
        open.onDisk = false;
        this.closeDocument(true);
      }
    } else if (open !== item) {
      open?.adopt(item.toJSON());
    }
    const change = Object.assign(new CollectionEvent<LibraryItem>(kind), { items: [item] as [LibraryItem], changed });
    this.trigger(Library.COLLECTION_CHANGE, change);
  }
}
