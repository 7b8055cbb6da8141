import type { List } from 'qv/collections/list';

/** Operations on any list. */
export const IListUtil = {
  /** The first item that the predicate accepts, or null. */
  find<T, C = undefined>(
    list: List<T> | null | undefined,
    predicate: (this: C | undefined, item: T) => unknown,
    context?: C,
  ): T | null {
    for (let index = 0; index < (list?.length ?? 0); index++) {
      const item = list?.getItemAt(index);
      if (item !== undefined && predicate.call(context, item)) return item;
    }
    return null;
  },
};
