/*
 * Turns account entries into table rows that carry what the cell template and the row height
 * depend on. Assigning `accounts` maps each entry once, and the height function later looks up the
 * finished rows by index.
 */
import 'css/shell/accounts.css';
import type { AccountEntry } from 'qv/accounts/account-manager';
import { RowTable } from 'qv/ui/screens/row-table';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { originOf } from 'qv/utils/addresses';
import { StringUtil } from 'qv/utils/string-util';
import rowTemplate from 'templates/qv/account/organization-cell.html';

interface AccountRow extends AccountEntry {
  initials: string;
  email?: string;
  logo?: string;
}

function toRow(entry: AccountEntry): AccountRow {
  const { user, account, label } = entry;
  const logoPath = account.organization?.logos?.large;
  // The logo's path is joined to the origin alone, so a path within `serverURL` doesn't end up in
  // front of it. Without a logo path the result is falsy, which also selects the taller or lower
  // row below.
  const logo = logoPath && originOf(user.serverURL) + logoPath;
  return { ...entry, initials: StringUtil.initialize(label), email: user.email, logo };
}

/** The signed-in accounts, each with its organization's logo or initials. */
export class AccountList extends RowTable<AccountRow> {
  constructor() {
    super({
      rowHeight: CellHeight.TRIPLE,
      rowTemplate,
      decorate: (cell) => Object.assign(cell, { accessoryType: CellAccessoryType.DETAIL_DISCLOSURE_BUTTON }),
    });
    this.rowHeightFunction = (_section, index) =>
      this.rows[index]?.logo ? CellHeight.BANNER_SMALL : CellHeight.TRIPLE;
  }

  set accounts(entries: readonly AccountEntry[]) {
    this.rows = entries.map(toRow);
  }
}
