declare global {
  interface Event {
    /** Set by an element that takes a press for itself: the scrollers around it leave the gesture alone. */
    qvHandled?: boolean;
    /** The same, for a press that is claimed on its way down to the target. */
    qvHandledOnCapture?: boolean;
    /** Marks a scroller's replay of a press, a release or a click. */
    applicationEvent?: boolean;
  }
}

/**
 * A mouse event, a touch event, or a scroller's replay of either. A replay is a mouse event that may bear a touch
 * event's name and lists, so code that takes input looks for the members it needs and never at the class.
 */
export type PointerInput = Event &
  Partial<Pick<MouseEvent, 'clientX' | 'clientY' | 'pageX' | 'pageY' | 'screenX' | 'screenY' | 'button'>> &
  Partial<Pick<TouchEvent, 'touches' | 'changedTouches' | 'targetTouches'>>;

/** Whatever carries coordinates: one finger, or a mouse event. */
export type PointerPosition = Pick<PointerInput, 'clientX' | 'clientY' | 'pageX' | 'pageY' | 'screenX' | 'screenY'>;

/** The pointer that an event is about: the finger that changed, or else the mouse. */
export function changedPointer(event: PointerInput): PointerPosition {
  return event.changedTouches?.[0] ?? event.touches?.[0] ?? event;
}

/** Whether a click comes from the keyboard or from assistive technology. */
export function isPointerless(click: Event): boolean {
  // Before version 18.2, Safari's clicks name no pointer. They count its presses, as all do.
  return 'pointerType' in click ? click.pointerType === '' : click instanceof UIEvent && click.detail === 0;
}

/** How far apart two pointers are in the viewport, on the axis where they differ most. */
export function axisDistance(a: PointerPosition, b: PointerPosition): number {
  return Math.max(Math.abs((a.clientX ?? 0) - (b.clientX ?? 0)), Math.abs((a.clientY ?? 0) - (b.clientY ?? 0)));
}

/** A finger by its place among those that are down, or that changed. Without such fingers, the event itself. */
export function pointerAt(
  event: PointerInput | null | undefined,
  index = 0,
  changed = false,
): PointerPosition | undefined {
  const touches = changed ? event?.changedTouches : event?.touches;
  return touches?.length ? touches[index] : (event ?? undefined);
}
