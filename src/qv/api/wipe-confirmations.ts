import { accountsOf, type User } from 'qv/accounts/user';

/** A server's order to remove a user's documents from this device. */
export interface WipeOrder {
  user: User;
  /** Absent when all the user's accounts are meant. */
  accountUID?: string;
  /** When the request that brought the order was sent, by `performance.now`. */
  askedAt: number;
}

/** Sees to it that an order is confirmed once, though every request that is under way at the time brings it. */
export class WipeConfirmations {
  /** When the latest confirmation for each user and account ended; infinity while it runs. */
  private readonly endedAt = new Map<string, number>();

  /** Calls `confirm`, unless the server gave this order before it can have heard of the latest confirmation. */
  once(
    { user, accountUID, askedAt }: WipeOrder,
    confirm: () => JQuery.Promise<unknown>,
  ): JQuery.Promise<unknown> | undefined {
    const accountUIDs = accountUID ? [accountUID] : accountsOf(user).map(({ uid }) => uid);
    const keys = (accountUIDs.length > 0 ? accountUIDs : ['']).map((uid) => `${user.key} ${uid}`);
    if (keys.every((key) => askedAt < (this.endedAt.get(key) ?? 0))) return undefined;
    const mark = (time: number) => {
      for (const key of keys) this.endedAt.set(key, time);
    };
    mark(Number.POSITIVE_INFINITY);
    return confirm().always(() => mark(performance.now()));
  }
}
