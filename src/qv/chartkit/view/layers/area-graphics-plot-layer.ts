/*
 * Binds the graphics layer to an area plotter and swaps in the sorted series order, since a filled
 * area painted later covers those painted before it.
 */
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { AreaChartPlotter } from 'qv/chartkit/view/layers/plot/area-chart-plotter';

/** Areas and step areas, with the selected series on top. */
export class AreaGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [new AreaChartPlotter({ plotLayer: this })];

  protected override get seriesInDrawingOrder(): readonly SeriesProperties[] {
    return this._sortSeries();
  }
}
