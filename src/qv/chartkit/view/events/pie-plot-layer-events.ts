import type { EventType } from 'qv/events/event-source';

/** The events of a pie's wheel. A spin or a swing that a press cuts short raises no end event. */
export const PiePlotLayerEvents = {
  /** A spin or a swing has come to its end. */
  ANIMATION_END: 'PiePlotLayerAnimationEnd',
  /** The wheel has turned to this counter-clockwise angle. */
  POINTER_CHANGED: 'PiePlotLayerPointerChanged' as EventType<[angle: number]>,
  SPINNING_END: 'PiePlotLayerSpinningEnd',
  DAMPING_END: 'PiePlotLayerDampingEnd',
} as const;
