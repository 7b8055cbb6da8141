import { isEllipseChart } from 'qv/chartkit/data/tq-chart-type';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { AxisProperties } from 'qv/chartkit/model/properties/axis-properties';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { isSecondarySeries } from 'qv/chartkit/src/charts/plot-settings';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartPlotter, setColor, strokeLines } from 'qv/chartkit/view/layers/plot/chart-plotter';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { ColorUtils } from 'qv/chartkit/view/utils/chart-color-utils';

/** Summed steps may miss the baseline by a rounding error. */
const BASELINE_TOLERANCE = 1e-9;

type LineAt = (area: PlotArea, position: number) => XY[];

/** The middle of a pixel, where a thin line comes out sharp. */
function crisp(coordinate: number): number {
  return Math.round(coordinate) + 0.5;
}

const vertical: LineAt = (area, position) =>
  [area.bottom, area.y + 1].map((y) => ({ x: crisp(area.xAt(position)), y }));
const horizontal: LineAt = (area, position) => [area.x, area.right].map((x) => ({ x, y: crisp(area.yAt(position)) }));

/** Draws the lines across the plot area: always at the baseline's tick, and at the others if the axis has a grid. */
export class AxisPlotter extends ChartPlotter {
  /** Of the two value axes, only that of the selected series is drawn. */
  render(canvas: Canvas2DContext): void {
    const context = this.plotLayer.chartContext;
    if (!context || context.isCorrupt) return;
    if (isEllipseChart(context.chartType)) this.renderCategoryAxis(canvas);
    if (isSecondarySeries(context, context.selectedSeriesIndex)) this.renderSecondaryValueAxis(canvas);
    else this.renderValueAxis(canvas);
  }

  renderCategoryAxis(canvas: Canvas2DContext): void {
    const { chartContext, categoryAxisProperties } = this.plotLayer;
    this.drawLines(canvas, chartContext?.categoryAxisContext, categoryAxisProperties.at(0), vertical);
  }

  renderValueAxis(canvas: Canvas2DContext): void {
    const { chartContext, valueAxisProperties } = this.plotLayer;
    this.drawLines(canvas, chartContext?.valueAxisContext, valueAxisProperties.at(0), horizontal);
  }

  renderSecondaryValueAxis(canvas: Canvas2DContext): void {
    const { chartContext, valueAxisProperties } = this.plotLayer;
    this.drawLines(canvas, chartContext?.secondaryValueAxisContext, valueAxisProperties.at(1), horizontal);
  }

  private drawLines(
    canvas: Canvas2DContext,
    axis: TQAxisContext | null | undefined,
    properties: AxisProperties | undefined,
    lineAt: LineAt,
  ): void {
    const area = this.plotArea;
    if (!area || !axis?.tickPositions || !properties) return;
    const baseline = axis.getPlotBaselinePosition();
    const lines = axis.tickPositions
      .filter((position) => properties.isGridLineVisible || Math.abs(position - baseline) < BASELINE_TOLERANCE)
      .map((position) => lineAt(area, position));
    setColor(canvas, ColorUtils.rgbString2ColorRGBA(properties.tickColor));
    strokeLines(canvas, lines, 1);
  }
}
