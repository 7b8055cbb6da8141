import 'css/carousel.css';
import type { EventType } from 'qv/events/event-source';
import { Direction } from 'qv/layout/direction';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';

/** The page for an index. It must give the same view for the same index. */
export type CarouselRenderer<Page extends View2 = View2> = (index: number) => Page;

/** The edge by which a page comes in. */
type Edge = typeof Direction.LEFT | typeof Direction.RIGHT;

/** Shows one page at a time and slides between them. A change during a slide waits for its end. */
export class Carousel<Page extends View2 = View2> extends View2 {
  static readonly EVENT_WILL_APPEAR: EventType<[index: number]> = 'WILL_APPEAR';
  static readonly EVENT_DID_APPEAR: EventType<[index: number]> = 'DID_APPEAR';
  static readonly EVENT_WILL_DISAPPEAR: EventType<[index: number]> = 'WILL_DISAPPEAR';
  /** The first slide has no index to report. */
  static readonly EVENT_DID_DISAPPEAR: EventType<[index: number | undefined]> = 'DID_DISAPPEAR';

  length = Number.POSITIVE_INFINITY;
  paddingLeft = 0;
  paddingRight = 0;
  paddingTop = 0;
  paddingBottom = 0;

  /** Assign it to change the index without a slide. */
  _index = 0;
  /** Assign it after `index` to choose the edge by which the page comes in. */
  _direction?: Edge | null;

  private renderer?: CarouselRenderer<Page>;
  private shown?: { page: Page; index: number };
  private readonly pages = new Set<Page>();
  private runningSlide?: JQuery.Promise<void>;
  private isSlideWaiting = false;

  get currentView(): Page | undefined {
    return this.shown?.page;
  }

  /** Wraps at both ends. Assigning the current index slides too. */
  get index(): number {
    return this._index;
  }

  set index(index: number) {
    const last = Number.isFinite(this.length) ? Math.max(0, this.length - 1) : 0;
    this._index = index < 0 ? last : index < this.length ? index : 0;
    this._direction = null;
    this.invalidateProperty('index');
  }

  /** A second function replaces the pages at once, without a slide. */
  get rendererFunction(): CarouselRenderer<Page> | undefined {
    return this.renderer;
  }

  set rendererFunction(renderer: CarouselRenderer<Page>) {
    const previous = this.renderer;
    if (renderer === previous) return;
    this.renderer = renderer;
    if (previous) this.replacePages(renderer);
    else this.invalidateProperty('index');
  }

  next(): void {
    this.index++;
    this._direction = Direction.RIGHT;
  }

  previous(): void {
    this.index--;
    this._direction = Direction.LEFT;
  }

  override initialize(): void {
    super.initialize();
    this.$el.addClass('qv-carousel');
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!hasChanged(changes, 'index') || !this.renderer) return;
    if (this.runningSlide) this.isSlideWaiting = true;
    else this.slideTo(this.renderer(this._index), this._index);
  }

  override layout(): void {
    super.layout();
    if (!this.shown) return;
    this.place(this.shown.page, this.paddingLeft);
    this.shown.page.invalidateLayout();
  }

  override destroy(): this {
    this.runningSlide = undefined;
    return super.destroy();
  }

  private get pageWidth(): number {
    return this.pixelWidth - this.paddingLeft - this.paddingRight;
  }

  private place(page: Page, x: number): void {
    page.width = this.pageWidth;
    page.height = this.pixelHeight - this.paddingTop - this.paddingBottom;
    page.x = x;
    page.y = this.paddingTop;
  }

  private present(page: Page, index: number): void {
    this.shown = { page, index };
    page.visible = true;
    if (!this.pages.has(page)) this.addChild(page);
    this.pages.add(page);
    this.trigger(Carousel.EVENT_WILL_APPEAR, index);
  }

  private replacePages(renderer: CarouselRenderer<Page>): void {
    for (const page of this.pages) this.removeChild(page);
    this.pages.clear();
    this.runningSlide = undefined;
    this.isSlideWaiting = false;
    this.present(renderer(this._index), this._index);
    this.invalidateLayout();
    this.trigger(Carousel.EVENT_DID_APPEAR, this._index);
  }

  private slideTo(page: Page, index: number): void {
    const old = this.shown;
    const leaving = old?.page === page ? undefined : old?.page;
    const fromRight = this._direction ? this._direction === Direction.RIGHT : old !== undefined && index < old.index;
    const [left, right] = [-this.paddingRight - this.pageWidth, this.pixelWidth + this.paddingLeft];
    if (old) this.trigger(Carousel.EVENT_WILL_DISAPPEAR, old.index);
    leaving?.animate({ x: fromRight ? left : right });
    this.place(page, fromRight ? right : left);
    this.present(page, index);

    const slide = page.animate({ x: this.paddingLeft, y: this.paddingTop });
    this.runningSlide = slide;
    slide.done(() => {
      if (this.runningSlide !== slide) return;
      this.runningSlide = undefined;
      // Left visible, the old page would come into sight if the carousel grew wider.
      if (leaving) leaving.visible = false;
      if (this.isSlideWaiting) this.invalidateProperty('index');
      this.isSlideWaiting = false;
      this.trigger(Carousel.EVENT_DID_DISAPPEAR, old?.index);
      this.trigger(Carousel.EVENT_DID_APPEAR, index);
    });
  }
}
