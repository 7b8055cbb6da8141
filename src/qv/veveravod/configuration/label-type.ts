/** Whether a chart's value labels are written in full or abbreviated. */
export const LabelType = {
  FULL_VALUE: 'FULL_VALUE',
  SHORT_VALUE: 'SHORT_VALUE',
} as const;

export type LabelType = (typeof LabelType)[keyof typeof LabelType];
