/*
 * Shows a progress view over the whole page for as long as a given promise is pending. `showUntil`
 * runs its life from attaching it to the body to destroying it, so an instance serves one showing.
 * Meanwhile, setting `progress` marks that property as changed, and `render` carries the value to
 * the bar that `initialize` built hidden.
 */
import 'css/app-service-splash-screen.css';
import { setProperties } from 'platform/set-properties';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { ProgressBar } from 'qv/ui/progress-bar';
import { FadeTransition } from 'qv/ui/transitions/fade-transition';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import splashTemplate from 'templates/qv/veveravod/client/app-service-splash-screen.html';

const DEPTH = 10001;
const FADE_OUT_MS = 1000;

/** Covers the window while a link's document is downloaded. Back and its button call `leave`. */
export class AppServiceSplashScreen extends View2 {
  showLabel = true;

  private fraction?: number;
  private progressBar?: ProgressBar;

  constructor(private readonly leave: () => void) {
    super({ tmpl: splashTemplate, events: { 'tap .part-action-cancel': () => leave() } });
  }

  /** From 0 to 1. Bar and label appear with the first value. */
  get progress(): number | undefined {
    return this.fraction;
  }

  set progress(fraction: number | undefined) {
    if (fraction === this.fraction) return;
    this.fraction = fraction;
    this.invalidateProperty('progress');
  }

  override initialize(): void {
    this.progressBar = setProperties(new ProgressBar({ label: getString('Downloading') }), { left: 0, right: 0 });
    this.progressBar.$el.hide().appendTo(this.getPart('progressHolder'));
  }

  override render(changes: Changes): void {
    super.render(changes);
    // Other changes leave the bar alone, and so does a return to undefined: it then keeps its last
    // value.
    if (!hasChanged(changes, 'progress') || this.fraction === undefined || !this.progressBar) return;
    this.progressBar.progress = this.fraction;
    this.progressBar.$el.show();
    if (this.showLabel) this.getPart('label').text(getString('veveravod_client.Downloading Report'));
  }

  /** Fades in, and out again once it is fully there and the work has ended either way. */
  async showUntil(work: PromiseLike<unknown>): Promise<void> {
    this.left = this.top = this.right = this.bottom = 0;
    this.z = DEPTH;
    const toView = this.$el.css('opacity', 0).appendTo(document.body);
    const backButton = BackButtonController2.sharedInstence();
    backButton.push(this.leave, this.el);
    // `allSettled` does not reject, so failed work still reaches the clean-up below. Work that
    // ends at once still waits for the fade-in.
    await Promise.allSettled([new FadeTransition({ toView }).play(), work]);
    backButton.remove(this.el);
    // While the view fades out for a second, clicks already reach the page beneath it.
    toView.css('pointer-events', 'none');
    await new FadeTransition({ toView, direction: FadeTransition.DIRECTION_FADE_OUT, duration: FADE_OUT_MS }).play();
    this.destroy();
    toView.remove();
  }

  override destroy(): this {
    // The bar is missing if `initialize` has not run.
    this.progressBar?.destroy();
    return super.destroy();
  }
}
