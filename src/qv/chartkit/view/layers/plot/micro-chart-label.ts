import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { shortNumber } from 'qv/data/formatters/short-number';

/** A value beside a micro chart, in the unit of its field. */
export function microChartLabel(value: number, format: FormatProps | null | undefined, isAbbreviated: boolean): string {
  return isAbbreviated ? shortNumber(value, format) : NumberFormatter2.format(value, format);
}
