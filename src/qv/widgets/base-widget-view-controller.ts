import { debounce, isEqual } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { ConfigurationRecord, LevelRecord } from 'platform/engine-protocol/configuration';
import type { NodeRecord } from 'platform/engine-protocol/data';
import type { DocumentRecord, MetadataRecord } from 'platform/engine-protocol/document';
import type { ViewState } from 'platform/engine-protocol/state';
import { $ } from 'platform/page';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { isLoneDocument } from 'qv/client/appService/host-account';
import { WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { type StoredPreferences, WidgetPreferences } from 'qv/data/bookmarks/widget-preferences';
import { isPhone } from 'qv/data/device/form-factor';
import { OrlaniData, type ReportState } from 'qv/data/orlani-data';
import { ViewType } from 'qv/data/view-type';
import { Environment } from 'qv/environment/environment';
import { resolved } from 'qv/execution/settled';
import type { LibraryItem } from 'qv/library/library-item';
import { VeveravodDetailsViewController } from 'qv/storage/veveravod-details-view-controller';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { type BookmarkRow, BookmarksViewController } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { NewBookmarkViewController } from 'qv/veveravod/client/bookmarks/new-bookmark-view-controller';
import { Configuration } from 'qv/veveravod/client/configuration';
import { DocumentViewEvent, REFRESH_ITEM_ID } from 'qv/veveravod/client/document/document-view';
import { ManagerPopover } from 'qv/veveravod/client/manager/manager-popover';
import { HelpViewController } from 'qv/veveravod/client/overflow/help-view-controller';
import { OverflowViewController } from 'qv/veveravod/client/overflow/overflow-view-controller';
import { ShareOptionsController } from 'qv/veveravod/client/overflow/share-options-controller';
import { ParameterSetsViewController } from 'qv/veveravod/client/parameters/parameter-sets-view-controller';
import { WidgetNavigationPopover } from 'qv/veveravod/client/widget-navigation-popover';
import { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { RefreshType } from 'qv/veveravod/publisher/publish/refresh-type';
import { DocumentBar, inBarOrder } from 'qv/widgets/base/document-bar';
import { type FilterNode, FilterSelection } from 'qv/widgets/base/filter-selection';
import { goBack, leadsBack, presentManager, titleIcon } from 'qv/widgets/base/manager-access';
import { barItem, type ItemTap, NavigationControllerItem } from 'qv/widgets/navigation-controller-item';

export interface WidgetOptions extends ViewControllerOptions {
  reportID: ReportId;
  document: DocumentRecord;
  libraryItem?: LibraryItem;
  /** The top level of the hierarchy, for a view that shows one member at a time. */
  filters?: readonly NodeRecord[];
  /** Without this option, the first of the filters is selected. Present but empty, it selects none. */
  selectedFilter?: FilterNode | null;
  /** The link that opened the document. */
  appServiceResource?: AppServiceResource | null;
}

/** A window that is being resized asks for many layouts; these wait for it to settle. */
const BAR_FIT_DELAY_MS = 100;
const POPOVER_LAYOUT_DELAY_MS = 300;

const castPolicy = () => Configuration.getInstance().json?.OrlaniSecurityPolicy?.DisableOrlaniCast;

function consume(event: ItemTap): void {
  event?.preventDefault();
  event?.stopPropagation();
}

/**
 * Base of the screens that show an open document. It owns what they share: the bar and the screens behind its items,
 * the selected filter, bookmarks and preferences. A view's constructor pushes its own items onto `navItems`.
 */
export class BaseWidgetViewController extends ViewController {
  static readonly EVENT_REFRESH = DocumentViewEvent.REFRESH;
  static readonly EVENT_FILTER_CHANGE = 'filterChange';
  /** Raised when the path and the labels of the selected filter are known. */
  static readonly EVENT_PATH_FOUND = 'PATH_FOUND';
  static readonly EVENT_SAVE_PREFERENCES = DocumentViewEvent.SAVE_WIDGET_PREFERENCES;

  readonly reportID: ReportId;
  readonly document: DocumentRecord;
  readonly widgetMetadata: WidgetMetadata;
  readonly filters?: readonly NodeRecord[];
  /** The bar's items. They get their order and their buttons one frame after construction. */
  navItems: NavigationControllerItem[] = [];
  /** The popover of the screen that was opened last, which may have been closed since. */
  widgetPopover?: WidgetNavigationPopover;

  readonly infoNavItem = barItem('Info', this.showInfo.bind(this));
  readonly bookmarkNavItem = barItem('Bookmarks', this.showBookmarks.bind(this), { name: 'bookmark' });
  readonly shareNavItem = barItem('Share', this.showShare.bind(this));
  readonly helpNavItem = barItem('Help', this.showHelp.bind(this));
  readonly parameterNavItem = barItem('Parameters', this.showParameters.bind(this));

  protected readonly _appServiceResource?: AppServiceResource | null;
  /** A view sets it once it can apply a bookmark. */
  protected _readyToReadBookmark = false;
  /** Tablets only. */
  protected _managerPopover?: ManagerPopover;
  protected newBookmarkViewController?: NewBookmarkViewController;

  private readonly bar: DocumentBar;
  private readonly selection = new FilterSelection(this, () => this.onPathFound());
  private readonly fitBar = debounce(() => this.bar.fit(), BAR_FIT_DELAY_MS);
  private readonly layOutPopover = debounce(() => this.widgetPopover?.requestLayout(), POPOVER_LAYOUT_DELAY_MS);
  private item?: LibraryItem;
  private preferences?: WidgetPreferences;
  private _oldFilterPath: number[] = [];

  constructor(options: WidgetOptions) {
    super(options);
    this.reportID = options.reportID;
    this.document = options.document;
    this.widgetMetadata = new WidgetMetadata(options.document.metadata);
    this.filters = options.filters;
    this._appServiceResource = options.appServiceResource;
    if (options.libraryItem) this.libraryItem = options.libraryItem;

    const filtered = Boolean(this.filters?.length);
    const icon = titleIcon(this._appServiceResource);
    this.bar = new DocumentBar({ title: this.title, icon, filtered }, (event) => this.showOverflow(event));
    this.bar.$titleButton.on('tap', (event) => this.onTitleTap(event));
    this.navigationItem = this.bar.navigationItem;
    if (this.isRefreshable) this.navItems.push(this.makeRefreshItem());
    if (filtered) this.navItems.push(barItem('Filters', this.showFilters.bind(this), { name: 'filter' }));

    this.selection.place.path = Array(Math.max(1, this.hierarchy.length)).fill(0);
    const selected = 'selectedFilter' in options ? options.selectedFilter : this.filters?.[0];
    if (selected) this.selection.node = selected;
    requestAnimationFrame(() => this.placeItems());
  }

  get configuration(): ConfigurationRecord {
    return this.document.metadata.configuration;
  }

  get hierarchy(): LevelRecord[] {
    return this.configuration.hierarchy ?? [];
  }

  get dataSources(): MetadataRecord['dataSources'] {
    return this.document.metadata.dataSources;
  }

  get fieldsById(): WidgetMetadata['fields'] {
    return this.widgetMetadata.fields;
  }

  get fieldFormatsById(): WidgetMetadata['fieldFormats'] {
    return this.widgetMetadata.fieldFormats;
  }

  /** The document screen sets it before the first layout. */
  get libraryItem(): LibraryItem | undefined {
    return this.item;
  }

  set libraryItem(item: LibraryItem | undefined) {
    this.item = item;
    this.screenName = item?.viewType ? ViewType.prettify(item.viewType) : undefined;
    this.shareNavItem.enabled = !item?.isSample;
  }

  /** How many buttons the bar shows, More included. Assigning sets the most that it may show. */
  get maxNavItems(): number {
    return this.bar.buttonCount;
  }

  set maxNavItems(limit: number) {
    this.bar.limit = limit;
  }

  /** The member whose data the view shows. Assigning updates the subtitle, but does not call `onFilterChanged`. */
  get selectedFilter(): FilterNode | null | undefined {
    return this.selection.node;
  }

  set selectedFilter(node: FilterNode | null | undefined) {
    this.selection.node = node;
  }

  /** The position of the selected member and of each ancestor among their siblings, top level first. */
  get selectedFilterPath(): readonly number[] {
    return this.selection.place.path;
  }

  set selectedFilterPath(path: readonly number[]) {
    if (isEqual(path, this._oldFilterPath)) return;
    this._oldFilterPath = [...path];
    this.selection.place.path = [...path];
    if (this.selectedFilter) this.onFilterChanged();
  }

  get widgetPreferences(): WidgetPreferences {
    return this.preferences ?? this.buildWidgetPreferences();
  }

  set widgetPreferences(preferences: WidgetPreferences) {
    this.preferences = preferences;
  }

  /** Whether the app's configuration allows the Share item. */
  protected get canShare(): boolean {
    return castPolicy() === false;
  }

  /** The view type under which the preferences are stored. */
  protected get preferencesType(): string | null | undefined {
    return this.libraryItem?.viewType;
  }

  buildWidgetPreferences(parsed?: StoredPreferences | null): WidgetPreferences {
    this.preferences = new WidgetPreferences(this.preferencesType, parsed);
    return this.preferences;
  }

  /** A view that has preferences to store hands them to `success`. The base class has none, and calls neither. */
  getWidgetPreferencesAsync(
    _success: (preferences: WidgetPreferences) => void,
    _failure?: (error: unknown) => void,
  ): void {}

  readDataState(success: (state: ViewState) => void, failure: (error: unknown) => void = () => {}): void {
    OrlaniData.getState(this.reportID).done(success).fail(failure);
  }

  setDataState(state: ViewState | ReportState, success?: () => void, failure?: (error: unknown) => void): void {
    OrlaniData.setState(this.reportID, state)
      .done(() => success?.())
      .fail((error) => failure?.(error));
  }

  /** Gives the engine the bookmark's state. */
  applyBookmark(bookmark?: WidgetBookmark | null): JQuery.Promise<unknown> {
    return bookmark?.dataState ? OrlaniData.setState(this.reportID, bookmark.dataState) : resolved(undefined);
  }

  /** Resolves synchronously with the engine's answer. When the engine fails, the bookmark has no state. */
  createBookmark(name: string): JQuery.Promise<WidgetBookmark> {
    const created = $.Deferred<WidgetBookmark>();
    const resolve = (dataState?: ViewState) => created.resolve(new WidgetBookmark(this.reportID, { name, dataState }));
    this.readDataState(resolve, () => resolve());
    return created.promise();
  }

  /** The name that a new bookmark is offered. */
  getBookmarkName(): string {
    return getString('veveravod_client.New Bookmark Name');
  }

  /** What a bookmark would have to remember of the view. */
  cacheBookmarkProperties(): object | null {
    return null;
  }

  bookmarkSelected(_row: BookmarkRow): void {}

  bookmarkDeleted(): void {
    this.trigger(BaseWidgetViewController.EVENT_SAVE_PREFERENCES);
  }

  newBookmarkButtonTouchUpInside(): void {
    const defaultBookmarkName = this.getBookmarkName();
    this.newBookmarkViewController = new NewBookmarkViewController({
      isPresented: true,
      delegate: this,
      defaultBookmarkName,
    });
    this.widgetPopover?.navController?.presentViewController(this.newBookmarkViewController);
  }

  /**
   * To save the preferences, a view first asks the engine for its state. The engine answers in order, so the bookmark
   * is in the list by then.
   */
  newBookmarkCreated(name: string): void {
    this.createBookmark(name).done((bookmark) => this.widgetPreferences.addBookmark(bookmark));
    this.newBookmarkCancelled();
    this.widgetPopover?.dismiss();
    this.trigger(BaseWidgetViewController.EVENT_SAVE_PREFERENCES);
  }

  newBookmarkCancelled(): void {
    this.newBookmarkViewController?.dismissViewController();
    this.newBookmarkViewController = undefined;
  }

  getNavItem(id?: string): NavigationControllerItem | null {
    const item = this.navItems.find((candidate) => candidate.id.toLowerCase() === id?.toLowerCase());
    if (id && !item) console.warn(`Cannot find navigation item with id: ${id}`);
    return item ?? null;
  }

  /** Called when the user has chosen another member. An override shows that member's data, and calls the base. */
  onFilterChanged(): void {
    this.trigger(BaseWidgetViewController.EVENT_FILTER_CHANGE);
    this.showSubtitle();
    this.widgetPopover?.dismiss();
  }

  override layout(): void {
    if (this.widgetPopover?.isShown()) this.layOutPopover();
    this.fitBar();
    super.layout();
  }

  override onDestroyView(): void {
    this.fitBar.cancel();
    this.layOutPopover.cancel();
    this.widgetPopover?.dismiss();
    this._managerPopover?.destroy();
    this._managerPopover = undefined;
    super.onDestroyView();
  }

  showOverflow(event?: ItemTap): void {
    const list = new OverflowViewController({ isPresented: isPhone(), items: this.bar.overflow });
    this.showScreen(list, 'part-action-overflow', event);
  }

  showFilters(event?: ItemTap, pushed = false): void {
    if (!this.filters) {
      console.warn('This report does not have a filter dimension');
      return;
    }
    const list = this.selection.firstList({
      push: (next, over) => {
        // The user may have left the list, or tapped it twice, while the engine was being asked.
        const stack = this.widgetPopover?.navController;
        if (stack?.topViewController === over) stack.pushViewController(next);
      },
      choose: (node, place) => {
        this.selection.place = place;
        this.selectedFilter = node;
        this._oldFilterPath = [...place.path];
        this.onFilterChanged();
      },
    });
    this.showScreen(list, 'part-action-filter', event, pushed, getString('Cancel'));
  }

  showInfo(event?: ItemTap, pushed = false): void {
    const { libraryItem, document } = this;
    const screen = new VeveravodDetailsViewController({ isPresented: isPhone() || pushed, libraryItem, document });
    this.showScreen(screen, 'part-action-info', event, pushed);
  }

  showBookmarks(event?: ItemTap, pushed = false): void {
    const { bookmarks } = this.widgetPreferences;
    const screen = new BookmarksViewController({ isPresented: isPhone() || pushed, delegate: this, bookmarks });
    this.showScreen(screen, 'part-action-bookmark', event, pushed);
  }

  showShare(event?: ItemTap, pushed = false): void {
    const { libraryItem } = this;
    if (!libraryItem) return;
    const screen = new ShareOptionsController({ isPresented: isPhone(), libraryItem });
    this.showScreen(screen, 'part-action-share', event, pushed);
  }

  showHelp(event?: ItemTap, pushed = false): void {
    const screen = new HelpViewController({ isPresented: isPhone(), viewType: this.libraryItem?.viewType });
    this.showScreen(screen, 'part-action-help', event, pushed);
  }

  showParameters(event?: ItemTap, pushed = false): void {
    const { libraryItem, _appServiceResource: appServiceResource } = this;
    if (!libraryItem) return;
    const { parameters } = this.document;
    const screen = new ParameterSetsViewController({ parameters, libraryItem, appServiceResource });
    this.showScreen(screen, 'part-action-parameters', event, pushed);
  }

  showManager(event?: ItemTap): void {
    consume(event);
    if (!isPhone()) {
      this._managerPopover ??= new ManagerPopover();
      this._managerPopover.show(this.bar.$titleButton);
    } else if (this.parentViewController) {
      presentManager(this.parentViewController);
    }
  }

  /**
   * Opens an item's screen in a new `widgetPopover` at the button of that class, or with `pushed`, over the More list.
   */
  protected showScreen(screen: ViewController, buttonClass: string, event?: ItemTap, pushed = false, closeLabel = '') {
    consume(event);
    if (pushed) {
      this.widgetPopover?.navController?.pushViewController(screen);
      return;
    }
    this.widgetPopover?.dismiss();
    this.widgetPopover = new WidgetNavigationPopover({ viewController: screen, presenter: this.parentViewController });
    if (closeLabel) this.widgetPopover.closeLabel = closeLabel;
    this.widgetPopover.show(this.bar.anchorFor(buttonClass));
  }

  /** Adds the last items, which every view has. Parameters need a document that can be refreshed. */
  protected addCommonItems(hasParameters = Boolean(this.document.parameters) && this.isRefreshable): void {
    if (hasParameters) this.navItems.push(this.parameterNavItem);
    this.navItems.push(this.infoNavItem);
    if (this.canShare) this.navItems.push(this.shareNavItem);
    this.navItems.push(this.helpNavItem);
  }

  /** Says under the title where the user is, in a view without filters. An empty path takes the line away. */
  protected showPlace(path: readonly string[]): void {
    this.bar.note = path;
    this.fitBar();
  }

  /** Makes the funnel say whether conditions hide a part of the document. */
  protected markFiltering(isFiltering: boolean): void {
    const item = this.getNavItem('Filters');
    if (item) item.selected = isFiltering;
  }

  private get isRefreshable(): boolean {
    return this.document.refreshType !== RefreshType.NONE;
  }

  private makeRefreshItem(): NavigationControllerItem {
    return new NavigationControllerItem({
      id: REFRESH_ITEM_ID,
      label: `${getString('veveravod_client.Refresh')} ZPX`,
      icon: 'part-action-sync refresh-icon',
      action: true,
      callback: (event) => {
        event?.preventDefault();
        this.widgetPopover?.dismiss();
        this.trigger(BaseWidgetViewController.EVENT_REFRESH);
      },
    });
  }

  /** However wide the bar is, Info, Help and usually Share are found behind More. */
  private placeItems(): void {
    if (Environment.isChrome()) this.shareNavItem.index = 0;
    this.navItems = inBarOrder(this.navItems);
    this.maxNavItems = this.navItems.length - (Environment.isChrome() || castPolicy() === true ? 1 : 2);
    this.bar.place(this.navItems);
  }

  private onTitleTap(event: JQuery.TriggeredEvent): void {
    if (leadsBack(this._appServiceResource)) goBack(this._appServiceResource);
    else if (!isLoneDocument()) this.showManager(event);
  }

  private onPathFound(): void {
    this.showSubtitle();
    this.trigger(BaseWidgetViewController.EVENT_PATH_FOUND);
  }

  /** The subtitle can widen the title button. */
  private showSubtitle(): void {
    this.bar.subtitle = this.selection.place.labels;
    this.fitBar();
  }
}
