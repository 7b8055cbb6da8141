import { clamp } from 'es-toolkit';
import { NumberUtil } from 'qv/utils/number-util';

/** The fields of a local date and time, largest first. Months count from 0. */
export const DATE_FIELDS = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;

export type DateField = (typeof DATE_FIELDS)[number];
export type DateFields = Record<DateField, number>;

/** A date, a text that the platform can parse, or a number; see `parseDate`. */
export type DateInput = Date | string | number | null | undefined;

export interface FieldRange {
  field: DateField;
  min: number;
  max: number;
  value: number;
}

const FIRST: DateFields = { year: 0, month: 0, day: 1, hour: 0, minute: 0, second: 0 };
const LAST: DateFields = { year: Number.MAX_VALUE, month: 11, day: 31, hour: 23, minute: 59, second: 59 };
const BARE_DAY = /^\d{4}-\d\d-\d\d$/;

export function toFields(date: Date): DateFields {
  return {
    year: date.getFullYear(),
    month: date.getMonth(),
    day: date.getDate(),
    hour: date.getHours(),
    minute: date.getMinutes(),
    second: date.getSeconds(),
  };
}

export function fromFields({ year, month, day, hour, minute, second }: DateFields): Date {
  const date = new Date(0);
  // The constructor would take the years 0 to 99 for 1900 to 1999.
  date.setFullYear(year, month, day);
  date.setHours(hour, minute, second, 0);
  return date;
}

/**
 * Each field's range, and its value held within it. A limit narrows a field only while all larger fields stand at
 * that limit, and only down to the field named `finest`.
 */
export function fieldRanges(wanted: DateFields, from: Date | null, to: Date | null, finest: DateField): FieldRange[] {
  const picked = { ...wanted };
  let earliest = from && toFields(from);
  let latest = to && toFields(to);
  return DATE_FIELDS.map((field) => {
    const min = earliest?.[field] ?? FIRST[field];
    const max = latest?.[field] ?? (field === 'day' ? daysInMonth(picked) : LAST[field]);
    const value = clamp(picked[field], min, max);
    picked[field] = value;
    if (value !== min || field === finest) earliest = null;
    if (value !== max || field === finest) latest = null;
    return { field, min, max, value };
  });
}

/**
 * A whole number that fits 32 bits is milliseconds since the epoch, and any other number seconds. A bare
 * year-month-day is that day in local time. Null for what is no date.
 */
export function parseDate(input: DateInput): Date | null {
  const value = typeof input === 'string' ? input.trim() : input;
  if (value == null || value === '') return null;
  const date = value instanceof Date ? value : dateFrom(value);
  return Number.isNaN(date.getTime()) ? null : date;
}

function dateFrom(value: string | number): Date {
  const number = Number(value);
  if (!Number.isNaN(number)) return new Date(NumberUtil.isInteger(number) ? number : number * 1000);
  return new Date(BARE_DAY.test(String(value)) ? `${value}T00:00` : value);
}

function daysInMonth({ year, month }: DateFields): number {
  return fromFields({ ...FIRST, year, month: month + 1, day: 0 }).getDate();
}
