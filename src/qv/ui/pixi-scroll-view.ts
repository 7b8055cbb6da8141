import { MOUSE_IDENTIFIER, type ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { isTextEntry } from 'qv/gestures/text-entry';
import { FocusManager } from 'qv/ui/focus-manager';
import { isWithinReach } from 'qv/ui/layers';
import { type GestureRecord, PixiGr } from 'qv/ui/pixi-gr';
import type { PixiView } from 'qv/ui/pixi-view';
import type { PixiScrollAxis } from 'qv/ui/pixiScrollClasses/pixi-scroll-axis';
import { PixiScrollSurface } from 'qv/ui/pixiScrollClasses/pixi-scroll-surface';

type PointerHook = (event: ScenePointerEvent) => void;

const INPUT_DELAY_MS = 50;
/** A pointer that has rested this long before its release has no momentum left. */
const REST_BEFORE_RELEASE_MS = 150;
/** A key or a turn of the wheel counts as a release at this velocity, which is enough to turn a page. */
const PAGE_VELOCITY = 4;
const WHEEL_HIDE_MS = 100;
/** Wheel events this close in time and in size belong to one burst. */
const WHEEL_BURST = { gapMs: 40, change: 20 };

/** Which way each key moves the content. */
const STEP_KEYS: Record<string, [dx: number, dy: number] | undefined> = {
  ArrowUp: [0, 1],
  PageUp: [0, 1],
  ArrowDown: [0, -1],
  PageDown: [0, -1],
  ArrowLeft: [1, 0],
  ArrowRight: [-1, 0],
};

/**
 * A scroll view of the scene graph. It keeps all pointer input to itself, and hands on to the views in its content
 * only taps and whatever follows a long press. Keys and the wheel reach it while the mouse is over it.
 */
export class PixiScrollView<Content extends PixiView = PixiView> extends PixiScrollSurface<Content> {
  /** When false, each gesture keeps to the axis along which it began. */
  diagonalScrollingEnabled = true;

  /** Hooks for the primary pointer. `handleUpEvent` runs before the gesture recogniser gets the event, others after. */
  handleDownEvent?: PointerHook;
  handleMouseMoveEvent?: PointerHook;
  handleTouchMoveEvent?: PointerHook;
  handleUpEvent?: PointerHook;

  /** The latest press or move of the primary pointer. */
  protected _lastEvent?: ScenePointerEvent;

  /** The pointers that are down, oldest first. That one is the primary pointer; while none is down, the mouse is. */
  private readonly pointers = new Set<number>();
  private primaryChanged = false;
  /** False while the views in the content have the pointer. */
  protected takesInput = true;
  private restedBeforeRelease = false;
  private lastWheel?: WheelEvent;
  private inputTimer?: number;
  private wheelTimer?: number;
  private windowListeners?: AbortController;

  private readonly sceneListeners = [
    ['mousedown', this.onPress],
    ['touchstart', this.onPress],
    ['mousemove', this.onMove],
    ['touchmove', this.onMove],
    ['mouseup', this.onRelease],
    ['mouseupoutside', this.onRelease],
    ['touchend', this.onRelease],
    ['touchendoutside', this.onRelease],
    ['touchcancel', this.onRelease],
    ['mouseover', this.requestFocus],
    ['mouseout', this.resignFocus],
  ] as const;

  get horizontalScrollStep(): number {
    return this.axisX.step;
  }

  set horizontalScrollStep(value: number) {
    this.axisX.step = value;
  }

  get verticalScrollStep(): number {
    return this.axisY.step;
  }

  set verticalScrollStep(value: number) {
    this.axisY.step = value;
  }

  /** Does not ask for a full render, which would snap a paging view that its owner has scrolled already. */
  override initialize(): void {
    this.recognizer
      .on(PixiGr.EVENT_TAP, (_event, record) => this.handleTap(record))
      .on(PixiGr.EVENT_DRAG, (_event, record) => this.handleDrag(record))
      .on(PixiGr.EVENT_FLING, (_event, record) => this.handleFling(record))
      .on(PixiGr.EVENT_LONG_PRESS, (_event, record) => this.handleLongPress(record));
    this.inputTimer = window.setTimeout(() => this.listen(), INPUT_DELAY_MS);
  }

  override requestFocus(): void {
    this.focusable = true;
    super.requestFocus();
  }

  /** Always permanent, so that the focus cannot fall back to a view that the mouse has left. */
  override resignFocus(): void {
    super.resignFocus(null, true);
  }

  override destroy(): this {
    clearTimeout(this.inputTimer);
    clearTimeout(this.wheelTimer);
    for (const [type, listener] of this.sceneListeners) this.displayObject.off(type, listener, this);
    this.resignFocus();
    this.windowListeners?.abort();
    return super.destroy();
  }

  handleTap(_record: GestureRecord): void {
    if (!this.takesInput) return;
    this._startAnimationIfOutOfBounds();
    this._childrenInteraction(true);
    this._simulateTap();
  }

  /** Beyond an edge the content still follows one to one; the spring acts only after the release. */
  handleDrag({ moveCount, dx, dy, ddx, ddy }: GestureRecord): void {
    if (!this.takesInput) return;
    this.forgetPages();
    this._showScrollBarWithAnimation(true);
    if (moveCount === 1) this.lockIfAsked(dx, dy);
    this._updateScrollPosition(ddx, ddy);
  }

  handleFling({ ddtn, ddxn, ddyn }: GestureRecord): void {
    const hasMomentum = ddtn > 0 && !this.restedBeforeRelease;
    this._startFlingWithVelocity(hasMomentum ? ddxn / ddtn : 0, hasMomentum ? ddyn / ddtn : 0);
  }

  handleLongPress(_record: GestureRecord): void {
    if (!this.takesInput) return;
    this._startAnimationIfOutOfBounds();
    this._childrenInteraction(true);
    if (this._lastEvent) this._dispatchPixiEvent(this._lastEvent);
  }

  handleKeyDown(event: KeyboardEvent): void {
    const step = STEP_KEYS[event.key];
    const destination = this.destinationOf(event);
    if (!step && destination === undefined) return;
    event.preventDefault();
    this._stopScroll();
    this._showScrollBarWithAnimation(true);

    const [dx, dy] = step ?? [0, 1];
    this.lockIfAsked(dx, dy);
    if (destination !== undefined) this._goToPositionWithAnimation(this.axisX.position, destination);
    else if (this._paging()) this.turnPage(dx, dy);
    else {
      this._updateScrollPosition(dx * this.axisX.step, dy * this.axisY.step, true, true);
      this._stopScroll();
    }
  }

  /** Answers whether it scrolled. */
  handleMouseWheel(event: WheelEvent): boolean {
    const { deltaX, deltaY } = event;
    const axis = Math.abs(deltaY) > Math.abs(deltaX) ? this.axisY : this.axisX;
    if (!this.focus || axis.limit === 0) return false;

    const continuesBurst = this.lastWheel !== undefined && isSameBurst(this.lastWheel, event);
    this.lastWheel = event;
    if (this._paging() && continuesBurst) return false;

    event.preventDefault();
    this._stopScroll();
    this._showScrollBarWithAnimation(true);
    if (this._paging()) {
      this.lockIfAsked(deltaX, deltaY);
      this.turnPage(deltaX < 0 ? 1 : -1, deltaY < 0 ? 1 : -1);
    } else {
      this.scrollByWheel(deltaX, deltaY);
    }
    return true;
  }

  protected override _startFlingWithVelocity(vx: number, vy: number): void {
    if (this.takesInput) super._startFlingWithVelocity(vx, vy);
  }

  protected _childrenInteraction(on: boolean): void {
    this.takesInput = !on;
    const content = this.content?.displayObject;
    if (!content) return;
    content.interactiveChildren = on;
    for (const child of content.children) child.eventMode = on ? 'static' : 'auto';
  }

  /** Delivers an event, as its current type, to what lies under its point in the content. */
  protected _dispatchPixiEvent(event: ScenePointerEvent): void {
    if (event.type === 'click') this._simulateTap();
    else if (this.content) this.renderer?.interaction.dispatch(event, this.content.displayObject);
  }

  /** A press and a release on the content, where the primary pointer last was. */
  protected _simulateTap(): void {
    const event = this._lastEvent;
    if (!event) return;
    const isMouse = event.identifier === MOUSE_IDENTIFIER;
    this._dispatchPixiEvent(event.withType(isMouse ? 'mousedown' : 'touchstart'));
    this._dispatchPixiEvent(event.withType(isMouse ? 'mouseup' : 'touchend'));
  }

  /** Locks the axis along which the pointer has moved less, and unlocks the other. */
  protected _directionalLock(dx: number, dy: number): void {
    this.axisY.locked = Math.abs(dx) > Math.abs(dy);
    this.axisX.locked = !this.axisY.locked;
  }

  private get primary(): number {
    const [oldest = MOUSE_IDENTIFIER] = this.pointers;
    return oldest;
  }

  private listen(): void {
    const { displayObject } = this;
    displayObject.eventMode = 'static';
    // Content that sticks out of the view takes no input there.
    displayObject.hitArea = { contains: (x, y) => x >= 0 && y >= 0 && x < this.pixelWidth && y < this.pixelHeight };
    for (const [type, listener] of this.sceneListeners) displayObject.on(type, listener, this);
    this.on(FocusManager.EVENT_VIEW_FOCUS, (_event, hasFocus) => this.listenToWindow(hasFocus));
    this.focusable = true;
    this.listenToWindow(this.focus);
  }

  private listenToWindow(isListening: boolean): void {
    this.windowListeners?.abort();
    if (!isListening) return;
    this.windowListeners = new AbortController();
    const options = { signal: this.windowListeners.signal, passive: false };
    window.addEventListener('keydown', (event) => this.mayTake(event) && this.handleKeyDown(event), options);
    window.addEventListener('wheel', (event) => this.mayTake(event) && this.handleMouseWheel(event), options);
  }

  /** Typing in a field elsewhere is left alone, and so are the browser's own zooming and going back. */
  private mayTake({ target, ctrlKey, altKey }: KeyboardEvent | WheelEvent): boolean {
    // The page reports no "mouseleave" for a canvas that was taken out from under the mouse.
    const isShown = !this.renderer || isWithinReach(this.renderer.view);
    return isShown && !ctrlKey && !altKey && !isTextEntry(target);
  }

  private onPress(event: ScenePointerEvent): void {
    this.pointers.add(event.identifier);
    if (event.identifier !== this.primary) return;
    this.primaryChanged = false;
    this._lastEvent = event;
    this._stopScroll();
    this.recognizer.downEvent(event);
    this.handleDownEvent?.(event);
  }

  private onMove(event: ScenePointerEvent): void {
    if (event.identifier !== this.primary) return;
    const isMouse = event.identifier === MOUSE_IDENTIFIER;
    // A finger that takes over starts a gesture of its own from where it is, so the content does not jump.
    if (this.primaryChanged) {
      this.onPress(event.withType(isMouse ? 'mousedown' : 'touchstart'));
      return;
    }
    this._lastEvent = event;
    this.recognizer.moveEvent(event);
    if (isMouse) this.handleMouseMoveEvent?.(event);
    else this.handleTouchMoveEvent?.(event);
  }

  private onRelease(event: ScenePointerEvent): void {
    const wasPrimary = event.identifier === this.primary;
    if (!this.pointers.delete(event.identifier) || !wasPrimary) return;
    this.primaryChanged = this.pointers.size > 0;
    this.restedBeforeRelease = event.timeStamp - (this._lastEvent?.timeStamp ?? 0) > REST_BEFORE_RELEASE_MS;

    this.handleUpEvent?.(event);
    if (event.type === 'touchcancel') {
      this.recognizer.cancel();
      this._startAnimationIfOutOfBounds();
    } else {
      this.recognizer.upEvent(event.withType(event.identifier === MOUSE_IDENTIFIER ? 'mouseup' : 'touchend'));
    }
    this._childrenInteraction(false);
  }

  private lockIfAsked(dx: number, dy: number): void {
    if (!this.diagonalScrollingEnabled) this._directionalLock(dx, dy);
  }

  private turnPage(signX: number, signY: number): void {
    this._goToPage(...this._getNextPage(signX * PAGE_VELOCITY, signY * PAGE_VELOCITY), true);
  }

  /** The vertical position that Home, End or the space bar leads to. */
  private destinationOf({ key, shiftKey }: KeyboardEvent): number | undefined {
    const { position, viewSize, limit } = this.axisY;
    if (key === 'Home' || (key === ' ' && shiftKey)) return 0;
    if (key === 'End') return limit;
    return key === ' ' ? Math.min(position + viewSize, limit) : undefined;
  }

  private scrollByWheel(deltaX: number, deltaY: number): void {
    if (this.wheelTimer === undefined) this.lockIfAsked(deltaX, deltaY);
    clearTimeout(this.wheelTimer);
    this.wheelTimer = window.setTimeout(() => {
      this.wheelTimer = undefined;
      this._showScrollBarWithAnimation(false);
    }, WHEEL_HIDE_MS);
    this._updateScrollPosition(wheelDistance(this.axisX, deltaX), wheelDistance(this.axisY, deltaY), true, true);
  }
}

/** How far a wheel event moves the content: whole steps, rounded up. */
function wheelDistance({ step, isBlocked }: PixiScrollAxis, delta: number): number {
  return isBlocked ? 0 : -Math.sign(delta) * Math.ceil(Math.abs(delta) / step) * step;
}

function isSameBurst(previous: WheelEvent, next: WheelEvent): boolean {
  const change = Math.abs(next.deltaY - previous.deltaY);
  return change < WHEEL_BURST.change && next.timeStamp - previous.timeStamp < WHEEL_BURST.gapMs;
}
