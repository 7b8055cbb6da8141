import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { IExtrema } from 'qv/chartkit/view/dynamic/data/i-extrema';

/** Ticks cannot be told apart in a range that is a smaller share than this of its own ends. */
const LEAST_RELATIVE_RANGE = 1e-12;

const isPresent = (value: ChartValue): value is number => Number.isFinite(value);

/** The values that have a sign, zeros included; all of them for the sign 0. Missing ones are left out. */
export function withSign(values: readonly ChartValue[], sign: number): number[] {
  return values.filter(isPresent).filter((value) => sign === 0 || value * sign >= 0);
}

/** Without values the range is void: inverted as far as numbers go, so that it adds nothing to a union. */
export function extremaOf(values: readonly number[]): Extrema {
  let min = Number.MAX_VALUE;
  let max = -Number.MAX_VALUE;
  for (const value of values) {
    if (value < min) min = value;
    if (value > max) max = value;
  }
  return new Extrema(min, max);
}

const isVoid = ({ min, max }: IExtrema): boolean => min > max;

/** The range that covers all the others, or `fallback` when they cover nothing. */
export function unionOf(ranges: readonly (IExtrema | null)[], fallback = new Extrema()): Extrema {
  const union = extremaOf(ranges.flatMap((range) => (range && !isVoid(range) ? [range.min, range.max] : [])));
  return isVoid(union) ? fallback : union;
}

/** Whether the ends of a range are equal, or as good as equal. */
export function isNegligible({ min, max }: IExtrema): boolean {
  return max - min <= LEAST_RELATIVE_RANGE * Math.max(Math.abs(min), Math.abs(max));
}

/** The total after each value. A missing value leaves it as it is. */
export function runningTotals(values: readonly ChartValue[]): number[] {
  let total = 0;
  return values.map((value) => {
    if (isPresent(value)) total += value;
    return total;
  });
}
