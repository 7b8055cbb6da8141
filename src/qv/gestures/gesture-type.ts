import { register } from 'qv/utils/register';

/** The types of gesture events. No detector raises the long press or the pinch. */
export const GestureType = {
  GESTURE_LONG_PRESSED: 'gesturelongpressed',
  GESTURE_ACTIVATE: 'taporclick',
  GESTURE_FLING: 'gesturefling',
  GESTURE_DRAG: 'gesturedrag',
  GESTURE_PINCH: 'gesturedpinch',
} as const;

register('qv.gestures.GestureType', GestureType);
