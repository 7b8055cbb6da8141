/*
 * Combines a label, a one-line input or text area and a clear button into a view that reports its
 * text. Setters store their values in `settings`; `render` then creates or swaps the field, and
 * `configureField` writes the attributes. Until a field exists, an assigned text waits in
 * `firstValue`. Typing goes through the throttled `onInput`, which blur and Enter flush, while the
 * clear button reports directly. Text assigned through `value` is not reported.
 */
import 'css/settings.css';
import { throttle } from 'es-toolkit/compat';
import { SpecifierType } from 'qv/data/settings/specifier-type';
import type { TextSpecifier } from 'qv/data/settings/text-specifier';
import type { EventType } from 'qv/events/event-source';
import { keepFocus } from 'qv/ui/controlClasses/keep-focus';
import { onEnterKey } from 'qv/ui/controlClasses/keys';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';

/**
 * Passed to the throttle of `onInput`; reports from the clear button don't wait for it.
 */
const REPORT_INTERVAL_MS = 300;
/**
 * The path of the reports while the specifier has no key.
 */
const DEFAULT_PATH = 'textInputView';

export interface TextInputViewOptions extends View2Options {
  specifier?: Partial<TextSpecifier>;
}

/**
 * What `render` and `configureField` work from. The setters write it through `change`, except for
 * the placeholder, which is stored directly.
 */
interface FieldSettings {
  label?: string;
  type: string;
  placeholder?: string;
  maxLength?: number;
  readOnly?: boolean;
  clearButtonVisible: boolean;
}

type Field = HTMLInputElement | HTMLTextAreaElement;

/** A labelled text field or text area. It reports its text by "propertyChange", at most once in 300 ms. */
export class TextInputView extends View2 {
  /** The Enter key was pressed. The text has been reported by then. */
  static readonly EVENT_SUBMIT: EventType = 'submit';

  /** The field selects its whole text when it gets the focus. */
  selectable?: boolean;

  private readonly settings: FieldSettings = { type: SpecifierType.TYPE_TEXT, clearButtonVisible: true };
  private readonly labelView = new View2({ tagName: 'h3' });
  private fieldView?: View2;
  private clearButton?: View2;
  private _specifier?: Partial<TextSpecifier>;
  /** The assigned text, until there is a field to hold it. */
  private firstValue?: string;

  constructor({ specifier, ...options }: TextInputViewOptions = {}) {
    super({ ...options, className: 'text-input-view' });
    // Runs after `super`, when the class fields have been initialised; the setter writes to
    // `settings` and would fail without it.
    this.specifier = specifier;
  }

  /** Its `key` is the path of the reports. */
  get specifier(): Partial<TextSpecifier> | undefined {
    return this._specifier;
  }

  set specifier(specifier: Partial<TextSpecifier> | undefined) {
    // The same object is ignored, so edits made inside it have no effect. A different one
    // overwrites each setting copied below: what it lacks becomes undefined, or plain text in the
    // case of the type, so nothing is left over from the previous specifier.
    if (specifier === this._specifier) return;
    this._specifier = specifier;
    this.label = specifier?.title;
    this.placeholder = specifier?.placeholder;
    this.type = specifier?.type ?? SpecifierType.TYPE_TEXT;
    this.selectable = specifier?.selectable;
    this.maxLength = specifier?.maxLength;
  }

  get label(): string | undefined {
    return this.settings.label;
  }

  set label(label: string | undefined) {
    if (this.change(this.settings, 'label', label)) this.invalidateSize();
  }

  /** "textarea", or the type of a one-line input. A change between the two empties the field. */
  get type(): string {
    return this.settings.type;
  }

  set type(type: string) {
    if (this.change(this.settings, 'type', type)) this.invalidateSize();
  }

  get value(): string | undefined {
    // An emptied field gives '', because `??` passes over null and undefined only.
    return this.field?.value ?? this.firstValue;
  }

  set value(value: string | undefined) {
    const { field } = this;
    if (!field) this.firstValue = value;
    // Writing the same text would move the caret.
    else if (field.value !== value) field.value = value ?? '';
  }

  set placeholder(placeholder: string | undefined) {
    this.settings.placeholder = placeholder;
    // Updates an existing field at once. Before there is one this does nothing, and `render`
    // applies the stored text later.
    this.configureField();
  }

  get maxLength(): number | undefined {
    return this.settings.maxLength;
  }

  set maxLength(maxLength: number | undefined) {
    this.change(this.settings, 'maxLength', maxLength);
  }

  get readOnly(): boolean | undefined {
    return this.settings.readOnly;
  }

  set readOnly(readOnly: boolean | undefined) {
    this.change(this.settings, 'readOnly', readOnly);
  }

  get clearButtonVisible(): boolean {
    return this.settings.clearButtonVisible;
  }

  set clearButtonVisible(visible: boolean) {
    this.change(this.settings, 'clearButtonVisible', visible);
  }

  override initialize(): void {
    super.initialize();
    this.$el.addClass('text-input-view');
    this.addChild(this.labelView);
  }

  override render(changes: Changes): void {
    super.render(changes);
    const tagName = this.type === SpecifierType.TYPE_TEXTAREA ? 'textarea' : 'input';
    // Going from text to email keeps the element and what was typed, and changes an attribute
    // only. A new element is needed at the first rendering and between input and text area.
    if (this.fieldView?.tagName !== tagName) this.createField(tagName);
    this.configureField();
    if (hasChanged(changes, 'label')) this.labelView.$el.text(this.label ?? '');
    if (hasChanged(changes, 'clearButtonVisible')) this.showClearButton(this.clearButtonVisible);
  }

  override destroy(): this {
    // A report still waiting in the throttle would otherwise fire after the view has been
    // destroyed.
    this.onInput.cancel();
    for (const child of [this.labelView, this.fieldView, this.clearButton]) child?.destroy();
    return super.destroy();
  }

  private get field(): Field | undefined {
    return this.fieldView?.el as Field | undefined;
  }

  /**
   * Puts the field right after the label, so a replacement takes the same place, ahead of a clear
   * button that is already there. By then `firstValue` has been used up, which is why a
   * replacement starts empty.
   */
  private createField(tagName: string): void {
    this.fieldView?.destroy().$el.remove();
    this.fieldView = new View2({ tagName, className: 'text-input' });
    this.fieldView.$el
      .insertAfter(this.labelView.el)
      .val(this.firstValue ?? '')
      .on('input', () => this.onInput())
      .on('blur', () => this.onInput.flush())
      .on('focusin', () => this.selectable && this.field?.select());
    onEnterKey(this.fieldView.$el, () => {
      this.onInput.flush();
      this.trigger(TextInputView.EVENT_SUBMIT);
    });
    this.fieldView.validate();
    // From here on the field alone holds the text, and the `value` getter and setter work on it.
    this.firstValue = undefined;
  }

  private configureField(): void {
    const { type, label, placeholder, maxLength, readOnly } = this.settings;
    // jQuery removes an attribute whose value is null, so settings that no longer apply disappear
    // from the field. A `maxLength` of 0 also becomes null and sets no limit, while an empty
    // placeholder is kept.
    this.fieldView?.$el.prop('readOnly', !!readOnly).attr({
      type: type === SpecifierType.TYPE_TEXTAREA ? null : type,
      inputmode: type === SpecifierType.TYPE_PHONE ? 'tel' : null,
      placeholder: placeholder ?? null,
      maxlength: maxLength || null,
      'aria-label': label ?? null,
    });
  }

  private showClearButton(isShown: boolean): void {
    // Created when first shown; hiding a button that was never made does nothing.
    if (isShown) this.clearButton ??= this.createClearButton();
    this.clearButton?.$el.toggle(isShown);
  }

  private createClearButton(): View2 {
    const button = new View2({ tagName: 'button', className: 'clear-button' });
    // The explicit type matters inside a form, where a button submits by default.
    keepFocus(button.$el)
      .attr({ type: 'button', 'aria-label': getString('Clear') })
      .append('<span>')
      .on('tap', () => {
        // Assigning the text raises no input event, so this handler has to report the change
        // itself at its end.
        this.value = '';
        // A key has pressed the button, which now goes.
        if (button.$el.is(':focus')) this.field?.focus();
        // Further typing brings the button back through `onInput`.
        this.showClearButton(false);
        this.report();
      });
    this.addChild(button);
    button.validate();
    return button;
  }

  private report(): void {
    this.triggerPropertyChange(this._specifier?.key ?? DEFAULT_PATH, this.value);
  }

  /**
   * The first input is reported at once, and those that follow within the interval share one
   * delayed report. The text is read when the function runs, so a delayed report carries the
   * latest one. Deleting the text by hand leaves the button in view, as an empty value only skips
   * the call that shows it.
   */
  private readonly onInput = throttle(() => {
    if (this.clearButtonVisible && this.value) this.showClearButton(true);
    this.report();
  }, REPORT_INTERVAL_MS);
}
