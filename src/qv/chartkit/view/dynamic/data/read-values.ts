import type { AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import type { ChartValue, IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';

// How the plots read: whatever cannot be drawn is NaN, and a series that the data lacks is no mistake.

const orNaN = (value: ChartValue): number => (typeof value === 'number' && Number.isFinite(value) ? value : Number.NaN);

export function readValue(data: IChartData, series: number, index: number, axis?: AxisId): number {
  return data.isValidSeries(series) ? orNaN(data.value(series, index, axis)) : Number.NaN;
}

export function readSeries(data: IChartData, series: number, axis?: AxisId): number[] {
  if (!data.isValidSeries(series)) return [];
  return data.values(series, 0, data.seriesLength(series, axis) - 1, axis)?.map(orNaN) ?? [];
}
