import { setProperties } from 'platform/set-properties';
/** A user's tokens. Every `User` record of one person shares one of these, and renewals change it in place. */
export class OAuthToken {
  /** What a version-1 server last refused; a wipe is confirmed with these when there are no others. */
  declare previousAccessToken?: string | null;
  declare previousRefreshToken?: string | null;

  constructor(
    public accessToken: string | null = null,
    public refreshToken: string | null = null,
  ) {}

  /** Without either token, the user has to sign in again. */
  get isSpent(): boolean {
    return !this.accessToken && !this.refreshToken;
  }

  static fromObject(data: Partial<OAuthToken>): OAuthToken {
    return setProperties(new OAuthToken(), data);
  }
}
