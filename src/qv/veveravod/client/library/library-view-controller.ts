/*
 * Runs the library screen: it lists the stored documents, searches, sorts and filters them, and
 * lets the user select and delete some. Creating the view builds a live collection from the
 * remembered filters and sort, and the list draws from that collection; the sheets and the search
 * field change the collection rather than the list. Changed filters are stored as they happen, a
 * changed sort when its sheet is dismissed. Rows report taps as events, which lead to opening the
 * document, showing its details or trying to make it available. The selection mode cuts across all
 * this, changing the buttons, the rows, the search field and the back button together.
 */
import { onDeviceEvent } from 'platform/native/events';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { ScreenNames } from 'qv/client/tracking/screen-names';
import { CobrandManager } from 'qv/cobrand/cobrand-manager';
import { FormFactor } from 'qv/data/device/form-factor';
import { TemplateImportManager } from 'qv/data/template-import-manager';
import { CollectionEvent } from 'qv/events/collection-event';
import { Library } from 'qv/library/library';
import { LibraryCollection } from 'qv/library/library-collection';
import { type FilterState, LibraryFilters } from 'qv/library/library-filters';
import type { LibraryItem } from 'qv/library/library-item';
import { LibrarySort } from 'qv/library/library-sort';
import { findOwner } from 'qv/storage/document-owner';
import { seeThrough, showDownloadFailure } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';
import { RecallManager } from 'qv/storage/recall-manager';
import { VeveravodDetailsViewController } from 'qv/storage/veveravod-details-view-controller';
import { Alert } from 'qv/ui/alert';
import { findPart } from 'qv/ui/controlClasses/parts';
import { iconButton } from 'qv/ui/screens/bar-button';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { presentSheet } from 'qv/ui/screens/sheet';
import { SelectionManager } from 'qv/ui/tableViewClasses/selection-manager';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewSearchCell } from 'qv/ui/tableViewClasses/table-view-search-cell';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { ButtonFactory } from 'qv/utils/button-factory';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { Configuration } from 'qv/veveravod/client/configuration';
import { chosenAccount } from 'qv/veveravod/client/library/account-choice';
import { DocumentList } from 'qv/veveravod/client/library/document-list';
import { LibraryFilterViewController } from 'qv/veveravod/client/library/library-filter-view-controller';
import { LibraryListingCell } from 'qv/veveravod/client/library/library-listing-cell';
import { LibrarySortViewController } from 'qv/veveravod/client/library/library-sort-view-controller';
import { LIBRARY_STATE_KEY, readLibraryState, writeLibraryState } from 'qv/veveravod/client/library/library-state';
import { ManagerSettingsViewController } from 'qv/veveravod/client/manager/manager-settings-view-controller';
import screenTemplate from 'templates/qv/veveravod/client/library/library-view-controller.html';
import wordmarkTemplate from 'templates/qv/veveravod/client/library/wordmark.html';

export interface LibraryViewControllerOptions extends ViewControllerOptions {
  mode?: string;
  /** The manager lies over a document; on a phone that calls for a close button. */
  isPresented?: boolean;
  /** Together, these hold the screen to one account's documents. */
  user?: User;
  account?: Account;
  /** Where the tour, which the settings offer, may lead. */
  showSamples?: () => void;
}

type DisplayMode = 'all' | 'favorites';

/**
 * The title when the configuration names no app. The wordmark template is also told whether the
 * title is this very name.
 */
const PRODUCT_NAME = 'Orlani';

/** The documents on the device: all of them (the Gallery), or the favourites. */
export class LibraryViewController extends ViewController {
  static readonly MODE_ALL = 'all';
  static readonly MODE_FAVORITES = 'favorites';
  static readonly LOCAL_STORAGE_KEY = LIBRARY_STATE_KEY;

  private readonly library = Library.getInstance();
  /**
   * Shared with the rows, which toggle their items in it by database key.
   */
  private readonly selection = new SelectionManager<LibraryItem>();
  /**
   * Set when the screen is held to one account; it then overrides the stored account filter.
   */
  private readonly owner?: { user: User; account: Account };
  private mode: DisplayMode = LibraryViewController.MODE_ALL;
  private presented: boolean;
  private isSelecting = false;
  private collection?: LibraryCollection;
  private list?: DocumentList;
  private searchField?: TableViewSearchCell;
  private $notice?: JQuery;
  private readonly showSamples?: () => void;
  /**
   * Takes the resume listener off again; present only once a view has been created.
   */
  private stopWatchingResume?: () => void;

  constructor({
    mode,
    isPresented = false,
    user,
    account,
    showSamples,
    classes = '',
    ...options
  }: LibraryViewControllerOptions = {}) {
    super({ ...options, classes: `${classes} library-view-controller` });
    this.presented = isPresented;
    // Needs both parts: a user without an account, or the reverse, leaves the screen open to all
    // accounts.
    this.owner = user && account && { user, account };
    this.showSamples = showSamples;
    // Runs the setter, which draws the buttons, so the presented flag has to be in place by now.
    this.displayMode = mode;
    this.on(ViewController.EVENT_VIEW_DID_APPEAR, () => this.onShowView());
  }

  /** Anything but "favorites" counts as "all". */
  get displayMode(): DisplayMode {
    return this.mode;
  }

  /**
   * Sets the title, the tracking name and the buttons to suit the mode. The mode reaches the
   * collection through cachedFilters, which is read when the view is created, so it should be set
   * before then.
   */
  set displayMode(mode: string | undefined) {
    this.mode = mode === LibraryViewController.MODE_FAVORITES ? mode : LibraryViewController.MODE_ALL;
    this.title = this.showsAll ? (Configuration.getInstance().json?.AppName ?? PRODUCT_NAME) : clientText('Favorites');
    this.screenName = this.showsAll ? ScreenNames.LIST : ScreenNames.FAVORITES;
    this.navigationItem.middleContent = this.showsAll
      ? parseMarkup(wordmarkTemplate({ title: this.title, isOwnName: this.title === PRODUCT_NAME }))
      : this.title;
    this.showButtons();
  }

  get isPresented(): boolean {
    return this.presented;
  }

  set isPresented(isPresented: boolean) {
    if (isPresented === this.presented) return;
    this.presented = isPresented;
    this.showButtons();
  }

  /** The filters to start with. The favourites are never filtered, and a search is never restored. */
  get cachedFilters(): Partial<FilterState> {
    // In favourites mode the stored filters are not even read, so the choices made in the Gallery
    // have no effect there.
    const stored = (this.showsAll && readLibraryState().filters) || {};
    // The fixed owner comes first, then the stored account if it still matches a known one;
    // otherwise both become null, meaning no account filter.
    const { account = null, user = null } = this.owner ?? chosenAccount(stored) ?? {};
    // The order of the spread matters: stored values override the default for samples, and the
    // members after it override the stored ones. A stored { samples: false, query: "abc" } thus
    // gives samples false and query null.
    return { samples: true, ...stored, query: null, favorite: this.showsAll ? null : true, account, user };
  }

  /**
   * Undefined until a sort has been stored, which leaves the collection without one.
   */
  get cachedSort(): LibrarySort | undefined {
    const { sort } = readLibraryState();
    return sort && LibrarySort.create(sort.field, sort.type);
  }

  override onCreateView(): JQuery {
    const $view = parseMarkup(screenTemplate({}));
    const collection = new LibraryCollection({ library: this.library, filtersOptions: this.cachedFilters });
    this.collection = collection;
    collection.sort = this.cachedSort;
    collection.on(CollectionEvent.COLLECTION_CHANGE, () => this.showNotice());
    // Attached after the collection has received its starting filters, so that these are not
    // written straight back to the storage.
    collection.filters.on(LibraryFilters.EVENT_CHANGE, () => this.onFiltersChange());
    AccountManager.getInstance().users.on(CollectionEvent.COLLECTION_CHANGE, this.dropLostAccount, this);

    this.searchField = new TableViewSearchCell();
    this.searchField.delegate = { search: (query) => this.search(query), clear: () => this.search(null) };
    findPart($view, 'search').append(this.searchField.el);

    this.list = new DocumentList({ newInstance: () => this.createRow() });
    // Computes what each row is given. The selection mode and state are read at that moment, so a
    // change of either shows on the other rows only after the renderers are invalidated.
    this.list.unwrapFunction = (libraryItem: LibraryItem) => ({
      libraryItem,
      selectionMode: this.isSelecting ? SelectionMode.MULTI_DESTRUCTIVE : SelectionMode.NONE,
      selected: this.selection.isSelected(String(libraryItem._dbID)),
    });
    this.list.collection = collection;
    findPart($view, 'holder').append(this.list.el);

    // A document may have expired while the app was away.
    this.stopWatchingResume = onDeviceEvent('resume', () => this.list?.invalidateRenderers());
    // The constructor drew the buttons before there was a collection; now the filter button can
    // show whether a filter is active.
    this.showButtons();
    return $view;
  }

  /** Lists the documents afresh: one that was opened meanwhile is no longer unread, and was viewed last. */
  onShowView(): void {
    this.collection?.fetch();
    this.list?.layout();
  }

  /** Called by the manager when the user leaves this tab. */
  onHideTab(): void {
    const navigation = this.presentingNavigationController;
    // More than one controller on the stack means that a page, such as the details, lies over the
    // list; the topmost is taken off.
    if (navigation && navigation.viewControllers.length > 1) navigation.popViewController();
    if (this.isSelecting) this.toggleSelection();
  }

  override layout(): void {
    super.layout();
    this.list?.layout();
  }

  override onDestroyView(): void {
    this.stopWatchingResume?.();
    // The account manager is shared and outlives this view, so its listener must be removed by the
    // same context that added it.
    AccountManager.getInstance().users.off(CollectionEvent.COLLECTION_CHANGE, null, this);
    for (const part of [this.list, this.collection, this.searchField]) part?.destroy();
    this.list = this.collection = this.searchField = undefined;
    // Runs after the fields are cleared, so it skips the destroyed list and search field but still
    // empties the selection and takes back the back button handler.
    if (this.isSelecting) this.toggleSelection();
    super.onDestroyView();
  }

  showLibraryFilters(): void {
    const { collection, owner } = this;
    // Passing the owner's account makes the sheet leave out its account choice.
    this.present(() => new LibraryFilterViewController({ isPresented: true, collection, account: owner?.account }));
  }

  showLibrarySort(): void {
    const { collection } = this;
    // The sort is stored on dismissal, by which time the sheet must have applied its last choice.
    // If the collection has no sort, nothing is written.
    this.present(
      () => new LibrarySortViewController({ isPresented: true, collection }),
      () => collection?.sort && writeLibraryState({ sort: collection.sort.toJSON() }),
    );
  }

  showSettings(): void {
    const { showSamples } = this;
    this.present(() => new ManagerSettingsViewController({ isPresented: true, showSamples }));
  }

  /** Outside the selection mode, where nothing is selected, this only enters that mode. */
  deleteSelectedItems(): void {
    for (const item of this.selection.toDataArray()) {
      // Prefers the collection's present object for the key, since the selection may hold one from
      // before a fetch. A chosen item that the collection no longer contains is removed through
      // the selected object itself.
      this.library.removeItem(this.collection?.getByKey(item._dbID) ?? item);
    }
    this.toggleSelection();
  }

  toggleSelection(): void {
    // Emptied on entering and on leaving, so no choice carries over from one round to the next.
    this.selection.reset();
    this.isSelecting = !this.isSelecting;
    const backButton = BackButtonController2.sharedInstence();
    // While selecting, the back button leaves the mode instead of the screen. The element is the
    // key under which the handler is taken off again, so push and remove must use the same one.
    if (this.isSelecting) backButton.push(() => this.toggleSelection(), this.el);
    else backButton.remove(this.el);
    this.showButtons();
    // The search is blocked while selecting, so that the user cannot search the chosen rows out of
    // sight.
    if (this.searchField) this.searchField.enabled = !this.isSelecting;
    // Makes the rows ask again for their selection mode, which they receive when they are bound.
    this.list?.invalidateRenderers();
  }

  private get showsAll(): boolean {
    return this.mode === LibraryViewController.MODE_ALL;
  }

  /**
   * False until the view exists. The argument tells the filters whether the screen is free of a
   * fixed owner.
   */
  private get isFiltering(): boolean {
    return this.collection?.filters.isFiltering(!this.owner) ?? false;
  }

  /**
   * The controller that holds this tab's navigation; undefined when the screen is used without
   * one.
   */
  private get manager(): ViewController | undefined {
    return this.presentingNavigationController?.parentViewController;
  }

  /**
   * Rebuilds both sides of the bar from nothing. The filter button is therefore new each time and
   * has to be marked again at the end.
   */
  private showButtons(): void {
    const [left, right] = this.isSelecting ? this.selectionButtons() : this.normalButtons();
    const group = (buttons: (JQuery | false | undefined)[]) => $('<div>').append(buttons.filter((button) => !!button));
    this.navigationItem.leftContent = group(left);
    this.navigationItem.rightContent = group(right);
    this.markFilterButton();
  }

  /**
   * Returns the left and the right group. A button whose condition fails leaves a falsy entry,
   * which showButtons filters out, so the favourites have neither trash nor filter button.
   */
  private normalButtons() {
    const canClose = this.presented && FormFactor.isPhone();
    const hasAccountPage = Configuration.getInstance().json?.OrlaniEnableSimplifiedManager;
    const showAccountPage = () => CobrandManager.getInstance().launchAccountScreen();
    return [
      [
        canClose && iconButton('part-action-close multiply-icon', 'Close', () => this.closeManager()),
        hasAccountPage && iconButton('menu-icon part-action-custom-menu', 'veveravod_client.Accounts', showAccountPage),
        iconButton('settings-icon part-action-settings', 'veveravod_client.Settings', () => this.showSettings()),
        this.showsAll && this.trashButton(),
      ],
      [
        this.showsAll && iconButton('filter-icon part-action-filter', 'Filter', () => this.showLibraryFilters()),
        iconButton('sort-icon part-action-sort', 'Sort', () => this.showLibrarySort()),
      ],
    ];
  }

  private selectionButtons() {
    const label = getString('Cancel');
    const cancel = ButtonFactory.create({ type: ButtonFactory.TYPE_CLOSE, classes: 'part-action-close', label });
    // The trash button is the same as in the normal state: there its tap enters the mode, here it
    // deletes what is chosen and leaves.
    return [[this.trashButton().addClass('state-selected')], [cancel.on('tap', () => this.toggleSelection())]];
  }

  private trashButton(): JQuery {
    return iconButton('trash-icon part-action-select', 'Delete', () => this.deleteSelectedItems());
  }

  private markFilterButton(): void {
    const { isFiltering } = this;
    // Finds nothing in favourites or selection mode, where the bar has no such button, and the
    // calls below then do nothing.
    const $button = this.navigationItem.elementsOf('rightContent').find('.part-action-filter');
    $button.toggleClass('state-selected', isFiltering).attr('aria-pressed', String(isFiltering));
  }

  private onFiltersChange(): void {
    // The favourites run with filters of their own, which would otherwise overwrite the choices
    // stored for the Gallery.
    if (!this.showsAll) return;
    writeLibraryState({ filters: this.collection?.filters.toJSON() });
    this.markFilterButton();
  }

  /** A filter on an account that has gone would hide everything, and could not be seen among the choices. */
  private dropLostAccount(): void {
    const { owner, collection } = this;
    // A fixed owner is exempt, since that account was not picked in the filter sheet. Clearing the
    // filter raises its change event, so the stored choice is cleared along with it.
    if (!owner && collection?.filters.account && !chosenAccount(collection.filters)) {
      collection.filters.setAccountFilter();
    }
  }

  private search(query: string | null): void {
    if (!this.list || !this.collection) return;
    // Back to the top first, as the old position means nothing among the new results.
    this.list.verticalScrollPosition = 0;
    this.collection.filters.query = query;
  }

  private showNotice(): void {
    // Removes the former notice every time, because the reason for an empty list can change while
    // it stays empty.
    this.$notice?.remove();
    this.$notice = this.collection?.length === 0 ? this.explainEmptiness(this.collection) : undefined;
    // Without a list the target is an empty set, so the notice is not placed anywhere.
    this.$notice?.insertAfter(this.list?.$el ?? $());
  }

  private explainEmptiness({ filters, outcome }: LibraryCollection): JQuery {
    // The order goes from the most specific reason to the most general. A failed read also leaves
    // the list empty and must not be reported as "No Documents"; likewise an active search or
    // filter has to be named before the library is called empty.
    if (outcome === 'rejected') return createNotice('alert-icon', clientText('The library could not be read'));
    if (filters.query || this.isFiltering) return createNotice('search-icon', getString('No Matches Found'));
    return this.showsAll
      ? createNotice('gallery-icon', clientText('No Documents'), clientText('Documents that you download appear here'))
      : createNotice(
          'favorites-icon',
          clientText('No Favorites'),
          clientText('Tap the star in the info of a document'),
        );
  }

  /**
   * Takes a function rather than a finished sheet, so nothing is built when there is no presenter
   * or a sheet is already up. A quick second tap on a button thus has no effect.
   */
  private present(createSheet: () => ViewController, onDismiss?: () => void): void {
    // The manager comes first, so that the sheet covers the whole of it and not just this tab.
    const presenter = this.manager ?? this.presentingNavigationController;
    if (presenter && !presenter.presentedViewController) presentSheet(presenter, createSheet(), onDismiss);
  }

  private closeManager(): void {
    this.manager?.dismissViewController(undefined, false);
  }

  private createRow(): LibraryListingCell {
    const row = new LibraryListingCell();
    // Reads the item when the event fires, not when the row is made, because a pooled row shows
    // many items in turn. A row without an item ignores the event.
    const withItem = (action: (item: LibraryItem) => unknown) => () => row.libraryItem && action(row.libraryItem);
    row.selectionManager = this.selection;
    return row
      .on(
        LibraryListingCell.EVENT_OPEN_DOCUMENT,
        withItem((item) => this.library.openDocument(item)),
      )
      .on(
        LibraryListingCell.EVENT_SHOW_DETAILS,
        withItem((item) => this.showDetails(item)),
      )
      .on(LibraryListingCell.EVENT_RECALLED, withItem(makeAvailable))
      .on(LibraryListingCell.EVENT_EXPIRED, withItem(makeAvailable))
      .on(LibraryListingCell.EVENT_TEMPLATE, withItem(makeAvailable));
  }

  private showDetails(item: LibraryItem): void {
    const navigation = this.presentingNavigationController;
    const details = new VeveravodDetailsViewController({ libraryItem: item });
    // The action depends on the state at the time of the tap: a document that has reached the
    // device meanwhile is opened, while any other closes the page and is made available.
    details.on(VeveravodDetailsViewController.FILE_ACTION_EVENT, () => {
      if (item.onDisk) {
        this.library.openDocument(item);
        return;
      }
      navigation?.popViewController();
      makeAvailable(item);
    });
    navigation?.pushViewController(details);
  }
}

/** Does what can be done for an item that cannot be opened. */
function makeAvailable(item: LibraryItem): void {
  // Checks in the same order as the cell's activate(): recalled before expired, and a template
  // import for whatever remains. It decides anew from the item, which is why three different row
  // events can share it.
  if (item.recalled) RecallManager.alert(item);
  else if (item.expired) downloadAgain(item);
  else TemplateImportManager.getInstance().import(item).promise.fail(showDownloadFailure);
}

function downloadAgain(item: LibraryItem): void {
  // Without an owner there is no account to download through, so the user is told and nothing is
  // queued.
  if (!findOwner(item)) {
    Alert.show({ title: clientText('Import Failed'), message: clientText('This user has no accounts') });
    return;
  }
  const imports = ImportManager.getInstance();
  // A job already in the queue for this item is left to run, so tapping an expired row twice
  // starts one download.
  if (!imports.findJob(item)) seeThrough(imports.refresh(item, null));
}
