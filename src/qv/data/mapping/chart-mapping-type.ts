/** Where a chart's series and categories come from. */
export const ChartMappingType = {
  MEASURE_PER_SERIES: 'MEASURE_PER_SERIES',
  MEASURE_PER_SERIES_WITH_CATEGORY: 'MEASURE_PER_SERIES_WITH_CATEGORY',
  MEMBER_PER_SERIES: 'MEMBER_PER_SERIES',
  MEMBER_PER_SERIES_WITH_CATEGORY: 'MEMBER_PER_SERIES_WITH_CATEGORY',
  MEMBER_BASED_CUBE_AXIS: 'MEMBER_BASED_CUBE_AXIS',
  MEASURE_BASED_CUBE_AXIS: 'MEASURE_BASED_CUBE_AXIS',
  NONE: null,
} as const;

/**
 * The union includes null, the value of `NONE`, so code that switches on this type must expect
 * null beside the strings.
 */
export type ChartMappingType = (typeof ChartMappingType)[keyof typeof ChartMappingType];
