import { isPointerless, type PointerInput } from 'platform/pointer';
import { DeviceConfiguration } from 'qv/environment/device-configuration';
import { DragGestureDetector } from 'qv/gestures/drag-gesture-detector';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import type { GestureDetector } from 'qv/gestures/gesture-detector';
import { isTextEntry } from 'qv/gestures/text-entry';
import { DRAG_SLOP, FLING_SLOP, ScrollerEvent } from 'qv/ui/scrollerClasses/constants';
import type { Fling } from 'qv/ui/scrollerClasses/fling';
import { Gesture } from 'qv/ui/scrollerClasses/gesture';
import type { Glide } from 'qv/ui/scrollerClasses/glide';
import type { ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';
import { Wheel } from 'qv/ui/scrollerClasses/wheel';

/** The limits that the content can send up to its scroller, as translations. */
type LimitEvent = Event & Partial<Record<'scrollMinX' | 'scrollMaxX' | 'scrollMinY' | 'scrollMaxY', number>>;

const PRESS_TYPES = ['mousedown', 'touchstart'];
const RELEASE_TYPES = ['mouseup', 'touchend', 'touchcancel'];
const LIMIT_TYPES: string[] = [
  ScrollerEvent.EVENT_SCROLL_LIMIT_CHANGED_VERTICAL,
  ScrollerEvent.EVENT_SCROLL_LIMIT_CHANGED_HORIZONTAL,
];
const CAPTURE = { capture: true, passive: false };
const RIGHT_BUTTON = 2;
const DRAG_PRIORITY = 10;
const FLING_PRIORITY = 5;
/** An element of this class, and its children, keep all their pointer events. */
const GREEDY = '.greedy-pointer-events, .greedy-pointer-events > *';

/** The enabled scrollers, by their containers. */
const intakes = new WeakMap<EventTarget, Intake>();

/**
 * Decides whose each pointer event is: a field's, a greedy element's, an inner scroller's or this scroller's. What the
 * scroller takes never reaches the elements inside; they get replays once it is clear that the user isn't scrolling.
 */
export class Intake {
  private readonly device = new DeviceConfiguration().hasTouch() ? 'touch' : 'desktop';
  private readonly gesture: Gesture;
  private readonly wheel: Wheel;
  private container?: HTMLElement;
  private detectors: Pick<GestureDetector, 'destroy'>[] = [];
  /** Whether the latest press was kept from the elements inside. */
  private hasTakenPress = false;

  constructor(
    private readonly surface: ScrollSurface,
    private readonly glide: Glide,
    private readonly fling: Fling,
  ) {
    this.gesture = new Gesture(surface, glide, fling, DRAG_SLOP[this.device]);
    this.wheel = new Wheel(surface);
  }

  /** The order matters: the scroller has to hear each press and release before its detectors do. */
  attach(container: HTMLElement): void {
    this.detach();
    this.container = container;
    intakes.set(container, this);
    this.listenOnContainer('addEventListener');
    const { gesture, device } = this;
    this.detectors = [
      new DragGestureDetector(container, gesture._handleDrag, gesture, true, 1, 1, DRAG_PRIORITY, DRAG_SLOP[device]),
      new FlingGestureDetector(
        container,
        gesture._handleFling,
        gesture,
        true,
        1,
        1,
        FLING_PRIORITY,
        FLING_SLOP[device],
      ),
    ];
  }

  detach(): void {
    if (!this.container) return;
    this.listenOnContainer('removeEventListener');
    this.listenForRelease('removeEventListener');
    for (const detector of this.detectors.splice(0)) detector.destroy();
    intakes.delete(this.container);
    this.container = undefined;
    this.gesture.yieldToTarget();
  }

  destroy(): void {
    this.gesture.destroy();
    this.wheel.destroy();
    this.detach();
  }

  handleEvent(event: PointerInput): void {
    if (event.applicationEvent) return;
    if (event instanceof WheelEvent) this.onWheel(event);
    else if (PRESS_TYPES.includes(event.type)) this.onPress(event);
    else if (RELEASE_TYPES.includes(event.type)) this.onRelease(event);
    else if (LIMIT_TYPES.includes(event.type)) this.onLimits(event);
    else if (event instanceof MouseEvent) this.onClick(event);
  }

  private onPress(press: PointerInput): void {
    const isForTarget = press.button === RIGHT_BUTTON || isTextEntry(press.target) || isSpokenFor(press);
    this.hasTakenPress = !isForTarget && this.innermost(press, () => true) === this;
    if (!this.hasTakenPress) {
      this.gesture.yieldToTarget();
      return;
    }
    swallow(press);
    this.listenForRelease('addEventListener');
    if (this.glide.isBouncing) this.gesture.forget();
    else this.gesture.begin(press);
  }

  /** A release belongs to its press, wherever the pointer has got to. */
  private onRelease(release: PointerInput): void {
    this.listenForRelease('removeEventListener');
    if (this.hasTakenPress && !this.gesture.isClaimed) swallow(release);
    this.gesture.end(release);
  }

  /** A click that no pointer made, such as one from the keyboard, has had no replay and goes through. */
  private onClick(click: MouseEvent): void {
    const isReplaced = click.isTrusted && !isPointerless(click) && this.hasTakenPress && !this.gesture.isClaimed;
    if (isReplaced) swallow(click);
  }

  private onWheel(event: WheelEvent): void {
    const hasOwnScrolling = isTextEntry(event.target) && !(event.target instanceof HTMLInputElement);
    // With the control key, as in a pinch on a touchpad, the wheel zooms the page.
    if (hasOwnScrolling || event.ctrlKey || isSpokenFor(event)) return;
    if (this.innermost(event, ({ wheel }) => wheel.canTake(event)) !== this) return;
    swallow(event);
    if (this.surface.paging || this.glide.isBouncing) return;
    this.fling.stop();
    this.glide.halt();
    this.wheel.step(event);
  }

  private onLimits(event: LimitEvent): void {
    if (this.innermost(event, () => true) !== this) return;
    swallow(event);
    const isVertical = event.type === ScrollerEvent.EVENT_SCROLL_LIMIT_CHANGED_VERTICAL;
    const axis = isVertical ? this.surface.y : this.surface.x;
    axis.min = (isVertical ? event.scrollMinY : event.scrollMinX) ?? axis.min;
    axis.max = (isVertical ? event.scrollMaxY : event.scrollMaxX) ?? axis.max;
  }

  /** The enabled scroller nearest to the event's target that wants it. */
  private innermost(event: Event, wants: (intake: Intake) => boolean): Intake | undefined {
    for (const target of event.composedPath()) {
      const intake = intakes.get(target);
      if (intake && wants(intake)) return intake;
    }
    return undefined;
  }

  private listenOnContainer(operation: 'addEventListener' | 'removeEventListener'): void {
    for (const type of ['click', 'wheel', ...PRESS_TYPES]) this.container?.[operation](type, this, CAPTURE);
    for (const type of LIMIT_TYPES) this.container?.[operation](type, this);
  }

  private listenForRelease(operation: 'addEventListener' | 'removeEventListener'): void {
    for (const type of RELEASE_TYPES) document[operation](type, this, CAPTURE);
  }
}

function isSpokenFor({ target, qvHandled, qvHandledOnCapture }: Event): boolean {
  return Boolean(qvHandled || qvHandledOnCapture) || (target instanceof Element && target.matches(GREEDY));
}

function swallow(event: Event): void {
  event.stopPropagation();
  if (event.cancelable) event.preventDefault();
}
