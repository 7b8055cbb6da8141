/** The row height of tables and data bars. */
export const DataBarsStyle = {
  STANDARD: 'STANDARD',
  COMPRESSED: 'COMPRESSED',
} as const;

export type DataBarsStyle = (typeof DataBarsStyle)[keyof typeof DataBarsStyle];
