import { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { findAccount, type User } from 'qv/accounts/user';
import { isSameServer } from 'qv/api/same-server';
import type { DocumentIdentity } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';

/** For whom a document is fetched. */
export interface DocumentOwner {
  user: User;
  account: Account;
}

/**
 * The signed-in user of that uid on that server; of namesakes, the one who has the account. An account that the user
 * doesn't list is made up of its uid.
 */
export function findOwner({ serverURL, userID, accountID }: DocumentIdentity): DocumentOwner | undefined {
  const namesakes = AccountManager.getInstance()
    .users.toArray()
    .filter((user) => user.uid === userID && isSameServer(user, { serverURL }));
  const user = namesakes.find((user) => findAccount(user, accountID)) ?? namesakes.at(0);
  if (!user) return undefined;
  const account = findAccount(user, accountID) ?? Account.fromObject({ uid: accountID });
  return { user, account };
}

/** Names a user's copy of a server's document. */
export function identityOf(
  user: User,
  account: Pick<Account, 'uid'>,
  { portalID, uid }: Pick<Content, 'portalID' | 'uid'>,
): DocumentIdentity {
  return { serverURL: user.serverURL, userID: user.uid, accountID: account.uid, portalID, id: uid };
}
