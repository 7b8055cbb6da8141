import { clamp } from 'es-toolkit';

/** A release faster than this, in pixels per millisecond, turns the page. */
const PAGE_TURN_VELOCITY = 0.3;
const DEFAULT_STEP = 10;

/** What an axis needs to know of its scroll view, along its own direction. */
interface Measures {
  viewSize(): number;
  contentSize(): number;
  /** How far the pointer of a running gesture has moved. */
  dragDistance(): number;
}

/** One direction of a scene-graph scroll view: its position, its range and its pages. */
export class PixiScrollAxis {
  position = 0;
  /** Held still by the directional lock. */
  locked = false;
  pagingEnabled = false;
  barEnabled = false;
  /** How far a key or a notch of the wheel moves. */
  step = DEFAULT_STEP;
  /** The page that the view keeps to when its size changes; unknown after a drag. */
  cachedPage?: number;

  constructor(private readonly measures: Measures) {}

  get viewSize(): number {
    return this.measures.viewSize();
  }

  get contentSize(): number {
    return this.measures.contentSize();
  }

  /** The largest position. */
  get limit(): number {
    return Math.max(0, this.contentSize - this.viewSize);
  }

  get isBlocked(): boolean {
    return this.locked || !(this.limit > 0);
  }

  /** The nearest page or, during a drag, the one where it began. Reading it caches it. */
  get pageIndex(): number {
    if (!this.pagingEnabled || !(this.viewSize > 0)) return 0;
    this.cachedPage ??= Math.floor((this.position + this.measures.dragDistance()) / this.viewSize + 1 / 2);
    return this.cachedPage;
  }

  moveTo(position: number, force: boolean, clamped: boolean): void {
    if (force || !this.isBlocked) this.position = clamped ? clamp(position, 0, this.limit) : position;
  }

  clampPage(index: number): number {
    const pageCount = Math.ceil(this.contentSize / this.viewSize) || 1;
    return clamp(index, 0, pageCount - 1);
  }

  /** The page that a release at this velocity leads to. */
  nextPage(velocity: number, clamped: boolean): number {
    const turns = Math.abs(velocity) > PAGE_TURN_VELOCITY && !this.isBlocked;
    const index = this.pageIndex - (turns ? Math.sign(velocity) : 0);
    return clamped ? this.clampPage(index) : index;
  }

  /** A blocked axis stays where it is. */
  positionOfPage(index: number, clamped: boolean): number {
    return this.isBlocked ? this.position : (clamped ? this.clampPage(index) : index) * this.viewSize;
  }
}
