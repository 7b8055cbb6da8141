import 'css/numeric-keypad.css';
import { browserLocale } from 'platform/languages';
import { $ } from 'platform/page';
import type { EventType } from 'qv/events/event-source';
import { isWithinReach } from 'qv/ui/layers';
import { View2, type View2Options } from 'qv/ui/view2';
import keypadTemplate from 'templates/qv/ui/numeric-keypad.html';

const KEY_DOWN = 'keydown.NumericKeypad';
const DIGIT = /^\d$/;
/** What a deletion may leave that is no number worth keeping. */
const REMAINDER = /^(-|-?0*\.)$/;

/** What the ancillary keys make of the text. */
const EDITS = new Map<string, (text: string) => string>([
  ['abs', (text) => (text.startsWith('-') ? text.slice(1) : `-${text}`)],
  ['decimal', (text) => (text.includes('.') ? text : `${text || '0'}.`)],
  ['delete', (text) => text.slice(0, -1).replace(REMAINDER, '')],
]);

const KEYBOARD = new Map([
  ['Backspace', 'delete'],
  ['-', 'abs'],
  ['.', 'decimal'],
]);

/** Where the user writes "1,5", passing over the comma would make fifteen of it. */
const isDecimalMark = (key: string) => (1.5).toLocaleString(browserLocale()) === `1${key}5`;

/** Whether the user has selected the whole number, which the next key then replaces. */
function isSelected(input: HTMLElement): boolean {
  if (!(input instanceof HTMLInputElement) || input !== document.activeElement) return false;
  return input.selectionStart === 0 && input.selectionEnd === input.value.length;
}

/**
 * An on-screen number pad. It writes into an input as if the user had typed there, and takes the hardware keyboard's
 * keys from anywhere on the page while it is within reach.
 */
export class NumericKeypad extends View2 {
  static readonly EVENT_TAP = 'tap';
  /** The key is a digit, an ancillary button's name, or absent for the keyboard's other keys. */
  static readonly EVENT_CHANGE: EventType<[key: number | string | undefined, value: string]> = 'change';
  static readonly EVENT_SUBMIT: EventType<[value: string]> = 'submit';

  private text = '';
  private $input: JQuery = $('<input>');

  constructor({ tmpl = keypadTemplate }: Pick<View2Options, 'tmpl'> = {}) {
    super({ tmpl });
    this.$el.on(NumericKeypad.EVENT_TAP, '[data-key-type]', ({ currentTarget }) => {
      this.onButton(currentTarget.dataset.value);
    });
    $(document).on(KEY_DOWN, this.onKeyDown);
  }

  get value(): string {
    return this.text;
  }

  set value(value: string | number | null | undefined) {
    this.text = String(value || '');
  }

  /** The pad continues from the text of the input that it is given. */
  get $displayInput(): JQuery {
    return this.$input;
  }

  set $displayInput($input: JQuery) {
    this.value = String($input.val() ?? '');
    this.$input = $input;
  }

  override destroy(): this {
    this.$el.off(NumericKeypad.EVENT_TAP);
    $(document).off(KEY_DOWN, this.onKeyDown);
    return super.destroy();
  }

  private onButton(key: string): void {
    if (DIGIT.test(key)) {
      this.typeDigit(key);
    } else if (key === 'enter') {
      this.trigger(NumericKeypad.EVENT_SUBMIT, this.text);
    } else {
      if (!EDITS.has(key)) console.warn(`cannot register button ${key}`);
      this.show(EDITS.get(key)?.(this.text) ?? this.text, key);
    }
  }

  private readonly onKeyDown = (event: JQuery.TriggeredEvent): void => {
    const { key = '', ctrlKey, metaKey } = event;
    if (ctrlKey || metaKey || !isWithinReach(this.el)) return;
    const edit = EDITS.get(isDecimalMark(key) ? 'decimal' : (KEYBOARD.get(key) ?? ''));
    // Enter would also press the button that was tapped last.
    if (edit || DIGIT.test(key) || key === 'Enter') event.preventDefault();
    if ((edit || DIGIT.test(key)) && isSelected(this.$input[0])) this.text = '';
    if (key === 'Enter') this.trigger(NumericKeypad.EVENT_SUBMIT, this.text);
    if (DIGIT.test(key)) this.typeDigit(key);
    else this.show(edit?.(this.text) ?? this.text);
  };

  /** A zero may stand alone, but leads no other digit. */
  private typeDigit(digit: string): void {
    this.show(this.text === '0' ? digit : this.text + digit, Number(digit));
  }

  private show(text: string, key?: number | string): void {
    this.text = text;
    this.$input.val(text).trigger('input');
    this.trigger(NumericKeypad.EVENT_CHANGE, key, text);
  }
}
