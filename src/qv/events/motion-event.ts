import { type PointerInput, pointerAt } from 'platform/pointer';
import { UIEvent } from 'qv/events/ui-event';
import { register } from 'qv/utils/register';

/**
 * A mouse or touch event behind one interface. Positions are asked for by touch index, among the fingers that are
 * down or, with `changed`, among those that changed: a lifted finger is found only there.
 */
export class MotionEvent extends UIEvent {
  systemEvent: PointerInput | null = null;

  get changedTouchIndices(): TouchList | null {
    return this.systemEvent?.changedTouches ?? null;
  }

  get_systemEvent(): PointerInput | null {
    return this.systemEvent;
  }

  set_systemEvent(event: PointerInput | null): void {
    this.systemEvent = event;
  }

  get_x(index = 0, changed = false): number | undefined {
    return pointerAt(this.systemEvent, index, changed)?.clientX;
  }

  get_y(index = 0, changed = false): number | undefined {
    return pointerAt(this.systemEvent, index, changed)?.clientY;
  }

  get_screenX(index = 0, changed = false): number | undefined {
    return pointerAt(this.systemEvent, index, changed)?.screenX;
  }

  get_screenY(index = 0, changed = false): number | undefined {
    return pointerAt(this.systemEvent, index, changed)?.screenY;
  }

  protected override get input(): PointerInput | null {
    return this.systemEvent;
  }
}

register('qv.events.MotionEvent', MotionEvent);
