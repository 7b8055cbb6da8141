import type { Position } from 'qv/geom/point';

/** Two fingers, compared with where they came down. */
export interface Pinch {
  /** Below 1 when the fingers have closed. */
  readonly scale: number;
  /** The point between the fingers, in the page. */
  readonly center: Position;
  /** How far that point has moved. */
  readonly travel: Position;
}

/** Two fingers that merely move together never keep their distance exactly. */
const LEAST_SCALE_CHANGE = 0.1;

function spreadOf({ touches }: TouchEvent): { distance: number; center: Position } | undefined {
  if (touches.length !== 2) return undefined;
  const [a, b] = [touches[0], touches[1]];
  return {
    distance: Math.hypot(a.pageX - b.pageX, a.pageY - b.pageY),
    center: { x: (a.pageX + b.pageX) / 2, y: (a.pageY + b.pageY) / 2 },
  };
}

/** Reports every move of two fingers that have clearly opened or closed. It hears them before any scroller inside does. */
export class PinchGestureDetector {
  private readonly listeners = new AbortController();
  private start?: ReturnType<typeof spreadOf>;

  constructor(
    element: HTMLElement,
    private readonly onPinch: (pinch: Pinch) => void,
  ) {
    const options = { capture: true, passive: true, signal: this.listeners.signal };
    element.addEventListener('touchstart', this.onPress, options);
    element.addEventListener('touchmove', this.onMove, options);
  }

  destroy(): void {
    this.listeners.abort();
  }

  private readonly onPress = (event: TouchEvent): void => {
    if (!event.applicationEvent) this.start = spreadOf(event);
  };

  private readonly onMove = (event: TouchEvent): void => {
    const { start } = this;
    const now = start && spreadOf(event);
    if (!now) return;
    const scale = now.distance / start.distance;
    if (Math.abs(scale - 1) < LEAST_SCALE_CHANGE) return;
    const { center } = now;
    this.onPinch({ scale, center, travel: { x: center.x - start.center.x, y: center.y - start.center.y } });
  };
}
