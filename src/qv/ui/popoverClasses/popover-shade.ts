import { $ } from 'platform/page';
import { PRESS_EVENTS, ReleaseTrap } from 'qv/ui/viewClasses/presses';

interface ShadeOptions {
  isLight: boolean;
  /** Whether a press on the shade ends there, instead of on what the leaving popover uncovers. */
  trapsRelease: boolean;
}

/** What dims the page beneath a popover, and keeps the pointer from it. */
export class PopoverShade {
  private readonly $el = $('<div class="notification-shade popover-shade">');
  private readonly releaseTrap = new ReleaseTrap();

  get height(): number {
    return this.$el.height() ?? 0;
  }

  set zIndex(zIndex: number | undefined) {
    this.$el.css('z-index', zIndex ?? '');
  }

  raise(container: HTMLElement, { isLight, trapsRelease }: ShadeOptions): void {
    this.$el.toggleClass('light-shade', isLight).removeClass('state-fade-out').addClass('state-fade-in');
    this.$el.appendTo(container);
    if (trapsRelease) this.$el.on(PRESS_EVENTS.join(' '), ({ target }) => this.releaseTrap.arm(target));
  }

  fadeOut(): void {
    this.$el.removeClass('state-fade-in').addClass('state-fade-out');
  }

  remove(): void {
    this.$el.remove();
  }
}
