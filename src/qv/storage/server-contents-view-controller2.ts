import 'css/library/storage.css';
import { once } from 'es-toolkit';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import type { SourceUpload } from 'qv/api/publisher/source-upload';
import { StorageAPI } from 'qv/api/storage-api';
import type { PortalRecord } from 'qv/api/storage-requests';
import type { Event } from 'qv/events/event';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { FolderContentsViewController2, type FolderDelegate } from 'qv/storage/folder-contents-view-controller2';
import { RowTable } from 'qv/ui/screens/row-table';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { View2 } from 'qv/ui/view2';
import { resolveAddress } from 'qv/utils/addresses';
import { getString } from 'qv/utils/localization-string-handler';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

export type UploadPromise = SourceUpload['$promise'];

export interface PortalListOptions extends DocumentOwner, ViewControllerOptions {
  /** Asked of the server unless given. */
  portals?: readonly PortalRecord[];
  delegate?: { browse?(portal: PortalRecord): void; upload?(promise: UploadPromise): void };
  /** Opens a tapped portal on this screen's own navigation controller, with these listeners. */
  drill?: FolderDelegate;
  /** Offers a row that uploads a file from the user's computer. */
  localEnabled?: boolean;
}

/** The upload row has no portal. */
interface PortalRow {
  label?: string;
  portal?: PortalRecord;
}

const UPLOAD_ROW_ID = 'myComputerUpload';
const LOGO_HEIGHT = 60;

/** The portals of one account. Raises "change" with the one that is tapped. */
export class ServerContentsViewController2 extends ViewController {
  private account: Account;
  private table?: RowTable<PortalRow>;
  private upload?: Promise<SourceUpload>;

  constructor(private readonly options: PortalListOptions) {
    super({ ...options, classes: `${options.classes ?? ''} server-contents` });
    this.account = options.account;
  }

  override onCreateView(): JQuery {
    const { user, portals } = this.options;
    this.table = new RowTable<PortalRow>({
      rowHeight: CellHeight.DOUBLE,
      decorate: (cell, { portal }) => {
        cell.id = portal ? null : UPLOAD_ROW_ID;
        cell.imageViewClassName = portal ? 'type-PORTAL' : 'type-UPLOAD';
        cell.accessoryType = portal ? CellAccessoryType.DISCLOSURE_INDICATOR : null;
      },
    });
    for (const type of [TableViewEvent.CELL_TAPPED, TableViewEvent.ACCESSORY_TAPPED]) {
      this.table.onRow(type, ({ portal }) => portal && this.choose(portal));
    }
    if (portals) this.showPortals(portals);
    else StorageAPI.getPortals(user, this.account).done((answer) => this.showPortals(answer));
    ThemeManager.getInstance().on(ThemeManager.NEW_THEME_DOWNLOADED, this.onNewTheme, this);
    return $('<div>').append(this.table.el);
  }

  override layout(): void {
    super.layout();
    this.showLogo();
    this.table?.layout();
    if (this.options.localEnabled) this.offerUpload();
  }

  override onDestroyView(): void {
    ThemeManager.getInstance().off(ThemeManager.NEW_THEME_DOWNLOADED, null, this);
    this.upload?.then(({ uploader }) => uploader.destroy());
    this.table?.header?.destroy();
    this.table?.destroy();
    this.table = this.upload = undefined;
    super.onDestroyView();
  }

  private showPortals(portals: readonly PortalRecord[]): void {
    if (!this.table) return;
    const uploadRow = this.options.localEnabled ? [{ label: getString('veveravod_client.My Computer') }] : [];
    this.table.rows = [...uploadRow, ...portals.map((portal) => ({ label: portal.title, portal }))];
    this.invalidateLayout();
  }

  private showLogo(): void {
    const { logos, title = '' } = this.account.organization ?? {};
    const address = logos?.large && resolveAddress(logos.large, this.options.user.serverURL);
    if (!address || !this.table || this.table.header) return;
    const header = new View2({ className: 'portal-logo', width: '100%', height: LOGO_HEIGHT });
    header.$el.append($('<img>').attr({ src: address.href, alt: title }));
    this.table.header = header;
  }

  /** The publishing side is large, so it is loaded only for this. */
  private offerUpload(): void {
    if (this.upload || !document.getElementById(UPLOAD_ROW_ID)) return;
    this.upload = import('qv/api/veveravod').then(({ Zaderudar }) => {
      const upload = Zaderudar.getInstance().uploadSourceFromElement({ id: UPLOAD_ROW_ID });
      upload.$promise.progress(once(() => this.options.delegate?.upload?.(upload.$promise)));
      return upload;
    });
  }

  private choose(portal: PortalRecord): void {
    const { user, delegate, drill } = this.options;
    delegate?.browse?.(portal);
    this.trigger('change', portal);
    if (!drill) return;
    const folder = { user, account: this.account, portalID: portal.uid, title: portal.title, delegate: drill };
    this.presentingNavigationController?.pushViewController(new FolderContentsViewController2(folder));
  }

  private onNewTheme(_event: Event, account: Account): void {
    if (account.uid !== this.account.uid) return;
    this.account = account;
    this.invalidateLayout();
  }
}
