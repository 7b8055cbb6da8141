/** How a row shows that it is selected. */
export const SelectionMode = {
  NONE: 'none',
  /** A check mark. */
  SINGLE: 'single',
  /** A check box on the left. */
  MULTI: 'multi',
  MULTI_DESTRUCTIVE: 'multiDestructive',
} as const;

export type SelectionMode = (typeof SelectionMode)[keyof typeof SelectionMode];
