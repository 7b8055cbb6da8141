/** Whether a document refreshes when it opens, only when the user asks, or never. */
export const RefreshType = {
  AUTO: 'AUTO',
  MANUAL: 'MANUAL',
  NONE: 'NONE',
} as const;

export type RefreshType = (typeof RefreshType)[keyof typeof RefreshType];
