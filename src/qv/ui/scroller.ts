import 'css/scroller.css';
import { $ } from 'platform/page';
import { DeviceConfiguration } from 'qv/environment/device-configuration';
import * as constants from 'qv/ui/scrollerClasses/constants';
import { Direction, Mode, ScrollerEvent } from 'qv/ui/scrollerClasses/constants';
import { Fling } from 'qv/ui/scrollerClasses/fling';
import { Glide } from 'qv/ui/scrollerClasses/glide';
import { Intake } from 'qv/ui/scrollerClasses/intake';
import { negate, type ScrollAxis } from 'qv/ui/scrollerClasses/scroll-axis';
import { ScrollBar } from 'qv/ui/scrollerClasses/scroll-bar';
import { type ScrolledView, ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';
import { View, type ViewOptions } from 'qv/ui/view';
import { register } from 'qv/utils/register';

export type { PageReport, ScrollReport } from 'qv/ui/scrollerClasses/constants';

const SMOOTH_SCROLL_MS = 700;
const UNLIMITED = { ignoreLimitsX: true, ignoreLimitsY: true };

/**
 * Moves one content element inside a container by transforms: with drags, flings and the wheel, elastic at the edges,
 * by pages if asked. It measures only in `layout`, so call that after changing the content.
 *
 * `scrollX`, `scrollY`, the limits and the arguments of `scrollTo` and `smoothScrollTo` are translations of the content
 * (negative further in); the scroll positions and all that events carry are distances scrolled (positive).
 * Its events are the page library's: `$(scroller).on(Scroller.ScrollerEvent.EVENT_CHANGE, (event, x, y) => ...)`.
 */
export class Scroller extends View {
  static readonly ScrollerEvent = ScrollerEvent;
  static readonly ScrollBar = ScrollBar;
  static readonly EVENT_CLICK = 'click';
  static readonly EVENT_PAGE_CHANGE = constants.EVENT_PAGE_CHANGE;

  static readonly SCROLL_MODE_DRAG = Mode.DRAG;
  static readonly SCROLL_MODE_FLING = Mode.FLING;
  static readonly SCROLL_MODE_DOWN = Mode.DOWN;
  static readonly SCROLL_MODE_IDLE = Mode.IDLE;
  static readonly SCROLL_MODE_OVERSCROLL = Mode.OVERSCROLL;
  static readonly SCROLL_MODE_TARGET_HANDLING = Mode.TARGET_HANDLING;
  static readonly SCROLL_DIRECTION_VERTICAL = Direction.VERTICAL;
  static readonly SCROLL_DIRECTION_HORIZONTAL = Direction.HORIZONTAL;
  static readonly SCROLL_DIRECTION_NONE = Direction.NONE;

  static readonly DRAG_SCROLL_SLOP_DESKTOP = constants.DRAG_SLOP.desktop;
  static readonly DRAG_SCROLL_SLOP_TOUCH = constants.DRAG_SLOP.touch;
  static readonly FLING_SCROLL_SLOP_DESKTOP = constants.FLING_SLOP.desktop;
  static readonly FLING_SCROLL_SLOP_TOUCH = constants.FLING_SLOP.touch;
  static readonly SCROLL_DRAG_THRESHOLD = constants.SCROLL_DRAG_THRESHOLD;
  static readonly FLING_THRESHOLD_MIN_VELOCITY = constants.FLING_VELOCITY.min;
  static readonly FLING_THRESHOLD_MAX_VELOCITY = constants.FLING_VELOCITY.max;
  static readonly SCROLL_BAR_PADDING = constants.SCROLL_BAR_PADDING;
  static readonly SCROLL_BAR_TIMEOUT = constants.SCROLL_BAR_TIMEOUT;
  static readonly SCROLL_BAR_ID_HORIZONTAL = constants.SCROLL_BAR_IDS.horizontal;
  static readonly SCROLL_BAR_ID_VERTICAL = constants.SCROLL_BAR_IDS.vertical;
  static readonly SCROLL_BAR_CLASS_INACTIVE = constants.CLASS_INACTIVE;

  /** The events for a press and a release on this device: those of a touch screen, if it has one. */
  readonly EVENT_DOWN = new DeviceConfiguration().hasTouch() ? 'touchstart' : 'mousedown';
  readonly EVENT_UP = this.EVENT_DOWN === 'touchstart' ? 'touchend' : 'mouseup';

  /** True while "change" is raised by a layout rather than by a move. */
  isLayingOut = false;

  private readonly surface = new ScrollSurface((type, ...args) => $(this).triggerHandler(type, args));
  private readonly glide = new Glide(this.surface);
  private readonly fling = new Fling(this.surface, this.glide);
  private readonly intake = new Intake(this.surface, this.glide, this.fling);
  private container?: HTMLElement;
  private _overflowHidden = true;
  private _backfaceVisibilityHidden = true;
  private _enabled = true;

  /** A given element, or the one with that id, becomes the container and `el`; its first child is the content. */
  constructor(element?: HTMLElement | string | null, options?: ViewOptions) {
    super(options);
    if (!element) {
      this.el.classList.add('qv-scroller');
      this.invalidateLayout();
    }
    this.layoutChanged(element || this.el);
  }

  get scrollContainer(): HTMLElement {
    return this.container ?? this.el;
  }

  get scrollContent(): HTMLElement | undefined {
    return this.surface.content;
  }

  get scrollContents(): HTMLElement | undefined {
    return this.surface.content;
  }

  /** An empty value takes the content out of the page. Nothing is measured until the next layout. */
  set scrollContents(value: HTMLElement | JQuery | null | undefined) {
    const { surface } = this;
    if (!value) {
      surface.content?.remove();
      return;
    }
    const element: unknown = typeof value === 'object' && 'jquery' in value ? value[0] : value;
    if (!(element instanceof HTMLElement)) {
      throw new TypeError('Scroller.scrollContents: an element, or a jQuery object that holds one, is required.');
    }
    if (element === surface.content && element.parentElement === this.scrollContainer) return;
    this.glide.halt();
    if (surface.content) $(surface.content).detach().css('transform', '');
    surface.content = element;
    this.scrollContainer.prepend(element);
  }

  get scrollMode(): Mode {
    return this.surface.mode;
  }

  get scrollX(): number {
    return this.surface.x.position;
  }

  get scrollY(): number {
    return this.surface.y.position;
  }

  get horizontalScrollPosition(): number {
    return this.surface.x.offset;
  }

  set horizontalScrollPosition(offset: number) {
    this.scrollTo(negate(offset), this.scrollY);
  }

  get verticalScrollPosition(): number {
    return this.surface.y.offset;
  }

  set verticalScrollPosition(offset: number) {
    this.scrollTo(this.scrollX, negate(offset));
  }

  /** An assigned limit replaces the measured one from the next layout on. */
  get minScrollLimitX(): number {
    return this.surface.x.min;
  }

  set minScrollLimitX(limit: number | undefined) {
    this.surface.x.explicitMin = limit;
  }

  get minScrollLimitY(): number {
    return this.surface.y.min;
  }

  set minScrollLimitY(limit: number | undefined) {
    this.surface.y.explicitMin = limit;
  }

  /** Paging locks the direction and turns the wheel off; only with snapping do drags move the content. */
  get pagingEnabled(): boolean {
    return this.surface.paging;
  }

  set pagingEnabled(on: boolean) {
    this.surface.paging = on;
    this.enableDiagonalScrolling(!on);
  }

  /** Paging, with snapping on both axes. */
  get snappingEnabled(): boolean {
    return this.surface.paging;
  }

  set snappingEnabled(on: boolean) {
    this.pagingEnabled = this.horizontalSnappingEnabled = this.verticalSnappingEnabled = on;
  }

  get horizontalSnappingEnabled(): boolean {
    return this.surface.x.snaps;
  }

  set horizontalSnappingEnabled(on: boolean) {
    this.surface.x.snaps = on;
  }

  get verticalSnappingEnabled(): boolean {
    return this.surface.y.snaps;
  }

  set verticalSnappingEnabled(on: boolean) {
    this.surface.y.snaps = on;
  }

  get horizontalPageNumber(): number {
    return this.surface.x.page;
  }

  set horizontalPageNumber(page: number) {
    this.surface.x.page = page;
    this.scrollTo(this.surface.x.positionOfPage(page), this.scrollY);
  }

  get verticalPageNumber(): number {
    return this.surface.y.page;
  }

  set verticalPageNumber(page: number) {
    this.surface.y.page = page;
    this.scrollTo(this.scrollX, this.surface.y.positionOfPage(page));
  }

  get totalNumPagesHorizontal(): number {
    return this.surface.x.pageCount;
  }

  get totalNumPagesVertical(): number {
    return this.surface.y.pageCount;
  }

  get alwaysBounceHorizontal(): boolean {
    return this.surface.x.alwaysBounce;
  }

  set alwaysBounceHorizontal(on: boolean) {
    this.surface.x.alwaysBounce = on;
  }

  get alwaysBounceVertical(): boolean {
    return this.surface.y.alwaysBounce;
  }

  set alwaysBounceVertical(on: boolean) {
    this.surface.y.alwaysBounce = on;
  }

  /** When off, the content stops dead at its limits, and no bounce ever holds up the next gesture. */
  get overScrollEnabled(): boolean {
    return this.surface.overScrollEnabled;
  }

  set overScrollEnabled(on: boolean) {
    this.surface.overScrollEnabled = on;
  }

  get overflowHidden(): boolean {
    return this._overflowHidden;
  }

  set overflowHidden(hidden: boolean) {
    this._overflowHidden = hidden;
    this.styleContainer();
  }

  get backfaceVisibilityHidden(): boolean {
    return this._backfaceVisibilityHidden;
  }

  set backfaceVisibilityHidden(hidden: boolean) {
    this._backfaceVisibilityHidden = hidden;
    this.styleContainer();
  }

  get willChange(): boolean {
    return this.surface.willChange;
  }

  set willChange(on: boolean) {
    this.surface.willChange = on;
  }

  /** Whether each step of a fling raises "VELOCITY". */
  get needVelocity(): boolean {
    return this.fling.needVelocity;
  }

  set needVelocity(on: boolean) {
    this.fling.needVelocity = on;
  }

  /** A disabled scroller has no bars and leaves all input to its content and to the scrollers around it. */
  get enabled(): boolean {
    return this._enabled;
  }

  set enabled(on: boolean) {
    if (on === this._enabled) return;
    this._enabled = on;
    this.applyEnabled();
  }

  get_ScrollX(): number {
    return this.scrollX;
  }

  get_ScrollY(): number {
    return this.scrollY;
  }

  /** Moves the content there at once, even past the limits. A snapping scroller stops at the first page on the way. */
  scrollTo(x: number, y: number): void {
    this.glide.halt();
    if (this.surface._handleScrollFrame(x, y, UNLIMITED)) this.stopScroller();
  }

  smoothScrollTo(x: number, y: number, duration = SMOOTH_SCROLL_MS): void {
    this.stopScroller();
    this.glide._smoothScrollTo(x, y, duration);
  }

  smoothScrollToPage(pageX: number, pageY: number, duration?: number): void {
    const turn = (axis: ScrollAxis, page: number) => {
      axis.page = Math.max(0, Math.min(page, axis.pageCount - 1));
      return axis.positionOfPage(axis.page);
    };
    this.smoothScrollTo(turn(this.surface.x, pageX), turn(this.surface.y, pageY), duration);
  }

  /** Ends a fling. */
  stopScroller(): void {
    this.fling.stop();
  }

  /** Without diagonal scrolling, a gesture is locked to the axis on which it begins. */
  enableDiagonalScrolling(on: boolean): void {
    this.surface.diagonal = on;
    this.surface.directionLocked = !on;
  }

  enablePaging(on: boolean): void {
    this.pagingEnabled = on;
  }

  enableSnapping(on: boolean): void {
    this.snappingEnabled = on;
  }

  enableHorizontalScrollBar(on: boolean): void {
    this.surface.bars.wanted.horizontal = on;
    this.surface.bars.update();
  }

  enableVerticalScrollBar(on: boolean): void {
    this.surface.bars.wanted.vertical = on;
    this.surface.bars.update();
  }

  /** Styles only the bars that exist by now. */
  set_scrollBarStyle(cssText: string): void {
    for (const bar of this.surface.bars.existing) bar.set_style(cssText);
  }

  /** Hands the positions to a view instead of moving the content. With `true` they are only reported, by events. */
  set_view(view: ScrolledView | true | undefined): void {
    this.surface.view = view;
    this.surface.content ??= firstChildOf(this.scrollContainer);
    this.layoutChanged();
  }

  set_width(width: number | string, unit = 'px'): void {
    this.scrollContainer.style.width = `${width}${unit}`;
  }

  set_height(height: number | string, unit = 'px'): void {
    this.scrollContainer.style.height = `${height}${unit}`;
  }

  /** A width above 0 replaces the measured one from the next layout on. */
  set_contentWidth(width: number): void {
    this.surface.x.explicitContent = width;
  }

  set_contentHeight(height: number): void {
    this.surface.y.explicitContent = height;
  }

  /** Takes a pointer event as if the container had heard it. */
  handleEvent(event: Event): void {
    this.intake.handleEvent(event);
  }

  override layout(): void {
    super.layout();
    // The base class lays out once before there is a container.
    if (this.container) this.layoutChanged();
  }

  /** Measures again, in another container if one is given, and brings the content within the new limits. */
  layoutChanged(element?: HTMLElement | string): void {
    const container = typeof element === 'string' ? document.getElementById(element) : element;
    if (container && container !== this.container) this.setUpContainer(container);
    const { surface } = this;
    if (!surface.content) return;
    surface._measureScrollContent(this.scrollContainer, surface.content);
    // Content in motion is checked against the new limits at its next step.
    const isMoving = this.glide.isRunning || surface.mode === Mode.FLING || surface.mode === Mode.OVERSCROLL;
    if (isMoving) return;
    this.isLayingOut = true;
    surface._handleScrollFrame(this.scrollX, this.scrollY);
    this.isLayingOut = false;
  }

  /** Also takes the container out of the page. */
  override destroy(): void {
    for (const part of [this.intake, this.fling, this.glide, this.surface.bars]) part.destroy();
    this.leaveContainer();
    this.surface.content?.style.removeProperty('transform');
    this.scrollContainer.remove();
    $(this).off();
    super.destroy();
  }

  private setUpContainer(container: HTMLElement): void {
    this.leaveContainer();
    this.container = container;
    this._$el = $(container).on(ScrollerEvent.EVENT_IVIEW_LAYOUT_CHANGED, this.onLayoutChanged);
    container.addEventListener('scroll', this.onNativeScroll);
    container.dataset.scroller = 'true';
    if (container.style.position !== 'absolute') container.style.position = 'relative';
    this.styleContainer();
    this.surface.content = firstChildOf(container);
    this.surface.bars.attach(container);
    this.applyEnabled();
  }

  private leaveContainer(): void {
    if (!this.container) return;
    $(this.container).off(ScrollerEvent.EVENT_IVIEW_LAYOUT_CHANGED, this.onLayoutChanged);
    this.container.removeEventListener('scroll', this.onNativeScroll);
  }

  private styleContainer(): void {
    const { style } = this.scrollContainer;
    style.overflow = this._overflowHidden ? 'hidden' : 'visible';
    style.backfaceVisibility = this._backfaceVisibilityHidden ? 'hidden' : 'visible';
  }

  private applyEnabled(): void {
    const { bars } = this.surface;
    bars.enabled = this._enabled;
    bars.update();
    this.scrollContainer.classList.toggle(constants.CLASS_DISABLED, !this._enabled);
    if (this._enabled) this.intake.attach(this.scrollContainer);
    else this.intake.detach();
  }

  private readonly onLayoutChanged = (event: JQuery.Event): void => {
    event.stopPropagation();
    this.layoutChanged();
  };

  /** The browser scrolls even a clipped container to show a field that gets the focus; that becomes a translation. */
  private readonly onNativeScroll = (): void => {
    const { scrollLeft, scrollTop } = this.scrollContainer;
    if (scrollLeft === 0 && scrollTop === 0) return;
    this.scrollContainer.scrollTo(0, 0);
    this.glide.halt();
    this.surface._handleScrollFrame(this.scrollX - scrollLeft, this.scrollY - scrollTop);
  };
}

function firstChildOf({ firstElementChild }: HTMLElement): HTMLElement | undefined {
  return firstElementChild instanceof HTMLElement ? firstElementChild : undefined;
}

register('qv.ui.Scroller', Scroller);
