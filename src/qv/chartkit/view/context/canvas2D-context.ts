/*
 * Turns the kit's points, rectangles, gradients and colour channels into the plain numbers and
 * strings that a 2D canvas takes. Small helpers convert the arguments, and the class passes the
 * results straight to the wrapped context, which holds the drawing state; only the parts of the
 * font are also kept here. Colours, line width and font must be set before the fill, stroke or
 * text that uses them. A path starts with `beginPath`, gathers points, and shows only on `fill` or
 * `stroke`.
 */
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQRect } from 'qv/chartkit/data/tq-rect';
import { CHANNEL_MAX } from 'qv/chartkit/src/utils/tq-color-util';
import type { GradientColorStep } from 'qv/chartkit/view/utils/gradient-color';

/** A list of stops, or a paint that the canvas takes as it is. */
type Gradient = { readonly steps: readonly GradientColorStep[] } | CanvasGradient | string;
type Line = [x0: number, y0: number, x1: number, y1: number];
type Circles = [x0: number, y0: number, r0: number, x1: number, y1: number, r1: number];
type RectNumbers = [x: number, y: number, width: number, height: number];
type PointArguments = [point: XY] | [x: number, y: number];

/**
 * The alpha goes in unchecked. A NaN makes the string unreadable as a colour, and the canvas then
 * keeps its former fill or stroke style.
 */
function rgba(channels: number[], alpha: number): string {
  return `rgba(${channels.join(',')},${alpha})`;
}

/**
 * With a `CHANNEL_MAX` of 255, 0.5 gives 127.5 and so 128. Values outside 0 to 1 are not clamped
 * here.
 */
function denormalize(...channels: number[]): number[] {
  return channels.map((channel) => Math.round(channel * CHANNEL_MAX));
}

function toPaint(gradient: Gradient, create: () => CanvasGradient): CanvasGradient | string {
  // The string test comes first because `in` throws on a string. A ready paint returns here, so
  // `create` never runs and the coordinates given with it have no effect.
  if (typeof gradient === 'string' || !('steps' in gradient)) return gradient;
  const paint = create();
  // A ratio outside 0 to 1 makes `addColorStop` throw; stops in a list are not filtered.
  for (const { ratio, color } of gradient.steps) paint.addColorStop(ratio, color);
  return paint;
}

function toNumbers({ origin, size }: TQRect): RectNumbers {
  return [origin.x, origin.y, size.width, size.height];
}

/**
 * The length tells the two forms apart: two entries are x and y, one is a point.
 */
function toCoordinates(point: PointArguments): [x: number, y: number] {
  return point.length === 2 ? point : [point[0].x, point[0].y];
}

/**
 * What the plotters draw through: a 2D canvas that takes colours, fonts and geometry in the kit's forms. Channels are
 * 0 to 255 unless they are called normalised; an alpha is always 0 to 1.
 */
export class Canvas2DContext {
  /**
   * The parts last asked for, which fill in what a later `setFont` leaves out. They reach the
   * canvas only through `setFont`; until then it draws in its own default font.
   */
  private readonly font = { family: 'sans-serif', size: 8, style: '' };

  constructor(readonly context: CanvasRenderingContext2D) {
    if (!(context instanceof CanvasRenderingContext2D)) {
      throw new Error('Canvas2DContext: renderingContext must be an instance of CanvasRenderingContext2D.');
    }
  }

  get canvas(): HTMLCanvasElement {
    return this.context.canvas;
  }

  // Paint

  setHexFillColor(color: string): void {
    // Takes any CSS colour, not just hex; the RGBA setters end here too.
    this.context.fillStyle = color;
  }

  setRGBAFillColor(r: number, g: number, b: number, alpha: number): void {
    this.setHexFillColor(rgba([r, g, b], alpha));
  }

  setNormalizedRGBAFillColor(r: number, g: number, b: number, alpha: number): void {
    this.setHexFillColor(rgba(denormalize(r, g, b), alpha));
  }

  setGradientFillColor(gradient: Gradient, ...line: Line): void {
    this.context.fillStyle = toPaint(gradient, () => this.createLinearGradientObject(...line));
  }

  setGradientRadialFillColor(gradient: Gradient, ...circles: Circles): void {
    this.context.fillStyle = toPaint(gradient, () => this.context.createRadialGradient(...circles));
  }

  setHexStrokeColor(color: string): void {
    this.context.strokeStyle = color;
  }

  setRGBAStrokeColor(r: number, g: number, b: number, alpha: number): void {
    // Rounds fractional channels first, so 127.6 becomes 128.
    this.setHexStrokeColor(rgba([r, g, b].map(Math.round), alpha));
  }

  setNormalizedRGBAStrokeColor(r: number, g: number, b: number, alpha: number): void {
    this.setHexStrokeColor(rgba(denormalize(r, g, b), alpha));
  }

  setGradientStrokeColor(gradient: Gradient, ...line: Line): void {
    this.context.strokeStyle = toPaint(gradient, () => this.createLinearGradientObject(...line));
  }

  createLinearGradientObject(...line: Line): CanvasGradient {
    return this.context.createLinearGradient(...line);
  }

  /** A stop outside 0 to 1 is dropped. */
  setGradientNormalizedColorToGradientObjAtRatio(
    gradient: CanvasGradient,
    r: number,
    g: number,
    b: number,
    alpha: number,
    ratio: number,
  ): void {
    // A NaN ratio fails both comparisons and is dropped as well.
    if (ratio >= 0 && ratio <= 1) gradient.addColorStop(ratio, rgba(denormalize(r, g, b), alpha));
  }

  setLineWidth(width: number): void {
    // The canvas ignores zero, negative and non-finite widths and keeps the former one.
    this.context.lineWidth = width;
  }

  setCompositeOperation(operation: GlobalCompositeOperation): void {
    this.context.globalCompositeOperation = operation;
  }

  /**
   * The canvas does not apply its transform to offset and blur, so on a scaled context they count
   * in canvas pixels, not in the caller's units.
   */
  setShadow(color: string, offsetY: number, blur: number): void {
    this.context.shadowColor = color;
    this.context.shadowOffsetY = offsetY;
    this.context.shadowBlur = blur;
  }

  // Text

  /** A part that is left out stays as it was. The size is in pixels. */
  setFont(family?: string | null, size?: number | null, style?: string | null): void {
    const { font } = this;
    font.family = family ?? font.family;
    font.size = size ?? font.size;
    font.style = style ?? font.style;
    // An empty style would leave a leading space, which `trim` removes: a first call with only
    // size 12 gives `12px sans-serif`.
    const text = `${font.style} ${font.size}px ${font.family}`.trim();
    // Compares with the canvas rather than with the kept parts, so a font that `restore` brought
    // back is replaced when it differs.
    if (this.context.font !== text) this.context.font = text;
  }

  setTextBaseline(baseline: CanvasTextBaseline): void {
    this.context.textBaseline = baseline;
  }

  setTextAlign(align: CanvasTextAlign): void {
    this.context.textAlign = align;
  }

  fillText(text: string, x: number, y: number, maxWidth?: number): void {
    this.context.fillText(text, x, y, maxWidth);
  }

  strokeText(text: string, x: number, y: number, maxWidth?: number): void {
    this.context.strokeText(text, x, y, maxWidth);
  }

  /** The width of the text in the current font. */
  getTextSize(text: string): number {
    return this.context.measureText(text).width;
  }

  // Shapes

  fillRect(...rect: [rect: TQRect] | RectNumbers): void {
    this.context.fillRect(...(rect.length === 4 ? rect : toNumbers(rect[0])));
  }

  /** Clears the rectangle and a margin around it. */
  clearRect(rect: TQRect, margin?: number): void;
  clearRect(x: number, y: number, width: number, height: number, margin?: number): void;
  clearRect(first: TQRect | number, ...rest: (number | undefined)[]): void {
    // Both forms become one list with the margin fifth. For 10, 20, 30, 40 and a margin of 2, the
    // cleared area starts at 8, 18 and measures 34 by 44.
    const [x = 0, y = 0, width = 0, height = 0, margin = 0] = [
      ...(typeof first === 'number' ? [first] : toNumbers(first)),
      ...rest,
    ];
    this.context.clearRect(x - margin, y - margin, width + 2 * margin, height + 2 * margin);
  }

  /** Replaces any path under way. */
  fillEllipseInRect(x: number, y: number, width: number, height: number): void {
    this.beginPath();
    // `ellipse` throws on a negative radius, hence the absolute values. The centre still fits: x
    // 10 and width -4 give centre 8 and radius 2.
    this.context.ellipse(x + width / 2, y + height / 2, Math.abs(width / 2), Math.abs(height / 2), 0, 0, 2 * Math.PI);
    this.fill();
  }

  // Paths

  beginPath(): void {
    this.context.beginPath();
  }

  closePath(): void {
    this.context.closePath();
  }

  pathMoveTo(...point: PointArguments): void {
    this.context.moveTo(...toCoordinates(point));
  }

  lineTo(...point: PointArguments): void {
    this.context.lineTo(...toCoordinates(point));
  }

  /** Adds nothing for a radius that is not positive, where the canvas would throw. */
  arc(x: number, y: number, radius: number, startAngle: number, endAngle: number, anticlockwise = false): void {
    // When skipped, the current point stays where it was, and a following `lineTo` starts from
    // there.
    if (radius > 0) this.context.arc(x, y, radius, startAngle, endAngle, anticlockwise);
  }

  arcTo(x1: number, y1: number, x2: number, y2: number, radius: number): void {
    this.context.arcTo(x1, y1, x2, y2, radius);
  }

  fill(): void {
    this.context.fill();
  }

  stroke(): void {
    this.context.stroke();
  }

  // State and pixels

  save(): void {
    // Saves styles, font, transform and clipping, but not the current path. Each call needs its
    // own `restore`.
    this.context.save();
  }

  restore(): void {
    this.context.restore();
  }

  scale(x: number, y: number): void {
    // Multiplies the transform already in force instead of replacing it; `rotate` and `translate`
    // add to it likewise.
    this.context.scale(x, y);
  }

  rotate(angle: number): void {
    this.context.rotate(angle);
  }

  translate(x: number, y: number): void {
    this.context.translate(x, y);
  }

  /**
   * Counts in canvas pixels and ignores the transform: at a scale of 2, an area drawn 10 wide is
   * 20 wide here.
   */
  getImageData(...rect: RectNumbers): ImageData {
    return this.context.getImageData(...rect);
  }

  putImageData(image: ImageData, x: number, y: number): void {
    // Overwrites the pixels, ignoring transform, alpha, shadow and composite operation.
    this.context.putImageData(image, x, y);
  }
}
