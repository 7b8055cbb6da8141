/** A trend shows as an arrow, or as its figure on a badge. */
export const TrendIconStyle = {
  UP_DOWN: 'UP_DOWN',
  DIFFERENCE: 'DIFFERENCE',
} as const;

export type TrendIconStyle = (typeof TrendIconStyle)[keyof typeof TrendIconStyle];
