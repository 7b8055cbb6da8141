/*
 * Edits the date range of a parameter in a form. The constructor turns the first current value
 * into the form's model, and every model event turns the whole model back into a single current
 * value. The parameter object is the caller's own and is written in place, with no step to
 * confirm. modelOf and boundsOf are counterparts, so a change to one of them needs the matching
 * change in the other.
 */
import dayjs from 'dayjs';
import type { ParameterRecord, ParameterValueRecord } from 'platform/engine-protocol/document';
import { $ } from 'platform/page';
import { ParametersUtil } from 'qv/data/parameters/parameters-util';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { comparisonChoice, inOrder, whileBetween } from 'qv/ui/settingsViewClasses/comparison-choice';
import { followFocus } from 'qv/ui/settingsViewClasses/row-focus';
import { getString } from 'qv/utils/localization-string-handler';

interface DateModel {
  dateRadio?: ComparisonOperation;
  /** The one date of a comparison, or the start of a range. */
  value?: Date | null;
  endValue?: Date | null;
}

const { EQUALS, GREATER_THAN_OR_EQUAL_TO: AFTER, LESS_THAN_OR_EQUAL_TO: BEFORE, BETWEEN } = ComparisonOperation;
const { TYPE_GROUP, TYPE_DATE, EVENT_MODEL_INPUT, EVENT_MODEL_PROPERTY_CHANGE } = SettingsViewController;
const TITLES = {
  [EQUALS]: 'On this date',
  [AFTER]: 'After this date',
  [BEFORE]: 'Before this date',
  [BETWEEN]: 'Between these dates',
};

/** The document names the bounds one way, and this screen another. */
function modelOf({ lowerValue, upperValue, value, endValue }: ParameterValueRecord = {}): DateModel {
  const [start, end] = [lowerValue ?? value, upperValue ?? endValue].map(ParametersUtil.fromSeconds);
  // A lone end goes into `value`, because the form has just one date field unless the comparison
  // is a range. With neither bound the model stays empty.
  if (!start) return end ? { dateRadio: BEFORE, value: end } : {};
  if (!end) return { dateRadio: AFTER, value: start };
  // Two bounds on the same day read as that one date, which undoes the widening in boundsOf.
  return { dateRadio: dayjs(start).isSame(end, 'day') ? EQUALS : BETWEEN, value: start, endValue: end };
}

function boundsOf({ dateRadio, value, endValue }: DateModel): [start?: Date | null, end?: Date | null] {
  // One date yields both bounds. Until a date is chosen there are none.
  if (dateRadio === EQUALS) return value ? [ParametersUtil.GetBOD(value), ParametersUtil.GetEOD(value)] : [];
  if (dateRadio === AFTER) return [value];
  // The single date of BEFORE moves to the second place, so that the start stays open.
  return dateRadio === BEFORE ? [null, value] : inOrder(value, endValue);
}

function currentValueOf(model: DateModel, id: string): ParameterValueRecord {
  const [start, end] = boundsOf(model);
  const isOneDay = model.dateRadio === EQUALS;
  // Milliseconds become seconds in a text with three decimals, so none are lost: 1500 gives
  // "1.500".
  const seconds = (date: Date) => (date.getTime() / 1000).toFixed(3);
  // An open end leaves out its bound type along with its value.
  return {
    ...(end && { endValue: seconds(end), upperBoundType: 'INCLUSIVE' }),
    ...(start && { value: seconds(start), lowerBoundType: 'INCLUSIVE' }),
    id,
    description: ParametersUtil.GetDateRangeDescription(start, isOneDay ? null : end, !isOneDay),
  };
}

/** Chooses a day, or a range of dates that may be open at one end. */
export class ParameterDateViewController extends SettingsViewController<DateModel> {
  static readonly DATE_VALUE = 'value';
  static readonly DATE_VALUE_MAX = 'endValue';

  private readonly parameter: ParameterRecord;

  constructor({ parameter }: { parameter: ParameterRecord }) {
    super({ model: modelOf(parameter.currentValues?.[0]), classes: 'parameter-date-view-controller' });
    this.parameter = parameter;
    const title = getString('veveravod_client.Enter value');
    const field = { type: TYPE_DATE, title, classes: 'date-input', readonly: true, selectable: true };
    const dates = [
      { ...field, key: ParameterDateViewController.DATE_VALUE },
      { ...field, key: ParameterDateViewController.DATE_VALUE_MAX, conditions: whileBetween('dateRadio') },
    ];
    this.groups = [[comparisonChoice('dateRadio', TITLES)], dates].map((items) => ({ type: TYPE_GROUP, items }));
    this.on(`${EVENT_MODEL_INPUT} ${EVENT_MODEL_PROPERTY_CHANGE}`, () => this.writeValue());
    // A value that came with the parameter is rewritten in this screen's form at once, before any
    // edit.
    this.writeValue();
  }

  override initialize(): void {
    super.initialize();
    if (this.form) followFocus(this.$el, '.date-input');
  }

  private writeValue(): void {
    const { model, parameter } = this;
    // With neither a comparison nor a date, the parameter keeps the values it has.
    if (model.dateRadio) parameter.currentValues = [currentValueOf(model, parameter.id)];
    else if (model.value) $.observable(model).setProperty('dateRadio', AFTER);
  }
}
