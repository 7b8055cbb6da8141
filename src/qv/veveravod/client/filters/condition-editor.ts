import type { FieldValue } from 'platform/engine-protocol/data';
import type { ConditionType } from 'platform/engine-protocol/state';
import type { SubsetFilter } from 'qv/data/filters/subset-filter';
import type { EventType } from 'qv/events/event-source';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { SettingsViewController, type Specifier } from 'qv/ui/settings-view-controller';
import { comparisonChoice, inOrder } from 'qv/ui/settingsViewClasses/comparison-choice';
import type { ViewController } from 'qv/ui/view-controller';
import type { FiltersDelegate } from 'qv/veveravod/client/filters/filters-delegate';
import { createApplyBar, TAP_CLOSE } from 'qv/veveravod/client/options/apply-bar';

/** A field that gets its first condition, or a condition that is edited. */
export interface EditedField extends Partial<SubsetFilter> {
  id?: string;
  label: string;
}

export interface ValueScreenOptions {
  delegate: FiltersDelegate;
  field: EditedField;
}

const TITLES = {
  [ComparisonOperation.EQUALS]: 'Equal To',
  [ComparisonOperation.GREATER_THAN]: 'Greater Than',
  [ComparisonOperation.LESS_THAN]: 'Less Than',
  [ComparisonOperation.BETWEEN]: 'Between',
};

/** What the value screens share: their bar, and handing the finished condition to the screen below, once. */
export class ConditionEditor {
  /** Raised by the value screen. It shares its name, but not its argument, with the changes of properties. */
  static readonly APPLY: EventType<[condition: SubsetFilter]> = 'propertyChange';

  readonly navigationItem: ReturnType<typeof createApplyBar>;
  readonly fieldId: string;
  private finish?: () => void;

  constructor(
    private readonly field: EditedField,
    title = '',
  ) {
    this.navigationItem = createApplyBar({ title, name: field.label });
    this.fieldId = field.id ?? field.fieldId ?? '';
    this.navigationItem.events = { [TAP_CLOSE]: () => this.apply() };
  }

  /** The choice among the four comparisons, under the field's name. */
  comparisonGroup(key: string): Specifier {
    const items = [comparisonChoice(key, TITLES)];
    return { type: SettingsViewController.TYPE_GROUP, title: this.field.label, classes: 'comparison-group', items };
  }

  serve(screen: ViewController, read: () => { values: FieldValue[]; type: ConditionType }): void {
    this.finish = () => {
      const { values: typed, type } = read();
      const isRange = type === ComparisonOperation.BETWEEN && typed.length === 2;
      const values = isRange ? inOrder(typed[0], typed[1]) : typed;
      const condition: SubsetFilter = { fieldId: this.fieldId, name: this.field.label, values, type };
      screen.trigger(ConditionEditor.APPLY, condition);
      screen.presentingNavigationController?.popViewController();
    };
  }

  apply(): void {
    this.finish?.();
    this.finish = undefined;
  }
}
