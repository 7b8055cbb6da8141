import { partition } from 'es-toolkit';
import { searchKey } from 'platform/search-key';
import { SortOrder } from 'qv/data/sort-order';
import type { Content } from 'qv/storage/content';
import { compareNames } from 'qv/utils/compare-names';

/** Which of a folder's entries are listed, and in what order. */
export interface Arrangement {
  searchTerms?: string;
  /** By name unless it is "DATE". */
  sortField?: 'NAME' | 'DATE';
  sortOrder?: SortOrder;
  filterFunction?: ((entry: Content) => boolean) | null;
}

const nameOf = (entry: Content) => (entry.displayName ?? '').toLowerCase();
const byName = (first: Content, second: Content) => compareNames(nameOf(first), nameOf(second));
const byDate = (first: Content, second: Content) => Number(first.dateModified ?? 0) - Number(second.dateModified ?? 0);

/** The entries that match, folders before documents. */
export function arrangeEntries(entries: readonly Content[], arrangement: Arrangement): Content[] {
  const { searchTerms = '', sortField, sortOrder, filterFunction } = arrangement;
  const wanted = searchKey(searchTerms);
  const matches = entries.filter(
    (entry) => searchKey(nameOf(entry)).includes(wanted) && (filterFunction?.(entry) ?? true),
  );
  return partition(matches, (entry) => Boolean(entry.isFolder)).flatMap((group) => {
    group.sort(sortField === 'DATE' ? byDate : byName);
    return sortOrder === SortOrder.DESCENDING ? group.reverse() : group;
  });
}
