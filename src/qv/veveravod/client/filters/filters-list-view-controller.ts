/*
 * Edits the conditions of one level, together with its switch and the rule that joins them. The
 * `FilterLevel` is shared with the document or, for a level without an entry, made here and put
 * there by `store`. Conditions from the value screen and from the add screen both pass through
 * `merge`, which settles the switches, merges, stores and redraws, in that order. Deleting a row
 * changes the same list directly.
 */
import { FilterLevel, mergeCondition } from 'qv/data/filters/filter-level';
import { type SubsetFilter, summarize } from 'qv/data/filters/subset-filter';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { StackedView } from 'qv/ui/stacked-view';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import { SwitchCell } from 'qv/ui/tableViewClasses/switch-cell';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { FiltersAddViewController } from 'qv/veveravod/client/filters/filters-add-view-controller';
import type { FiltersDelegate } from 'qv/veveravod/client/filters/filters-delegate';
import { editCondition } from 'qv/veveravod/client/filters/value-screens';
import { ChoiceBar } from 'qv/veveravod/client/options/choice-bar';
import { FULL_ROW } from 'qv/veveravod/client/options/rows';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';
import barTemplate from 'templates/qv/veveravod/client/filters/filters-list-view-navigation-item.html';

export interface FiltersListOptions {
  delegate: FiltersDelegate;
  levelID: string;
  title?: string;
  /** The bar's left part is taken by a close or back button. */
  isPresented?: boolean;
}

interface ConditionRow {
  label: string;
  detailLabel: string;
  /**
   * This is the object in the level's list, not a copy.
   */
  condition: SubsetFilter;
}

const ROW_HEIGHT = 60;
const ROW_LOOK = { accessoryType: CellAccessoryType.DISCLOSURE_INDICATOR, editingStyle: CellEditingStyle.DELETE };

/** One level's switch, rule and conditions. Every change goes into the document's filters at once. */
export class FiltersListViewController extends TableScreen<ConditionRow> {
  /** Reserved: the screen writes into the document's filters, and raises nothing. */
  static readonly FILTER_ENABLE_EVENT = 'change';

  /** A new one joins the filters only when it is switched, or gets a condition. */
  readonly filterLevel: FilterLevel;

  private readonly delegate: FiltersDelegate;
  private readonly levelID: string;
  private enabledSwitch?: SwitchCell;
  private readonly $emptyNotice = createNotice(
    'filter-icon',
    getString('veveravod_client.No Filters'),
    getString('veveravod_client.Add a filter to show only some of the rows'),
  );

  constructor({ delegate, levelID, title, isPresented }: FiltersListOptions) {
    super({ title, classes: 'filters-list-view-controller' });
    this.delegate = delegate;
    this.levelID = levelID;
    // Looking up the level adds nothing to the filters, so opening the screen and leaving it again
    // does not create an entry.
    this.filterLevel = delegate.widgetPreferences.filters.levels[levelID] ?? new FilterLevel();
    const bar = new TemplateNavigationItem({
      tmpl: barTemplate,
      tmplModel: { isPresented },
      events: {
        'tap .part-action-add': () => this.addConditions(),
        'tap .part-action-edit': () => this.toggleEditing(),
      },
    });
    this.navigationItem = bar;
    // The edit button is looked for on the right when a close or back button takes the left, and
    // otherwise on the left.
    this.$editButton = bar.elementsOf(isPresented ? 'rightContent' : 'leftContent').find('.part-action-edit');
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.setEditing(false));
  }

  get model(): SubsetFilter[] {
    // This is the level's own array, so splicing or merging into it changes the filters
    // themselves.
    return this.filterLevel.filters;
  }

  override onCreateView(): void {
    const decorate = (cell: object) => Object.assign(cell, ROW_LOOK);
    const table = this.createTable({ rowHeight: ROW_HEIGHT, decorate }, this.createHeader());
    table.onOpen(({ label, condition }) => {
      // The value screen gets a copy with the label added, so the stored condition stays as it is
      // until the edited one is merged.
      editCondition(this, { delegate: this.delegate, field: { ...condition, label } }, (edited) =>
        this.merge([edited]),
      );
    });
    table.onRow(TableViewEvent.DELETE, (_row, index) => {
      // The rows are mapped one to one from the model, so a row's index is also that of its
      // condition. There is no need to store the level, since one that has conditions is already
      // in the filters.
      this.model.splice(index, 1);
      this.showRows();
    });
    this.$el.append(this.$emptyNotice);
  }

  protected get rows(): ConditionRow[] {
    return this.model.map((condition) => {
      const format = this.delegate.fieldFormatsById[condition.fieldId];
      return { label: condition.name ?? '', detailLabel: summarize(condition, format), condition };
    });
  }

  protected override showRows(): void {
    super.showRows();
    const isEmpty = this.model.length === 0;
    // Deleting the last condition brings the notice up and makes the list uneditable; the first
    // one added reverses both.
    this.$emptyNotice.toggle(isEmpty);
    this.setEditable(!isEmpty);
  }

  private createHeader(): View2 {
    const { filterLevel } = this;
    const setEnabled = (isOn: boolean) => {
      filterLevel.enabled = isOn;
      // A level made by this screen is not yet in the filters, and switching it is one of the ways
      // it gets there.
      this.store();
    };
    const rules = [
      { label: getString('Any'), value: 'OR' },
      { label: getString('All'), value: 'AND' },
    ] as const;
    const label = getString('veveravod_client.Enable Filters');
    this.enabledSwitch = new SwitchCell(label, filterLevel.enabled, setEnabled, FULL_ROW);
    // Choosing a rule does not store the level. On a new level the choice waits in `filterLevel`
    // and enters the filters with the first call of `store`.
    const rows = [
      this.enabledSwitch,
      new ChoiceBar('operator', [...rules], filterLevel.operator, (operator) =>
        Object.assign(filterLevel, { operator }),
      ),
    ];
    // The height follows from the number of rows, so a row added to the list above needs no other
    // change here.
    const header = this.own(new StackedView({ ...FULL_ROW, height: rows.length * FULL_ROW.height }));
    for (const row of rows) header.addChild(this.own(row));
    return header;
  }

  private addConditions(): void {
    // One add screen at a time: a second tap while it is up does nothing.
    if (this.presentedViewController) return;
    const screen = new FiltersAddViewController({ delegate: this.delegate, levelID: this.levelID });
    // The event brings each condition as an argument of its own, and the rest parameter gathers
    // them again.
    screen.on(FiltersAddViewController.EVENT_FILTERS_ADDED, (_event, ...added: SubsetFilter[]) => this.merge(added));
    this.setEditing(false);
    this.presentViewController(screen);
  }

  private merge(conditions: SubsetFilter[]): void {
    // This has to come before the merging, because `switchOn` looks at whether the level is still
    // empty. Afterwards the first condition would already be in the list, and the level would stay
    // off.
    if (conditions.length > 0) this.switchOn();
    for (const condition of conditions) mergeCondition(this.model, condition);
    this.store();
    this.showRows();
  }

  /** A switch that is off although there are conditions was turned off by the user, and stays so. */
  private switchOn(): void {
    const { filterLevel, enabledSwitch } = this;
    const { filters } = this.delegate.widgetPreferences;
    // For example, the first condition of a level that is off turns it on. If the user then
    // switches it off and adds a second, the list is no longer empty and the level stays off. The
    // switch over all levels follows the same rule, with `hasConditions` in place of the level's
    // list.
    filters.enabled ||= !filters.hasConditions;
    filterLevel.enabled ||= this.model.length === 0;
    // The switch took its state when it was made, so it has to be told of a change that did not
    // come from a tap.
    if (enabledSwitch) enabledSwitch.checkbox.checked = filterLevel.enabled;
  }

  private store(): void {
    // The same object is put in each time, so storing again is harmless, and later changes to
    // `filterLevel` show in the filters without another call.
    this.delegate.widgetPreferences.filters.levels[this.levelID] = this.filterLevel;
  }
}
