/** Whether a rising value is good news. */
export const TQTrendColorCoding = {
  NEUTRAL: 1,
  UP_IS_GOOD: 2,
  DOWN_IS_GOOD: 3,
} as const;
export type TQTrendColorCoding = (typeof TQTrendColorCoding)[keyof typeof TQTrendColorCoding];
