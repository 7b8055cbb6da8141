import { $ } from 'platform/page';
import { DEFAULT_TRANSITION_MS, TRANSITION_END } from 'qv/ui/transitions/transition';

type Side = HTMLElement | JQuery | null | undefined;

export interface Transition2Options {
  fromView?: Side;
  toView?: Side;
  /** In milliseconds. */
  duration?: number;
  direction?: string | null;
  type?: string | null;
}

const wrap = (side: Side) => (side instanceof HTMLElement ? $(side) : (side ?? null));

/**
 * The change from one element to another. It can be kept and played backwards later, which is how stacks undo a push.
 * Its end is reported by the page-library event "transitionEnd" on this object, and then by the promise.
 */
export class Transition2 {
  duration: number;
  direction: string | null;
  type: string | null;

  private $from: JQuery | null = null;
  private $to: JQuery | null = null;

  constructor(options: Transition2Options = {}) {
    this.fromView = options.fromView;
    this.toView = options.toView;
    this.duration = options.duration ?? DEFAULT_TRANSITION_MS;
    this.direction = options.direction ?? null;
    this.type = options.type ?? null;
  }

  get fromView(): JQuery | null {
    return this.$from;
  }

  set fromView(value: Side) {
    this.$from = wrap(value);
  }

  get toView(): JQuery | null {
    return this.$to;
  }

  set toView(value: Side) {
    this.$to = wrap(value);
  }

  /** The base plays nothing, and its promise never settles. */
  play(_reverse = false): JQuery.Promise<void> {
    return $.Deferred<void>().promise();
  }

  reverse(): JQuery.Promise<void> {
    return this.play(true);
  }

  /** Subclasses call it once per play, when the incoming side has finished. */
  protected _handleTransitionEnd(transition: Transition2, deferred: JQuery.Deferred<void>): void {
    $(transition).triggerHandler(TRANSITION_END);
    deferred.resolve();
  }
}
