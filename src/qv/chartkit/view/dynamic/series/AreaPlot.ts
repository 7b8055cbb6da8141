import { areasUnder, type Run } from 'qv/chartkit/view/dynamic/series/geometry/lines';
import { LinePlot } from 'qv/chartkit/view/dynamic/series/LinePlot';
import { blend, type Morph, valueAxisOf } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { paintOf } from 'qv/chartkit/view/dynamic/utils/paint';
import { snapToPixel } from 'qv/utils/pixi-util';

const FILL_ALPHA = 0.1;
const SELECTED_FILL_ALPHA = 0.333333;

/** A line per series, filled to the baseline. The fill is cut from the line's own points, so the two never part. */
export class AreaPlot extends LinePlot {
  protected override drawRuns(series: number, runs: Run[], morph: Morph): void {
    const { _dynamicChart, _plotY } = this._transMan;
    const baseline = snapToPixel(_plotY + blend(morph, (state) => valueAxisOf(state, series).plotBaselinePosition));
    const { color, alpha } = paintOf(
      this.seriesColor(series),
      this.isSelected(series) ? SELECTED_FILL_ALPHA : FILL_ALPHA,
    );
    _dynamicChart.beginFill(color, alpha);
    for (const area of runs.flatMap((run) => areasUnder(run, baseline))) _dynamicChart.drawPolygon(area);
    _dynamicChart.endFill();
    super.drawRuns(series, runs, morph);
  }
}
