import 'css/keypad.css';
import { $ } from 'platform/page';
import { isWithinReach } from 'qv/ui/layers';
import { View } from 'qv/ui/view';
import { UidUtil } from 'qv/utils/uid-util';
import keypadTemplate from 'templates/qv/ui/keypad.html';

type Digit = string | number;
type Stoppable = Pick<Event, 'stopPropagation'>;

const KEY_BACKSPACE = 8;
const KEY_ENTER = 13;
const KEY_ZERO = 48;
const KEY_NINE = 57;

/**
 * The number pad of the passcode screens. It collects digits from its buttons and from the keyboard, and shows none.
 * While it is within reach, it takes keys from anywhere on the page. Its owner must destroy it.
 */
export class Keypad extends View {
  static readonly EVENT_TAP = 'click';

  /** The digits entered, oldest first. */
  pin: Digit[] = [];

  constructor() {
    super({ tmpl: keypadTemplate });
    this.id = UidUtil.generateUID();
  }

  set showEnterButton(show: boolean) {
    this.$el.find('[data-key-type="enter"]').toggle(show === true);
  }

  /** For the owner to assign: called after every change of `pin`. */
  onChange(): void {}

  /** For the owner to assign: called for the enter button and the Enter key. */
  onSubmit(): void {}

  override initialize(): void {
    this.attachEventHandlers();
  }

  getPin(): string {
    return this.pin.join('');
  }

  resetPin(): void {
    this.pin = [];
    this.onChange();
  }

  /** @returns the new number of digits */
  registerNewValue(value: Digit, event?: Stoppable): number {
    event?.stopPropagation();
    const length = this.pin.push(value);
    this.onChange();
    return length;
  }

  /** @returns the digit that was removed */
  deleteLastValue(event?: Stoppable): Digit | undefined {
    event?.stopPropagation();
    const digit = this.pin.pop();
    this.onChange();
    return digit;
  }

  submitPin(event?: Stoppable): void {
    event?.stopPropagation();
    this.onSubmit();
  }

  attachEventHandlers(): void {
    this._removeEventHandlers();
    this.$el
      .find('button')
      .on(Keypad.EVENT_TAP, (event) => this.onButton(event.currentTarget, event))
      // A key that took the focus would be pressed once more by the Enter that submits.
      .on('mousedown', (event) => event.preventDefault());
    $(document).on(this.keyboardEvent, (event) => this.onKey(event));
  }

  override destroy(): void {
    this.pin = [];
    this._removeEventHandlers();
    super.destroy();
  }

  private get keyboardEvent(): string {
    return `keydown.${this.uid}`;
  }

  private _removeEventHandlers(): void {
    this.$el.find('button').off();
    $(document).off(this.keyboardEvent);
  }

  private onButton({ dataset: { keyType, value } }: HTMLElement, event: Stoppable): void {
    if (keyType === 'delete') this.deleteLastValue(event);
    else if (keyType === 'enter') this.submitPin(event);
    else if (value) this.registerNewValue(value, event);
  }

  private onKey(event: JQuery.TriggeredEvent): void {
    if (!isWithinReach(this.el)) return;
    const code = event.keyCode ?? 0;
    if (code === KEY_BACKSPACE) this.deleteLastValue(event);
    else if (code === KEY_ENTER) this.submitPin(event);
    else if (code >= KEY_ZERO && code <= KEY_NINE) this.registerNewValue(code - KEY_ZERO, event);
  }
}
