/** The kind of scale of an axis. Every axis that the kit makes is linear. */
export const TQAxisType = {
  NUMERIC: 0,
  LINEAR: 1,
  LOGARITHMIC: 2,
  CATEGORY: 3,
  DATE_TIME: 4,
} as const;
export type TQAxisType = (typeof TQAxisType)[keyof typeof TQAxisType];
