import { isGrouped, roundToDigits } from 'platform/number-format';
import { type FormatProps, inUnitOf, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

const PLAIN_DECIMALS = '0.############';
const ALL_DECIMALS = `#,##${PLAIN_DECIMALS}`;
const SIGNIFICANT_DIGITS = 3;
/** The ticks of a finer scale have more digits with a suffix than without: 1,018.5 would be "1.0185K". */
const LEAST_ABBREVIATED_STEP = 100;

type Value = number | null | undefined;

/**
 * A value in its field's unit, with the suffixes K, M, B and T and every decimal that it has. The field's own pattern
 * would round the ticks at 1,600 and 2,400 both to "2K", and those at 0.5% and 0.75% to neighbours of one. Of a scale,
 * pass the distance of its ticks as well.
 */
export function exactNumber(
  value: Value,
  format: FormatProps | null | undefined,
  step = Number.POSITIVE_INFINITY,
): string {
  if (format?.dataType === PkFieldType.DATE) return NumberFormatter2.formatAbbreviated(value, format);
  const isFine = step < LEAST_ABBREVIATED_STEP;
  // Years have no separator for thousands.
  const isPlain = isFine && !isGrouped(format?.formatString || format?.format);
  const props = { ...format, formatString: inUnitOf(format, isPlain ? PLAIN_DECIMALS : ALL_DECIMALS) };
  return isFine ? NumberFormatter2.format(value, props) : NumberFormatter2.formatAbbreviated(value, props);
}

/** The same, rounded to three significant digits. */
export function shortNumber(value: Value, format: FormatProps | null | undefined): string {
  return exactNumber(value == null ? value : roundToDigits(value, SIGNIFICANT_DIGITS), format);
}
