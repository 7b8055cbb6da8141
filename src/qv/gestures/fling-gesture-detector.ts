import type { PointerInput } from 'platform/pointer';
import type { GesturePhase } from 'qv/gestures/gesture-detector';
import { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import { MotionGestureDetector } from 'qv/gestures/motion-gesture-detector';
import type { TouchObject } from 'qv/gestures/touch-object';
import { register } from 'qv/utils/register';

/** A press that stays within the smudge radius for this long after its first move is a hold, and never a fling. */
const HOLD_MS = 300;
/** A velocity is taken over at least this long, so that two close samples cannot give a wild one. */
const MIN_SPAN_MS = 60;

/** Reports a release in mid-motion, with its velocity. The first finger to lift ends the gesture. */
export class FlingGestureDetector extends MotionGestureDetector<GestureFlingEvent> {
  private state: 'idle' | 'pressed' | 'dragging' = 'idle';
  private firstMoveTime?: number;

  protected createEvent(): GestureFlingEvent {
    return new GestureFlingEvent();
  }

  protected override handleDownEventForTouch(record: TouchObject, event: PointerInput, index: number): void {
    super.handleDownEventForTouch(record, event, index);
    record.addSample(event.timeStamp, this.FLING_SAMPLING_DURATION);
  }

  protected override handleMoveEventForTouch(record: TouchObject, event: PointerInput, index: number): void {
    if (this.state === 'idle') return;
    super.handleMoveEventForTouch(record, event, index);
    record.addSample(event.timeStamp, this.FLING_SAMPLING_DURATION);
    if (this.state === 'dragging') return;
    this.firstMoveTime ??= event.timeStamp;
    if (event.timeStamp - this.firstMoveTime >= HOLD_MS) this.state = 'idle';
    else if (record.travel > this.SCROLL_SLOP) this.state = 'dragging';
  }

  protected override handleUpEventForTouch(record: TouchObject, event: PointerInput): void {
    if (this.state === 'idle' || !this.hasFittingTouchCount(record.eventDown)) return;
    const dx = record.currMotionX - record.prevMotionXs[0];
    const dy = record.currMotionY - record.prevMotionYs[0];
    const oldest = record.prevMotionTimes[0];
    const latest = record.prevMotionTimes.at(-1) ?? oldest;
    const hasTravelled = Math.max(Math.abs(dx), Math.abs(dy)) > this.SCROLL_SLOP;
    // A pointer at rest sends no moves, so its samples still show the speed that it had before.
    const hasRested = event.timeStamp - latest > this.FLING_SAMPLING_DURATION;
    if (!hasTravelled || hasRested) return;

    const span = latest - oldest < MIN_SPAN_MS ? event.timeStamp - oldest : latest - oldest;
    const seconds = Math.max(MIN_SPAN_MS, span) / 1000;
    this.state = 'idle';
    record.eventMove = event;
    this.gestureEvent.velocityX = dx / seconds;
    this.gestureEvent.velocityY = dy / seconds;
    this.gestureEvent.originalUpEvent = event;
    this.dispatchEvent(this.gestureEvent);
  }

  protected handleGesture(event: PointerInput, phase: GesturePhase): void {
    if (phase === 'press') {
      this.state = 'pressed';
      this.firstMoveTime = undefined;
      this.gestureEvent.originalDownEvent = event;
    } else if (phase === 'move') {
      this.gestureEvent.originalMoveEvent = event;
    } else {
      this.state = 'idle';
    }
  }
}

register('qv.gestures.FlingGestureDetector', FlingGestureDetector);
