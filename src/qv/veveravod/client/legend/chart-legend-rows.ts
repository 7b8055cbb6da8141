import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { FieldValue } from 'platform/engine-protocol/data';
import { ChartTypeServerClientMap, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { drawnMembers, labelledSeries, memberPalette } from 'qv/chartkit/view/layers/plot/micro-chart-members';
import { ChartPalette } from 'qv/chartkit/view/utils/chart-palette';
import { DocumentChartType } from 'qv/charts/chart-type';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { inSeriesOrder } from 'qv/styles/series-colors';
import { getString } from 'qv/utils/localization-string-handler';
import type { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import type { LegendRow } from 'qv/veveravod/client/legend/legend-screen';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** The marks of the two points between which growth is calculated. The dark skin's styles lighten the second. */
export const TREND_PRIMARY_COLOR = '#0076cb';
export const TREND_SECONDARY_COLOR = '#343434';

const GROWTH_START = { color: TREND_PRIMARY_COLOR, className: 'growth-start' };
const GROWTH_END = { color: TREND_SECONDARY_COLOR, className: 'growth-end' };

function write(value: FieldValue | undefined, format?: FormatProps | null): string {
  return typeof value === 'string' ? value : NumberFormatter2.format(value, format);
}

function labelAt(chart: DoChartData, series: number, point: number): string {
  return write(chart.getCategoryLabelBySeriesAndPointIndex(series, point) ?? '', chart.fieldFormats[0]);
}

/** Each coordinate of a scatter or bubble point is in a unit of its own. */
function valueAt(chart: DoChartData, series: number, point: number): string {
  const parts = [chart.seriesData[series]?.[point]].flat();
  return parts.map((part, dimension) => write(part, chart.getFormat(series, point, dimension))).join(' / ');
}

const microTypeOf = (chartType = '') => ChartTypeServerClientMap[chartType] ?? TQChartType.UNDEFINED;

/** The series that the small chart's labels show when this one is selected. */
export function labelledIn({ chartType, seriesData }: DoChartData, selected: number): number {
  return labelledSeries(microTypeOf(chartType), seriesData, selected);
}

function originOf({ indicators }: DataObjectRecord): number | undefined {
  return indicators?.length ? (indicators[0].calculationOriginIndex ?? 0) : undefined;
}

/** Empty unless the chart has a growth indicator. */
export function growthRows(chart: DoChartData, dataObject: DataObjectRecord, series: number): LegendRow[] {
  const origin = originOf(dataObject);
  if (origin === undefined || chart.chartType === DocumentChartType.PIE_COMPARE) return [];
  const last = (chart.seriesData[series]?.length ?? 0) - 1;
  return [
    { title: getString('From'), detailLabel: labelAt(chart, series, origin), ...GROWTH_START },
    { title: getString('To'), detailLabel: labelAt(chart, series, last), ...GROWTH_END },
  ];
}

/**
 * Empty for a chart of one series, which needs no key. A pie's rows are its slices, and cannot be picked. Only what the
 * chart draws has a colour.
 */
export function seriesRows(
  chart: DoChartData | undefined,
  dataObject: DataObjectRecord,
  selected: number,
): LegendRow[] {
  const { series = [], chartType, paletteId, labelSeries = 0 } = dataObject;
  const isPie = chartType === DocumentChartType.PIE_CHART;
  if (series.length === 1 && !isPie && chartType !== DocumentChartType.PIE_COMPARE) return [];

  const themed = ThemeManager.getInstance().theme?.getChartPaletteById(paletteId);
  const { seriesPalettes } = themed ? ChartPalette.getFromTheme(themed) : ChartPalette.getDefaultForId(paletteId);
  const drawn = chart ? drawnMembers(microTypeOf(chartType), chart.seriesData, labelSeries) : [...series.keys()];
  const palettes = memberPalette(inSeriesOrder(seriesPalettes, series), drawn);
  return series.map(({ title = '' }, index) => {
    const row = { title, color: drawn.includes(index) ? String(palettes[index].color) : 'transparent' };
    if (!isPie) return { ...row, selected: index === selected };
    return { ...row, detailLabel: chart && valueAt(chart, 0, index) };
  });
}

/** The points of the selected series. Of a pie against a target, the selected slice and the target. */
export function valueRows(
  chart: DoChartData,
  dataObject: DataObjectRecord & { dataBarIndex?: number },
  selected: number,
): LegendRow[] {
  const rowAt = (series: number, point: number) => ({
    title: labelAt(chart, series, point),
    detailLabel: valueAt(chart, series, point),
  });
  if (chart.chartType === DocumentChartType.PIE_COMPARE) return [rowAt(0, selected), rowAt(1, 0)];
  const points = chart.seriesData[selected] ?? [];
  const origin = originOf(dataObject);
  const markOf = (point: number) => {
    if (origin !== undefined && point === points.length - 1) return GROWTH_END;
    return point === origin ? GROWTH_START : undefined;
  };
  const rows = points.map((_value, point) => ({ ...rowAt(selected, point), ...markOf(point) }));
  const { dataBarIndex } = dataObject;
  return dataBarIndex === undefined ? rows : rows.slice(dataBarIndex, dataBarIndex + 1);
}
