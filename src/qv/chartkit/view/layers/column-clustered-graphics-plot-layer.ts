import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { columnOrWaterfallPlotter } from 'qv/chartkit/view/layers/plot/column-clustered-chart-plotter';

/** Clustered columns or a waterfall's steps, without transitions. */
export class ColumnClusteredGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [columnOrWaterfallPlotter(this)];
}
