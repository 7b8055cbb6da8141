/*
 * Names the accessories by string; `accessoryMarkup` has templates for all but NONE and HELP,
 * which add no markup of their own.
 */
import { register } from 'qv/utils/register';

/** What a row shows at its right edge. */
export const CellAccessoryType = {
  NONE: 'none',
  DISCLOSURE_INDICATOR: 'disclosureIndicator',
  DETAIL_DISCLOSURE_BUTTON: 'detail-disclosure-icon',
  CHECKMARK: 'checkmark',
  HELP: 'help',
  ALERT: 'alert',
} as const;

export type CellAccessoryType = (typeof CellAccessoryType)[keyof typeof CellAccessoryType];

register('qv.ui.tableViewClasses.CellAccessoryType', CellAccessoryType);
