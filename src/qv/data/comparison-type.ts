/** What a measure is compared with. */
export const ComparisonType = {
  MEASURE: 'MEASURE',
  MEASURE_VS_TARGET_MEASURE: 'MEASURE_VS_TARGET_MEASURE',
  MEASURE_VS_TARGET_VALUE: 'MEASURE_VS_TARGET_VALUE',
  MEMBER_VS_MEMBER: 'MEMBER_VS_MEMBER',
} as const;

/**
 * Shares the constant's name, so one import serves both as value and as type.
 */
export type ComparisonType = (typeof ComparisonType)[keyof typeof ComparisonType];
