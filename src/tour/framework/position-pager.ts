import { framework } from 'tour/framework/scroll-view.built';

const { Scroller, ScrollView, View2 } = framework;

const PAGE_TURN_MS = 500;

/**
 * The app's scroll view as the tour needs it: it pages sideways through a range that is only imagined. It reports
 * positions, but the element inside stays where it is, and neither end bounces.
 */
export class PositionPager {
  readonly scrollView = new ScrollView({
    width: '100%',
    height: '100%',
    scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC,
    snappingEnabled: true,
    autoSizeContent: false,
    enableHorizontalScrollBar: false,
  });

  private readonly content = new View2();
  private pageWidth = 0;

  /** The element lies inside the scroller, so that it is given the presses that do not become drags. */
  constructor(
    element: HTMLElement,
    private readonly pageCount: number,
  ) {
    const { content, scrollView } = this;
    content.el.append(element);
    scrollView.content = content;
    const scroller = scrollView._scroller;
    if (!scroller) throw new Error('An elastic scroll view has a scroller.');
    scroller.overScrollEnabled = false;
    scroller.set_view(true);
  }

  /** The scroll position, counted in pages. */
  get progress(): number {
    return this.pageWidth > 0 ? this.scrollView.horizontalScrollPosition / this.pageWidth : 0;
  }

  /** Makes a page as wide as the view, which must be in the document, and keeps the progress. */
  resize(): void {
    const { content, scrollView, progress, destination } = this;
    scrollView.validate();
    const pageWidth = scrollView.el.clientWidth;
    if (pageWidth === 0) return;
    this.pageWidth = pageWidth;
    content.width = pageWidth * this.pageCount;
    scrollView.layout();
    scrollView.horizontalScrollPosition = progress * pageWidth;
    scrollView.validate();
    // A turn that was under way aimed at a position of the old width.
    if (destination !== undefined && destination !== progress) this.turnTo(destination);
  }

  turnTo(page: number): void {
    this.scrollView._scroller?.smoothScrollToPage(page, 0, PAGE_TURN_MS);
  }

  destroy(): void {
    this.scrollView.destroy().el.remove();
    this.content.destroy();
  }

  /** The page on which it is to come to rest. There is none while the user drags. */
  private get destination(): number | undefined {
    const scroller = this.scrollView._scroller;
    if (!scroller || scroller.scrollMode === Scroller.SCROLL_MODE_DRAG) return undefined;
    // A smooth scroll makes its page the current one when it sets out, a fling only when it arrives.
    return scroller.scrollMode === Scroller.SCROLL_MODE_FLING
      ? Math.round(this.progress)
      : scroller.horizontalPageNumber;
  }
}
