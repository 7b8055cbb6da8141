import { ScrollInterpolator } from 'qv/ui/scroll-interpolator';
import { Direction, FLING_VELOCITY, Mode, ScrollerEvent } from 'qv/ui/scrollerClasses/constants';
import type { Glide } from 'qv/ui/scrollerClasses/glide';
import type { ScrollAxis } from 'qv/ui/scrollerClasses/scroll-axis';
import type { FrameOptions, ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';

const STEP_MS = 10;
/** A snapping fling starts at the speed of one page in this many seconds. */
const PAGE_SECONDS = 0.3;
/** Added to the speed of a snap that no drag has led, in pixels per second. */
const SNAP_BASE_SPEED = 300;
/** A fling from past an edge that wouldn't be back inside within this many seconds gives way to a bounce. */
const RETURN_SECONDS = 0.8;

const withSignOf = (velocity: number, speed: number) => (velocity > 0 ? speed : -speed);

/** The motion that goes on after a release: coasting, and the run to a page. Velocities are pixels per second. */
export class Fling {
  needVelocity = false;

  private readonly interpolator = new ScrollInterpolator();
  private options: FrameOptions = {};
  private timer?: number;
  /** Whether something has stopped the fling, as opposed to its running out of speed. */
  private wasStopped = false;

  constructor(
    private readonly surface: ScrollSurface,
    private readonly glide: Glide,
  ) {}

  /** Starts from the velocity of a release, unless that goes across a locked direction or further past an edge. */
  _fling(velocityX: number, velocityY: number): void {
    const { surface } = this;
    const { x, y } = surface;
    const axis = Math.abs(velocityX) > Math.abs(velocityY) ? x : y;
    if (!surface.allows(axis)) return;
    if (surface.diagonal && !surface.paging && !surface.snaps) {
      this.launch(axis, velocityX, velocityY);
    } else if (surface.direction === Direction.HORIZONTAL) {
      this.launch(axis, this.adjust(x, velocityX, axis === x), 0);
    } else {
      this.launch(axis, 0, this.adjust(y, velocityY, axis === y));
    }
  }

  /** Runs on to the neighbouring page if the content is more than halfway there, and otherwise back. */
  snapToPage(): void {
    const { surface } = this;
    const axis = [surface.y, surface.x].find((it) => it.snaps && it.pageOffset !== 0 && surface.allows(it));
    if (!axis) return;
    const { pageOffset, viewPort } = axis;
    const isReturning = Math.abs(pageOffset) <= Math.floor(viewPort / 2);
    const isLed = !surface.directionLocked || surface.direction === axis.direction;
    const speed = isLed ? viewPort / PAGE_SECONDS : Math.abs(pageOffset) / PAGE_SECONDS + SNAP_BASE_SPEED;
    const velocity = withSignOf(isReturning ? pageOffset : -pageOffset, speed);
    this.launch(axis, axis === surface.x ? velocity : 0, axis === surface.y ? velocity : 0, isReturning);
  }

  /** The loop's next step finds the fling over, and reports that. */
  stop(): void {
    if (this.surface.mode === Mode.FLING) this.surface.mode = Mode.IDLE;
    this.interpolator.stopInterpolator();
    this.wasStopped = true;
  }

  destroy(): void {
    clearTimeout(this.timer);
  }

  /** The velocity along the one axis that a fling keeps to: the paging speed where it snaps, and within bounds. */
  private adjust(axis: ScrollAxis, velocity: number, isLeading: boolean): number {
    const { diagonal, directionLocked, direction } = this.surface;
    const speed = Math.abs(velocity);
    const isCurrent = direction === axis.direction;
    let adjusted = velocity;
    if (axis.snaps && (!directionLocked || isCurrent)) {
      const counts = diagonal ? speed > FLING_VELOCITY.min : isLeading;
      if (counts) adjusted = withSignOf(velocity, axis.viewPort / PAGE_SECONDS);
      else if (!diagonal) adjusted = 0;
    }
    if (isCurrent && speed >= FLING_VELOCITY.max) return withSignOf(adjusted, FLING_VELOCITY.max);
    if (isCurrent && speed < FLING_VELOCITY.min) return withSignOf(adjusted, FLING_VELOCITY.min);
    return adjusted;
  }

  private launch(axis: ScrollAxis, velocityX: number, velocityY: number, isReturning = false): void {
    const { surface, interpolator } = this;
    const { x, y } = surface;
    const velocity = axis === x ? velocityX : velocityY;
    const { excess } = axis;
    const isOutwards = velocity >= 0 ? excess > 0 : excess < 0;
    if (this.glide.isBouncing || isOutwards) return;

    this.glide.halt();
    clearTimeout(this.timer);
    this.options = { isReturning, ignoreLimitsX: x.excess !== 0, ignoreLimitsY: y.excess !== 0 };
    this.wasStopped = false;
    if (excess !== 0 && Math.abs(excess) > interpolator.distanceAfter(Math.abs(velocity), RETURN_SECONDS)) {
      surface.mode = Mode.OVERSCROLL;
      this.finish();
      return;
    }
    surface.mode = Mode.FLING;
    interpolator.fling(x.position, y.position, velocityX, velocityY);
    this._run();
  }

  private readonly _run = (): void => {
    const { surface, interpolator, options } = this;
    const { x, y } = surface;
    if (!interpolator.computeScrollOffset()) {
      this.finish();
      return;
    }
    this.timer = window.setTimeout(this._run, STEP_MS);
    const stop = surface._handleScrollFrame(interpolator.getCurX(), interpolator.getCurY(), options);
    if (x.excess === 0) options.ignoreLimitsX = false;
    if (y.excess === 0) options.ignoreLimitsY = false;
    if (stop) this.stop();
    if (stop === 'limit') {
      // An axis that cannot scroll has fallen behind the fling's path, and would hide which way the step went.
      const dx = x.canScroll ? interpolator.getCurX() - x.applied : 0;
      const dy = y.canScroll || dx === 0 ? interpolator.getCurY() - y.applied : 0;
      surface._handleOverScrolling(dx, dy, 1);
    }
    if (this.needVelocity) surface.raise(ScrollerEvent.EVENT_VELOCITY, interpolator.velocityX, interpolator.velocityY);
  };

  private finish(): void {
    const { surface } = this;
    this.interpolator.stopInterpolator();
    if (surface.mode === Mode.OVERSCROLL || (!this.wasStopped && surface.isPastEdge)) {
      if (surface.paging) this.turnToEdgePage();
      this.glide._bounceBackOverScrolledContent();
    } else if (!this.wasStopped && surface.snaps) {
      // Narrow pages make slow flings, which can run out before the next page.
      surface.mode = Mode.IDLE;
      this.snapToPage();
      if (this.surface.mode === Mode.FLING) return;
    }
    if (surface.mode !== Mode.DOWN && surface.mode !== Mode.DRAG) surface.mode = Mode.IDLE;
    surface.willChange = false;
    surface.raiseStop();
  }

  private turnToEdgePage(): void {
    const { x } = this.surface;
    if (x.position >= x.max) x.page = 0;
    else if (x.position <= x.min) x.page = x.pageCount - 1;
    this.surface.raisePage(x);
  }
}
