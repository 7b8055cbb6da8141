import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { ColumnStackedChartPlotter } from 'qv/chartkit/view/layers/plot/column-stacked-chart-plotter';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';

/** The first series as columns, and the others as lines over them. */
export class ComboGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [
    new ColumnStackedChartPlotter({ plotLayer: this }),
    new LineChartPlotter({ plotLayer: this }),
  ];
}
