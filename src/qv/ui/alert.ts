import 'css/alert.css';
import 'css/button.css';
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import type { Template } from 'qv/core/template';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';
import { raiseLayer } from 'qv/ui/layers';
import { afterCssEnd } from 'qv/ui/transitions/css-end';
import { POP_IN, POP_MS, POP_OUT } from 'qv/ui/transitions/pop';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { PRESS_EVENTS, ReleaseTrap } from 'qv/ui/viewClasses/presses';
import { getString } from 'qv/utils/localization-string-handler';
import { register } from 'qv/utils/register';
import alertTemplate from 'templates/qv/ui/alert.html';

export interface AlertButton {
  label: string;
  id?: string;
  className?: string;
  destructive?: boolean;
}

export interface AlertInput {
  name?: string;
  type?: string;
  placeholder?: string;
  value?: string;
}

/** The fields that have a name. */
export type AlertForm = Record<string, { value: string }>;

export interface AlertOptions {
  message?: string | null;
  title?: string | null;
  cancelButton?: string | AlertButton | null;
  /** One button "OK" unless given; an empty list means none. */
  otherButtons?: readonly (string | AlertButton)[] | null;
  /** Called with the index of the button (-1 for cancel), inside the press. */
  closeHandler?: ((index: number, values: string[], form: AlertForm) => unknown) | null;
  inputs?: readonly AlertInput[] | null;
  /** While it refuses the input, the first of the other buttons and Enter do nothing. */
  validator?: ((values: string[], form: AlertForm) => unknown) | null;
  /** Replaces `inputs`. */
  style?: AlertStyle | null;
  template?: Template | null;
  id?: string | null;
  classes?: string | null;
  /** Holds the alert open while it is pending, and closes it with -1 when it resolves. */
  until?: { then(resolved: () => void, rejected: () => void): unknown } | null;
  /** Markup, shown below the fields as it is: never pass outside text here. */
  content?: string | null;
  /** A mouse press on the alert swallows the release that follows it. */
  blockEvents?: boolean;
}

/** Resolves with the button's index, the fields' values and the named fields. Never rejects. */
export type AlertPromise = JQuery.Promise3<number, never, never, string[], never, never, AlertForm, never, never>;

const POSITIONAL_OPTIONS = [
  'message',
  'title',
  'cancelButton',
  'otherButtons',
  'closeHandler',
  'inputs',
  'validator',
  'style',
  'template',
  'id',
  'classes',
  'until',
  'content',
  'blockEvents',
] as const;

type ValuesOf<Names extends readonly (keyof AlertOptions)[]> = {
  -readonly [I in keyof Names]?: AlertOptions[Names[I]];
};

const CANCEL = -1;
const FIRST_BUTTON = 0;
const MOST_BUTTONS_IN_A_ROW = 2;
const TAB_STOPS = 'a[href], :input:not(.tab-stop)';
/** The placeholders are keys of the string bundles. */
const PASSWORD_FIELD = { placeholder: 'Password', type: 'password' };
const STYLE_FIELDS: Record<string, readonly AlertInput[] | undefined> = {
  [AlertStyle.DEFAULT]: [],
  [AlertStyle.PROMPT]: [{}],
  [AlertStyle.PASSWORD]: [PASSWORD_FIELD],
  [AlertStyle.LOGIN]: [{ placeholder: 'Username' }, PASSWORD_FIELD],
};

function translated(field: AlertInput): AlertInput {
  return { ...field, placeholder: field.placeholder && getString(field.placeholder) };
}

function toButton(button: string | AlertButton): AlertButton {
  return typeof button === 'string' ? { label: button } : button;
}

function templateModel({ title, message, id, classes, content, style, inputs, ...buttons }: AlertOptions) {
  const cancelButton = buttons.cancelButton ? toButton(buttons.cancelButton) : undefined;
  const otherButtons = (buttons.otherButtons ?? [getString('Ok')]).map(toButton);
  const inputFields = STYLE_FIELDS[style ?? '']?.map(translated) ?? inputs ?? [];
  const stacked = otherButtons.length + (cancelButton ? 1 : 0) > MOST_BUTTONS_IN_A_ROW;
  return { title, message, id, classes, content, cancelButton, otherButtons, inputFields, stacked };
}

function giveFocus($dialog: JQuery): void {
  ($dialog.find('[autofocus]')[0] ?? $dialog[0])?.focus({ preventScroll: true });
}

/** Takes the Tab key round in a circle, past the browser's own controls. */
function keepTabInside($dialog: JQuery, event: JQuery.KeyDownEvent): void {
  const stops = $dialog.find(TAB_STOPS).toArray();
  if (event.shiftKey) stops.reverse();
  const isLeaving = event.target === stops.at(-1) || event.target === $dialog[0];
  if (!isLeaving) return;
  event.preventDefault();
  stops[0]?.focus();
}

/** One alert, from its showing to its answer. */
class AlertDialog {
  readonly answer = $.Deferred();

  private readonly $shade = $('<div class="notification-shade alert-shade">');
  private readonly $dialog: JQuery;
  private readonly leaveLayer: () => void;
  private valid = true;
  private held: boolean;

  constructor(private readonly options: AlertOptions) {
    this.$dialog = parseMarkup((options.template ?? alertTemplate)(templateModel(options)));
    this.held = Boolean(options.until);
    options.until?.then(
      () => {
        this.held = false;
        this.close(CANCEL);
      },
      () => {
        this.held = false;
      },
    );
    this.bindAnswers();
    this.shieldPage();
    this.validate();

    $(document.body).append(this.$shade.addClass('state-fade-in'), this.$dialog.addClass(POP_IN));
    const element = this.$dialog[0];
    const onEscape = options.cancelButton ? () => this.close(CANCEL) : undefined;
    this.leaveLayer = raiseLayer({ element, isModal: true, onEscape });
    BackButtonController2.sharedInstence().push(() => this.close(this.backAnswer()), element);
    giveFocus(this.$dialog);
  }

  private bindAnswers(): void {
    this.$dialog.find('.part-button').on('tap', (event) => {
      event.preventDefault();
      const { partId } = event.currentTarget.dataset;
      this.choose(partId === 'cancelButton' ? CANCEL : Number(partId));
    });
    this.$dialog
      .on('submit', (event) => {
        event.preventDefault();
        this.choose(FIRST_BUTTON);
      })
      .on('input', () => this.validate())
      .on('keydown', (event) => {
        if (event.key === 'Tab') keepTabInside(this.$dialog, event);
      });
  }

  /** Keeps presses on the alert from acting on what lies beneath it. */
  private shieldPage(): void {
    const trap = new ReleaseTrap();
    // The press would move the focus, and with it the keys, to the page.
    this.$shade.on('mousedown', (event) => event.preventDefault());
    this.$dialog.add(this.$shade).on(PRESS_EVENTS.join(' '), ({ originalEvent, type, target }) => {
      if (originalEvent) originalEvent.qvStopDismiss = true;
      // A button needs its release to make a tap of the press.
      if (this.options.blockEvents && type === 'mousedown' && !target.closest('.part-button')) trap.arm(target);
    });
  }

  private readFields(): [values: string[], form: AlertForm] {
    const fields = this.$dialog.find<HTMLInputElement>('.part-input').toArray();
    const named = fields.filter(({ name }) => name).map(({ name, value }) => [name, { value }]);
    return [fields.map(({ value }) => value), Object.fromEntries(named)];
  }

  private validate(): void {
    const { validator } = this.options;
    if (!validator) return;
    this.valid = Boolean(validator(...this.readFields()));
    this.$dialog
      .find(`[data-part-id="${FIRST_BUTTON}"]`)
      .toggleClass('state-disabled', !this.valid)
      .attr('aria-disabled', String(!this.valid));
  }

  /** Going back never confirms something that could be declined, or input that is not valid. */
  private backAnswer(): number {
    return this.options.cancelButton || !this.valid ? CANCEL : FIRST_BUTTON;
  }

  private choose(index: number): void {
    if (index !== FIRST_BUTTON || this.valid) this.close(index);
  }

  private close(index: number): void {
    if (this.answer.state() !== 'pending') return;
    const fields = this.readFields();
    try {
      this.options.closeHandler?.(index, ...fields);
    } finally {
      // A handler that fails must not leave the page locked behind the shade.
      if (!this.held) {
        this.leavePage();
        this.answer.resolve(index, ...fields);
      }
    }
  }

  private leavePage(): void {
    const { $shade, $dialog } = this;
    this.leaveLayer();
    BackButtonController2.sharedInstence().remove($dialog[0]);
    $shade.removeClass('state-fade-in').addClass('state-fade-out');
    $dialog.removeClass(POP_IN).addClass(POP_OUT);
    if ($dialog[0].contains(document.activeElement)) giveFocus($('.alert.in').last());
    afterCssEnd($shade[0], 'transitionend', POP_MS, () => $shade.remove());
    afterCssEnd($dialog[0], 'animationend', POP_MS, () => $dialog.remove());
  }
}

/** The modal message box. Alerts do not queue: each lies above those that are already open. */
export class Alert {
  /** Takes the options as one record, or one by one in the order in which `AlertOptions` lists them. */
  static show(...args: [options: AlertOptions] | ValuesOf<typeof POSITIONAL_OPTIONS>): AlertPromise {
    const [first] = args;
    const options: AlertOptions =
      first instanceof Object ? first : Object.fromEntries(POSITIONAL_OPTIONS.map((name, i) => [name, args[i]]));
    return new AlertDialog(options).answer.promise() as AlertPromise;
  }
}

register('qv.ui.Alert', Alert);
