import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import type { EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ViewEvent } from 'qv/events/view-event';
import { isTextEntry } from 'qv/gestures/text-entry';
import { FocusManager } from 'qv/ui/focus-manager';
import { isWithinReach } from 'qv/ui/layers';
import type { PixiView } from 'qv/ui/pixi-view';
import { type PageReport, Scroller, type ScrollReport } from 'qv/ui/scroller';
import { negate } from 'qv/ui/scrollerClasses/scroll-axis';
import { type Axis, scrollForKey } from 'qv/ui/scrollViewClasses/scroll-keys';
import {
  EVENT_SCROLL_STOP,
  EVENT_SCROLL_TO,
  type LinkDirection,
  ScrollLink,
} from 'qv/ui/scrollViewClasses/scroll-link';
import { ScrollerHost, type ScrollerSettings, SETTING_NAMES } from 'qv/ui/scrollViewClasses/scroller-host';
import { type Easing, SmoothScroll } from 'qv/ui/scrollViewClasses/smooth-scroll';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged, type Length } from 'qv/ui/viewClasses/validating-view';
import { ObjectUtil } from 'qv/utils/object-util';

export type ScrollStyle = 'HIDDEN' | 'DEFAULT' | 'ELASTIC';

const OPTION_NAMES = [
  'autoSizeContent',
  'syncScrollPosition',
  'scrollStep',
  'content',
  'horizontalScrollPosition',
  'verticalScrollPosition',
] as const;

export interface ScrollViewOptions
  extends View2Options,
    Partial<ScrollerSettings>,
    Partial<Pick<ScrollView, 'scrollStyle' | (typeof OPTION_NAMES)[number]>> {}

const AXES = ['horizontal', 'vertical'] as const;
const KEY_DOWN = 'keydown.scrollView';
const SCROLL_TO_MS = 300;
/** A scroller's smooth scroll counts as finished this long after its duration. */
const SCROLL_TO_GRACE_MS = 100;
const EMPTY_SIZE = 100;

/**
 * Shows one content view, of page elements or of the scene graph, through a window of its own size. It scrolls by
 * the browser's overflow ("DEFAULT"), by a `Scroller` ("ELASTIC"), or only as its owner says ("HIDDEN"). An assigned
 * position is shown at the next render.
 *
 * The constructor builds the element, so a subclass's `initialize` runs before that subclass's fields are set.
 */
export class ScrollView extends ScrollerHost {
  static readonly SCROLL_STYLE_HIDDEN = 'HIDDEN';
  static readonly SCROLL_STYLE_DEFAULT = 'DEFAULT';
  static readonly SCROLL_STYLE_ELASTIC = 'ELASTIC';

  static readonly DIRECTION_VERTICAL = 'DIRECTION_VERTICAL';
  static readonly DIRECTION_HORIZONTAL = 'DIRECTION_HORIZONTAL';
  static readonly DIRECTION_BOTH = 'DIRECTION_BOTH';

  /** Raised at every step. A bounce, or a `scrollTo` in the "ELASTIC" style, raises no "propertyChange" beside it. */
  static readonly EVENT_SCROLL: EventType = 'scroll';
  static readonly EVENT_SCROLL_START: EventType<[x: number, y: number]> = 'scrollstart';
  static readonly EVENT_SCROLL_STOP = EVENT_SCROLL_STOP;
  static readonly EVENT_SCROLL_TO = EVENT_SCROLL_TO;
  static readonly EVENT_SMOOTH_SCROLL_STOP: EventType<[x: number, y: number]> = 'smoothScrollStop';
  /** The speed at which the scroll positions change, in pixels per millisecond. Raised only with `needVelocity`. */
  static readonly EVENT_VELOCITY: EventType<[x: number, y: number]> = 'VELOCITY';
  static readonly EVENT_PAGE_CHANGE: EventType<[page: PageReport]> = Scroller.EVENT_PAGE_CHANGE;

  /** Pixels per arrow key. */
  scrollStep = 88;
  /** Reads the browser's offsets at each of its scroll events, which costs a layout, instead of when asked for them. */
  syncScrollPosition = false;

  private _scrollStyle?: ScrollStyle;
  private _content?: View2 | PixiView | null;
  private _autoSizeContent = true;
  /** In the "DEFAULT" style: the block that gives the browser something to scroll. */
  private $contentElement?: JQuery;
  private readonly offsets = { horizontal: 0, vertical: 0 };
  /** The axes whose position the owner has assigned, and that are not written out yet. */
  private readonly assigned = new Set<Axis>();
  /** Whether the browser has scrolled since its offsets were last read. */
  private areOffsetsStale = false;
  private restoreTimer?: number;
  private smoothScroll?: SmoothScroll;
  private readonly links: ScrollLink[] = [];

  constructor(options: ScrollViewOptions = {}) {
    const { tmplModel, ...viewOptions } = options;
    super(viewOptions);
    this.on(FocusManager.EVENT_VIEW_FOCUS, (_, hasFocus) => this.listenForKeys(hasFocus));
    if (tmplModel) this.tmplModel = tmplModel;
    this.scrollStyle = options.scrollStyle ?? ScrollView.SCROLL_STYLE_DEFAULT;
    ObjectUtil.apply(options, this, [...SETTING_NAMES, ...OPTION_NAMES]);
  }

  /** A change rebuilds the inside of the element. */
  get scrollStyle(): ScrollStyle {
    return this._scrollStyle ?? ScrollView.SCROLL_STYLE_DEFAULT;
  }

  set scrollStyle(value: ScrollStyle) {
    const style = value === 'HIDDEN' || value === 'ELASTIC' ? value : 'DEFAULT';
    if (style === this._scrollStyle) return;
    // Reading `el` may build the element. After the change of style, that would build the inside as well, and so twice.
    const { el } = this;
    this.readStaleOffsets();
    this._scrollStyle = style;
    this.buildInside(el);
  }

  /** The "HIDDEN" style shows scene-graph content only. */
  get content(): View2 | PixiView | null | undefined {
    return this._content;
  }

  set content(content: View2 | PixiView | null | undefined) {
    this.releaseContent();
    this._content = content;
    this.mountContent();
    content?.on(PropertyChangeEvent.PROPERTY_CHANGE, this.fitToContent, this);
    this.watchContentSize();
    this.fitToContent();
  }

  /** Whether the content is kept at its own measured size. */
  get autoSizeContent(): boolean {
    return this._autoSizeContent;
  }

  set autoSizeContent(on: boolean) {
    this._autoSizeContent = on;
    this.watchContentSize();
  }

  get pixiContent(): boolean {
    return this.sceneContent !== undefined;
  }

  /** In pixels, also when the content's size is a CSS length. */
  get contentWidth(): number {
    return this._content?.pixelWidth ?? 0;
  }

  get contentHeight(): number {
    return this._content?.pixelHeight ?? 0;
  }

  get horizontalScrollPosition(): number {
    this.readStaleOffsets();
    return this.offsets.horizontal;
  }

  set horizontalScrollPosition(offset: number) {
    this.assignOffset('horizontal', offset);
  }

  get verticalScrollPosition(): number {
    this.readStaleOffsets();
    return this.offsets.vertical;
  }

  set verticalScrollPosition(offset: number) {
    this.assignOffset('vertical', offset);
  }

  /** Whether a `scrollTo` is under way. */
  get isSmoothScrolling(): boolean {
    return this.smoothScroll !== undefined;
  }

  /** Scrolls smoothly; a further call takes over. The elastic style has an easing of its own. */
  scrollTo(x: number, y: number, duration = SCROLL_TO_MS, easing?: Easing): JQuery.Promise<void> {
    this.smoothScroll?.finish();
    const scroll = new SmoothScroll();
    this.smoothScroll = scroll;
    scroll.promise.done(() => {
      this.smoothScroll = undefined;
      this.trigger(ScrollView.EVENT_SMOOTH_SCROLL_STOP, x, y);
    });

    if (this._scroller) {
      this.writeOffsets();
      this._scroller.smoothScrollTo(negate(x), negate(y), duration);
      scroll.finishAfter(duration + SCROLL_TO_GRACE_MS);
    } else {
      const [fromX, fromY] = [this.horizontalScrollPosition, this.verticalScrollPosition];
      scroll.animate(duration, easing, (fraction) => {
        this.horizontalScrollPosition = fromX * (1 - fraction) + x * fraction;
        this.verticalScrollPosition = fromY * (1 - fraction) + y * fraction;
      });
    }
    return scroll.promise;
  }

  /** Couples two scroll views both ways, until either is destroyed. */
  link(other: ScrollView, direction: LinkDirection = ScrollView.DIRECTION_BOTH): void {
    const link = new ScrollLink(this, other, direction);
    this.links.push(link);
    other.links.push(link);
  }

  override initialize(): void {
    super.initialize();
    const { el } = this;
    el.addEventListener('mouseenter', this.requestFocus);
    el.addEventListener('mouseleave', this.resignFocus);
    el.addEventListener('scroll', this.onNativeScroll);
    if (this._scrollStyle) this.buildInside(el);
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!hasChanged(changes, 'horizontalScrollPosition', 'verticalScrollPosition')) return;
    this.writeOffsets();
    this.placeSceneContent();
  }

  override measure(): void {
    const content = this._content;
    if (!content) {
      this.measuredWidth = this.measuredHeight = EMPTY_SIZE;
      return;
    }
    this.measuredWidth = this._autoSizeContent ? content.measuredWidth : content.pixelWidth;
    this.measuredHeight = this._autoSizeContent ? content.measuredHeight : content.pixelHeight;
  }

  override layout(): void {
    // The scroller fills the element, which must have its size first.
    if (this.positionInvalid) this.position();
    super.layout();
    this._content?.layout();
    this._scroller?.layout();
  }

  /** Leaves the content alive. */
  override destroy(): this {
    this.smoothScroll?.cancel();
    for (const link of this.links.splice(0)) link.destroy();
    this.listenForKeys(false);
    this.releaseContent();
    this.dismantleInside();
    return super.destroy();
  }

  protected updateOverflow(): void {
    const isNative = this._scrollStyle === ScrollView.SCROLL_STYLE_DEFAULT && this.scrollingEnabled;
    this.$el.css('overflow', isNative ? 'auto' : 'hidden');
  }

  private get sceneContent(): PixiView | undefined {
    return this._content instanceof View2 ? undefined : (this._content ?? undefined);
  }

  private buildInside(element: HTMLElement): void {
    this.dismantleInside();
    element.replaceChildren();
    if (this._scrollStyle === ScrollView.SCROLL_STYLE_ELASTIC) {
      this._scroller = this.createScroller();
      this.listenToScroller(this._scroller);
      element.append(this._scroller.el);
    } else if (this._scrollStyle === ScrollView.SCROLL_STYLE_DEFAULT) {
      this.$contentElement = $('<div>').css('position', 'relative').appendTo(element);
      // The element may be put into the page only after this call, and outside the page it keeps no offsets.
      this.restoreTimer = window.setTimeout(() =>
        element.scrollTo(this.horizontalScrollPosition, this.verticalScrollPosition),
      );
    }
    this.updateOverflow();
    for (const axis of AXES) {
      if (this.offsets[axis] !== 0) this.assigned.add(axis);
    }
    this.invalidateProperty();
    this.mountContent();
    this.fitToContent();
  }

  private dismantleInside(): void {
    clearTimeout(this.restoreTimer);
    this._scroller?.destroy();
    this._scroller = this.$contentElement = undefined;
  }

  private mountContent(): void {
    const { sceneContent, _content: content, _scroller: scroller } = this;
    const element = content instanceof View2 ? content.el : undefined;
    if (sceneContent) {
      this.pixiView.addChild(sceneContent);
      this.placeSceneContent();
    }
    this.$contentElement?.[0].replaceChildren(...(element ? [element] : []));
    if (scroller) scroller.scrollContents = sceneContent ? document.createElement('div') : element;
  }

  private releaseContent(): void {
    this._content?.off(ViewEvent.SIZE_CHANGE, this.sizeContent, this);
    this._content?.off(PropertyChangeEvent.PROPERTY_CHANGE, this.fitToContent, this);
    if (this.sceneContent) this.pixiView.removeChild(this.sceneContent);
  }

  private watchContentSize(): void {
    this._content?.off(ViewEvent.SIZE_CHANGE, this.sizeContent, this);
    if (!this._autoSizeContent) return;
    this._content?.on(ViewEvent.SIZE_CHANGE, this.sizeContent, this);
    this.sizeContent();
  }

  private sizeContent(): void {
    const content = this._content;
    if (!content) return;
    const { measuredWidth, measuredHeight } = content;
    content.width = measuredWidth;
    content.height = measuredHeight;
    this.invalidateSize();
  }

  /** Gives the scroll range the content's size. */
  private fitToContent(): void {
    const { width = 0, height = 0 } = this._content ?? {};
    this.$contentElement?.css({ width, height });
    this._scroller?.set_contentWidth(pixelsOrUnknown(width));
    this._scroller?.set_contentHeight(pixelsOrUnknown(height));
    this._scroller?.layout();
    this.invalidateSize();
  }

  private placeSceneContent(): void {
    this.sceneContent?.displayObject.position.set(
      negate(this.horizontalScrollPosition),
      negate(this.verticalScrollPosition),
    );
  }

  private assignOffset(axis: Axis, offset: number): void {
    this.readStaleOffsets();
    if (offset !== this.offsets[axis]) this.assigned.add(axis);
    this.takeOffset(axis, offset);
  }

  private takeOffset(axis: Axis, offset: number): void {
    if (offset === this.offsets[axis]) return;
    this.offsets[axis] = offset;
    this.invalidateProperty(`${axis}ScrollPosition`);
    this.triggerPropertyChange(`${axis}ScrollPosition`, offset);
  }

  /** Hands the assigned positions to whatever does the scrolling. */
  private writeOffsets(): void {
    const { assigned, offsets, _scroller: scroller } = this;
    const x = assigned.has('horizontal') ? offsets.horizontal : undefined;
    const y = assigned.has('vertical') ? offsets.vertical : undefined;
    assigned.clear();
    if ((x ?? y) === undefined) return;
    if (scroller) {
      const toX = negate(x ?? scroller.horizontalScrollPosition);
      const toY = negate(y ?? scroller.verticalScrollPosition);
      if (toX !== scroller.scrollX || toY !== scroller.scrollY) scroller.scrollTo(toX, toY);
    } else if (this.$contentElement) {
      this.el.scrollTo({ left: x, top: y });
    }
  }

  private readStaleOffsets(): void {
    if (!this.areOffsetsStale) return;
    this.areOffsetsStale = false;
    if (!this.assigned.has('horizontal')) this.offsets.horizontal = this.el.scrollLeft;
    if (!this.assigned.has('vertical')) this.offsets.vertical = this.el.scrollTop;
  }

  /** Ignored on an axis whose assigned position is yet to be written: it may stem from an earlier assignment. */
  private readonly onNativeScroll = (): void => {
    if (!this.$contentElement) return;
    for (const axis of AXES) {
      if (this.assigned.has(axis)) continue;
      if (this.syncScrollPosition) {
        this.takeOffset(axis, axis === 'horizontal' ? this.el.scrollLeft : this.el.scrollTop);
      } else {
        this.areOffsetsStale = true;
        this.invalidateProperty(`${axis}ScrollPosition`);
        this.triggerPropertyChange(`${axis}ScrollPosition`, undefined);
      }
    }
    this.trigger(ScrollView.EVENT_SCROLL);
  };

  private listenToScroller(scroller: Scroller): void {
    const events = Scroller.ScrollerEvent;
    const raiseVelocity = (x: number, y: number) => {
      if (this.needVelocity) this.trigger(ScrollView.EVENT_VELOCITY, x, y);
    };
    $(scroller)
      .on(events.EVENT_CHANGE, (_, x: number, y: number) => this.onScrollerChange(x, y))
      .on(events.EVENT_OVERSCROLL_CHANGE, (_, horizontal: number, vertical: number) => {
        setProperties(this.offsets, { horizontal, vertical });
        for (const axis of AXES) this.invalidateProperty(`${axis}ScrollPosition`);
        this.onScrollerChange(horizontal, vertical);
      })
      .on(events.EVENT_SCROLLING_STARTED, (_, { scrollPosition: { x, y } }: ScrollReport) => {
        this.trigger(ScrollView.EVENT_SCROLL_START, x, y);
      })
      .on(events.EVENT_SCROLLING_STOPPED, (_, { scrollPosition: { x, y } }: ScrollReport) => {
        raiseVelocity(0, 0);
        if (!this.smoothScroll) this.trigger(ScrollView.EVENT_SCROLL_STOP, x, y);
      })
      .on(events.EVENT_SCROLL_TO, (_, x: number, y: number, duration: number) => {
        this.trigger(ScrollView.EVENT_SCROLL_TO, x, y, duration);
      })
      .on(events.EVENT_VELOCITY, (_, x: number, y: number) => raiseVelocity(negate(x), negate(y)))
      .on(Scroller.EVENT_PAGE_CHANGE, (_, page: PageReport) => {
        this.trigger(ScrollView.EVENT_PAGE_CHANGE, page);
      });
  }

  /** Drops the assigned positions that are yet to be written, unless it was a mere layout that raised the event. */
  private onScrollerChange(x: number, y: number): void {
    const { assigned } = this;
    if (!this._scroller?.isLayingOut) assigned.clear();
    if (!assigned.has('horizontal')) this.takeOffset('horizontal', x);
    if (!assigned.has('vertical')) this.takeOffset('vertical', y);
    this.trigger(ScrollView.EVENT_SCROLL);
  }

  private listenForKeys(on: boolean): void {
    $(document).off(KEY_DOWN, this.onKeyDown);
    if (on) $(document).on(KEY_DOWN, this.onKeyDown);
  }

  private readonly onKeyDown = (event: JQuery.TriggeredEvent): void => {
    if (event.isDefaultPrevented() || !this.scrollingEnabled || isTextEntry(event.target)) return;
    if (!isWithinReach(this.el)) return;
    const move = scrollForKey(event, this.scrollStep, (axis) =>
      axis === 'horizontal'
        ? { position: this.horizontalScrollPosition, viewPort: this.pixelWidth, content: this.contentWidth }
        : { position: this.verticalScrollPosition, viewPort: this.pixelHeight, content: this.contentHeight },
    );
    if (!move) return;
    if (!move.isSmooth) this[`${move.axis}ScrollPosition`] = move.position;
    else if (move.axis === 'horizontal') this.scrollTo(move.position, this.verticalScrollPosition);
    else this.scrollTo(this.horizontalScrollPosition, move.position);
  };
}

/** A CSS length is left for the scroller to measure. */
function pixelsOrUnknown(length: Length | null): number {
  return typeof length === 'number' ? length : -1;
}
