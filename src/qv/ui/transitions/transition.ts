import { $ } from 'platform/page';
import type { ElementSource } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';

/** Raised on a transition, as a page-library event, once for each time it has been played. */
export const TRANSITION_END = 'transitionEnd';

export const DEFAULT_TRANSITION_MS = 400;

/** What the navigation controller and its bar need of a transition, of whichever family. */
export interface ScreenTransition {
  fromView: unknown;
  toView: unknown;
  duration: number;
  readonly type?: string | null;
  readonly direction?: string | null;
  play(): unknown;
  reverse(): unknown;
}

export interface TransitionOptions {
  fromView?: ElementSource | null;
  toView?: ElementSource | null;
  duration?: number;
  direction?: string;
  type?: string;
}

/** Moves one view out while another comes in. It keeps no state, so it can be played again, or backwards. */
export class Transition implements ScreenTransition {
  duration: number;
  direction?: string;
  type?: string;

  private $from?: JQuery;
  private $to?: JQuery;

  constructor(options: TransitionOptions = {}) {
    this.fromView = options.fromView;
    this.toView = options.toView;
    this.duration = options.duration ?? DEFAULT_TRANSITION_MS;
    this.direction = options.direction;
    this.type = options.type;
  }

  get fromView(): JQuery | undefined {
    return this.$from;
  }

  set fromView(view: ElementSource | null | undefined) {
    this.$from = view instanceof HTMLElement ? $(view) : (view ?? undefined);
  }

  get toView(): JQuery | undefined {
    return this.$to;
  }

  set toView(view: ElementSource | null | undefined) {
    this.$to = view instanceof HTMLElement ? $(view) : (view ?? undefined);
  }

  play(_reverse = false): void {}

  reverse(): void {
    this.play(true);
  }

  protected _handleTransitionEnd(target: Transition): void {
    $(target).triggerHandler(TRANSITION_END);
  }
}

register('qv.ui.transitions.Transition', Transition);
