import { range } from 'es-toolkit';
import type { Box } from 'qv/chartkit/data/tq-rect';
import { runningTotals } from 'qv/chartkit/view/dynamic/data/extrema-math';
import { readSeries } from 'qv/chartkit/view/dynamic/data/read-values';
import { totalColumnsOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';
import { type ChartState, type Morph, mix } from 'qv/chartkit/view/dynamic/transition/chart-state';

/**
 * The first `count` columns of a series in one state. A column's `y` is the end at its value, and its `height` leads
 * back to where it starts: a column that changes sign so passes through the baseline.
 */
export type ColumnLayout = (state: ChartState, series: number, count: number) => Box[];

/** A negative stack starts below the axis line. */
const AXIS_LINE = 1;

function columnAt({ xAxis, yAxis }: ChartState, slot: number, start: number, end: number): Box {
  const y = yAxis.positionOf(end);
  return { x: xAxis.columnIncrement * slot, y, width: xAxis.columnSize, height: yAxis.positionOf(start) - y };
}

const earlierOfType = ({ seriesTypes }: ChartState, series: number, type: SeriesType): number[] =>
  range(series).filter((earlier) => seriesTypes[earlier] === type);

/** The series of a category stand side by side. */
export const clusteredColumns: ColumnLayout = (state, series, count) => {
  const values = readSeries(state.data, series);
  const place = earlierOfType(state, series, SeriesType.Column).length;
  const base = state.yAxis.plotBaselineValue;
  return range(count).map((index) => {
    const column = columnAt(state, index, base, Number.isFinite(values[index]) ? values[index] : base);
    return { ...column, x: column.x + place * column.width };
  });
};

/** Each value stands on the earlier ones of its sign. */
export const stackedColumns: ColumnLayout = (state, series, count) => {
  const values = readSeries(state.data, series);
  const beneath = earlierOfType(state, series, SeriesType.StackedColumn).map((other) => readSeries(state.data, other));
  const base = state.yAxis.plotBaselineValue;
  return range(count).map((index) => {
    const value = values[index] || 0;
    const [ofSameSign, shift] = value < 0 ? [Math.min, AXIS_LINE] : [Math.max, 0];
    const start = beneath.reduce((level, other) => level + ofSameSign(other[index] || 0, 0), 0);
    const column = columnAt(state, index, start || base, start + value || base);
    return { ...column, y: column.y + shift };
  });
};

/** Each value of the first series starts where the last one ended. One more column leads back to 0: the total. */
export const waterfallColumns: ColumnLayout = (state, _series, count) => {
  const levels = runningTotals(readSeries(state.data, 0));
  return range(count).map((index) => columnAt(state, index, levels[index - 1] ?? 0, levels[index] ?? 0));
};

/** The columns of a series at one moment. Those that the new state has no slot for narrow to nothing. */
export function morphColumns(layout: ColumnLayout, { from, to, progress }: Morph, series: number): Box[] {
  const slotsIn = ({ data, chartType }: ChartState) =>
    data.isValid() ? data.maxSeriesLength + totalColumnsOf(chartType, data) : 0;
  const count = Math.max(slotsIn(from), slotsIn(to));
  const ends = layout(to, series, count);
  if (from === to) return ends;

  // Without any new values the columns sink at full width.
  const keptSlots = !to.data.isValid() ? count : to.data.isValidSeries(series) ? slotsIn(to) : 0;
  return layout(from, series, count).map((start, index) => ({
    x: mix(start.x, ends[index].x, progress),
    y: mix(start.y, ends[index].y, progress),
    width: mix(start.width, index < keptSlots ? ends[index].width : 0, progress),
    height: mix(start.height, ends[index].height, progress),
  }));
}
