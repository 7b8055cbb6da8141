import type { PointerInput } from 'platform/pointer';
import type { GesturePhase } from 'qv/gestures/gesture-detector';
import { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import { MotionGestureDetector } from 'qv/gestures/motion-gesture-detector';
import type { TouchObject } from 'qv/gestures/touch-object';
import { register } from 'qv/utils/register';

/** Reports every move of a press, once for all fingers, from the moment it has left the smudge radius. */
export class DragGestureDetector extends MotionGestureDetector<GestureDragEvent> {
  /** For the owner to set: called whenever a finger lifts or is cancelled. */
  onDragEnd?: () => void;

  private isDragging = false;
  private hasNews = false;

  protected createEvent(): GestureDragEvent {
    return new GestureDragEvent();
  }

  protected override handleMoveEventForTouch(record: TouchObject, event: PointerInput, index: number): void {
    super.handleMoveEventForTouch(record, event, index);
    if (!this.hasFittingTouchCount(event) || !(this.isDragging || record.travel > this.SCROLL_SLOP)) return;
    record.eventMove = event;
    this.isDragging = true;
    this.hasNews = true;
  }

  protected handleGesture(_event: PointerInput, phase: GesturePhase): void {
    if (phase === 'move') {
      if (this.hasNews) this.dispatchEvent(this.gestureEvent);
      this.hasNews = false;
    } else if (phase === 'press') {
      if (this.touchList.size === 1) this.isDragging = false;
    } else {
      this.onDragEnd?.();
    }
  }
}

register('qv.gestures.DragGestureDetector', DragGestureDetector);
