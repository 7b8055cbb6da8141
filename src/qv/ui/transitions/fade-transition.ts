/*
 * Runs two opacity fades side by side over one duration, and `play` hands back a promise tied to
 * the fade of `toView`. When that fade completes, the end event is raised and the promise
 * resolves.
 */
import { $ } from 'platform/page';
import { fade } from 'qv/ui/transitions/moves';
import { Transition2, type Transition2Options } from 'qv/ui/transitions/transition2';
import { register } from 'qv/utils/register';

/** Cross-fades: "in" brings `toView` up and takes `fromView` away; "out" does the opposite. */
export class FadeTransition extends Transition2 {
  static readonly DIRECTION_FADE_IN = 'in';
  static readonly DIRECTION_FADE_OUT = 'out';
  static readonly TYPE = 'fade';

  constructor(options: Transition2Options = {}) {
    super({ ...options, direction: options.direction ?? FadeTransition.DIRECTION_FADE_IN, type: FadeTransition.TYPE });
  }

  override play(reverse = false): JQuery.Promise<void> {
    const deferred = $.Deferred<void>();
    // Reversing flips the direction while both views keep their roles: "in" played backwards takes
    // `toView` from 1 to 0.
    const fadesOut =
      this.direction === (reverse ? FadeTransition.DIRECTION_FADE_IN : FadeTransition.DIRECTION_FADE_OUT);
    fade(this.fromView, fadesOut ? 1 : 0, this.duration);
    fade(this.toView, fadesOut ? 0 : 1, this.duration, () => this._handleTransitionEnd(this, deferred));
    return deferred.promise();
  }
}

register('qv.ui.transitions.FadeTransition', FadeTransition);
