import 'css/popover.css';
import { isEqual } from 'es-toolkit';
import { $, transition } from 'platform/page';
import type { PointerInput } from 'platform/pointer';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import type { Template } from 'qv/core/template';
import { Environment } from 'qv/environment/environment';
import type { Position } from 'qv/geom/point';
import type { Size } from 'qv/geom/size';
import { Events, notifyLayoutChanged } from 'qv/ui/events';
import { raiseLayer } from 'qv/ui/layers';
import { OutsideInput, passClickThrough } from 'qv/ui/popoverClasses/outside-input';
import {
  type AnchorEdge,
  ArrowDirection,
  type Box,
  hasRoom,
  insetBox,
  PopoverPlacer,
} from 'qv/ui/popoverClasses/placement';
import { type Anchoring, type FrameSettings, PopoverFrame, windowSize } from 'qv/ui/popoverClasses/popover-frame';
import { PopoverShade } from 'qv/ui/popoverClasses/popover-shade';
import { type ExplicitSize, type LimitName, type ResizeRule, UNSET } from 'qv/ui/popoverClasses/sizing';
import { afterCssEnd } from 'qv/ui/transitions/css-end';
import { POP_IN, POP_MS, POP_OUT } from 'qv/ui/transitions/pop';
import { ViewController } from 'qv/ui/view-controller';
import { asElementSet, type ElementSource, elementsOf, parseMarkup } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';
import { UidUtil } from 'qv/utils/uid-util';
import popoverTemplate from 'templates/qv/ui/popover.html';

/** Elements, or a view or controller that has some. */
export type PopoverContent = ElementSource | { $el: JQuery };

export interface PopoverOptions {
  id?: string;
  classes?: string;
  /** The name for those who cannot see the popover, if its header has no title. */
  label?: string;
  /** Where the popover and its shade are put; the page's body by default. */
  container?: ElementSource;
  tmpl?: Template;
}

type Phase = 'hidden' | 'showing' | 'shown' | 'dismissing';

const DEFAULT_MARGIN = 5;
const MODAL_SLIDE_MS = 500;
const RECT_EDGES: readonly AnchorEdge[] = ['right', 'left', 'bottom', 'top'];

/** The bar of a navigation controller or a tab controller. */
function barOf(controller: ViewController & { navigationBar?: PopoverContent; tabBar?: PopoverContent }) {
  return controller.navigationBar ?? controller.tabBar;
}

/**
 * A floating panel: beside an anchor with an arrow on it, centred, or modal and sliding up over a shade. It hosts
 * elements or a view controller, and destroys neither. Its events are the page library's: `$(popover).on(...)`.
 */
export class Popover {
  static readonly AUTO_RESIZE_NONE = 'none';
  static readonly AUTO_RESIZE_WIDTH = 'width';
  static readonly AUTO_RESIZE_HEIGHT = 'height';
  static readonly AUTO_RESIZE_BOTH = 'both';

  static readonly ANCHOR_EDGE_NONE = 'none';
  static readonly ANCHOR_EDGE_LEFT = 'left';
  static readonly ANCHOR_EDGE_RIGHT = 'right';
  static readonly ANCHOR_EDGE_TOP = 'top';
  static readonly ANCHOR_EDGE_BOTTOM = 'bottom';

  static readonly ARROW_DIRECTION_UP = ArrowDirection.UP;
  static readonly ARROW_DIRECTION_DOWN = ArrowDirection.DOWN;
  static readonly ARROW_DIRECTION_LEFT = ArrowDirection.LEFT;
  static readonly ARROW_DIRECTION_RIGHT = ArrowDirection.RIGHT;
  static readonly ARROW_DIRECTION_ANY = ArrowDirection.ANY;

  static readonly EVENT_WILL_SHOW = 'will_show';
  static readonly EVENT_SHOW = 'show';
  static readonly EVENT_WILL_DISMISS = 'will_dismiss';
  static readonly EVENT_DISMISS = 'dismiss';

  /** A box of the window's size less a margin on every side, at the container's offset. */
  static getContainerRect(container: ElementSource = document.body, margin = DEFAULT_MARGIN): Box {
    const { offsetLeft, offsetTop } = $(container)[0];
    return insetBox(offsetLeft, offsetTop, windowSize(), margin);
  }

  /** Whether a popover of this size, opened from the anchor's edge in this direction, stays inside the page. */
  static testPopoverPosition(
    anchor: ElementSource,
    edge: AnchorEdge,
    direction: number,
    width: number,
    height: number,
  ) {
    const box = $(anchor)[0].getBoundingClientRect();
    return hasRoom(box, edge, direction, { width, height }, windowSize(), Popover.getContainerRect());
  }

  /** A newly assigned template is used from the next `show` on. */
  tmpl?: Template;
  /** A modal popover always has its shade. */
  showShade = false;
  useShowTransition = true;
  /** Whether a modal popover slides out. */
  useDismissTransition = true;
  /** Attempts to dismiss raise "will_dismiss" and leave the popover shown. */
  blockDismiss = false;
  /** The press that dismisses the popover also clicks what lies under it. */
  allowDismissEventPassthrough = false;

  private readonly settings: FrameSettings;
  private readonly identity: Pick<PopoverOptions, 'id' | 'classes' | 'label'>;
  private readonly shade = new PopoverShade();
  private readonly placer = new PopoverPlacer();
  private frame: PopoverFrame;
  private phase: Phase = 'hidden';
  private layingOut = false;
  private anchoring?: Anchoring;
  private $generatedAnchor?: JQuery;
  private $header?: JQuery;
  private $content?: JQuery;
  private hostedController?: ViewController;
  private outsideInput?: OutsideInput;
  private leaveLayer?: () => void;
  private _zIndex?: number;

  constructor({ id, classes, label, container = document.body, tmpl = popoverTemplate }: PopoverOptions = {}) {
    const $container = asElementSet(container);
    if (!$container) throw new TypeError('Popover: options.container must be of type Element or jQuery.');
    this.tmpl = tmpl;
    this.identity = { id, classes, label };
    this.settings = {
      container: $container[0],
      explicit: { width: UNSET, height: UNSET },
      limits: {},
      margin: DEFAULT_MARGIN,
      modal: false,
      resizeRule: Popover.AUTO_RESIZE_HEIGHT,
    };
    this.frame = new PopoverFrame($('<div>'), this.settings);
  }

  get el(): HTMLElement {
    return this.$el[0];
  }

  /** Each showing renders a new element. */
  get $el(): JQuery {
    return this.frame.$el;
  }

  get container(): HTMLElement {
    return this.settings.container;
  }

  /** Goes into the popover at the next showing. */
  get header(): JQuery | undefined {
    return this.$header;
  }

  set header(header: PopoverContent | null | undefined) {
    const $header = header
      ? elementsOf(header, 'Popover.header: Must be an Element or a valid jQuery object.')
      : undefined;
    if ($header?.[0] === this.$header?.[0]) return;
    this.$header?.detach();
    this.$header = $header;
    this.requestLayout();
  }

  /** A controller's navigation bar or tab bar becomes the header, and the popover follows the controller's size. */
  get content(): JQuery | undefined {
    return this.$content;
  }

  set content(content: PopoverContent | null | undefined) {
    const $content = content
      ? elementsOf(content, 'Popover.content: Must be an Element or a valid jQuery object.')
      : undefined;
    this.host(content instanceof ViewController ? content : undefined);
    if ($content?.[0] === this.$content?.[0]) return;
    // Someone else may have taken the old content into their own element since.
    this.$content?.filter((_, node) => this.el.contains(node)).detach();
    this.$content = $content;
    if ($content && this.isShown()) this.frame.$contentContainer.append($content);
    this.requestLayout();
  }

  get zIndex(): number | undefined {
    return this._zIndex;
  }

  set zIndex(zIndex: number | undefined) {
    this._zIndex = zIndex;
    this.$el.css('z-index', zIndex ?? '');
    this.shade.zIndex = zIndex;
  }

  /** The distance kept from the container's edges. */
  get margin(): number {
    return this.settings.margin;
  }

  set margin(margin: number) {
    if (margin === this.settings.margin) return;
    this.settings.margin = margin;
    this.requestLayout();
  }

  /** Reads as last measured, or -1 before the first `show`. An assigned width only takes part in the measuring. */
  get width(): number {
    return this.frame.size.width;
  }

  set width(width: ExplicitSize) {
    this.settings.explicit.width = width;
    this.requestLayout();
  }

  get height(): number {
    return this.frame.size.height;
  }

  set height(height: ExplicitSize) {
    this.settings.explicit.height = height;
    this.requestLayout();
  }

  /** A limit that was not assigned comes from the style sheet, or else from the window. */
  get minWidth(): number {
    return this.frame.limits.width.min;
  }

  set minWidth(limit: number) {
    this.setLimit('minWidth', limit, 'maxWidth', Math.max);
  }

  get maxWidth(): number {
    return this.frame.limits.width.max;
  }

  set maxWidth(limit: number) {
    this.setLimit('maxWidth', limit, 'minWidth', Math.min);
  }

  get minHeight(): number {
    return this.frame.limits.height.min;
  }

  set minHeight(limit: number) {
    this.setLimit('minHeight', limit, 'maxHeight', Math.max);
  }

  get maxHeight(): number {
    return this.frame.limits.height.max;
  }

  set maxHeight(limit: number) {
    this.setLimit('maxHeight', limit, 'minHeight', Math.min);
  }

  /** Assigning also resets the resize rule: a modal popover does not follow its content. */
  get modal(): boolean {
    return this.settings.modal;
  }

  set modal(modal: boolean) {
    this.resizeRule = modal ? Popover.AUTO_RESIZE_NONE : Popover.AUTO_RESIZE_BOTH;
    this.settings.modal = modal;
  }

  get resizeRule(): ResizeRule {
    return this.settings.resizeRule;
  }

  set resizeRule(rule: ResizeRule) {
    this.settings.resizeRule = rule;
    this.requestLayout();
  }

  /** Whether the popover takes up space in the page, which it also does while it comes and goes. */
  isShown(): boolean {
    return this.$el.is(':visible');
  }

  /**
   * @param anchor none centres the popover
   * @param anchorEdge the edges to try, in order; none aims at the anchor's centre
   * @param permittedArrowDirections a set of direction bits, or one set for each edge
   */
  show(
    anchor?: ElementSource | null,
    anchorEdge?: AnchorEdge | readonly AnchorEdge[] | null,
    permittedArrowDirections?: number | readonly number[],
  ): void {
    if (this.isShown() || this.phase === 'showing') return;
    const $anchor = asElementSet(anchor);
    if (anchor && !$anchor) throw new TypeError('Popover.show: anchor must be an Element or a valid jQuery object.');
    this.render();

    if ($anchor?.parent().length === 0) $anchor.appendTo(this.container);
    this.anchoring = $anchor && {
      $anchor,
      edges: anchorEdge && anchorEdge !== Popover.ANCHOR_EDGE_NONE ? [anchorEdge].flat() : undefined,
      directions: permittedArrowDirections || ArrowDirection.UP,
    };
    this.phase = 'showing';
    const hasShade = this.modal || this.showShade;
    if (hasShade)
      this.shade.raise(this.container, { isLight: this.showShade, trapsRelease: !this.allowDismissEventPassthrough });
    this.$el.css({ visibility: 'hidden', position: 'absolute' }).appendTo(this.container);
    try {
      this.requestLayout();
    } catch (error) {
      this.leavePage();
      throw error;
    }

    this.$el.css('visibility', '');
    this.outsideInput = new OutsideInput(this.el, (press) => this.dismiss(press));
    const leave = () => this.dismiss();
    this.leaveLayer = raiseLayer({ element: this.el, isModal: hasShade, onEscape: leave });
    BackButtonController2.sharedInstence().push(leave, this.el);
    $(window).on('resize.popover', this.onWindowResize);
    $(this).triggerHandler(Popover.EVENT_WILL_SHOW);
    if (this.phase === 'showing') this.animateIn();
  }

  /** Shows at a point of the container; without one, at the anchor that the popover already has. */
  showAt(x?: number, y?: number, permittedArrowDirections?: number): void {
    const rect = x && y ? { x, y, width: 0, height: 0 } : undefined;
    this.show(this.anchorAt(rect), undefined, permittedArrowDirections);
  }

  /** Shows beside a rectangle of the container, on the first side with room: right, left, below, above. */
  showAtRect(rect?: Position & Size, permittedArrowDirections?: number | readonly number[]): void {
    this.show(this.anchorAt(rect), RECT_EDGES, permittedArrowDirections);
  }

  /** @param press the press outside the popover that dismisses it, if there was one */
  dismiss(press?: PointerInput): void {
    if (press && this.allowDismissEventPassthrough) passClickThrough(press);
    // "show" always comes before "dismiss", even when the popover is still on its way in.
    if (!this.blockDismiss) this.finishShowing();
    if (!this.canDismiss()) return;
    $(this).triggerHandler(Popover.EVENT_WILL_DISMISS);
    if (this.blockDismiss || !this.canDismiss()) return;

    this.phase = 'dismissing';
    this.stopListening();
    this.animateOut(() => {
      this.leavePage();
      $(this).triggerHandler(Popover.EVENT_DISMISS);
    });
  }

  /** Measures and places the popover again, if it is shown. */
  requestLayout(): void {
    if (this.layingOut || !this.isShown()) return;
    this.layingOut = true;
    try {
      this.frame.measure(this.$content ?? $(), this.hostedController);
      this._layout();
    } finally {
      this.layingOut = false;
    }
  }

  /** Places the popover at the size last measured. */
  _layout(): void {
    try {
      if (this.anchoring) this.frame.placeAt(this.anchoring, this.placer);
    } catch {
      console.warn('Could not position popover near anchor element. Falling back to centered popover.');
      this.anchoring = undefined;
    }
    if (!this.anchoring) this.frame.center();
    this.frame.writeSize();
    this.layoutChildren();
  }

  private render(): void {
    if (!this.tmpl) throw new Error('Popover: Template function not specified.');
    const { id, classes = '', label = this.hostedController?.title } = this.identity;
    this.frame = new PopoverFrame(parseMarkup(this.tmpl({})), this.settings);
    this.$el
      .attr({ id, 'data-ui-component': 'popover', 'aria-label': label })
      .addClass(classes)
      .toggleClass('modal', this.modal)
      .css({ zIndex: this._zIndex ?? '' });
    this.frame.$header.append(this.$header ?? []);
    // A navigation bar's title changes with the screens.
    const [title] = this.frame.$header.find('.nav-middle-view');
    if (title) {
      title.id ||= UidUtil.generateUID();
      this.$el.attr('aria-labelledby', title.id);
    }
    this.frame.$contentContainer
      .append(this.$content ?? [])
      .on(Events.EVENT_LAYOUT_CHANGED_CONTAINER, (_event, width?: number, height?: number) => {
        this.onContentSize(width, height);
      });
  }

  private host(controller: ViewController | undefined): void {
    this.hostedController?.off(ViewController.EVENT_SIZE_CHANGE, this.onHostedSizeChange);
    this.hostedController = controller?.on(ViewController.EVENT_SIZE_CHANGE, this.onHostedSizeChange);
    const bar = controller && barOf(controller);
    if (bar) this.header = bar;
  }

  private setLimit(name: LimitName, limit: number, opposite: LimitName, yielding: typeof Math.max): void {
    const { limits } = this.settings;
    limits[name] = limit;
    if (limits[opposite]) limits[opposite] = yielding(limits[opposite], limit);
    this.requestLayout();
  }

  private anchorAt(rect: (Position & Size) | undefined): JQuery | undefined {
    if (!rect || this.isShown()) return this.anchoring?.$anchor;
    const { x: left, y: top, width, height } = rect;
    this.$generatedAnchor = $('<div class="popover-anchor">').css({ left, top, width, height });
    return this.$generatedAnchor;
  }

  private animateIn(): void {
    const { frame } = this;
    const finish = () => this.frame === frame && this.finishShowing();
    if (this.modal) {
      transition(this.$el, { y: this.slideDistance() }, { duration: 0 });
      transition(this.$el, { y: 0 }, { duration: this.useShowTransition ? MODAL_SLIDE_MS : 0, complete: finish });
    } else if (this.useShowTransition) {
      this.$el.addClass(POP_IN);
      afterCssEnd(this.el, 'animationend', POP_MS, finish);
    } else {
      finish();
    }
  }

  private finishShowing(): void {
    if (this.phase !== 'showing') return;
    this.phase = 'shown';
    this.$el.css({ ...this.frame.size }).removeClass(POP_IN);
    this.onWindowResize();
    this.hostedController?.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
    $(this).triggerHandler(Popover.EVENT_SHOW);
    this.layoutChildren();
    this.outsideInput?.dismissOnPress();
  }

  private canDismiss(): boolean {
    return this.phase === 'showing' || this.phase === 'shown';
  }

  private animateOut(done: () => void): void {
    this.shade.fadeOut();
    if (Environment.isWindows()) {
      done();
    } else if (this.modal) {
      const duration = this.useDismissTransition ? MODAL_SLIDE_MS : 0;
      transition(this.$el, { y: this.slideDistance() }, { duration, complete: done });
    } else {
      this.$el.addClass(POP_OUT);
      afterCssEnd(this.el, 'animationend', POP_MS, done);
    }
  }

  /** How far a modal popover slides: from its place to just below the shade. */
  private slideDistance(): number {
    return this.container.offsetTop + this.shade.height - this.el.offsetTop;
  }

  private stopListening(): void {
    this.outsideInput?.stop();
    this.leaveLayer?.();
    BackButtonController2.sharedInstence().remove(this.el);
    this.frame.$contentContainer.off(Events.EVENT_LAYOUT_CHANGED);
    $(window).off('resize.popover', this.onWindowResize);
  }

  private leavePage(): void {
    this.stopListening();
    this.frame.releaseContent();
    this.$generatedAnchor?.remove();
    this.shade.remove();
    this.$el.removeClass(`modal ${POP_OUT}`).css('visibility', 'hidden').detach();
    this.phase = 'hidden';
  }

  private layoutChildren(): void {
    this.$header?.triggerHandler(Events.EVENT_LAYOUT_CHANGED);
    if (this.hostedController) {
      this.hostedController.requestLayout();
      return;
    }
    this.frame.stretchContent(this.$content ?? $());
    notifyLayoutChanged(this.$el);
  }

  private onContentSize(width?: number, height?: number): void {
    if (!this.isShown()) {
      this.frame.resetSize();
    } else if (width && height && !this.layingOut && !isEqual({ width, height }, this.frame.contentSize)) {
      this.frame.resizeContent({ width, height }, () => this.layoutChildren());
    }
  }

  private readonly onHostedSizeChange = () => {
    this.onContentSize(this.hostedController?.measuredWidth, this.hostedController?.measuredHeight);
  };

  private readonly onWindowResize = () => {
    // A popover that is still popping in is scaled down, and would be measured too small. `finishShowing` measures it.
    const isPoppingIn = this.phase === 'showing' && !this.modal;
    if (!isPoppingIn && !isEqual(windowSize(), this.frame.windowSize)) this.requestLayout();
  };
}

register('qv.ui.Popover', Popover);
