import { patternLetters, SECONDS_PER_DAY, zoneSeconds } from 'engine/format/dates';
import { checkCount, MAX_NODES } from 'engine/limits';
import { type Codes, recode } from 'engine/table/dimension';
import type { Numbers } from 'engine/table/numbers';
import type { FieldDefinition } from 'platform/engine-protocol/data';

const SECONDS_PER_HOUR = 3600;
const SECONDS_PER_MINUTE = 60;
/** The days of 270 years. Times may have as many slots as there are rows, more than a map can hold. */
const MOST_REMEMBERED_SLOTS = 100_000;

/** Something that a date's format can show. */
interface DatePart {
  letters: string;
  /** Above all of its values. */
  limit: number;
  /** How long it stays the same, at least. */
  seconds: number;
  of(date: Date): number;
}

/** From the coarsest to the finest. Stored bookmarks depend on the values and the limits, so these must never change. */
const PARTS: readonly DatePart[] = [
  { letters: 'y', limit: 10_000, seconds: SECONDS_PER_DAY, of: (date) => date.getUTCFullYear() },
  { letters: 'Q', limit: 4, seconds: SECONDS_PER_DAY, of: (date) => Math.floor(date.getUTCMonth() / 3) },
  { letters: 'ML', limit: 12, seconds: SECONDS_PER_DAY, of: (date) => date.getUTCMonth() },
  { letters: 'd', limit: 32, seconds: SECONDS_PER_DAY, of: (date) => date.getUTCDate() },
  { letters: 'E', limit: 7, seconds: SECONDS_PER_DAY, of: (date) => (date.getUTCDay() + 6) % 7 },
  { letters: 'a', limit: 2, seconds: SECONDS_PER_HOUR, of: (date) => Math.floor(date.getUTCHours() / 12) },
  { letters: 'H', limit: 24, seconds: SECONDS_PER_HOUR, of: (date) => date.getUTCHours() },
  { letters: 'h', limit: 12, seconds: SECONDS_PER_HOUR, of: (date) => date.getUTCHours() % 12 },
  { letters: 'm', limit: 60, seconds: SECONDS_PER_MINUTE, of: (date) => date.getUTCMinutes() },
  { letters: 's', limit: 60, seconds: 1, of: (date) => date.getUTCSeconds() },
];

export interface DateGroups {
  /** The earliest date of each group. */
  members: number[];
  /** What the dates of each group show, as a number. */
  readings: number[];
  /** One per date, from 1; 0 for a missing one. */
  codes: Codes;
}

/**
 * Brings together the dates that read the same in a field's format. The groups are in order of time or, where they recur, in
 * that of the calendar.
 */
export function groupDates(dates: Numbers, { format = '', timeZone }: FieldDefinition): DateGroups {
  const letters = [...patternLetters(format)];
  const parts = PARTS.filter((part) => letters.some((letter) => part.letters.includes(letter)));
  const isKnown = letters.every((letter) => parts.some((part) => part.letters.includes(letter)));
  const zone = zoneSeconds(timeZone);
  const keyOf = (seconds: number) => {
    const date = new Date((seconds + zone) * 1000);
    return parts.reduce((key, part) => key * part.limit + part.of(date), 0);
  };
  // Dates in one slot read the same for sure, which spares most of them a key.
  const slotLength = Math.min(SECONDS_PER_DAY, ...parts.map(({ seconds }) => seconds));
  const slotOf = (seconds: number) => Math.floor((seconds + zone) / slotLength);
  return isKnown ? groupBy(dates, slotOf, keyOf) : groupBy(dates, Number, Number);
}

type Classify = (date: number) => number;

/** Dates of the same slot must have the same key. Keys grow with what a date shows, the coarsest part first. */
function groupBy(dates: Numbers, slotOf: Classify, keyOf: Classify): DateGroups {
  // By group. Plain lists of numbers, since there may be hundreds of thousands.
  const keys: number[] = [];
  const firsts: number[] = [];
  const lasts: number[] = [];
  const groupByKey = new Map<number, number>();
  const groupBySlot = new Map<number, number>();
  const findGroup = (date: number, slot: number) => {
    const key = keyOf(date);
    const group = groupByKey.get(key) ?? keys.push(key) - 1;
    if (group === firsts.length) {
      checkCount('different dates', keys.length, MAX_NODES);
      firsts.push(date);
      lasts.push(date);
      groupByKey.set(key, group);
    }
    if (groupBySlot.size < MOST_REMEMBERED_SLOTS) groupBySlot.set(slot, group);
    return group;
  };

  const numbers = new Uint32Array(dates.length);
  for (let index = 0; index < dates.length; index++) {
    const date = dates[index];
    if (Number.isNaN(date)) continue;
    const slot = slotOf(date);
    const group = groupBySlot.get(slot) ?? findGroup(date, slot);
    if (date < firsts[group]) firsts[group] = date;
    if (date > lasts[group]) lasts[group] = date;
    numbers[index] = group + 1;
  }

  const byTime = Uint32Array.from(firsts.keys()).sort((a, b) => firsts[a] - firsts[b]);
  // Groups may come round again, as weekdays do, rather than follow each other.
  const ordered = areRecurring(byTime, keys, firsts, lasts) ? byTime.toSorted((a, b) => keys[a] - keys[b]) : byTime;
  const codeByNumber = new Uint32Array(keys.length + 1);
  for (let index = 0; index < ordered.length; index++) codeByNumber[ordered[index] + 1] = index + 1;
  return {
    members: Array.from(ordered, (group) => firsts[group]),
    readings: Array.from(ordered, (group) => keys[group]),
    codes: recode(numbers, codeByNumber, keys.length),
  };
}

/** Whether groups that are in order of time overlap, or start again more than once. A year may begin in October. */
function areRecurring(byTime: Uint32Array, keys: number[], firsts: number[], lasts: number[]): boolean {
  let restarts = 0;
  for (let index = 0; index < byTime.length; index++) {
    const group = byTime[index];
    const next = byTime[(index + 1) % byTime.length];
    if (keys[next] < keys[group]) restarts++;
    if (index + 1 < byTime.length && firsts[next] < lasts[group]) return true;
  }
  return restarts > 1;
}
