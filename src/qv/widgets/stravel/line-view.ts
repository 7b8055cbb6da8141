import type { Graphics } from 'pixi.js-legacy';
import { PixiUtil } from 'qv/utils/pixi-util';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShapeView } from 'qv/widgets/stravel/shape-view';

const END_SIZE = 3;
/** Half a pixel, where the screen can show that. */
const THICKNESS = Math.max(0.5, 1 / PixiUtil.scaleFactor);

/** The bracket over a column group: a hairline with a square at each end. */
export class LineView extends ShapeView {
  protected draw(graphics: Graphics, width: number): void {
    graphics
      .beginFill(StravelStyles.COLUMN_HEADER_FONT_COLOR)
      .drawRect(0, (END_SIZE - THICKNESS) / 2, width, THICKNESS);
    for (const x of [0, width - END_SIZE]) graphics.drawRect(x, 0, END_SIZE, END_SIZE);
    graphics.endFill();
  }
}
