/*
 * Shows a model's columns as a multiple choice whose values are column indices as texts, and
 * writes each changed selection back to the model before running the callback. Opening a group
 * builds a temporary model from its members and pushes a second screen on it. That screen's
 * callback carries the visibility back to the real members by index.
 */
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { SettingsViewController2 } from 'qv/ui/settings-view-controller2';
import type { ChoiceRow } from 'qv/ui/settingsViewClasses/list-select-table-view';
import { getString } from 'qv/utils/localization-string-handler';
import type { ColumnInfo } from 'qv/veveravod/client/columns/column-info';
import { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';

export interface LevelsGroupOptions {
  columnsModel: ColumnsModel;
  /** Called after each change. */
  didChangeValueCallBack?: () => void;
}

const KEY = 'multi';

/** An untitled group of one is listed as that column. */
const canOpen = ({ subcolumns = [], title }: ColumnInfo) => subcolumns.length > (title ? 0 : 1);

/** Hides and shows columns. A group's arrow opens the same screen for its members. */
export class LevelsGroupViewController extends SettingsViewController2 {
  private readonly columnsModel: ColumnsModel;

  constructor({ columnsModel, didChangeValueCallBack }: LevelsGroupOptions) {
    const { columns } = columnsModel;
    const choice = {
      type: SettingsViewController2.TYPE_MULTI,
      key: KEY,
      titles: columnsModel.columnsTitles(),
      values: columns.map((_column, index) => String(index)),
      drill: columns.map(canOpen),
      tabBar: {},
    };
    super({
      title: getString('veveravod_client.Columns'),
      classes: 'levels-group-view-controller',
      fullScreenView: true,
      model: { [KEY]: columnsModel.visibleColumnsIndex() },
      groups: [choice],
    });
    this.columnsModel = columnsModel;
    this.model.on(PropertyChangeEvent.PROPERTY_CHANGE, () => {
      // A missing selection counts as empty and hides every column.
      columnsModel.setVisibleColumns(this.model.get<string[]>(KEY) ?? []);
      didChangeValueCallBack?.();
    });
    this.on('child', (_event, _list: unknown, { value }: ChoiceRow) => this.openGroup(columns[Number(value)]));
  }

  private openGroup(group: ColumnInfo): void {
    const { subcolumns = [] } = group;
    // A group switched since it was first set up overrules its members, once. Clearing the flag
    // lets later choices among the members survive the next opening; otherwise they would be
    // overwritten each time.
    if (group.dirty) {
      for (const member of subcolumns) member.isVisible = group.isVisible;
      group.dirty = false;
    }
    const members = new ColumnsModel();
    // Makes new `ColumnInfo`s in the same order, so index 2 here is still `subcolumns[2]` when the
    // callback copies visibility back.
    for (const member of subcolumns) members.addColumnObject(member);
    const didChangeValueCallBack = () => {
      this.columnsModel.modified = true;
      for (const [index, member] of subcolumns.entries()) member.isVisible = members.columns[index].isVisible;
    };
    const screen = new LevelsGroupViewController({ columnsModel: members, didChangeValueCallBack });
    this.presentingNavigationController?.pushViewController(screen);
  }
}
