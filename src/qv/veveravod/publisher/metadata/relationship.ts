/** What one level of a hierarchy is to another. */
export const Relationship = {
  NONE: 'NONE',
  PARENT: 'PARENT',
  CHILD: 'CHILD',
  ANCESTOR: 'ANCESTOR',
  DESCENDANT: 'DESCENDANT',
} as const;

export type Relationship = (typeof Relationship)[keyof typeof Relationship];
