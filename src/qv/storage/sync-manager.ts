import { delay, Mutex, once } from 'es-toolkit';
import { onThisDevice } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { ConnectionType } from 'platform/native/plugins';
import { takeLock } from 'platform/tab-lock';
import { AccountManager, type AccountSync } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { isSameServer } from 'qv/api/same-server';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { isNewer } from 'qv/storage/content';
import type { DocumentOwner } from 'qv/storage/document-owner';
import type { FolderListing } from 'qv/storage/folder-plan';
import { type ChangeMemory, FolderWalk } from 'qv/storage/folder-walk';
import { ImportManager } from 'qv/storage/import-manager';
import { folderKey, folderUID, SyncItem, type SyncItemData } from 'qv/storage/sync-item';
import { readSyncSettings, SYNC_SETTINGS_KEY, writeSyncSettings } from 'qv/storage/sync-settings';

/** A device that doesn't tell its connection has no other. */
const UNMETERED: readonly (ConnectionType | undefined)[] = [ConnectionType.WIFI, ConnectionType.ETHERNET, undefined];

/** Held by the tab that syncs. The next one then finds that the documents are there. */
const SYNCING = onThisDevice('orlani-sync');
/** Longer downloads are no reason to let a folder wait that has just been followed. */
const TURN_PATIENCE_MS = 10_000;

/** How long the folders that the server has listed wait for the others. */
const PATIENCE_MS = 10_000;

const logger = getLogger('qv.library.SyncManager');

/** Tells a user's folders, or those of one of the user's accounts. */
function isFolderOf({ serverURL, uid }: Pick<User, 'serverURL' | 'uid'>, accountUID?: string | null) {
  return (folder: SyncItemData) =>
    folder.userUID === uid && (!accountUID || folder.accountUID === accountUID) && isSameServer(folder, { serverURL });
}

const isSameAccount = (first: SyncItemData, second: SyncItemData) =>
  first.userUID === second.userUID && first.accountUID === second.accountUID && isSameServer(first, second);

/** Keeps the library in step with the server folders that are followed. It keeps no list of its own. */
export class SyncManager implements AccountSync {
  static readonly LOCAL_STORAGE_KEY = SYNC_SETTINGS_KEY;

  private static instance?: SyncManager;

  /** Walks take turns at the library, so that none removes a document that another has just counted on. */
  private readonly turn = new Mutex();
  private readonly importManager = ImportManager.getInstance();
  private runningSyncs = 0;
  /** What gives up the lock on syncing, which all of this tab's syncs share. */
  private release?: Promise<() => void>;
  /**
   * Whatever was still queued when the connection broke has failed. The start-up's own sync comes first, as an earlier one
   * would load the accounts before their tokens and latest changes are there.
   */
  private readonly followConnection = once(() => addEventListener('online', () => this.sync()));

  private constructor() {
    const { imports } = this.importManager;
    imports.on(CollectionEvent.COLLECTION_CHANGE, () => {
      if (imports.length === 0) this.importManager.syncInProgress = false;
      this.releaseWhenIdle();
    });
    Library.getInstance().on(Library.EVENT_REMOVE, (_event, item) => this.noteRemoval(item));
  }

  static getInstance(): SyncManager {
    SyncManager.instance ??= new SyncManager();
    return SyncManager.instance;
  }

  /** Follows a folder. */
  static addSyncItem(item: SyncItemData, sync = true): void {
    const manager = SyncManager.getInstance();
    const matches = manager.matchingFunction(item);
    if (!SyncManager.isSyncItem(item)) manager.syncItems = [...manager.syncItems, item];
    manager.excludedItems = manager.excludedItems.filter((excluded) => !matches(excluded));
    if (sync) manager.sync();
  }

  /** Stops following a folder, also one that a portal lists. Its documents stay. */
  static removeSyncItem(item: SyncItemData): void {
    const manager = SyncManager.getInstance();
    const matches = manager.matchingFunction(item);
    const isOther = (other: SyncItemData) => !matches(other);
    manager.excludedItems = [...manager.excludedItems.filter(isOther), { ...item, contents: [] }];
    manager.syncItems = manager.syncItems.filter(isOther);
  }

  static isSyncItem(item: SyncItemData): boolean {
    const manager = SyncManager.getInstance();
    return manager.syncItems.some(manager.matchingFunction(item));
  }

  /** The folders that the user chose, and those that the portals list and the user hasn't refused. */
  get syncItems(): SyncItem[] {
    const automatic = this.autoSyncItems;
    const stored = readSyncSettings().included.map(SyncItem.fromObject);
    const isKept = (item: SyncItem) =>
      item.isManual || !this.ownerOf(item) || automatic.some(this.matchingFunction(item));
    const kept = stored.filter(isKept);
    const known = [...kept, ...this.excludedItems];
    return [...kept, ...automatic.filter((item) => !known.some(this.matchingFunction(item)))];
  }

  set syncItems(included: readonly SyncItemData[]) {
    writeSyncSettings({ included });
  }

  get autoSyncItems(): SyncItem[] {
    return AccountManager.getInstance().accounts.flatMap(({ user, account }) =>
      (account.portals ?? []).flatMap((portal) =>
        portal.sync_folders.map((folder) =>
          SyncItem.fromObject({
            title: folder.title,
            uid: folderUID(folder),
            portalUID: portal.uid,
            accountUID: account.uid,
            userUID: user.uid,
            serverURL: user.serverURL,
          }),
        ),
      ),
    );
  }

  get excludedItems(): SyncItem[] {
    return readSyncSettings().excluded.map(SyncItem.fromObject);
  }

  set excludedItems(excluded: readonly SyncItemData[]) {
    writeSyncSettings({ excluded });
  }

  get isWaitingForWifi(): boolean {
    return readSyncSettings().wifiOnly && !Environment.isChrome() && !UNMETERED.includes(native.connection?.type);
  }

  /** The test for "the same folder of the same account". Settings of old may not name the portal. */
  matchingFunction(item: SyncItemData): (other: SyncItemData) => boolean {
    const key = folderKey(item);
    return (other) => folderKey({ portalUID: item.portalUID, ...other }) === key && isSameAccount(item, other);
  }

  /** Forgets everything about an account's folders, also that the user refused some. */
  forgetFolders(user: Pick<User, 'serverURL' | 'uid'>, accountUID?: string | null): void {
    const isTheirs = isFolderOf(user, accountUID);
    const { included, excluded } = readSyncSettings();
    writeSyncSettings({
      included: included.filter((folder) => !isTheirs(folder)),
      excluded: excluded.filter((folder) => !isTheirs(folder)),
    });
  }

  /** Stops following all of an account's folders. */
  refuseFolders(user: Pick<User, 'serverURL' | 'uid'>, accountUID?: string | null): void {
    for (const folder of this.syncItems.filter(isFolderOf(user, accountUID))) SyncManager.removeSyncItem(folder);
  }

  /** Walks every followed folder, if the connection allows. Resolves when their imports are queued; never fails. */
  async sync(): Promise<void> {
    this.followConnection();
    if (this.isWaitingForWifi) return;
    this.runningSyncs++;
    this.release ??= takeLock(SYNCING, TURN_PATIENCE_MS);
    await this.release;
    const folders = this.syncItems;
    await Promise.all(
      AccountManager.getInstance().nonPublicAccounts.map((owner) => {
        const isTheirs = isFolderOf(owner.user, owner.account.uid);
        return this.walk(owner, folders.filter(isTheirs), (change) => {
          const included = this.syncItems;
          return { result: change(included.filter(isTheirs)), stored: writeSyncSettings({ included }) };
        });
      }),
    );
    this.runningSyncs--;
    this.releaseWhenIdle();
  }

  /** What the user has deleted comes back only as a later version, and the device may have had one that no sync saw. */
  private noteRemoval({ serverURL, userID, accountID, portalID, id, metadataObject }: LibraryItem): void {
    const { content } = metadataObject;
    const isTheirs = isFolderOf({ serverURL, uid: userID }, accountID);
    const update = (folder: SyncItemData): SyncItemData => {
      const { portalUID, contents = [] } = folder;
      const known = isTheirs(folder) && portalUID === portalID && contents.find(({ uid }) => uid === id);
      if (!known || !content || !isNewer(content, known)) return folder;
      return { ...folder, contents: contents.map((other) => (other === known ? { ...known, ...content } : other)) };
    };
    const { included } = readSyncSettings();
    const latest = included.map(update);
    // Writing takes long, and the user may delete hundreds.
    if (latest.some((folder, index) => folder !== included[index])) writeSyncSettings({ included: latest });
  }

  private releaseWhenIdle(): void {
    if (this.runningSyncs > 0 || this.importManager.imports.length > 0) return;
    this.release?.then((release) => release());
    this.release = undefined;
  }

  private async walk(owner: DocumentOwner, folders: SyncItem[], changeMemory: ChangeMemory): Promise<void> {
    const walk = new FolderWalk(owner, changeMemory);
    const arrived: FolderListing[] = [];
    const all = Promise.all(
      folders.map(async (folder) => {
        try {
          arrived.push(await walk.list(folder));
        } catch (failure) {
          logger.warn(`The folder ${folder.title} could not be synced`, failure);
        }
      }),
    );
    // Reading the library and the settings takes long, so that is done for all folders at once, but for the slowest.
    for (const moment of [Promise.race([all, delay(PATIENCE_MS)]), all]) {
      await moment;
      if (arrived.length > 0) await this.apply(walk, arrived.splice(0));
    }
  }

  private async apply(walk: FolderWalk, listings: FolderListing[]): Promise<void> {
    await this.turn.acquire();
    try {
      await walk.apply(listings);
    } catch (failure) {
      logger.warn('The library could not be synced', failure);
    } finally {
      this.turn.release();
    }
    if (this.importManager.imports.length > 0) this.importManager.syncInProgress = true;
  }

  private ownerOf(folder: SyncItem) {
    return AccountManager.getInstance().nonPublicAccounts.find(({ user, account }) =>
      isSameAccount(folder, { serverURL: user.serverURL, userUID: user.uid, accountUID: account.uid }),
    );
  }
}
