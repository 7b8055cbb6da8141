/*
 * Turns the records of a `TQContext` into PixiJS shapes for small charts. `drawChart` looks up the
 * chart type in a table and runs the routines listed there in order, so that later shapes lie over
 * earlier ones. Records hold normalised positions, which `plotOf` converts to pixels; those marked
 * `isCorrupt` are skipped, and in a line or an area they also split the shape. The routines share
 * no state except the `Graphics` they add to, and each sets its own line and fill style before it
 * draws.
 */
import { clamp, range } from 'es-toolkit';
import type { Graphics } from 'pixi.js-legacy';
import { HOLLOW } from 'qv/chartkit/data/parts';
import { type ByChartType, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { TQColorUtil } from 'qv/chartkit/src/utils/tq-color-util';
import { barStretch } from 'qv/chartkit/view/comparison/bar-stretch';
import { forSkin } from 'qv/styles/skin';

/** In place of a series index: every series, or none to exclude. */
const ANY = -1;

/** Pale enough in either skin for the thinnest line to stand out. */
const PERIOD_BAND = { color: 0x808080, alpha: 0.2 };
/** What tells the columns of alternate periods apart: brightness, away from that of the rows. */
const PERIOD_BRIGHTNESS = { LIGHT: -50, DARK: 50 };
const LINE = { width: 1, selectedWidth: 1.2, dimmedAlpha: 0.75 };
/**
 * Larger than a lone dot of the same colour, which it therefore covers where the first or last
 * value stands alone.
 */
const END_DOT_RADIUS = 2;
/** For a value without neighbours to be joined to. */
const LONE_DOT_RADIUS = 1;
/** The smallest bubbles are as large as a scatter chart's dots. */
const ELLIPSE = { dotRadius: 1.5, alpha: 0.8 };
/**
 * `plain` holds while no series is selected. The fills are this faint so that overlapping areas
 * and the period bands show through.
 */
const AREA_ALPHA = { plain: 0.1, selected: 0.25, dimmed: 0.05 };
/** Between the negative and the positive segments of a bar. */
const BASELINE_GAP = 3;
/**
 * Used for stacked bars only. A compared bar takes the neutral colour of its palette for its
 * target.
 */
const TARGET_LINE_COLOR = { LIGHT: 0x000000, DARK: 0xffffff };
const DEBUG = { frame: 0xffff00, plot: 0x000fff, origin: 0x0ff00f, crossSize: 4 };

/** The plot area in pixels, and where normalised positions lie in it. */
function plotOf({ plotFrame: { origin, size } }: TQContext) {
  // Normalised y runs upwards and pixels run downwards, hence `1 - position`: in a plot with top 2
  // and height 20, position 0.25 lies at pixel 17.
  const [left, top, width, height] = [origin.x, origin.y, size.width, size.height];
  const x = (position: number) => left + width * position;
  const y = (position: number) => top + height * (1 - position);
  return { left, top, width, height, x, y, at: (position: XY): XY => ({ x: x(position.x), y: y(position.y) }) };
}

/**
 * The shaded ones of the alternating period bands, in steps between values. A band's edges lie halfway between two
 * values; `offset` values come before the first whole period.
 */
export function shadedPeriods(count: number, size: number, offset: number): [start: number, end: number][] {
  // With fewer than two values there is no step to measure in. The negated comparison also rejects
  // NaN, as well as the -1 that the setup passes for no period length. With 7 values, a size of 2
  // and an offset of 1, bands start at values 1 and 5 and give [0.5, 2.5] and [4.5, 6], the last
  // one cut off at the final value.
  if (count < 2 || !(size > 0)) return [];
  const edge = (index: number) => clamp(index - 0.5, 0, count - 1);
  // A missing, NaN or negative offset counts as 0, so the first band then starts with the first
  // value.
  const first = Math.max(offset || 0, 0);
  if (first >= count) return [];
  return range(first, count, 2 * size).map((start) => [edge(start), edge(start + size)]);
}

/**
 * An index of -1, or one beyond the series that exist, counts as no selection. Nothing is dimmed
 * then.
 */
function hasSelection({ selectedSeriesIndex, seriesCount }: TQContext): boolean {
  return selectedSeriesIndex >= 0 && selectedSeriesIndex < seriesCount;
}

/**
 * Both filters apply together. `ANY` works as "exclude none" because no series index is negative.
 */
function seriesToDraw(context: TQContext, only: number, excluded = ANY): number[] {
  return range(context.seriesCount).filter((series) => (only === ANY || series === only) && series !== excluded);
}

/** The selected series comes last, so that it lies on top. */
function selectedLast(context: TQContext, series: number[]): number[] {
  // The sort is stable, so the other series keep their order: with series 1 selected, 0, 1, 2
  // becomes 0, 2, 1. It reorders the array it is given, which callers have just made with
  // `seriesToDraw`.
  const rank = (index: number) => Number(index === context.selectedSeriesIndex);
  return series.sort((a, b) => rank(a) - rank(b));
}

/** The stretches of a series between its missing values, in pixels. */
function runsOf(context: TQContext, series: number): XY[][] {
  const plot = plotOf(context);
  const runs: XY[][] = [];
  let previous: TQPointData | undefined;
  for (const record of context.pointData?.[series] ?? []) {
    if (!record.isCorrupt) {
      // A run opens at the first valid record and after each gap, so no run is ever empty, and
      // callers may read its first point unchecked. A value, a gap and two values give one run of
      // one point and one of two.
      if (!previous || previous.isCorrupt) runs.push([]);
      runs[runs.length - 1].push(plot.at(record.pos));
    }
    previous = record;
  }
  return runs;
}

/**
 * Resetting the line style matters, since an outline set by an earlier shape would otherwise be
 * drawn around this one.
 */
function fillRect(graphics: Graphics, color: number, x: number, y: number, width: number, height: number, alpha = 1) {
  graphics.lineStyle(0).beginFill(color, alpha).drawRect(x, y, width, height).endFill();
}

/** The edge lies within the rectangle. */
function hollowRect(graphics: Graphics, color: number, x: number, y: number, width: number, height: number): void {
  // PixiJS centres a line on its path, so the path is moved inwards by half the edge on every
  // side. The line style stays set afterwards.
  const edge = HOLLOW.thinEdge;
  graphics.lineStyle(edge, color).beginFill(color, HOLLOW.fillAlpha);
  graphics.drawRect(x + edge / 2, y + edge / 2, width - edge, height - edge).endFill();
}

/**
 * The record's origin is the lower edge of the column, so a minimum height adds its extra at the
 * top. In a plot 20 high, a share of 0.02 would be 0.4 pixels; a minimum of 1 keeps it visible.
 */
function fillColumn(graphics: Graphics, context: TQContext, { rect }: TQRectData, color: number, minHeight = 0): void {
  const plot = plotOf(context);
  const height = Math.max(plot.height * rect.size.height, minHeight);
  fillRect(
    graphics,
    color,
    plot.x(rect.origin.x),
    plot.y(rect.origin.y) - height,
    plot.width * rect.size.width,
    height,
  );
}

/** The line reaches half an inset beyond the bar at each end. */
function drawTargetLine(graphics: Graphics, context: TQContext, x: number, color: number): void {
  // With a height of 20 and insets of 4, the line runs from 2 to 18 while the bar fills 4 to 16.
  // Rounding x keeps a line one pixel wide from blurring across two columns of pixels.
  const { top, bottom } = context.plotInsets;
  fillRect(graphics, color, Math.round(x), context.y + top / 2, 1, context.height - (top + bottom) / 2);
}

function drawPeriodShading(graphics: Graphics, context: TQContext): void {
  const { maxDataCount, periodShadingSize, periodShadingOffset } = context;
  const { left, top, width, height } = plotOf(context);
  // The first and last values lie on the plot's edges, so there is one step fewer than there are
  // values. A count of 1 makes this infinite, but `shadedPeriods` then returns no bands to use it.
  const step = width / (maxDataCount - 1);
  for (const [start, end] of shadedPeriods(maxDataCount, periodShadingSize, periodShadingOffset)) {
    fillRect(graphics, PERIOD_BAND.color, left + start * step, top, (end - start) * step, height, PERIOD_BAND.alpha);
  }
}

function strokeSeries(graphics: Graphics, context: TQContext, series: number): void {
  const { color } = context.getSeriesPaletteAtIndex(series);
  // A single series keeps the plain style even when selected, as there is nothing to set it off
  // from.
  const isEmphasised = context.seriesCount > 1 && hasSelection(context);
  if (!isEmphasised) graphics.lineStyle(LINE.width, color);
  else if (series === context.selectedSeriesIndex) graphics.lineStyle(LINE.selectedWidth, color);
  else graphics.lineStyle(LINE.width, color, LINE.dimmedAlpha);
  const runs = runsOf(context, series);
  for (const [first, ...rest] of runs) {
    // Runs of one point have no line to draw; they become dots below.
    if (rest.length > 0) graphics.moveTo(first.x, first.y);
    for (const { x, y } of rest) graphics.lineTo(x, y);
  }

  const records = context.pointData?.[series] ?? [];
  // Dots are opaque, even those of a dimmed series.
  graphics.lineStyle(0).beginFill(color);
  for (const [{ x, y }] of runs.filter(({ length }) => length === 1)) graphics.drawCircle(x, y, LONE_DOT_RADIUS);
  // The set keeps a series with one record from getting its dot twice, and an empty one yields a
  // single undefined that is skipped. These are the outermost records, not the outermost valid
  // ones: a series that ends in a gap has no dot at that end.
  for (const record of new Set([records[0], records.at(-1)])) {
    if (!record || record.isCorrupt) continue;
    const { x, y } = plotOf(context).at(record.pos);
    graphics.drawCircle(x, y, END_DOT_RADIUS);
  }
  graphics.endFill();
}

function drawLineChart(graphics: Graphics, context: TQContext, only = ANY, excluded = ANY): void {
  // An area has its bands beneath it already, and a combination shades its columns instead.
  if (context.chartType === TQChartType.LINE && only === ANY) drawPeriodShading(graphics, context);
  for (const series of selectedLast(context, seriesToDraw(context, only, excluded))) {
    strokeSeries(graphics, context, series);
  }
}

function drawAreaChart(graphics: Graphics, context: TQContext, only = ANY, excluded = ANY): void {
  // Comes first so that the bands lie beneath the fills. It runs on each call, even one for a
  // single series, unlike in `drawLineChart`.
  drawPeriodShading(graphics, context);
  const baseline = plotOf(context).y(context.getValueAxisBaselinePosition());
  for (const series of selectedLast(context, seriesToDraw(context, only, excluded))) {
    // Applies only while there is a selection. Unlike the strokes, the fill of a chart's only
    // series does get stronger when selected.
    const emphasis = series === context.selectedSeriesIndex ? AREA_ALPHA.selected : AREA_ALPHA.dimmed;
    const { color } = context.getSeriesPaletteAtIndex(series);
    graphics.lineStyle(0).beginFill(color, hasSelection(context) ? emphasis : AREA_ALPHA.plain);
    for (const run of runsOf(context, series)) {
      // Each run is closed along the baseline, so gaps stay open and values below the baseline
      // fill upwards to it. A run of one point has no width and shows only through the dot of the
      // line chart drawn over it.
      graphics.drawPolygon([{ x: run[0].x, y: baseline }, ...run, { x: run[run.length - 1].x, y: baseline }]);
    }
    graphics.endFill();
  }
}

function drawClusteredColumnChart(graphics: Graphics, context: TQContext, only = ANY): void {
  const { chartType, periodShadingSize: size, periodShadingOffset: offset } = context;
  const brightness = forSkin(PERIOD_BRIGHTNESS);
  // In a combination only the first series has columns, whatever `only` says.
  for (const series of seriesToDraw(context, chartType === TQChartType.COMBO ? 0 : only)) {
    const { color } = context.getSeriesPaletteAtIndex(series);
    for (const record of context.rectData?.[series] ?? []) {
      // The minimum height of one pixel would make a zero look like a small value.
      if (record.isCorrupt || record.value === 0) continue;
      // Adding one size makes the first whole period odd, in step with `shadedPeriods`. With a
      // size of 4 and an offset of 2, values 0 and 1 give 0, values 2 to 5 give 1 and are shaded,
      // and value 6 gives 2.
      const isShaded = size > 0 && Math.floor((record.index + size - offset) / size) % 2 === 1;
      const shade = isShaded ? TQColorUtil.adjustBrightness2RGB(color, brightness) : color;
      fillColumn(graphics, context, record, shade, 1);
    }
  }
}

/**
 * The rectangles arrive with their place in the stack already worked out, so no running height is
 * kept here. Periods are not told apart.
 */
function drawStackedColumnChart(graphics: Graphics, context: TQContext, only = ANY): void {
  for (const series of seriesToDraw(context, only)) {
    const { color } = context.getSeriesPaletteAtIndex(series);
    for (const record of context.rectData?.[series] ?? []) {
      if (!record.isCorrupt && record.value !== 0) fillColumn(graphics, context, record, color, 1);
    }
  }
}

/**
 * The columns go first, so that the lines of the remaining series lie over them.
 */
function drawComboChart(graphics: Graphics, context: TQContext): void {
  drawClusteredColumnChart(graphics, context, 0);
  drawLineChart(graphics, context, ANY, 0);
}

function drawStackedBarVsTargetValueChart(graphics: Graphics, context: TQContext): void {
  const plot = plotOf(context);
  // With the baseline at an edge, all segments lie on one side of it and need no gap.
  const gap = context.valueAxisBaselinePosition > 0 && context.valueAxisBaselinePosition < 1 ? BASELINE_GAP : 0;
  const width = plot.width + gap;
  for (const { isCorrupt, index, value, rect } of context.rectData?.[0] ?? []) {
    if (isCorrupt) continue;
    // Negative segments move left and positive ones right by half the gap. With left at 0, a plot
    // 100 wide and the baseline at 0.4, the sides meet the gap at 39.7 and 42.7.
    const x = plot.left + width * rect.origin.x + (value < 0 ? -gap : gap) / 2;
    fillRect(graphics, context.getSeriesPaletteAtIndex(index).color, x, plot.top, width * rect.size.width, plot.height);
  }
  // NaN stands for having no target.
  if (Number.isNaN(context.targetValue)) return;
  const color = forSkin(TARGET_LINE_COLOR);
  drawTargetLine(graphics, context, plot.left + width * context.getTargetValuePosition(), color);
}

function drawDataBarChart(graphics: Graphics, context: TQContext): void {
  const plot = plotOf(context);
  const palette = context.getSeriesPaletteAtIndex(0);
  const [bar, second] = context.pointData?.[0] ?? [];
  // The second point of the series is a target only in `BAR_COMPARE`; in the other type it is
  // ignored.
  const target = context.chartType === TQChartType.BAR_COMPARE ? second : undefined;
  if (bar && !bar.isCorrupt) {
    const plainColor = bar.value >= context.valueAxisBaselineValue ? palette.positiveColor : palette.negativeColor;
    // The callback is asked only when there is a target to compare with. Because of `??`, a
    // returned 0, which is black, is kept, while null or undefined falls back to the colour by
    // sign around the baseline.
    const color = (target && context.colorCallback?.(bar.value, target.value)) ?? plainColor;
    const [root, tip] = [context.valueAxisBaselinePosition, bar.pos.x].map((position) => plot.width * position);
    const { start, length } = barStretch(root, tip, plot.width);
    fillRect(graphics, color, plot.left + start, plot.top, length, plot.height);
  }
  // Drawn after the bar to stay visible across it, and drawn even when the bar's own value is
  // missing.
  if (target && !target.isCorrupt) drawTargetLine(graphics, context, plot.x(target.pos.x), palette.neutralColor);
}

function drawSingleStackedBarChart(graphics: Graphics, context: TQContext): void {
  const plot = plotOf(context);
  let start = plot.left;
  // Positions are running ends: each segment reaches from the previous end to its own. A missing
  // one leaves `start` alone, so the next segment joins the last valid one.
  for (const { isCorrupt, index, pos, value } of context.pointData?.[0] ?? []) {
    if (isCorrupt) continue;
    const end = plot.x(pos.x);
    // Only the drawn width is raised to one pixel; `start` still moves to the true end, so tiny
    // segments do not push the rest along. From 10 to 10.3 this draws 10 to 11, and the next
    // begins at 10.3.
    const width = Math.max(end - start, 1);
    const { color } = context.getSeriesPaletteAtIndex(index);
    if (value < 0) hollowRect(graphics, color, start, plot.top, width, plot.height);
    else fillRect(graphics, color, start, plot.top, width, plot.height);
    start = end;
  }
}

function drawEllipseChart(graphics: Graphics, context: TQContext): void {
  const plot = plotOf(context);
  // Zero makes every scatter dot fall back to the minimum radius. For bubbles in a plot 20 high, a
  // size of 0.5 gives a radius of 5, and 0.1 gives 1, raised to 1.5.
  const sizeScale = context.chartType === TQChartType.BUBBLE ? plot.height / 2 : 0;
  for (const series of seriesToDraw(context, ANY)) {
    graphics.lineStyle(0).beginFill(context.getSeriesPaletteAtIndex(series).color, ELLIPSE.alpha);
    for (const { isCorrupt, pos, rect } of context.ellipseData?.[series] ?? []) {
      if (isCorrupt) continue;
      const { x, y } = plot.at(pos);
      graphics.drawCircle(x, y, Math.max(sizeScale * rect.size.width, ELLIPSE.dotRadius));
    }
    graphics.endFill();
  }
}

/**
 * Outlines only, with a cross at the top left corner of the context's box. No chart type runs it;
 * it has to be called explicitly.
 */
function debugDrawOriginBoundsAndPlotFrame(graphics: Graphics, context: TQContext): void {
  const { x, y, width, height } = context;
  const plot = plotOf(context);
  const arm = DEBUG.crossSize / 2;
  graphics.lineStyle(1, DEBUG.frame).drawRect(x, y, width, height);
  graphics.lineStyle(1, DEBUG.plot).drawRect(plot.left, plot.top, plot.width, plot.height);
  graphics.lineStyle(1, DEBUG.origin);
  graphics.moveTo(x - arm, y).lineTo(x + arm, y);
  graphics.moveTo(x, y - arm).lineTo(x, y + arm);
}

type Procedure = (graphics: Graphics, context: TQContext) => void;

/**
 * The order within a list is the order of painting, which puts an area's lines over its fills. A
 * pie needs no entry, as `createMicroChartContext` turns it into `BAR_STACKED_SINGLE`.
 */
const PROCEDURES: ByChartType<readonly Procedure[]> = {
  [TQChartType.LINE]: [drawLineChart],
  [TQChartType.AREA]: [drawAreaChart, drawLineChart],
  [TQChartType.COLUMN_CLUSTERED]: [drawClusteredColumnChart],
  [TQChartType.WATERFALL]: [drawClusteredColumnChart],
  [TQChartType.COLUMN_STACKED]: [drawStackedColumnChart],
  [TQChartType.COMBO]: [drawComboChart],
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: [drawStackedBarVsTargetValueChart],
  [TQChartType.BAR_STACKED_SINGLE]: [drawSingleStackedBarChart],
  [TQChartType.BAR_COMPARE]: [drawDataBarChart],
  [TQChartType.BAR_DATA_VALUE]: [drawDataBarChart],
  [TQChartType.SCATTER]: [drawEllipseChart],
  [TQChartType.BUBBLE]: [drawEllipseChart],
};

/** Paints the plot of a micro chart from a context's records: shapes only. A context without data has no records. */
export const PlotProcedures = {
  /** Draws nothing for the types that have no micro chart. */
  drawChart(graphics: Graphics, context: TQContext): void {
    // Shapes are added to what the graphics already hold, so a caller that redraws must clear them
    // first. Passing just two arguments leaves `only` and `excluded` at `ANY`.
    for (const draw of PROCEDURES[context.chartType] ?? []) draw(graphics, context);
  },
  drawLineChart,
  drawAreaChart,
  drawClusteredColumnChart,
  drawStackedColumnChart,
  drawComboChart,
  drawStackedBarVsTargetValueChart,
  drawDataBarChart,
  drawSingleStackedBarChart,
  drawPeriodShading,
  debugDrawOriginBoundsAndPlotFrame,
};
