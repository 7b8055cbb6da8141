/** The events of a chart model. */
export const ChartModelEvents = {
  /** The chart type or the rendering type was set. */
  UPDATED: 'chartModelUpdated',
  /** The series need drawing again: data was committed or queued, or their look changed. */
  DATA_UPDATED: 'chartModelDataUpdated',
  /** For an owner to raise when it cannot wait for the debounced redraw. */
  DATA_UPDATED_IMMEDIATE: 'chartModelDataUpdatedImmediate',
  AXIS_UPDATED: 'chartModelAxisUpdated',
  ADORNMENT_UPDATED: 'chartModelAdornmentUpdated',
  LABEL_UPDATED: 'chartModelLabelUpdated',
  /** Raised by the input curator, and again by its plot context and by the model. */
  SELECTION_CHANGED: 'chartModelSelectionChanged',
} as const;
