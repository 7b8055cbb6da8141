import type { DisplayObject, IPointData, Rectangle } from 'pixi.js-legacy';
import { hitTest } from 'platform/scene/hit-test';
import { MOUSE_IDENTIFIER, ScenePointerEvent, type ScenePointerType } from 'platform/scene/scene-pointer-event';

const MOUSE = {
  press: 'mousedown',
  move: 'mousemove',
  release: 'mouseup',
  outside: 'mouseupoutside',
  tap: 'click',
} as const;
const TOUCH = {
  press: 'touchstart',
  move: 'touchmove',
  release: 'touchend',
  outside: 'touchendoutside',
  tap: 'tap',
} as const;

const PRESS_TYPES = [MOUSE.press, TOUCH.press];
/** A press is followed on the window, wherever the pointer goes and whoever stops its events. */
const FOLLOW_TYPES = [MOUSE.move, MOUSE.release, TOUCH.move, TOUCH.release, 'touchcancel'] as const;

const NOWHERE = { x: -1, y: -1 };
const UNDELIVERED = { target: undefined, propagationStopped: false };

/** How long after a touch a browser may still repeat it as mouse events. */
const TOUCH_ECHO_MS = 700;

/** An event that tells whether a touch screen caused it, as Chromium's do. */
type SourcedEvent = MouseEvent & { sourceCapabilities?: { firesTouchEvents: boolean } | null };

/**
 * Delivers a canvas's mouse and touch input to the interactive display objects of a stage, from the innermost outwards.
 *
 * An object that took a press gets that pointer's moves wherever they go, and then exactly one of "mouseup" and
 * "mouseupoutside" ("touchend", "touchendoutside"). A release over it adds "click" for the mouse or "tap" for a finger.
 */
export class SceneInput {
  /** By pointer, the objects that took its press. */
  private readonly pressed = new Map<number, Set<DisplayObject>>();
  /** By pointer, the one event that all moves of its press share. */
  private readonly moves = new Map<number, ScenePointerEvent>();
  /** Where the canvas was last seen in the window. The moves of a press go by it, so that they read no layout. */
  private box?: DOMRect;
  private hovered: DisplayObject[] = [];
  private canvas?: HTMLCanvasElement;
  private canvasListeners?: AbortController;
  private windowListeners?: AbortController;
  private lastTouchTime = Number.NEGATIVE_INFINITY;

  /** @param screen answers the renderer's size in its own coordinates. */
  constructor(
    private readonly stage: DisplayObject,
    private readonly screen: () => Pick<Rectangle, 'width' | 'height'>,
  ) {}

  /** Listens to this canvas, and no longer to the previous one. */
  setTargetElement(canvas: HTMLCanvasElement | undefined): void {
    if (canvas === this.canvas) return;
    this.canvasListeners?.abort();
    this.canvas = canvas;
    this.box = undefined;
    this.pressed.clear();
    this.hover([], new ScenePointerEvent('mouseout', MOUSE_IDENTIFIER, NOWHERE));
    this.followPresses();
    if (!canvas) return;

    this.canvasListeners = new AbortController();
    const options = { signal: this.canvasListeners.signal, passive: false };
    canvas.style.touchAction = 'none';
    for (const type of PRESS_TYPES) canvas.addEventListener(type, (event) => this.receive(type, event), options);
    canvas.addEventListener('mousemove', (event) => this.windowListeners || this.receive('mousemove', event), options);
    canvas.addEventListener('mouseleave', (event) => this.receive('mouseout', event), options);
    canvas.addEventListener('wheel', (event) => this.windowListeners || this.hoverUnder(event), options);
  }

  /**
   * Delivers a press, move or release to what lies under its point within `root`. The event's current type decides,
   * so a container can replay an event that it kept as another kind.
   */
  dispatch(event: ScenePointerEvent, root = this.stage): void {
    const types = event.type.startsWith('touch') ? TOUCH : MOUSE;
    const path = this.isOnScreen(event.global) ? hitTest(root, event.global) : [];
    if (event.type === types.press) {
      this.press(event, types.press, path, root);
    } else if (event.type === types.move) {
      if (types === MOUSE && root === this.stage) this.hover(path, event);
      // A replayed move gets a copy, since the original may still be on its way outwards.
      const move = root === this.stage ? event : event.withType(types.move);
      Object.assign(move, UNDELIVERED);
      emit(new Set([...this.pressedWithin(root, event), ...path]), move);
    } else if (event.type === types.release) {
      const pressed = this.takePressed(root, event);
      emit(path, event.withType(types.release));
      emit(
        pressed.filter((object) => !path.includes(object)),
        event.withType(types.outside),
      );
      emit(
        path.filter((object) => pressed.includes(object)),
        event.withType(types.tap),
      );
    }
    this.followPresses();
  }

  private press(event: ScenePointerEvent, type: ScenePointerType, path: DisplayObject[], root: DisplayObject): void {
    // A replayed press adds to the real one, whose takers lie further out.
    const earlier = root === this.stage ? [] : (this.pressed.get(event.identifier) ?? []);
    if (path.length > 0) this.pressed.set(event.identifier, new Set([...path, ...earlier]));
    emit(path, event.withType(type));
  }

  private cancel(event: ScenePointerEvent): void {
    const pressed = this.takePressed(this.stage, event);
    emit(pressed, event);
    emit(pressed, event.withType(TOUCH.outside));
    this.followPresses();
  }

  /** The end of a touch never reaches the window if the canvas left the page meanwhile. */
  private cancelLostTouches({ touches }: TouchEvent): void {
    const present = [MOUSE_IDENTIFIER, ...Array.from(touches, (touch) => touch.identifier)];
    for (const identifier of this.pressed.keys()) {
      if (!present.includes(identifier)) this.cancel(new ScenePointerEvent('touchcancel', identifier, NOWHERE));
    }
  }

  private hover(path: DisplayObject[], event: ScenePointerEvent): void {
    const previous = this.hovered;
    this.hovered = path;
    const left = previous.filter((object) => !path.includes(object));
    const entered = path.filter((object) => !previous.includes(object));
    if (left.length > 0) emit(left, event.withType('mouseout'));
    // Outermost first, so that the innermost is the last to ask for the focus.
    if (entered.length > 0) emit(entered.reverse(), event.withType('mouseover'));
    if (this.canvas) this.canvas.style.cursor = path.find((object) => object.cursor)?.cursor ?? '';
  }

  /** What appears under a resting mouse hears of no move. So it is told before the wheel reaches the window. */
  private hoverUnder(wheelEvent: WheelEvent): void {
    for (const event of this.translate('mousemove', wheelEvent)) {
      this.hover(this.isOnScreen(event.global) ? hitTest(this.stage, event.global) : [], event);
    }
  }

  private receive(type: ScenePointerType, nativeEvent: MouseEvent | TouchEvent): void {
    if (type === TOUCH.press && nativeEvent.isTrusted && 'touches' in nativeEvent) this.cancelLostTouches(nativeEvent);
    for (const event of this.translate(type, nativeEvent)) {
      if (type === 'mouseout') this.hover([], event);
      else if (type === 'touchcancel') this.cancel(event);
      else if (type === MOUSE.release || type === TOUCH.release || type === TOUCH.move) {
        if (this.pressed.has(event.identifier)) this.dispatch(event);
      } else this.dispatch(event);
    }
  }

  /** One event for each pointer that the page's event speaks of. */
  private translate(type: ScenePointerType, nativeEvent: MouseEvent | TouchEvent): ScenePointerEvent[] {
    const { canvas } = this;
    if (!canvas) return [];
    const isDrag = (type === MOUSE.move || type === TOUCH.move) && this.pressed.size > 0;
    const box = (isDrag && this.box) || canvas.getBoundingClientRect();
    this.box = box;
    const { width, height } = this.screen();
    return this.pointersOf(type, nativeEvent).map(({ identifier, clientX, clientY }) => {
      const event = (isDrag && this.moves.get(identifier)) || new ScenePointerEvent(type, identifier, NOWHERE);
      if (isDrag && this.pressed.has(identifier)) this.moves.set(identifier, event);
      else this.moves.delete(identifier);
      event.renew(nativeEvent);
      event.type = type;
      event.global.set(((clientX - box.left) * width) / box.width, ((clientY - box.top) * height) / box.height);
      event.client.set(clientX, clientY);
      return event;
    });
  }

  private pointersOf(
    type: string,
    event: MouseEvent | TouchEvent,
  ): Pick<Touch, 'identifier' | 'clientX' | 'clientY'>[] {
    if (type.startsWith('touch')) {
      this.lastTouchTime = event.timeStamp;
      return 'changedTouches' in event ? Array.from(event.changedTouches) : [];
    }
    if (!(event instanceof MouseEvent) || event.button !== 0 || this.echoesTouch(event)) return [];
    return [{ identifier: MOUSE_IDENTIFIER, clientX: event.clientX, clientY: event.clientY }];
  }

  private echoesTouch({ isTrusted, sourceCapabilities, timeStamp }: SourcedEvent): boolean {
    return isTrusted && (sourceCapabilities?.firesTouchEvents ?? timeStamp - this.lastTouchTime < TOUCH_ECHO_MS);
  }

  private isOnScreen({ x, y }: IPointData): boolean {
    const { width, height } = this.screen();
    return x >= 0 && y >= 0 && x < width && y < height;
  }

  private pressedWithin(root: DisplayObject, { identifier }: ScenePointerEvent): DisplayObject[] {
    const pressed = [...(this.pressed.get(identifier) ?? [])];
    return root === this.stage ? pressed : pressed.filter((object) => isWithin(object, root));
  }

  private takePressed(root: DisplayObject, event: ScenePointerEvent): DisplayObject[] {
    const taken = this.pressedWithin(root, event);
    const pressed = this.pressed.get(event.identifier);
    for (const object of taken) pressed?.delete(object);
    if (pressed?.size === 0) this.pressed.delete(event.identifier);
    return taken;
  }

  /** The window is listened to only while something is pressed. */
  private followPresses(): void {
    if (this.pressed.size === 0) {
      this.windowListeners?.abort();
      this.windowListeners = undefined;
      this.moves.clear();
    } else if (!this.windowListeners) {
      this.windowListeners = new AbortController();
      const options = { signal: this.windowListeners.signal, capture: true, passive: false };
      for (const type of FOLLOW_TYPES) window.addEventListener(type, (event) => this.receive(type, event), options);
      for (const type of ['resize', 'scroll']) window.addEventListener(type, () => (this.box = undefined), options);
    }
  }
}

function isWithin(object: DisplayObject | null, root: DisplayObject): boolean {
  return object !== null && (object === root || isWithin(object.parent, root));
}

function emit(objects: Iterable<DisplayObject>, event: ScenePointerEvent): void {
  // A handler may change the event's type in order to replay it.
  const { type } = event;
  for (const object of objects) {
    if (event.propagationStopped) return;
    event.target ??= object;
    event.currentTarget = object;
    object.emit(type, event);
  }
}
