/**
 * Supplies one event name as a constant whose literal type `as const` preserves.
 */
export const SelectionEvent = {
  SELECTION_CHANGE: 'SELECTION_CHANGE',
} as const;
