import { getLogger } from 'platform/logging';
import { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { storedAddress } from 'qv/accounts/stored-address';
import { findAccount, User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { Cancel } from 'qv/api/cancel';
import type { RequestFields } from 'qv/api/network-operation';
import { namedOperation } from 'qv/api/promises';
import { isSameServer } from 'qv/api/same-server';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { Environment } from 'qv/environment/environment';
import type { Operation } from 'qv/execution/operation';
import { Alert } from 'qv/ui/alert';
import { originOf, resolveAddress } from 'qv/utils/addresses';
import { clientText, getString } from 'qv/utils/localization-string-handler';

/** The alert's other button. */
const AGREE = 0;

const logger = getLogger('qv.client.appService.AppService');

/** Whom a link names. */
export type LinkOwner = Pick<AppServiceResource, 'serverURL' | 'userID' | 'accountID'>;

interface Question {
  title: string;
  message: string;
  button: string;
}

/** Asks about a link's server. Fails with `Cancel` when the user declines. */
async function ask(serverURL: string, { title, message, button }: Question): Promise<void> {
  const answer = await Alert.show({
    title,
    message: `${resolveAddress(serverURL)?.host}\n${message}`,
    cancelButton: getString('Cancel'),
    otherButtons: [button],
  });
  if (answer !== AGREE) throw new Cancel();
}

/**
 * Resolves once a link may contact its server, and fails with `Cancel` when the user declines. Any page can open a
 * link, and a server's sign-in page may answer by itself, so the user is asked about servers without an account.
 */
export async function agreeToContact(serverURL: string): Promise<void> {
  const origin = originOf(serverURL);
  const isKnown = AccountManager.getInstance().nonPublicAccounts.some(
    ({ user }) => originOf(user.serverURL) === origin,
  );
  // The hosted client's links are its own page's address.
  if (isKnown || (Environment.isChrome() && origin === location.origin)) return;
  await ask(serverURL, {
    title: clientText('Connect to this server?'),
    message: clientText('You have no account there Connect only if you trust the server'),
    button: clientText('Connect'),
  });
}

/**
 * Resolves once the user wants to accept a link's invitation, and fails with `Cancel` when they decline. Many
 * organizations may share a server, and the one that is joined may lock the app. Its name is not shown, since a link could
 * name another.
 */
export function agreeToJoin(serverURL: string): Promise<void> {
  return ask(serverURL, {
    title: clientText('Accept this invitation?'),
    message: clientText('It adds an account there Accept it only if you know who invited you'),
    button: clientText('Add Account'),
  });
}

/** The user whom the link means: by uid, else by account, else by server alone. A public user is the last resort. */
export function _getExistingUser({ serverURL, userID, accountID }: LinkOwner): User | undefined {
  if (!serverURL) return undefined;
  const users = AccountManager.getInstance()
    .users.toArray()
    .filter((user) => user.serverURL && isSameServer(user, { serverURL }));
  if (userID) return users.find(({ uid }) => uid === userID);
  const matches = users.filter((user) => !accountID || findAccount(user, accountID));
  return matches.find(({ isPublic }) => !isPublic) ?? matches.at(accountID ? -1 : 0);
}

/** Signs somebody in at the link's server and adds them to the users. */
export function _getNewUser({ serverURL, userID, accountID }: LinkOwner, parameters?: RequestFields): Operation<User> {
  return namedOperation('getNewUser', async () => {
    logger.debug('User must be created');
    const account = accountID ? Account.fromObject({ uid: accountID }) : undefined;
    const newcomer = User.fromObject({ serverURL: storedAddress(serverURL), uid: userID });
    const user = await AccountAPI.getUser(newcomer, account, null, parameters);
    AccountManager.getInstance().adopt(user);
    return user;
  });
}

/** The link's user. When nobody is signed in, somebody signs in, or else the server's public user stands in. */
export function _getNewOrExistingUser(owner: LinkOwner, parameters?: RequestFields, signIn = true): Operation<User> {
  return namedOperation('getNewOrExistingUser', () => {
    const user = _getExistingUser(owner);
    if (user && !(user.isPublic && signIn)) {
      logger.debug('User already exists');
      return user;
    }
    if (signIn) return _getNewUser(owner, parameters).execute();
    return AccountManager.getInstance().getPublicUser(owner.serverURL, owner.accountID);
  });
}
