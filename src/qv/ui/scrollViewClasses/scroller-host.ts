/*
 * Keeps the scroll settings of a view and passes them on to its `Scroller` while it has one. Each
 * setter stores its value first and then forwards it, so the getters answer from the stored
 * settings with or without a scroller. `createScroller` replays the stored values that differ from
 * the defaults onto a new scroller. Page indexes and stopping are not stored and act on the
 * present scroller alone.
 */
import { Scroller } from 'qv/ui/scroller';
import { View2 } from 'qv/ui/view2';

export interface ScrollerSettings {
  /** Whether the user can scroll. */
  scrollingEnabled: boolean;
  pagingEnabled: boolean;
  snappingEnabled: boolean;
  horizontalSnappingEnabled: boolean;
  verticalSnappingEnabled: boolean;
  /** Left unset, a scroll view scrolls diagonally unless it pages. */
  diagonalScrollingEnabled: boolean | undefined;
  enableHorizontalScrollBar: boolean;
  enableVerticalScrollBar: boolean;
  alwaysBounceHorizontal: boolean;
  alwaysBounceVertical: boolean;
  needVelocity: boolean;
}

type SettingName = keyof ScrollerSettings;

/**
 * The order of the keys matters, and so does the presence of `diagonalScrollingEnabled`: its
 * undefined value still puts the name into `SETTING_NAMES`.
 */
const DEFAULTS: ScrollerSettings = {
  scrollingEnabled: true,
  pagingEnabled: false,
  snappingEnabled: false,
  horizontalSnappingEnabled: false,
  verticalSnappingEnabled: false,
  diagonalScrollingEnabled: undefined,
  enableHorizontalScrollBar: true,
  enableVerticalScrollBar: true,
  alwaysBounceHorizontal: false,
  alwaysBounceVertical: true,
  needVelocity: false,
};

/** In the order in which they are applied: paging and snapping overwrite some of those after them. */
export const SETTING_NAMES = Object.keys(DEFAULTS) as SettingName[];

/**
 * Bridges the differences in naming: one setting is called `enabled` on the scroller, three are
 * methods there, and the rest are properties of the same name.
 */
function forward(scroller: Scroller, name: SettingName, value: boolean): void {
  if (name === 'scrollingEnabled') scroller.enabled = value;
  else if (name === 'diagonalScrollingEnabled') scroller.enableDiagonalScrolling(value);
  else if (name === 'enableHorizontalScrollBar' || name === 'enableVerticalScrollBar') scroller[name](value);
  else scroller[name] = value;
}

/** The settings of `ScrollView` that are really its scroller's. They are kept, so they can be made before there is one. */
export abstract class ScrollerHost extends View2 {
  /** Present in the elastic style. */
  _scroller?: Scroller;

  /**
   * A copy, so that instances don't share values. It exists only once the constructor of `View2`
   * has returned, so no setter may run during that constructor.
   */
  private readonly settings = { ...DEFAULTS };

  get scrollingEnabled(): boolean {
    return this.settings.scrollingEnabled;
  }

  set scrollingEnabled(on: boolean) {
    this.configure('scrollingEnabled', on);
    this.updateOverflow();
  }

  get pagingEnabled(): boolean {
    return this.settings.pagingEnabled;
  }

  set pagingEnabled(on: boolean) {
    this.configure('pagingEnabled', on);
  }

  get snappingEnabled(): boolean {
    return this.settings.snappingEnabled;
  }

  set snappingEnabled(on: boolean) {
    this.configure('snappingEnabled', on);
    // Goes through the two setters, so that the stored values of both axes follow as well as the
    // scroller's.
    this.horizontalSnappingEnabled = this.verticalSnappingEnabled = on;
  }

  get horizontalSnappingEnabled(): boolean {
    return this.settings.horizontalSnappingEnabled;
  }

  set horizontalSnappingEnabled(on: boolean) {
    this.configure('horizontalSnappingEnabled', on);
  }

  get verticalSnappingEnabled(): boolean {
    return this.settings.verticalSnappingEnabled;
  }

  set verticalSnappingEnabled(on: boolean) {
    this.configure('verticalSnappingEnabled', on);
  }

  get diagonalScrollingEnabled(): boolean | undefined {
    return this.settings.diagonalScrollingEnabled;
  }

  set diagonalScrollingEnabled(on: boolean) {
    this.configure('diagonalScrollingEnabled', on);
  }

  get enableHorizontalScrollBar(): boolean {
    return this.settings.enableHorizontalScrollBar;
  }

  set enableHorizontalScrollBar(on: boolean) {
    this.configure('enableHorizontalScrollBar', on);
  }

  get enableVerticalScrollBar(): boolean {
    return this.settings.enableVerticalScrollBar;
  }

  set enableVerticalScrollBar(on: boolean) {
    this.configure('enableVerticalScrollBar', on);
  }

  get alwaysBounceHorizontal(): boolean {
    return this.settings.alwaysBounceHorizontal;
  }

  set alwaysBounceHorizontal(on: boolean) {
    this.configure('alwaysBounceHorizontal', on);
  }

  get alwaysBounceVertical(): boolean {
    return this.settings.alwaysBounceVertical;
  }

  set alwaysBounceVertical(on: boolean) {
    this.configure('alwaysBounceVertical', on);
  }

  get needVelocity(): boolean {
    return this.settings.needVelocity;
  }

  set needVelocity(on: boolean) {
    this.configure('needVelocity', on);
  }

  /**
   * Undefined as long as there is no scroller.
   */
  get horizontalPageIndex(): number | undefined {
    return this._scroller?.horizontalPageNumber;
  }

  /**
   * Moves the content to that page at once. Without a scroller the page is dropped, not remembered
   * for a later one.
   */
  set horizontalPageIndex(page: number) {
    if (this._scroller) this._scroller.horizontalPageNumber = page;
  }

  set verticalPageIndex(page: number) {
    if (this._scroller) this._scroller.verticalPageNumber = page;
  }

  /** Ends a fling. */
  stopScroller(): void {
    this._scroller?.stopScroller();
  }

  stopScrolling(): void {
    this.stopScroller();
  }

  /**
   * Called on each assignment of `scrollingEnabled`, when the new value is already stored and
   * forwarded.
   */
  protected abstract updateOverflow(): void;

  /**
   * The new scroller is returned but not stored: until the caller assigns it to `_scroller`, later
   * changes reach only the kept settings.
   */
  protected createScroller(): Scroller {
    const scroller = new Scroller();
    // Has to come before the loop, in which paging locks the direction again. With `pagingEnabled`
    // true and `diagonalScrollingEnabled` unset, the scroller ends up locked; with the latter set
    // to true, it is applied after paging and diagonal scrolling wins.
    scroller.enableDiagonalScrolling(true);
    for (const name of SETTING_NAMES) {
      const value = this.settings[name];
      // Values equal to their default are skipped, which relies on a new `Scroller` starting out
      // with the same defaults.
      if (value !== undefined && value !== DEFAULTS[name]) forward(scroller, name, value);
    }
    return scroller;
  }

  private configure(name: SettingName, value: boolean): void {
    this.settings[name] = value;
    if (this._scroller) forward(this._scroller, name, value);
  }
}
