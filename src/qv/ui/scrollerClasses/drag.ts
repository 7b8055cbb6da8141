import { type PointerInput, pointerAt } from 'platform/pointer';
import { Direction, Mode } from 'qv/ui/scrollerClasses/constants';
import type { Glide } from 'qv/ui/scrollerClasses/glide';
import type { FrameStop, ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';

/** Past an edge, the content follows this much of the pointer's travel. */
const OVER_SCROLL_SHARE = 0.5;

/** Makes the content follow the pointer: vertically by the travel since the press, horizontally step by step. */
export class Drag {
  /** Whether the pointer has left the slop around the press. The content follows it even before that. */
  hasStarted = false;

  private startX = 0;
  private startY = 0;
  private lastX = 0;
  private lastY = 0;
  /** The vertical position that belongs to the pointer's place at the press. */
  private downScrollY = 0;
  private hasMoved = false;

  constructor(
    private readonly surface: ScrollSurface,
    private readonly glide: Glide,
    private readonly slop: number,
  ) {}

  begin(press: PointerInput): void {
    const { clientX = 0, clientY = 0 } = pointerAt(press) ?? press;
    this.startX = this.lastX = clientX;
    this.startY = this.lastY = clientY;
    this.hasMoved = this.hasStarted = false;
  }

  /** Takes the pointer's client position. */
  moveTo(pointerX: number, pointerY: number): void {
    const { surface } = this;
    if (!this.hasMoved) {
      // The content may have gone on moving since the press.
      this.glide.halt();
      this.downScrollY = surface.y.position;
      this.hasMoved = true;
    }
    const travelY = pointerY - this.startY;
    const isBeyondSlop = Math.max(Math.abs(pointerX - this.startX), Math.abs(travelY)) > this.slop;
    if (isBeyondSlop && !this.hasStarted) {
      this.hasStarted = true;
      surface.mode = Mode.DRAG;
      surface.willChange = true;
      surface.raiseStart();
    }

    const dx = pointerX - this.lastX;
    const dy = pointerY - this.lastY;
    this.lastX = pointerX;
    this.lastY = pointerY;
    if (surface.paging && !surface.snaps) return;
    const isAtEdge = surface.mode === Mode.OVERSCROLL || this.scroll(dx, dy, this.downScrollY + travelY) === 'limit';
    // The tremble of a click must not cause a bounce, during which the next click would be lost.
    if (isAtEdge && this.hasStarted) surface._handleOverScrolling(dx, dy, OVER_SCROLL_SHARE);
  }

  private scroll(dx: number, dy: number, positionY: number): FrameStop {
    const { surface } = this;
    const { x, y } = surface;
    if (surface.diagonal && !surface.paging) return surface._handleScrollFrame(x.position + dx, positionY);

    const axis = surface.axisOfStep(dx, dy);
    if (!axis || !surface.allows(axis)) return undefined;
    // A sideways wobble must not cost a list its direction, and with that its fling.
    const isWobble =
      !axis.canOverScroll && surface.direction !== Direction.NONE && surface.direction !== axis.direction;
    if (isWobble) return undefined;
    surface.direction = axis.direction;
    return axis === y
      ? surface._handleScrollFrame(x.position, positionY)
      : surface._handleScrollFrame(x.position + dx, y.position);
  }
}
