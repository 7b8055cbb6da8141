/** The events of the chart-wide settings. */
export const ChartPropertiesEvents = {
  RENDERING_TECHNIQUE_CHANGED: 'chartPropertiesRenderingTechniqueChanged',
  ADORNMENT_CHANGED: 'chartPropertiesAdornmentChanged',
  BASELINE_CHANGED: 'chartPropertiesBaselineChanged',
  PALETTE_CHANGED: 'chartPropertiesPaletteChanged',
} as const;
