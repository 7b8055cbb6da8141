/*
 * Signs users in to a test server and then disturbs the connection, the tokens or the session, to
 * see which requests resume, which fail quietly and which open a page. The main flows run for both
 * API versions, and special gates such as Basic authentication, a workflow or a portal session
 * have their own tests afterwards. AccountManager is a singleton, so the accounts seen here are
 * the ones the app itself would list. The server's request log shows how often a token or
 * description was fetched, which the results alone would not reveal.
 */
import { Appender, getLogger, Level, type LoggingEvent } from 'platform/logging';
import { native } from 'platform/native';
import { AccountManager } from 'qv/accounts/account-manager';
import { accountsOf, User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { Cancel } from 'qv/api/cancel';
import { ClientEventsAPI, ClientEventTypes } from 'qv/api/client-events-api';
import { StorageAPI } from 'qv/api/storage-api';
import { Environment } from 'qv/environment/environment';
import { FilePaths } from 'qv/storage/file-paths';
import { failureOf, signInAs, useAccounts } from 'support/accounts';
import {
  countRequests,
  dismissBrowserLogins,
  fillSignIn,
  signInForm,
  startServer,
  whileDisturbed,
} from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

const manager = AccountManager.getInstance();
const browser = () => document.querySelector('.host-browser');
const closeBrowser = () => page.getByRole('button', { name: 'Close' }).click();
const titles = (portals: { title?: string }[]) => portals.map(({ title }) => title);

/** Everything that is logged from now on, in each form in which an appender may print it. */
function recordLog(): string[] {
  const lines: string[] = [];
  const appender = new (class extends Appender {
    append({ messages }: LoggingEvent) {
      // Joining turns an object into [object Object] and would hide a token inside it, so the JSON
      // form is recorded too.
      lines.push(messages.join(' '), JSON.stringify(messages));
    }
  })();
  const logger = getLogger('qv');
  // The level is lowered to TRACE because a secret in a rarely printed message would otherwise go
  // unnoticed.
  logger.level = Level.TRACE;
  logger.addAppender(appender);
  onTestFinished(() => logger.destroy());
  return lines;
}

describe.each([1, 2] as const)('API version %i', (version) => {
  test('signing in adds the user and registers the device; a repeat says "Account Exists", unless it was due', async () => {
    const server = await startServer();
    const registering = AccountAPI.registerAccount(server.url[version]);
    // The wrong password leaves the same page open, and the second attempt completes the same
    // registration.
    await fillSignIn({ password: 'wrong' });
    await fillSignIn(server);
    const user = await registering;

    expect(browser()).toBeNull();
    expect(user).toMatchObject({ uid: 'alex', name: 'Alex Morgan', email: 'alex@harbor.example' });
    expect(manager.accounts).toMatchObject([{ user, label: 'Harbor Trading', account: { themeUID: 'harbor' } }]);
    expect(manager.accounts[0].account.apps?.email).toBe(version === 2 ? true : undefined);
    // The device is registered after the sign-in has been reported, so the log is polled.
    await expect.poll(() => countRequests(server, /POST .*device 200/)).toBe(1);

    const refused = vi.fn();
    // A fail handler is used because the rejection carries three arguments, message, title and
    // user, and an await would pass on only the first.
    AccountAPI.registerAccount(server.url[version]).fail(refused);
    await fillSignIn(server);
    await expect
      .poll(() => refused.mock.lastCall)
      .toEqual(['An account for the user alex@harbor.example has already been created', 'Account Exists', user]);

    await server.revokeTokens();
    const { account } = manager.accounts[0];
    // This failing request makes the app notice that its tokens were revoked. From then on a new
    // sign-in is due, and registering the same address is no longer refused as a duplicate.
    await failureOf(StorageAPI.getPortals(manager.accounts[0].user, account));
    await server.set({ passcode: { status: 'offline', length: 4 } });
    // The known user's record is replaced in its place in the list, and exactly once, rather than
    // added a second time.
    const listing = vi.spyOn(manager.users, 'setItemAt');
    const returning = AccountAPI.registerAccount(server.url[version]);
    await fillSignIn(server);
    expect(await returning).toBe(manager.accounts[0].user);
    expect(listing).toHaveBeenCalledOnce();
    expect(manager.accounts[0].account.passcode).toMatchObject({ length: 4 });
    // A screen may still hold the record from before.
    expect(await StorageAPI.getPortals(user as User, account)).toHaveLength(3);
  });

  test('closing the page cancels quietly', async () => {
    const registering = AccountAPI.registerAccount((await startServer()).url[version]);
    await signInForm();
    await closeBrowser();
    // Closing resolves the registration with a marker instead of rejecting it, so callers have to
    // compare the result with CANCEL before they use it as a user.
    expect(await registering).toBe(AccountAPI.CANCEL);
    expect(manager.users.length).toBe(0);
    expect(document.querySelector('.alert')).toBeNull();
  });

  test('requests that meet an expired token share one discovery and one refresh', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, version);
    await server.expireTokens();
    // The eight requests start together with the same expired token. Each has to wait for the
    // renewal already under way, or a refresh token might be spent more than once.
    const answers = await Promise.all(Array.from({ length: 8 }, () => StorageAPI.getPortals(user, account)));
    expect(answers.map(titles)).toEqual(Array(8).fill(['Sales', 'Pharma', 'Public']));
    expect(await countRequests(server, /oauth\/token/)).toBe(1);
    expect(await countRequests(server, /\/api 200/)).toBe(1);
  });

  test('a token renewed for an outdated record of the user reaches the current one', async () => {
    const server = await startServer();
    await server.set({ theme: 'none' });
    const { user, account } = await signInAs(server, version);
    // The refresh puts a new record into the manager, so the user taken before it is now the
    // outdated one.
    await manager.refresh();
    await server.expireTokens();
    await StorageAPI.getPortals(user, account);
    // The current record has to use the token that was renewed through the old one; a second call
    // to oauth/token would show that it did not get it.
    await StorageAPI.getPortals(manager.accounts[0].user, account);
    expect(await countRequests(server, /oauth\/token/)).toBe(1);
  });

  test('after a refused refresh the next request opens the sign-in page, and nothing secret is logged', async () => {
    const log = recordLog();
    const server = await startServer();
    await server.set({ theme: 'none' });
    const { user, account } = await signInAs(server, version);
    // The tokens are copied because the failure sets them to null on the user itself, and the log
    // is searched for the old values at the end.
    const before = { ...user.oauthToken };
    await server.revokeTokens();
    await failureOf(StorageAPI.getPortals(user, account));
    expect(user.oauthToken).toMatchObject({ accessToken: null, refreshToken: null });
    // Nobody signs in for what the app asks of its own accord.
    await failureOf(manager.refresh());
    await failureOf(StorageAPI.getContentsForSync(user, account, 'sales'));
    await failureOf(ClientEventsAPI.send(ClientEventTypes.ZPX_CLOSE, user, account));
    expect(browser()).toBeNull();

    // A download needs no token, but only a public user goes without.
    await server.publish({ uid: 'q1', title: 'Q1', portal: 'sales', viewType: 'ROVEN', bytes: new Uint8Array(9) });
    // This is something the user asked for, so it may open the sign-in page, unlike the three
    // background requests before it.
    const downloading = StorageAPI.download(user, account, 'sales', 'q1', `${FilePaths.TEMP_PATH}/q1`);
    await fillSignIn(server);
    expect(await downloading).toMatchObject({ isFile: true });
    // Besides the tokens from before and after, code= would give away an authorization code in a
    // logged address.
    const secrets = [before.accessToken, before.refreshToken, user.oauthToken?.accessToken, 'code='];
    // Comparing the filtered lines with an empty list prints the offending lines when the test
    // fails.
    expect(log.filter((line) => secrets.some((secret) => line.includes(String(secret))))).toEqual([]);
  });

  test("another user's credentials are refused with a message", async () => {
    const server = await startServer();
    await server.set({ theme: 'none' });
    const { user, account } = await signInAs(server, version);
    // Without a token the next request has to ask for a sign-in.
    user.oauthToken = undefined;
    const asking = StorageAPI.getPortals(user, account);
    await fillSignIn(server, 'sam');
    expect(await failureOf(asking)).toBeInstanceOf(Cancel);
    await expect.element(page.getByText('Sign in with this account: alex@harbor.example')).toBeVisible();
    // The other user's token must not be stored on this record, or requests for alex would run
    // with the rights of sam.
    expect(user.oauthToken).toBeUndefined();

    // The refusal is not final: the next request opens the page again and succeeds with the right
    // user.
    const repeated = StorageAPI.getPortals(user, account);
    await fillSignIn(server);
    expect(await repeated).toHaveLength(3);
  });

  test('a server that does not answer is shown only to a user who asked for something', async () => {
    const server = await startServer();
    const { user, account } = await signInAs(server, version);
    // The pattern matches every request, so discovery, tokens and data are cut off alike while the
    // callback runs.
    await whileDisturbed(server, /./, 'a cut connection', async () => {
      await failureOf(manager.refresh());
      await failureOf(StorageAPI.getContentsForSync(user, account, 'sales'));
      API.clearAPI(user);
      await failureOf(AccountAPI.getRecalledItems(user, account, { reports: [] }));
      expect(browser()).toBeNull();

      // Browsing a folder is the user's own action, so here the page appears, and closing it fails
      // the request.
      const browsing = StorageAPI.getContents(user, account, 'sales');
      await expect.poll(browser).not.toBeNull();
      await closeBrowser();
      await failureOf(browsing);
    });
  });

  test('form sign-in resumes every interrupted request through one page', async () => {
    const server = await startServer();
    await server.set({ theme: 'none' });
    const { user, account } = await signInAs(server, version);
    await server.set({ gate: 'form' });
    const asking = [StorageAPI.getPortals(user, account), StorageAPI.getContents(user, account, 'sales')];
    await fillSignIn(server);
    // Both requests get their own results, three portals and no documents, although the form was
    // sent once.
    expect((await Promise.all(asking)).map(({ length }) => length)).toEqual([3, 0]);
    expect(await countRequests(server, /POST \/sign-in/)).toBe(1);
    expect(browser()).toBeNull();
  });

  test('a locked device is told why it cannot sign in', async () => {
    const server = await startServer();
    await server.set({ device: 'locked' });
    // The credentials are right, so the failure stems from the device alone. The caller gets the
    // general text, and the reason is shown on the screen.
    const registering = AccountAPI.registerAccount(server.url[version]);
    await fillSignIn(server);
    expect(await failureOf(registering)).toBe('Unable to connect');
    await expect.element(page.getByText('Please contact your Orlani server administrator.')).toBeVisible();
  });

  test("the browser host exchanges its page's session for tokens", async () => {
    const server = await startServer();
    const body = new URLSearchParams({ username: 'sam', password: server.password, next: `${server.url[2]}/api` });
    // This sign-in happens outside the app and leaves its session in the test's browser, so the
    // login below needs no form.
    await fetch(`${server.url[2]}/sign-in`, { method: 'POST', body });
    native.appinfo = { platform: 'browser' };
    // The host's account ID picks the organization, which is why the user ends up with Juniper
    // Labs and no other account.
    vi.spyOn(Environment, 'accountID', 'get').mockReturnValue('juniper');
    const user = await AccountAPI.login(server.url[version]);
    expect(accountsOf(user)).toMatchObject([{ organization: { title: 'Juniper Labs' } }]);
  });
});

test.each([
  ['a redirect', 1],
  ['a redirect of those who show a token', 1],
  ['a redirect to another origin', 0],
])('a refresh token follows %s: %i', async (answer, renewals) => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 2, 'sam');
  await server.expireTokens();
  // Only the log matters here, so the request may succeed or fail. The last row expects no
  // successful renewal, since a refresh token must not be handed to another origin.
  await whileDisturbed(server, /token$/, answer, () =>
    Promise.allSettled([StorageAPI.getContentsForSync(user, account, 'sales')]),
  );
  expect(await countRequests(server, /oauth\/token 200/)).toBe(renewals);
});

test('a form in front of the description is passed before the sign-in', async () => {
  const server = await startServer();
  await server.set({ gate: 'form' });
  const login = AccountAPI.login(server.url[2]);
  // The first form guards the server's description and the second is the sign-in itself. They are
  // filled in as different users, which proves that the second one decides who is signed in.
  await fillSignIn(server);
  await fillSignIn(server, 'sam');
  expect((await login).uid).toBe('sam');
});

test('closing a form sign-in fails the waiting request with Cancel, and opens no second page', async () => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 2, 'sam');
  await server.set({ gate: 'form' });
  const asking = StorageAPI.getPortals(user, account);
  await signInForm();
  await closeBrowser();
  // The closed page has to end the waiting request too; repeating it would meet the gate again and
  // open another page.
  expect(await failureOf(asking)).toBeInstanceOf(Cancel);
  expect(browser()).toBeNull();
});

test('Basic authentication asks once and resumes the request', async () => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 2, 'sam');
  await server.set({ gate: 'basic' });
  // A Basic challenge can also make the browser show its own login dialog, which would stand in
  // the way of the app's prompt.
  await dismissBrowserLogins();
  const asking = StorageAPI.getPortals(user, account);
  await expect.element(page.getByText('Please enter your Orlani username and password to connect')).toBeVisible();
  await page.getByPlaceholder('Username').fill('sam');
  await page.getByPlaceholder('Password').fill(server.password);
  await page.getByRole('button', { name: 'OK' }).click();
  expect(titles(await asking)).toEqual(['Sales', 'Public']);
});

test('a workflow waits in the system browser until the delegate hears that it is done', async () => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 2, 'sam');
  await server.set({ gate: 'workflow' });
  // A null result is what a blocked window gives.
  vi.spyOn(window, 'open').mockReturnValue(null);
  const asking = StorageAPI.getPortals(user, account);

  // The tab was blocked, so the user is offered its address.
  const link = page.getByRole('link', { name: 'Continue in the browser' });
  await expect.element(link).toBeVisible();
  const body = new URLSearchParams({ username: 'sam', password: server.password });
  // The workflow is completed at the server by a separate request, so the app has no way to
  // notice, and the request stays pending until challengeDone is called.
  await fetch(link.element().getAttribute('href') ?? '', { method: 'POST', body });
  expect(asking.state()).toBe('pending');
  API.authDelegate?.challengeDone();
  expect(await asking).toHaveLength(2);
});

test('a version-1 portal with a session of its own is signed in to', async () => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 1);
  // The portal sessions are switched on after the user has signed in, so the token is still good
  // and the form that appears belongs to the portal.
  await server.set({ portalSessions: true });
  const listing = StorageAPI.getContents(user, account, 'sales');
  await fillSignIn(server);
  expect(await listing).toEqual([]);
});

test('a token that is refused again straight after its renewal fails the request', async () => {
  const server = await startServer();
  const { user, account } = await signInAs(server, 2, 'sam');
  const api = API.apiForAccount(user);
  // The refused token is written into the address, so a renewal cannot help. After one renewal the
  // second 401 has to reach the caller, or the request would go round without end.
  const url = `${server.url[2]}/api/2/user?access_token=never-valid`;
  const request = api?.request('stubborn', { user, account }, () => ({ url, type: 'GET' }));
  expect(await failureOf(request?.execute() ?? Promise.resolve())).toMatchObject({ reply: { status: 401 } });
  expect(await countRequests(server, /oauth\/token/)).toBe(1);
});

test('an address that is no analytics server fails, and is asked again by the next call', async () => {
  const server = await startServer();
  const user = User.fromObject({ serverURL: `${server.url[2]}/nothing` });
  await failureOf(AccountAPI.getUser(user));
  // A failed discovery must not be kept, or every later call for this address would get the old
  // failure without asking the server.
  expect(API._APIOperations.has(user.serverURL)).toBe(false);
  expect(await failureOf(AccountAPI.registerAccount(user.serverURL))).toBe('Unable to connect');
});

test('a server that does not answer shows that in its page, unless the device is offline', async () => {
  const user = User.fromObject({ serverURL: 'http://127.0.0.1:1' });
  // Nothing is expected to listen on this port, so the connection is refused while the device
  // itself counts as online.
  const asking = AccountAPI.getUser(user);
  await expect.element(page.getByText('The page cannot be reached.')).toBeVisible();
  await closeBrowser();
  expect(await failureOf(asking)).toBeInstanceOf(Cancel);

  // Either sign of being offline is enough, the native connection type or the browser's onLine
  // flag, so the first is set back to wifi before the second is tried. In both cases the request
  // fails by itself without a page to close.
  native.connection = { type: 'none' };
  expect(await failureOf(AccountAPI.getUser(user))).toMatchObject({ isUnanswered: true });
  native.connection = { type: 'wifi' };
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  expect(await failureOf(AccountAPI.getUser(user))).toMatchObject({ isUnanswered: true });
});

test('an address that the user has turned away from opens no page', async () => {
  const serverURL = 'http://127.0.0.1:1';
  const leaving = new AbortController();
  AccountAPI.registerAccount(serverURL, leaving.signal);
  // The signal is aborted while the address is still being asked, and the operation kept for it
  // has to disappear.
  leaving.abort();
  await expect.poll(() => API._APIOperations.has(serverURL)).toBe(false);
});

test('a page that completes without changing anything is not opened for ever', async () => {
  const server = await startServer();
  const { user } = await signInAs(server, 2, 'sam');
  const url = `${server.url[2]}/sso/session`;
  // The address answers with a page for a user who is already signed in, so completing that page
  // changes nothing and the repeated request meets it again. The call must then fail with WEB_VIEW
  // instead of opening it once more.
  const call = API.call('page', { user }, (api) =>
    api.request('page', { user }, () => ({ url, type: 'GET' })).execute(),
  );
  expect(await failureOf(call)).toMatchObject({ code: 'WEB_VIEW', context: url });
});

test('a sign-in page must be a web address', async () => {
  // The scheme is checked before a page is opened, so a script link fails without a browser
  // appearing.
  expect(await failureOf(API._quasiFederatedLogin('javascript:alert(1)'))).toBeInstanceOf(Error);
  expect(browser()).toBeNull();
});
