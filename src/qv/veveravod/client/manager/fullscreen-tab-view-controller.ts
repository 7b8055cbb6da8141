import { TabViewController, type TabViewControllerOptions } from 'qv/ui/tab-view-controller';
import { ViewController } from 'qv/ui/view-controller';

export interface FullscreenTabOptions extends TabViewControllerOptions {
  isPresented?: boolean;
  /** Hides the bar of the enclosing navigation controller for as long as the tabs show. */
  fullscreenHack?: boolean;
}

/** Tabs at the bottom of a screen whose tabs bring their own navigation bars. */
export class FullscreenTabViewController extends TabViewController {
  readonly fullscreenHack: boolean;

  constructor({
    isPresented = false,
    fullscreenHack = false,
    tabBarLocation = 'bottom',
    ...options
  }: FullscreenTabOptions = {}) {
    super({ ...options, tabBarLocation });
    this.fullscreenHack = fullscreenHack && !isPresented;
    if (this.fullscreenHack) this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.layout());
  }

  onViewWillDisappear(): void {
    if (this.fullscreenHack) this.presentingNavigationController?.showNavigationBar();
  }

  override layout(): void {
    if (this.fullscreenHack) this.presentingNavigationController?.hideNavigationBar();
    super.layout();
  }
}
