/** The axes as bit flags. X, Y and Z coincide with the category, value and radius axes. */
export const TQAxis = {
  X_AXIS: 1,
  Y_AXIS: 2,
  Z_AXIS: 4,
  W_AXIS: 8,
  CATEGORY_AXIS: 1,
  VALUE_AXIS: 2,
  RADIUS_AXIS: 4,
  DIAMETER_AXIS: 4,
  SECONDARY_VALUE_AXIS: 16,
  VALUE_AXES: 17,
  ALL_AXES: 23,
} as const;
export type TQAxis = (typeof TQAxis)[keyof typeof TQAxis];
