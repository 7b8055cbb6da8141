import { clamp, range } from 'es-toolkit';
import { Color, SCALE_MODES, Sprite, Texture } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';
import { PixiView } from 'qv/ui/pixi-view';
import type { GridStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

const SHADOW_WIDTH = 80;

/**
 * A square that fades out to the right. Stretched, it costs a frame one drawing instead of eighty. The 2D renderer cuts
 * a picture to whole device pixels before it stretches it, so a single row would fall short on many screens.
 */
function fadingSquare(color: number, opacity: number): Texture {
  const canvas = Object.assign(document.createElement('canvas'), { width: SHADOW_WIDTH, height: SHADOW_WIDTH });
  const [red, green, blue] = new Color(color).toUint8RgbArray();
  const row = range(SHADOW_WIDTH).flatMap((x) => [red, green, blue, 255 * opacity * (1 - x / SHADOW_WIDTH)]);
  const pixels = Uint8ClampedArray.from(range(SHADOW_WIDTH).flatMap(() => row));
  canvas.getContext('2d')?.putImageData(new ImageData(pixels, SHADOW_WIDTH), 0, 0);
  return Texture.from(canvas, { scaleMode: SCALE_MODES.NEAREST });
}

/** What the frozen column casts on the ones that pass beneath it. It lies to the right of its parent's box. */
export class ShadowView extends PixiView {
  private readonly shade: Sprite;

  constructor(styles: GridStyles, opacity = styles.SHADOW_START_OPACITY) {
    super();
    this.width = this.height = '100%';
    this.shade = new Sprite(fadingSquare(styles.SHADOW_START_COLOR, opacity));
    this.addChild(this.shade);
  }

  /** How far the columns have passed beneath. The shadow comes with them, and so leaves a resting grid clean. */
  set overlap(pixels: number) {
    this.shade.alpha = clamp(pixels / SHADOW_WIDTH, 0, 1);
  }

  override layout(): void {
    super.layout();
    if (!this.destroyed) setProperties(this.shade, { x: this.pixelWidth, height: this.pixelHeight });
  }

  override destroy(): this {
    if (!this.destroyed) this.shade.destroy({ texture: true, baseTexture: true });
    return super.destroy();
  }
}
