import { MotionEvent } from 'qv/events/motion-event';
import type { GestureDetector } from 'qv/gestures/gesture-detector';
import { GestureType } from 'qv/gestures/gesture-type';
import { register } from 'qv/utils/register';

type TapRequirements = Pick<GestureDetector, 'get_numberOfTapsRequired' | 'get_numberOfTouchesRequired'>;

/** A run of taps. Its `systemEvent`, and so its position, is that of the last press. */
export class GestureTapEvent extends MotionEvent {
  constructor(private readonly detector: TapRequirements) {
    super(GestureType.GESTURE_ACTIVATE);
  }

  get_numberOfTapsRequired(): number {
    return this.detector.get_numberOfTapsRequired();
  }

  /** Absent on a device without touch input. */
  get_numberOfTouchesRequired(): number | undefined {
    return this.deviceConfiguration.hasTouch() ? this.detector.get_numberOfTouchesRequired() : undefined;
  }
}

register('qv.gestures.GestureTapEvent', GestureTapEvent);
