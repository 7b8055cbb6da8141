import { readSeries } from 'qv/chartkit/view/dynamic/data/read-values';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { type ChartState, type Morph, mix } from 'qv/chartkit/view/dynamic/transition/chart-state';

/** A point or a bubble, measured from the plot frame's top left. Its area is proportional to `size`. */
export interface Ellipse {
  x: number;
  y: number;
  size: number;
}

const SCATTER_SIZE = 15;
/** The size axis may start at the smallest bubble, which must still be seen. */
const MIN_BUBBLE_SIZE = 8;

export const radiusOf = (size: number): number => Math.sqrt(2 * Math.max(0, size));

/** By value index; none for a value that lacks one of its numbers. */
export function ellipsesOf({ data, chartType, xAxis, yAxis, zAxis }: ChartState, series: number) {
  if (data.dimensions < 2) return [];
  const ys = readSeries(data, series, yAxis.dimension);
  const sizes = chartType === ChartType.Bubble ? readSeries(data, series, zAxis.dimension) : undefined;
  const bubbleSize = (value: number) => Math.max(zAxis.positionOf(value), value > 0 ? MIN_BUBBLE_SIZE : 0);
  return readSeries(data, series, xAxis.dimension).map((value, index): Ellipse | undefined => {
    const x = xAxis.positionOf(value);
    const y = yAxis.positionOf(ys[index]);
    const size = sizes ? bubbleSize(sizes[index]) : SCATTER_SIZE;
    return Number.isNaN(x + y + size) ? undefined : { x, y, size };
  });
}

/** An ellipse that only one of the states has grows or shrinks where it stands. */
export function morphEllipses({ from, to, progress }: Morph, series: number): (Ellipse | undefined)[] {
  const ends = ellipsesOf(to, series);
  if (from === to) return ends;
  const starts = ellipsesOf(from, series);
  return Array.from({ length: Math.max(starts.length, ends.length) }, (_, index) => {
    const start = starts[index] ?? ends[index];
    const end = ends[index] ?? start;
    if (!start || !end) return undefined;
    return {
      x: mix(start.x, end.x, progress),
      y: mix(start.y, end.y, progress),
      size: mix(starts[index]?.size ?? 0, ends[index]?.size ?? 0, progress),
    };
  });
}
