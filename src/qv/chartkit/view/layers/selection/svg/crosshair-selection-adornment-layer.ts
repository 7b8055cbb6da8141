/*
 * Moves two rectangles, each one pixel thick, to the selection's touch position, one as tall as
 * the plot area and the other as wide.
 */
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { LASER_LINE } from 'qv/chartkit/view/layers/selection/svg/laser-selection-adornment-layer';
import {
  SelectionAdornmentLayer2,
  setAttributes,
} from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

/** Two lines through the plot area that cross at the pointer. */
export class CrosshairSelectionAdornmentLayer extends SelectionAdornmentLayer2 {
  private readonly vertical = this.addShape('rect', LASER_LINE);
  private readonly horizontal = this.addShape('rect', LASER_LINE);

  protected override _update(area: PlotArea): void {
    const touch = this.selection.selectedTouchPosition;
    // Without a touch position both lines stay where the last update put them.
    if (!touch) return;
    // Rounding down puts the line on whole units: x 10.7 covers 10 to 11.
    setAttributes(this.vertical, { x: Math.floor(touch.x), y: area.y, width: 1, height: area.height });
    setAttributes(this.horizontal, { x: area.x, y: Math.floor(touch.y), width: area.width, height: 1 });
  }
}
