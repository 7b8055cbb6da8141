import { clamp } from 'es-toolkit';
import { decimalsOf, evenRound, isGrouped, roundToDigits, wordsOf } from 'platform/number-format';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

const MOST_DECIMALS = 12;
const SIGNIFICANT_DIGITS = 3;
/** The ticks of a finer scale have more digits with a suffix than without: 1,018.5 would be "1.0185K". */
const LEAST_SHORT_STEP = 100;
/** Where the thousands have no separator, as in years, most ticks of a finer scale have no more than four digits. */
const LEAST_SHORT_STEP_OF_YEARS = 2500;
/** Beside words, a smaller number is no longer than it is clear: "$13K bn" would be a riddle. */
const LEAST_SHORT_BESIDE_WORDS = 100_000;

const ABBREVIATED = { isGrouped: true, minDecimals: 0, maxDecimals: MOST_DECIMALS, isAbbreviated: true };

type Value = number | null | undefined;
type Format = FormatProps | null | undefined;

/** What the axes of both chart kits know of their ticks. */
export interface Scale {
  tickMinimum: number;
  tickMaximum: number;
  tickStepSize: number;
}

const patternOf = (format: Format) => format?.formatString || format?.format;
const partsThousands = (format: Format) => isGrouped(patternOf(format));
const staysLong = (magnitude: number, format: Format) =>
  magnitude < LEAST_SHORT_BESIDE_WORDS && wordsOf(patternOf(format)) !== '';
/** How many decimals a number needs for so many digits in all. */
const decimalsFor = (magnitude: number, digits: number) =>
  clamp(digits - 1 - Math.floor(Math.log10(magnitude)), 0, MOST_DECIMALS);

/**
 * A tick of a scale in its field's unit, with the suffixes K, M, B and T and every decimal that the scale needs. The
 * field's own pattern would round the ticks at 1,600 and 2,400 both to "2K", and those at 0.5% and 0.75% to neighbours
 * of one.
 */
export function exactNumber(value: Value, format: Format, scale: Scale): string {
  if (format?.dataType === PkFieldType.DATE) return NumberFormatter2.formatAbbreviated(value, format);
  const { tickMinimum, tickMaximum, tickStepSize: step } = scale;
  const isFine = step < (partsThousands(format) ? LEAST_SHORT_STEP : LEAST_SHORT_STEP_OF_YEARS);
  if (!isFine && !staysLong(Math.max(-tickMinimum, tickMaximum), format))
    return NumberFormatter2.format(value, format, ABBREVIATED);
  // Whatever is finer than the step is noise of the sum that led to the tick.
  return NumberFormatter2.format(value, format, {
    minDecimals: 0,
    maxDecimals: decimalsFor(step, SIGNIFICANT_DIGITS),
  });
}

/** A value in its field's unit, with these suffixes and few digits. Anything like a year is written as it is. */
export function shortNumber(value: Value, format: Format, digits = SIGNIFICANT_DIGITS): string {
  const magnitude = Math.abs(value ?? Number.NaN);
  const isYear = magnitude >= 1000 && magnitude < 10_000 && !partsThousands(format);
  if (value == null || isYear) return NumberFormatter2.format(value, format);
  if (!staysLong(magnitude, format)) return NumberFormatter2.format(roundToDigits(value, digits), format, ABBREVIATED);
  // Without a suffix nothing tells that a number is rounded, so it keeps what its own format shows.
  const maxDecimals = Math.max(decimalsOf(patternOf(format)), decimalsFor(magnitude, digits));
  return NumberFormatter2.format(evenRound(value, maxDecimals), format, { minDecimals: 0, maxDecimals });
}
