import { type PointerInput, pointerAt } from 'platform/pointer';

declare global {
  interface Event {
    /** True for a press that must not dismiss a popover. */
    qvStopDismiss?: boolean;
  }
}

export const PRESS_EVENTS = ['mousedown', 'touchstart'] as const;

const RELEASE_EVENTS = ['mouseup', 'touchend', 'touchcancel'] as const;

/** Whether a press (its first finger, or the mouse) lies beyond the element's edges. */
export function liesOutside(press: PointerInput, element: Element): boolean {
  const { clientX = 0, clientY = 0 } = pointerAt(press) ?? press;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}

/** Keeps the end of a press from whatever has come to lie under the finger. */
export class ReleaseTrap {
  private armed?: AbortController;

  /** The next release anywhere in the window is caught before any other handler sees it. */
  arm(pressed: EventTarget): void {
    this.armed?.abort();
    this.armed = new AbortController();
    const options = { capture: true, passive: false, signal: this.armed.signal };
    // A finger's release goes to what it pressed, even when that has left the page.
    for (const place of [window, pressed]) {
      for (const type of RELEASE_EVENTS) place.addEventListener(type, this, options);
    }
  }

  handleEvent(event: Event): void {
    event.stopImmediatePropagation();
    if (event.cancelable) event.preventDefault();
    this.armed?.abort();
  }
}
