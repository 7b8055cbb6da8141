import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import type { Content } from 'qv/storage/content';

/** What the user chose in a server's folders, and in whose. */
export class UserStorageEvent {
  static readonly BROWSE = 'BROWSE';
  static readonly SELECT = 'SELECT';

  constructor(
    readonly content: Content,
    readonly user: User,
    readonly account: Account,
  ) {}
}
