/** The year that the samples report on. */
export const YEAR = 2025;

/** The months of a year, from 0. */
export const MONTHS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11];

/** An ISO date. Months count from 0, and days past a month's end run on into the next. */
export function isoDate(year: number, month: number, day = 1): string {
  return new Date(Date.UTC(year, month, day)).toISOString().slice(0, 10);
}
