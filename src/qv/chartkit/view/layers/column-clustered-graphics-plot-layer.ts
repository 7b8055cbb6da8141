import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { ColumnClusteredChartPlotter } from 'qv/chartkit/view/layers/plot/column-clustered-chart-plotter';
import { WaterfallChartPlotter } from 'qv/chartkit/view/layers/plot/waterfall-chart-plotter';

/** Clustered columns or a waterfall's steps, without transitions. */
export class ColumnClusteredGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [
    this.chartType === TQChartType.COLUMN_CLUSTERED
      ? new ColumnClusteredChartPlotter({ plotLayer: this })
      : new WaterfallChartPlotter({ plotLayer: this }),
  ];
}
