import { memoize } from 'es-toolkit';
import type { DataObjectRecord, IndicatorRecord } from 'platform/engine-protocol/configuration';
import { secondarySeriesIn } from 'qv/chartkit/data/axis-affinity';
import { type ByChartType, ChartTypeServerClientMap, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQPalette } from 'qv/chartkit/data/tq-palette';
import { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { TQColorUtil } from 'qv/chartkit/src/utils/tq-color-util';
import { ChartPalette } from 'qv/chartkit/view/utils/chart-palette';
import { AlertType } from 'qv/data/alert-type';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { legibleOn } from 'qv/styles/contrast';
import { inSeriesOrder } from 'qv/styles/series-colors';
import { isDarkSkin } from 'qv/styles/skin';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import type { ChartConfiguration } from 'qv/veveravod/configuration/chart-configuration';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** A chart data object, or a `ChartConfiguration` that stands in for one. */
export type MicroChartSettings = Partial<
  Omit<DataObjectRecord, 'chartType'> &
    Pick<ChartConfiguration, 'chartType' | 'chartPalette' | 'labelFormatterCallback'>
>;

const NO_PERIODS = -1;

/** The first series that is drawn in lines or dots, in the types that have any. */
const FIRST_FINE_SERIES: ByChartType<number> = {
  [TQChartType.LINE]: 0,
  [TQChartType.AREA]: 0,
  [TQChartType.COMBO]: 1,
  [TQChartType.SCATTER]: 0,
  [TQChartType.BUBBLE]: 0,
};

/** The types that show one value as a bar. */
function isValueBar(type: TQChartType): boolean {
  return type === TQChartType.BAR_COMPARE || type === TQChartType.BAR_DATA_VALUE;
}

/** The types that lie along the cell as one bar, whole or in segments. */
export function isBarType(type: TQChartType): boolean {
  return (
    isValueBar(type) || type === TQChartType.BAR_STACKED_SINGLE || type === TQChartType.STACKED_BAR_VS_TARGET_VALUE
  );
}

/** The colours of a rise and of a fall. Nothing where neither is better. */
export function trendColors(indicator: IndicatorRecord | undefined): { up: number; down: number } | undefined {
  const { GOOD_COLOR: good, BAD_COLOR: bad } = AlertType;
  if (indicator?.valueEvaluationMethod === ValueEvaluationMethod.UP_IS_GOOD) return { up: good, down: bad };
  if (indicator?.valueEvaluationMethod === ValueEvaluationMethod.DOWN_IS_GOOD) return { up: bad, down: good };
  return undefined;
}

function paletteFor(settings: MicroChartSettings, type: TQChartType): TQPalette {
  const { theme } = ThemeManager.getInstance();
  const trend = isValueBar(type) && trendColors(settings.indicators?.[0]);
  if (trend) {
    const { up, down } = trend;
    const neutral = StravelStyles.ROW_FONT_COLOR_INT;
    return new TQPalette({ seriesPalettes: [new TQSeriesPalette([up, up, up, up, down, down, neutral, neutral])] });
  }
  if (isValueBar(type) && theme) return ChartPalette.getAlertPaletteFromTheme(theme.palette);

  const themePalette = theme?.getChartPaletteById(settings.paletteId);
  const entries = themePalette
    ? ChartPalette.getFromTheme2(themePalette).seriesPalettes
    : ChartPalette.getDefaultForId(settings.paletteId).seriesPalettes.map((it) => it.map(TQColorUtil.colorRGBToRGBHex));
  const inOrder = inSeriesOrder(entries, settings.series);
  const firstFine = FIRST_FINE_SERIES[type];
  if (firstFine === undefined || !isDarkSkin()) return new TQPalette({ seriesPalettes: inOrder });
  // A thin line or a dot in a deep colour would be lost on dark rows. What repeats an entry must go on doing so.
  const ground = StravelStyles.getColorAtDepth(1);
  const lighten = memoize((entry: TQSeriesPalette) => entry.map((color) => legibleOn(ground, color)));
  return new TQPalette({
    seriesPalettes: inOrder.map((entry, series) => (series < firstFine ? entry : lighten(entry))),
  });
}

/** The plot context of a micro chart, with its type, axes, periods and palette. A pie becomes a bar of segments. */
export function createMicroChartContext(settings: MicroChartSettings): TQContext {
  const { chartType = '', valueAxis, secondaryValueAxis, displayPeriods } = settings;
  const given = ChartTypeServerClientMap[chartType] ?? TQChartType.UNDEFINED;
  const type = given === TQChartType.PIE ? TQChartType.BAR_STACKED_SINGLE : given;

  const context = new TQContext();
  context.adjustToNiceValues = false;
  context.chartType = type;
  context.palette = settings.chartPalette ?? paletteFor(settings, type);
  context.standardDeviationEnabled = Boolean(settings.displayStandardDeviation);
  if (displayPeriods) context.setPeriodShading(settings.periodLength ?? NO_PERIODS, settings.periodOffset ?? 0);

  context.waterfallTotalEnabled = !settings.hasNoTotal;
  context.valueAxisBaselineClampedAtZero = Boolean(valueAxis?.zeroBased);
  context.secondaryValueAxisBaselineClampedAtZero = Boolean(secondaryValueAxis?.zeroBased);
  const secondary = secondarySeriesIn(settings);
  context.setSecondaryValueAxisSeriesIndices(secondary);
  context.setSecondaryValueAxisEnabled(secondary.length > 0);
  return context;
}
