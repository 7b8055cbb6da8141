/** How a chart presents a change of its data. */
export const ChartRenderingType = {
  /** The new picture replaces the old one at once. */
  STATIC: 'chartRenderingTypeStatic',
  /** The old picture cross-fades into the new one. */
  FADE_TRANSITION: 'chartRenderingTypeFadeTransition',
  /** New data is queued, and the old shapes move into the new ones. */
  DANCING: 'chartRenderingTypeDancing',
  /** Like dancing, but the values set off one after the other. */
  WAVE: 'chartRenderingTypeWave',
} as const;
export type ChartRenderingType = (typeof ChartRenderingType)[keyof typeof ChartRenderingType];
