/*
 * Runs the account manager against a test server and the stores of the browser, and follows users
 * from sign-in through token renewal, lock and wipe to sign-out. The list of users lies in
 * localStorage with a copy in a file, while tokens lie apart in secure storage and are written
 * through the manager's vault, so tests flush the vault or poll before they look. One shared
 * manager serves the tests, and restart() builds another from what is stored. Documents are a
 * plain array behind a fake library, and a confirmed removal shows up as a DELETE request at the
 * server.
 */
import { secureStorage } from 'host/secure-storage';
import { requirePlugin } from 'platform/native';
import { setProperties } from 'platform/set-properties';
import { AccountManager } from 'qv/accounts/account-manager';
import { isUserListKnown } from 'qv/accounts/stored-users';
import { accountsOf, User, type UserData } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { OAuthToken } from 'qv/api/oauth-token';
import { after } from 'qv/api/promises';
import { StorageAPI } from 'qv/api/storage-api';
import { Environment } from 'qv/environment/environment';
import { rejected } from 'qv/execution/settled';
import { FileUtil } from 'qv/utils/file-util';
import { failureOf, signInAs, useAccounts } from 'support/accounts';
import { withFailingDisk } from 'support/failing-disk';
import { countRequests, fillSignIn, startServer, whileDisturbed } from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

const manager = AccountManager.getInstance();

const { LOCAL_STORAGE_KEY } = AccountManager;
const COPY = 'accounts.json';

/**
 * A missing list reads as an empty string, so matchers for text work on it too.
 */
const storedText = () => localStorage.getItem(LOCAL_STORAGE_KEY) ?? '';

/** Gives the manager a library that holds one document for each account, and returns that library's contents. */
function fillLibrary(): Record<string, string>[] {
  const items = manager.accounts.map(({ user, account }) => ({
    serverURL: user.serverURL,
    userID: user.uid ?? '',
    accountID: account.uid,
  }));
  manager.library = {
    showDocumentsOf: () => {},
    // An item must match all conditions, and each condition needs to name only some of its fields.
    // The filter returns a new array, so items can be removed while the result is being walked
    // through.
    findStoredItems: async (conditions) =>
      items.filter((item) => conditions.every((c) => expect.objectContaining(c).asymmetricMatch(item))),
    // The array is changed in place because tests hold on to the one that fillLibrary() returned
    // and look there for what is left.
    removeItem: (item) => items.splice(0, items.length, ...items.filter((other) => other !== item)),
  };
  return items;
}

/** A manager that starts from what is stored, as after a reload, or from the list of an earlier version. */
async function restart(earlier?: UserData[], filter?: Pick<AccountManager, 'userID' | 'accountID'>) {
  // Token writes may still be under way, and a new manager that started before they ended would
  // read an older state.
  await manager.vault.flush();
  if (earlier) {
    // The copy is written without content and localStorage is cleared, so that the earlier list is
    // the one source the new manager can start from.
    await FileUtil.write(COPY);
    localStorage.clear();
    localStorage.setItem(LOCAL_STORAGE_KEY, JSON.stringify(earlier));
  }
  // The filter has to be in place before unlock(), as the users are hidden or shown by it from the
  // start.
  const restarted = setProperties(new AccountManager(), filter);
  await restarted.unlock();
  return restarted;
}

describe('the stored users', () => {
  test('keep their tokens across a restart, out of the list, until they sign out', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, 1, 'sam');
    // With the token expired, the next request has to renew it. That leaves a previousAccessToken
    // on the user, so the comparison after the restart covers this field as well.
    await server.expireTokens();
    await StorageAPI.getPortals(user, account);
    expect(user.oauthToken?.previousAccessToken).toBeTruthy();
    expect(storedText()).not.toMatch(/token/i);

    const restarted = await restart();
    expect(restarted.accounts).toMatchObject([{ user: { uid: 'sam' }, label: 'Juniper Labs' }]);
    expect(restarted.users.getItemAt(0)).toEqual(user);

    manager.removeAccount(user);
    await manager.vault.flush();
    // Signing out empties the list to "[]" but removes the token entry altogether, hence null and
    // not an empty object.
    expect([storedText(), await secureStorage.get('OrlaniTokens')]).toEqual(['[]', null]);
  });

  test('use a renewed token only once it is stored, or the device has refused it', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, 2, 'sam');
    await manager.vault.flush();
    await server.expireTokens();
    const getPortals = () => StorageAPI.getPortals(user, account);
    let earlyAnswers: number | undefined;
    // While the renewed token is being stored, a further request gets 300 ms to be answered. None
    // may succeed in that time, which gives the 0 below. The error then plays a device that
    // refuses the token, after which the waiting requests may go on with it.
    vi.spyOn(secureStorage, 'set').mockImplementationOnce(async () => {
      await Promise.race([getPortals(), after(300)]);
      earlyAnswers = await countRequests(server, /portals 200/);
      throw new Error('The device is full');
    });
    // Two requests that meet the same expired token have to share one renewal, hence a single
    // successful token request.
    await Promise.all([getPortals(), getPortals()]);
    expect([earlyAnswers, await countRequests(server, /token 200/)]).toEqual([0, 1]);
  });

  test('keep the token of a sign-in that ends while a renewed one is being stored', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, 2, 'sam');
    await manager.vault.flush();
    await server.expireTokens();
    // These tokens belong to a fresh sign-in of the same user, made apart from the renewal that
    // the expired token will cause.
    const oauthToken = await server.issueTokens('sam');
    const signedIn = User.fromObject({ ...user.clone(), accounts: accountsOf(user), oauthToken });
    // The sign-in is adopted in the middle of storing the renewed token. When the renewal then
    // finishes, it must not put its own token over the newer one.
    vi.spyOn(secureStorage, 'set').mockImplementationOnce(async () => manager.adopt(signedIn));
    await StorageAPI.getPortals(user, account);
    expect(manager.findUser(user)?.oauthToken).toMatchObject(oauthToken);
  });

  test('have a token that was stored in the clear protected', async () => {
    const oauthToken = { accessToken: 'clear', refreshToken: 'clearer' };
    const first = await restart([{ uid: 'u', serverURL: 'https://h', accounts: null, oauthToken }]);
    expect(first.users.length).toBe(1);
    // "clear" is also the beginning of "clearer", so this one check covers both tokens. It runs
    // before the flush: the list has to be rewritten without them by the time unlock() is done.
    expect(storedText()).not.toContain('clear');
    await first.vault.flush();
    // A second start no longer finds the token in the list, so it can come only from where the
    // vault has put it.
    expect((await restart()).getUserByUid('u')?.oauthToken).toMatchObject(oauthToken);
  });

  test('stay locked, whichever store has missed the lock', async () => {
    // Takes both stores in one object, with the file's text under its own name next to the
    // localStorage entries, so that the cases below can mix two moments.
    const storedNow = async () =>
      Object.fromEntries([...Object.entries(localStorage), [COPY, await FileUtil.read(COPY)]]);
    const user = User.fromObject({ uid: 'u', serverURL: 'https://h' });
    manager.adopt(user);
    // The copy is written some time after the list, so both snapshots wait until it has caught up.
    await expect.poll(() => FileUtil.read(COPY)).toContain('"u"');
    const before = await storedNow();
    manager.lockDevice(user);
    await expect.poll(() => FileUtil.read(COPY)).toContain('"lockdown":true');
    const after = await storedNow();

    // In each case one store holds the lock and the other still has the state before it: first the
    // copy alone is locked, then localStorage alone. Either must be enough to keep the device
    // locked.
    const cases: Record<string, Record<string, string>> = {
      'the browser was killed': { ...before, [COPY]: after[COPY] },
      'the device was full': { ...after, [COPY]: before[COPY] },
    };
    // The copy's text is split off from the other entries, because those go back into localStorage
    // and the copy into its file.
    for (const [cause, { [COPY]: copy, ...entries }] of Object.entries(cases)) {
      localStorage.clear();
      Object.assign(localStorage, entries);
      await FileUtil.write(COPY, null, copy);
      expect((await restart()).getUserByUid('u')?.device, cause).toMatchObject({ lockdown: true });
    }
  });

  test('are not taken for gone when their list is missing or damaged, nor when it cannot be read', async () => {
    // A failed read has to reach the caller. Taken for an empty list, it would make the stored
    // users look as if they had gone.
    vi.spyOn(FileUtil, 'readDirectory').mockReturnValueOnce(rejected('no disk'));
    expect(await failureOf(restart())).toBe('no disk');
    for (const text of ['', '[{"uid":"u","serv']) {
      localStorage.clear();
      await FileUtil.write(COPY, null, text);
      // The first start writes "[]" in place of the missing or damaged list. The second start
      // reads that "[]" and must still report the list as unknown, not as one that is truly empty.
      for (const _start of [1, 2]) {
        expect([(await restart()).users.length, isUserListKnown(), storedText()]).toEqual([0, false, '[]']);
      }
    }
  });

  test('whose tokens cannot be stored are signed in until the next start, as the user is told', async () => {
    // With 0 writes allowed the very first one fails, so the token cannot be stored while the user
    // is kept in memory.
    await withFailingDisk('full', 0, async () => {
      manager.adopt(User.fromObject({ uid: 'u', serverURL: 'https://h', oauthToken: { accessToken: 'token' } }));
      await expect.element(page.getByRole('alertdialog')).toHaveTextContent('The account could not be saved');
    });
    expect(manager.getUserByUid('u')).toBeTruthy();
  });

  test('are left to the tab that has read them last, though an older one may wake and change its own list', async () => {
    const everythingStored = async () => [{ ...localStorage }, await secureStorage.get('OrlaniTokens')];
    const signedIn = (uid: string) =>
      User.fromObject({ uid, serverURL: 'https://h', oauthToken: { accessToken: 'token' } });
    manager.adopt(signedIn('u'));
    await manager.vault.flush();
    // Another tab's mark as the last reader makes this manager the older one, which may no longer
    // change what is stored.
    localStorage.OrlaniAccountsReader = 'a newer tab';
    const before = await everythingStored();
    manager.adopt(signedIn('v'));
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('The account could not be saved');
    expect(await everythingStored()).toEqual(before);

    // Stands for a token that the newer tab has stored since this manager last read the entry.
    const added = { 'u2 https://h': { accessToken: 'added' } };
    await secureStorage.set('OrlaniTokens', JSON.stringify(added));
    // Unlike a change to the list, a renewed token is stored even by the older tab. It has to be
    // merged into what is there now, or the token of "u2" would be lost. The match also fixes the
    // length at two, so the refused "v" must not slip in with it.
    await manager.keepToken(signedIn('u'), new OAuthToken('renewed', 'refresh'));
    const tokens = JSON.parse(String(await secureStorage.get('OrlaniTokens')));
    expect(Object.values(tokens)).toMatchObject([{ accessToken: 'added' }, { refreshToken: 'refresh' }]);
  });

  test('outside a filter are hidden and left alone', async () => {
    const accounts = [{ uid: 'a' }, { uid: 'b' }];
    const users = ['u', 'v'].map((uid) => ({ uid, serverURL: 'https://h', accounts }));
    // Of two users with two accounts each, the filter leaves one pair visible: user "u" with
    // account "b".
    const filtered = await restart(users, { userID: 'u', accountID: 'b' });
    expect(filtered.accounts).toMatchObject([{ user: { uid: 'u' }, account: { uid: 'b' } }]);

    // The new value has no accounts, which removes the visible "b". Account "a" was hidden, so it
    // is put back when the list is written, and user "v" stays as it was.
    filtered.users.setItemAt(0, User.fromObject({ ...users[0], name: 'New', accounts: [] }));
    expect(JSON.parse(storedText())).toMatchObject([{ name: 'New', accounts: [{ uid: 'a' }] }, users[1]]);
  });
});

test('users are copied deeply, and merged without losing what the other lacks', () => {
  const user = User.fromObject({ uid: 'u', serverURL: 'https://H:443/', email: 'a@b', accounts: [{ uid: 'a' }] });
  // Equality must see past the capital host name, the default port 443 and the closing slash. The
  // empty email is there for the merge, where it must not replace "a@b", while the new name is
  // taken over.
  const copy = Object.assign(user.clone(), { serverURL: 'https://h', email: '', name: 'New' });
  // Changing an account of the copy would show up in the original if clone() shared the nested
  // objects.
  accountsOf(copy)[0].uid = 'changed';
  expect([accountsOf(user)[0].uid, user.equals(copy)]).toEqual(['a', true]);
  user.merge(copy);
  expect(user).toMatchObject({ email: 'a@b', name: 'New' });
});

test("an invitation adds an account; losing one takes its downloads and documents, and nobody else's", async () => {
  const server = await startServer();
  const { user } = await signInAs(server);
  await signInAs(server, 2, 'sam');
  await AccountAPI.acceptInvitation(user, await server.invite('juniper'));
  await manager.refresh(user);
  const library = fillLibrary();
  // There is one download for each document, in the order alex/harbor, alex/juniper, sam/juniper.
  // Losing alex's place in juniper must therefore cancel the middle one alone, although sam has an
  // account with the same id.
  const jobs = library.map((item) => ({ ...item, cancel: vi.fn() }));
  manager.importManager = { imports: { toArray: () => jobs } };

  await server.dismiss('alex', 'juniper');
  await manager.refresh();
  await expect
    .poll(() => library.map(({ userID, accountID }) => `${userID}/${accountID}`))
    .toEqual(['alex/harbor', 'sam/juniper']);
  expect(jobs.map(({ cancel }) => cancel.mock.calls.length)).toEqual([0, 1, 0]);
});

test('a blocked account takes only its own documents, once, and is back when the server allows it', async () => {
  const server = await startServer();
  const { user } = await signInAs(server);
  await AccountAPI.acceptInvitation(user, await server.invite('juniper'));
  await manager.refresh(user);
  const library = fillLibrary();
  const accounts = () => manager.accounts.map(({ account }) => account.uid);

  await server.set({ blockedAccount: 'juniper' });
  await manager.refresh();
  await expect.poll(accounts).toEqual(['harbor']);
  // The account is still blocked at this second refresh, but its removal has been confirmed
  // already, so the count of DELETE requests has to stay at one.
  await manager.refresh();
  expect([accounts(), library]).toMatchObject([['harbor'], [{ accountID: 'harbor' }]]);
  expect(await countRequests(server, /^DELETE/)).toBe(1);

  // The account was hidden and not forgotten, so a refresh brings it back without a new
  // invitation.
  await server.set({ blockedAccount: null });
  await manager.refresh();
  expect(accounts()).toEqual(['harbor', 'juniper']);
});

test('an order to wipe somebody unknown fails while a document may be theirs, unless the hosting page names them', async () => {
  const serverURL = 'https://h';
  manager.adopt(User.fromObject({ uid: 'u', serverURL, accounts: [{ uid: 'a' }] }));
  const library = fillLibrary();
  // The order names a server but no user. As a stored document could belong to the one who is
  // meant, the order has to fail and leave it alone.
  await failureOf(manager.wipe({ serverURL }));
  expect(library).toHaveLength(1);

  const site = { userID: Environment.userID, serverURL: Environment.serverURL };
  // Environment is shared by the tests, so its values are put back even when an expectation fails
  // halfway.
  onTestFinished(() => void Object.assign(Environment, site));
  Object.assign(Environment, { userID: 'u', serverURL });
  await manager.wipe({ serverURL });
  expect(library).toEqual([]);
  Object.assign(Environment, site);
  // Nobody is named again, but the library is empty now, so no document can be in doubt and the
  // order succeeds.
  await manager.wipe({ serverURL });
});

/**
 * Each profile lacks something that a careless reader could take for "no accounts": the list
 * itself, its value, or the ids of the user or account in it.
 */
const INCOMPLETE_PROFILES = {
  1: [{ uid: 'sam' }, { organization: { uid: 'juniper' }, portals: { items: [] } }],
  2: [{ uid: 'sam' }, { uid: 'sam', accounts: null }, { uid: 'sam', accounts: [{ portals: { items: [] } }] }],
};

describe.each([1, 2] as const)('API version %i', (version) => {
  test('an incomplete profile costs the user no account and no document', async () => {
    const server = await startServer();
    const { account } = await signInAs(server, version, 'sam');
    const library = fillLibrary();
    for (const profile of INCOMPLETE_PROFILES[version]) {
      // The word boundary lets the pattern match a path that ends in or goes on below "/user", but
      // not one with "/users". Whether the refresh fails is left open here, as only what survives
      // it counts.
      await whileDisturbed(server, /\/user\b/, JSON.stringify(profile), () => failureOf(manager.refresh()));
    }
    expect([manager.accounts, library]).toMatchObject([[{ account }], [{ accountID: account.uid }]]);
  });

  test('a lock covers the app until the server lifts it', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, version, 'sam');
    await server.set({ device: 'locked' });
    await failureOf(StorageAPI.getPortals(user, account));
    await expect.element(page.getByText('This device has been locked.')).toBeVisible();
    expect(storedText()).toContain('"lockdown":true');

    // A refresh that finds the device still locked must not lay a second cover over the first.
    await manager.refresh();
    expect(document.querySelectorAll('.lockdown')).toHaveLength(1);
    // The token expires as well, so the app has to be able to renew it from behind the cover to
    // learn that the lock is gone.
    await server.expireTokens();
    await server.set({ device: 'allowed' });
    await manager.refresh();
    expect(document.querySelector('.lockdown')).toBeNull();
  });

  test('a lock whose user’s tokens have been refused has the user sign in, or it could never be lifted', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, version);
    await server.set({ device: 'locked' });
    await failureOf(StorageAPI.getPortals(user, account));
    await server.revokeTokens();
    await server.set({ device: 'allowed' });
    // The sign-in page cannot be opened this once. The refresh has to pass that error on, and the
    // next one has to be able to try again.
    vi.spyOn(requirePlugin('inAppBrowser'), 'open').mockImplementationOnce(() => {
      throw new Error('no browser');
    });
    expect(await failureOf(manager.refresh())).toMatchObject({ message: 'no browser' });

    // The app may be left and returned to while the page is open.
    const first = manager.refresh();
    await expect.element(page.getByRole('button', { name: 'Close' })).toBeVisible();
    // This refresh starts while the page of the first is open, and one filled-in form has to be
    // enough for both to end. Either may be rejected, so they are awaited with allSettled.
    const again = manager.refresh();
    await fillSignIn(server, 'sam');
    await Promise.allSettled([first, again]);

    // The form above was filled in by sam, who is not the locked user. The right user therefore
    // has to be asked again before the cover may go.
    const refreshing = manager.refresh();
    await fillSignIn(server);
    await refreshing;
    expect(document.querySelector('.lockdown')).toBeNull();
  });

  test.each(['wipe', 'blocked'] as const)(
    'the verdict "%s" removes the documents and is confirmed once',
    async (device) => {
      // Sam has the same user id on both servers, so documents have to be chosen by server as
      // well. The one on the other server must survive.
      const [server, other] = [await startServer(), await startServer()];
      await signInAs(other, version, 'sam');
      const { user, account } = await signInAs(server, version, 'sam');
      const library = fillLibrary();
      await server.set({ device });
      // One of these orders names the account, and the other means all of the user's.
      await Promise.allSettled([StorageAPI.getPortals(user, account), AccountAPI.registerDevice(user)]);

      await expect.poll(() => library).toMatchObject([{ serverURL: other.url[version] }]);
      await expect.poll(() => countRequests(server, /^DELETE/)).toBe(1);
      // Only version 1 signs the user out.
      expect(manager.users.length).toBe(version);
      // The server still gives the same verdict with this answer, and it must not be confirmed a
      // second time.
      await AccountAPI.getUser(user);
      expect(await countRequests(server, /^DELETE/)).toBe(1);
    },
  );

  test('a wipe that meets a sign-in takes the documents of whoever signs in, who can then go on', async () => {
    const server = await startServer();
    const { serverURL } = (await signInAs(server, version, 'sam')).user;
    const library = fillLibrary();
    // The library holds sam's document. When alex signs in during the wipe it stays, which leaves
    // 1, and when sam does it goes, which leaves 0.
    for (const [name, left] of [
      ['alex', 1],
      ['sam', 0],
    ] as const) {
      await server.set({ device: 'wipe' });
      const oauthToken = await server.issueTokens(name);
      // The user passed in has a token but no id, so who is meant becomes known only from the
      // server's answer. The wipe must not make the sign-in fail, and each round adds one DELETE,
      // two in all.
      expect(await AccountAPI.getUser(User.fromObject({ serverURL, oauthToken }))).toMatchObject({ uid: name });
      expect(library).toHaveLength(left);
    }
    expect(await countRequests(server, /^DELETE/)).toBe(2);
  });

  test('a profile that says "blocked" signs the user out', async () => {
    const server = await startServer();
    await signInAs(server, version, 'sam');
    const library = fillLibrary();
    await server.set({ device: 'blocked' });
    await manager.refresh();
    manager.userChange();
    await expect.poll(() => manager.users.length).toBe(0);
    expect([library, await countRequests(server, /^DELETE/)]).toEqual([[], 1]);
  });
});
