import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { EllipseBasedChartPlotter } from 'qv/chartkit/view/layers/plot/ellipse-based-chart-plotter';

/** Scatter dots and bubbles that move from one data set to the next. */
export class EllipseBasedDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [new EllipseBasedChartPlotter({ plotLayer: this })];
}
