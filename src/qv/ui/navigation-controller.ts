import { $, transition as animate } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import type { Template } from 'qv/core/template';
import { Events } from 'qv/ui/events';
import { NavigationBar } from 'qv/ui/navigation-bar';
import { NavigationItem } from 'qv/ui/navigation-item';
import { makeBackButton } from 'qv/ui/navigationClasses/back-button';
import { blockInput } from 'qv/ui/navigationClasses/input-block';
import { MovementQueue } from 'qv/ui/navigationClasses/movement-queue';
import { FadeTransition } from 'qv/ui/transitions/fade-transition';
import { SlideTransition } from 'qv/ui/transitions/slide-transition';
import { DEFAULT_TRANSITION_MS, type ScreenTransition, TRANSITION_END } from 'qv/ui/transitions/transition';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { limitStyles, type RequestedSize } from 'qv/ui/viewClasses/size-limits';
import { register } from 'qv/utils/register';
import navigationControllerTemplate from 'templates/qv/ui/navigation-controller.html';

export interface NavigationControllerOptions extends ViewControllerOptions {
  rootViewController?: ViewController;
  tmpl?: Template;
  headerHidden?: boolean;
  /** The view, and with it the root screen, is made only when the element is first read. */
  deferredCreation?: boolean;
  /** The controller counts as visible only once it has appeared, and passes its appearance events to its top screen. */
  smartEvents?: boolean;
}

/** An absent transition asks for the default one, and null for no movement. */
export type TransitionChoice = ScreenTransition | null | undefined;

/** What holds one stacked screen, and the transition that brought it. */
interface ViewContainer {
  $el: JQuery;
  transition?: TransitionChoice;
}

const {
  EVENT_VIEW_WILL_APPEAR: WILL_APPEAR,
  EVENT_VIEW_DID_APPEAR: DID_APPEAR,
  EVENT_VIEW_WILL_DISAPPEAR: WILL_DISAPPEAR,
  EVENT_VIEW_DID_DISAPPEAR: DID_DISAPPEAR,
} = ViewController;

function makeContainer(): JQuery {
  return $('<div class="navigation-view">').css('opacity', 0);
}

/**
 * A stack of screens under a navigation bar. One movement runs at a time; requests made meanwhile wait their turn.
 * A host may move the bar's element elsewhere, and the controller then keeps no room for it.
 */
export class NavigationController extends ViewController {
  /** Once this many screens are stacked above the pruning mark, the covered ones lose their views. */
  static readonly _DEFAULT_STACK_THRESHOLD = 30;
  static readonly _DEFAULT_TRANSITION_DURATION = DEFAULT_TRANSITION_MS;

  readonly navigationBar: NavigationBar;
  readonly deferredCreation: boolean;
  tmpl?: Template;
  _rootViewController?: ViewController;

  private $contents = $();
  private readonly _viewContainers: ViewContainer[] = [];
  private readonly _operationQueue = new MovementQueue();
  /** For each screen that Back can leave: its container, under which the Back handler is registered. */
  private readonly backPlaces = new WeakMap<ViewController, HTMLElement>();
  private _prunedViewIndex = 0;
  private _navigationBarVisible: boolean;

  constructor(options: NavigationControllerOptions = {}) {
    super(options);
    this.navigationBar = new NavigationBar({ hidden: options.headerHidden });
    this._navigationBarVisible = !options.headerHidden;
    this._rootViewController = options.rootViewController;
    this.tmpl = options.tmpl ?? navigationControllerTemplate;
    this.deferredCreation = options.deferredCreation ?? false;
    this._isVisible = !options.smartEvents;
    for (const name of options.smartEvents ? [DID_APPEAR, WILL_DISAPPEAR, DID_DISAPPEAR] : []) {
      this.on(name, () => this.topViewController?.trigger(name));
    }
    if (!this.deferredCreation) {
      this._initView();
      this._handleAttachView();
    }
  }

  /** The stack, bottom first. */
  get viewControllers(): readonly ViewController[] {
    return this.childViewControllers;
  }

  get topViewController(): ViewController | undefined {
    return this.childViewControllers.at(-1);
  }

  override onCreateView(): void {
    if (!this.tmpl) throw new Error('NavigationController: Template function not specified.');
    const $view = parseMarkup(this.tmpl({}));
    const $bar = this.navigationBar.$el;
    this.$contents = $view.children().last();
    $view.children().first().remove();
    if ($bar.parent().length === 0) $view.prepend($bar);
    if (!this._navigationBarVisible) this.$contents.css('top', 0);
    this.$el = $view;

    // The stack outlives the view when this controller is itself a covered screen.
    for (const { $el } of this._viewContainers) this.$contents.append($el);
    const top = this.topViewController;
    if (top) this._viewContainers.at(-1)?.$el.append(top.$el);
    else if (this._rootViewController) this.pushViewController(this._rootViewController, undefined, undefined, false);

    $view.on(Events.EVENT_LAYOUT_CHANGED_CONTAINER, (_event, width?: number, height?: number) => {
      if (!width || !height || !this.isDisplayed()) return;
      if (this.wrapWidth) $view.width(width);
      if (this.wrapHeight) $view.height(height);
    });
    $view.on(NavigationItem.EVENT_ITEM_UPDATED, (event, controller: ViewController) => {
      event.stopPropagation();
      for (const [index, child] of this.viewControllers.entries()) {
        if (child === controller) this.replaceBarItem(controller.navigationItem, index);
      }
    });
  }

  override onAttachView(): void {
    this.topViewController?._handleAttachView();
    this.requestLayout();
  }

  override onDestroyView(): void {
    if (this.ownsBar()) this.navigationBar.$el.detach();
    this.$contents.children().detach();
    super.onDestroyView();
  }

  /**
   * @param immediate shows the screen at once, and keeps the transition for the pop
   * @param addBackHandler whether the device's back button pops this screen; it does unless this is false
   */
  pushViewController(
    controller: ViewController,
    transition?: TransitionChoice,
    immediate?: boolean | null,
    addBackHandler?: boolean | null,
  ): void {
    if (!controller) throw new Error('NavigationController.pushViewController: viewController is invalid.');
    if (!this._$el) this._initView();
    // The container is in the page even while the push waits for its turn. Back takes the topmost container first, and
    // so leaves the screens in the right order.
    const $container = makeContainer().hide().appendTo(this.$contents);
    if (this.topViewController) this.allowBack(controller, $container, addBackHandler ?? true);
    this._operationQueue.whenIdle(() => this.push(controller, $container, transition, immediate ?? false));
  }

  popViewController(transition?: TransitionChoice): void {
    this._operationQueue.whenIdle(() => this.popTo(this.viewControllers.length - 2, transition));
  }

  /** Answers the device's back button and the bar's. Once either has sent the screen away, the other is ignored. */
  popViewControllerFromBackButton(screen: ViewController): void {
    if (!this.endBack(screen)) return;
    const { backButtonAction } = screen.navigationItem;
    if (backButtonAction) backButtonAction.call(this);
    else this.popViewController();
  }

  popToViewController(controller: ViewController, transition?: TransitionChoice): void {
    this._operationQueue.whenIdle(() => {
      const index = this.viewControllers.lastIndexOf(controller);
      if (index < 0)
        throw new Error('NavigationController.popToViewController: viewController not found or is invalid.');
      this.popTo(index, transition);
    });
  }

  popToRootViewController(transition?: TransitionChoice): void {
    this._operationQueue.whenIdle(() => this.popTo(0, transition));
  }

  popToViewControllerAtIndex(index: number, transition?: TransitionChoice): void {
    this.whenIdleAt(index, 'popToViewControllerAtIndex', () => this.popTo(index, transition));
  }

  /**
   * Puts a screen in the place of another. The top screen of a displayed controller goes with a transition, by default
   * a fade; any other is exchanged at once.
   * @param destroyOld false lets a screen that was on display keep its view, to be shown again later
   */
  replaceViewControllerAt(controller: ViewController, index: number, transition?: TransitionChoice, destroyOld = true) {
    if (!controller) throw new Error('NavigationController.replaceViewControllerAt: viewController is invalid.');
    this.whenIdleAt(index, 'replaceViewControllerAt', () => {
      controller.parentViewController = this;
      if (index === this.viewControllers.length - 1 && this.isDisplayed()) {
        this.replaceTop(controller, transition ?? new FadeTransition(), destroyOld);
      } else {
        this.replaceUnseen(controller, index);
      }
    });
  }

  /** With `animated`, the screen slides down to make room for the bar. A bar that is not displayed stays so. */
  showNavigationBar(animated = false): void {
    this.setBarVisible(true, animated);
  }

  /** With `animated`, the screen slides up over the bar, which stays displayed beneath it. */
  hideNavigationBar(animated = false): void {
    this.setBarVisible(false, animated);
  }

  override measure(width: RequestedSize = '100%', height: RequestedSize = '100%'): void {
    this._$el?.css({ width: '', height: '' });
    const top = this.topViewController;
    const $container = this._viewContainers.at(-1)?.$el;
    if (!top || !$container) {
      super.measure(width, height);
      return;
    }

    const coversBar = top.fullScreenLayout && this.ownsBar();
    const bar = coversBar ? 0 : this.barRoom();
    const screenHeight = typeof height === 'number' ? height - bar : height;
    const limits = limitStyles(this.parentLimits('width'), this.parentLimits('height'), bar);
    $container.css({ ...limits, width, height: coversBar ? 'auto' : screenHeight });
    top.measure(width, screenHeight);
    this.recordWidth(width, top.measuredWidth);
    this.recordHeight(height, top.measuredHeight + bar);
  }

  override layout(): void {
    const { _$el: $view, topViewController: top, fixedWidth, fixedHeight } = this;
    const $container = this._viewContainers.at(-1)?.$el;
    if (!$view || !top || !$container || this._operationQueue._viewInTransition || !this.isDisplayed()) return;

    const offset = top.fullScreenLayout ? 0 : this.barRoom();
    if (!top.fullScreenLayout || !this.ownsBar()) this.$contents.css('top', offset);
    $view.css({ width: fixedWidth ?? '', height: fixedHeight ?? '' });
    $container.css('width', fixedWidth ?? '100%');
    if (fixedHeight !== undefined) $container.css('height', fixedHeight - offset);
    else if (!top.fullScreenLayout) $container.css('height', '100%');
    this.navigationBar.$el.triggerHandler(Events.EVENT_LAYOUT_CHANGED);

    if (top.sizeMe && this._width) top.$el.css({ width: this._measuredWidth, height: this._measuredHeight - offset });
    if (!top._layoutRequested) top.layout();
    this.presentedViewController?.measure();
    this.presentedViewController?.layout();
    if (this._width === 'auto' || this._height === 'auto') {
      $view.parent().triggerHandler(Events.EVENT_LAYOUT_CHANGED_CONTAINER, [$view.width(), $view.height()]);
    }
  }

  override destroy(): void {
    this._operationQueue.clear();
    // The base class drops the views of the remaining screens. Destroyed first, they lose their views only once.
    this.discardAbove(-1);
    super.destroy();
    this.navigationBar.empty();
    this.$contents = $();
    this._rootViewController = undefined;
  }

  protected override isNavigationController(): this is NavigationController {
    return true;
  }

  /** The stack may change while a request waits, so its index is checked again when its turn comes. */
  private whenIdleAt(index: number, name: string, operation: () => void): void {
    const check = () => {
      if (!Number.isInteger(index)) throw new Error(`NavigationController.${name}: index must be specified.`);
      if (!this.viewControllers[index]) throw new Error(`NavigationController.${name}: index is out of bounds.`);
    };
    check();
    this._operationQueue.whenIdle(() => {
      check();
      operation();
    });
  }

  /** Plays the transition between two containers, if there is one, and then runs `end` and the waiting requests. */
  private move(
    transition: TransitionChoice,
    way: 'play' | 'reverse',
    [from, to]: (JQuery | undefined)[],
    end: () => void,
  ) {
    const finish = () => {
      // The controller has been destroyed during the movement.
      if (this.viewControllers.length === 0) return;
      this.navigationBar.$el.css('z-index', '');
      end();
      this._operationQueue.resume();
    };
    if (!transition) {
      finish();
      return;
    }
    if (!this.isDisplayed()) transition.duration = 0;
    transition.fromView = from;
    transition.toView = to;
    this._operationQueue._viewInTransition = true;
    $(transition).one(TRANSITION_END, finish);
    transition[way]();
  }

  private settle(): void {
    this._operationQueue._viewInTransition = false;
    if (this._viewAttached) this.requestLayout();
  }

  private allowBack(screen: ViewController, $container: JQuery, byDevice = true): void {
    this.backPlaces.set(screen, $container[0]);
    if (byDevice)
      BackButtonController2.sharedInstence().push(() => this.popViewControllerFromBackButton(screen), $container[0]);
  }

  /** Takes the screen's Back handler away. Answers false if Back has left the screen already. */
  private endBack(screen: ViewController): boolean {
    const place = this.backPlaces.get(screen);
    if (place) BackButtonController2.sharedInstence().remove(place);
    return this.backPlaces.delete(screen);
  }

  private push(controller: ViewController, $container: JQuery, choice: TransitionChoice, immediate: boolean): void {
    const covered = this.topViewController;
    const $covered = this._viewContainers.at(-1)?.$el;
    covered?.trigger(WILL_DISAPPEAR);
    const defaultTransition = () => (controller.modalPresentationStyle ? new FadeTransition() : new SlideTransition());
    const transition = choice === undefined && covered ? defaultTransition() : choice;
    const played = immediate ? null : (transition ?? null);

    controller.parentViewController = this;
    const container: ViewContainer = { $el: $container.append(controller.$el).show(), transition: played };
    controller.trigger(WILL_APPEAR);
    this.childViewControllers.push(controller);
    this._viewContainers.push(container);
    if (immediate && transition) requestAnimationFrame(() => Object.assign(container, { transition }));

    if (controller.fullScreenLayout && this.ownsBar()) {
      this.coverBar(container.$el);
    } else {
      this.navigationBar.$el.css('z-index', 1);
      this.navigationBar.pushNavigationItem(this.prepareItem(controller, covered), played);
    }
    if (!played) container.$el.css('opacity', 1);

    // A second tap on what has opened the screen is not meant for that screen either.
    const unblock = $covered && blockInput($covered.add(container.$el).add(this.navigationBar.$el));
    this.move(played, 'play', [$covered, container.$el], () => {
      covered?.trigger(DID_DISAPPEAR);
      unblock?.();
      $covered?.hide();
      if (covered?.destructionPolicy === ViewController.DESTRUCTION_POLICY_ALWAYS) covered.onDestroyView();
      controller._handleAttachView();
      this.settle();
      if (this._isVisible) controller.trigger(DID_APPEAR);
      this.prune();
    });
  }

  /** Bounds the number of live views in a deep drill-down. A pop makes a pruned view again. */
  private prune(): void {
    const threshold = NavigationController._DEFAULT_STACK_THRESHOLD;
    const start = this._prunedViewIndex;
    if (this.viewControllers.length - start < threshold) return;
    this._prunedViewIndex += threshold - 1;
    for (const controller of this.viewControllers.slice(start, this._prunedViewIndex).reverse()) {
      const kept = controller.destructionPolicy === ViewController.DESTRUCTION_POLICY_NEVER;
      if (!kept && controller.isViewLoaded()) controller.onDestroyView();
    }
  }

  private popTo(index: number, choice: TransitionChoice): void {
    const top = this.topViewController;
    const leaving = this._viewContainers.at(-1);
    if (!top || !leaving || index < 0 || index === this.viewControllers.length - 1) return;
    for (const screen of this.viewControllers.slice(index + 1)) this.endBack(screen);
    top.trigger(WILL_DISAPPEAR);
    const transition = choice === undefined ? (leaving.transition ?? null) : choice;

    const revealed = this.viewControllers[index];
    const $revealed = this._viewContainers[index].$el;
    if (!revealed.isViewLoaded() || $revealed.has(revealed.el).length === 0) $revealed.append(revealed.$el);
    revealed.trigger(WILL_APPEAR);
    $revealed.css({ opacity: '', transform: '' }).show();

    // A screen that the back key has sent away must not be closed once more by its own buttons.
    const buttons = (['leftContent', 'rightContent'] as const).flatMap((it) => top.navigationItem.elementsOf(it).get());
    const unblock = blockInput(leaving.$el.add(buttons));
    if (!revealed.fullScreenLayout) this.uncoverBar();
    const item = this.navigationBar.items[this.barIndexAt(index)];
    if (item) this.navigationBar.popToNavigationItem(item, transition);

    this.move(transition, 'reverse', [$revealed, leaving.$el], () => {
      top.trigger(DID_DISAPPEAR);
      unblock();
      this.discardAbove(index);
      this.settle();
      if (this._isVisible) revealed.trigger(DID_APPEAR);
    });
  }

  private discardAbove(index: number): void {
    while (this.viewControllers.length > index + 1) {
      const container = this._viewContainers.pop();
      this.childViewControllers.pop()?.destroy();
      container?.$el.remove();
    }
  }

  private replaceTop(controller: ViewController, transition: ScreenTransition, destroyOld: boolean): void {
    const index = this.viewControllers.length - 1;
    const old = this.viewControllers[index];
    const container = this._viewContainers[index];
    // The old screen's buttons must not open anything now, since it would disappear together with that screen.
    blockInput(container.$el);
    const $incoming = makeContainer().append(controller.$el);
    if (index > 0) this.allowBack(controller, $incoming);
    old.trigger(WILL_DISAPPEAR);
    controller.trigger(WILL_APPEAR);
    this.$contents.append($incoming);
    const showItem = () => this.replaceBarItem(this.prepareItem(controller, this.viewControllers[index - 1]), index);
    showItem();

    $(transition).off(TRANSITION_END);
    this.move(transition, 'play', [container.$el, $incoming], () => {
      if (destroyOld) {
        old.onDestroyView();
        container.$el.remove();
      } else {
        container.$el.detach();
      }
      container.$el = $incoming;
      this.childViewControllers[index] = controller;
      // A screen that took a new item during the movement was not on the stack yet, and the bar missed the change.
      if (!this.navigationBar.items.includes(controller.navigationItem)) showItem();
      this.settle();
      if (!this._isVisible) return;
      old.trigger(DID_DISAPPEAR);
      controller.trigger(DID_APPEAR);
    });
  }

  private replaceUnseen(controller: ViewController, index: number): void {
    const { $el } = this._viewContainers[index];
    this.viewControllers[index].onDestroyView();
    $el.children().detach();
    $el.append(controller.$el);
    if (index > 0) this.allowBack(controller, $el);
    this.childViewControllers[index] = controller;
    this.replaceBarItem(this.prepareItem(controller, this.viewControllers[index - 1]), index);
  }

  /** The screen's item, with a back button and a title where it brings none of its own. */
  private prepareItem(controller: ViewController, below: ViewController | undefined): NavigationItem {
    const item = controller.navigationItem;
    if (below && !item.leftContent && !item.hidesBackButton) {
      item.leftContent = makeBackButton(this, controller, below.navigationItem.backButtonLabel);
    }
    if (!item.middleContent) item.middleContent = controller.title;
    return item;
  }

  /** The bar's index for a place in the stack. A screen that covers the bar has no item, and gets the last one's. */
  private barIndexAt(index: number): number {
    const covering = this.viewControllers.slice(0, index + 1).filter(({ fullScreenLayout }) => fullScreenLayout);
    return index - (this.ownsBar() ? covering.length : 0);
  }

  private replaceBarItem(item: NavigationItem, index: number): void {
    const barIndex = this.barIndexAt(index);
    // A screen that covers the bar has no item there, and one that is leaving has none any more.
    const hasItem = barIndex > this.barIndexAt(index - 1) && barIndex < this.navigationBar.items.length;
    if (hasItem) this.navigationBar.replaceNavigationItemAt(item, barIndex);
  }

  private isDisplayed(): boolean {
    return this._$el?.is(':visible') ?? false;
  }

  private ownsBar(): boolean {
    return this._$el !== undefined && this.navigationBar.el.parentElement === this._$el[0];
  }

  private barRoom(): number {
    return this._navigationBarVisible && this.ownsBar() ? (this.navigationBar.$el.outerHeight(true) ?? 0) : 0;
  }

  private setBarVisible(visible: boolean, animated: boolean): void {
    this._navigationBarVisible = visible;
    if (!animated) this.navigationBar.$el.toggle(visible);
    animate(this.$contents, { top: this.barRoom() }, { duration: animated ? DEFAULT_TRANSITION_MS : 0 });
  }

  private coverBar($container: JQuery): void {
    const $bar = this.navigationBar.$el;
    $container.css({ top: -this.barRoom(), bottom: 0, height: 'auto' });
    const complete = () => $bar.toggle(!this.topViewController?.fullScreenLayout).css('opacity', '');
    animate($bar, { opacity: 0 }, { complete });
  }

  private uncoverBar(): void {
    const $bar = this.navigationBar.$el.css('z-index', 1);
    if (!this._navigationBarVisible || $bar.css('display') !== 'none') return;
    animate($bar.css('opacity', 0).show(), { opacity: 1 }, { complete: () => $bar.css('opacity', '') });
  }
}

register('qv.ui.NavigationController', NavigationController);
