/*
 * Keeps one SVG circle over the selected dot or bubble, centred on the record's position and sized
 * through the plotter module's `diameterOf`.
 */
import { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { diameterOf } from 'qv/chartkit/view/layers/plot/ellipse-based-chart-plotter';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { HIGHLIGHT, SelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer';
import { setAttributes } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

/** Lightens the selected dot or bubble. */
export class EllipseSelectionAdornmentLayer extends SelectionAdornmentLayer {
  private readonly cover = this.addShape('circle', { id: 'ellipseAdornment', ...HIGHLIGHT });

  protected override _update(area: PlotArea): void {
    const record = this.selectedRecord;
    if (!(record instanceof TQEllipseData)) {
      // Radius 0 hides the circle until an update finds an ellipse record again.
      setAttributes(this.cover, { r: 0 });
      return;
    }
    const diameter = diameterOf(this.chartLayer.chartContext?.chartType, area, record.rect.size.width);
    // `|| 0` turns a NaN diameter into radius 0, which hides the circle instead of writing "NaN"
    // into the attribute.
    setAttributes(this.cover, { cx: area.xAt(record.pos.x), cy: area.yAt(record.pos.y), r: diameter / 2 || 0 });
  }
}
