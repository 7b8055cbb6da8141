import 'css/view-controller.css';
import { $, transition } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { VeveravodEventManager } from 'qv/client/tracking/veveravod-event-manager';
import { Events, notifyLayoutChanged } from 'qv/ui/events';
import type { NavigationController } from 'qv/ui/navigation-controller';
import { NavigationItem } from 'qv/ui/navigation-item';
import { blockInput } from 'qv/ui/navigationClasses/input-block';
import { DeprecatedControllerApi } from 'qv/ui/viewClasses/deprecated-controller-api';
import { ClassGroup, type ElementSource, parseMarkup, replaceElement, stateClasses } from 'qv/ui/viewClasses/elements';
import {
  clampSize,
  cssDimension,
  type Dimension,
  type Limits,
  outerSizeWith,
  type RequestedSize,
} from 'qv/ui/viewClasses/size-limits';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import presentedContainerTemplate from 'templates/qv/ui/presented-view-controller-container.html';

export type DestructionPolicy = 'auto' | 'always' | 'never';
export type ModalPresentationStyle = 'modal_full_screen' | 'modal_page_sheet' | 'modal_form_sheet';

export interface ViewControllerOptions {
  id?: string;
  classes?: string;
  title?: string;
  navigationItem?: NavigationItem;
  parentViewController?: ViewController;
  destructionPolicy?: DestructionPolicy;
  modalPresentationStyle?: ModalPresentationStyle;
  fullScreenLayout?: boolean;
  wrapWidth?: boolean;
  wrapHeight?: boolean;
}

const PRESENTATION_MS = 300;
const OWN_LAYOUT_NOTICE = `${Events.EVENT_LAYOUT_CHANGED}.ViewController`;

/**
 * The controller of one screen. It makes its element when that is first read, and holds the screen's place in the
 * tree of screens, its navigation item and its size. Containers drive it by the life-cycle events and `requestLayout`.
 */
export class ViewController extends DeprecatedControllerApi {
  /** The view of a covered screen may be destroyed when the stack grows deep. */
  static readonly DESTRUCTION_POLICY_AUTO = 'auto';
  /** The view is destroyed as soon as the screen is covered. */
  static readonly DESTRUCTION_POLICY_ALWAYS = 'always';
  static readonly DESTRUCTION_POLICY_NEVER = 'never';

  static readonly MODAL_FULL_SCREEN = 'modal_full_screen';
  static readonly MODAL_PAGE_SHEET = 'modal_page_sheet';
  static readonly MODAL_FORM_SHEET = 'modal_form_sheet';

  static readonly EVENT_VIEW_WILL_APPEAR = 'view_will_appear';
  static readonly EVENT_VIEW_DID_APPEAR = 'view_did_appear';
  static readonly EVENT_VIEW_WILL_DISAPPEAR = 'view_will_disappear';
  static readonly EVENT_VIEW_DID_DISAPPEAR = 'view_did_disappear';
  static readonly EVENT_VIEW_DESTROYED = 'view_destroyed';
  static readonly EVENT_SIZE_CHANGE = 'size_change';

  parentViewController?: ViewController;
  presentingViewController?: ViewController;
  presentedViewController?: ViewController;
  destructionPolicy: DestructionPolicy;
  modalPresentationStyle?: ModalPresentationStyle;
  /** The screen covers the navigation bar's place. */
  fullScreenLayout: boolean;
  /** Asks the navigation controller to give the element its size in pixels. */
  sizeMe?: boolean;
  /** Reported to usage tracking each time the screen appears. */
  screenName?: string;
  /** True and false both make the view take its natural size. A function sets the measured size itself. */
  simpleMeasure?: boolean | (() => void);

  /** True from "view_did_appear" to "view_did_disappear". */
  _isVisible = false;
  /** True while `requestLayout` runs. */
  _layoutRequested = false;

  protected _$el?: JQuery;
  protected _viewAttached = false;
  protected _width?: RequestedSize;
  protected _height?: RequestedSize;
  protected _childViewControllers?: ViewController[];

  private readonly elementId?: string;
  private _title?: string;
  private _classes?: string;
  private _navigationItem?: NavigationItem;
  private _wrapWidth: boolean;
  private _wrapHeight: boolean;
  private viewLoaded = false;
  private attachCheck?: number;
  private $presentedContainer?: JQuery;
  private readonly ownClasses = new ClassGroup();
  private readonly stateClasses = new ClassGroup();

  constructor(options: ViewControllerOptions = {}) {
    super(ViewController.EVENT_SIZE_CHANGE);
    this.elementId = options.id;
    this._classes = options.classes;
    this._title = options.title;
    this.parentViewController = options.parentViewController;
    this.destructionPolicy = options.destructionPolicy ?? ViewController.DESTRUCTION_POLICY_AUTO;
    this.modalPresentationStyle = options.modalPresentationStyle;
    this.fullScreenLayout = options.fullScreenLayout ?? false;
    this._wrapWidth = options.wrapWidth ?? false;
    this._wrapHeight = options.wrapHeight ?? false;
    if (options.navigationItem) this.replaceNavigationItem(options.navigationItem);
    this.trackVisibility();
  }

  /** Runs once, when the view is first found inside the page. */
  onAttachView?(): void;

  get el(): HTMLElement {
    return this.$el[0];
  }

  set el(element: HTMLElement) {
    this.$el = $(element);
  }

  /** Reading makes the view when there is none. A new element takes the old one's place in the page. */
  get $el(): JQuery {
    const $el = this._$el ?? this._initView();
    this._handleAttachView();
    return this._$el ?? $el;
  }

  set $el($el: JQuery) {
    if ($el[0] === this._$el?.[0]) return;
    replaceElement(this._$el, $el);
    this._$el = $el;
    this._initView();
  }

  /** A navigation item that shows the title follows its changes. */
  get title(): string | undefined {
    return this._title;
  }

  set title(title: string | undefined) {
    if (title === this._title) return;
    const item = this._navigationItem;
    const showsTitle = item && item.middleContent === this._title;
    // Stored first: whoever hears that the navigation item has changed may read the title.
    this._title = title;
    if (showsTitle) item.middleContent = title;
  }

  get classes(): string | undefined {
    return this._classes;
  }

  set classes(classes: string | undefined) {
    if (classes === this._classes) return;
    this._classes = classes;
    this.invalidateProperty('classes');
  }

  get navigationItem(): NavigationItem {
    this._navigationItem ??= new NavigationItem();
    return this._navigationItem;
  }

  set navigationItem(item: NavigationItem) {
    this.replaceNavigationItem(item);
  }

  /** The nearest navigation controller above this screen. */
  get presentingNavigationController(): NavigationController | undefined {
    const parent = this.parentViewController;
    return parent?.isNavigationController() ? parent : parent?.presentingNavigationController;
  }

  get childViewControllers(): ViewController[] {
    this._childViewControllers ??= [];
    return this._childViewControllers;
  }

  set childViewControllers(children: ViewController[]) {
    for (const child of children) child.parentViewController = this;
    this._childViewControllers = children;
  }

  /** The view takes its natural width instead of filling its parent. The screens inside it do the same. */
  get wrapWidth(): boolean {
    return this._wrapWidth;
  }

  set wrapWidth(wrap: boolean) {
    if (wrap === this._wrapWidth) return;
    this._wrapWidth = wrap;
    for (const controller of this.containedControllers()) controller.wrapWidth = wrap;
  }

  get wrapHeight(): boolean {
    return this._wrapHeight;
  }

  set wrapHeight(wrap: boolean) {
    if (wrap === this._wrapHeight) return;
    this._wrapHeight = wrap;
    for (const controller of this.containedControllers()) controller.wrapHeight = wrap;
  }

  isViewLoaded(): boolean {
    return this._$el !== undefined && this.viewLoaded;
  }

  /** Builds the view: return it, assign `el` or `$el`, or fill the empty element that is already there. */
  // biome-ignore lint/suspicious/noConfusingVoidType: overrides that assign the element return nothing
  onCreateView(): ElementSource | void {}

  /** Drops the element. The controller lives on, and makes a new one when it is next read. */
  onDestroyView(): void {
    for (const controller of this.containedControllers()) controller.onDestroyView();
    // A presented screen, even one that is sliding away, may outlive this one and must keep its handlers.
    this._$el?.children('.presented-view-controller').children().detach();
    this._$el?.remove();
    this._$el = undefined;
    this.viewLoaded = false;
  }

  render(changed: Changes = null): void {
    if (!this._$el) return;
    if (changed && hasChanged(changed, 'state', 'lastState')) this.drawState(this._$el);
    if (hasChanged(changed, 'classes')) this.ownClasses.apply(this._$el, this._classes);
  }

  /** Works out `measuredWidth` and `measuredHeight`, within the CSS limits of the element's parent. */
  measure(width: RequestedSize = '100%', height: RequestedSize = '100%'): void {
    const $el = this._$el;
    if (!$el || !this.viewLoaded) return;
    if (typeof this.simpleMeasure === 'function') {
      this.simpleMeasure();
    } else if (this.simpleMeasure !== undefined) {
      this._measuredWidth = outerSizeWith($el, 'width', 'auto');
      this._measuredHeight = outerSizeWith($el, 'height', 'auto');
    }
    const sizeFor = (dimension: Dimension, requested: RequestedSize, simpleSize: number) => {
      if (typeof requested === 'number') return requested;
      return this.simpleMeasure === undefined ? outerSizeWith($el, dimension, requested) : simpleSize;
    };
    this.recordWidth(width, sizeFor('width', width, this._measuredWidth));
    this.recordHeight(height, sizeFor('height', height, this._measuredHeight));
  }

  /** Writes the measured size. A screen without children also tells the components around and inside it. */
  layout(): void {
    const $el = this._$el;
    if (!$el || !this.viewLoaded) return;
    $el.css({ width: this.fixedWidth ?? '100%', height: this.fixedHeight ?? '100%' });
    if (!this._childViewControllers?.length) notifyLayoutChanged($el.parent(), $el);
    this.presentedViewController?.layout();
  }

  /** Measures and lays out now, the containers first. A size that is not given stays as it was last requested. */
  requestLayout(width?: RequestedSize, height?: RequestedSize): void {
    if (this._isLayoutRequested()) return;
    this._layoutRequested = true;
    try {
      this._handleAttachView();
      if (!this._viewAttached) return;
      if (!this.presentingViewController) this.parentViewController?.requestLayout(width, height);
      this._width = width ?? this._width ?? (this._wrapWidth ? 'auto' : '100%');
      this._height = height ?? this._height ?? (this._wrapHeight ? 'auto' : '100%');
      this.measure(this._width, this._height);
      this.layout();
    } finally {
      this._layoutRequested = false;
    }
  }

  /** Slides a screen up over this one. Does nothing while another is presented. Back dismisses and destroys the screen. */
  presentViewController(controller: ViewController): void {
    if (this.presentedViewController) return;
    this.presentedViewController = controller;
    controller.parentViewController = this;
    controller.presentingViewController = this;
    controller.trigger(ViewController.EVENT_VIEW_WILL_APPEAR);

    const $container = parseMarkup(presentedContainerTemplate({})).append(controller.$el).appendTo(this.$el);
    this.$presentedContainer = $container;
    BackButtonController2.sharedInstence().push(() => this.dismissViewController(), $container[0]);
    // The Tab key must not lead into the covered screen.
    $container.siblings().prop('inert', true);
    // A screen that stood elsewhere before still has the size that it was given there.
    controller.requestLayout();
    const complete = () => {
      if (this.$presentedContainer !== $container) return;
      $container.css('transform', '');
      controller.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
    };
    transition($container, { y: '100%' }, { duration: 0 });
    transition($container, { y: 0 }, { duration: PRESENTATION_MS, complete });
  }

  /** Slides the presented screen away. A presented screen can also dismiss itself by this. */
  dismissViewController(_ignored?: unknown, destroy = true): void {
    const controller = this.presentedViewController;
    const $container = this.$presentedContainer;
    if (!controller || !$container) {
      this.presentingViewController?.dismissViewController(_ignored, destroy);
      return;
    }
    controller.trigger(ViewController.EVENT_VIEW_WILL_DISAPPEAR);
    controller.presentingViewController = undefined;
    this.presentedViewController = undefined;
    this.$presentedContainer = undefined;
    BackButtonController2.sharedInstence().remove($container[0]);
    $container.siblings().prop('inert', false);
    // A second tap on the button that closes a screen must not reach what lies beneath it.
    const unblock = blockInput($container.siblings());
    const complete = () => {
      unblock();
      controller.trigger(ViewController.EVENT_VIEW_DID_DISAPPEAR);
      if (destroy) controller.destroy();
      // Removing the container with the screen inside would strip the handlers of a screen that lives on.
      $container.children().detach();
      $container.remove();
    };
    transition($container, { y: '100%' }, { duration: PRESENTATION_MS, complete });
  }

  /** Leaves the list of children as it is, so that a container can go on to destroy them. */
  destroy(): void {
    this.onDestroyView();
    this.cancelValidation();
    clearTimeout(this.attachCheck);
    this._navigationItem = undefined;
    this.parentViewController = undefined;
    this.presentedViewController = undefined;
    this.presentingViewController = undefined;
    this.$presentedContainer = undefined;
    this.trigger(ViewController.EVENT_VIEW_DESTROYED);
    this.off(ViewController.EVENT_VIEW_DID_APPEAR).off(ViewController.EVENT_VIEW_DID_DISAPPEAR);
  }

  /** Runs `onAttachView` if the view has reached the page. Containers call it after inserting a child. */
  _handleAttachView(): void {
    if (this._viewAttached) return;
    if (this._$el && document.body.contains(this._$el[0])) {
      clearTimeout(this.attachCheck);
      this._viewAttached = true;
      this.onAttachView?.();
    } else {
      // Whoever asked for the element usually inserts it in the same turn, so one later look is enough.
      this.attachCheck ??= window.setTimeout(() => this._handleAttachView());
    }
  }

  /** Whether this screen or one above it is being laid out, which is what keeps layout notices from recursing. */
  _isLayoutRequested(): boolean {
    return this._layoutRequested || (this.parentViewController?._isLayoutRequested() ?? false);
  }

  /** Keeps `_isVisible` up to date and reports the screen's appearances. */
  protected trackVisibility(): void {
    this.on(ViewController.EVENT_VIEW_DID_APPEAR, () => {
      this._isVisible = true;
      if (this.screenName) VeveravodEventManager.screen(this.screenName);
    });
    this.on(ViewController.EVENT_VIEW_DID_DISAPPEAR, () => {
      this._isVisible = false;
    });
  }

  protected isNavigationController(): this is NavigationController {
    return false;
  }

  /** Makes the element when there is none, and marks it as this controller's. */
  protected _initView(): JQuery {
    if (!this._$el) {
      this._$el = $('<div>');
      const view = this.onCreateView();
      if (view) this._$el = $(view);
    }
    const $el = this._$el.addClass('view-controller').attr('data-ui-component', 'view-controller');
    if (this.elementId) $el.attr('id', this.elementId);
    this.ownClasses.apply($el, this._classes);
    this.drawState($el);
    $el.off(OWN_LAYOUT_NOTICE).on(OWN_LAYOUT_NOTICE, () => this.requestLayout());
    this.viewLoaded = true;
    return $el;
  }

  /** A computed size limit in pixels: infinite for an unset maximum, -1 for an unset minimum. */
  protected _getCSSDimension(element: HTMLElement | null | undefined, name: string): number {
    return cssDimension(element, name);
  }

  /** The CSS minimum and maximum of the element that holds the view. */
  protected parentLimits(dimension: Dimension): Limits {
    const parent = this._$el?.[0].parentElement;
    return {
      min: this._getCSSDimension(parent, `min-${dimension}`),
      max: this._getCSSDimension(parent, `max-${dimension}`),
    };
  }

  /** Stores the outcome of measuring, held within the parent's limits, together with what was asked for. */
  protected recordWidth(requested: RequestedSize, measured: number): void {
    this._measuredWidth = clampSize(measured, this.parentLimits('width'));
    this._width = typeof requested === 'number' ? this._measuredWidth : requested;
  }

  protected recordHeight(requested: RequestedSize, measured: number): void {
    this._measuredHeight = clampSize(measured, this.parentLimits('height'));
    this._height = typeof requested === 'number' ? this._measuredHeight : requested;
  }

  /** The width in pixels that layout writes; none when the view fills its parent. */
  protected get fixedWidth(): number | undefined {
    return this._width === 'auto' || this._width === this._measuredWidth ? this._measuredWidth : undefined;
  }

  protected get fixedHeight(): number | undefined {
    return this._height === 'auto' || this._height === this._measuredHeight ? this._measuredHeight : undefined;
  }

  private containedControllers(): ViewController[] {
    return (this._childViewControllers ?? []).concat(this.presentedViewController ?? []);
  }

  /** A screen without states carries no state classes. */
  private drawState($el: JQuery): void {
    if (this.hasState) this.stateClasses.apply($el, stateClasses(this.state, this.lastState));
  }

  private replaceNavigationItem(item: NavigationItem): void {
    if (item === this._navigationItem) return;
    if (!item.middleContent && this._title) item.middleContent = this._title;
    this._navigationItem = item;
    // The event bubbles up to the navigation controller that holds this screen.
    this._$el?.trigger(NavigationItem.EVENT_ITEM_UPDATED, [this]);
  }
}

register('qv.ui.ViewController', ViewController);
