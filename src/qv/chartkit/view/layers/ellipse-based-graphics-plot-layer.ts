/*
 * Supplies an ellipse plotter to the debounced canvas layer and changes the order in which it
 * receives the series.
 */
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { EllipseBasedChartPlotter } from 'qv/chartkit/view/layers/plot/ellipse-based-chart-plotter';

/** Scatter dots and bubbles, with the selected series on top. */
export class EllipseBasedGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [new EllipseBasedChartPlotter({ plotLayer: this })];

  /**
   * Read for each plotter on each redraw; the base class would hand over `seriesProperties` as it
   * stands.
   */
  protected override get seriesInDrawingOrder(): readonly SeriesProperties[] {
    return this._sortSeries();
  }
}
