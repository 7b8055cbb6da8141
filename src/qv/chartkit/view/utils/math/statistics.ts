import { sumBy } from 'es-toolkit';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';

/** The values that the statistics count: zero, like NaN, stands for "no value". */
function counted(values: readonly number[]): number[] {
  return values.filter(Boolean);
}

/** The median of the finite values other than zero; NaN when there are none. */
export function median(values: readonly number[]): number {
  const sorted = counted(values)
    .filter(Number.isFinite)
    .sort((a, b) => a - b);
  if (sorted.length === 0) return NaN;
  const middle = sorted.length >>> 1;
  return sorted.length % 2 === 1 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2;
}

/** The sample deviation of the values other than zero and NaN: NaN for one value, 0 for none. */
export function standardDeviation(values: readonly number[]): number {
  const sample = counted(values);
  if (sample.length === 0) return 0;
  const mean = TQMathUtil.calculateMean(sample);
  return Math.sqrt(sumBy(sample, (value) => (value - mean) ** 2) / (sample.length - 1));
}

/** The standard error of the same values; NaN when there are none. */
export function standardDeviationOfMean(values: readonly number[]): number {
  return standardDeviation(values) / Math.sqrt(counted(values).length);
}

/** The extremes of a list; both absent when it is empty. */
export function searchMaxMin(values: readonly number[] | null | undefined): { Max?: number; Min?: number } | undefined {
  if (!values) return undefined;
  if (values.length === 0) return {};
  let [Max, Min] = [-Infinity, Infinity];
  for (const value of values) {
    if (value > Max) Max = value;
    if (value < Min) Min = value;
  }
  return { Max, Min };
}
