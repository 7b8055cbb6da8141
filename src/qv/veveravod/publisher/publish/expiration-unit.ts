/** The units of the period after which a document expires. */
export const ExpirationUnit = {
  MINUTES: 'MINUTES',
  HOURS: 'HOURS',
  DAYS: 'DAYS',
  WEEKS: 'WEEKS',
  OFF: 'OFF',
  SECONDS: 'SECONDS',
} as const;

export type ExpirationUnit = keyof typeof ExpirationUnit;
