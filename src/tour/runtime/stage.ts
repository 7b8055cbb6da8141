import { changedPointer, type PointerInput } from 'platform/pointer';
import { displayList, matrixOf } from 'tour/runtime/display-list';
import type { MovieClip } from 'tour/runtime/movie-clip';
import { contextOf, paintSymbol, parsePath } from 'tour/runtime/painter';
import type { Instance, Pose, TourSymbol } from 'tour/runtime/symbol';

type PressListener = Instance['onPress'];

/** A press, in a symbol's units. A listening instance that is lower than `leastHeight` counts as stretched to that. */
interface Probe {
  point: DOMPoint;
  leastHeight: number;
}

/** Inside a scroller a finger gives no "mousedown", only the replay of its "touchstart". */
const PRESS_TYPES = ['mousedown', 'touchstart'];

/** In CSS pixels: the least height of what a finger can press. */
const TOUCH_TARGET = 44;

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
    const leastHeight = press.type === 'touchstart' ? (TOUCH_TARGET * canvas.height) / height : 0;
    const listener = this.listenerAt({ point, leastHeight }, root.symbol, root.currentFrame);
    if (!listener) return;
    // Keeps a touch from coming again as a mouse press.
    press.preventDefault();
    listener();
  };

  /** Looks through bitmap caches, and through shapes for which nobody listens. */
  private listenerAt(probe: Probe, symbol: TourSymbol, frame: number, owner?: PressListener): PressListener {
    const { point } = probe;
    for (const child of displayList(symbol, frame).reverse()) {
      if ('path' in child) {
        const isHit = child.fill && this.context.isPointInPath(parsePath(child.path), point.x, point.y, child.fillRule);
        if (owner && isHit) return owner;
      } else if ('instance' in child) {
        const { instance, pose } = child;
        const inside = probeInside(probe, instance, pose);
        const listener = this.listenerAt(inside, instance.symbol, child.frame, instance.onPress ?? owner);
        if (listener) return listener;
      }
    }
    return undefined;
  }
}

function probeInside(outer: Probe, { symbol, onPress }: Instance, pose: Pose): Probe {
  const point = new DOMMatrix(matrixOf(pose)).inverse().transformPoint(outer.point);
  const leastHeight = outer.leastHeight / pose.scale;
  const [, top, , height] = symbol.nominalBounds;
  if (onPress && height < leastHeight) {
    const middle = top + height / 2;
    point.y = middle + ((point.y - middle) * height) / leastHeight;
  }
  return { point, leastHeight };
}
