/*
 * Shows a document's link in a read-only field and offers to mail it. The link is requested as
 * soon as the view is created, and again on a tap if it has not arrived by then. `getLink` is the
 * single path to it: it remembers the link and fills the field whenever one is there.
 */
import 'css/shell/document-menus.css';
import { native } from 'platform/native';
import { setProperties } from 'platform/set-properties';
import { ShareAPI } from 'qv/api/share-api';
import { resolved } from 'qv/execution/settled';
import type { LibraryItem } from 'qv/library/library-item';
import { findOwner } from 'qv/storage/document-owner';
import { RowScreen } from 'qv/ui/screens/row-screen';
import { TextInputView } from 'qv/ui/settingsViewClasses/text-input-view';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import type { ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { shareMessage } from 'qv/veveravod/client/overflow/share-message';
import rowTemplate from 'templates/qv/veveravod/client/overflow/overflow-table-cell.html';

interface ShareOption {
  type: 'EMAIL';
  label: string;
  icon: string;
}

export interface ShareOptions extends ViewControllerOptions {
  libraryItem: LibraryItem;
  isPresented?: boolean;
}

const LINK_FIELD_HEIGHT = 85;

function shareOptionsFor(item: LibraryItem): ShareOption[] {
  const permissions = findOwner(item)?.account.apps;
  // Only an explicit false removes the e-mail row. An item without an owner, or an account without
  // permissions, keeps it.
  return permissions?.email === false ? [] : [{ type: 'EMAIL', label: getString('Email'), icon: 'email-icon' }];
}

/** The Share screen: a document's link, and the ways of sending it that the account allows. */
export class ShareOptionsController extends RowScreen<ShareOption> {
  readonly libraryItem: LibraryItem;
  isPresented: boolean;
  private linkField?: TextInputView;
  private link?: string;

  constructor({ libraryItem, isPresented = false, ...options }: ShareOptions) {
    super({ classes: 'share-options-controller', ...options, title: getString('Collaboration') });
    this.libraryItem = libraryItem;
    this.isPresented = isPresented;
  }

  override onCreateView(): void {
    this.linkField = setProperties(new TextInputView({ width: '100%', height: LINK_FIELD_HEIGHT }), {
      label: getString('Caption', getString('veveravod_client.Share this link')),
      clearButtonVisible: false,
      selectable: true,
      readOnly: true,
    });
    const table = this.ownTable({ rowHeight: CellHeight.DOUBLE, rowTemplate });
    table.header = this.linkField;
    table.rows = shareOptionsFor(this.libraryItem);
    // The draft opens only once the link is there; if the request fails, nothing opens.
    table.onRow(TableViewEvent.CELL_TAPPED, () => {
      this.getLink().done((link) => native.email?.open(shareMessage(this.libraryItem, link)));
    });
    this.$el.append(table.el);
    this.getLink();
  }

  override onDestroyView(): void {
    super.onDestroyView();
    this.linkField?.destroy();
    // Cleared because a link may still arrive after the view is gone; `getLink` then skips the
    // field but keeps the link.
    this.linkField = undefined;
  }

  private getLink(): JQuery.Promise<string> {
    // A remembered link answers without another request. This handler is attached before the
    // caller's, so the field is filled before the draft opens.
    return (this.link ? resolved(this.link) : ShareAPI.url(this.libraryItem)).done((link) => {
      this.link = link;
      if (this.linkField) this.linkField.value = link;
    });
  }
}
