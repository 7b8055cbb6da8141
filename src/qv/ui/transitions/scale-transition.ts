import { $, transition } from 'platform/page';
import { blockInput } from 'qv/ui/navigationClasses/input-block';
import { oppositeDirection } from 'qv/ui/transitions/moves';
import { Transition2, type Transition2Options } from 'qv/ui/transitions/transition2';

/** A property's value at the start, its value at the end, and the easing between them. */
type Course = [start: number, end: number, easing: string];
type Zoom = Record<'scale' | 'opacity', Course>;

const ZOOMS: Record<'up' | 'down', { from: Zoom; to: Zoom }> = {
  up: {
    from: { scale: [1, 0, 'ease'], opacity: [1, 0, 'ease-in'] },
    to: { scale: [0, 1, 'ease'], opacity: [0, 1, 'ease-out'] },
  },
  down: {
    from: { scale: [1, 2, 'ease-in'], opacity: [1, 0, 'ease'] },
    to: { scale: [0, 1, 'ease-out'], opacity: [1, 1, 'ease'] },
  },
};

/** Zooms one screen away and the next one in. Played in reverse it changes its direction, but not its views. */
export class ScaleTransition extends Transition2 {
  static readonly TYPE = 'scale';
  static readonly DIRECTION_SCALE_IN = 'up';
  static readonly DIRECTION_SCALE_OUT = 'down';
  static readonly DEFAULT_DURATION = 500;
  static readonly FROM_DELAY = 50;
  static readonly TO_DELAY = 100;
  static readonly END_HANDLER_BUFFER = 50;

  constructor(options: Transition2Options = {}) {
    super({
      ...options,
      duration: options.duration || ScaleTransition.DEFAULT_DURATION,
      direction: options.direction ?? ScaleTransition.DIRECTION_SCALE_IN,
      type: ScaleTransition.TYPE,
    });
  }

  override play(reverse = false): JQuery.Promise<void> {
    const { FROM_DELAY, TO_DELAY, END_HANDLER_BUFFER, DIRECTION_SCALE_OUT } = ScaleTransition;
    const { fromView, toView, duration } = this;
    const direction = reverse ? oppositeDirection(this.direction ?? '') : this.direction;
    const { from, to } = direction === DIRECTION_SCALE_OUT ? ZOOMS.down : ZOOMS.up;
    // A second tap on what has opened a screen is not meant for that screen. Whoever comes back knows what is there.
    const unblock = toView && direction !== DIRECTION_SCALE_OUT ? blockInput(toView) : undefined;
    if (fromView) zoom(fromView, from, FROM_DELAY, duration);
    if (toView) zoom(toView, to, TO_DELAY, duration);

    const deferred = $.Deferred<void>();
    const end = () => {
      // Even a scale of 1 would keep the screen on a layer of its own.
      toView?.css('transform', '');
      unblock?.();
      this._handleTransitionEnd(this, deferred);
    };
    setTimeout(end, TO_DELAY + duration + END_HANDLER_BUFFER);
    return deferred.promise();
  }
}

function zoom($view: JQuery, courses: Zoom, delay: number, duration: number): void {
  transition($view, { scale: courses.scale[0], opacity: courses.opacity[0] }, { duration: 0 });
  setTimeout(() => {
    for (const [name, [, end, easing]] of Object.entries(courses)) {
      transition($view, { [name]: end }, { duration, easing });
    }
  }, delay);
}
