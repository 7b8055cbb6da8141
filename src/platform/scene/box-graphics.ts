import { BLEND_MODES, type CanvasRenderer, Graphics, type GraphicsData, Rectangle, Texture } from 'pixi.js-legacy';

const WHITE = 0xffffff;

const cssColor = (color: number) => `#${color.toString(16).padStart(6, '0')}`;

function isFilledBox(data: GraphicsData): data is GraphicsData & { shape: Rectangle } {
  const { shape, fillStyle, lineStyle, matrix } = data;
  return shape instanceof Rectangle && !lineStyle.visible && fillStyle.texture === Texture.WHITE && !matrix;
}

/**
 * `Graphics` for what is mostly filled rectangles: backgrounds, hairlines and bars, of which a list has hundreds.
 * The 2D renderer would tint each one's colour and set up a line style for it in every frame.
 */
export class BoxGraphics extends Graphics {
  override _renderCanvas(renderer: CanvasRenderer): void {
    this.finishPoly();
    const shapes = this.geometry.graphicsData;
    if (this.isMask || this.tint !== WHITE || this.blendMode !== BLEND_MODES.NORMAL || !shapes.every(isFilledBox)) {
      super._renderCanvas(renderer);
      return;
    }
    const context = renderer.canvasContext.activeContext;
    renderer.canvasContext.setContextTransform(this.worldTransform);
    for (const { shape, fillStyle } of shapes) {
      if (!fillStyle.visible) continue;
      context.globalAlpha = fillStyle.alpha * this.worldAlpha;
      context.fillStyle = cssColor(fillStyle.color);
      context.fillRect(shape.x, shape.y, shape.width, shape.height);
    }
  }
}
