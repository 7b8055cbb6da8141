import { sum, sumBy, unzip } from 'es-toolkit';
import { type ChartValues, toScalar } from 'qv/chartkit/data/chart-values';
import { type ByChartType, isEllipseChart, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { ValueRange } from 'qv/chartkit/src/axes/value-range';
import { extremaOf, runningTotals } from 'qv/chartkit/view/dynamic/data/extrema-math';

const stackEnds = (values: number[]) => [
  sumBy(values, (value) => Math.min(value || 0, 0)),
  sumBy(values, (value) => Math.max(value || 0, 0)),
];

/** The figures that the shapes reach, for the types that add values up. */
const SUMS: ByChartType<(series: number[][]) => number[]> = {
  [TQChartType.COLUMN_STACKED]: (series) => unzip(series).flatMap(stackEnds),
  [TQChartType.WATERFALL]: ([steps = []]) => runningTotals(steps),
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: ([segments = []]) => stackEnds(segments),
  [TQChartType.BAR_STACKED_SINGLE]: ([segments = []]) => [sum(segments.map((value) => Math.abs(value || 0)))],
};

/**
 * The limits under which a cell's data stays inside the cell. The cells of a column share limits that come from one
 * level, and a parent's totals lie beyond those. NaN leaves a limit to the context.
 */
export function limitsFor(type: TQChartType, data: ChartValues, [minimum, maximum]: ValueRange): ValueRange {
  // The shared limits would span all the measures of a point, which have little in common.
  if (isEllipseChart(type)) return [Number.NaN, Number.NaN];
  const series = data.map((values) => values.map(toScalar));
  const figures = SUMS[type]?.(series) ?? series.flat().filter(Number.isFinite);
  const { min: lowest, max: highest } = extremaOf(figures);
  if (type === TQChartType.BAR_STACKED_SINGLE) return [0, Math.max(maximum, highest)];
  // On its own, the context would scale this bar to its longest segment.
  if (type === TQChartType.STACKED_BAR_VS_TARGET_VALUE) {
    return [Math.min(minimum || 0, lowest), Math.max(maximum || 0, highest)];
  }
  // A line that never changes runs through the middle.
  if (type === TQChartType.LINE && lowest === highest && Number.isNaN(minimum)) {
    const room = Math.abs(lowest) || 1;
    return [lowest - room, highest + room];
  }
  return [Math.min(minimum, lowest), Math.max(maximum, highest)];
}
