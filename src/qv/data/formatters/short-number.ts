import { clamp } from 'es-toolkit';
import { isGrouped, roundToDigits } from 'platform/number-format';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

const MOST_DECIMALS = 12;
const SIGNIFICANT_DIGITS = 3;
/** The ticks of a finer scale have more digits with a suffix than without: 1,018.5 would be "1.0185K". */
const LEAST_SHORT_STEP = 100;
/** Where the thousands have no separator, as in years, most ticks of a finer scale have no more than four digits. */
const LEAST_SHORT_STEP_OF_YEARS = 2500;

const ABBREVIATED = { isGrouped: true, minDecimals: 0, maxDecimals: MOST_DECIMALS, isAbbreviated: true };

type Value = number | null | undefined;
type Format = FormatProps | null | undefined;

const partsThousands = (format: Format) => isGrouped(format?.formatString || format?.format);

/**
 * A tick of a scale in its field's unit, with the suffixes K, M, B and T and every decimal that the scale needs. The
 * field's own pattern would round the ticks at 1,600 and 2,400 both to "2K", and those at 0.5% and 0.75% to neighbours
 * of one.
 *
 * @param step the distance of the ticks
 */
export function exactNumber(value: Value, format: Format, step: number): string {
  if (format?.dataType === PkFieldType.DATE) return NumberFormatter2.formatAbbreviated(value, format);
  const isFine = step < (partsThousands(format) ? LEAST_SHORT_STEP : LEAST_SHORT_STEP_OF_YEARS);
  if (!isFine) return NumberFormatter2.format(value, format, ABBREVIATED);
  // Whatever is finer than the step is noise of the sum that led to the tick.
  const maxDecimals = clamp(SIGNIFICANT_DIGITS - 1 - Math.floor(Math.log10(step)), 0, MOST_DECIMALS);
  return NumberFormatter2.format(value, format, { minDecimals: 0, maxDecimals });
}

/** A value in its field's unit, with these suffixes and few digits. Anything like a year is written as it is. */
export function shortNumber(value: Value, format: Format, digits = SIGNIFICANT_DIGITS): string {
  const magnitude = Math.abs(value ?? Number.NaN);
  const isYear = magnitude >= 1000 && magnitude < 10_000 && !partsThousands(format);
  if (value == null || isYear) return NumberFormatter2.format(value, format);
  return NumberFormatter2.format(roundToDigits(value, digits), format, ABBREVIATED);
}
