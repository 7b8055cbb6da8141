export const SECONDS_PER_DAY = 86_400;
const ISO_DATE = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:\d\d)?)?$/;

/** The seconds east of UTC that an offset such as "-0430" stands for. */
export function zoneSeconds(timeZone = '+0000'): number {
  const minutes = Number(timeZone.slice(1, 3)) * 60 + Number(timeZone.slice(3));
  return (timeZone.startsWith('-') ? -60 : 60) * minutes;
}

/** The unix seconds of an ISO 8601 date, or NaN. Without an offset of its own it is read at `timeZone`. */
export function parseDate(text: string, timeZone?: string): number {
  const match = ISO_DATE.exec(text);
  if (!match) return Number.NaN;
  const [, day, time = '00:00', offset] = match;
  // Date would turn February 30 into a day in March.
  if (new Date(day).getUTCDate() !== Number(day.slice(-2))) return Number.NaN;
  return Date.parse(`${day}T${time}${offset ?? 'Z'}`) / 1000 - (offset ? 0 : zoneSeconds(timeZone));
}

/** The calendar day of an instant at an offset, counted from 1970. */
export function dayAt(seconds: number, timeZone?: string): number {
  return Math.floor((seconds + zoneSeconds(timeZone)) / SECONDS_PER_DAY);
}

/** The letters of a date format that stand for something, without its quoted texts. */
export function patternLetters(format: string): string {
  return format.replace(/'[^']*'|[^A-Za-z]/g, '');
}

/** The calendar day of an instant in the device's time zone, counted from 1970. */
export function localDay(seconds: number): number {
  return dayAt(seconds - new Date(seconds * 1000).getTimezoneOffset() * 60);
}
