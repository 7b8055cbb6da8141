import { roundToDigits } from 'platform/number-format';
import { type FormatProps, inUnitOf, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

const ALL_DECIMALS = '#,##0.############';
const SIGNIFICANT_DIGITS = 3;

type Value = number | null | undefined;

/**
 * A value in its field's unit, with the suffixes K, M, B and T and every decimal that it has. The field's own pattern
 * would round the ticks at 1,600 and 2,400 both to "2K", and those at 0.5% and 0.75% to neighbours of one.
 */
export function exactNumber(value: Value, format: FormatProps | null | undefined): string {
  if (format?.dataType === PkFieldType.DATE) return NumberFormatter2.formatAbbreviated(value, format);
  return NumberFormatter2.formatAbbreviated(value, { ...format, formatString: inUnitOf(format, ALL_DECIMALS) });
}

/** The same, rounded to three significant digits. */
export function shortNumber(value: Value, format: FormatProps | null | undefined): string {
  return exactNumber(value == null ? value : roundToDigits(value, SIGNIFICANT_DIGITS), format);
}
