import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { SelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer';
import { setAttributes } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

/** What the lines of a laser and a crosshair have in common. */
export const LASER_LINE = { id: 'laserAdornment', fill: 'grey' };

/** A vertical line through the plot area at the pointer. */
export class LaserSelectionAdornmentLayer extends SelectionAdornmentLayer {
  private readonly line = this.addShape('rect', LASER_LINE);

  protected override _update(area: PlotArea): void {
    const touch = this.selection.selectedTouchPosition;
    if (touch) setAttributes(this.line, { x: Math.floor(touch.x), y: area.y, width: 1, height: area.height });
  }
}
