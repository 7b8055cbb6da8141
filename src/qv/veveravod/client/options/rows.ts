/*
 * Holds the size of a full-width row of single height and builds a disclosure cell on it. Tapping
 * the cell and tapping its accessory run the same callback.
 */
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';

export const FULL_ROW = { width: '100%', height: CellHeight.SINGLE };

/** A row of its own that leads to another screen. */
export function createLinkCell(label: string, open: () => void): TableViewCell2 {
  const cell = new TableViewCell2({ ...FULL_ROW, className: 'type-disclosure' });
  cell.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
  cell.data = { label };
  return cell.on(TableViewCell2.EVENT_TAP, open).on(TableViewCell2.EVENT_ACCESSORY_TAP, open);
}
