import { $ } from 'platform/page';
import type { Keypad } from 'qv/ui/keypad';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import pinRegistrationTemplate from 'templates/qv/account/pin-registration.html';

/** Marks a bar button that ignores taps. */
export const DISABLED_CSS_CLASS = 'state-disabled';

const BULLET = '•';
const ERROR_CLASS = 'state-error';

export interface PasscodeScreenOptions {
  title: string;
  instruction: string;
  /** Whether the digits are good enough to go on with. Any are, when this is absent. */
  accepts?(digits: string): boolean;
  /** Whether no further digit can make them good, so that the user has to be told. */
  rejects?(digits: string): boolean;
  onSubmit(digits: string): void;
  /** How digits are handed in: by the keypad's enter key, as soon as they are accepted, or by a bar button. */
  submit: 'enterKey' | 'atOnce' | { label: string };
}

/** A text button for the navigation bar. */
export function barButton(label: string, onTap: () => void): JQuery {
  return $('<button type="button" class="qv-button">').append($('<span>').text(label)).on('tap', onTap);
}

/** An instruction, one bullet for each digit typed, and a keypad. */
export class PasscodeScreen extends TemplateViewController<{ instruction: string }, { keypad: Keypad }> {
  private readonly $submitButton?: JQuery;

  constructor(private readonly options: PasscodeScreenOptions) {
    super({
      title: options.title,
      tmpl: pinRegistrationTemplate,
      model: { instruction: options.instruction },
      hasKORM: true,
    });
    this.navigationItem.hidesBackButton = true;
    if (typeof options.submit === 'object') {
      this.$submitButton = barButton(options.submit.label, () => this.submit()).addClass('completion');
      this.navigationItem.rightContent = this.$submitButton;
    }
  }

  override initialize(): void {
    const { keypad } = this;
    if (!keypad) return;
    keypad.showEnterButton = this.options.submit === 'enterKey';
    keypad.onChange = () => this.onDigitsChange();
    keypad.onSubmit = () => this.submit();
    this.showDigits();
  }

  /** A keypad hears the whole keyboard, so a screen that is covered must stop listening. It forgets its digits. */
  mute(): void {
    this.keypad?.destroy();
  }

  /** Listens again, with no digits typed. */
  startOver(): void {
    this.keypad?.attachEventHandlers();
    this.keypad?.resetPin();
  }

  /** Clears the digits and shakes. */
  refuse(): void {
    this.keypad?.resetPin();
    this.shake();
  }

  override onDestroyView(): void {
    this.mute();
    super.onDestroyView();
  }

  private shake(): void {
    this.$el.removeClass(ERROR_CLASS);
    // Asking for the animations applies the removal, so that adding the class starts the shake anew.
    this.el.getAnimations({ subtree: true });
    this.$el.addClass(ERROR_CLASS);
  }

  private get keypad(): Keypad | undefined {
    return this.view?.keypad;
  }

  private get digits(): string {
    return this.keypad?.getPin() ?? '';
  }

  private get isAccepted(): boolean {
    return this.options.accepts?.(this.digits) ?? true;
  }

  private showDigits(): void {
    this.$el.find('#pinInput').text(BULLET.repeat(this.digits.length));
    this.$submitButton?.toggleClass(DISABLED_CSS_CLASS, !this.isAccepted).attr('aria-disabled', `${!this.isAccepted}`);
  }

  private onDigitsChange(): void {
    if (this.options.rejects?.(this.digits)) this.shake();
    this.showDigits();
    if (this.options.submit === 'atOnce') this.submit();
  }

  private submit(): void {
    if (this.isAccepted) this.options.onSubmit(this.digits);
  }
}
