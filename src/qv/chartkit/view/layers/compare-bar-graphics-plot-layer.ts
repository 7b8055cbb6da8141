import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { CompareBarChartPlotter } from 'qv/chartkit/view/layers/plot/compare-bar-chart-plotter';

/** A compare bar or a data bar. */
export class CompareBarGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [new CompareBarChartPlotter({ plotLayer: this })];
}
