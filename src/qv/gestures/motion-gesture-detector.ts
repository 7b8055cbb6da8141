import { type PointerInput, pointerAt } from 'platform/pointer';
import type { EventCallback } from 'qv/events/event-dispatcher';
import { GestureDetector, touchCount } from 'qv/gestures/gesture-detector';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import type { TouchObject } from 'qv/gestures/touch-object';

/** What the drag and the fling detector share: one reused event, and a range of finger counts that they answer to. */
export abstract class MotionGestureDetector<E extends GestureDragEvent> extends GestureDetector<E> {
  protected readonly gestureEvent: E;

  /** The listener reads the event during its call, and doesn't keep it. */
  constructor(
    element: EventTarget,
    listener: EventCallback<E>,
    context?: unknown,
    useCapture = false,
    private minimumNumberOfTouches = 1,
    private maximumNumberOfTouches = 1,
    priority = 0,
    smudgeRadius?: number,
  ) {
    super(element, useCapture, smudgeRadius);
    this.gestureEvent = this.createEvent();
    this.gestureEvent.touchList = this.touchList;
    this.gestureEvent.touchListMap = this.touchListMap;
    this.addEventListener(this.gestureEvent.type, listener, context, useCapture, priority);
  }

  get_minimumNumberOfTouches(): number {
    return this.minimumNumberOfTouches;
  }

  set_minimumNumberOfTouches(count: number): void {
    this.minimumNumberOfTouches = count;
  }

  get_maximumNumberOfTouches(): number {
    return this.maximumNumberOfTouches;
  }

  set_maximumNumberOfTouches(count: number): void {
    this.maximumNumberOfTouches = count;
  }

  protected abstract createEvent(): E;

  protected hasFittingTouchCount(event?: PointerInput): boolean {
    const count = touchCount(event);
    return count >= this.minimumNumberOfTouches && count <= this.maximumNumberOfTouches;
  }

  protected override handleDownEventForTouch(record: TouchObject, event: PointerInput, index: number): void {
    record.pressAt(pointerAt(event, index) ?? event, event);
    this.gestureEvent.srcElement = event.target;
  }

  protected override handleMoveEventForTouch(record: TouchObject, event: PointerInput, index: number): void {
    // A finger that came down elsewhere shows up first in a move.
    if (record.isTouchingSurface) record.moveTo(pointerAt(event, index) ?? event);
    else record.pressAt(pointerAt(event, index) ?? event, event);
  }
}
