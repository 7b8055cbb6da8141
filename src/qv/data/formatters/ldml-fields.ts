/*
 * Writes single fields of an LDML date pattern. The first letter of a field picks its writer from
 * a table, and the length of the run tells that writer how far to pad or which width of a name to
 * use. Numbers come from the date's local getters and names from `Intl`.
 */
import dayjs from 'dayjs';
import weekOfYear from 'dayjs/plugin/weekOfYear';

dayjs.extend(weekOfYear);

type FieldWriter = (date: Date, length: number) => string;

const DAYS_PER_WEEK = 7;

/**
 * The length is a minimum: 5 gives "05" for two letters, while 12 stays "12" for one.
 */
const padded =
  (read: (date: Date) => number): FieldWriter =>
  (date, length) =>
    String(read(date)).padStart(length, '0');

/** A field that the locale spells out: abbreviated up to three letters, in full at four, narrow beyond. */
const named =
  (option: 'era' | 'month' | 'weekday' | 'timeZoneName'): FieldWriter =>
  (date, length) => {
    // `Intl` has no narrow width for time zone names and would throw a RangeError.
    const narrowest = option === 'timeZoneName' ? 'long' : 'narrow';
    const width = length <= 3 ? 'short' : length === 4 ? 'long' : narrowest;
    // Asked for a time zone name alone, `Intl` adds the date too, so just the wanted part is
    // taken.
    const parts = new Intl.DateTimeFormat(undefined, { [option]: width }).formatToParts(date);
    return parts.find((part) => part.type === option)?.value ?? '';
  };

const numberOrName =
  (number: FieldWriter, name: FieldWriter): FieldWriter =>
  (date, length) =>
    (length <= 2 ? number : name)(date, length);

const fullYear = padded((date) => date.getFullYear());
const quarterOf = (date: Date) => Math.floor(date.getMonth() / 3) + 1;
/**
 * Weeks start on Sunday. In a month that begins on a Wednesday (3), the 4th gives 7 / 7 = 1 and
 * the 5th gives 8 / 7, rounded up to 2.
 */
const weekOfMonth = (date: Date) => Math.ceil((date.getDate() + dayjs(date).startOf('month').day()) / DAYS_PER_WEEK);

/** Keyed by the pattern letters that share a writer. Letters without one show nothing. */
const WRITERS: Record<string, FieldWriter> = {
  GU: named('era'),
  yYu: (date, length) => (length === 2 ? fullYear(date, length).slice(-2) : fullYear(date, length)),
  Qq: numberOrName(padded(quarterOf), (date) => `Q${quarterOf(date)}`),
  MLl: numberOrName(
    padded((date) => date.getMonth() + 1),
    named('month'),
  ),
  w: padded((date) => dayjs(date).week()),
  W: padded(weekOfMonth),
  dD: padded((date) => date.getDate()),
  F: padded((date) => Math.ceil(date.getDate() / DAYS_PER_WEEK)),
  E: named('weekday'),
  ec: numberOrName(
    padded((date) => date.getDay() + 1),
    named('weekday'),
  ),
  a: (date) => (date.getHours() < 12 ? 'AM' : 'PM'),
  h: padded((date) => date.getHours() % 12 || 12),
  H: padded((date) => date.getHours()),
  K: padded((date) => date.getHours() % 12),
  k: padded((date) => date.getHours() || 24),
  m: padded((date) => date.getMinutes()),
  s: padded((date) => date.getSeconds()),
  // A fraction of a second, cut and not rounded: 45 ms gives "04" for two letters and "04500" for
  // five.
  S: (date, length) => String(date.getMilliseconds()).padStart(3, '0').padEnd(length, '0').slice(0, length),
  zvV: named('timeZoneName'),
};

/** Writes one field of a date ("MMM", "yyyy") in the browser's locale and time zone. */
export function writeLdmlField(date: Date, field: string): string {
  const [, writer] = Object.entries(WRITERS).find(([letters]) => letters.includes(field[0])) ?? [];
  return writer?.(date, field.length) ?? '';
}
