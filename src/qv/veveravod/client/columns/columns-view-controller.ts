/*
 * Lists the titles of the visible columns as rows that can be dragged, under a header whose link
 * opens the hide/show screen. Both screens write straight into the one model passed in, so edits
 * are already made when Apply is tapped, and Apply only raises an event. Each drop is carried out
 * in the model first, and the rows are then shown afresh from it.
 */
import { GroupView } from 'qv/ui/settingsViewClasses/group-view';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { ButtonFactory } from 'qv/utils/button-factory';
import { getString } from 'qv/utils/localization-string-handler';
import type { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import { LevelsGroupViewController } from 'qv/veveravod/client/columns/levels-group-view-controller';
import { createLinkCell } from 'qv/veveravod/client/options/rows';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';

const HEADER_HEIGHT = 88;

/** Orders a grid's visible columns, and leads to hiding them. It edits the model that it is given: pass a clone. */
export class ColumnsViewController extends TableScreen<{ label: string }> {
  /** Raised by Apply; the model's `modified` says whether anything has changed. */
  static readonly EVENT_MODEL_CHANGE = 'onModelChanged';
  /** Reserved: Apply raises only `EVENT_MODEL_CHANGE`. */
  static readonly EVENT_APPLY = 'apply';

  readonly columnsModel: ColumnsModel;

  constructor({ columnsModel }: { columnsModel: ColumnsModel; isPresented?: boolean }) {
    super({
      title: getString('veveravod_client.Columns'),
      classes: 'settings-view-controller columns-view-controller',
    });
    this.columnsModel = columnsModel;
    this.navigationItem.rightContent = ButtonFactory.create({
      type: ButtonFactory.TYPE_DONE,
      label: getString('Apply'),
    })
      .addClass('part-action-apply')
      .on('tap', () => this.trigger(ColumnsViewController.EVENT_MODEL_CHANGE));
  }

  override onCreateView(): void {
    const { columnsModel } = this;
    const openChoice = () => this.push(new LevelsGroupViewController({ columnsModel }));
    const header = this.own(new GroupView({ width: '100%', height: HEADER_HEIGHT }));
    header.headerText = getString('veveravod_client.Choose and Order Columns');
    header.content = this.own(createLinkCell(getString('veveravod_client.Hide/Show'), openChoice));

    const table = this.createTable(
      { rowHeight: CellHeight.SINGLE, decorate: (cell) => Object.assign(cell, { reorderEnabled: true }) },
      header,
    );
    table.editing = true;
    // Row positions count visible columns only, just as `reorderColumn` does. With columns A, B,
    // C, D and B hidden, the visible indices are 0, 2, 3, so moving row 0 to row 2 takes A from
    // index 0 to index 3 and gives B, C, D, A.
    table.on(TableViewEvent.REORDER, (_event, [[, from]], [, to]) => {
      // A drop in place is skipped, since `reorderColumn` would set `modified` even though nothing
      // moved.
      if (from !== to) columnsModel.reorderColumn(from, to);
      this.showRows();
    });
  }

  protected get rows() {
    return this.columnsModel.visibleColumnsTitles().map((label) => ({ label }));
  }
}
