import 'css/library/library.css';
import 'css/library/storage.css';
import 'css/search-input.css';
import { onDeviceEvent } from 'platform/native/events';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { APIError, errorBodyOf } from 'qv/api/api-error';
import { isOnline } from 'qv/api/network-state';
import { StorageAPI } from 'qv/api/storage-api';
import { Tree } from 'qv/collections/tree';
import type { OperationPromise } from 'qv/execution/operation';
import { ConnectionErrorViewController } from 'qv/storage/connection-error-view-controller';
import type { Content } from 'qv/storage/content';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { type Arrangement, arrangeEntries } from 'qv/storage/folder-entries';
import type { SyncItemData } from 'qv/storage/sync-item';
import { SyncManager } from 'qv/storage/sync-manager';
import { Alert } from 'qv/ui/alert';
import { findPart } from 'qv/ui/controlClasses/parts';
import { MultiRenderer } from 'qv/ui/multi-renderer';
import { PullToRefresh } from 'qv/ui/pull-to-refresh';
import { iconButton } from 'qv/ui/screens/bar-button';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { SpinView } from 'qv/ui/spin-view';
import { TableView2 } from 'qv/ui/table-view2';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TextInput } from 'qv/ui/text-input';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import { LibraryListingCell } from 'qv/veveravod/client/library/library-listing-cell';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import searchTemplate from 'templates/qv/ui/search-input.html';
import screenTemplate from 'templates/qv/ui/storage/folder-contents2.html';

/** Hears what the user chooses in a folder. */
export interface FolderDelegate {
  browse?(folder: Content): void;
  selected?(document: Content): void;
  details?(document: Content): void;
}

export interface FolderOptions extends DocumentOwner, Pick<ViewControllerOptions, 'title'> {
  portalID: string;
  /** Both null for the top of the portal. */
  id?: string | null;
  uid?: string | null;
  delegate?: FolderDelegate;
  /** The file extensions to ask the server for. */
  showTypes?: readonly string[] | null;
  filterFunction?: Arrangement['filterFunction'];
  /** Stands in the bar beside the follow toggle. */
  barButton?: JQuery;
}

const FOLLOW_KEY = 'veveravod_client.Sync Folder';
const WAITING_KEY = 'veveravod_client.Waiting for Wi-Fi';

/** Covers a screen while it waits for its server. */
export function showSpinner(screen: ViewController): SpinView {
  const theme = ThemeManager.isLightTheme() ? SpinView.THEME_LIGHT : SpinView.THEME_DARK;
  return SpinView.show(screen.$el, null, SpinView.SIZE_LARGE, theme, { background: 'transparent' });
}

/** Shows one folder of a server. The user may follow it, or any of its subfolders. */
export class FolderContentsViewController2 extends ViewController {
  static readonly NAME = 'NAME';
  static readonly DATE = 'DATE';

  private readonly arrangement: Arrangement;
  private readonly $followToggle = iconButton('folder-icon', FOLLOW_KEY, () => this.toggleFollowing(this.ownSyncItem));
  private readonly $waiting = $('<p class="sync-status" role="status">').text(getString(WAITING_KEY));
  private readonly stopWatchingResume: () => void;
  private entries?: readonly Content[];
  private rows: Content[] = [];
  private footerView?: View2;
  private table?: TableView2;
  private pullToRefresh?: PullToRefresh;
  private spinner?: SpinView;
  private request?: OperationPromise<Content[]>;
  private $notice?: JQuery;
  private offlineScreen?: ConnectionErrorViewController;

  constructor(readonly options: FolderOptions) {
    super({ title: options.title });
    this.arrangement = { filterFunction: options.filterFunction };
    this.navigationItem.backButtonLabel = options.title;
    this.navigationItem.rightContent = $('<div>').append(this.$followToggle, options.barButton ?? []);
    this.stopWatchingResume = onDeviceEvent('resume', () => {
      this.stopWatchingResume();
      this.refresh(true);
    });
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, this.stopWatchingResume);
    // A subfolder may have been followed from its own screen.
    this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.showFollowing());
  }

  /** The entries as the server answered them. */
  get contents(): readonly Content[] | undefined {
    return this.entries;
  }

  set contents(entries: readonly Content[] | undefined) {
    this.entries = entries;
    this.showEntries();
  }

  /** Scrolls with the rows, below them, while nothing is searched for. */
  set footer(footer: View2 | undefined) {
    this.footerView = footer;
    this.showEntries();
  }

  /** Changes the search text, the order or the filter. */
  arrange(changes: Arrangement): void {
    setProperties(this.arrangement, changes);
    if (this.table) this.table.verticalScrollPosition = 0;
    this.showEntries();
  }

  override onCreateView(): void {
    const $view = parseMarkup(screenTemplate({}));
    const searchInput = new TextInput({ tmpl: searchTemplate });
    $(searchInput).on('change', (_event, searchTerms: string) => this.arrange({ searchTerms }));
    findPart($view, 'searchHeader').append(searchInput.$el).after(this.$waiting);
    this.table = this.createTable();
    findPart($view, 'holder').append(this.table.el);
    this.pullToRefresh = setProperties(new PullToRefresh(), { tableView: this.table });
    this.pullToRefresh.on(PullToRefresh.EVENT_REFRESH, () => this.refresh());
    this.$el = $view;
    this.showEntries();
    this.showFollowing();
    this.refresh();
  }

  /** Asks the server again. When that fails, the list stays as it was. Unattended, it does so without a word. */
  refresh(unattended = false): void {
    if (!this.table) return;
    const { user, account, portalID, id, showTypes } = this.options;
    this.request?.cancel();
    this.spinner = showSpinner(this);
    this.request = StorageAPI.getContents(user, account, portalID, id, showTypes, true, false, unattended);
    this.request
      .always(() => this.spinner?.hide())
      .done((entries) => {
        this.showOffline(false);
        this.contents = entries;
      })
      .fail((failure: unknown) => {
        this.showOffline(!isOnline());
        if (isOnline() && !unattended) this.reportFailure(failure);
      });
  }

  override layout(): void {
    super.layout();
    this.table?.layout();
  }

  override onDestroyView(): void {
    this.request?.cancel();
    this.spinner?.hide();
    this.footerView?.$el.detach();
    for (const part of [this.pullToRefresh, this.table, this.offlineScreen]) part?.destroy();
    this.pullToRefresh = this.table = this.offlineScreen = undefined;
    super.onDestroyView();
  }

  override destroy(): void {
    this.stopWatchingResume();
    super.destroy();
  }

  private get ownSyncItem(): SyncItemData {
    return this.syncItemFor(this.options.uid ?? this.options.id ?? null, this.title);
  }

  private syncItemFor(uid: string | null, title?: string): SyncItemData {
    const { user, account, portalID } = this.options;
    const owner = { serverURL: user.serverURL, userUID: user.uid, accountUID: account.uid };
    return { ...owner, portalUID: portalID, title, uid, isManual: true };
  }

  private createTable(): TableView2 {
    const table = new TableView2({ contentTagName: 'ul', scrollStyle: 'ELASTIC', width: '100%', height: '100%' });
    const itemRendererFunction = (entry: Content) => this.createRow(entry);
    table.transition = false;
    table.sectionHeaderHeight = 0;
    table.rowHeightFunction = (_section, row) => (this.rows[row]?.isFolder ? CellHeight.DOUBLE : CellHeight.TRIPLE);
    table.dataRenderer = {
      newInstance: () => setProperties(new MultiRenderer(), { forwardData: false, itemRendererFunction }),
    };
    table.applyFunction = (row: MultiRenderer, path, data) => Object.assign(row, { path, data });
    table.on(TableViewEvent.CELL_TAPPED, (_event, [, row], _data, tap) => this.onRowTap(this.rows[row], tap.target));
    table.on(TableViewEvent.ACCESSORY_TAPPED, (_event, [, row]) => {
      const entry = this.rows[row];
      this.options.delegate?.[entry.isFolder ? 'browse' : 'details']?.(entry);
    });
    return table;
  }

  private createRow(entry: Content): TableViewCell2 {
    const { user, account, portalID } = this.options;
    if (!entry.isFolder) return setProperties(new LibraryListingCell(), { user, account, portalID, content: entry });
    const isFollowed = SyncManager.isSyncItem(this.syncItemFor(entry.uid));
    const row = new TableViewCell2({ className: isFollowed ? 'folder-cell sync-item' : 'folder-cell' });
    const isWaiting = isFollowed && SyncManager.getInstance().isWaitingForWifi;
    row.data = { label: entry.displayName, detailLabel: isWaiting ? getString(WAITING_KEY) : undefined };
    row.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
    row.imageViewClassName = 'type-FOLDER';
    row.validate();
    const title = getString(FOLLOW_KEY);
    row.$el
      .find('.image-placeholder')
      .attr({ role: 'switch', title, 'aria-label': title, 'aria-checked': `${isFollowed}` });
    return row;
  }

  private onRowTap(entry: Content, target: Element): void {
    if (target.matches('.image-placeholder')) this.toggleFollowing(this.syncItemFor(entry.uid, entry.displayName));
    else this.options.delegate?.[entry.isFolder ? 'browse' : 'selected']?.(entry);
  }

  private toggleFollowing(item: SyncItemData): void {
    if (SyncManager.isSyncItem(item)) SyncManager.removeSyncItem(item);
    else SyncManager.addSyncItem(item);
    this.showFollowing();
  }

  private showFollowing(): void {
    const isFollowed = SyncManager.isSyncItem(this.ownSyncItem);
    this.$followToggle.toggleClass('folder-refresh-icon', isFollowed).attr('aria-pressed', String(isFollowed));
    this.$waiting.toggle(isFollowed && SyncManager.getInstance().isWaitingForWifi);
    this.table?.invalidateRenderers();
  }

  private showEntries(): void {
    const { table, entries } = this;
    if (!table) return;
    const isSearching = Boolean(this.arrangement.searchTerms);
    this.rows = arrangeEntries(entries ?? [], this.arrangement);
    table.collection = setProperties(new Tree(), { source: { children: [{ children: this.rows }] } });
    table.footer = this.footerView;
    this.footerView?.$el.toggle(!isSearching);

    if (this.rows.length > 0 || !entries) this.showNotice();
    else if (isSearching) this.showNotice(createNotice('search-icon part-no-match', getString('No Matches Found')));
    else this.showNotice(createNotice('folder-icon', getString('veveravod_client.This folder is empty')));
  }

  private showNotice($notice?: JQuery): void {
    this.$notice?.remove();
    this.$notice = $notice?.insertAfter(this.table?.$el ?? $());
  }

  private showOffline(isOffline: boolean): void {
    this.offlineScreen?.destroy();
    this.offlineScreen = isOffline ? new ConnectionErrorViewController(() => this.refresh()) : undefined;
    this.$el.toggleClass('state-offline', isOffline).append(this.offlineScreen?.$el ?? []);
    this.$followToggle.toggle(!isOffline);
  }

  private reportFailure(failure: unknown): void {
    const title = getString('Connection Failed');
    const advice = getString('The connection to the server failed Please check your connection and try again later');
    if (!this.entries) this.showNotice(createNotice('offline-icon', title, advice));
    const body = errorBodyOf(failure);
    if (!body || body.error === APIError.DEVICE_BLOCKED) return;
    const message = body.error === APIError.INVALID_ACCOUNT ? body.error_description : advice;
    Alert.show({ title, message, otherButtons: [getString('Dismiss')] });
  }
}
