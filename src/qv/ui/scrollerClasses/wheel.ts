import { Direction } from 'qv/ui/scrollerClasses/constants';
import type { ScrollAxis } from 'qv/ui/scrollerClasses/scroll-axis';
import type { ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';

const PIXELS_PER_LINE = 10;
/** Wheel steps that follow each other within this time are one scroll. */
const BURST_MS = 50;

/** Scrolling by mouse wheel and touchpad. */
export class Wheel {
  private stopTimer?: number;

  constructor(private readonly surface: ScrollSurface) {}

  /** Judges by the leading axis alone, since a touchpad is never quite straight. */
  canTake({ deltaX, deltaY }: WheelEvent): boolean {
    return (Math.abs(deltaX) > Math.abs(deltaY) ? this.surface.x : this.surface.y).canScroll;
  }

  step({ deltaX, deltaY, deltaMode }: WheelEvent): void {
    const { surface } = this;
    const { x, y } = surface;
    const isFirst = this.stopTimer === undefined;
    if (!surface.diagonal && (isFirst || surface.direction === Direction.NONE)) {
      surface.direction = Math.abs(deltaX) > Math.abs(deltaY) ? x.direction : y.direction;
    }
    const moved = (axis: ScrollAxis, delta: number) =>
      axis.position - (surface.diagonal || surface.direction === axis.direction ? delta * unit(axis, deltaMode) : 0);

    surface.bars._nudgeScroller();
    surface._handleScrollFrame(moved(x, deltaX), moved(y, deltaY));
    if (isFirst) {
      surface.willChange = true;
      surface.raiseStart();
    }
    clearTimeout(this.stopTimer);
    this.stopTimer = window.setTimeout(this.endBurst, BURST_MS);
  }

  destroy(): void {
    clearTimeout(this.stopTimer);
  }

  private readonly endBurst = (): void => {
    this.stopTimer = undefined;
    this.surface.willChange = false;
    this.surface.direction = Direction.NONE;
    this.surface.raiseStop();
  };
}

/** The pixels that a delta of 1 stands for. */
function unit(axis: ScrollAxis, deltaMode: number): number {
  if (deltaMode === WheelEvent.DOM_DELTA_LINE) return PIXELS_PER_LINE;
  return deltaMode === WheelEvent.DOM_DELTA_PAGE ? axis.viewPort : 1;
}
