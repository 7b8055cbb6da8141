/*
 * Edits a numeric range with a comparison, one or two number fields and a keypad. The first
 * current value fills the model, and every model event writes the whole model back as the
 * parameter's only current value. Opening the screen writes nothing. The form has one field for a
 * single number, so modelOf and boundsOf must agree on how it maps to the lower or upper bound.
 */
import type { ParameterRecord, ParameterValueRecord } from 'platform/engine-protocol/document';
import { ParametersUtil } from 'qv/data/parameters/parameters-util';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { KeypadForm, keypadRow } from 'qv/ui/screens/keypad-form';
import { comparisonChoice, inOrder, whileBetween } from 'qv/ui/settingsViewClasses/comparison-choice';
import { getString } from 'qv/utils/localization-string-handler';

interface NumericModel {
  numericRadio?: ComparisonOperation;
  valuesInclusive?: boolean;
  /** The one number of a comparison, or the start of a range. */
  lowerValue?: number;
  upperValue?: number;
}

const { GREATER_THAN, LESS_THAN, BETWEEN } = ComparisonOperation;
const { TYPE_GROUP, TYPE_CHECKBOX, EVENT_MODEL_INPUT, EVENT_MODEL_PROPERTY_CHANGE } = KeypadForm;
const TITLES = { [GREATER_THAN]: 'Greater Than', [LESS_THAN]: 'Less Than', [BETWEEN]: 'Between' };

/** The range in force, so that changing one part of it keeps the others. */
function modelOf({ lowerValue, upperValue, lowerBoundType, upperBoundType }: ParameterValueRecord = {}): NumericModel {
  // An empty text has to be caught before Number, which would make 0 of it. A real 0 stays a
  // bound.
  const [lower, upper] = [lowerValue, upperValue].map((bound) => ((bound ?? '') === '' ? undefined : Number(bound)));
  // One flag stands for both ends, and the lower bound's type wins if both are given. Without any
  // type the range counts as inclusive.
  const valuesInclusive = (lowerBoundType ?? upperBoundType) !== 'EXCLUSIVE';
  // A lone upper bound moves into lowerValue, the field that is always shown: an upperValue of 10
  // becomes LESS_THAN with lowerValue 10, and boundsOf turns it back.
  if (lower === undefined)
    return upper === undefined ? {} : { numericRadio: LESS_THAN, lowerValue: upper, valuesInclusive };
  return {
    numericRadio: upper === undefined ? GREATER_THAN : BETWEEN,
    lowerValue: lower,
    upperValue: upper,
    valuesInclusive,
  };
}

function boundsOf({ numericRadio, lowerValue, upperValue }: NumericModel): ParameterValueRecord {
  // An upperValue left from an earlier range stays in the model but is not written, so it is there
  // again when the user returns to BETWEEN.
  if (numericRadio === GREATER_THAN) return { lowerValue };
  if (numericRadio === LESS_THAN) return { upperValue: lowerValue };
  // A model without a comparison also ends up here and is treated as a range.
  const [lower, upper] = inOrder(lowerValue, upperValue);
  return { lowerValue: lower, upperValue: upper };
}

function currentValueOf(model: NumericModel): ParameterValueRecord {
  const bounds = boundsOf(model);
  // Both ends get the same type, even an open one. A model that began empty has no flag, so it
  // writes EXCLUSIVE until the box is ticked.
  const boundType = model.valuesInclusive ? 'INCLUSIVE' : 'EXCLUSIVE';
  const description = ParametersUtil.GetNumericRangeDescription(bounds.lowerValue, bounds.upperValue);
  return { ...bounds, description, lowerBoundType: boundType, upperBoundType: boundType };
}

/** Chooses a range of numbers. A bound that has not been typed is left open. */
export class ParameterNumericViewController extends KeypadForm<NumericModel> {
  constructor({ parameter }: { parameter: ParameterRecord }) {
    super({ model: modelOf(parameter.currentValues?.[0]), classes: 'parameter-numeric-view-controller' });
    const inclusive = getString('veveravod_client.Value(s) Inclusive');
    const title = getString('Enter value');
    this.groups = [
      {
        type: TYPE_GROUP,
        items: [
          comparisonChoice('numericRadio', TITLES),
          { type: TYPE_CHECKBOX, key: 'valuesInclusive', title: inclusive },
        ],
      },
      {
        type: TYPE_GROUP,
        items: [keypadRow('lowerValue', title), keypadRow('upperValue', title, whileBetween('numericRadio'))],
      },
      this.keypadGroup,
    ];
    // Each event replaces the whole list, so any further current values are dropped at the first
    // edit.
    this.on(`${EVENT_MODEL_INPUT} ${EVENT_MODEL_PROPERTY_CHANGE}`, () => {
      parameter.currentValues = [currentValueOf(this.model)];
    });
  }
}
