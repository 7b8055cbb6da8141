import type { SortOrderName } from 'platform/engine-protocol/state';
import type { Field } from 'qv/data/fields/field';

/** What the sort screens ask of `OrlaniData.sort`. */
export interface SortRequest {
  order: SortOrderName;
  /** Null for all levels. */
  levelId: string | null;
  /** Null for the natural order. */
  field: Field | null;
}
