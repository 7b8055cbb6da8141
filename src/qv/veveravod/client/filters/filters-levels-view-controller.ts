/*
 * Shows one switch for all the filters above a list of levels, and opens a level's conditions when
 * its row is tapped. The state lives in the delegate's `widgetPreferences.filters`: the switch
 * writes there, and the rows and the style are read back from there. `showRows` therefore
 * refreshes the switch as well as the rows, because the screen of a level can change both.
 */
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { SwitchCell } from 'qv/ui/tableViewClasses/switch-cell';
import type { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { getString } from 'qv/utils/localization-string-handler';
import type { FiltersDelegate } from 'qv/veveravod/client/filters/filters-delegate';
import { FiltersListViewController } from 'qv/veveravod/client/filters/filters-list-view-controller';
import { FULL_ROW } from 'qv/veveravod/client/options/rows';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';

export interface FiltersLevelsOptions {
  delegate: FiltersDelegate;
  model?: readonly LevelRecord[];
  isPresented?: boolean;
}

const ROW_HEIGHT = 60;

/** The master switch of a grid's filters, over the levels that can have conditions. */
export class FiltersLevelsViewController extends TableScreen<{ label: string; levelID: string }> {
  /** Reserved: the screen writes into the document's filters, and raises nothing. */
  static readonly FILTER_EVENT = 'filter';
  static readonly CLASSNAME = 'filters-table-view';

  private readonly delegate: FiltersDelegate;
  private levels: readonly LevelRecord[];
  private enabledSwitch?: SwitchCell;

  constructor({ delegate, model = [] }: FiltersLevelsOptions) {
    super({ title: getString('veveravod_client.Filters'), classes: FiltersLevelsViewController.CLASSNAME });
    this.delegate = delegate;
    this.levels = model;
  }

  get model(): readonly LevelRecord[] {
    return this.levels;
  }

  set model(levels: readonly LevelRecord[]) {
    this.levels = levels;
    // The levels may be replaced after the screen is made, and the rows are then built anew from
    // them.
    this.showRows();
  }

  get filtersEnabled(): boolean {
    return this.delegate.widgetPreferences.filters.enabled;
  }

  override onCreateView(): void {
    const { delegate } = this;
    const setEnabled = (isOn: boolean) => {
      // The setting is written first, because `showEnabled` reads it back from the delegate.
      delegate.widgetPreferences.filters.enabled = isOn;
      this.showEnabled();
    };
    const label = getString('veveravod_client.Enable Filters');
    this.enabledSwitch = new SwitchCell(label, this.filtersEnabled, setEnabled, FULL_ROW);
    const table = this.createTable(
      { rowHeight: ROW_HEIGHT, decorate: (cell, { levelID }) => this.decorate(cell, levelID) },
      this.own(this.enabledSwitch),
    );
    table.onOpen(({ label: title, levelID }) => {
      // The level's screen gets the same delegate, so both screens work on one set of filters.
      this.push(new FiltersListViewController({ delegate, isPresented: true, title, levelID }));
    });
  }

  protected get rows() {
    return this.levels.map(({ id, name }) => ({ label: name, levelID: id }));
  }

  /** The first condition of a level may have switched the filters on. */
  protected override showRows(): void {
    super.showRows();
    this.showEnabled();
  }

  private showEnabled(): void {
    // The switch exists only once the view is created, whereas the class on the element can be set
    // without it.
    if (this.enabledSwitch) this.enabledSwitch.checkbox.checked = this.filtersEnabled;
    this.$el.toggleClass('filters-enabled', this.filtersEnabled);
  }

  private decorate(cell: TableViewCell2, levelID: string): void {
    // A level has no entry here until its own screen stores one.
    const level = this.delegate.widgetPreferences.filters.levels[levelID];
    cell.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
    // A level without an entry gets no class, one that is switched off gets "filtered", and one
    // that is on gets "filtered active". A level that is off thus still shows that it has been set
    // up.
    cell.className = level ? `filtered${level.enabled ? ' active' : ''}` : null;
  }
}
