/** How many numbers make one data value. */
export const TQDataType = {
  UNKNOWN: 0,
  DATA_1D: 1,
  DATA_2D: 2,
  DATA_3D: 3,
  DATA_4D: 4,
} as const;
export type TQDataType = (typeof TQDataType)[keyof typeof TQDataType];
