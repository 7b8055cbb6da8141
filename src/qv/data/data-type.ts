/** The types by which the option screens choose an editor. */
export const DataType = {
  NUMERIC: 'NUMERIC',
  PERCENTAGE: 'PERCENTAGE',
  CURRENCY: 'CURRENCY',
  DATE: 'DATE',
  ANY: 'ANY',
  STRING: 'STRING',
  NUMBER: 'NUMBER',
  BOOLEAN: 'BOOLEAN',
  NOT_SUPPORTED: 'NOT_SUPPORTED',
} as const;

export type DataType = (typeof DataType)[keyof typeof DataType];
