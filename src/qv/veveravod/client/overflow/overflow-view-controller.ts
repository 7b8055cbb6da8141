/*
 * Lists menu items as rows and runs an item's callback when its row is opened. The items are kept
 * apart from the table, so they can be replaced before the view exists as well as while it is
 * shown.
 */
import 'css/shell/document-menus.css';
import { RowScreen } from 'qv/ui/screens/row-screen';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import type { ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import rowTemplate from 'templates/qv/veveravod/client/overflow/overflow-table-cell.html';

/** An entry of a document's menu. */
export interface OverflowItem {
  label?: string;
  icon?: string;
  /**
   * Only an explicit false disables the entry; leaving it out means enabled.
   */
  enabled?: boolean;
  selected?: boolean;
  /** It acts at once, instead of opening a screen. */
  action?: boolean;
  callback?(event: null, inMenu: boolean): unknown;
}

export interface OverflowOptions extends ViewControllerOptions {
  items?: readonly OverflowItem[];
  isPresented?: boolean;
}

/** The More screen: the buttons of a document's bar that do not fit into it. */
export class OverflowViewController extends RowScreen<OverflowItem> {
  private shownItems: readonly OverflowItem[];

  constructor({ items = [], classes = 'overflow-view-controller', ...options }: OverflowOptions = {}) {
    // The title comes after the spread options, so a caller cannot replace it, while `classes` is
    // only a default.
    super({ ...options, classes, title: getString('More') });
    this.shownItems = items;
  }

  get items(): readonly OverflowItem[] {
    return this.shownItems;
  }

  set items(items: readonly OverflowItem[]) {
    this.shownItems = items;
    // Without a table the new items just wait in `shownItems`, from which `onCreateView` fills the
    // rows.
    if (this.table) this.table.rows = items;
  }

  override onCreateView(): void {
    const table = this.ownTable({
      rowHeight: CellHeight.DOUBLE,
      rowTemplate,
      decorate(cell, { enabled, action }) {
        cell.state = enabled === false ? 'disabled' : 'default';
        cell.accessoryType = action ? CellAccessoryType.NONE : CellAccessoryType.DISCLOSURE_INDICATOR;
      },
    });
    table.rows = this.shownItems;
    // The disabled state is checked again here, so opening such a row never reaches its callback.
    table.onOpen((item) => item.enabled !== false && item.callback?.(null, true));
    this.$el.append(table.el);
  }
}
