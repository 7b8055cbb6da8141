/** The event of the selection that an overlay shows. */
export const ChartSelectionEvents = {
  SELECTION_CHANGED: 'chartSelectionChanged',
} as const;
