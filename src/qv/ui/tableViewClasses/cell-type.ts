import 'css/table-view.css';
// The dispatcher brings every row template with it.
import 'templates/qv/ui/table-view/cells/table-cell.html';
import { register } from 'qv/utils/register';

/** The `type` of a cell record, which picks its row template. Any other gives the standard row. */
export const cellType = {
  CUSTOM: 'custom',
  RADIO: 'radio',
  INPUT: 'input',
  TAB_BAR: 'tab-bar',
  SWITCH: 'switch',
  DETAILS: 'details',
  PALETTE: 'palette',
  CHECKBOX: 'checkbox',
  BUTTON: 'button',
} as const;

register('qv.ui.tableViewClasses.cellType', cellType);
