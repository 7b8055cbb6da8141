import type { PointerInput } from 'platform/pointer';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import { Direction, Mode } from 'qv/ui/scrollerClasses/constants';
import { Drag } from 'qv/ui/scrollerClasses/drag';
import type { Fling } from 'qv/ui/scrollerClasses/fling';
import type { Glide } from 'qv/ui/scrollerClasses/glide';
import { _dispatchEventFrom, replayRelease } from 'qv/ui/scrollerClasses/replay';
import type { ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';

/** A press that has not become a drag by then is passed on to the element under it. */
const REPLAY_DELAY_MS = 25;
/** The fling detector hears a release after the scroller does; what follows a release waits for its verdict. */
const SETTLE_DELAY_MS = 20;

/**
 * The course of one press that a scroller has taken: it becomes a drag and perhaps a fling, or it is replayed to the
 * element under it, which may claim the rest for itself by marking the replay `qvHandled`.
 */
export class Gesture {
  private readonly drag: Drag;
  /** The press that is down, and its replay once there is one. */
  private press?: PointerInput;
  private replay?: PointerInput;
  /** Whether the last press was the scroller's to the end, and so may become a fling. */
  private mayFling = false;
  private isReplayDue = false;
  private pressTimer?: number;
  private settleTimer?: number;

  constructor(
    private readonly surface: ScrollSurface,
    private readonly glide: Glide,
    private readonly fling: Fling,
    dragSlop: number,
  ) {
    this.drag = new Drag(surface, glide, dragSlop);
  }

  /** Whether an element inside has claimed the latest press. */
  get isClaimed(): boolean {
    return this.replay?.qvHandled ?? false;
  }

  begin(press: PointerInput): void {
    const { surface } = this;
    this.forget();
    clearTimeout(this.settleTimer);
    this.press = press;
    this.mayFling = true;
    this.drag.begin(press);
    surface.willChange = true;
    surface.bars._nudgeScroller();
    if (surface.mode === Mode.FLING) {
      // This press is only meant to stop the content. It keeps the fling's direction and reaches no element.
      this.pressTimer = window.setTimeout(() => this.catchFling());
      return;
    }
    surface.mode = Mode.DOWN;
    surface.direction = Direction.NONE;
    this.isReplayDue = true;
    this.pressTimer = window.setTimeout(() => this.replayPress(press), REPLAY_DELAY_MS);
  }

  _handleDrag(event: GestureDragEvent): void {
    if (!this.press || this.surface.mode === Mode.TARGET_HANDLING) return;
    if (this.surface.mode === Mode.FLING) this.catchFling();
    this.drag.moveTo(event.get_endX(), event.get_endY());
  }

  _handleFling(event: GestureFlingEvent): void {
    if (this.mayFling && !this.isClaimed) this.fling._fling(event.get_velocityX(), event.get_velocityY());
  }

  end(release: PointerInput): void {
    const { surface, press, isReplayDue } = this;
    if (!press) return;
    if (surface.mode === Mode.FLING) this.catchFling();
    this.press = undefined;
    this.isReplayDue = false;
    clearTimeout(this.pressTimer);
    const wasDrag = surface.mode === Mode.DRAG;
    const wasPulled = surface.mode === Mode.OVERSCROLL;
    if (surface.mode !== Mode.TARGET_HANDLING) surface.mode = Mode.IDLE;
    this.settleTimer = window.setTimeout(() => this.settle(), SETTLE_DELAY_MS);
    if (wasDrag || this.isClaimed) return;

    surface.willChange = false;
    if (isReplayDue) _dispatchEventFrom(release.target, press, press.type);
    // A finger that only grazes the screen is no click.
    const isGraze = isReplayDue && release.touches !== undefined;
    replayRelease(release, !wasPulled && !isGraze && release.type !== 'touchcancel');
  }

  /** Leaves the pointer to an element inside, until the next press that the scroller takes. */
  yieldToTarget(): void {
    const { surface } = this;
    const wasPressed = this.press !== undefined;
    this.forget();
    if (surface.mode === Mode.FLING) return;
    surface.mode = Mode.TARGET_HANDLING;
    if (wasPressed) this.settle();
  }

  /** Drops the press, if there is one, and with it any fling that it might have become. */
  forget(): void {
    clearTimeout(this.pressTimer);
    this.press = this.replay = undefined;
    this.mayFling = this.isReplayDue = false;
  }

  destroy(): void {
    this.forget();
    clearTimeout(this.settleTimer);
  }

  private catchFling(): void {
    if (this.surface.mode !== Mode.FLING) return;
    this.fling.stop();
    this.surface.raiseStop();
  }

  private replayPress(press: PointerInput): void {
    this.isReplayDue = false;
    if (this.surface.mode !== Mode.DOWN) return;
    this.replay = _dispatchEventFrom(press.target, press, press.type);
    if (this.isClaimed) this.surface.mode = Mode.TARGET_HANDLING;
  }

  /** Brings the content to rest after a release that started no fling: back inside its limits, or onto a page. */
  private settle(): void {
    const { surface, glide } = this;
    if (surface.mode === Mode.FLING || glide.isBouncing) return;
    const isOwn = surface.mode !== Mode.TARGET_HANDLING;
    if (surface.isPastEdge) glide._bounceBackOverScrolledContent();
    else if (!glide.isRunning) this.fling.snapToPage();
    if (this.surface.mode === Mode.FLING) return;
    surface.willChange = false;
    if (!isOwn) return;
    // Every stop is announced by a start, which a press that never became a drag has not had.
    if (!this.drag.hasStarted) surface.raiseStart();
    surface.raiseStop();
  }
}
