import { framework } from 'tour/framework/scroll-view.built';

const { ScrollView, View2 } = framework;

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
    const { content, scrollView, progress } = this;
    scrollView.validate();
    const pageWidth = scrollView.el.clientWidth;
    if (pageWidth === 0) return;
    this.pageWidth = pageWidth;
    content.width = pageWidth * this.pageCount;
    scrollView.layout();
    scrollView.horizontalScrollPosition = progress * pageWidth;
  }

  scrollToPage(page: number, duration: number): void {
    this.scrollView._scroller?.smoothScrollToPage(page, 0, duration);
  }

  destroy(): void {
    this.scrollView.destroy().el.remove();
    this.content.destroy();
  }
}
