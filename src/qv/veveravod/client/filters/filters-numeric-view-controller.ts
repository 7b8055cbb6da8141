/*
 * Edits a comparison of a field with one or two numbers. The constructor turns the stored numbers
 * into shown ones and puts them in the model, which the rows and the comparison group refer to by
 * key. The condition getter goes the opposite way, turning what the model holds back into stored
 * numbers. Both directions need the same format, or a value would change just by being opened and
 * applied.
 */
import { isNumber } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';
import type { ConditionType } from 'platform/engine-protocol/state';
import { fromShownNumber, toShownNumber } from 'qv/data/filters/subset-filter';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { KeypadForm, keypadRow } from 'qv/ui/screens/keypad-form';
import { whileBetween } from 'qv/ui/settingsViewClasses/comparison-choice';
import { getString } from 'qv/utils/localization-string-handler';
import { ConditionEditor, type ValueScreenOptions } from 'qv/veveravod/client/filters/condition-editor';

/**
 * The rows and RADIO name these keys as strings, so a key has to be renamed in all places at once.
 */
interface NumericModel {
  numericFilterRadio: ConditionType;
  numericFilterNumber?: FieldValue;
  numericFilterNumberMax?: FieldValue;
}

const RADIO = 'numericFilterRadio';

/** Sets a condition on a number, in the unit that the field's column shows. Apply raises "propertyChange" with it. */
export class FiltersNumericViewController extends KeypadForm<NumericModel> {
  private readonly editor: ConditionEditor;
  private readonly format?: FieldFormat | null;

  constructor({ delegate, field }: ValueScreenOptions) {
    // Held in locals first, since `this` cannot be touched before super has run.
    const editor = new ConditionEditor(field);
    const format = delegate.fieldFormatsById[editor.fieldId];
    // A field without a condition yet opens on BETWEEN with both numbers empty.
    const { type = ComparisonOperation.BETWEEN, values = [] } = field;
    // Only the first two values are taken. One that is not a number goes through unconverted.
    const [value, maximum] = values.map((number) => (isNumber(number) ? toShownNumber(number, format) : number));
    const model = { numericFilterRadio: type, numericFilterNumber: value, numericFilterNumberMax: maximum };
    super({ model, navigationItem: editor.navigationItem, classes: 'filters-numeric-view-controller' });
    this.editor = editor;
    this.format = format;
    const title = getString('Enter value');
    const items = [
      keypadRow('numericFilterNumber', title),
      keypadRow('numericFilterNumberMax', title, whileBetween(RADIO)),
    ];
    this.groups = [editor.comparisonGroup(RADIO), { type: KeypadForm.TYPE_GROUP, items }, this.keypadGroup];
    editor.serve(this, () => this.condition);
  }

  /**
   * Submitting takes the same route as Apply, through the callback given to the editor.
   */
  protected override onSubmit(): void {
    this.editor.apply();
  }

  private get condition() {
    // A missing first number becomes null to keep its place: with only a maximum of 10, the shown
    // pair is [null, 10].
    const { numericFilterRadio: type, numericFilterNumber: value = null, numericFilterNumberMax: maximum } = this.model;
    // A maximum typed earlier stays in the model but is left out under EQUALS. With 5 and 10
    // entered, BETWEEN gives [5, 10] and EQUALS just [5]. A maximum of 0 counts as entered.
    const hasMaximum = maximum != null && type !== ComparisonOperation.EQUALS;
    const shown = hasMaximum ? [value, maximum] : [value];
    return { values: shown.map((number) => (isNumber(number) ? fromShownNumber(number, this.format) : number)), type };
  }
}
