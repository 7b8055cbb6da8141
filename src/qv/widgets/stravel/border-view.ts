/*
 * Draws a filled, outlined rounded rectangle of the given size, in the column header's font and
 * background colours.
 */
import type { Graphics } from 'pixi.js-legacy';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShapeView } from 'qv/widgets/stravel/shape-view';

const OUTLINE = { width: 1, alpha: 0.8, alignment: 0 };

/** The rounded box behind the label of a column group. */
export class BorderView extends ShapeView {
  radius = 3;

  protected draw(graphics: Graphics, width: number, height: number): void {
    const { COLUMN_HEADER_FONT_COLOR: color, COLUMN_HEADER_BACKGROUND } = StravelStyles;
    graphics.lineStyle({ ...OUTLINE, color }).beginFill(COLUMN_HEADER_BACKGROUND);
    // A negative `radius` counts as 0 and gives square corners.
    graphics.drawRoundedRect(0, 0, width, height, Math.max(0, this.radius)).endFill();
  }
}
