import { deviceStorage } from 'platform/device-storage';
import { User, type UserData } from 'qv/accounts/user';
import { parseJsonBody } from 'qv/utils/json-body';
import { type Counted, LastingRecord } from 'qv/utils/lasting-record';

export const USERS_KEY = 'OrlaniAccounts';
const REVISION_KEY = 'OrlaniAccountsRevision';
/** Names the tab that was the last to read the list, by the time at which it started. */
const READER_KEY = 'OrlaniAccountsReader';
const thisTab = String(performance.timeOrigin);
/** The revision of a list that is missing, or that has yet to change. */
const UNKNOWN = -1;

interface UserList extends Counted {
  users: readonly UserData[];
}

/** Without the last seconds, a lock that has just been imposed would be lifted. */
const list = new LastingRecord<UserList>('accounts.json', {
  read() {
    const users = parseJsonBody<object>(deviceStorage.getItem(USERS_KEY));
    return Array.isArray(users)
      ? { users, revision: Number(deviceStorage.getItem(REVISION_KEY) ?? UNKNOWN) }
      : { users: [], revision: UNKNOWN };
  },
  write({ users, revision }) {
    // Should local storage refuse the new list, an old one must not stay beside the new revision.
    deviceStorage.removeItem(USERS_KEY);
    deviceStorage.setItem(USERS_KEY, JSON.stringify(users));
    deviceStorage.setItem(REVISION_KEY, String(revision));
  },
});

/**
 * Brings back what the browser had yet to store when it was killed. From now on, the list is this tab's, until another one
 * reads it. Fails when it cannot be read.
 */
export function restoreUsers(): Promise<void> {
  deviceStorage.setItem(READER_KEY, thisTab);
  return list.restore();
}

/** Whether this tab knows the list. One that was suspended may wake when another has long changed it. */
export function isUserListCurrent(): boolean {
  return (deviceStorage.getItem(READER_KEY) ?? thisTab) === thisTab;
}

/** The stored users, without their tokens. */
export function readUsers(): User[] {
  return list
    .read()
    .users.filter(Boolean)
    .map((data) => User.fromObject(data));
}

/** Whether the list is known to be whole. If it was lost, nobody can be said to have left. */
export function isUserListKnown(): boolean {
  return list.read().revision !== UNKNOWN;
}

/** Replaces the list. */
export function storeUsers(users: readonly User[]): void {
  const text = JSON.stringify(users.map((user) => ({ ...user, oauthToken: undefined })));
  if (text !== JSON.stringify(list.read().users)) list.write({ users: JSON.parse(text) });
  // That nobody is there yet is no change, or a lost list would count as an empty one from now on.
  else deviceStorage.setItem(USERS_KEY, text);
}
