/** How several conditions combine. */
export const LogicalOperation = { AND: 'and', OR: 'or' } as const;

export type LogicalOperation = (typeof LogicalOperation)[keyof typeof LogicalOperation];
