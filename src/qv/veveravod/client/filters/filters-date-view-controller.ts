import dayjs from 'dayjs';
import { dropRightWhile } from 'es-toolkit';
import type { ConditionType } from 'platform/engine-protocol/state';
import { ParametersUtil } from 'qv/data/parameters/parameters-util';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { whileBetween } from 'qv/ui/settingsViewClasses/comparison-choice';
import { getString } from 'qv/utils/localization-string-handler';
import { ConditionEditor, type ValueScreenOptions } from 'qv/veveravod/client/filters/condition-editor';

interface DateModel {
  dateFilterRadio: ConditionType;
  dateFilterValue?: Date | null;
  dateFilterValueMax?: Date | null;
}

const RADIO = 'dateFilterRadio';

/**
 * An instant of a local day, in seconds since 1970. A bookmark may be opened far from where it was made, and 10:00 UTC is on
 * the same day everywhere from Honolulu to Auckland. Beyond them, noon has to do.
 */
function instantIn(day: Date): number {
  const shared = dayjs(`${dayjs(day).format('YYYY-MM-DD')}T10:00Z`);
  return (shared.isSame(day, 'day') ? shared : dayjs(day).hour(12)).unix();
}

/** Sets a condition on a date. Apply raises "propertyChange" with it. */
export class FiltersDateViewController extends SettingsViewController<DateModel> {
  static readonly DATE_VALUE = 'dateFilterValue';
  static readonly DATE_VALUE_MAX = 'dateFilterValueMax';

  constructor({ field }: ValueScreenOptions) {
    const editor = new ConditionEditor(field);
    const [dateFilterValue, dateFilterValueMax] = (field.values ?? []).map(ParametersUtil.fromSeconds);
    const model = { dateFilterRadio: field.type ?? ComparisonOperation.BETWEEN, dateFilterValue, dateFilterValueMax };
    super({ model, navigationItem: editor.navigationItem, classes: 'filters-date-view-controller' });
    const title = getString('veveravod_client.Enter value');
    const row = { type: SettingsViewController.TYPE_DATE, title, classes: 'date-input', selectable: true };
    const items = [
      { ...row, key: FiltersDateViewController.DATE_VALUE },
      { ...row, key: FiltersDateViewController.DATE_VALUE_MAX, conditions: whileBetween(RADIO) },
    ];
    this.groups = [editor.comparisonGroup(RADIO), { type: SettingsViewController.TYPE_GROUP, items }];
    editor.serve(this, () => this.condition);
  }

  /** A maximum without a first date keeps its place, or it would be taken for the minimum. */
  private get condition() {
    const { dateFilterRadio: type, dateFilterValue, dateFilterValueMax } = this.model;
    const seconds = [dateFilterValue, dateFilterValueMax].map((date) => (date ? instantIn(date) : null));
    return { values: dropRightWhile(seconds, (value) => value === null), type };
  }
}
