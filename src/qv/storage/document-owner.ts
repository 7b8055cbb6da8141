import { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { accountsOf, type User } from 'qv/accounts/user';

/** For whom a document is fetched. */
export interface DocumentOwner {
  user: User;
  account: Account;
}

/**
 * The signed-in user of that uid; of namesakes on two servers, the one who has the account. An account that the user
 * doesn't list is made up of its uid.
 */
export function findOwner(userID: string | undefined, accountID: string | undefined): DocumentOwner | undefined {
  const manager = AccountManager.getInstance();
  const user = manager.getAccountByUid(accountID, userID ?? '')?.user ?? manager.getUserByUid(userID);
  if (!user) return undefined;
  const account = accountsOf(user).find(({ uid }) => uid === accountID) ?? Account.fromObject({ uid: accountID });
  return { user, account };
}
