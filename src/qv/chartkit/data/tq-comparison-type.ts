/** What the selected value is compared with. */
export const TQComparisonType = {
  /** The value a fixed number of places away. */
  VS_OFFSET: 0,
  /** The value at a fixed place. */
  VS_INDEX: 1,
  /** A fixed number. */
  VS_VALUE: 2,
  /** The other end of a two-point selection. */
  END_VS_START: 3,
  /** The value at the same place in another series. */
  VS_SERIES: 4,
} as const;
export type TQComparisonType = (typeof TQComparisonType)[keyof typeof TQComparisonType];
