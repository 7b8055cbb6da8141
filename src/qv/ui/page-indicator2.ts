/*
 * Draws a row of dots and moves the mark between them by taps, by flings or from code. What is
 * drawn lives in one record per view, whose setters store through the inherited change, and render
 * reads it back through the getters. Taps and flings both end in the selectedIndex setter, the one
 * place that raises the event. The fling detector exists only while swipeable is on and is
 * released in destroy.
 */
import 'css/page-indicator.css';
import { $ } from 'platform/page';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { ObjectUtil } from 'qv/utils/object-util';

/**
 * These keys serve twice: as the starting values of each view and as the names of the options that
 * the constructor applies.
 */
const DEFAULTS = { selectedIndex: 0, length: 0, dotColor: '', dotColorSelected: '', dotDiameter: 6, dotGap: 4 };

export interface PageIndicator2Options extends View2Options, Partial<typeof DEFAULTS> {
  selectable?: boolean;
  ignoreTap?: boolean;
}

/** The row of page dots of the property-driven views. Without colours of its own it takes the skin's. */
export class PageIndicator2 extends View2 {
  /** Whether a tap goes to the tapped dot, or only one page towards it. */
  selectable = false;
  ignoreTap = false;

  /**
   * A copy, so that a change to one row does not reach the defaults or another row.
   */
  private readonly dots = { ...DEFAULTS };
  private flingDetector?: FlingGestureDetector;

  constructor(options: PageIndicator2Options = {}) {
    super({ ...options, tagName: 'ul' });
    // This has to follow super, because the field initializers run when super returns and would
    // overwrite options set earlier. Swipeable is not among the names and is set on the view
    // itself.
    ObjectUtil.apply(options, this, [...Object.keys(DEFAULTS), 'selectable', 'ignoreTap']);
  }

  /** A change raises "propertyChange" before it is stored. No dot is marked for an index that has none. */
  get selectedIndex(): number {
    return this.dots.selectedIndex;
  }

  set selectedIndex(value: number) {
    const oldValue = this.dots.selectedIndex;
    // A text such as "2" is dropped silently, as only numbers pass. The range is not checked, so
    // an index can be set while length is still 0.
    if (typeof value !== 'number' || value === oldValue) return;
    const change = new PropertyChangeEvent({ path: 'selectedIndex', oldValue, value });
    // A listener that reads selectedIndex during this event still gets the old index; the new one
    // travels in the event.
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
    this.change(this.dots, 'selectedIndex', value);
  }

  get length(): number {
    return this.dots.length;
  }

  set length(length: number) {
    this.change(this.dots, 'length', length);
  }

  /** @deprecated Use `length`. */
  get numPages(): number {
    return this.length;
  }

  set numPages(length: number) {
    console.warn('PageIndicator: numPages is depricated. Please use length');
    this.length = length;
  }

  get dotColor(): string {
    return this.dots.dotColor;
  }

  set dotColor(color: string) {
    this.change(this.dots, 'dotColor', color);
  }

  get dotColorSelected(): string {
    return this.dots.dotColorSelected;
  }

  set dotColorSelected(color: string) {
    this.change(this.dots, 'dotColorSelected', color);
  }

  get dotDiameter(): number {
    return this.dots.dotDiameter;
  }

  set dotDiameter(diameter: number) {
    this.change(this.dots, 'dotDiameter', diameter);
  }

  get dotGap(): number {
    return this.dots.dotGap;
  }

  set dotGap(gap: number) {
    this.change(this.dots, 'dotGap', gap);
  }

  /** Whether a fling along the row moves the mark one dot in its direction. */
  get swipeable(): boolean {
    return this.flingDetector !== undefined;
  }

  set swipeable(swipeable: boolean) {
    // Setting the same state again keeps the detector in use, so there are never two of them on
    // the row.
    if (swipeable === this.swipeable) return;
    this.flingDetector?.destroy();
    this.flingDetector = swipeable ? new FlingGestureDetector(this.el, this.onFling, this, true, 1, 1) : undefined;
  }

  nextPage(): void {
    // Wraps at the end: with three dots, 2 is followed by 0. An empty row stays at 0.
    this.selectedIndex = this.selectedIndex >= this.length - 1 ? 0 : this.selectedIndex + 1;
  }

  previousPage(): void {
    // Index 0 counts as length, so with three dots 0 leads to 2, and 2 to 1. In an empty row this
    // gives -1, which goToPageAt ignores.
    this.goToPageAt((this.selectedIndex || this.length) - 1);
  }

  /** An index that has no dot is ignored. */
  goToPageAt(index: number): void {
    if (index >= 0 && index < this.length) this.selectedIndex = index;
  }

  override initialize(): void {
    // The handler sits on the list and not on the dots, so it survives when render replaces them.
    this.$el.addClass('part-page-indicator page-indicators').on('tap', '.page', (event) => {
      if (this.ignoreTap) return;
      event.preventDefault();
      const index = $(event.currentTarget).index();
      if (this.selectable) this.goToPageAt(index);
      else if (index > this.selectedIndex) this.nextPage();
      else this.previousPage();
    });
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { $el, length, dotDiameter, dotGap } = this;
    // The dots are rebuilt only for a new length; any other change restyles those that are there.
    if (hasChanged(changes, 'length')) $el.html('<li class="page"><div class="dot"></div></li>'.repeat(length));
    const size = { width: dotDiameter, height: dotDiameter };
    // With a height of 20, a gap of 4 and a diameter of 6 this gives 5px above and below and 2px
    // at the sides, so two neighbours make up the gap. Halves are rounded down: a gap of 5 also
    // gives 2px a side.
    const padding = `${half(this.pixelHeight - dotGap - dotDiameter)}px ${half(dotGap)}px`;
    for (const [index, page] of $el.children().toArray().entries()) {
      const selected = index === this.selectedIndex;
      const $page = $(page).toggleClass('selected', selected);
      $page.css({ ...size, padding });
      // An empty colour removes the inline value, which leaves the choice to the style sheet.
      $page.children().css({ ...size, backgroundColor: selected ? this.dotColorSelected : this.dotColor });
    }
  }

  override destroy(): this {
    this.swipeable = false;
    return super.destroy();
  }

  private onFling({ velocityX, velocityY }: GestureFlingEvent): void {
    // A fling that is as steep as it is wide, or steeper, is taken as vertical and ignored.
    if (Math.abs(velocityX) <= Math.abs(velocityY)) return;
    if (velocityX < 0) this.previousPage();
    else this.nextPage();
  }
}

/**
 * Never negative: a row lower than its dot and gap gets no vertical padding.
 */
function half(pixels: number): number {
  return Math.max(0, Math.floor(pixels / 2));
}
