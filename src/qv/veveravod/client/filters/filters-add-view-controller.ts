/*
 * Lets the user pick fields and set conditions on them, gathered in a private list until Done. The
 * fields arrive from a request and the table from `onCreateView`, in either order, so both paths
 * end in `showFields`, which waits until it has the two. Tapping a field opens its value screen,
 * and the finished condition is merged into the list and the table rebuilt. Meanwhile the bar of
 * the presenting screen is replaced, and it is given back when this view disappears.
 */
import 'css/options/option-screens.css';
import type { FieldListReply } from 'platform/engine-protocol/actions';
import type { FieldName } from 'platform/engine-protocol/state';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { mergeCondition } from 'qv/data/filters/filter-level';
import { type SubsetFilter, summarize } from 'qv/data/filters/subset-filter';
import { OrlaniData } from 'qv/data/orlani-data';
import type { NavigationItem } from 'qv/ui/navigation-item';
import { OptionScreen } from 'qv/ui/screens/option-screen';
import { TableView } from 'qv/ui/table-view';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { TableViewCell } from 'qv/ui/tableViewClasses/table-view-cell';
import { TableViewDataSource } from 'qv/ui/tableViewClasses/table-view-data-source';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import type { FiltersDelegate } from 'qv/veveravod/client/filters/filters-delegate';
import { editCondition } from 'qv/veveravod/client/filters/value-screens';
import { createApplyBar, TAP_CANCEL, TAP_CLOSE } from 'qv/veveravod/client/options/apply-bar';
import { gatherPlainColumns } from 'qv/veveravod/client/options/field-sections';

type FieldRow = Required<FieldName>;

/**
 * The fields of a level, from which conditions are collected. It is presented over the level's list, whose bar it
 * borrows; Done raises "change" with one argument for each condition.
 */
export class FiltersAddViewController extends OptionScreen {
  static readonly EVENT_FILTERS_ADDED = 'change';

  private readonly delegate: FiltersDelegate;
  private readonly conditions: SubsetFilter[];
  private fields?: FieldListReply;
  private table?: TableView;
  private borrowed?: { presenter: ViewController; item: NavigationItem };

  constructor({ delegate, levelID }: { delegate: FiltersDelegate; levelID: string }) {
    super({ classes: 'option-screen filters-add-view-controller' });
    this.delegate = delegate;
    // The list is a copy, so a condition added here stays out of the level's own list, and Cancel
    // has only to dismiss the screen. Starting from the conditions already there lets the rows
    // show them and the value screens open with them.
    this.conditions = [...(delegate.widgetPreferences.filters.levels[levelID]?.filters ?? [])];
    OrlaniData.filterFields(delegate.reportID, levelID).done((answer) => {
      this.model = answer;
    });
  }

  get model(): FieldListReply | undefined {
    return this.fields;
  }

  set model(fields: FieldListReply | undefined) {
    // The fields are kept even when there is no table yet; `onCreateView` shows them later.
    this.fields = fields;
    this.showFields();
  }

  override onCreateView(): void {
    this.borrowBar();
    this.table = setProperties(this.own(new TableView()), { style: TableViewStyle.PLAIN, selectionEnabled: false });
    // A tap on the accessory does the same as a tap on the rest of the row.
    $(this.table).on(`${TableViewEvent.CELL_TAPPED} ${TableViewEvent.ACCESSORY_TAPPED}`, (_event, _index, field) => {
      this.openField(field);
    });
    this.$el.append(this.table.el);
    this.showFields();
  }

  override onDestroyView(): void {
    // Without a table `showFields` returns early, so an answer that arrives after this point draws
    // nothing.
    this.table = undefined;
    super.onDestroyView();
  }

  private borrowBar(): void {
    const presenter = this.presentingViewController;
    // Borrowing a second time would save the replacement as the presenter's own bar, and the
    // original could no longer be restored.
    if (!presenter || this.borrowed) return;
    this.borrowed = { presenter, item: presenter.navigationItem };
    const title = getString('veveravod_client.Add New Filters');
    const bar = createApplyBar({ title, cancelLabel: getString('Cancel'), closeLabel: getString('Done') });
    bar.events = {
      [TAP_CANCEL]: () => presenter.dismissViewController(),
      [TAP_CLOSE]: () => {
        // Done hands over the whole list, the conditions the level already had included, before
        // the screen is dismissed.
        this.trigger(FiltersAddViewController.EVENT_FILTERS_ADDED, this.conditions);
        presenter.dismissViewController();
      },
    };
    presenter.navigationItem = bar;
    // Cancel and Done need not restore the bar themselves, as it goes back whenever the view
    // disappears.
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.returnBar());
  }

  private returnBar(): void {
    if (this.borrowed) this.borrowed.presenter.navigationItem = this.borrowed.item;
    // Once cleared, a further call does nothing and cannot overwrite a bar that the presenter has
    // set since.
    this.borrowed = undefined;
  }

  private showFields(): void {
    if (!this.table || !this.fields?.dataObjects) return;
    const { title, dataObjects } = this.fields;
    const columns = gatherPlainColumns(Object.values(dataObjects).flat());
    const sections = columns.map(({ name, fields }) => ({ headerText: name, data: fields }));
    const source = new TableViewDataSource<FieldRow>();
    source.itemRendererFunction = (field) => this.cellFor(field);
    // A title in the reply is itself a field, so it becomes a row that can be tapped, in a first
    // section without a header.
    source.hierarchicalData = title ? [{ data: [title] }, ...sections] : sections;
    this.table.dataSource = source;
  }

  /** A field that has a condition says so, since nothing else shows that Apply has had an effect. */
  private cellFor({ id, name }: FieldRow): TableViewCell {
    const condition = this.conditionOn(id);
    const detailLabel = condition && summarize(condition, this.delegate.fieldFormatsById[id]);
    return new TableViewCell({ label: name, detailLabel, accessoryType: CellAccessoryType.DISCLOSURE_INDICATOR });
  }

  private openField({ id, name }: FieldRow): void {
    // The id and label come last so that they win over those of the condition. A field without a
    // condition spreads nothing and opens with just these two.
    const field = { ...this.conditionOn(id), id, label: name };
    editCondition(this, { delegate: this.delegate, field }, (condition) => {
      mergeCondition(this.conditions, condition);
      // The cells take their summaries from `conditions` when they are made, so the table has to
      // be rebuilt to show the new one.
      this.showFields();
    });
  }

  private conditionOn(id: string): SubsetFilter | undefined {
    return this.conditions.find(({ fieldId }) => fieldId === id);
  }
}
