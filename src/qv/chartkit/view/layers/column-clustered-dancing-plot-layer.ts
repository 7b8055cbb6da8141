import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { columnOrWaterfallPlotter } from 'qv/chartkit/view/layers/plot/column-clustered-chart-plotter';

/** Clustered columns or a waterfall's steps that move from one data set to the next. */
export class ColumnClusteredDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [columnOrWaterfallPlotter(this)];
}
