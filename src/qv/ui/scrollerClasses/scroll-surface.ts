import { sumBy } from 'es-toolkit';
import {
  Direction,
  EVENT_PAGE_CHANGE,
  Mode,
  type PageReport,
  SCROLL_DRAG_THRESHOLD,
  ScrollerEvent,
  type ScrollReport,
} from 'qv/ui/scrollerClasses/constants';
import { negate, ScrollAxis } from 'qv/ui/scrollerClasses/scroll-axis';
import { ScrollBars, translate } from 'qv/ui/scrollerClasses/scroll-bars';

/** A view that scrolls itself, and is told the distances scrolled. */
export interface ScrolledView {
  horizontalScrollPosition: number;
  verticalScrollPosition: number;
}

export interface FrameOptions {
  /** Lets an axis go past its limits. */
  ignoreLimitsX?: boolean;
  ignoreLimitsY?: boolean;
  /** Stops at the current page rather than at its neighbour. */
  isReturning?: boolean;
}

/** What a frame ran into. */
export type FrameStop = 'limit' | 'page' | undefined;

const NO_OPTIONS: FrameOptions = {};

/** Where a scroller's content is, and the one way to put it elsewhere. Drags, flings and the wheel all work on this. */
export class ScrollSurface {
  readonly x = new ScrollAxis(Direction.HORIZONTAL);
  readonly y = new ScrollAxis(Direction.VERTICAL);
  readonly bars = new ScrollBars(this.x, this.y);

  content?: HTMLElement;
  /** With a view, positions go to it, and the content moves only by what is over-scrolled. `true` only reports. */
  view?: ScrolledView | true;
  mode: Mode = Mode.IDLE;
  direction: Direction = Direction.NONE;

  /** Whether a gesture keeps to the axis on which it began. */
  directionLocked = false;
  /** Whether a gesture moves both axes at once. */
  diagonal = false;
  paging = false;
  overScrollEnabled = true;

  private _willChange = false;

  constructor(readonly raise: (type: string, ...args: unknown[]) => void) {}

  get snaps(): boolean {
    return this.x.snaps || this.y.snaps;
  }

  get isPastEdge(): boolean {
    return this.x.excess !== 0 || this.y.excess !== 0;
  }

  /** The content and the bars: all that scrolling moves. */
  get movingElements(): HTMLElement[] {
    return [this.content, ...this.bars.existing.map((bar) => bar.get_view())].filter(
      (element) => element !== undefined,
    );
  }

  /** Gives the moving elements layers of their own, for the length of an interaction. */
  get willChange(): boolean {
    return this._willChange;
  }

  set willChange(value: boolean) {
    if (value === this._willChange) return;
    this._willChange = value;
    for (const { style } of this.movingElements) style.willChange = value ? 'transform' : '';
  }

  /** Whether the lock, if there is one, lets a gesture move along this axis. */
  allows(axis: ScrollAxis): boolean {
    return !this.directionLocked || this.direction === Direction.NONE || this.direction === axis.direction;
  }

  /** The axis along which a step clearly goes; none for a diagonal step or a jump. */
  axisOfStep(dx: number, dy: number): ScrollAxis | undefined {
    const lead = Math.abs(dy) - Math.abs(dx);
    if (lead === 0 || Math.abs(lead) >= SCROLL_DRAG_THRESHOLD) return undefined;
    return lead > 0 ? this.y : this.x;
  }

  /** Applies a proposed translation, as far as the limits and the next page allow. */
  _handleScrollFrame(proposedX: number, proposedY: number, options = NO_OPTIONS): FrameStop {
    const { x, y } = this;
    const dx = proposedX - x.applied;
    const dy = proposedY - y.applied;
    const limitedX = options.ignoreLimitsX ? proposedX : x.clamp(proposedX);
    const limitedY = options.ignoreLimitsY ? proposedY : y.clamp(proposedY);
    const stoppedX = limitedX !== proposedX;
    const stoppedY = limitedY !== proposedY;
    const isAtLimit = (stoppedX || stoppedY) && (stoppedX || dx === 0) && (stoppedY || dy === 0);

    const pageStopY = this.stopAtPage(y, limitedY, dy, options);
    const pageStopX = this.stopAtPage(x, limitedX, dx, options);
    this.place(pageStopX ?? limitedX, pageStopY ?? limitedY);
    this.raise(ScrollerEvent.EVENT_CHANGE, x.offset, y.offset);

    if ((pageStopX ?? pageStopY) !== undefined) return 'page';
    return isAtLimit ? 'limit' : undefined;
  }

  /** Moves the content by a part of a step that goes past an edge, or finds that it is back inside. */
  _handleOverScrolling(dx: number, dy: number, share: number): void {
    if (!this.overScrollEnabled) return;
    const { x, y } = this;
    const axis = this.axisOfStep(dx, dy);
    if (axis?.canOverScroll && (this.direction === Direction.NONE || this.direction === axis.direction)) {
      if (axis.isStrictlyInside) {
        if (!this.isPastEdge) this.mode = Mode.DRAG;
        return;
      }
      this.mode = Mode.OVERSCROLL;
      axis.position += (axis === x ? dx : dy) * share;
      translate(this.content, this.view ? x.excess : x.position, this.view ? y.excess : y.position);
    }
    this.raise(ScrollerEvent.EVENT_CHANGE, x.offset, y.offset);
  }

  /** Puts the content, the bars and an attached view at a translation, with no checks and no events. */
  place(x: number, y: number): void {
    const wasPastEdge = this.isPastEdge;
    this.x.position = this.x.applied = x;
    this.y.position = this.y.applied = y;
    this.bars.moveTo(x, y);
    if (!this.view) translate(this.content, x, y);
    else if (wasPastEdge) translate(this.content, 0, 0);
    if (typeof this.view === 'object') {
      this.view.horizontalScrollPosition = negate(x);
      this.view.verticalScrollPosition = negate(y);
    }
  }

  /** Reads the sizes of the container and the content. This is the only layout that a scroller asks for. */
  _measureScrollContent(container: HTMLElement, content: HTMLElement): void {
    const { x, y } = this;
    const width = x.explicitContent > 0 ? x.explicitContent : content.scrollWidth + fringe(content, 'left', 'right');
    const height = y.explicitContent > 0 ? y.explicitContent : content.scrollHeight + fringe(content, 'top', 'bottom');
    x.setLengths(container.clientWidth, width);
    y.setLengths(container.clientHeight, height);
    this.bars.update();
  }

  raiseStart(): void {
    this.raise(ScrollerEvent.EVENT_SCROLLING_STARTED, this.report());
  }

  raiseStop(): void {
    this.raise(ScrollerEvent.EVENT_SCROLLING_STOPPED, this.report());
  }

  raisePage({ page }: ScrollAxis): void {
    this.raise(EVENT_PAGE_CHANGE, { pageIndex: page, ...this.report() } satisfies PageReport);
  }

  private report(): ScrollReport {
    return { scrollPosition: { x: this.x.offset, y: this.y.offset } };
  }

  /** Answers the page's position if the step reaches one, which then becomes the current page. */
  private stopAtPage(axis: ScrollAxis, position: number, step: number, options: FrameOptions): number | undefined {
    const page = axis.pageReached(position, step, options.isReturning ?? false);
    if (page === undefined) return undefined;
    if (page !== axis.page) {
      axis.page = page;
      this.raisePage(axis);
    }
    return axis.positionOfPage(page);
  }
}

/** The borders and margins on two sides of an element. */
function fringe(element: HTMLElement, ...sides: string[]): number {
  const style = getComputedStyle(element);
  const pixels = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0;
  return sumBy(sides, (side) => pixels(`border-${side}-width`) + pixels(`margin-${side}`));
}
