import type { SeriesRecord } from 'platform/engine-protocol/configuration';
import { secondarySeriesIn } from 'qv/chartkit/data/axis-affinity';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';
import { DocumentChartType } from 'qv/charts/chart-type';

/** A chart of a built-in type draws no more series than this, unless it stacks them. */
export const MAX_SERIES = 10;

const SERIES_TYPES: Record<ChartType, [first: SeriesType, others?: SeriesType]> = {
  [ChartType.Line]: [SeriesType.Line],
  [ChartType.Area]: [SeriesType.Area],
  [ChartType.Column]: [SeriesType.Column],
  [ChartType.StackedColumn]: [SeriesType.StackedColumn],
  [ChartType.Combo]: [SeriesType.Column, SeriesType.Line],
  [ChartType.Waterfall]: [SeriesType.Waterfall],
  [ChartType.DataBar]: [SeriesType.SingleBar, SeriesType.SingleBarTarget],
  [ChartType.Scatter]: [SeriesType.Ellipse],
  [ChartType.Bubble]: [SeriesType.Ellipse],
  [ChartType.Pie]: [SeriesType.Wedge],
  [ChartType.Custom]: [SeriesType.Undefined],
};

/** How each series of a definition is drawn. A stack has them all, or it would fall short of its total. */
export function seriesTypesOf({ chartType, seriesTypes }: ChartDef, seriesCount = MAX_SERIES): SeriesType[] {
  if (chartType === ChartType.Custom && seriesTypes?.length) return seriesTypes;
  const [first, others = first] = SERIES_TYPES[chartType ?? ChartType.Custom];
  const length = chartType === ChartType.StackedColumn ? Math.max(seriesCount, MAX_SERIES) : MAX_SERIES;
  return Array.from({ length }, (_, series) => (series === 0 ? first : others));
}

/** Those of the listed series that are really drawn on the secondary axis. Columns never are. */
export function secondarySeriesOf(chartType: ChartType | undefined, listed: readonly number[] = []): number[] {
  if (chartType === ChartType.Combo) return listed.filter((series) => series > 0);
  return chartType === ChartType.Line || chartType === ChartType.Area ? [...listed] : [];
}

/** The same, of a document's chart. */
export function secondarySeriesFor(chart: { chartType?: string; series?: readonly SeriesRecord[] }): number[] {
  return secondarySeriesOf(DocumentChartType.toDynamicChartType(chart.chartType), secondarySeriesIn(chart));
}

/** How many numbers make one point of a chart. With more than one, the X axis shows values and not categories. */
export function dimensionsOf(chartType: ChartType | undefined): number {
  if (chartType === ChartType.Bubble) return 3;
  return chartType === ChartType.Scatter ? 2 : 1;
}

/** How many columns follow the values: the total of a waterfall, if its steps have one. */
export function totalColumnsOf(chartType: ChartType | undefined, { hasTotal }: Pick<IChartData, 'hasTotal'>): number {
  return chartType === ChartType.Waterfall && hasTotal ? 1 : 0;
}

/** Whether a chart shows axes, and marks its selection on the plot. */
export function hasAxes(chartType: ChartType | undefined): boolean {
  return chartType !== ChartType.DataBar && chartType !== ChartType.Pie;
}

/** Whether the categories of a chart are slots for columns, rather than points. */
export function hasColumns(chartType: ChartType | undefined): boolean {
  return [ChartType.Column, ChartType.StackedColumn, ChartType.Combo, ChartType.Waterfall].some(
    (type) => type === chartType,
  );
}
