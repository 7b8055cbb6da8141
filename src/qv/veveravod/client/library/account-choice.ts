import { type AccountEntry, AccountManager } from 'qv/accounts/account-manager';
import { isSameServer } from 'qv/api/same-server';
import type { FilterState } from 'qv/library/library-filters';

/** The accounts that the library can be filtered on. With a single one there is nothing to choose. */
export function accountChoices(): AccountEntry[] {
  const { accounts } = AccountManager.getInstance();
  return accounts.length > 1 ? accounts : [];
}

/** The one that the filters name, unless it has gone. */
export function chosenAccount({ account, user }: Partial<FilterState>): AccountEntry | undefined {
  if (!account || !user) return undefined;
  return accountChoices().find(
    (entry) => entry.account.uid === account.uid && entry.user.uid === user.uid && isSameServer(entry.user, user),
  );
}
