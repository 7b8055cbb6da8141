import type { PointerInput } from 'platform/pointer';
import { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import { GestureType } from 'qv/gestures/gesture-type';
import { register } from 'qv/utils/register';

/** A release in mid-motion. Velocities are pixels per second, positive to the right and downwards. */
export class GestureFlingEvent extends GestureDragEvent {
  velocityX = 0;
  velocityY = 0;
  originalDownEvent?: PointerInput;
  originalMoveEvent?: PointerInput;
  originalUpEvent?: PointerInput;

  constructor() {
    super(GestureType.GESTURE_FLING);
  }

  get_velocityX(): number {
    return this.velocityX;
  }

  get_velocityY(): number {
    return this.velocityY;
  }
}

register('qv.gestures.GestureFlingEvent', GestureFlingEvent);
