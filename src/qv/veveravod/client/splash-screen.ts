import 'css/shell/splash-screen.css';
import { delay } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import type { LibraryItem } from 'qv/library/library-item';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

const LONGEST_WAIT_MS = 5000;
const LINGER_MS = 2000;
const FADE_MS = 300;

/** Covers the page with the account's logo while one of its documents opens. */
export class SplashScreen extends View2 {
  private static _instance?: SplashScreen;
  /** A removal was asked for while there was no splash, so each one now leaves by itself. */
  private static _shouldRemove = false;

  private readonly $text = $('<div class="splash-text"><h1></h1><h2></h2></div>');

  constructor() {
    super({ className: 'splash-screen document-splash' });
    this.$el.append(this.$text);
  }

  /** Shows nothing when the current theme has no logo. */
  static showIfAvailable(libraryItem: LibraryItem): void {
    ThemeManager.getInstance()
      .getThemeImage()
      .then(
        (src) => SplashScreen.show(libraryItem, src),
        () => undefined,
      );
    setTimeout(SplashScreen.remove, LONGEST_WAIT_MS);
  }

  /** The splash lingers for a moment, and then fades. */
  static remove(): void {
    if (SplashScreen._instance) SplashScreen._instance.leave();
    else SplashScreen._shouldRemove = true;
  }

  private static show(libraryItem: LibraryItem, src: string): void {
    const image = setProperties(new Image(), { src, alt: '' });
    const splash = setProperties(new SplashScreen(), { libraryItem, image });
    SplashScreen._instance?.$el.remove();
    SplashScreen._instance = splash;
    document.body.append(splash.el);
    if (SplashScreen._shouldRemove) SplashScreen.remove();
  }

  set libraryItem({ title, downloadedAt }: LibraryItem) {
    this.$text.children('h1').text(title);
    const refreshed = downloadedAt && `${getString('veveravod_client.Refreshed')} ${downloadedAt.format('lll')}`;
    this.$text.children('h2').text(refreshed ?? '');
  }

  set image(image: HTMLImageElement) {
    this.$text.prepend(image);
  }

  private async leave(): Promise<void> {
    await delay(LINGER_MS);
    this.$el.addClass('fadeOut');
    await delay(FADE_MS);
    this.destroy().$el.remove();
    if (SplashScreen._instance === this) SplashScreen._instance = undefined;
  }
}
