import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { ColumnClusteredChartPlotter } from 'qv/chartkit/view/layers/plot/column-clustered-chart-plotter';
import { WaterfallChartPlotter } from 'qv/chartkit/view/layers/plot/waterfall-chart-plotter';

/** Clustered columns or a waterfall's steps that move from one data set to the next. */
export class ColumnClusteredDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [
    this.chartType === TQChartType.COLUMN_CLUSTERED
      ? new ColumnClusteredChartPlotter({ plotLayer: this })
      : new WaterfallChartPlotter({ plotLayer: this }),
  ];
}
