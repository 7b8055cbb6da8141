import { setProperties } from 'platform/set-properties';
import { Account, type AccountData } from 'qv/accounts/account';
import { UserDevice } from 'qv/accounts/user-device';
import { OAuthToken } from 'qv/api/oauth-token';
import { URL } from 'qv/api/url';
import { ArrayList } from 'qv/collections/array-list';

/** Begins the uids of public users. */
export const PUBLIC_USER_PREFIX = 'PUBLIC_USER_';

/** A user as plain data. */
export interface UserData {
  uid?: string;
  name?: string;
  email?: string;
  serverURL?: string;
  isPublic?: boolean;
  oauthToken?: Partial<OAuthToken> | null;
  accounts?: readonly AccountData[] | null;
  device?: UserDevice | null;
}

const MERGED_MEMBERS = ['accounts', 'device', 'email', 'name', 'oauthToken', 'serverURL'] as const;

/** One person on one server. Somebody who is still signing in has nothing but `serverURL`. */
export class User {
  declare uid?: string;
  declare name?: string;
  declare email?: string;
  /** See `storedAddress`. Links and pages may spell it in another way: compare it with `isSameServer`. */
  declare serverURL: string;
  /** Marks the stand-in who holds the documents of public portals. */
  declare isPublic?: boolean;
  declare oauthToken?: OAuthToken;
  declare accounts?: ArrayList<Account>;
  declare device?: UserDevice;

  /** Members that the data lacks stay absent. */
  static fromObject(data: UserData): User {
    const { oauthToken, accounts, device, ...plain } = data;
    const user: User = setProperties(new User(), plain);
    if (oauthToken) user.oauthToken = OAuthToken.fromObject(oauthToken);
    if (accounts !== undefined) user.accounts = new ArrayList((accounts ?? []).map(Account.fromObject));
    if (device) user.device = new UserDevice(device);
    return user;
  }

  /** The same text for all records of one person. Two servers may use the same uid. */
  get key(): string {
    return `${new URL(this.serverURL).key} ${this.uid}`;
  }

  equals(other: User): boolean {
    return this.key === other.key;
  }

  /** Changes the token in place: all records of the person share it, and a request may hold an older one. */
  renewToken({ accessToken, refreshToken }: Pick<OAuthToken, 'accessToken' | 'refreshToken'>): OAuthToken {
    this.oauthToken = Object.assign(this.oauthToken ?? new OAuthToken(), { accessToken, refreshToken });
    return this.oauthToken;
  }

  /** Takes copies of the members that the other record has, if it has this user's uid. */
  merge(other: User): void {
    const copy = other.clone();
    if (copy.uid !== this.uid) return;
    for (const name of MERGED_MEMBERS) {
      if (copy[name]) Object.assign(this, { [name]: copy[name] });
    }
  }

  /** A copy that shares nothing with this record. */
  clone(): User {
    return User.fromObject(JSON.parse(JSON.stringify(this)));
  }
}

/** A user's accounts as an array. */
export function accountsOf(user: User): Account[] {
  return user.accounts?.toArray() ?? [];
}

/** The user's account with that uid. */
export function findAccount(user: User, uid: string | undefined): Account | undefined {
  return accountsOf(user).find((account) => account.uid === uid);
}
