import { changedPointer, type PointerInput } from 'platform/pointer';
import { displayList, matrixOf } from 'tour/runtime/display-list';
import type { MovieClip } from 'tour/runtime/movie-clip';
import { contextOf, paintSymbol, parsePath } from 'tour/runtime/painter';
import type { Instance, TourSymbol } from 'tour/runtime/symbol';

type PressListener = Instance['onPress'];

/** Inside a scroller a finger gives no "mousedown", only the replay of its "touchstart". */
const PRESS_TYPES = ['mousedown', 'touchstart'];

/** Shows a clip on a canvas, one unit to a pixel, and passes presses on to the instances that listen. */
export class Stage {
  private readonly context: CanvasRenderingContext2D;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly root: MovieClip,
    private readonly color: string,
  ) {
    this.context = contextOf(canvas);
    for (const type of PRESS_TYPES) canvas.addEventListener(type, this.onPress);
  }

  /** Draws the clip's current frame. */
  update(): void {
    const { canvas, context, root } = this;
    context.fillStyle = this.color;
    context.fillRect(0, 0, canvas.width, canvas.height);
    paintSymbol(context, root.symbol, root.currentFrame);
  }

  private readonly onPress = (press: PointerInput): void => {
    if (press.button) return;
    const { canvas, root } = this;
    const { clientX = 0, clientY = 0 } = changedPointer(press);
    const { x, y, width, height } = canvas.getBoundingClientRect();
    const point = new DOMPoint(((clientX - x) * canvas.width) / width, ((clientY - y) * canvas.height) / height);
    const listener = this.listenerAt(point, root.symbol, root.currentFrame);
    if (!listener) return;
    // Keeps a touch from coming again as a mouse press.
    press.preventDefault();
    listener();
  };

  /** Looks through bitmap caches, and through shapes for which nobody listens. */
  private listenerAt(point: DOMPoint, symbol: TourSymbol, frame: number, owner?: PressListener): PressListener {
    for (const child of displayList(symbol, frame).reverse()) {
      if ('path' in child) {
        const isHit = child.fill && this.context.isPointInPath(parsePath(child.path), point.x, point.y, child.fillRule);
        if (owner && isHit) return owner;
      } else {
        const { instance, pose } = child;
        const inside = new DOMMatrix(matrixOf(pose)).inverse().transformPoint(point);
        const listener = this.listenerAt(inside, instance.symbol, child.frame, instance.onPress ?? owner);
        if (listener) return listener;
      }
    }
    return undefined;
  }
}
