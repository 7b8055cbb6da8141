import { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';

/** Makes drawing contexts that are sharp on dense screens while their callers draw in CSS pixels. */
export class GraphicsContextFactory {
  readonly context: Canvas2DContext | undefined;

  constructor(renderingContext?: unknown) {
    if (renderingContext instanceof CanvasRenderingContext2D) this.context = new Canvas2DContext(renderingContext);
  }

  /** Gives the canvas the size, which clears it, and answers a context for it. */
  static createContext(
    canvas: HTMLCanvasElement | null | undefined,
    width: number,
    height: number,
  ): Canvas2DContext | undefined {
    if (!canvas) return undefined;
    const ratio = window.devicePixelRatio || 1;
    canvas.width = Math.round(width * ratio);
    canvas.height = Math.round(height * ratio);
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
    const { context } = new GraphicsContextFactory(canvas.getContext('2d'));
    context?.scale(ratio, ratio);
    return context;
  }

  /** Like `createContext`, but the picture stays in the top left corner, unscaled, until it is drawn again. */
  static resizeKeepingPicture(canvas: HTMLCanvasElement, width: number, height: number): Canvas2DContext | undefined {
    const copy = Object.assign(document.createElement('canvas'), { width: canvas.width, height: canvas.height });
    const hasPicture = copy.width > 0 && copy.height > 0;
    if (hasPicture) copy.getContext('2d')?.drawImage(canvas, 0, 0);

    const context = GraphicsContextFactory.createContext(canvas, width, height);
    const ratio = window.devicePixelRatio || 1;
    if (hasPicture) context?.context.drawImage(copy, 0, 0, copy.width / ratio, copy.height / ratio);
    return context;
  }
}
