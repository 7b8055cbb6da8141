import type { FilterLevelRecord } from 'platform/engine-protocol/state';

/** The filters of an open document: one set of conditions for each level, and a switch for all of them. */
export class Filters {
  enabled = false;
  /** By level id. */
  levels: Record<string, FilterLevelRecord> = {};

  get hasConditions(): boolean {
    return Object.values(this.levels).some(({ filters }) => filters.length > 0);
  }

  /** Whether any condition is in force. */
  get isFiltering(): boolean {
    return this.enabled && Object.values(this.levels).some(({ enabled, filters }) => enabled && filters.length > 0);
  }
}
