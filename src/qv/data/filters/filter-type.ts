/** The filters of the publishing side. The viewer's own conditions are spelt differently. */
export const FilterType = {
  EQUALS: 'EQUALS',
  NOT_EQUALS: 'NOTEQUALS',
  LESS_THAN: 'LESSTHAN',
  LESS_THAN_OR_EQUAL_TO: 'LESSTHANOREQUALTO',
  GREATER_THAN: 'GREATERTHAN',
  GREATER_THAN_OR_EQUAL_TO: 'GREATERTHANOREQUALSTO',
  BEST: 'BEST',
  WORST: 'WORST',
  LAST: 'LAST',
  ALL: 'ALL',
  BETWEEN: 'BETWEEN',
} as const;

export type FilterType = (typeof FilterType)[keyof typeof FilterType];
