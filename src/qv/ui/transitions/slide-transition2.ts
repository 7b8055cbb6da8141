/*
 * Turns a direction and two views into one call of `slide`, which does the moving. The promise
 * from `play` resolves when the incoming view arrives, so a play needs one: `toView` forwards,
 * `fromView` in reverse.
 */
import { $ } from 'platform/page';
import { Direction } from 'qv/layout/direction';
import { oppositeDirection, slide } from 'qv/ui/transitions/moves';
import { Transition2, type Transition2Options } from 'qv/ui/transitions/transition2';

/** Moves the old element out and the new one in, both in the same direction. */
export class SlideTransition2 extends Transition2 {
  static readonly DIRECTION_UP = Direction.UP;
  static readonly DIRECTION_DOWN = Direction.DOWN;
  static readonly DIRECTION_LEFT = Direction.LEFT;
  static readonly DIRECTION_RIGHT = Direction.RIGHT;
  static readonly TYPE = 'slide';

  constructor(options: Transition2Options = {}) {
    super({ ...options, direction: options.direction ?? Direction.LEFT, type: SlideTransition2.TYPE });
  }

  override play(reverse = false): JQuery.Promise<void> {
    const deferred = $.Deferred<void>();
    const direction = this.direction ?? Direction.LEFT;
    const end = () => this._handleTransitionEnd(this, deferred);
    // Views and direction both swap: after a "left" slide, `toView` leaves to the right while
    // `fromView` returns from the left.
    if (reverse) slide(this.toView, this.fromView, oppositeDirection(direction), this.duration, end);
    else slide(this.fromView, this.toView, direction, this.duration, end);
    return deferred.promise();
  }
}
