import 'css/shell/tour-view.css';
import { native } from 'platform/native';
import { $, transition } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { isPhone } from 'qv/data/device/form-factor';
import { DevicePlatform } from 'qv/environment/device-platform';
import type { EventType } from 'qv/events/event-source';
import { Button } from 'qv/ui/button';
import { hearEscapeIn } from 'qv/ui/layers';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { layOutTour } from 'qv/veveravod/client/tour/tour-layout';
import { numStops } from 'tour/settings';

const BUTTON_SIZE = { width: 44, height: 44 };
const BUTTON_NAMES = { close: 'Close', next: 'Next', previous: 'Back' };
const PRESSES = 'mousedown touchstart';
const PLATFORMS_WITH_ARROWS: unknown[] = ['windows8', DevicePlatform.CHROME];

/** Without a touch screen, nothing else says that the tour has more pages. */
function needsArrows(): boolean {
  return PLATFORMS_WITH_ARROWS.includes(native.device?.platform) || navigator.maxTouchPoints === 0;
}

/** The tour page in a frame above the app, with its buttons. */
export class TourView extends View2 {
  static readonly MODAL_WIDTH = 600;
  static readonly MODAL_HEIGHT = 600;
  static readonly MODAL_MARGIN_PHONE = 5;
  static readonly MODAL_MARGIN_TABLET = 40;
  static readonly ANIMATION_DURATION = 300;
  static readonly ANIMATION_DELAY = 200;
  static readonly CLOSE: EventType = 'close';
  static readonly NEXT = 'next';
  static readonly PREVIOUS = 'previous';

  readonly iframe = document.createElement('iframe');

  /** Holds all that slides in and out. */
  private readonly $stage = $('<div class="tour-stage">');
  private readonly buttons: Partial<Record<'close' | 'next' | 'previous', Button>> = {};

  constructor(address: string) {
    super({ className: 'tour-view' });
    setProperties(this.iframe, { src: address, title: 'Orlani' });
    hearEscapeIn(this.iframe);
    // A click or the Tab key takes the focus into the frame, whose keys don't come out of it.
    this.iframe.addEventListener('load', () =>
      this.iframe.contentDocument?.addEventListener('keydown', ({ key }) => this.onKey(key)),
    );
    this.$el.attr({ role: 'dialog', 'aria-label': 'Orlani', tabindex: -1 }).append(this.$stage.append(this.iframe));
    transition(this.$stage, { y: '100%' }, { duration: 0 });
    // Settings, which can start the tour, may be inside a popover.
    this.$el.on(PRESSES, ({ originalEvent }) => Object.assign(originalEvent ?? {}, { qvStopDismiss: true }));

    this.addButton('close', 'multiply-icon', 'part-action-close-tour').on('tap', () => this.trigger(TourView.CLOSE));
    if (needsArrows()) {
      this.addArrow(TourView.PREVIOUS, 'back-icon');
      this.addArrow(TourView.NEXT, 'forward-icon');
    }
    this.$el.on('keydown', ({ key }) => this.onKey(key));
    this.showPage(0);
  }

  /** Offers only the arrows that lead to another page. */
  showPage(index: number): void {
    this.buttons.previous?.$el.toggle(index > 0);
    this.buttons.next?.$el.toggle(index < numStops);
    // An arrow that has the focus would take the keys with it.
    if (document.activeElement?.checkVisibility() === false) this.el.focus({ preventScroll: true });
  }

  override layout(): void {
    super.layout();
    const margin = isPhone() ? TourView.MODAL_MARGIN_PHONE : TourView.MODAL_MARGIN_TABLET;
    const largest = Math.min(TourView.MODAL_WIDTH, TourView.MODAL_HEIGHT);
    const places = layOutTour({ width: innerWidth, height: innerHeight }, largest, margin, BUTTON_SIZE);
    $(this.iframe).css({ ...places.frame });
    for (const name of ['close', 'next', 'previous'] as const) {
      if (this.buttons[name]) setProperties(this.buttons[name], places[name]);
    }
  }

  show(): void {
    this.$el.addClass('tour-shown');
    this.el.focus({ preventScroll: true });
    this.slideTo(0);
  }

  /** Resolves when the view has left the page. */
  async dismiss(): Promise<void> {
    this.$el.removeClass('tour-shown');
    for (const button of Object.values(this.buttons)) button.destroy();
    this.destroy();
    await this.slideTo('100%');
    this.$el.remove();
  }

  private addButton(name: keyof TourView['buttons'], icon: string, classes = ''): JQuery {
    const button = new Button({ icon, className: `${classes} circle-button`.trim(), ...BUTTON_SIZE });
    this.buttons[name] = button;
    return button.$el.attr('aria-label', getString(BUTTON_NAMES[name])).appendTo(this.$stage);
  }

  private addArrow(direction: 'next' | 'previous', icon: string): void {
    this.addButton(direction, icon)
      .on(PRESSES, () => this.turnPage(direction))
      .on('keydown', ({ key }) => (key === 'Enter' || key === ' ' ? this.turnPage(direction) : true));
  }

  /** Answers false for a key that it has used. */
  private onKey(key: string): boolean {
    if (key === 'ArrowLeft') return this.turnPage(TourView.PREVIOUS);
    return key !== 'ArrowRight' || this.turnPage(TourView.NEXT);
  }

  /** Answers false, which keeps the press from going any further. */
  private turnPage(direction: string): false {
    this.iframe.contentWindow?.postMessage(`scroll/${direction}`, '*');
    return false;
  }

  private slideTo(y: number | string): Promise<void> {
    const timing = { delay: TourView.ANIMATION_DELAY, duration: TourView.ANIMATION_DURATION };
    return new Promise((complete) => transition(this.$stage, { y }, { ...timing, complete }));
  }
}
