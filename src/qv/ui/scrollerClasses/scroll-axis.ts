import { clamp } from 'es-toolkit';
import { Direction } from 'qv/ui/scrollerClasses/constants';

/** Turns a translation into a distance scrolled, or back, without ever giving −0. */
export function negate(value: number): number {
  return 0 - value;
}

/**
 * The arithmetic of one axis of a scroller. Positions and limits are translations of the content: 0 at its start,
 * negative further in.
 */
export class ScrollAxis {
  position = 0;
  /** The position of the last scroll frame. Over-scrolling moves `position` away from it. */
  applied = 0;
  min = Number.NEGATIVE_INFINITY;
  max = Number.POSITIVE_INFINITY;
  /** Replaces the measured minimum. */
  explicitMin?: number;
  viewPort = 0;
  content = 0;
  /** Above 0, it replaces the measured content length. */
  explicitContent = -1;

  /** Whether the content gives way to a pull even when it fits. */
  alwaysBounce: boolean;
  snaps = false;
  page = 0;
  /** Not rounded: content of two and a half view ports has 2.5 pages. */
  pageCount = 0;

  constructor(readonly direction: Direction) {
    this.alwaysBounce = direction === Direction.VERTICAL;
  }

  /** The distance scrolled. */
  get offset(): number {
    return negate(this.position);
  }

  get overflows(): boolean {
    return this.content > this.viewPort;
  }

  get canScroll(): boolean {
    return this.min !== this.max;
  }

  get canOverScroll(): boolean {
    return this.alwaysBounce || this.min !== 0;
  }

  get isStrictlyInside(): boolean {
    return this.position > this.min && this.position < this.max;
  }

  /** How far the content is past an edge: positive at the start, negative at the end, 0 inside. */
  get excess(): number {
    return this.position - this.clamp(this.position);
  }

  /** How far the content has moved on from the current page. */
  get pageOffset(): number {
    return this.offset - this.page * this.viewPort;
  }

  clamp(position: number): number {
    return clamp(position, this.min, this.max);
  }

  positionOfPage(page: number): number {
    return negate(page * this.viewPort);
  }

  /** A view port of 0, as in a container that isn't laid out, takes the content's length. */
  setLengths(viewPort: number, content: number): void {
    this.content = content;
    this.viewPort = viewPort || content;
    this.pageCount = this.viewPort ? content / this.viewPort : 0;
    const { explicitMin = Number.NaN } = this;
    this.min = Number.isFinite(explicitMin) ? explicitMin : Math.min(0, this.viewPort - content);
    this.max = 0;
  }

  /**
   * The page at which a step to `position` has to stop, if it reaches one: the neighbour in the direction of `step`,
   * or the current page when the content is on its way back to that.
   */
  pageReached(position: number, step: number, isReturning: boolean): number | undefined {
    if (!this.snaps || step === 0) return undefined;
    const page = isReturning ? this.page : Math.max(0, this.page - Math.sign(step));
    if (!isReturning && page === this.page) return undefined;
    const beyond = (position - this.positionOfPage(page)) * Math.sign(step);
    return beyond >= 0 ? page : undefined;
  }
}
