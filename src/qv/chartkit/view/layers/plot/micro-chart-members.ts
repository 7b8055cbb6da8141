import { range, uniq } from 'es-toolkit';
import type { ChartValues, SeriesValues } from 'qv/chartkit/data/chart-values';
import { type ByChartType, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { MAX_SERIES } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { distinguish } from 'qv/styles/series-colors';

/** The types whose members are the values of the first series. */
const HAS_PARTS: ByChartType<boolean> = {
  [TQChartType.PIE]: true,
  [TQChartType.BAR_STACKED_SINGLE]: true,
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: true,
};

const hasValues = (values: SeriesValues) => values.some((value) => value != null);

/** The series whose values a small chart's labels show: the picked one, or else the row's first with values. */
export function labelledSeries(type: TQChartType, data: ChartValues, selected: number): number {
  const isFixed = selected > 0 || HAS_PARTS[type];
  return isFixed ? selected : Math.max(0, data.findIndex(hasValues));
}

/**
 * The members that a small chart draws: the parts of a pie, or else the series with values. Where these are not stacked
 * they are a palette's worth, the selected one among them.
 */
export function drawnMembers(type: TQChartType, data: ChartValues, selected: number): number[] {
  const [parts = []] = data;
  if (HAS_PARTS[type]) return range(parts.length).filter((part) => parts[part]);
  const own = range(data.length).filter((series) => hasValues(data[series]));
  if (type === TQChartType.COLUMN_STACKED || data.length <= MAX_SERIES) return own;
  return uniq([labelledSeries(type, data, selected), ...own])
    .slice(0, MAX_SERIES)
    .sort((a, b) => a - b);
}

/** A palette by member, repeated as needed, in which the drawn ones differ as far as it has colours. */
export function memberPalette<Entry>(palette: readonly Entry[], drawn: readonly number[]): Entry[] {
  const count = Math.max(palette.length, ...drawn.map((member) => member + 1));
  return distinguish(
    range(count).map((member) => palette[member % palette.length]),
    drawn,
  );
}
