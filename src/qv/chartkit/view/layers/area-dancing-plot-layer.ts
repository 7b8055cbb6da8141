import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { AreaChartPlotter } from 'qv/chartkit/view/layers/plot/area-chart-plotter';

/** Areas and step areas that move from one data set to the next. */
export class AreaDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [new AreaChartPlotter({ plotLayer: this })];
}
