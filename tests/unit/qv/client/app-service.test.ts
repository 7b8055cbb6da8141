import 'css/base.css';
import { raiseShellEvent } from 'platform/native/events';
import { AccountManager } from 'qv/accounts/account-manager';
import { APIV2 } from 'qv/api/v2/api-v2';
import { AppService } from 'qv/client/appService/app-service';
import { _getLibraryItemByTitle } from 'qv/client/appService/link-documents';
import { parseLink } from 'qv/client/appService/link-parser';
import { Library } from 'qv/library/library';
import { ImportManager } from 'qv/storage/import-manager';
import { failureOf, signInAs, useAccounts } from 'support/accounts';
import { packFixture, shop } from 'support/document-fixtures';
import { countRequests, fillSignIn, signInForm, startServer } from 'support/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

const manager = AccountManager.getInstance();
const library = Library.getInstance();
const opened = vi.fn();
const navigateToController = vi.fn();
const splash = () => document.querySelector('.splash-screen');
const alerts = (text: string) => expect.element(page.getByText(text)).toBeVisible();

beforeEach(() => {
  AppService.clientNavigation = { navigateToController };
  Object.assign(manager, { library, importManager: ImportManager.getInstance() });
  opened.mockClear();
  library.on(Library.EVENT_OPEN_DOCUMENT, opened);
});
afterEach(async () => {
  library.off(Library.EVENT_OPEN_DOCUMENT, opened);
  await expect.poll(splash).toBeNull();
});

/** Hands the app a link and returns the promise that it publishes for it. */
function follow(link: string): JQuery.Promise<void> {
  raiseShellEvent('INTENT', link);
  if (!AppService.promise) throw new Error('The link was not accepted');
  return AppService.promise;
}

/** Answers the question that comes before a server without an account, or before an invitation. */
const answer = (button: 'Connect' | 'Add Account' | 'Cancel') => page.getByRole('button', { name: button }).click();

async function setUp() {
  const server = await startServer();
  const document = { viewType: 'DORVAN', bytes: packFixture(shop()) };
  await server.publish({ ...document, uid: 'open', title: 'Open figures', portal: 'public' });
  await server.publish({ ...document, uid: 'q1', title: 'Q1', portal: 'sales' });
  await server.publish({ ...document, uid: 'trial', title: 'Trial', portal: 'pharma' });
  await server.publish({ ...document, uid: 'pie', title: 'Pie', portal: 'public', viewType: 'ZOLTA' });
  // The test's server has a path, which a version-2 link cannot carry.
  vi.spyOn(AppService, 'parseURL').mockImplementation((text) => {
    const resource = parseLink(text);
    return resource.version === 2 ? Object.assign(resource, { serverURL: server.url[2] }) : resource;
  });
  const link = (query: string) => `orlani://host?${query}`;
  return { server, link };
}

test.each([
  ['a server', 'type=server'],
  ['a document', 'type=document&document=open&portal=public'],
  ['an invitation', 'type=invitation&invitation=i1'],
  ['a version-1 server', ''],
])('a link to %s without an account contacts it only once the user agrees', async (_target, query) => {
  const { server, link } = await setUp();
  const following = follow(query ? link(query) : server.url[1].replace('http', 'orlani-http'));
  await alerts(location.host);
  await answer('Cancel');
  await Promise.allSettled([following]);
  expect([await server.requests(), manager.users.length]).toEqual([[], 0]);
});

test('a public document is downloaded behind the splash and opened, and is then found in the library', async () => {
  const { server, link } = await setUp();
  await server.set({ downloads: 'held' });
  const progress = vi.fn();
  const following = follow(link('type=document&document=open&portal=public')).progress(progress);
  await answer('Connect');
  await alerts('Downloading Report');

  raiseShellEvent('INTENT', link('type=server'));
  expect([AppService.promise, AppService.lastResource]).toEqual([null, null]);
  await server.set({ downloads: 'normal' });
  await following;
  expect(progress).toHaveBeenLastCalledWith(1);
  expect(opened.mock.lastCall?.slice(1)).toMatchObject([{ id: 'open' }, true, { documentID: 'open' }]);
  expect(manager.accounts).toMatchObject([{ user: { isPublic: true }, label: 'Harbor Trading(Public)' }]);

  await follow(link('type=document&document=open'));
  await follow(link('type=document&title=Open%2520figures'));
  expect([opened.mock.calls.length, await countRequests(server, /download/)]).toEqual([3, 1]);
  const elsewhere = { serverURL: `${server.url[2]}/elsewhere` };
  await failureOf(_getLibraryItemByTitle(elsewhere, 'Open figures').execute());
  await _getLibraryItemByTitle({ serverURL: `${server.url[2]}/` }, 'Open figures').execute();
});

test.each([1, 2])('a private document asks for a sign-in (version %i)', async (version) => {
  const { server, link } = await setUp();
  const following = follow(
    version === 1
      ? `${server.url[1].replace('http', 'orlani-http')}/SourceManager/sales/q1`
      : link('type=document&document=q1&portal=sales'),
  );
  await answer('Connect');
  await fillSignIn(server, 'sam');
  await following;
  const accountID = version === 1 ? 'sam' : 'juniper';
  expect(opened.mock.lastCall?.[1]).toMatchObject({ id: 'q1', userID: 'sam', accountID });
});

test.each([
  ['gives no document without a token', 'required', 0],
  ['calls the missing token invalid', 'optional', 1],
])('so does a server that %s', async (_server, token_type, refusals) => {
  const { server, link } = await setUp();
  const describe = APIV2.fromResponse;
  vi.spyOn(APIV2, 'fromResponse').mockImplementation(({ resources = {} }) => {
    const download = resources.orlani_download;
    // A token among the fields takes the place of this one.
    const url = `${download?.requests?.POST?.url}?access_token=none`;
    Object.assign(download ?? {}, { token_type, requests: { POST: { url } } });
    return describe({ resources });
  });
  const following = follow(link('type=document&document=q1&portal=sales'));
  await answer('Connect');
  await fillSignIn(server, 'sam');
  await following;
  expect(opened.mock.lastCall?.[1]).toMatchObject({ id: 'q1', userID: 'sam' });
  expect(await countRequests(server, /download 401/)).toBe(refusals);
});

test('backing out of that sign-in fails the link quietly', async () => {
  const { link } = await setUp();
  const following = follow(link('type=document&document=q1&portal=sales'));
  await answer('Connect');
  await signInForm();
  await page.getByRole('button', { name: 'Close' }).click();
  await failureOf(following);
  expect(document.querySelector('.alert')).toBeNull();
});

test.each([
  ['type=document&document=trial&portal=pharma', 'You do not have access to this Orlani content.'],
  ['type=document&document=pie&portal=public', 'This type of report cannot be opened'],
  ['type=document&title=Unknown', 'The link cannot be opened by this app.'],
  ['type=document', 'The link cannot be opened by this app.'],
  ['type=issue', 'Orlani Strovi is not yet supported'],
  ['type=foo', 'Unknown AppService type: foo'],
])('%s says "%s"', async (query, message) => {
  const { server, link } = await setUp();
  await signInAs(server, 2, 'sam');
  await failureOf(follow(link(query)));
  await alerts(message);
  expect(await countRequests(server, /download 200/)).toBe(0);
});

test('a malformed link is shown and not accepted', async () => {
  raiseShellEvent('INTENT', 'orlani://h?type=document&document=..');
  await alerts('Invalid URL');
  expect(AppService.promise).toBeNull();
});

test('a cancelled import ends the link, so that the next one is handled', async () => {
  const { server, link } = await setUp();
  const { user } = await signInAs(server, 2, 'sam');
  await server.set({ downloads: 'held' });
  const following = follow(link('type=document&document=q1&portal=sales'));
  await alerts('Downloading Report');
  manager.removeAccount(user);
  await failureOf(following);
  await follow('orlani://h/SourceManager/portal');
});

test('an invitation adds its account to the signed-in user, once, and only if the user agrees', async () => {
  const { server, link } = await setUp();
  await signInAs(server, 2, 'sam');
  const invitation = link(`type=invitation&account=harbor&invitation=${await server.invite('harbor')}`);
  const declined = follow(invitation);
  await alerts(location.host);
  await answer('Cancel');
  await failureOf(declined);
  expect(await countRequests(server, /invitations/)).toBe(0);
  await expect.poll(() => document.querySelector('.alert')).toBeNull();

  const accepted = follow(invitation);
  await answer('Add Account');
  await accepted;
  await expect.poll(() => manager.accounts.map(({ label }) => label)).toEqual(['Juniper Labs', 'Harbor Trading']);
  expect(navigateToController).toHaveBeenCalledWith('ConnectViewController');
  await follow(invitation);
  expect(await countRequests(server, /invitations/)).toBe(1);
});

test("a workflow's link resumes the link that waits for it, and alone it just succeeds", async () => {
  const { server, link } = await setUp();
  await signInAs(server, 2, 'sam');
  await server.set({ gate: 'workflow' });
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  follow(link('type=document&document=q1&portal=sales'));
  await expect.poll(() => open.mock.calls).toHaveLength(1);
  const body = new URLSearchParams({ username: 'sam', password: server.password });
  await fetch(String(open.mock.calls[0][0]), { method: 'POST', body });

  await follow('orlani://h?type=auth_workflow');
  expect(opened).toHaveBeenCalledOnce();
  await follow('orlani://h?type=auth_workflow');
});
