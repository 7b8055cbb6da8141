import { axisDistance, changedPointer, type PointerInput } from 'platform/pointer';
import type { EventCallback } from 'qv/events/event-dispatcher';
import { GestureDetector, type GesturePhase, touchCount } from 'qv/gestures/gesture-detector';
import { GestureTapEvent } from 'qv/gestures/gesture-tap-event';
import { register } from 'qv/utils/register';

const MAX_PRESS_MS = 250;
const MAX_FINGER_DRIFT_PX = 20;

/**
 * Reports a run of exactly so many taps, once no further tap has followed. A single-tap and a double-tap detector on
 * one element therefore never answer the same gesture.
 */
export class ActivateGestureDetector extends GestureDetector<GestureTapEvent> {
  private readonly gestureEvent = new GestureTapEvent(this);
  /** The press that is down now. */
  private press?: PointerInput;
  private tapCount = 0;
  private reportTimer?: number;

  constructor(
    element: EventTarget,
    listener: EventCallback<GestureTapEvent>,
    context?: unknown,
    useCapture = false,
    numberOfTapsRequired = 1,
    numberOfTouchesRequired = 1,
    priority = 0,
  ) {
    super(element, useCapture);
    this.numberOfTapsRequired = numberOfTapsRequired;
    this.numberOfTouchesRequired = numberOfTouchesRequired;
    this.addEventListener(this.gestureEvent.type, listener, context, useCapture, priority);
  }

  override destroy(): void {
    clearTimeout(this.reportTimer);
    super.destroy();
  }

  protected handleGesture(event: PointerInput, phase: GesturePhase): void {
    if (phase === 'move') return;
    const { press } = this;
    this.press = phase === 'press' ? event : undefined;
    if (!press) return;
    if (phase === 'release' && isTap(press, event)) {
      this.tapCount++;
      clearTimeout(this.reportTimer);
      this.reportTimer = window.setTimeout(() => this.report(press), this.TAP_TIMEOUT_THRESHOLD);
    } else if (this.reportTimer === undefined) {
      // The run was waiting for this press, which turned out to be something else.
      this.tapCount = 0;
    }
  }

  private report(press: PointerInput): void {
    this.reportTimer = undefined;
    if (this.press) return;
    const isWanted = this.tapCount === this.numberOfTapsRequired && touchCount(press) === this.numberOfTouchesRequired;
    this.tapCount = 0;
    if (!isWanted) return;
    this.gestureEvent.systemEvent = press;
    this.dispatchEvent(this.gestureEvent);
  }
}

function isTap(press: PointerInput, release: PointerInput): boolean {
  if (press.target !== release.target || release.timeStamp - press.timeStamp >= MAX_PRESS_MS) return false;
  // Of several fingers, the one that lifts first need not be the one that came down first.
  if (press.touches?.length !== 1) return true;
  return axisDistance(press.touches[0], changedPointer(release)) <= MAX_FINGER_DRIFT_PX;
}

register('qv.gestures.ActivateGestureDetector', ActivateGestureDetector);
