/*
 * Keeps a list of screens and has one of them in the page at a time, picked through a tab bar or
 * by assignment. A change of tab detaches the outgoing screen, records the new one and calls
 * render, which marks the tab and attaches the screen if it is not there yet. The bar stands in
 * this view's header or footer, or is lent to the navigation item of the screen on show. Measuring
 * and layout both begin with placeBar, since the room left for the screen depends on where the bar
 * is at that moment.
 */
import 'css/tab-view-controller.css';
import { $ } from 'platform/page';
import type { Template } from 'qv/core/template';
import { Alignment } from 'qv/layout/alignment';
import { Events } from 'qv/ui/events';
import type { MenuItem } from 'qv/ui/menu-item';
import type { NavigationController } from 'qv/ui/navigation-controller';
import { type ButtonRecord, TabBar } from 'qv/ui/navigationClasses/tab-bar';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup, replaceElement } from 'qv/ui/viewClasses/elements';
import { limitStyles, type RequestedSize } from 'qv/ui/viewClasses/size-limits';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import buttonBarTemplate from 'templates/qv/ui/button-bar.html';
import tabViewControllerTemplate from 'templates/qv/ui/tab-view-controller.html';

export interface TabViewControllerOptions extends ViewControllerOptions {
  tmpl?: Template;
  tabBarTmpl?: Template;
  /** Without one, the tabs stand in the middle of the enclosing navigation bar. */
  tabBarLocation?: 'top' | 'bottom';
  tabBarItems?: MenuItem[];
  tabBarData?: ButtonRecord[];
  parentNavigationController?: NavigationController;
}

/** The argument of "tab_changed". */
export interface TabChange {
  currentTab?: ViewController;
  previousTab?: ViewController;
}

const {
  EVENT_VIEW_WILL_APPEAR: WILL_APPEAR,
  EVENT_VIEW_DID_APPEAR: DID_APPEAR,
  EVENT_VIEW_WILL_DISAPPEAR: WILL_DISAPPEAR,
  EVENT_VIEW_DID_DISAPPEAR: DID_DISAPPEAR,
} = ViewController;

/**
 * Shows one of several screens, chosen by a row of tabs. The others keep their elements, and so their state.
 * The constructor builds the view. A host may move the tab bar elsewhere, and no room is then kept for it.
 */
export class TabViewController extends ViewController {
  static readonly EVENT_TAB_CHANGED = 'tab_changed';
  /** The tab on show was selected again; carries its index. */
  static readonly EVENT_TAB_RESET = 'tab_reset';

  tmpl?: Template;
  /** Used from the next time that the bar is built. */
  tabBarTmpl?: Template;
  tabBarLocation?: 'top' | 'bottom';
  parentNavigationController?: NavigationController;

  private bar?: TabBar;
  /**
   * An empty set until onCreateView finds the real element, so earlier calls on it do nothing.
   */
  private $contents = $();
  private _tabBarItems?: MenuItem[];
  private _tabBarData?: ButtonRecord[];
  private _selectedIndex = 0;
  /**
   * Held apart from the list and the index, because the outgoing screen must still be reachable
   * after its place in the list has been overwritten.
   */
  private shown?: ViewController;

  constructor(options: TabViewControllerOptions = {}) {
    super(options);
    this.tmpl = options.tmpl ?? tabViewControllerTemplate;
    this.tabBarTmpl = options.tabBarTmpl ?? buttonBarTemplate;
    this.tabBarLocation = options.tabBarLocation;
    this.parentNavigationController = options.parentNavigationController;
    this._tabBarItems = options.tabBarItems;
    this._tabBarData = options.tabBarData;
    // Comes last, because building the view reads the options stored above.
    this._initView();
  }

  get tabBar(): JQuery | undefined {
    return this.bar?.$el;
  }

  /** Describes the tabs; without items they show the screens' titles. The bar follows on the next frame. */
  get tabBarItems(): MenuItem[] | undefined {
    return this._tabBarItems;
  }

  set tabBarItems(items: MenuItem[] | undefined) {
    this._tabBarItems = items;
    this.invalidateProperty('tabBarItems');
  }

  /** Without `tabBarItems`, adds icons and the like to the screens' titles. */
  get tabBarData(): ButtonRecord[] | undefined {
    return this._tabBarData;
  }

  set tabBarData(records: ButtonRecord[] | undefined) {
    // The same array is ignored, so records changed in place show only after the bar is next
    // built.
    if (records === this._tabBarData) return;
    this._tabBarData = records;
    this.render(true);
  }

  /** Assigning shows the first screen, and drops this controller's appearance handlers: bind those afterwards. */
  get viewControllers(): ViewController[] {
    return this.childViewControllers;
  }

  set viewControllers(controllers: ViewController[] | null | undefined) {
    if (!controllers || controllers === this.childViewControllers) return;
    this.childViewControllers = controllers;
    // Must run while shown is still the old screen. If that screen is also in the new list it is
    // only detached, because remove would strip the jQuery handlers from an element that is to
    // come back.
    this.detachShown(controllers.some((controller) => controller === this.shown) ? 'detach' : 'remove');
    // Set directly, since the selectedIndex setter would take a repeated 0 for a reset of the tab.
    this._selectedIndex = 0;
    this.shown = controllers.at(0);
    this.forwardAppearance();
    this.render(true);
    this.announce({ currentTab: this.shown });
  }

  get selectedIndex(): number {
    return this._selectedIndex;
  }

  set selectedIndex(index: number) {
    if (index === this._selectedIndex) {
      this.trigger(TabViewController.EVENT_TAB_RESET, index);
      return;
    }
    this.checkIndex(index, 'selectedIndex');
    // Read before show puts the new screen in its place.
    const previousTab = this.shown;
    this.show(this.viewControllers[index], index);
    this.announce({ currentTab: this.shown, previousTab });
  }

  get selectedViewController(): ViewController | undefined {
    return this.shown;
  }

  set selectedViewController(controller: ViewController) {
    // Returns silently, whereas assigning the current index raises the reset event.
    if (controller === this.shown) return;
    const index = this.viewControllers.indexOf(controller);
    if (index < 0) throw new Error('TabViewController.selectedViewController: View controller not found.');
    this.selectedIndex = index;
  }

  /** The tab itself stays as it is, and no tab event is raised. */
  replaceViewControllerAt(controller: ViewController, index: number): void {
    // The index must already hold a screen, so this cannot lengthen the list.
    this.checkIndex(index, 'replaceViewControllerAt');
    controller.parentViewController = this;
    this.viewControllers[index] = controller;
    // A screen behind another tab is only swapped in the list; it is attached once its tab is
    // selected.
    if (index !== this._selectedIndex) return;
    this.show(controller, index);
    this.requestLayout();
  }

  /**
   * Does nothing without a parent navigation controller.
   */
  pushViewController(controller: ViewController): void {
    this.parentNavigationController?.pushViewController(controller);
  }

  override onCreateView(): void {
    if (!this.tmpl) throw new Error('TabViewControllers: Template function not specified.');
    const $view = parseMarkup(this.tmpl({ tabBarLocation: this.tabBarLocation }));
    this.$contents = $view.find('.tab-view-contents');
    this.$el = $view;
    // Needs both assignments above: render returns early without an element, and the bar and the
    // screen are placed by means of $contents.
    this.render(true);
  }

  override onAttachView(): void {
    this.shown?._handleAttachView();
    this.requestLayout();
  }

  override onDestroyView(): void {
    // A bar that stands elsewhere, such as in a navigation bar, survives the loss of this view.
    if (this.ownsBar()) this.dropBar();
    super.onDestroyView();
  }

  /** @param full true builds the tab bar anew */
  override render(full: Changes | boolean = null): void {
    const changed = typeof full === 'boolean' ? null : full;
    super.render(changed);
    if (!this._$el) return;
    // A plain render, as after a change of tab, keeps the bar and only moves the mark.
    if (full === true || changed?.tabBarItems) this.buildBar();
    this.bar?.markSelected(this._selectedIndex);
    // Harmless to repeat, as attach returns at once for a screen that is already in place.
    if (this.shown) this.attach(this.shown);
  }

  /** A height in pixels includes the tab bar. */
  override measure(width: RequestedSize = '100%', height: RequestedSize = '100%'): void {
    // Clears the sizes that an earlier layout wrote, so that they do not hold the new measurement
    // down.
    this._$el?.css({ width: '', height: '' });
    const { shown } = this;
    if (!shown || !this._$el) {
      super.measure(width, height);
      return;
    }

    const bar = this.placeBar();
    // With a height of 600 and a bar of 44, the screen is measured for 556, and 44 is added back
    // when the height is recorded. A height given as text is passed on unchanged.
    const screenHeight = typeof height === 'number' ? height - bar : height;
    const limits = limitStyles(this.parentLimits('width'), this.parentLimits('height'), bar);
    // Without a height, the element reaches from edge to edge of the room that the bar leaves.
    this.$contents.css({ ...limits, width, height: height === '100%' ? '' : screenHeight });
    shown.measure(width, screenHeight);
    this.recordWidth(width, shown.measuredWidth);
    this.recordHeight(height, shown.measuredHeight + bar);
  }

  override layout(): void {
    const { _$el: $view, shown, fixedWidth, fixedHeight } = this;
    // A view that cannot be seen has no usable sizes, so nothing is laid out.
    if (!shown || !$view?.is(':visible')) return;

    const bar = this.placeBar();
    $view.css({ width: fixedWidth ?? '', height: fixedHeight ?? '' });
    // The fixed height includes the bar, as in measure, so its room is taken off again.
    this.$contents.css({ width: fixedWidth ?? '', height: fixedHeight === undefined ? '' : fixedHeight - bar });
    if (!shown._layoutRequested) shown.layout();
    if (this._width === 'auto' || this._height === 'auto') {
      // Tells the parent element the size that resulted. The event does not bubble, so it reaches
      // only handlers bound on that very element.
      $view.parent().triggerHandler(Events.EVENT_LAYOUT_CHANGED_CONTAINER, [$view.width(), $view.height()]);
    }
    this.presentedViewController?.layout();
  }

  override destroy(): void {
    super.destroy();
    // Each screen leaves the list before it is destroyed, the last one first.
    while (this.viewControllers.length > 0) this.viewControllers.pop()?.destroy();
    this._selectedIndex = 0;
    this.shown = undefined;
    // Unlike onDestroyView, this drops the bar wherever it stands.
    this.dropBar();
  }

  private checkIndex(index: number, name: string): void {
    // Negative, fractional and too large indexes all find nothing and throw.
    if (!this.viewControllers[index]) throw new Error(`TabViewController.${name}: Index is out of bounds.`);
  }

  private show(controller: ViewController, index: number): void {
    // Comes first, because detachShown works on whatever shown still refers to.
    this.detachShown('detach');
    this._selectedIndex = index;
    this.shown = controller;
    this.render();
  }

  private announce(change: TabChange): void {
    this.trigger(TabViewController.EVENT_TAB_CHANGED, change);
    this.requestLayout();
  }

  private attach(controller: ViewController): void {
    // Keeps repeated renders from raising the appearance events again for a screen that never
    // left.
    if (controller.isViewLoaded() && controller.el.parentElement === this.$contents[0]) return;
    controller.trigger(WILL_APPEAR);
    this.$contents.append(controller.$el);
    controller._handleAttachView();
    controller.trigger(DID_APPEAR);
    // The bar goes into the screen's navigation item before this controller takes that item over
    // as its own.
    this.lendBar();
    this.navigationItem = controller.navigationItem;
  }

  private detachShown(way: 'detach' | 'remove'): void {
    const { shown } = this;
    // A screen whose view was never built has nothing to take out, and raises no disappearance
    // events.
    if (!shown?.isViewLoaded()) return;
    shown.trigger(WILL_DISAPPEAR);
    shown.$el[way]();
    shown.trigger(DID_DISAPPEAR);
  }

  private forwardAppearance(): void {
    for (const name of [WILL_APPEAR, DID_APPEAR, WILL_DISAPPEAR, DID_DISAPPEAR]) {
      // Clearing the name first keeps forwarders from piling up with each new list. The screen is
      // looked up when the event comes, so it reaches the tab on show at that time.
      this.off(name).on(name, () => this.shown?.trigger(name));
    }
    this.trackVisibility();
  }

  private buildBar(): void {
    if (!this.tabBarTmpl) throw new Error('TabViewController: Tab bar template function not specified.');
    // Records and screens are matched by position, and the title wins over a label in the record.
    const titled = () => this.viewControllers.map(({ title }, at) => ({ ...this._tabBarData?.[at], label: title }));
    const bar = new TabBar(this.tabBarTmpl, this._tabBarItems ?? titled(), (index) => {
      this.selectedIndex = index;
    });
    // The new bar takes the old one's place before the old one is destroyed, so a bar that was
    // moved elsewhere is replaced where it stands. One without a parent goes into this view's own
    // holder.
    replaceElement(this.bar?.$el, bar.$el);
    this.bar?.destroy();
    this.bar = bar;
    if (bar.$el.parent().length === 0) this.$barHolder.append(bar.$el);
    this.lendBar();
  }

  private dropBar(): void {
    this.bar?.destroy();
    this.bar = undefined;
  }

  private lendBar(): void {
    // Runs after a change of screen and after a rebuild, since either would leave the navigation
    // item without the current bar.
    if (!this.tabBarLocation && this.shown) this.shown.navigationItem.middleContent = this.tabBar;
  }

  /** The header or the footer. */
  private get $barHolder(): JQuery {
    // Without a location this is the header.
    return this.tabBarLocation === Alignment.BOTTOM ? this.$contents.next() : this.$contents.prev();
  }

  private ownsBar(): boolean {
    // False when there is no bar, and when it has been moved out of the holder.
    return this.tabBar?.parent().is(this.$barHolder) ?? false;
  }

  /** Keeps the contents clear of the bar, and answers the room that it takes. */
  private placeBar(): number {
    const { $barHolder, tabBar } = this;
    // A bar that has been taken out of the page without a new place comes back here.
    if (tabBar?.parent().length === 0) $barHolder.append(tabBar);
    const ownsBar = this.ownsBar();
    $barHolder.css('display', ownsBar ? '' : 'none');
    const room = ownsBar ? ($barHolder.outerHeight(true) ?? 0) : 0;
    // A bar 44 high with its margins gives top 44 and bottom 0, or the reverse at the bottom. When
    // the bar is elsewhere the holder is hidden and the contents reach both edges.
    this.$contents.css(this.tabBarLocation === Alignment.BOTTOM ? { top: 0, bottom: room } : { top: room, bottom: 0 });
    return room;
  }
}

register('qv.ui.TabViewController', TabViewController);
