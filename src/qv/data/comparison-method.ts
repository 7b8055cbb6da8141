/** The figure that a comparison judges: value − target, that over the target's size, or value / target. */
export const ComparisonMethod = {
  DIFFERENCE: 'DIFFERENCE',
  PERCENT_DIFFERENCE: 'PERCENT_DIFFERENCE',
  PERCENT: 'PERCENT',
} as const;

export type ComparisonMethod = (typeof ComparisonMethod)[keyof typeof ComparisonMethod];

/** The figure after a tap, which switches between the document's own method and one other. */
export function nextComparisonMethod(current: ComparisonMethod, own: ComparisonMethod): ComparisonMethod {
  if (current !== own) return own;
  return own === ComparisonMethod.DIFFERENCE ? ComparisonMethod.PERCENT_DIFFERENCE : ComparisonMethod.DIFFERENCE;
}
