/** Row heights in pixels. */
export const CellHeight = {
  CONDENSED: 32,
  SINGLE: 44,
  DOUBLE: 66,
  TRIPLE: 88,
  BANNER_SMALL: 132,
  BANNER_MEDIUM: 176,
  BANNER_LARGE: 264,
} as const;
