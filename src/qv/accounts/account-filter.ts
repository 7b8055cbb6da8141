import type { Account } from 'qv/accounts/account';
import { accountsOf, type User } from 'qv/accounts/user';
import { ArrayList } from 'qv/collections/array-list';

/** The one user and account that a hosting page shows. Any text counts as set; the empty one matches nothing. */
export interface AccountFilter {
  userID?: string | null;
  accountID?: string | null;
}

const passes = (uid: string | undefined, wanted?: string | null) => typeof wanted !== 'string' || uid === wanted;

function withAccounts(user: User, accounts: Account[]): User {
  return Object.assign(user.clone(), { accounts: new ArrayList(accounts) });
}

/** Whether the filter hides anything at all. */
export function isFiltering({ userID, accountID }: AccountFilter): boolean {
  return typeof userID === 'string' || typeof accountID === 'string';
}

/** Copies of the users who pass the filter, each with the accounts that pass it. */
export function applyFilter(users: readonly User[], { userID, accountID }: AccountFilter): User[] {
  return users
    .filter(({ uid }) => passes(uid, userID))
    .map((user) => {
      const accounts = accountsOf(user.clone()).filter(({ uid }) => passes(uid, accountID));
      return withAccounts(user, accounts);
    });
}

/** The full list after changes to its filtered view: what the filter hides is kept, the rest follows the view. */
export function carryBack(stored: readonly User[], visible: readonly User[], filter: AccountFilter): User[] {
  const shown = visible.filter(({ uid }) => passes(uid, filter.userID));
  const isVisible = ({ uid }: Account) => passes(uid, filter.accountID);
  const merged = (current: User, storedAccounts: Account[]) =>
    withAccounts(current, [
      ...storedAccounts.filter((account) => !isVisible(account)),
      ...accountsOf(current).filter(isVisible),
    ]);

  const kept = stored.flatMap((user) => {
    if (!passes(user.uid, filter.userID)) return user;
    const current = shown.find(({ uid }) => uid === user.uid);
    return current ? merged(current, accountsOf(user)) : [];
  });
  const added = shown.filter((user) => !user.isPublic && !stored.some(({ uid }) => uid === user.uid));
  return [...kept, ...added.map((user) => merged(user, []))];
}
