import 'platform/orphaned-touches';
import type { PointerInput } from 'platform/pointer';
import { DeviceConfiguration } from 'qv/environment/device-configuration';
import type { Event } from 'qv/events/event';
import { EventDispatcher } from 'qv/events/event-dispatcher';
import { isTextEntry } from 'qv/gestures/text-entry';
import { type TouchId, TouchObject } from 'qv/gestures/touch-object';
import { register } from 'qv/utils/register';

export type GesturePhase = 'press' | 'move' | 'release' | 'cancel';

const PHASES: Record<string, GesturePhase> = {
  mousedown: 'press',
  touchstart: 'press',
  mousemove: 'move',
  touchmove: 'move',
  mouseup: 'release',
  touchend: 'release',
  touchcancel: 'cancel',
};
const PRESS_TYPES = Object.keys(PHASES).filter((type) => PHASES[type] === 'press');
const FOLLOWING_TYPES = Object.keys(PHASES).filter((type) => PHASES[type] !== 'press');

const MOUSE_ID = 'desktopId';
const POOL_SIZE = 10;

/** How many fingers an event has on the surface; the mouse counts as one. */
export function touchCount(event?: PointerInput): number {
  return event?.touches?.length ?? 1;
}

/**
 * Base of the detectors: it hears presses on one element, follows them on the document and keeps a record per finger.
 * It stops no event. Durations come from the events' own time stamps, so a busy page doesn't distort a gesture.
 */
export abstract class GestureDetector<E extends Event = Event> extends EventDispatcher<E> {
  /** The travel, in pixels, below which a press has not moved. */
  readonly SCROLL_SLOP: number;
  /** How long the tap detector waits for a further tap, in milliseconds. */
  TAP_TIMEOUT_THRESHOLD = 250;
  /** A fling's velocity is that of its last so many milliseconds. */
  readonly FLING_SAMPLING_DURATION = 120;

  protected readonly touchList = new Map<TouchId, TouchObject>();
  /** The identifiers in order of first contact. */
  protected readonly touchListMap: TouchId[] = [];
  protected numberOfTapsRequired = 1;
  protected numberOfTouchesRequired = 1;

  private readonly pool = Array.from({ length: POOL_SIZE }, () => new TouchObject());
  private readonly isAndroid = new DeviceConfiguration()._isAndroid();
  private readonly listenerOptions: AddEventListenerOptions;
  /** The press that the detector is following on the document. */
  private followed?: PointerInput;

  /** The smudge radius counts on touch devices only. */
  constructor(
    private readonly element: EventTarget,
    useCapture = false,
    smudgeRadius?: number,
  ) {
    super();
    this.SCROLL_SLOP = (new DeviceConfiguration().hasTouch() && smudgeRadius) || 1;
    this.listenerOptions = { capture: useCapture, passive: false };
    for (const type of PRESS_TYPES) element.addEventListener(type, this, this.listenerOptions);
  }

  get_numberOfTapsRequired(): number {
    return this.numberOfTapsRequired;
  }

  set_numberOfTapsRequired(count: number): void {
    this.numberOfTapsRequired = count;
  }

  get_numberOfTouchesRequired(): number {
    return this.numberOfTouchesRequired;
  }

  set_numberOfTouchesRequired(count: number): void {
    this.numberOfTouchesRequired = count;
  }

  set_tapMinimumDuration(milliseconds: number): void {
    this.TAP_TIMEOUT_THRESHOLD = milliseconds;
  }

  handleEvent(event: PointerInput): void {
    // A detector that heard the real press has no use for a scroller's replays of the same gesture.
    if (event.applicationEvent && this.followed && !this.followed.applicationEvent) return;
    // The mouse's other buttons make no gestures, and end none.
    if (event.button) return;
    const phase = isMissedRelease(event, this.followed) ? 'cancel' : PHASES[event.type];
    if (isTextEntry(event.target)) {
      if (phase === 'press') return;
    } else if ((this.isAndroid || event.touches) && event.cancelable) {
      // This keeps the web view from scrolling by itself, and from repeating a touch as mouse events.
      event.preventDefault();
    }

    if (phase === 'press') {
      this.freeLiftedTouches(event);
      this.follow(event);
      this.forEachTouch(event, this.handleDownEventForTouch);
    } else if (phase === 'move') {
      this.forEachTouch(event, this.handleMoveEventForTouch);
    } else {
      if (phase === 'release') this.reportRelease(event);
      this.freeLiftedTouches(event);
      if (this.touchList.size === 0) this.follow(undefined);
    }
    this.handleGesture(event, phase);
  }

  destroy(): void {
    for (const type of PRESS_TYPES) this.element.removeEventListener(type, this, this.listenerOptions);
    this.follow(undefined);
    this.removeAllListeners();
  }

  /** Called for every event, after the per-touch hooks. */
  protected abstract handleGesture(event: PointerInput, phase: GesturePhase): void;

  /** A detector without these hooks keeps no records. */
  protected handleDownEventForTouch?(record: TouchObject, event: PointerInput, index: number): void;
  protected handleMoveEventForTouch?(record: TouchObject, event: PointerInput, index: number): void;
  /** Called for every record at each release, also for fingers that stay down. */
  protected handleUpEventForTouch?(record: TouchObject, event: PointerInput, index: number): void;

  private follow(press: PointerInput | undefined): void {
    this.followed = press;
    const operation = press ? 'addEventListener' : 'removeEventListener';
    for (const type of FOLLOWING_TYPES) document[operation](type, this, this.listenerOptions);
  }

  private forEachTouch(event: PointerInput, hook: GestureDetector['handleDownEventForTouch']): void {
    if (!hook) return;
    for (let index = 0; index < touchCount(event); index++) {
      hook.call(this, this.recordFor(event.touches?.[index].identifier ?? MOUSE_ID, index), event, index);
    }
  }

  private recordFor(id: TouchId, index: number): TouchObject {
    let record = this.touchList.get(id);
    if (!record) {
      record = this.pool.pop() ?? new TouchObject();
      record.touchIndex = index;
      this.touchList.set(id, record);
      this.touchListMap.push(id);
    }
    return record;
  }

  private reportRelease(event: PointerInput): void {
    for (const record of this.touchList.values()) this.handleUpEventForTouch?.(record, event, record.touchIndex);
  }

  private freeLiftedTouches({ touches }: PointerInput): void {
    for (const [id, record] of this.touchList) {
      if (touches && Array.from(touches).some(({ identifier }) => identifier === id)) continue;
      record.isTouchingSurface = false;
      this.pool.push(record);
      this.touchList.delete(id);
      this.touchListMap.splice(this.touchListMap.indexOf(id), 1);
    }
  }
}

/** A scroller keeps the release of its drags to itself; the mouse then shows up with no button held. */
function isMissedRelease(event: PointerInput, press?: PointerInput): boolean {
  return event.type === 'mousemove' && event.isTrusted && !press?.touches && Reflect.get(event, 'buttons') === 0;
}

register('qv.gestures.GestureDetector', GestureDetector);
