import type { ValueRange } from 'platform/engine-protocol/data';

/** The range of one field's values. */
export type Stats = ValueRange;
