import { delay, noop } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import type { Account } from 'qv/accounts/account';
import { type AccountFilter, applyFilter, carryBack, isFiltering } from 'qv/accounts/account-filter';
import { keepSiteSession } from 'qv/accounts/site-session';
import { isUserListCurrent, readUsers, restoreUsers, storeUsers, USERS_KEY } from 'qv/accounts/stored-users';
import { TokenVault } from 'qv/accounts/token-vault';
import { accountsOf, findAccount, PUBLIC_USER_PREFIX, User } from 'qv/accounts/user';
import { UserDevice } from 'qv/accounts/user-device';
import type { AccountAPI } from 'qv/api/account-api';
import type { OAuthToken } from 'qv/api/oauth-token';
import { isSameServer } from 'qv/api/same-server';
import { ArrayList } from 'qv/collections/array-list';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import { EventSource, type EventType } from 'qv/events/event-source';
import { chain, rejected, resolved, whenAll } from 'qv/execution/settled';
import type { Thenable } from 'qv/execution/thenable';
import { toDeferred } from 'qv/execution/to-deferred';
import { type DocumentIdentity, isPrivate } from 'qv/library/library-record';
import { DevAppender } from 'qv/logging/dev-appender';
import { Alert } from 'qv/ui/alert';
import { Lockdown } from 'qv/ui/lockdown';
import { clientText } from 'qv/utils/localization-string-handler';
import { PasscodeView } from 'qv/veveravod/client/passcode-view';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

const STORAGE_PATIENCE_MS = 3000;

const logger = getLogger('qv.accounts.AccountManager');

/** An account with its user, and what to call it in a list. */
export interface AccountEntry {
  user: User;
  account: Account;
  label: string;
}

type StoredDocument = Pick<DocumentIdentity, 'serverURL' | 'userID'>;

/** What the manager needs of the library, to take away the documents of those who leave. */
export interface AccountLibrary<Item extends StoredDocument = StoredDocument> {
  findStoredItems(conditions: Record<string, string>[]): Thenable<Item[]>;
  showDocumentsOf(users: readonly User[]): void;
  removeItem(item: Item): unknown;
}

/** The jobs of the download queue or of the import queue. */
type JobList = { toArray(): (DocumentIdentity & { cancel(): void })[] };

/** What the manager needs of the import queue, to cancel the downloads of those who leave. */
export interface AccountImports {
  readonly imports: JobList;
  /** Also has the downloads that no import waits for. */
  readonly downloads?: JobList;
}

/** What the manager needs of the folder sync. Without an account, all of the user's are meant. */
export interface AccountSync {
  sync(): unknown;
  /** Forgets the folders of an account that leaves, so that it finds them new should it come back. */
  forgetFolders(user: Pick<User, 'serverURL' | 'uid'>, accountUID?: string | null): void;
  /** Stops following the folders of an account that stays, so that what was wiped doesn't return by itself. */
  refuseFolders(user: Pick<User, 'serverURL' | 'uid'>, accountUID?: string | null): void;
}

/** Who is signing in to the site of a hosting page. Its server may order a wipe before it tells that. */
function pageUserOn(server: string): string | undefined {
  const { serverURL, userID } = Environment;
  return serverURL && isSameServer({ serverURL }, { serverURL: server }) ? userID : undefined;
}

/** Another record of the user, with the same token. */
function withoutAccounts(user: User, isLeft: (account: Account) => unknown): User {
  const accounts = new ArrayList(accountsOf(user).filter((account) => !isLeft(account)));
  return Object.assign(new User(), user, { accounts });
}

/**
 * Owns the list of signed-in users. Changing that list is the one way in which accounts come and go: downloads,
 * documents, passcode, lockdown, themes and the stored list all follow it.
 */
export class AccountManager extends EventSource implements AccountFilter {
  static readonly LOCAL_STORAGE_KEY = USERS_KEY;
  /** The documents of an account had to leave the device, and no screen may go on naming them. */
  static readonly EVENT_WIPE: EventType = 'wipe';

  private static instance?: AccountManager;

  /** The next four depend on the manager themselves, so the start-up assigns them, before `users` is first read. */
  accountAPI?: Pick<typeof AccountAPI, 'getUser' | 'lookUpUser' | 'registerDevice' | 'confirmWipe'>;
  importManager?: AccountImports;
  library?: AccountLibrary;
  syncManager?: AccountSync;

  /** Set by the browser host, before `users` is first read, to show one user and account only. */
  userID?: string | null;
  accountID?: string | null;

  readonly vault = new TokenVault();

  private list?: ArrayList<User>;
  /** Every stored user, also those whom the filter hides. */
  private stored: User[] = [];
  /** The running sign-ins over a lock, by their users' keys. */
  private readonly signIns = new Map<string, JQuery.Promise<User>>();
  /** The blocked users whose wipe is being confirmed. */
  private readonly wiping = new Set<string>();

  static getInstance(): AccountManager {
    AccountManager.instance ??= new AccountManager();
    return AccountManager.instance;
  }

  static getFlattenedAccounts(): AccountEntry[] {
    return AccountManager.getInstance().accounts;
  }

  /** The live list, loaded on first use. */
  get users(): ArrayList<User> {
    if (this.list) return this.list;
    this.stored = readUsers();
    this.vault.restore(this.stored);
    this.list = new ArrayList(isFiltering(this) ? applyFilter(this.stored, this) : [...this.stored]);
    this.list.on<[CollectionEvent<User>]>('collectionChange', (_event, change) => this.onUsersChange(change));
    this.onUsersChange();
    return this.list;
  }

  get accounts(): AccountEntry[] {
    return this.users
      .toArray()
      .flatMap((user) =>
        accountsOf(user).map((account) => ({ user, account, label: account.organization?.title ?? user.name ?? '' })),
      );
  }

  get nonPublicAccounts(): AccountEntry[] {
    return this.accounts.filter(({ user }) => !user.isPublic);
  }

  /**
   * Makes the latest list and its tokens ready for `users`. Fails when the list cannot be read: without its users, the app
   * would start with their locks lifted. The browser host stores none.
   */
  async unlock(): Promise<void> {
    if (!Environment.isChrome()) await Promise.all([restoreUsers(), this.vault.open()]);
  }

  getAccountByUid(accountUID: string | undefined, userUID?: string | null): AccountEntry | undefined {
    return this.accounts.find(({ user, account }) => account.uid === accountUID && user.uid === (userUID ?? user.uid));
  }

  getUserByUid(uid: string | undefined): User | null {
    return this.users.toArray().find((user) => user.uid === uid) ?? null;
  }

  /** The signed-in record of the same person on the same server. */
  findUser(user: User): User | undefined {
    return this.users.toArray().find((candidate) => candidate.equals(user));
  }

  /** The stand-in who holds an account's public documents, added on first use. */
  getPublicUser(serverURL: string, accountUID: string | undefined): User {
    const owner = `${serverURL}_${accountUID}`;
    const uid = `${PUBLIC_USER_PREFIX}${owner}`;
    const known = this.getUserByUid(uid);
    if (known) return known;
    const name = `Public User (${owner})`;
    const user = User.fromObject({ serverURL, isPublic: true, name, uid, accounts: [{ uid: accountUID }] });
    this.users.addItem(user);
    return user;
  }

  /** Adds somebody who has signed in, or updates the record of a user who was there already. */
  adopt(user: User): void {
    const listed = this.findUser(user);
    if (listed && user.oauthToken) user.oauthToken = listed.renewToken(user.oauthToken);
    if (listed) this.replace(user);
    else this.users.addItem(user);
    keepSiteSession(user);
    this.warnIfUnsaved();
  }

  /** Signs the user out, with all of their accounts. */
  removeAccount(user: User, _account?: Account): void {
    this.removeUsers(({ uid, serverURL }) => uid === user.uid && serverURL === user.serverURL);
  }

  removeAllAccounts(): void {
    this.removeUsers(() => true);
  }

  /** Announces that a user was changed in place. */
  userChange(): void {
    this.onUsersChange();
  }

  /**
   * Gives a newly granted token to a user, and to the listed record of the same person. A token's first use ends the refresh
   * token that it was granted for, so the new one is stored by then, unless the device refuses or takes too long.
   */
  keepToken(user: User, granted: OAuthToken): JQuery.Promise<OAuthToken> {
    const listed = this.findUser(user);
    listed?.renewToken({ accessToken: null, refreshToken: granted.refreshToken });
    if (listed) this.vault.renew(listed);
    return chain(toDeferred(Promise.race([this.vault.flush(), delay(STORAGE_PATIENCE_MS)])), () => {
      const record = this.findUser(user) ?? user;
      const { oauthToken } = record;
      // The same person may have signed in meanwhile.
      user.oauthToken = oauthToken?.accessToken ? oauthToken : record.renewToken(granted);
      this.replace(record);
      return user.oauthToken;
    });
  }

  /**
   * Records that the user's server has locked this device, which puts up the lockdown screen. A server knows no device of
   * a public user, and is never asked again whether a lock on one has been lifted.
   */
  lockDevice(user: User): void {
    if (user.isPublic) return;
    const unlocked = [user, this.findUser(user) ?? user].filter(({ device }) => !device?.lockdown);
    for (const record of unlocked) record.device = new UserDevice({ ...record.device, lockdown: true });
    if (unlocked.length > 0) this.userChange();
  }

  /** Asks the servers again for one user, or for all. Fails when one request does; the others still take effect. */
  refresh(user?: User): JQuery.Promise<void> {
    const users = (user ? [user] : this.users.toArray()).filter(({ isPublic }) => !isPublic);
    const answers = users.map((asked) => this.lookUp(asked)?.done((answer) => this.replace(answer)));
    // Most callers go on with what is known already.
    return whenAll(answers).fail(noop);
  }

  /**
   * Carries out a server's order to remove what a user, or one of the user's accounts, has on this device: documents,
   * downloads and every mention of them. Fails when a document could not be deleted. Also fails when the order is for
   * somebody unknown, as long as there is a document that may be theirs.
   */
  wipe(
    { serverURL, uid = pageUserOn(serverURL) }: Pick<User, 'serverURL' | 'uid'>,
    accountUID?: string | null,
  ): JQuery.Promise<void> {
    if (!uid) {
      return chain(this.findDocuments({ serverURL }, accountUID), (documents) =>
        documents.some(isPrivate) ? rejected(new Error('Nobody knows whose documents have to go')) : undefined,
      );
    }
    const user = { serverURL, uid };
    this.cancelDownloads(uid, accountUID, serverURL);
    this.syncManager?.refuseFolders(user, accountUID);
    return this.removeLibraryItems(user, accountUID).always(() => {
      this.trigger(AccountManager.EVENT_WIPE);
      DevAppender.getInstance().clear();
    });
  }

  /** Removes the documents of a user, or of one of the user's accounts. Fails when one cannot be deleted. */
  removeLibraryItems(
    { serverURL, uid = '' }: Pick<User, 'serverURL' | 'uid'>,
    accountUID?: string | null,
  ): JQuery.Promise<void> {
    return chain(this.findDocuments({ serverURL, userID: uid }, accountUID), (documents) =>
      whenAll(documents.map((document) => this.library?.removeItem(document))),
    ).fail((reason) => logger.error(`The documents of ${uid} could not be removed`, reason));
  }

  /** Cancels the downloads of a user, or of one of the user's accounts. The server tells users with one uid apart. */
  cancelDownloads(userUID: string | undefined, accountUID?: string | null, serverURL?: string): void {
    const { imports, downloads } = this.importManager ?? {};
    // The last job goes first: cancelling the one that is running would start the next.
    for (const job of [imports, downloads].flatMap((jobs) => jobs?.toArray().reverse() ?? [])) {
      const isTheirs = job.userID === userUID && isSameServer(job, { serverURL });
      if (isTheirs && (!accountUID || job.accountID === accountUID)) job.cancel();
    }
  }

  /** Those of one server, and of one user and account there if they are named. */
  private findDocuments(
    { serverURL, userID }: StoredDocument,
    accountID?: string | null,
  ): JQuery.Promise<StoredDocument[]> {
    const { library } = this;
    if (!library) logger.error('Documents cannot be found: the account manager was given no library');
    const conditions: Record<string, string>[] = [
      userID === undefined ? {} : { userID },
      accountID ? { accountID } : {},
    ];
    return chain(toDeferred(library?.findStoredItems(conditions) ?? resolved([])), (documents) =>
      documents.filter((document) => isSameServer(document, { serverURL })),
    );
  }

  private lookUp(user: User): JQuery.Promise<User> | undefined {
    return (
      this.signIns.get(user.key) ??
      this.accountAPI?.lookUpUser(user).pipe(null, (failure) => this.signInOverLock(user) ?? rejected(failure))
    );
  }

  /**
   * Nobody has to sign in for a look at a profile, unless a lock covers the app and the user's tokens have been refused:
   * the app would never hear that the lock has been lifted. One page is enough, however often the app comes back meanwhile.
   */
  private signInOverLock(user: User): JQuery.Promise<User> | undefined {
    const { signIns } = this;
    const { key, device, oauthToken } = user;
    if (!device?.lockdown || oauthToken?.isSpent === false) return undefined;
    const signingIn = signIns.get(key) ?? this.accountAPI?.getUser(user);
    if (signingIn) signIns.set(key, signingIn);
    // Only now, as it may have failed already.
    return signingIn?.always(() => signIns.delete(key));
  }

  private replace(user: User): void {
    for (const [index, listed] of this.users.toArray().entries()) {
      if (!listed.equals(user)) continue;
      // The server goes on listing a blocked account after that has been wiped.
      const isWiped = ({ uid, device }: Account) => device?.blocked && !findAccount(listed, uid);
      this.users.setItemAt(index, accountsOf(user).some(isWiped) ? withoutAccounts(user, isWiped) : user);
    }
  }

  /** A user's last account takes the user along. */
  private dropAccount(user: User, { uid }: Account): void {
    const rest = withoutAccounts(this.findUser(user) ?? user, (account) => account.uid === uid);
    if (accountsOf(rest).length > 0) this.replace(rest);
    else this.removeAccount(user);
  }

  private removeUsers(isLeaving: (user: User) => boolean): void {
    for (const user of this.users.toArray().filter(isLeaving).reverse()) {
      const index = this.users.toArray().indexOf(user);
      if (index >= 0) this.users.removeItemAt(index);
    }
  }

  private onUsersChange(change?: CollectionEvent<User>): void {
    const { users } = this;
    const passcodeLock = Environment.isChrome() ? undefined : PasscodeView.getInstance();
    if (passcodeLock) passcodeLock.users = users;

    const [user] = change?.items ?? [];
    if (change?.kind === CollectionEvent.KIND_REMOVE) {
      for (const removed of change.items ?? []) this.clearOut(removed);
    } else if (change?.kind === CollectionEvent.KIND_UPDATE && user) {
      const isGone = ({ uid }: Account) => !findAccount(user, uid);
      for (const account of change.oldItems?.flatMap(accountsOf).filter(isGone) ?? []) this.clearOut(user, account.uid);
    } else if (change?.kind === CollectionEvent.KIND_INSERT && user) {
      if (!user.isPublic) passcodeLock?.register();
      if (user.device && !user.device.title) this.accountAPI?.registerDevice(user).fail(noop);
    }

    for (const entry of this.accounts) this.dismissIfBlocked(entry);
    this.syncManager?.sync();
    Lockdown.attemptDismissal(users);
    ThemeManager.getInstance().refresh(users);
    this.save();
  }

  private clearOut(user: User, accountUID?: string): void {
    this.cancelDownloads(user.uid, accountUID, user.serverURL);
    this.syncManager?.forgetFolders(user, accountUID);
    this.removeLibraryItems(user, accountUID);
    if (!Environment.isChrome()) PasscodeView.getInstance().clearNeedlessPassword();
  }

  /** Wipes a blocked account and takes it off the list. Should a document resist, the next change of the users retries. */
  private async dismissIfBlocked({ user, account }: AccountEntry): Promise<void> {
    const key = `${user.key} ${account.uid}`;
    if (!account.device?.blocked || this.wiping.has(key)) return;
    this.wiping.add(key);
    const [{ status }] = await Promise.allSettled([this.wipe(user, account.uid)]);
    if (status === 'fulfilled') {
      await Promise.allSettled([this.accountAPI?.confirmWipe(user, account)]);
      this.dropAccount(user, account);
    }
    this.wiping.delete(key);
  }

  /** Without its tokens, the account has to sign in again after the next start. */
  private async warnIfUnsaved(): Promise<void> {
    if ((await this.vault.flush()) && isUserListCurrent()) return;
    Alert.show({ message: clientText('The account could not be saved') });
  }

  private save(): void {
    const users = this.users.toArray();
    this.stored = isFiltering(this) ? carryBack(this.stored, users, this) : users;
    if (Environment.isChrome()) {
      // Without a token, the session is still finding out who its user is.
      const signedIn = users.filter(({ oauthToken }) => oauthToken?.accessToken);
      if (signedIn.length > 0) this.library?.showDocumentsOf(signedIn.filter(({ device }) => !device?.lockdown));
      return;
    }
    // Another tab runs the app by now, and this one is about to leave.
    if (!isUserListCurrent()) return;
    this.library?.showDocumentsOf(users);
    storeUsers(this.stored);
    this.vault.save(this.stored);
  }
}
