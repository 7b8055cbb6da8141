import type { IPointData } from 'pixi.js-legacy';
import { $ } from 'platform/page';
import type { EventType } from 'qv/events/event-source';
import { ViewEvent } from 'qv/events/view-event';
import { resolved } from 'qv/execution/settled';
import { PixiGr, PixiGrState } from 'qv/ui/pixi-gr';
import { PixiView } from 'qv/ui/pixi-view';
import { PixiScrollAxis } from 'qv/ui/pixiScrollClasses/pixi-scroll-axis';
import { ScrollIndicators } from 'qv/ui/pixiScrollClasses/scroll-indicators';
import {
  Approach,
  BOUNCE_FRICTION,
  FlingMotion,
  type Motion,
  PAGE_FRICTION,
  projectFling,
  SCROLL_FRICTION,
  SPRING,
} from 'qv/ui/pixiScrollClasses/scroll-motion';
import { type IndicatorStyle, ScrollBarView } from 'qv/ui/scroll-bar-view';
import type { LinkDirection } from 'qv/ui/scrollViewClasses/scroll-link';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { TickerUtil } from 'qv/utils/ticker-util';

/** The page indices, each under two names; 0 on an axis without paging. */
export interface ScrollStop extends IPointData {
  horizontalPageIndex: number;
  verticalPageIndex: number;
}

const SIZE_WITHOUT_CONTENT = 100;

const finite = (value: number) => (Number.isFinite(value) ? value : 0);

/**
 * The positions, motion and paging of `PixiScrollView`, which adds the input.
 *
 * A scroll position says how far the content is moved left or up; the content's offset is its negation.
 * An axis is blocked while it is locked or its content fits, and then only forced moves change it.
 */
export abstract class PixiScrollSurface<Content extends PixiView> extends PixiView {
  static readonly K_SCROLL_FRICTION = SCROLL_FRICTION;
  static readonly K_SPRING = SPRING;
  static readonly K_BOUCE_FRICTION = BOUNCE_FRICTION;
  static readonly K_PAGE_FRICTION = PAGE_FRICTION;
  static readonly DIRECTION_VERTICAL = 'DIRECTION_VERTICAL';
  static readonly DIRECTION_HORIZONTAL = 'DIRECTION_HORIZONTAL';
  static readonly DIRECTION_BOTH = 'DIRECTION_BOTH';
  static readonly IndicatorStyleBlack = ScrollBarView.IndicatorStyleBlack;
  static readonly IndicatorStyleWhite = ScrollBarView.IndicatorStyleWhite;
  static readonly EVENT_SCROLL: EventType<[position: IPointData]> = 'scroll';
  /** An animated move has arrived. A fling ends without an event. */
  static readonly EVENT_SCROLL_STOP: EventType<[pages: ScrollStop]> = 'stop';

  /** Keeps the positions without moving the content, for a subclass that places what it shows itself. */
  virtualScrolling = false;
  /** Given where a fling would end, answers where it is to end. Not asked when the fling would run past an edge. */
  scrollViewWillEndDraggingAt?: (projected: IPointData) => IPointData;

  protected readonly recognizer = new PixiGr();
  protected readonly axisX = new PixiScrollAxis({
    viewSize: () => this.pixelWidth,
    contentSize: () => this.contentWidth,
    dragDistance: () => this.recognizer.dx,
  });
  protected readonly axisY = new PixiScrollAxis({
    viewSize: () => this.pixelHeight,
    contentSize: () => this.contentHeight,
    dragDistance: () => this.recognizer.dy,
  });

  private _content?: Content;
  private _autoSizeContent = true;
  private _indicatorStyle: IndicatorStyle = ScrollBarView.IndicatorStyleBlack;
  private indicators?: ScrollIndicators;
  private ticker?: TickerUtil;

  get content(): Content | undefined {
    return this._content;
  }

  /** Assigning content takes both positions back to 0. Every assignment raises "propertyChange". */
  set content(content: Content | undefined) {
    this.releaseContent();
    this._content = content;
    this.axisX.position = this.axisY.position = 0;
    if (content) {
      this._childrenInteraction(false);
      content.x = content.y = 0;
      this.addChild(content);
      this.indicators = new ScrollIndicators(this, this.axisX, this.axisY);
      this.indicators.style = this._indicatorStyle;
      this.followContentSize();
    }
    this.triggerPropertyChange('content', content);
  }

  /** Whether the content is given the size that it measures. */
  get autoSizeContent(): boolean {
    return this._autoSizeContent;
  }

  set autoSizeContent(value: boolean) {
    this._autoSizeContent = value;
    this.followContentSize();
  }

  get contentWidth(): number {
    return this._content?.pixelWidth ?? 0;
  }

  set contentWidth(value: number) {
    if (this._content && value > 0) this._content.width = value;
  }

  get contentHeight(): number {
    return this._content?.pixelHeight ?? 0;
  }

  set contentHeight(value: number) {
    if (this._content && value > 0) this._content.height = value;
  }

  /** Assigning moves even a blocked axis, and past its limits. */
  get horizontalScrollPosition(): number {
    return this.axisX.position;
  }

  set horizontalScrollPosition(value: number) {
    this._setScrollPosition(-value, -this.axisY.position, true);
  }

  get verticalScrollPosition(): number {
    return this.axisY.position;
  }

  set verticalScrollPosition(value: number) {
    this._setScrollPosition(-this.axisX.position, -value, true);
  }

  get horizontalPagingEnabled(): boolean {
    return this.axisX.pagingEnabled;
  }

  set horizontalPagingEnabled(value: boolean) {
    this.axisX.pagingEnabled = value;
  }

  get verticalPagingEnabled(): boolean {
    return this.axisY.pagingEnabled;
  }

  set verticalPagingEnabled(value: boolean) {
    this.axisY.pagingEnabled = value;
  }

  /** An assigned page is snapped to at the next render. */
  get horizontalPageIndex(): number {
    return this.axisX.pageIndex;
  }

  set horizontalPageIndex(index: number) {
    this.choosePage(this.axisX, index, 'horizontalPageIndex');
  }

  get verticalPageIndex(): number {
    return this.axisY.pageIndex;
  }

  set verticalPageIndex(index: number) {
    this.choosePage(this.axisY, index, 'verticalPageIndex');
  }

  get enableHorizontalScrollBar(): boolean {
    return this.axisX.barEnabled;
  }

  set enableHorizontalScrollBar(value: boolean) {
    this.axisX.barEnabled = value;
  }

  get enableVerticalScrollBar(): boolean {
    return this.axisY.barEnabled;
  }

  set enableVerticalScrollBar(value: boolean) {
    this.axisY.barEnabled = value;
  }

  get scrollViewIndicatorStyle(): IndicatorStyle {
    return this._indicatorStyle;
  }

  set scrollViewIndicatorStyle(style: IndicatorStyle) {
    this._indicatorStyle = style;
    if (this.indicators) this.indicators.style = style;
  }

  /**
   * Mind the signs: an animated move takes scroll positions, an immediate one content offsets. (100, 50, true) and
   * (-100, -50) end in the same place. The promise of a move that is interrupted stays pending.
   */
  setScrollPosition(x: number, y: number, animated = false): JQuery.Promise<void> {
    if (animated) return this._goToPositionWithAnimation(x, y);
    this._setScrollPosition(x, y, true);
    return resolved(undefined);
  }

  /** Keeps two scroll views level for as long as they live. */
  link(other: PixiScrollSurface<PixiView>, direction: LinkDirection = PixiScrollSurface.DIRECTION_BOTH): void {
    this.lead(other, direction);
    other.lead(this, direction);
  }

  override measure(): void {
    const content = this._content;
    if (!content) {
      this.measuredWidth = this.measuredHeight = SIZE_WITHOUT_CONTENT;
      return;
    }
    this.measuredWidth = this._autoSizeContent ? content.measuredWidth : content.pixelWidth;
    this.measuredHeight = this._autoSizeContent ? content.measuredHeight : content.pixelHeight;
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (
      (this.axisX.pagingEnabled && hasChanged(changes, 'horizontalPageIndex', 'width')) ||
      (this.axisY.pagingEnabled && hasChanged(changes, 'verticalPageIndex', 'height'))
    ) {
      this.snapToCachedPage();
    }
  }

  override layout(): void {
    super.layout();
    // While the content moves, the cached page is the one that it is leaving.
    const isAtRest = !this.ticker && this.recognizer.state !== PixiGrState.DRAGING;
    const hasPage = [this.axisX, this.axisY].some((axis) => axis.pagingEnabled && axis.cachedPage !== undefined);
    if (isAtRest && hasPage) this.snapToCachedPage();
    this._initializeScrollBarSize();
  }

  override destroy(): this {
    this.releaseContent();
    this.recognizer.destroy();
    return super.destroy();
  }

  /** Whether the views inside the content take pointer input, in place of the scroll view. */
  protected abstract _childrenInteraction(on: boolean): void;

  /** Takes content offsets. */
  protected _setScrollPosition(offsetX: number, offsetY: number, force = false, clamp = false): void {
    const { axisX, axisY, _content: content } = this;
    if (!content) return;
    const [oldX, oldY] = [axisX.position, axisY.position];
    axisX.moveTo(0 - finite(offsetX), force, clamp);
    axisY.moveTo(0 - finite(offsetY), force, clamp);
    const [x, y] = [axisX.position, axisY.position];

    if (!this.virtualScrolling) {
      content.x = 0 - x;
      content.y = 0 - y;
      // Waiting for the content's own validation would leave it a frame behind the finger.
      content.position();
    }
    if (x !== oldX || y !== oldY) this.trigger(PixiScrollSurface.EVENT_SCROLL, { x, y });
    this._scrollBarLayout();
    this.renderer?.invalidate();
  }

  /** Moves the content by (dx, dy), so the positions drop by as much. */
  protected _updateScrollPosition(dx: number, dy: number, force = false, clamp = false): void {
    this._setScrollPosition(dx - this.axisX.position, dy - this.axisY.position, force, clamp);
  }

  protected _stopScroll(): void {
    this._showScrollBarWithAnimation(false);
    this.ticker?.stop();
    this.ticker = undefined;
  }

  /** Turns the page in paging mode, and coasts otherwise. */
  protected _startFlingWithVelocity(vx: number, vy: number): void {
    if (this._paging()) this._goToPage(...this._getNextPage(vx, vy), true);
    else this._startScrollWithVelocity(vx, vy);
  }

  protected _startAnimationIfOutOfBounds(): void {
    this._startFlingWithVelocity(0, 0);
  }

  protected _startScrollWithVelocity(vx: number, vy: number): void {
    const [alongX, alongY] = [planFling(this.axisX, finite(vx)), planFling(this.axisY, finite(vy))];
    if (this.scrollViewWillEndDraggingAt && alongX.isInRange && alongY.isInRange) {
      const end = this.scrollViewWillEndDraggingAt({ x: alongX.projected, y: alongY.projected });
      alongX.fling.travel(end.x - this.axisX.position);
      alongY.fling.travel(end.y - this.axisY.position);
    }
    this.run(alongX.fling, alongY.fling);
  }

  /** Takes scroll positions. */
  protected _goToPositionWithAnimation(x: number, y: number): JQuery.Promise<void> {
    const deferred = $.Deferred<void>();
    this.run(new Approach(finite(x)), new Approach(finite(y)), () => {
      this._setScrollPosition(-x, -y, true);
      deferred.resolve();
      this.forgetPages();
      const { horizontalPageIndex, verticalPageIndex } = this;
      const pages = { x: horizontalPageIndex, y: verticalPageIndex, horizontalPageIndex, verticalPageIndex };
      this.trigger(PixiScrollSurface.EVENT_SCROLL_STOP, pages);
    });
    return deferred.promise();
  }

  protected _goToPage(pageX: number, pageY: number, animated = false, clamp = false): void {
    const x = this.axisX.positionOfPage(pageX, clamp);
    const y = this.axisY.positionOfPage(pageY, clamp);
    if (animated) this._goToPositionWithAnimation(x, y);
    else this._setScrollPosition(-x, -y, false, clamp);
  }

  protected _getNextPage(vx: number, vy: number, clamp = true): [x: number, y: number] {
    return [this.axisX.nextPage(vx, clamp), this.axisY.nextPage(vy, clamp)];
  }

  protected _paging(): boolean {
    return this._blockHorizontalScroll() ? this.axisY.pagingEnabled : this.axisX.pagingEnabled;
  }

  protected _blockHorizontalScroll(): boolean {
    return this.axisX.isBlocked;
  }

  protected _blockVerticalScroll(): boolean {
    return this.axisY.isBlocked;
  }

  protected _showScrollBarWithAnimation(show: boolean): void {
    this.indicators?.show(show);
  }

  /** The indicators' lengths and places both follow from the sizes and positions, so this is a layout too. */
  protected _initializeScrollBarSize(): void {
    this._scrollBarLayout();
  }

  protected _scrollBarLayout(): void {
    this.indicators?.layout();
  }

  protected forgetPages(): void {
    this.axisX.cachedPage = this.axisY.cachedPage = undefined;
  }

  /** Runs a motion on each axis, frame by frame, in place of whatever was running. */
  private run(alongX: Motion, alongY: Motion, onEnd?: () => void): void {
    this._stopScroll();
    if (this.destroyed) return;
    const { axisX, axisY } = this;
    const ticker = new TickerUtil();
    this.ticker = ticker;
    ticker.callback = (dt) => {
      if (dt <= 0) return;
      this._setScrollPosition(-alongX.advance(axisX.position, dt), -alongY.advance(axisY.position, dt));
      const isOver = (alongX.isOver || axisX.isBlocked) && (alongY.isOver || axisY.isBlocked);
      // A "scroll" handler may have started another motion.
      if (!isOver || this.ticker !== ticker) return;
      this._stopScroll();
      onEnd?.();
    };
  }

  private lead(follower: PixiScrollSurface<PixiView>, direction: LinkDirection): void {
    this.on(PixiScrollSurface.EVENT_SCROLL, (_event, { x, y }) =>
      follower.setScrollPosition(
        -(direction === PixiScrollSurface.DIRECTION_VERTICAL ? follower.horizontalScrollPosition : x),
        -(direction === PixiScrollSurface.DIRECTION_HORIZONTAL ? follower.verticalScrollPosition : y),
      ),
    );
  }

  private choosePage(axis: PixiScrollAxis, index: number, property: string): void {
    if (index === axis.cachedPage) return;
    axis.cachedPage = index;
    this.invalidateProperty(property);
  }

  private snapToCachedPage(): void {
    this._goToPage(this.axisX.cachedPage ?? 0, this.axisY.cachedPage ?? 0);
  }

  private followContentSize(): void {
    this._content?.off(ViewEvent.SIZE_CHANGE, this.takeContentSize, this);
    if (!this._autoSizeContent) return;
    this._content?.on(ViewEvent.SIZE_CHANGE, this.takeContentSize, this);
    this.takeContentSize();
  }

  private takeContentSize(): void {
    if (!this._content) return;
    this.contentWidth = this._content.measuredWidth;
    this.contentHeight = this._content.measuredHeight;
    this._initializeScrollBarSize();
    this.invalidateSize();
  }

  private releaseContent(): void {
    this._stopScroll();
    this.indicators?.destroy();
    this.indicators = undefined;
    if (!this._content) return;
    this._content.off(ViewEvent.SIZE_CHANGE, this.takeContentSize, this);
    this.removeChild(this._content);
  }
}

function planFling(axis: PixiScrollAxis, velocity: number) {
  const projected = axis.isBlocked ? axis.position : projectFling(axis.position, velocity);
  const isInRange = axis.isBlocked || (projected >= 0 && projected <= axis.limit);
  return { fling: new FlingMotion(velocity, () => axis.limit), projected, isInRange };
}
