import { $ } from 'platform/page';
import { Direction } from 'qv/layout/direction';
import { oppositeDirection, slide } from 'qv/ui/transitions/moves';
import { Transition, type TransitionOptions } from 'qv/ui/transitions/transition';
import { register } from 'qv/utils/register';

/** The incoming view pushes the outgoing one aside. The outgoing one ends transparent, for its owner to hide. */
export class SlideTransition extends Transition {
  static readonly TYPE = 'slide';
  static readonly DIRECTION_LEFT = Direction.LEFT;
  static readonly DIRECTION_RIGHT = Direction.RIGHT;
  static readonly DIRECTION_UP = Direction.UP;
  static readonly DIRECTION_DOWN = Direction.DOWN;

  constructor(options: TransitionOptions = {}) {
    super({ ...options, direction: options.direction ?? Direction.LEFT, type: SlideTransition.TYPE });
  }

  override play(reverse = false): void {
    const direction = this.direction ?? Direction.LEFT;
    const end = () => this._handleTransitionEnd(this);
    if (reverse) slide(this.toView, this.fromView, oppositeDirection(direction), this.duration, end);
    else slide(this.fromView, this.toView, direction, this.duration, end);
  }

  /** Takes an element back from wherever a slide left it. */
  _removeTransition(element: HTMLElement | JQuery): void {
    $(element).css('transform', '');
  }
}

register('qv.ui.transitions.SlideTransition', SlideTransition);
