/*
 * Centres one SVG circle of fixed radius on the selected record, whatever its kind, and fills it
 * from the palette of that record's series.
 */
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { SelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer';
import { setAttributes } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

const DOT_RADIUS = 4;

/** A dot in the series' colour on the selected value of a line or an area. */
export class PointSelectionAdornmentLayer extends SelectionAdornmentLayer {
  private readonly dot = this.addShape('circle', { id: 'pointAdornment', fill: 'yellow' });

  protected override _update(area: PlotArea): void {
    const record = this.selectedRecord;
    if (!record) {
      setAttributes(this.dot, { r: 0 });
      return;
    }
    const color = this.chartLayer.chartProperties?.seriesProperties?.[record.series]?.palette?.color;
    // Without a palette colour the previous fill stays: yellow at first, later the colour of the
    // series selected before.
    if (color) setAttributes(this.dot, { fill: color.toString() });
    setAttributes(this.dot, { cx: area.xAt(record.pos.x), cy: area.yAt(record.pos.y), r: DOT_RADIUS });
  }
}
