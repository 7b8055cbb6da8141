import { KeypadForm } from 'qv/ui/screens/keypad-form';
import { getString } from 'qv/utils/localization-string-handler';

/** One field for a value that the user makes up. The model has no text until the user has typed. */
export class ParameterCustomValueViewController extends KeypadForm<{ customInput?: string }> {
  static readonly CUSTOM_INPUT_KEY = 'customInput';

  constructor({ numeric = false } = {}) {
    const title = getString('veveravod_client.Add Custom Value');
    super({ title, classes: 'parameter-custom-value-view-controller' });
    const field = {
      type: KeypadForm.TYPE_TEXT,
      key: ParameterCustomValueViewController.CUSTOM_INPUT_KEY,
      classes: 'numeric-input',
      placeholder: getString('Enter Value'),
    };
    this.groups = [{ type: KeypadForm.TYPE_GROUP, items: [field] }, ...(numeric ? [this.keypadGroup] : [])];
  }
}
