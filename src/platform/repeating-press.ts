import { $ } from 'platform/page';

export interface RepeatingPressOptions {
  /** Milliseconds from the press to the first repetition. */
  delay?: number;
  /** Milliseconds between later repetitions. */
  interval?: number;
}

declare global {
  interface JQuery {
    /** Makes each element raise "press" when it is pressed, and again and again for as long as it is held. */
    repeatingPress(options?: RepeatingPressOptions): this;
  }
}

const RELEASE_TYPES = ['mouseup', 'touchend', 'touchcancel'];
/** A scroller stops releases on their way down, so they are heard before anyone else can. */
const EARLIEST = { capture: true, passive: false };

function repeatWhileHeld(element: HTMLElement, { delay = 500, interval = 100 }: RepeatingPressOptions): void {
  let timer: number | undefined;

  const press = (untilNext: number) => {
    timer = window.setTimeout(press, untilNext, interval);
    $(element).triggerHandler('press');
  };

  const release = (event: Event) => {
    // The browser would repeat a short touch as mouse events, and so as a second press.
    if (event.type === 'touchend' && event.cancelable) event.preventDefault();
    for (const type of RELEASE_TYPES) window.removeEventListener(type, release, EARLIEST);
    clearTimeout(timer);
    timer = undefined;
  };

  $(element).on('mousedown.repeatingPress touchstart.repeatingPress', (event) => {
    if (event.button || timer !== undefined) return;
    for (const type of RELEASE_TYPES) window.addEventListener(type, release, EARLIEST);
    press(delay);
  });
}

$.fn.repeatingPress = function (this: JQuery, options = {}) {
  for (const element of this.off('.repeatingPress')) repeatWhileHeld(element, options);
  return this;
};
