/** The kinds of plot record. */
export const TQPlotType = {
  UNDEFINED: 0,
  BASE: 1,
  POINT: 2,
  RECT: 3,
  ELLIPSE: 4,
  PIE_WEDGE: 5,
} as const;
export type TQPlotType = (typeof TQPlotType)[keyof typeof TQPlotType];
