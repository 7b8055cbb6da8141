import { paintCaption } from 'tour/runtime/caption';
import { displayList, matrixOf, type Placement } from 'tour/runtime/display-list';
import type { Instance, Paint, Rectangle, Shape, TourSymbol } from 'tour/runtime/symbol';

type Context = CanvasRenderingContext2D;

/** Room around a cached drawing for its smoothed edges. */
const CACHE_MARGIN = 2;
/** Accents and tails reach this far out of a caption's box, which only capitals fill. */
const CAPTION_MARGIN = 30;

const paths = new Map<string, Path2D>();
const bitmaps = new WeakMap<Instance, HTMLCanvasElement>();

/** Draws one frame of a symbol under the context's transform and alpha, which it leaves as they were. */
export function paintSymbol(context: Context, symbol: TourSymbol, frame: number, useCaches = true): void {
  context.save();
  if (symbol.mask) context.clip(parsePath(symbol.mask));
  for (const child of displayList(symbol, frame)) {
    if ('path' in child) paintShape(context, child);
    else if ('lines' in child) paintCaption(context, child);
    else if (child.pose.alpha > 0) paintPlacement(context, child, useCaches);
  }
  context.restore();
}

/** Parses each path only once. */
export function parsePath(data: string): Path2D {
  const path = paths.get(data) ?? new Path2D(data);
  paths.set(data, path);
  return path;
}

/** A canvas's 2D context; it throws where there is none. */
export function contextOf(canvas: HTMLCanvasElement): Context {
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The tour needs a 2D canvas.');
  return context;
}

function paintPlacement(context: Context, { instance, pose, frame }: Placement, useCaches: boolean): void {
  context.save();
  context.transform(...matrixOf(pose));
  context.globalAlpha *= pose.alpha;
  if (instance.shadow) {
    // A canvas measures blur in pixels, whatever its transform.
    const { a, b } = context.getTransform();
    context.shadowColor = instance.shadow.color;
    context.shadowBlur = instance.shadow.blur * Math.hypot(a, b);
  }
  if (instance.cached && useCaches) context.drawImage(bitmapOf(instance), ...cacheRectangle(instance.symbol));
  else paintSymbol(context, instance.symbol, frame, useCaches);
  context.restore();
}

function paintShape(context: Context, { path, fill, fillRule, stroke }: Shape): void {
  if (fill) {
    context.fillStyle = styleOf(context, fill);
    context.fill(parsePath(path), fillRule);
  }
  if (stroke) {
    context.strokeStyle = stroke.color;
    context.lineWidth = stroke.width;
    context.lineCap = context.lineJoin = 'round';
    context.stroke(parsePath(path));
  }
}

function styleOf(context: Context, paint: Paint): string | CanvasGradient {
  if (typeof paint === 'string') return paint;
  const gradient =
    'radius' in paint
      ? context.createRadialGradient(...paint.center, 0, ...paint.center, paint.radius)
      : context.createLinearGradient(...paint.from, ...paint.to);
  for (const [index, color] of paint.colors.entries()) gradient.addColorStop(index / (paint.colors.length - 1), color);
  return gradient;
}

/** Drawn on first use, at the largest scale that the instance reaches, so that it is never magnified. */
function bitmapOf(instance: Instance): HTMLCanvasElement {
  const known = bitmaps.get(instance);
  if (known) return known;

  const { symbol, scale = 1, moves = [] } = instance;
  const resolution = Math.max(scale, ...moves.map(({ to }) => to.scale ?? 0));
  const [x, y, width, height] = cacheRectangle(symbol);
  const bitmap = document.createElement('canvas');
  bitmap.width = Math.ceil(width * resolution);
  bitmap.height = Math.ceil(height * resolution);
  const context = contextOf(bitmap);
  context.scale(bitmap.width / width, bitmap.height / height);
  context.translate(-x, -y);
  paintSymbol(context, symbol, 0, false);
  bitmaps.set(instance, bitmap);
  return bitmap;
}

function cacheRectangle({ nominalBounds: [x, y, width, height], layers }: TourSymbol): Rectangle {
  const margin = layers.some((layer) => 'lines' in layer) ? CAPTION_MARGIN : CACHE_MARGIN;
  const grown = (length: number) => Math.round(length + 2 * margin);
  return [Math.round(x - margin), Math.round(y - margin), grown(width), grown(height)];
}
