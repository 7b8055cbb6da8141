/*
 * Turns a block's configuration record and its data into the settings of a chart kit model, either
 * for a chart or for the bar of a comparison. Both plotting functions write into the model that
 * the caller passes in and return nothing. A chart gets its type first, then its axes, its data
 * and last its colours; tick formats come from the data object itself, so the axes can be set
 * before the model holds the data. The room for the axes and the verdict's colour are computed
 * apart from the model and returned.
 */
import type { AxisRecord, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { commonFormat, wordsOf } from 'platform/number-format';
import { SECONDARY_AXIS_AFFINITY } from 'qv/chartkit/data/axis-affinity';
import { ChartTypeServerClientMap, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { ChartModel } from 'qv/chartkit/model/chart-model';
import type { TickLabelFunction } from 'qv/chartkit/model/properties/label-properties';
import type { LinearAxisProperties } from 'qv/chartkit/model/properties/linear-axis-properties';
import type { Sides } from 'qv/chartkit/view/chart-view';
import { secondarySeriesFor } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { ChartPalette, DEFAULT_PALETTE_ID } from 'qv/chartkit/view/utils/chart-palette';
import { DocumentChartType } from 'qv/charts/chart-type';
import { type AlertLevel, AlertType } from 'qv/data/alert-type';
import { exactNumber, type Scale } from 'qv/data/formatters/short-number';
import { dataColorOf } from 'qv/styles/skin';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import { dimensionsOf } from 'qv/veveravod/client/blocks/classic/read-out';
import type { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import type { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/**
 * Which value of a point a number format is asked for. Charts with one value per point also ask
 * with VERTICAL for their value axes.
 */
const [HORIZONTAL, VERTICAL] = [0, 1];
/** What a scale such as "$1.234M" needs beyond the padding of a chart, each letter of its words, and an upright title. */
const SCALE_ROOM = 8;
const LETTER_ROOM = 5;
const TITLE_ROOM = 12;

function kitTypeOf({ chartType }: DataObjectRecord): TQChartType | undefined {
  return chartType === DocumentChartType.PIE_COMPARE ? TQChartType.PIE : ChartTypeServerClientMap[chartType ?? ''];
}

/** One series palette for each configured series, or for each wedge, from the current theme. */
function paletteFor({ paletteId, series }: DataObjectRecord): ChartPalette {
  const { theme } = ThemeManager.getInstance();
  const all = theme
    ? ChartPalette.getFromTheme(theme.getChartPaletteById(paletteId ?? theme.chartPaletteDefault))
    : ChartPalette.getDefaultForId(paletteId ?? DEFAULT_PALETTE_ID);
  const last = all.seriesPalettes.length - 1;
  // An index past the end takes the last palette: with six palettes, 9 becomes 5. A series without
  // an index takes the first one. The result follows the order of the configured series, which
  // plotChart relies on when it looks palettes up by series.index.
  const chosen = series?.map(({ paletteColorIndex = 0 }) => all.seriesPalettes[Math.min(paletteColorIndex, last)]);
  // A missing or empty series list leaves the whole palette in use.
  return chosen?.length ? new ChartPalette({ seriesPalettes: chosen }) : all;
}

function setUpAxis(axis: LinearAxisProperties, record: AxisRecord = {}, tickLabel: TickLabelFunction): void {
  axis.isTicksVisible = true;
  axis.isGridLineVisible = Boolean(record.displayGridlines);
  axis.isBaselineClampedAtZero = Boolean(record.zeroBased);
  axis.isMagnitudeIndicatorLabelVisible = Boolean(record.valueAbbreviation);
  if (!axis.labelProperties) return;
  // A title needs both the switch and a text; otherwise null replaces the one the axis had.
  axis.labelProperties.title = (record.displayTitle && record.title) || null;
  axis.labelProperties.tickLabelFunction = tickLabel;
}

function setUpAxes(model: ChartModel, config: DataObjectRecord, data: DoChartData): void {
  const { cartesianProperties: properties, chartContext: context } = model;
  if (!properties || !context) return;
  context.waterfallTotalEnabled = !config.hasNoTotal;
  // The flags follow the order of config.series: if only the second of three series has the
  // secondary affinity, they are [false, true, false], so secondary is [1] and primary is [0, 2].
  // A data series with no configured counterpart has no flag and counts as primary.
  const isSecondary = config.series?.map(({ axisAffinity }) => axisAffinity === SECONDARY_AXIS_AFFINITY) ?? [];
  const secondary = isSecondary.flatMap((is, series) => (is ? [series] : []));
  if (secondary.length > 0) {
    context.secondaryValueAxisEnabled = true;
    context.setSecondaryValueAxisSeriesIndices(secondary);
  }

  /** Writes the ticks of an axis that these series share. */
  const numbersOf = (series: readonly number[], dimension: number) => {
    // Worked out once, when the axis is set up; the returned function then reuses the shared
    // format for each tick.
    const formats = series.map((each) => data.getFormat(each, undefined, dimension));
    const format = commonFormat(formats);
    return (tick: number, scale: Scale) => exactNumber(tick, format, scale);
  };
  const primary = [...data.seriesData.keys()].filter((series) => !isSecondary[series]);
  // Here a tick is the index of a point, and the labels are those of the first series.
  const categories = (tick: number) => String(data.getCategoryLabelBySeriesAndPointIndex(0, tick) ?? '');
  const [categoryAxis] = properties.categoryAxisProperties;
  const [valueAxis, secondaryAxis] = properties.valueAxisProperties;
  properties.baseline = Boolean(config.valueAxis?.zeroBased);
  setUpAxis(valueAxis, config.valueAxis, numbersOf(primary, VERTICAL));
  if (dimensionsOf(config) > 1) {
    // In scatter and bubble charts the horizontal axis carries numbers too. Its settings come from
    // secondaryValueAxis, with categoryAxis as the fallback, and the second value axis is left
    // untouched.
    setUpAxis(categoryAxis, config.secondaryValueAxis ?? config.categoryAxis, numbersOf(primary, HORIZONTAL));
  } else {
    setUpAxis(categoryAxis, config.categoryAxis, categories);
    setUpAxis(secondaryAxis, config.secondaryValueAxis, numbersOf(secondary, VERTICAL));
  }
}

/** What the value axes of a chart need beside its plot. */
export function axisRoomOf(config: Partial<DataObjectRecord>, data: DoChartData): Sides {
  const roomFor = (series: number, axis?: AxisRecord) => {
    const words = wordsOf(data.getFormat(series, undefined, VERTICAL)?.formatString);
    // With three characters of words and a visible title this gives 8 + 5 * 3 + 12 = 35; without
    // the title, 23.
    return SCALE_ROOM + LETTER_ROOM * words.length + (axis?.displayTitle && axis.title ? TITLE_ROOM : 0);
  };
  const secondary = secondarySeriesFor(config);
  // The left side is measured by the first series that is not secondary, or by series 0 when there
  // is none.
  const primary = [...data.seriesData.keys()].find((series) => !secondary.includes(series)) ?? 0;
  return {
    left: roomFor(primary, config.valueAxis),
    right: secondary.length > 0 ? roomFor(secondary[0], config.secondaryValueAxis) : 0,
  };
}

/** Starts a model afresh with a chart's type, axes, data and colours. An unknown type keeps the model's. */
export function plotChart(model: ChartModel, config: DataObjectRecord, data: DoChartData): void {
  model.chartType = kitTypeOf(config) ?? model.chartType;
  setUpAxes(model, config, data);
  model.data = data.source;
  const properties = model.chartProperties;
  if (!properties) return;
  const palettes = paletteFor(config);
  properties.palettes = palettes;
  // By itself, the kit starts again with the first colour after ten series.
  for (const series of properties.seriesProperties ?? []) series.palette = palettes.seriesPalettes[series.index];
}

/** How a comparison's value fares; nothing when it is not judged. */
export function alertOf({ comparison }: DataObjectRecord, data: DoComparisonData): AlertLevel | undefined {
  return ComparisonUtil.getComparisonAlert(comparison, data.value, data.targetValue);
}

/** The CSS colour of a verdict. Without one, that of the theme's data. */
export function alertColorOf(level: AlertLevel = AlertType.NEUTRAL): string {
  const color = AlertType.getVerdictColor(level);
  // Where the level has no colour of its own, NEUTRAL_NEGATIVE asks for the data colour with -1
  // and any other level with 1.
  return color?.toString() ?? dataColorOf(level === AlertType.NEUTRAL_NEGATIVE ? -1 : 1);
}

/** Starts a model afresh as the bar of a comparison, in the colour of its verdict. */
export function plotComparison(model: ChartModel, config: DataObjectRecord, data: DoComparisonData): void {
  model.chartType = TQChartType.BAR_COMPARE;
  if (model.chartContext) {
    model.chartContext.explicitMinimumValue = data.min;
    model.chartContext.explicitMaximumValue = data.max;
  }
  model.data = data.source;
  // The verdict is worked out whenever the function is called, from the config and data captured
  // here; new objects need another plotComparison.
  for (const series of model.chartProperties?.seriesProperties ?? [])
    series.alertFunction = () => alertOf(config, data);
}
