import { $ } from 'platform/page';
import { NumericKeypad } from 'qv/ui/numeric-keypad';
import { SettingsViewController, type Specifier } from 'qv/ui/settings-view-controller';
import { followFocus } from 'qv/ui/settingsViewClasses/row-focus';

const NUMBER_ROW = '.numeric-input';

/** A number row that the form's keypad types into. */
export function keypadRow(key: string, title: string, conditions?: Specifier['conditions']): Specifier {
  return { type: SettingsViewController.TYPE_NUMBER, key, title, classes: 'numeric-input', conditions };
}

/**
 * A form whose rows of the class "numeric-input" are typed into with a keypad, in place of the device's keyboard.
 * A subclass ends its groups with `keypadGroup`. The keypad lives as long as the view.
 */
export class KeypadForm<Model extends object> extends SettingsViewController<Model> {
  protected keypad?: NumericKeypad;
  private readonly $keypadHolder = $('<div>');
  protected readonly keypadGroup: Specifier = { type: SettingsViewController.TYPE_GROUP_VIEW, el: this.$keypadHolder };

  override initialize(): void {
    super.initialize();
    if (!this.form || !this.groups.includes(this.keypadGroup)) return;
    this.keypad ??= this.createKeypad();
    const { keypad } = this;
    this.$el.addClass('keypad-form').find(`${NUMBER_ROW} input`).prop('readOnly', true);
    const leaveHiddenRow = followFocus(this.$el, NUMBER_ROW, ($row) => {
      keypad.$displayInput = $row.find('input');
    });
    const change = `${SettingsViewController.EVENT_MODEL_PROPERTY_CHANGE}.KeypadForm`;
    this.off(change).on(change, leaveHiddenRow);
  }

  override onDestroyView(): void {
    this.keypad?.destroy().$el.remove();
    this.keypad = undefined;
    super.onDestroyView();
  }

  /** The keypad's Enter has been pressed for the first time. */
  protected onSubmit(): void {
    this.presentingNavigationController?.popViewController();
  }

  private createKeypad(): NumericKeypad {
    const keypad = new NumericKeypad();
    keypad.on(NumericKeypad.EVENT_SUBMIT, () => {
      keypad.off(NumericKeypad.EVENT_SUBMIT);
      this.onSubmit();
    });
    this.$keypadHolder.append(keypad.el);
    return keypad;
  }
}
