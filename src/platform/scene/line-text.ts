import { TextMetrics as FontMetrics, Rectangle, Text, type TextStyle, type TextStyleAlign } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';

/** A canvas grows in steps of this many pixels, so that it soon fits whatever a recycled label is given. */
const CANVAS_STEP = 32;

const LINE_BREAK = /\r\n|\r|\n/;
/** Which part of the free room lies left of a line that is shorter than others. */
const ROOM_BEFORE: Partial<Record<TextStyleAlign, number>> = { center: 0.5, right: 1 };

/** A text whose first letter belongs to a script that is written from right to left. */
const RIGHT_TO_LEFT = /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** Whether the style asks for no more than a font, a colour and the place of the lines. */
function isPlain(style: TextStyle): boolean {
  const { fill, strokeThickness, dropShadow, letterSpacing, padding, leading, wordWrap, trim } = style;
  return (
    typeof fill === 'string' &&
    !(strokeThickness || dropShadow || letterSpacing || padding || leading || wordWrap || trim)
  );
}

/** A line with its place: `x` and `y` are where its first letter stands on its baseline. */
interface Line {
  text: string;
  x: number;
  y: number;
  ink: TextMetrics;
}

/** How far the ink of some lines reaches out of their box, in whole pixels. */
function overhangOf(lines: readonly Line[], width: number, height: number) {
  const furthest = (reach: (line: Line) => number) => Math.max(0, ...lines.map((line) => Math.ceil(reach(line))));
  return {
    left: furthest(({ x, ink }) => ink.actualBoundingBoxLeft - x),
    top: furthest(({ y, ink }) => ink.actualBoundingBoxAscent - y),
    right: furthest(({ x, ink }) => x + ink.actualBoundingBoxRight - width),
    bottom: furthest(({ y, ink }) => y + ink.actualBoundingBoxDescent - height),
  };
}

/**
 * A `Text` for labels that are rewritten while they scroll. The library sizes a text's canvas anew for every change,
 * which throws away its pixels, its font and its texture's storage. For plain text, this one keeps all three and shows
 * only a part of the canvas.
 *
 * The box of a line is the same for every text in a font, and as high as Latin letters. Marks of other scripts reach out
 * of it, where the library would cut them off.
 */
export class LineText extends Text {
  /** What the canvas's context was last set up for. */
  private pen?: { style: TextStyle; styleID: number; font: string; isPlain: boolean };
  private measured?: { text: string; ink: TextMetrics };
  private canvasResolution?: number;

  /** The width of a line in the present style; undefined for what only the library can measure. */
  lineWidth(text: string): number | undefined {
    return this.takePen().isPlain && !LINE_BREAK.test(text) ? this.inkOf(text).width : undefined;
  }

  override updateText(respectDirty: boolean): void {
    const { style } = this;
    if (respectDirty && !this.dirty && this.localStyleID === style.styleID) return;
    if (!this.takePen().isPlain) {
      this.texture.noFrame = true;
      super.updateText(false);
      this.pen = this.canvasResolution = undefined;
      return;
    }

    const { lines, width, height } = this.placeLines();
    const { left, top, right, bottom } = overhangOf(lines, width, height);
    this.clearCanvas(left + width + right, top + height + bottom);
    for (const { text, x, y } of lines) {
      // As in the page, each text runs in its own direction, which is where its brackets and "..." stand.
      this.context.direction = RIGHT_TO_LEFT.test(text) ? 'rtl' : 'ltr';
      this.context.fillText(text, left + x, top + y);
    }
    this.showPart(new Rectangle(-left, -top, left + width + right, top + height + bottom), width, height);
    this.localStyleID = style.styleID;
    this.dirty = false;
  }

  private placeLines(): { lines: Line[]; width: number; height: number } {
    const { style } = this;
    const { ascent, fontSize } = FontMetrics.measureFont(this.takePen().font);
    const lineHeight = style.lineHeight || fontSize;
    const baseline = ascent + Math.max(0, lineHeight - fontSize) / 2;
    const texts = (this.text || ' ').split(LINE_BREAK);
    const inks = texts.map((text) => this.inkOf(text));
    const width = Math.max(...inks.map((ink) => ink.width));
    const lines = texts.map((text, row) => {
      const x = (width - inks[row].width) * (ROOM_BEFORE[style.align] ?? 0);
      return { text, x, y: baseline + row * lineHeight, ink: inks[row] };
    });
    return {
      lines,
      width: Math.ceil(Math.max(1, width)),
      height: Math.ceil(Math.max(lineHeight, fontSize) + (lines.length - 1) * lineHeight),
    };
  }

  private inkOf(text: string): TextMetrics {
    if (this.measured?.text !== text) this.measured = { text, ink: this.context.measureText(text) };
    return this.measured.ink;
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
    context.textAlign = 'left';
    this.pen = { style, styleID: style.styleID, font, isPlain: isPlain(style) };
    return this.pen;
  }

  /** Makes room for a picture of this size, in CSS pixels. */
  private clearCanvas(width: number, height: number): void {
    const { canvas, context, resolution } = this;
    const isKept = resolution === this.canvasResolution;
    const [pixelsWide, pixelsHigh] = [width, height].map((length) => Math.ceil(length * resolution));
    if (isKept && pixelsWide <= canvas.width && pixelsHigh <= canvas.height) {
      context.clearRect(0, 0, canvas.width, canvas.height);
      return;
    }
    canvas.width = Math.max(isKept ? canvas.width : 0, Math.ceil(pixelsWide / CANVAS_STEP) * CANVAS_STEP);
    canvas.height = Math.max(isKept ? canvas.height : 0, pixelsHigh);
    context.scale(resolution, resolution);
    this.canvasResolution = resolution;
    this.pen = undefined;
    this.takePen();
  }

  /** The text is as large as its lines' box; the part of the canvas that it shows may reach out of that. */
  private showPart(part: Rectangle, width: number, height: number): void {
    const { texture, canvas } = this;
    setProperties(texture.frame, { width: part.width, height: part.height });
    setProperties(texture.orig, { width, height });
    texture.trim.copyFrom(part);
    texture.noFrame = false;
    this._onTextureUpdate();
    texture.baseTexture.setRealSize(canvas.width, canvas.height, this.resolution);
    texture.updateUvs();
  }
}
