import { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { findAccount, User } from 'qv/accounts/user';
import { AppService } from 'qv/client/appService/app-service';
import { AppServiceResourceType } from 'qv/client/appService/app-service-resource-type';
import { ArrayList } from 'qv/collections/array-list';
import { Environment } from 'qv/environment/environment';

function hostUser(uid: string): User {
  const accounts = AccountManager.getInstance();
  const known = accounts.getUserByUid(uid);
  if (known) return known;
  const user = User.fromObject({ uid, serverURL: Environment.serverURL ?? undefined });
  accounts.users.addItemAt(0, user);
  accounts.refresh();
  return user;
}

/**
 * The user and the account that a hosting page names; neither on a device. Those that are not known yet get a bare
 * record, which the server's answer completes.
 */
export function resolveHostAccount(): { user?: User; account?: Account } {
  const { userID, accountID } = Environment;
  if (!userID) return {};
  const user = hostUser(userID);
  if (!accountID) return { user };

  const known = findAccount(user, accountID);
  const account = known ?? Account.fromObject({ uid: accountID });
  if (!known) user.accounts = new ArrayList([account]);
  return { user, account };
}

/** Whether `resolveHostAccount` finds its answer in the list, so that it neither changes that nor asks a server. */
export function isHostAccountKnown(): boolean {
  const { userID, accountID } = Environment;
  if (!userID) return true;
  const user = AccountManager.getInstance().getUserByUid(userID);
  return user !== null && (!accountID || findAccount(user, accountID) !== undefined);
}

/** A visitor who was sent a link to one document, in a browser, has no library to go to. */
export function isLoneDocument(): boolean {
  const isAnonymous = Environment.isChrome() && !Environment.accountID && !Environment.userID;
  return isAnonymous && AppService.lastResource?.type === AppServiceResourceType.VEVERAVOD_DOCUMENT;
}
