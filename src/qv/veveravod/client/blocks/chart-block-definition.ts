/*
 * Turns a data object's configuration into the definition that a dynamic chart draws from. Fixed
 * paddings, the skin's colours and the document's axis settings are merged into one style, while
 * the colours of series come from the theme's palette through callbacks. The skin's colours are
 * copied when the definition is built, but the callbacks ask for the theme at each call. The
 * read-out's label colour comes from the same palette entry, so text and chart agree on the
 * series.
 */
import type { AxisRecord, DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { Rgb24, Rgba32 } from 'qv/chartkit/data/color-forms';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { dimensionsOf, secondarySeriesFor } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { paintOf } from 'qv/chartkit/view/dynamic/utils/paint';
import { DocumentChartType } from 'qv/charts/chart-type';
import { legibleOn } from 'qv/styles/contrast';
import type { SeriesPalette } from 'qv/styles/series-palette';
import { forSkin } from 'qv/styles/skin';
import { ColorUtil } from 'qv/utils/color-util';
import { ChartBlockStyles } from 'qv/veveravod/client/blocks/chart-block-styles';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** Lightens the selected column, bubble or point. */
const HIGHLIGHT: Rgba32 = 0xffffff4c;

/** The ring around a pie lies outside its plot frame. */
const PIE_PADDING = { plotPaddingLeft: 8, plotPaddingRight: 8, plotPaddingTop: 8, plotPaddingBottom: 8 };
const AXIS_PADDING = { plotPaddingLeft: 40, plotPaddingRight: 15, plotPaddingTop: 16, plotPaddingBottom: 25 };
const SECONDARY_AXIS_ROOM = 25;

const AXES: Partial<ChartStyleDef> = {
  xAxisLineThickness: 1,
  xAxisGridLineThickness: 0.5,
  xAxisLabelYOffset: 4,
  yAxisLineVisible: false,
  yAxisGridLineThickness: 0.5,
  yAxisLabelXOffset: -4,
};

/** The theme's colours for a series, or for a wedge. An index beyond the palette takes its last colours. */
function seriesPaletteOf({ paletteId, series }: DataObjectRecord, index: number): SeriesPalette | undefined {
  const palettes = ThemeManager.getInstance().theme?.getChartPaletteById(paletteId)?.seriesPalettes ?? [];
  // With six palettes, a paletteColorIndex of 9 takes entry 5, and a series without one takes
  // entry 0. With no palettes the index becomes -1, which gives undefined, so callers must allow
  // for that.
  return palettes[Math.min(series?.[index]?.paletteColorIndex ?? 0, palettes.length - 1)];
}

/** The colour in which the read-out names a series. */
export function labelColorOf(configuration: DataObjectRecord, series: number): Rgb24 {
  const color = ColorUtil.hexString2HexNumber(seriesPaletteOf(configuration, series)?.labelValue ?? '');
  // The label's colour comes from the theme and the background from the skin, so the two are
  // matched here.
  return legibleOn(paintOf(forSkin(ChartBlockStyles).backgroundColor).color, color);
}

function settingsOf(axis: AxisRecord | undefined) {
  // Without an axis record the title is on, but a record that lacks displayTitle turns it off.
  return { grid: !!axis?.displayGridlines, title: axis ? !!axis.displayTitle : true, clamp: !!axis?.zeroBased };
}

function styleFor(configuration: DataObjectRecord, chartType: ChartType | undefined): ChartStyleDef {
  // The block draws this label itself, and its colour has no alpha byte, so it is kept out of the
  // chart's style.
  const { categoryLabelColor: _ofTheBlock, ...colors } = forSkin(ChartBlockStyles);
  // With more than one dimension the horizontal axis shows values too, and takes its settings from
  // the secondary value axis.
  const x = settingsOf(dimensionsOf(chartType) > 1 ? configuration.secondaryValueAxis : configuration.categoryAxis);
  const y = settingsOf(configuration.valueAxis);
  const seriesColor = (series: number) =>
    ColorUtil.rgbToRGBA(ColorUtil.hexString2HexNumber(seriesPaletteOf(configuration, series)?.positiveMinValue ?? ''));
  // In a combo chart series 0 is not a line, while series 1 and later are.
  const isLine = (series: number) =>
    chartType === ChartType.Line || chartType === ChartType.Area || (chartType === ChartType.Combo && series > 0);

  return new ChartStyleDef({
    ...AXES,
    ...colors,
    ...(chartType === ChartType.Pie ? PIE_PADDING : AXIS_PADDING),
    xAxisGridLinesVisible: x.grid,
    xAxisTitleVisible: x.title,
    xAxisClampAtZero: x.clamp,
    yAxisGridLinesVisible: y.grid,
    yAxisTitleVisible: y.title,
    yAxisClampAtZero: y.clamp,
    seriesColorCallback: seriesColor,
    // A translucent white would not mark a line's point in its series' colour, so lines use that
    // colour itself.
    valueColorCallback: (series) => (isLine(series) ? seriesColor(series) : HIGHLIGHT),
  });
}

/** The chart that a data object's configuration asks for, in the current theme. It has no selection handler yet. */
export function chartDefFor(configuration: DataObjectRecord): ChartDef {
  const chartType = DocumentChartType.toDynamicChartType(configuration.chartType);
  const styleDef = styleFor(configuration, chartType);
  const secondaryAxisSeriesIndices = secondarySeriesFor(configuration);
  // Beside axes, the right padding grows from 15 to 40, which equals the left. The style is new
  // for each call, so the room never adds up.
  if (secondaryAxisSeriesIndices.length > 0) styleDef.plotPaddingRight += SECONDARY_AXIS_ROOM;
  return new ChartDef({ chartType, styleDef, secondaryAxisSeriesIndices });
}
