/** The figure that a comparison judges: value − target, that over the target's size, or value / target. */
export const ComparisonMethod = {
  DIFFERENCE: 'DIFFERENCE',
  PERCENT_DIFFERENCE: 'PERCENT_DIFFERENCE',
  PERCENT: 'PERCENT',
} as const;

export type ComparisonMethod = (typeof ComparisonMethod)[keyof typeof ComparisonMethod];
