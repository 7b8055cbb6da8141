import type { AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import type { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { Scale } from 'qv/data/formatters/short-number';

/** Null where a value is missing, undefined past the end of its series. */
export type ChartValue = number | null | undefined;

/** Names the category axis in `axisName`. */
export const CATEGORY_AXIS = -1;

/**
 * Everything that a dynamic chart reads. An axis defaults to Y. A positive `sign` counts only values from 0 up, a
 * negative one only values up to 0. Asking for a series or an axis that does not exist is a mistake, and may throw.
 */
export interface IChartData {
  /** What the data is read from. Two objects with the same `data` and `configuration` count as the same. */
  readonly data?: unknown;
  readonly configuration?: unknown;

  readonly seriesCount: number;
  readonly maxSeriesLength: number;
  /** The number of value axes. */
  readonly axisCount: number;
  /** How many numbers make one point: 3 for bubbles, 2 for scatter points, else 1. */
  readonly dimensions: number;
  /** Whether the values of a pie, a stack or a waterfall add up to something. */
  readonly hasTotal: boolean;

  value(series: number, index: number, axis?: AxisId): ChartValue;
  /** A new array, from `first` to `last` inclusive. */
  values(series: number, first: number, last: number, axis?: AxisId): ChartValue[] | null;
  seriesLength(series: number, axis?: AxisId): number;
  /** NaN for a series without values. */
  seriesSum(series: number, axis?: AxisId, sign?: number): number;

  seriesExtrema(series: number, axis?: AxisId, sign?: number): Extrema | null;
  /** The range of a series' running total. */
  seriesSubtotalExtrema(series: number, axis?: AxisId): Extrema;
  axisExtrema(axis?: AxisId, sign?: number): Extrema;
  /** From the deepest stack of negative values to the highest of positive ones. */
  stackedAxisExtrema(axis?: AxisId): Extrema;
  /** The range that a data bar must be scaled to, if any. */
  explicitAxisExtrema(axis?: AxisId, sign?: number): Extrema | null;

  formatValue(value: ChartValue, axis?: AxisId, series?: number, abbreviated?: boolean): string;
  /** Abbreviated, but never rounded to another tick of the scale. */
  formatTick(value: number, scale: Scale, axis?: AxisId, series?: number): string;
  /** A fraction of the sum, in percent. */
  formatShare(fraction: number, decimals: number): string;
  seriesName(series: number): string | undefined;
  axisName(axis: number): string | undefined;
  axisLabel(axis: AxisId, index: number): string | undefined;
  categoryLabel(index: number): string | undefined;

  /** Whether there is anything to draw. */
  isValid(): boolean;
  isValidAxis(axis: AxisId): boolean;
  isValidSeries(series: number, axis?: AxisId): boolean;
  isValidSeriesAndValueIndex(series: number, index: number): boolean;
  /** Whether the point has a finite number on each of its axes. */
  isValidValue(series: number, index: number): boolean;
}
