import 'css/search-input.css';
import { $ } from 'platform/page';
import { keepFocus } from 'qv/ui/controlClasses/keep-focus';
import { findPart } from 'qv/ui/controlClasses/parts';
import { View, type ViewOptions } from 'qv/ui/view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';

/**
 * A search field, over a template with the parts "inputField", "clearButton" and optionally "form". It raises the
 * page-library events "change", for every edit, and "submit"; both carry the text.
 */
export class TextInput extends View {
  private _value?: string;
  private _placeholder?: string;

  constructor({ tmpl }: Pick<ViewOptions, 'tmpl'> = {}) {
    super({ tmpl });
  }

  get value(): string {
    return this._value ?? '';
  }

  set value(value: string) {
    this._value = value;
    if (this.$field.val() !== this.value) this.$field.val(this.value);
    this.invalidateProperty('value');
  }

  get placeholder(): string {
    return this._placeholder ?? getString('Search');
  }

  set placeholder(placeholder: string) {
    this._placeholder = placeholder;
    this.render();
  }

  override initialize(): void {
    const { $field } = this;
    const $form = findPart(this.$el, 'form').first();
    $field.on('input', () => this.report('change'));
    $form.on('submit', (event) => {
      event.preventDefault();
      this.report('submit');
    });
    $field.on('keydown', (event) => {
      if ($form.length === 0 && event.key === 'Enter') this.report('submit');
    });
    keepFocus(findPart(this.$el, 'clearButton')).on('tap', () => {
      $field.val('').trigger('focus');
      this.report('change');
    });
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (!changed) this.$field.attr('placeholder', this.placeholder);
    if (hasChanged(changed, 'value')) findPart(this.$el, 'clearButton').toggle(this.value !== '');
  }

  private get $field(): JQuery {
    return findPart(this.$el, 'inputField').first();
  }

  private report(type: 'change' | 'submit'): void {
    this.value = String(this.$field.val());
    $(this).triggerHandler(type, [this.value]);
  }
}
