import type { FilterLevelRecord } from 'platform/engine-protocol/state';

/** The filters of an open document: one set of conditions for each level, and a switch for all of them. */
export class Filters {
  enabled = false;
  /** By level id. */
  levels: Record<string, FilterLevelRecord> = {};
}
