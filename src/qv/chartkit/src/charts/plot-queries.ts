import type { TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';
import { isEllipseChart, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { TQPlotType } from 'qv/chartkit/data/tq-plot-type';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import { ALONG_X, IN_PLANE, type Nearness } from 'qv/chartkit/src/axes/nearest-position';
import type { PlotLayout } from 'qv/chartkit/src/charts/plot-layout';
import { TQPlotData } from 'qv/chartkit/src/plot/tq-plot-data';

/** A record with a position in the plot area, which a wedge lacks. */
export type PlotRecord = TQPointData | TQRectData | TQEllipseData;

/** What the queries read of a plot. */
export interface Plot extends Readonly<PlotLayout> {
  readonly chartType: TQChartType;
  readonly seriesCount: number;
}

const VALUE_INDEX_BY_AXIS: Partial<Record<TQAxis, number>> = {
  [TQAxis.X_AXIS]: 0,
  [TQAxis.Y_AXIS]: 1,
  [TQAxis.Z_AXIS]: 2,
};

/** The records of a series, of whichever kind it is drawn with; none for a pie or a series that does not exist. */
export function recordsOf(plot: Plot, series: number): readonly PlotRecord[] {
  const columns = plot.rectData?.[series];
  return columns?.length ? columns : (plot.ellipseData?.[series] ?? plot.pointData?.[series] ?? []);
}

/** The value at a place, or NaN. The axis chooses among the numbers of a scatter or bubble value. */
export function valueAt(plot: Plot, series: number, index: number, axis: TQAxis): number {
  const record = recordsOf(plot, series)[index] ?? plot.pieWedgeData?.[series]?.[index];
  if (!(record instanceof TQEllipseData)) return record?.value ?? NaN;
  return record.values[VALUE_INDEX_BY_AXIS[axis] ?? -1] ?? NaN;
}

function nearnessOf(plot: Plot): Nearness {
  return isEllipseChart(plot.chartType) ? IN_PLANE : ALONG_X;
}

/** The record of a series that is nearest to the input. */
export function nearestInSeries(plot: Plot, input: XY, series: number): PlotRecord | undefined {
  const records = recordsOf(plot, series);
  return records[nearnessOf(plot).findIndex(input, records, records.length)];
}

/**
 * The nearest record over all series that have values. Of two as near the lower series wins, but a line wins over a
 * column.
 */
export function nearestOverall(plot: Plot, input: XY): PlotRecord | undefined {
  const firstSeries = plot.chartType === TQChartType.COMBO ? 1 : 0;
  let best: PlotRecord | undefined;
  let bestDistance = Infinity;
  for (let step = 0; step < plot.seriesCount; step++) {
    const series = (firstSeries + step) % plot.seriesCount;
    if (recordsOf(plot, series).every(({ isCorrupt }) => isCorrupt)) continue;
    const record = nearestInSeries(plot, input, series);
    const distance = record ? nearnessOf(plot).distance(input, record.pos) : NaN;
    if (distance < bestDistance) [best, bestDistance] = [record, distance];
  }
  return best;
}

/** The generic record that carries the given one; the empty record for none. */
export function wrapRecord(record: PlotRecord | undefined): TQPlotData {
  const wrapper = TQPlotData.PlotDataNull();
  if (record instanceof TQRectData) [wrapper.type, wrapper.rectData] = [TQPlotType.RECT, record];
  else if (record instanceof TQEllipseData) [wrapper.type, wrapper.ellipseData] = [TQPlotType.ELLIPSE, record];
  else if (record) [wrapper.type, wrapper.pointData] = [TQPlotType.POINT, record];
  return wrapper;
}

/** Sorts the first `count` records by x, in place and stably. */
export function sortByX(records: TQBasePlotData[], count = records.length): void {
  const sorted = records.slice(0, count).sort((a, b) => a.pos.x - b.pos.x);
  for (const [index, record] of sorted.entries()) records[index] = record;
}
