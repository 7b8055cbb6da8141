/*
 * Fills one triangle in a single colour: its base spans the top edge and its tip touches the
 * middle of the bottom edge.
 */
import type { Graphics } from 'pixi.js-legacy';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShapeView } from 'qv/widgets/stravel/shape-view';

/** A pointer that hangs from the header band. */
export class TriangleView extends ShapeView {
  color = StravelStyles.COLUMN_HEADER_BACKGROUND;

  /**
   * At 20 by 10 the corners are (0, 0), (10, 10) and (20, 0).
   */
  protected draw(graphics: Graphics, width: number, height: number): void {
    graphics
      .beginFill(this.color)
      .drawPolygon(0, 0, width / 2, height, width, 0)
      .endFill();
  }
}
