// Signed-in users, for tests that run in the browser.
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { accountsOf, User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { AuthenticationDelegate } from 'qv/api/authentication-delegate';
import { ThemeAPI } from 'qv/api/theme-api';
import type { Thenable } from 'qv/execution/thenable';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { useDeviceHost } from 'support/device';
import type { TestServer } from 'support/server';
import { loadStrings } from 'support/strings';
import { afterEach, beforeAll, beforeEach } from 'vitest';

/** Gives each test of the file a device on which nobody is signed in, wired for server calls as the start-up does. */
export function useAccounts(): void {
  useDeviceHost();
  beforeAll(() => loadStrings());
  beforeEach(async () => {
    await AccountManager.getInstance().unlock();
    API.authDelegate = new AuthenticationDelegate();
    AccountManager.getInstance().accountAPI = AccountAPI;
    ThemeManager.getInstance().themeAPI = ThemeAPI;
  });
  afterEach(() => {
    AccountManager.getInstance().removeAllAccounts();
    document.querySelector<HTMLElement>('.host-browser button')?.click();
    for (const leftover of document.querySelectorAll('.alert, .alert-shade')) leftover.remove();
  });
}

/** Adds "alex" or "sam" to the signed-in users without showing a sign-in page. The device counts as registered. */
export async function signInAs(
  server: TestServer,
  version: 1 | 2 = 2,
  userName = 'alex',
): Promise<{ user: User; account: Account }> {
  const oauthToken = await server.issueTokens(userName);
  const user = await AccountAPI.getUser(User.fromObject({ serverURL: server.url[version], oauthToken }));
  user.device = { ...user.device, title: 'Test device' };
  AccountManager.getInstance().users.addItem(user);
  return { user, account: accountsOf(user)[0] };
}

/** What a promise fails with. */
export function failureOf(promise: Thenable): Promise<unknown> {
  return Promise.resolve(promise).then(
    () => Promise.reject(new Error('The promise did not fail')),
    (failure) => failure,
  );
}
