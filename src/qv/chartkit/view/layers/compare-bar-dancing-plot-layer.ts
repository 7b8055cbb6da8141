import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { CompareBarChartPlotter } from 'qv/chartkit/view/layers/plot/compare-bar-chart-plotter';
import type { RecordPairs } from 'qv/chartkit/view/layers/record-pairing';

/** A compare bar that moves from one data set to the next. */
export class CompareBarDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [new CompareBarChartPlotter({ plotLayer: this })];

  /** The value goes to the value and the target to the target, wherever they lie. */
  protected override _samplePoints(
    before: TQPointData[][] | null,
    after: TQPointData[][] | null,
  ): RecordPairs<'pointData'> {
    return { from: before ?? [], to: after ?? [] };
  }
}
