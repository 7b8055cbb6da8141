import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { ColumnStackedChartPlotter } from 'qv/chartkit/view/layers/plot/column-stacked-chart-plotter';

/** Stacked columns that move from one data set to the next. */
export class ColumnStackedDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [new ColumnStackedChartPlotter({ plotLayer: this })];
}
