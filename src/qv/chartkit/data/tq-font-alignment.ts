/** How the labels of an axis are aligned. */
export const TQFontAlignment = {
  LEFT: 1,
  RIGHT: 2,
  CENTER: 3,
  JUSTIFIED: 4,
} as const;
export type TQFontAlignment = (typeof TQFontAlignment)[keyof typeof TQFontAlignment];
