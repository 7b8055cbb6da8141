import type { Pending } from 'qv/collections/list';

/** Thrown by a list, in place of answering, for an item that is still loading. */
export class ItemPendingError<T = unknown> extends Error {
  override readonly name = 'ItemPendingError';

  constructor(
    message: string,
    readonly promise: Pending<T>,
  ) {
    super(message);
  }
}
