import type { ChartValue, ChartValues } from 'qv/chartkit/data/chart-values';
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import type { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import type { PlotOptions } from 'qv/chartkit/src/charts/plot-settings';
import type { PlotStatistics } from 'qv/chartkit/src/charts/plot-statistics';

/** Where a data set lies in the plot area, as it stands without one. Record lists go by series, then value index. */
export class PlotLayout {
  pointData: TQPointData[][] | null = null;
  rectData: TQRectData[][] | null = null;
  ellipseData: TQEllipseData[][] | null = null;
  pieWedgeData: TQPieWedgeData[][] | null = null;

  categoryAxisContext: TQAxisContext | null = null;
  valueAxisContext: TQAxisContext | null = null;
  secondaryValueAxisContext: TQAxisContext | null = null;

  /** The value from which columns and bars grow, and its position. */
  valueAxisBaselineValue = 0;
  valueAxisBaselinePosition = 0;
  secondaryValueAxisBaselineValue = 0;
  secondaryValueAxisBaselinePosition = 0;

  /** The extremes of each series, as positions on its value axis. */
  seriesMinPosition: number[] | null = null;
  seriesMaxPosition: number[] | null = null;

  unscaledPlotMin = 0;
  unscaledPlotMax = 1;
  unscaledPlotScale = 1;
}

/** Everything that a layout is made from. There is at least one valid value. */
export interface PlotInput {
  readonly chartType: TQChartType;
  readonly data: ChartValues;
  /** How many values to read of each series. */
  readonly valueCounts: readonly number[];
  /** How many places there are along the category axis. */
  readonly slotCount: number;
  readonly options: PlotOptions;
  readonly stats: Readonly<PlotStatistics>;
}

/** Lays out the data of one family of chart types. It answers the parts of the layout that the family has. */
export type PlotGenerator = (input: PlotInput) => Partial<PlotLayout>;

/** One record for each value of a series, in order and including the missing ones. */
export function mapValues<T>(input: PlotInput, series: number, toRecord: (value: ChartValue, index: number) => T): T[] {
  const values = input.data[series] ?? [];
  const records: T[] = [];
  for (let index = 0; index < input.valueCounts[series]; index++) records.push(toRecord(values[index], index));
  return records;
}

/** One entry for each series. */
export function mapSeries<T>(input: PlotInput, toEntry: (series: number) => T): T[] {
  return input.valueCounts.map((_, series) => toEntry(series));
}
