/** What a block of a dashboard or a column of a grid shows. */
export const DataObjectTypes = {
  NONE: 'NONE',
  COMPARE: 'COMPARISON',
  COMPARE_CHART: 'COMPARE_CHART',
  CHART: 'CHART',
  TABLE: 'HAMBURGER',
  BAR: 'BAR',
  DATA_BARS: 'DATA_BARS',
  TEXT: 'TEXT',
  SINGLE_VALUE: 'SINGLE_VALUE',
} as const;
