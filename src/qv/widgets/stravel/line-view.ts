import type { Graphics } from 'pixi.js-legacy';
import { PixiUtil } from 'qv/utils/pixi-util';
import { ShapeView } from 'qv/widgets/stravel/shape-view';

const COLOR = 0xffffff;
const END_SIZE = 3;
/** Half a pixel, where the screen can show that. */
const THICKNESS = Math.max(0.5, 1 / PixiUtil.scaleFactor);

/** The bracket over a column group: a hairline with a square at each end. */
export class LineView extends ShapeView {
  protected draw(graphics: Graphics, width: number): void {
    graphics.beginFill(COLOR).drawRect(0, (END_SIZE - THICKNESS) / 2, width, THICKNESS);
    for (const x of [0, width - END_SIZE]) graphics.drawRect(x, 0, END_SIZE, END_SIZE);
    graphics.endFill();
  }
}
