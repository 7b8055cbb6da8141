import type { FilterLevelRecord } from 'platform/engine-protocol/state';
import type { Filter } from 'qv/data/filters/filter';
import type { SubsetFilter } from 'qv/data/filters/subset-filter';

/** The conditions of one level. A bookmark brings it back as a plain record, so it has no methods. */
export class FilterLevel implements FilterLevelRecord {
  enabled = false;
  /** Whether all conditions must hold, or any one. */
  operator: FilterLevelRecord['operator'] = 'AND';
  /** At most one for each field. */
  filters: SubsetFilter[] = [];
}

/** Puts a condition in the place of the one on its field, or else last. */
export function mergeCondition<Condition extends Filter>(conditions: Condition[], condition: Condition): void {
  const index = conditions.findIndex(({ fieldId }) => fieldId === condition.fieldId);
  conditions[index < 0 ? conditions.length : index] = condition;
}
