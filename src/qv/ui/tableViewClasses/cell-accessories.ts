import type { Template } from 'qv/core/template';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import alertTemplate from 'templates/qv/ui/table-view/cells/accessory-view-alert.html';
import checkboxTemplate from 'templates/qv/ui/table-view/cells/accessory-view-checkbox.html';
import detailTemplate from 'templates/qv/ui/table-view/cells/accessory-view-detail.html';
import disclosureTemplate from 'templates/qv/ui/table-view/cells/accessory-view-disclosure.html';
import radioTemplate from 'templates/qv/ui/table-view/cells/accessory-view-radio.html';

const TEMPLATES: Partial<Record<CellAccessoryType, Template>> = {
  [CellAccessoryType.CHECKMARK]: radioTemplate,
  [CellAccessoryType.DETAIL_DISCLOSURE_BUTTON]: detailTemplate,
  [CellAccessoryType.DISCLOSURE_INDICATOR]: disclosureTemplate,
  [CellAccessoryType.ALERT]: alertTemplate,
};

/**
 * The markup for the two ends of a row; empty where there is none. The check mark of a single selection goes on the
 * right unless the row has an accessory of its own there.
 */
export function accessoryMarkup(type: CellAccessoryType, mode: SelectionMode, hasAccessory: boolean) {
  const right = TEMPLATES[type]?.({}) ?? '';
  if (mode === SelectionMode.SINGLE) {
    return hasAccessory ? { left: radioTemplate({}), right } : { left: '', right: radioTemplate({}) };
  }
  const destructive = mode === SelectionMode.MULTI_DESTRUCTIVE;
  return { left: destructive || mode === SelectionMode.MULTI ? checkboxTemplate({ destructive }) : '', right };
}
