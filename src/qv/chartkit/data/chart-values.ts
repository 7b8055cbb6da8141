import { sum } from 'es-toolkit';

type MaybeNumber = number | null | undefined;

/** A number, or for scatter and bubble charts a tuple of x, y and size. */
export type ChartValue = MaybeNumber | readonly MaybeNumber[];

/** The values of one series. */
export type SeriesValues = readonly ChartValue[];

/** One data set: the values of each series. */
export type ChartValues = readonly SeriesValues[];

/** The value if it is a finite number; NaN, which stands for a missing value, otherwise. */
export function toScalar(value: ChartValue): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : NaN;
}

/** The sum of the numbers among some values; NaN if there are none, since a missing total is not 0. */
export function totalOf(values: SeriesValues): number {
  const numbers = values.map(toScalar).filter(Number.isFinite);
  return numbers.length > 0 ? sum(numbers) : NaN;
}

/** The x, y and size of a tuple, or null when one that the chart needs is missing. */
export function toTuple(value: ChartValue, hasSize: boolean): [x: number, y: number, size: number] | null {
  if (typeof value !== 'object' || value === null) return null;
  const [x, y, size] = [toScalar(value[0]), toScalar(value[1]), hasSize ? toScalar(value[2]) : NaN];
  return Number.isNaN(x) || Number.isNaN(y) || (hasSize && Number.isNaN(size)) ? null : [x, y, size];
}
