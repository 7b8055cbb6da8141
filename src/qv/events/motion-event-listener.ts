import type { PointerInput } from 'platform/pointer';
import { type EventCallback, EventDispatcher } from 'qv/events/event-dispatcher';
import { MotionEvent } from 'qv/events/motion-event';
import { register } from 'qv/utils/register';

/** Each action's page events. Moves and releases are heard on the document, so a drag may leave the element. */
const ACTIONS = [
  { type: 'actiondown', pageTypes: ['touchstart', 'mousedown'], onDocument: false },
  { type: 'actionmove', pageTypes: ['touchmove', 'mousemove'], onDocument: true },
  { type: 'actionup', pageTypes: ['touchend', 'mouseup'], onDocument: true },
  { type: 'actioncancel', pageTypes: ['touchcancel'], onDocument: false },
];

/**
 * Turns an element's mouse and touch events into four actions. It listens to the page only for actions that have
 * listeners, and reuses one `MotionEvent` per action: copy what you want to keep.
 */
export class MotionEventListener extends EventDispatcher<MotionEvent> {
  static readonly DOWN = 'actiondown';
  static readonly MOVE = 'actionmove';
  static readonly UP = 'actionup';
  static readonly CANCEL = 'actioncancel';

  private readonly eventsByPageType = new Map<string, MotionEvent>();

  constructor(private _element?: EventTarget | null) {
    super();
    for (const { type, pageTypes } of ACTIONS) {
      const event = new MotionEvent(type);
      for (const pageType of pageTypes) this.eventsByPageType.set(pageType, event);
    }
  }

  get element(): EventTarget | null | undefined {
    return this._element;
  }

  set element(element: EventTarget | null | undefined) {
    this.syncPageListeners(() => false);
    this._element = element;
    this.syncPageListeners();
  }

  override addEventListener(
    type: string,
    callback: EventCallback<MotionEvent>,
    context?: unknown,
    useCapture?: boolean | null,
    priority?: number | null,
  ): void {
    super.addEventListener(type, callback, context, useCapture, priority);
    this.syncPageListeners();
  }

  override removeEventListener(
    type: string,
    callback: EventCallback<MotionEvent>,
    context?: unknown,
    useCapture?: boolean | null,
  ): void {
    super.removeEventListener(type, callback, context, useCapture);
    this.syncPageListeners();
  }

  handleEvent(pageEvent: PointerInput): void {
    const event = this.eventsByPageType.get(pageEvent.type);
    if (!event) return;
    event.systemEvent = pageEvent;
    this.dispatchEvent(event);
  }

  /** Removes every listener, and with them those on the page. */
  destroy(): void {
    this.removeAllListeners();
    this.syncPageListeners();
  }

  private syncPageListeners(
    isWanted = (type: string, capture: boolean) => this.listenersOf(type).some((it) => it.useCapture === capture),
  ): void {
    for (const { type, pageTypes, onDocument } of ACTIONS) {
      const target = onDocument ? document : this._element;
      for (const capture of [true, false]) {
        const operation = isWanted(type, capture) ? 'addEventListener' : 'removeEventListener';
        // Touch listeners on the document are passive by default, and could then not keep the page from scrolling.
        for (const pageType of pageTypes) target?.[operation](pageType, this, { capture, passive: false });
      }
    }
  }
}

register('qv.events.MotionEventListener', MotionEventListener);
