/** The operators of the conditions in settings, parameters and filters. */
export const ComparisonOperation = {
  EQUALS: 'EQUAL_TO',
  NOT_EQUALS: 'NOT_EQUAL',
  LESS_THAN: 'LESS_THAN',
  LESS_THAN_OR_EQUAL_TO: 'LESS_THAN_OR_EQUAL_TO',
  GREATER_THAN: 'GREATER_THAN',
  GREATER_THAN_OR_EQUAL_TO: 'GREATER_THAN_OR_EQUAL_TO',
  BETWEEN: 'BETWEEN',
} as const;

export type ComparisonOperation = (typeof ComparisonOperation)[keyof typeof ComparisonOperation];
