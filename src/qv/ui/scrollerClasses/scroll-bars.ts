import {
  CLASS_INACTIVE,
  SCROLL_BAR_IDS,
  SCROLL_BAR_PADDING,
  SCROLL_BAR_TIMEOUT,
} from 'qv/ui/scrollerClasses/constants';
import { negate, type ScrollAxis } from 'qv/ui/scrollerClasses/scroll-axis';
import { ScrollBar } from 'qv/ui/scrollerClasses/scroll-bar';

type Orientation = 'horizontal' | 'vertical';

/** The two bars of a scroller. Each is made on first need, and is in the page only while its axis overflows. */
export class ScrollBars {
  /** The owner's choice. */
  readonly wanted = { horizontal: true, vertical: true };
  /** A disabled scroller shows no bars. */
  enabled = true;

  private readonly bars: Partial<Record<Orientation, ScrollBar>> = {};
  private container?: HTMLElement;
  private activityTimer?: number;

  constructor(
    private readonly x: ScrollAxis,
    private readonly y: ScrollAxis,
  ) {}

  get existing(): ScrollBar[] {
    return Object.values(this.bars);
  }

  attach(container: HTMLElement): void {
    this.container = container;
    this._nudgeScroller();
  }

  /** Adds, sizes or removes each bar, by the last measurement. */
  update(): void {
    const { x, y } = this;
    const horizontal = this.fit('horizontal', x);
    horizontal?.set_topOffset(y.viewPort - horizontal.get_width() - SCROLL_BAR_PADDING);
    const vertical = this.fit('vertical', y);
    vertical?.set_leftOffset(x.viewPort - vertical.get_width() - SCROLL_BAR_PADDING);
    this.moveTo(x.applied, y.applied);
  }

  /** Takes translations of the content. Past an edge, a bar waits at its end. */
  moveTo(x: number, y: number): void {
    const { horizontal, vertical } = this.bars;
    if (horizontal) translate(horizontal.get_view(), shiftOf(horizontal, this.x.clamp(x)), 0);
    if (vertical) translate(vertical.get_view(), 0, shiftOf(vertical, this.y.clamp(y)));
  }

  /** Shows the bars, and lets them fade once the user has been idle for a while. */
  _nudgeScroller(): void {
    this.container?.classList.remove(CLASS_INACTIVE);
    clearTimeout(this.activityTimer);
    this.activityTimer = window.setTimeout(() => this.container?.classList.add(CLASS_INACTIVE), SCROLL_BAR_TIMEOUT);
  }

  destroy(): void {
    clearTimeout(this.activityTimer);
  }

  private fit(orientation: Orientation, axis: ScrollAxis): ScrollBar | undefined {
    if (!this.enabled || !this.wanted[orientation] || !axis.overflows) {
      this.bars[orientation]?.get_view().remove();
      return undefined;
    }
    const code = orientation === 'vertical' ? ScrollBar.ORIENTATION_VERTICAL : ScrollBar.ORIENTATION_HORIZONTAL;
    const bar = this.bars[orientation] ?? new ScrollBar(SCROLL_BAR_IDS[orientation], code);
    this.bars[orientation] = bar;
    bar.set_params(axis.viewPort, axis.content);
    if (bar.get_view().parentElement !== this.container) this.container?.append(bar.get_view());
    return bar;
  }
}

/** In half pixels. The bar of a long list then stands still in most frames, which spares those a restyling. */
function shiftOf(bar: ScrollBar, translation: number): number {
  return negate(Math.round(2 * bar.get_offset(translation)) / 2);
}

/** Scrolling moves elements by this alone, which costs no layout. */
export function translate(element: HTMLElement | undefined, x: number, y: number): void {
  if (element) element.style.transform = `translate(${x}px, ${y}px)`;
}
