/** The kinds of a list's swipe groups. */
export const SwipeGroupType = {
  GROUP: 'GROUP',
  TOTAL_FIELD: 'TOTAL_FIELD',
  MEASURE: 'MEASURE',
} as const;

export type SwipeGroupType = (typeof SwipeGroupType)[keyof typeof SwipeGroupType];
