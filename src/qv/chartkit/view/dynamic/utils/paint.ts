import type { Graphics } from 'pixi.js-legacy';
import type { Rgb24, Rgba32 } from 'qv/chartkit/data/color-forms';
import type { Box } from 'qv/chartkit/data/tq-rect';
import { TQColorUtil } from 'qv/chartkit/src/utils/tq-color-util';
import { PixiUtil, snapToPixel } from 'qv/utils/pixi-util';

/** A colour in the form that the scene graph takes. */
export interface Paint {
  color: Rgb24;
  alpha: number;
}

/** No colour is a transparent black. */
export function paintOf(color: Rgba32 | null | undefined, alpha?: number): Paint {
  return {
    color: TQColorUtil.HEX_RGBA_TO_RGB(color ?? 0),
    alpha: alpha ?? TQColorUtil.HEX_TO_RGBA_ALPHA(color ?? 0),
  };
}

/** Start and length with sharp edges. What is thinner than a pixel keeps one, or it would vanish at random. */
function snapSpan(start: number, length: number): [start: number, length: number] {
  const low = snapToPixel(Math.min(start, start + length));
  return [low, Math.max(snapToPixel(Math.max(start, start + length)) - low, 1 / PixiUtil.scaleFactor)];
}

/** Fills a box, whose sides may be negative. An empty box, or one with a NaN in it, draws nothing. */
export function fillBox(graphics: Graphics, { x, y, width, height }: Box, { color, alpha }: Paint): void {
  if (!width || !height || !alpha || !Number.isFinite(x + y + width + height)) return;
  const [left, snappedWidth] = snapSpan(x, width);
  const [top, snappedHeight] = snapSpan(y, height);
  graphics.beginFill(color, alpha).drawRect(left, top, snappedWidth, snappedHeight).endFill();
}

export function fillCircle(graphics: Graphics, x: number, y: number, radius: number, { color, alpha }: Paint): void {
  if (radius > 0 && Number.isFinite(x + y)) graphics.beginFill(color, alpha).drawCircle(x, y, radius).endFill();
}
