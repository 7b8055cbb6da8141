import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import type { RowTable } from 'qv/veveravod/client/row-table';

export const FULL_ROW = { width: '100%', height: CellHeight.SINGLE };

/** Listens to taps on rows that lead on: the arrow counts as part of its row. */
export function onRowOpen<Row extends object>(table: RowTable<Row>, open: (row: Row) => void): void {
  table.onRow(TableViewEvent.CELL_TAPPED, open).onRow(TableViewEvent.ACCESSORY_TAPPED, open);
}

/** A row of its own that leads to another screen. */
export function createLinkCell(label: string, open: () => void): TableViewCell2 {
  const cell = new TableViewCell2({ ...FULL_ROW, className: 'type-disclosure' });
  cell.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
  cell.data = { label };
  return cell.on(TableViewCell2.EVENT_TAP, open).on(TableViewCell2.EVENT_ACCESSORY_TAP, open);
}
