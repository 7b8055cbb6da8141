import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';

/** Lines and step lines that move from one data set to the next. */
export class LineDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [new LineChartPlotter({ plotLayer: this })];
}
