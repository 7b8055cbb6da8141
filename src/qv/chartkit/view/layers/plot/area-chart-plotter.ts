/*
 * Paints a series as a thin outline over a gradient fill that fades towards the baseline, with
 * stronger opacities for a selected series. Settled points become pixel runs, which are stroked,
 * marked where a point stands alone, and filled. Points in transition are only stroked. The canvas
 * holds the current paint between these steps, so the order of the colour, gradient and drawing
 * calls matters.
 */
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { isSecondarySeries } from 'qv/chartkit/src/charts/plot-settings';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { setColor, strokeLines } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { markLonePoints } from 'qv/chartkit/view/layers/plot/line-chart-plotter';
import { lineRuns, movingRuns } from 'qv/chartkit/view/layers/plot/line-geometry';
import { colorOf, type Move, opacityOf, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import { ChartPath, PathAction } from 'qv/chartkit/view/utils/chart-path';
import { GradientColor } from 'qv/chartkit/view/utils/gradient-color';

const OUTLINE_WIDTH = 1;
const SELECTED_OPACITY = { outline: 1, extremes: 0.8, baseline: 0.4 };
const DIMMED_OPACITY = { outline: 0.25, extremes: 0.2, baseline: 0.1 };

/** A fill that is strongest at the series' extremes and weakest at the baseline, which lies at `baselineRatio`. */
function gradientOf(series: SeriesProperties, baselineRatio: number): GradientColor {
  const { extremes, baseline } = series.isSelected ? SELECTED_OPACITY : DIMMED_OPACITY;
  const gradient = new GradientColor();
  // The steps run from 0 at the top to 1 at the bottom. With a top of 20, a bottom of 120 and the
  // baseline at 100, the weakest step lies at 0.8.
  gradient.addStep(colorOf(series), extremes, 0, false);
  gradient.addStep(colorOf(series), baseline, baselineRatio, false);
  gradient.addStep(colorOf(series), extremes, 1, false);
  return gradient;
}

function fillToBaseline(canvas: Canvas2DContext, runs: readonly XY[][], baseline: number): void {
  const path = new ChartPath({ context: canvas });
  for (const run of runs) {
    // A run must hold at least one point. It starts and ends on the baseline, so its closing edge
    // lies there and a gap between two runs stays unfilled.
    path.add({ action: PathAction.MOVE_TO, x: run[0].x, y: baseline });
    for (const { x, y } of run) path.add({ action: PathAction.LINE_TO, x, y });
    path.add({ action: PathAction.LINE_TO, x: run[run.length - 1].x, y: baseline });
  }
  path.fill();
}

/** Draws areas and step areas, which drop to the baseline at missing values. In a transition, only their outlines. */
export class AreaChartPlotter extends SeriesPlotter<'pointData'> {
  protected override readonly kind = 'pointData';

  protected override drawSeries({ canvas, area, context, series }: Scene, points: readonly TQPointData[]): void {
    const isSecondary = isSecondarySeries(context, series.index);
    const baseline = area.yAt(
      isSecondary ? context.secondaryValueAxisBaselinePosition : context.valueAxisBaselinePosition,
    );
    // The span always includes the baseline, even if all values lie on one side of it.
    const top = Math.min(baseline, area.yAt(context.getSeriesMaxPosition(series.index)));
    const bottom = Math.max(baseline, area.yAt(context.getSeriesMinPosition(series.index)));
    // Written as a negation so that NaN positions end here too. An equal top and bottom would make
    // the gradient's ratio a division by zero.
    if (!(bottom > top)) return;

    const runs = lineRuns(area, points, context.chartType === TQChartType.AREA_STEP);
    setColor(canvas, colorOf(series), (series.isSelected ? SELECTED_OPACITY : DIMMED_OPACITY).outline);
    strokeLines(canvas, runs, OUTLINE_WIDTH);
    // This has to follow `setColor`, which sets the fill as well as the stroke and would replace
    // the gradient.
    canvas.setGradientFillColor(gradientOf(series, (baseline - top) / (bottom - top)), 0, top, 0, bottom);
    // A run of one point has neither a line to stroke nor a width to fill, so it would not show
    // without its mark.
    markLonePoints(canvas, runs);
    fillToBaseline(canvas, runs, baseline);
  }

  protected override drawMoves({ canvas, area, series }: Scene, moves: readonly Move<TQPointData>[]): void {
    setColor(canvas, colorOf(series), opacityOf(series));
    strokeLines(canvas, movingRuns(area, moves), OUTLINE_WIDTH);
  }
}
