import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';

const SIGNIFICANT_DIGITS = 3;

/** A value beside a micro chart, in the unit of its field. */
export function microChartLabel(value: number, format: FormatProps | null | undefined, isAbbreviated: boolean): string {
  if (!isAbbreviated) return NumberFormatter2.format(value, format);
  // The field's own pattern may have no decimals, and would make "$1M" of anything up to one and a half.
  return NumberFormatter2.formatAbbreviated(Number(value.toPrecision(SIGNIFICANT_DIGITS)), null, format);
}
