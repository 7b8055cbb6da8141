import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { uniq } from 'es-toolkit';
import { NumberUtil } from 'qv/utils/number-util';

dayjs.extend(localizedFormat);

type DateValue = Date | string | number | null | undefined;
type Bound = string | number | null | undefined;

const DECIMAL_TEXT = /^\d*(\.\d*)+$/;
const OPEN_END = '∞';
const LONG_DATE = 'LL';

const isGiven = (value: unknown) => value != null && value !== '';

/** Fractions and numbers beyond 32 bits are seconds, other whole numbers milliseconds. Anything else stays as it is. */
function ParseDateValue(value: DateValue): DateValue {
  if (!isGiven(value) || value instanceof Date) return value;
  const text = String(value);
  if (NumberUtil.isFloat(text) || DECIMAL_TEXT.test(text)) return new Date(1000 * Number.parseFloat(text));
  return NumberUtil.isInteger(text) ? new Date(Number.parseInt(text, 10)) : value;
}

function dateText(value: DateValue): string {
  const date = ParseDateValue(value);
  return date instanceof Date ? dayjs(date).format(LONG_DATE) : String(date ?? '');
}

/** Dates and the texts of ranges, for parameters. */
export const ParametersUtil = {
  ParseDateValue,

  /** The date of a bound in seconds since 1970, which `ParseDateValue` would misread when they are whole. */
  fromSeconds(seconds: Bound): Date | undefined {
    return isGiven(seconds) ? new Date(1000 * Number(seconds)) : undefined;
  },

  /** The first moment of the day, in local time. */
  GetBOD: (date: Date): Date => dayjs(date).startOf('day').toDate(),

  /** The last millisecond of the day, in local time. */
  GetEOD: (date: Date): Date => dayjs(date).endOf('day').toDate(),

  GetDateRangeDescription(start: DateValue, end: DateValue, openEnded = true): string {
    const ends = [start, end].map(dateText);
    if (!ends.some(Boolean)) return '';
    return (openEnded ? ends.map((text) => text || OPEN_END) : ends.filter(Boolean)).join(' - ');
  },

  GetNumericRangeDescription(lower: Bound, upper: Bound): string {
    return uniq([lower, upper].filter(isGiven).map(String)).join('-');
  },
};
