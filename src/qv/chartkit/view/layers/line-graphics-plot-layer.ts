/*
 * Supplies a line plotter to the debounced canvas layer, which asks for the series order while it
 * draws.
 */
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';

/** Lines and step lines, with the selected series on top. */
export class LineGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [new LineChartPlotter({ plotLayer: this })];

  /**
   * Affects the series alone: axes are drawn before them, adornments and labels after.
   */
  protected override get seriesInDrawingOrder(): readonly SeriesProperties[] {
    return this._sortSeries();
  }
}
