import { axisDistance, changedPointer, isPointerless, type PointerInput } from 'platform/pointer';

/**
 * A press and release on one spot, by finger or mouse, or a button's activation from the keyboard.
 * `originalEvent` is the release.
 */
export interface TapEvent<Delegate = unknown, Data = unknown, Current = unknown, Target = unknown>
  extends JQuery.TriggeredEvent<Delegate, Data, Current, Target> {
  type: 'tap';
  pageX: number;
  pageY: number;
  clientX: number;
  clientY: number;
}

declare global {
  namespace JQuery {
    interface TypeToTriggeredEventMap<TDelegateTarget, TData, TCurrentTarget, TTarget> {
      tap: TapEvent<TDelegateTarget, TData, TCurrentTarget, TTarget>;
    }
  }
}

const TAP_SLOP_PX = 10;
/** For this long after a touch, mouse events on the same spot are the browser's echo of it. */
const ECHO_MS = 500;
const ECHO_RADIUS_PX = 25;

/**
 * Presses and releases are heard on the elements that have tap handlers, as they bubble. Inside a scroller only its
 * replays get that far, so a press that became a drag or stopped a fling is no tap.
 */
class TapRecogniser {
  private press?: PointerInput;
  private lastTouchEnd?: PointerInput;
  private lastTouchTapped = false;
  private focusBeforeTap: Element | null = null;
  private readonly answeredClicks = new WeakSet<Event>();

  constructor(private readonly $: JQueryStatic) {
    const watch = (types: string[], listener: (event: PointerInput) => void) => {
      for (const type of types) window.addEventListener(type, listener, { capture: true, passive: true });
    };
    for (const type of ['mousedown', 'mouseup']) window.addEventListener(type, this.swallowEcho, { capture: true });
    watch(['mousedown', 'touchstart', 'touchcancel'], this.forgetPress);
    watch(['mousemove', 'touchmove'], this.onMove);
    watch(['touchend'], this.noteTouchEnd);
  }

  listen(element: EventTarget, operation: 'addEventListener' | 'removeEventListener'): void {
    element[operation]('mousedown', this.onPress);
    element[operation]('touchstart', this.onPress, { passive: true, capture: false });
    element[operation]('mouseup', this.onRelease);
    element[operation]('touchend', this.onRelease);
    element[operation]('click', this.onClick);
  }

  private readonly forgetPress = (): void => {
    this.press = undefined;
  };

  private readonly onPress = (event: PointerInput): void => {
    if (!event.button && (event.touches?.length ?? 1) <= 1 && !this.isEcho(event)) this.press = event;
  };

  private readonly onMove = (event: PointerInput): void => {
    if (this.press && axisDistance(changedPointer(this.press), changedPointer(event)) > TAP_SLOP_PX) this.forgetPress();
  };

  private readonly onRelease = (event: PointerInput): void => {
    this.onMove(event);
    const pressed = this.press?.target;
    this.forgetPress();
    if (!(pressed instanceof Element)) return;
    if (event === this.lastTouchEnd) this.lastTouchTapped = true;
    this.focusBeforeTap = document.activeElement;
    // A view may render itself anew in answer to the press.
    this.raise(pressed.isConnected ? pressed : event.target, event);
  };

  private readonly onClick = (event: Event): void => {
    const isControl = event.target instanceof Element && event.target.matches('button, a[href]');
    if (!isPointerless(event) || !event.isTrusted || !isControl || this.answeredClicks.has(event)) return;
    this.answeredClicks.add(event);
    this.raise(event.target, event);
  };

  private readonly noteTouchEnd = (event: PointerInput): void => {
    if (!event.isTrusted) return;
    this.lastTouchEnd = event;
    this.lastTouchTapped = false;
  };

  /** Whatever a tap has just opened must not take the tap's echo for a new press, nor lose the focus to it. */
  private readonly swallowEcho = (event: PointerInput): void => {
    if (!this.lastTouchTapped || !this.isEcho(event)) return;
    event.stopImmediatePropagation();
    if (event.type === 'mousedown' && document.activeElement !== this.focusBeforeTap) event.preventDefault();
  };

  private isEcho(event: PointerInput): boolean {
    const touch = this.lastTouchEnd;
    if (!touch || touch.defaultPrevented || !event.isTrusted || event.touches) return false;
    return event.timeStamp - touch.timeStamp < ECHO_MS && axisDistance(changedPointer(touch), event) < ECHO_RADIUS_PX;
  }

  private raise(target: EventTarget | null, release: PointerInput): void {
    if (!(target instanceof Element) || target.closest('button:disabled, input:disabled')) return;
    const { pageX, pageY, clientX, clientY } = changedPointer(release);
    // `isSimulated` keeps a handler's `stopPropagation` from stopping the release as well.
    const tap = this.$.Event('tap', { originalEvent: release, isSimulated: true, pageX, pageY, clientX, clientY });
    this.$(target).trigger(tap);
    if (tap.isDefaultPrevented() && release.cancelable) release.preventDefault();
  }
}

/** Adds the "tap" event. It fires once per press, bubbles, and can be delegated and namespaced like any other. */
export function installTap($: JQueryStatic): void {
  const recogniser = new TapRecogniser($);
  $.event.special.tap = {
    setup() {
      if (this instanceof EventTarget) recogniser.listen(this, 'addEventListener');
    },
    teardown() {
      if (this instanceof EventTarget) recogniser.listen(this, 'removeEventListener');
    },
  };
}
