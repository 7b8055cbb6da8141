import type { Id } from 'qv/veveravod/publisher/metadata/data-source-metadata';

export interface Member {
  name?: string;
  value: unknown;
}

/** Chooses members of a level: those named, the first `count`, or all. */
export interface MemberFilter {
  /** A name of `FilterType`, in any case. */
  type?: string;
  values?: Member[];
  count?: number;
}

/** Base of the records that say which part of a data source feeds a part of a chart. */
export interface Mapping {
  id?: Id;
}

/** Some members of one level. Only the first filter counts. */
export interface DimensionMapping extends Mapping {
  filters?: MemberFilter[];
}
