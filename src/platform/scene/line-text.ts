import { Text, TextMetrics, type TextStyle } from 'pixi.js-legacy';

/** A canvas grows in steps of this many pixels, so that it soon fits whatever a recycled label is given. */
const CANVAS_STEP = 32;

/** Whether the style asks for no more than a font and a colour. */
function isPlain(style: TextStyle): boolean {
  const { fill, strokeThickness, dropShadow, letterSpacing, padding, lineHeight, leading, wordWrap, trim } = style;
  const effects = strokeThickness || dropShadow || letterSpacing || padding || lineHeight || leading;
  return typeof fill === 'string' && !effects && !wordWrap && !trim;
}

/**
 * A `Text` for labels that are rewritten while they scroll. The library sizes a text's canvas anew for every change,
 * which throws away its pixels, its font and its texture's storage. For one plain line, this one keeps all three and
 * shows only a part of the canvas. The picture is the same.
 */
export class LineText extends Text {
  /** What the canvas's context was last set up for. */
  private pen?: { style: TextStyle; styleID: number; font: string; isPlain: boolean };
  private measured?: { text: string; width: number };
  private canvasResolution?: number;

  /** The width of a line in the present style; undefined for what only the library can measure. */
  lineWidth(text: string): number | undefined {
    if (!this.takePen().isPlain || /[\r\n]/.test(text)) return undefined;
    if (this.measured?.text !== text) this.measured = { text, width: this.context.measureText(text).width };
    return this.measured.width;
  }

  override updateText(respectDirty: boolean): void {
    const { style } = this;
    if (respectDirty && !this.dirty && this.localStyleID === style.styleID) return;
    const text = this.text || ' ';
    const width = this.lineWidth(text);
    if (width === undefined) {
      this.texture.noFrame = true;
      super.updateText(false);
      this.pen = this.canvasResolution = undefined;
      return;
    }

    const { ascent, fontSize } = TextMetrics.measureFont(this.takePen().font);
    const toPixels = (length: number) => Math.ceil(Math.ceil(Math.max(1, length)) * this.resolution);
    const [pixelsWide, pixelsHigh] = [toPixels(width), toPixels(fontSize)];
    this.clearCanvas(pixelsWide, pixelsHigh);
    this.context.fillText(text, 0, ascent);
    this.showPart(pixelsWide / this.resolution, pixelsHigh / this.resolution);
    this.localStyleID = style.styleID;
    this.dirty = false;
  }

  private takePen() {
    const { style, pen, context } = this;
    if (pen?.style === style && pen.styleID === style.styleID) return pen;
    const font = style.toFontString();
    if (font !== pen?.font) {
      context.font = font;
      this.measured = undefined;
    }
    if (typeof style.fill === 'string') context.fillStyle = style.fill;
    context.textBaseline = style.textBaseline;
    this.pen = { style, styleID: style.styleID, font, isPlain: isPlain(style) };
    return this.pen;
  }

  private clearCanvas(width: number, height: number): void {
    const { canvas, context, resolution } = this;
    if (width <= canvas.width && height === canvas.height && resolution === this.canvasResolution) {
      context.clearRect(0, 0, canvas.width, canvas.height);
      return;
    }
    canvas.width = Math.ceil(width / CANVAS_STEP) * CANVAS_STEP;
    canvas.height = height;
    context.scale(resolution, resolution);
    this.canvasResolution = resolution;
    this.pen = undefined;
    this.takePen();
  }

  private showPart(width: number, height: number): void {
    const { texture, canvas } = this;
    for (const box of [texture.frame, texture.trim, texture.orig]) {
      box.x = box.y = 0;
      box.width = width;
      box.height = height;
    }
    texture.noFrame = false;
    this._onTextureUpdate();
    texture.baseTexture.setRealSize(canvas.width, canvas.height, this.resolution);
    texture.updateUvs();
  }
}
