/** The marks that a micro chart can end in. */
export const IndicatorType = {
  TREND_ICON: 'TREND_ICON',
} as const;

export type IndicatorType = (typeof IndicatorType)[keyof typeof IndicatorType];
