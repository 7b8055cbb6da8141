/** How much of a section is selected. */
export const SelectionState = {
  SELECTED: 'selected',
  UNSELECTED: 'unselected',
  PARTIALLY_SELECTED: 'partiallySelected',
} as const;

export type SelectionState = (typeof SelectionState)[keyof typeof SelectionState];
