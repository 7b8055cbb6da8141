import { changedPointer } from 'platform/pointer';
import type { ChartLayer } from 'qv/chartkit/view/layers/chart-layer';
import type { MotionEvent } from 'qv/events/motion-event';
import { MotionEventListener } from 'qv/events/motion-event-listener';
import { Point } from 'qv/geom/point';
import { DragGestureDetector } from 'qv/gestures/drag-gesture-detector';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import { swallowEvent } from 'qv/utils/swallow-event';

/** The longest press that is still a tap, in milliseconds. */
export const TAP_DELAY = 250;
/** How far a finger moves before it drags, in pixels. */
export const MIN_DRAG_THRESHOLD = 8;

const MAX_DRAG_TOUCHES = 5;
/** Makes the scrollers around an element leave its gestures to it. */
const GREEDY_CLASS = 'greedy-pointer-events';

function positionOf({ systemEvent }: MotionEvent): Point {
  const { clientX = NaN, clientY = NaN } = systemEvent ? changedPointer(systemEvent) : {};
  return new Point(clientX, clientY);
}

/** When it happened, which on a busy page is earlier than when it is heard. */
function timeOf({ systemEvent }: MotionEvent): number {
  return systemEvent?.timeStamp ?? performance.now();
}

function claim(event: Event | null | undefined): void {
  if (event) event.qvHandled = true;
}

/** Feeds the presses, drags, flings and taps on a chart's element to its chart layer, until it is destroyed. */
export class ChartInput {
  private readonly sources: { destroy(): unknown }[];
  private press: { position: Point; time: number } | null = null;

  constructor(
    private readonly element: HTMLElement,
    private readonly layer: ChartLayer,
  ) {
    const motion = new MotionEventListener(element);
    motion.addEventListener(MotionEventListener.DOWN, this.onPress, this, true);
    motion.addEventListener(MotionEventListener.UP, this.onRelease, this, true);
    motion.addEventListener(MotionEventListener.CANCEL, this.onCancel, this, true);
    this.sources = [
      motion,
      new DragGestureDetector(element, layer.onDrag, layer, true, 1, MAX_DRAG_TOUCHES, 0, MIN_DRAG_THRESHOLD),
      new FlingGestureDetector(element, this.onFling, this, true, 1, 1),
    ];
    element.classList.add(GREEDY_CLASS);
    element.addEventListener('click', swallowEvent);
  }

  destroy(): void {
    for (const source of this.sources) source.destroy();
    this.layer.abandonPress();
    this.element.classList.remove(GREEDY_CLASS);
    this.element.removeEventListener('click', swallowEvent);
  }

  private onPress(event: MotionEvent): void {
    this.layer.onMouseDown(event);
    claim(event.systemEvent);
    this.press = { position: positionOf(event), time: timeOf(event) };
  }

  /** Every release in the page arrives here; only one that ends a press on the chart is claimed. */
  private onRelease(event: MotionEvent): void {
    const { press } = this;
    this.press = null;
    this.layer.onMouseUp(event);
    if (!press) return;
    claim(event.systemEvent);
    const isQuick = timeOf(event) - press.time <= TAP_DELAY;
    if (isQuick && press.position.distance(positionOf(event)) < MIN_DRAG_THRESHOLD) this.layer.onTap();
  }

  private onCancel(event: MotionEvent): void {
    this.press = null;
    this.layer.onTouchCancel(event);
  }

  private onFling(event: GestureFlingEvent): void {
    this.layer.onFling(event);
    claim(event.originalDownEvent);
  }
}
