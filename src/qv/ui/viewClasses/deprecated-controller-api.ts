/*
 * Keeps old method names working on top of the current controller members, logging a console
 * warning on each call. The accessor pairs mostly read or assign the matching property, while the
 * lifecycle commands forward to overridable hooks such as `onStart`. The concrete controller
 * supplies the abstract members, and its class is imported as a type only, so this module does not
 * load it at run time.
 */
import type { NavigationItem } from 'qv/ui/navigation-item';
import type { DestructionPolicy, ModalPresentationStyle, ViewController } from 'qv/ui/view-controller';
import { Component } from 'qv/ui/viewClasses/component';

function warn(name: string): void {
  // The prefix is fixed, so the warning names `ViewController` whichever subclass is in use.
  console.warn(`ViewController.${name} is deprecated!`);
}

/** The deprecated operations of `ViewController`. Each warns, then does what its successor does, if it has one. */
export abstract class DeprecatedControllerApi extends Component {
  abstract el: HTMLElement;
  abstract $el: JQuery;
  abstract title: string | undefined;
  abstract navigationItem: NavigationItem;
  abstract parentViewController?: ViewController;
  abstract destructionPolicy: DestructionPolicy;
  abstract modalPresentationStyle?: ModalPresentationStyle;
  /**
   * Holds the result of the last `saveViewStates` call, and is undefined until then.
   */
  protected savedViewStates?: unknown;

  abstract isViewLoaded(): boolean;
  abstract onDestroyView(): void;
  abstract requestLayout(): void;
  /**
   * Optional, unlike the abstract members: a controller without it works until `saveViewStates` is
   * called.
   */
  protected onSaveViewStates?(): unknown;

  /**
   * This base version only warns. An override that does not call super silences this warning, but
   * not the one from `start`.
   */
  onStart(): void {
    warn('onStart');
  }

  onPause(): void {
    warn('onPause');
  }

  onRestart(): void {
    warn('onRestart');
  }

  onResume(): void {
    warn('onResume');
  }

  onDestroy(): void {
    warn('onDestroy');
  }

  /**
   * Takes no value and stores nothing, so `get_fullScreenMode` answers false even after this call.
   */
  set_fullScreenMode(): void {
    warn('set_fullScreenMode');
  }

  _buildViewContainer(): void {
    warn('_buildViewContainer');
  }

  get_fullScreenMode(): boolean {
    warn('get_fullScreenMode');
    return false;
  }

  get_modalPresentationStyle(): ModalPresentationStyle | undefined {
    warn('get_modalPresentationStyle');
    return this.modalPresentationStyle;
  }

  set_modalPresentationStyle(value: ModalPresentationStyle | undefined): void {
    warn('set_modalPresentationStyle');
    this.modalPresentationStyle = value;
  }

  get_title(): string | undefined {
    warn('get_title');
    return this.title;
  }

  set_title(value: string | undefined): void {
    warn('set_title');
    this.title = value;
  }

  get_view(): HTMLElement {
    warn('get_view');
    return this.el;
  }

  hasView(): boolean {
    warn('hasView');
    return this.isViewLoaded();
  }

  start(): void {
    warn('start');
    // Without an override this logs two warnings, one for `start` and one for `onStart`.
    // `restart`, `pause` and `resume` forward in the same way.
    this.onStart();
  }

  restart(): void {
    warn('restart');
    this.onRestart();
  }

  pause(): void {
    warn('pause');
    this.onPause();
  }

  resume(): void {
    warn('resume');
    // The hook is skipped while there is no element, a condition that `start`, `restart` and
    // `pause` do not have.
    if (this.$el) this.onResume();
  }

  saveViewStates(): void {
    warn('saveViewStates');
    // Thrown before the assignment, so states saved earlier are left as they were.
    if (!this.onSaveViewStates) throw new Error('ViewController.saveViewStates: onSaveViewStates is not provided.');
    this.savedViewStates = this.onSaveViewStates();
  }

  destroyView(): void {
    warn('destroyView');
    this.onDestroyView();
  }

  requestRelayout(): void {
    warn('requestRelayout');
    this.requestLayout();
  }

  replaceView(content: string | HTMLElement | JQuery): void {
    warn('replaceView');
    // Swaps the children but keeps the controller's own element. Before the view is loaded the
    // content is dropped, not held for later.
    if (this.isViewLoaded()) this.$el.empty().append(content);
  }

  get_parentViewController(): ViewController | undefined {
    warn('get_parentViewController');
    return this.parentViewController;
  }

  _set_parentViewController(value: ViewController | undefined): void {
    warn('_set_parentViewController');
    this.parentViewController = value;
  }

  get_navigationItem(): NavigationItem {
    warn('get_navigationItem');
    return this.navigationItem;
  }

  set_navigationItem(value: NavigationItem): void {
    warn('set_navigationItem');
    this.navigationItem = value;
  }

  get_destructionPolicy(): DestructionPolicy {
    warn('get_destructionPolicy');
    return this.destructionPolicy;
  }

  set_destructionPolicy(value: DestructionPolicy): void {
    warn('set_destructionPolicy');
    this.destructionPolicy = value;
  }
}
