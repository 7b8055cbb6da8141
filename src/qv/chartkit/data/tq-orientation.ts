/** The direction in which a chart is laid out. */
export const TQOrientation = {
  HORIZONTAL: 1,
  HORIZONTAL_INVERTED: 2,
  VERTICAL_CW: 3,
  VERTICAL_CCW: 4,
} as const;
export type TQOrientation = (typeof TQOrientation)[keyof typeof TQOrientation];
