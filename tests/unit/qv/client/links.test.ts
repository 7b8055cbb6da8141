import { AccountManager } from 'qv/accounts/account-manager';
import { storedAddress } from 'qv/accounts/stored-address';
import { accountsOf, User } from 'qv/accounts/user';
import { Cancel } from 'qv/api/cancel';
import { parseLink } from 'qv/client/appService/link-parser';
import { _getExistingUser, _getNewOrExistingUser, _getNewUser, agreeToContact } from 'qv/client/appService/link-users';
import { failureOf, signInAs, useAccounts } from 'support/accounts';
import { fillSignIn, startServer } from 'support/server';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

test.each([
  [
    'orlani-http://h:8080/app/SourceManager/P1/D%201',
    { version: 1, type: 'document', serverURL: 'http://h:8080/app', portalID: 'P1', documentID: 'D%201' },
  ],
  [
    'orlani://h/sourcemanager/P1/D1&linkedDocument=true',
    { serverURL: 'https://h/', documentID: 'D1', linkedDocument: true, callback: null },
  ],
  ['orlani://h/SourceManager/P1/D1?callback=mail%253A%252F%252Fback', { documentID: 'D1', callback: 'mail://back' }],
  ['orlani://h/SourceManager/P1', { type: 'portal', documentID: undefined }],
  ['orlani://h/some/path', { type: 'server', serverURL: 'https://h/some/path' }],
  [
    'orlani://h:81/ignored?type=document&document=D1&protocol=http&title=Q1%2520Sales&account=A&user=U',
    { version: 2, serverURL: 'http://h:81', documentID: 'D1', documentTitle: 'Q1 Sales', accountID: 'A', userID: 'U' },
  ],
  ['orlani://h?type=server&protocol=https%3A%2F%2Felsewhere%2F%3F', { serverURL: 'https://h' }],
  ['orlani://h?type=document&document=a..b&callback=javascript%3Aalert(1)', { documentID: 'a..b', callback: null }],
])('the link %s', (link, fields) => {
  expect(parseLink(link)).toMatchObject({ url: link, ...fields });
});

test.each([
  'orlani://h?type=document&document=%E0%A4%A',
  'orlani://h?type=document&title=100%25',
  'orlani://h?type=document&document=..',
  'orlani://h?type=document&portal=a%2F..%2Fb',
  'orlani://h/SourceManager/%2e%2E/D1',
  'orlani://h/SourceManager/P1/x%252f.\t.',
  'orlani-http://',
  'orlani-http:h',
  'orlani://bank.example%2F.h?type=server',
])('the link %s is invalid', (link) => {
  expect(() => parseLink(link)).toThrow(URIError);
});

test.each([
  ['http://bank.example:443@Stranger.example:80', 'stranger.example'],
  ['https://bank.example\u2044x.stranger.example', 'bank.xn--examplex-k03d.stranger.example'],
  ['https://b\u0430nk.example', 'xn--bnk-6cd.example'],
])('before it contacts %s, a link names %s', async (serverURL, host) => {
  const refusal = failureOf(agreeToContact(serverURL));
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent(new RegExp(`\\?\\s*${host}\\s+You have no account there`));
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(await refusal).toBeInstanceOf(Cancel);
});

test('a link finds a signed-in user before the public one, and makes a public one only when it may not sign in', async () => {
  const server = await startServer();
  const owner = { serverURL: server.url[2], accountID: 'juniper' };
  const stranger = await _getNewOrExistingUser(owner, undefined, false).execute();
  expect(stranger).toMatchObject({ isPublic: true, uid: `PUBLIC_USER_${owner.serverURL}_juniper` });

  const { user } = await signInAs(server, 2, 'sam');
  expect(_getExistingUser(owner)).toBe(user);
  expect(_getExistingUser({ serverURL: owner.serverURL.toUpperCase() })).toBe(user);
  expect(_getExistingUser({ ...owner, accountID: 'harbor' })).toBeUndefined();
  expect(_getExistingUser({ serverURL: server.url[1], userID: 'sam' })).toBeUndefined();
});

test('a server keeps one spelling of its address, however people and links write it', () => {
  expect(storedAddress('HTTPS://Host.example:443/App/?page=1#top')).toBe('https://host.example/App');
  const user = User.fromObject({ uid: 'u', serverURL: 'http://h/app/', accounts: [{ uid: 'a' }] });
  AccountManager.getInstance().users.addItem(user);
  expect(storedAddress('http://h:80/app')).toBe(user.serverURL);
  expect(_getExistingUser({ serverURL: 'http://h/app', userID: 'u' })).toBe(user);
  expect(_getExistingUser({ serverURL: 'http://h/app', accountID: 'a' })).toBe(user);
});

test('an invitation travels with the sign-in of a new user', async () => {
  const server = await startServer();
  const invitation_uid = await server.invite('harbor');
  const adding = _getNewUser({ serverURL: server.url[2], userID: 'sam&redirect_uri=x' }, { invitation_uid }).execute();
  await fillSignIn(server, 'sam');
  expect(accountsOf(await adding).map(({ uid }) => uid)).toEqual(['juniper', 'harbor']);
  expect(AccountManager.getInstance().users.length).toBe(1);
});
