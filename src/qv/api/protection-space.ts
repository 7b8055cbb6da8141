import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';

/** Whom a challenge concerns. */
export class ProtectionSpace {
  constructor(
    public user?: User,
    public account?: Account | null,
    public portalID?: string | null,
  ) {}

  /** Whether one sign-in serves both: the same user on the same server, and the same account. Portals may differ. */
  equals(other: unknown): boolean {
    return (
      other instanceof ProtectionSpace && other.user?.key === this.user?.key && other.account?.uid === this.account?.uid
    );
  }
}
