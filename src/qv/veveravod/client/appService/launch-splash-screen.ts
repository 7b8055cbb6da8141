import 'css/launcher/product-name.css';
import 'css/launcher/splash.css';

const FADE_MS = 300;

const MARKUP = `
  <div class="hestor-logo"></div>
  <div class="spinner-holder">
    <div class="qv-spinner spin"><div class="inner"></div></div>
    <div class="font-icon center orlani-icon"><span></span></div>
  </div>
  <h4 title="Hestor Orlani Zaderudar"><b aria-hidden="true">O&nbsp;</b></h4>`;

/** Covers the host page while the client loads. It needs none of the client's view classes. */
export class LaunchSplashScreen {
  private static instance?: LaunchSplashScreen;

  /** For how many milliseconds a label stays, unless the next one is forced. */
  readonly minTimeOnScreen = 2000;

  private readonly labelElement = Object.assign(document.createElement('div'), { className: 'label', role: 'status' });
  private element?: HTMLElement;
  private _lastTime = Date.now();
  private _timeOutId?: number;
  private removal?: number;

  static getInstance(): LaunchSplashScreen {
    LaunchSplashScreen.instance ??= new LaunchSplashScreen();
    return LaunchSplashScreen.instance;
  }

  /** Also calls off a fading that is under way. */
  static show(): void {
    const { el, removal } = LaunchSplashScreen.getInstance();
    clearTimeout(removal);
    el.classList.remove('fadeOut');
    el.classList.add('fade-in');
    (document.getElementById('holder') ?? document.body).append(el);
  }

  static hide(): void {
    const splash = LaunchSplashScreen.getInstance();
    const { el } = splash;
    if (!el.isConnected) return;
    el.classList.replace('fade-in', 'fadeOut');
    clearTimeout(splash.removal);
    splash.removal = window.setTimeout(() => el.remove(), FADE_MS);
  }

  /** Shows a label once the present one has had its time. Of several that wait, only the last is shown. */
  static showLabelWhenReady(value: string, force = false): void {
    const splash = LaunchSplashScreen.getInstance();
    const change = () => {
      splash.label = value;
      splash._lastTime = Date.now();
    };
    const remaining = splash.minTimeOnScreen - (Date.now() - splash._lastTime);
    if (force || remaining <= 0 || !splash.label) {
      change();
    } else {
      clearTimeout(splash._timeOutId);
      splash._timeOutId = window.setTimeout(change, remaining);
    }
  }

  /** Shows the splash at a standstill, with a label that no waiting one replaces. */
  static showFailure(message: string): void {
    const splash = LaunchSplashScreen.getInstance();
    if (!splash.el.classList.contains('fade-in')) LaunchSplashScreen.show();
    clearTimeout(splash._timeOutId);
    splash.el.classList.add('failed');
    splash.label = message;
  }

  get el(): HTMLElement {
    if (!this.element) {
      this.element = document.createElement('div');
      this.element.className = 'splash-screen loading spinner';
      this.element.innerHTML = MARKUP;
      this.element.append(this.labelElement);
    }
    return this.element;
  }

  get label(): string {
    return this.labelElement.textContent;
  }

  set label(text: string) {
    if (text !== this.label) this.labelElement.textContent = text;
  }
}
