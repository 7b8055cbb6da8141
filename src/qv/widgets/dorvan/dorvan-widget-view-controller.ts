/*
 * Drives a drill-down by delegating the stack of screens to a `DrillPath` and keeping the bar,
 * popovers, sorting and bookmarks in step with it. Search results and bookmarks both enter through
 * `loadNode`, which pops to the top list, looks the node up and rebuilds the lists above it. The
 * path reports its moves through `onChange`, and `updateBar` then reads the new place back from
 * it. A bookmark applied before `onCreateView` waits in `bookmark` until the path exists.
 */
import 'css/dorvan.css';
import type { NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { DorvanWidgetBookmark } from 'qv/data/bookmarks/dorvan-widget-bookmark';
import { isPhone } from 'qv/data/device/form-factor';
import { SearchViewController } from 'qv/data/MenuFramework/search-view-controller';
import { OrlaniData } from 'qv/data/orlani-data';
import { isGloballySorted } from 'qv/data/sort/global-sort';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { ViewType } from 'qv/data/view-type';
import { chain, resolved } from 'qv/execution/settled';
import { SlideTransition } from 'qv/ui/transitions/slide-transition';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { WidgetSortViewController } from 'qv/veveravod/client/sort/widget-sort-view-controller';
import type { WidgetOptions } from 'qv/widgets/base-widget-view-controller';
import { BookmarkingWidgetViewController } from 'qv/widgets/bookmarking-widget-view-controller';
import { DorvanColumnViewController } from 'qv/widgets/dorvan/dorvan-column-view-controller';
import { DrillPath } from 'qv/widgets/dorvan/drill-path';
import { lineageOf } from 'qv/widgets/dorvan/levels';
import { placeOf, restoreLeaf, restoreList } from 'qv/widgets/dorvan/places';
import { barItem, type ItemTap } from 'qv/widgets/navigation-controller-item';

const QUICK_POP_MS = 200;
const TUPLE_SEPARATOR = ' : ';

const logger = getLogger('qv.widgets.dorvan.DorvanWidgetViewController');

/** The screen of a drill-down document: a `DrillPath` under the document's bar, with search, sort and bookmarks. */
export class DorvanWidgetViewController extends BookmarkingWidgetViewController {
  /**
   * This item and the next are fields, unlike the Search item, because `updateBar` switches their
   * `enabled` flag.
   */
  private readonly sortNavItem = barItem('Sort', this.showSort.bind(this), { label: getString('Sort') });
  private readonly columnsNavItem = barItem('Columns', this.showColumns.bind(this));
  /** There is one for as long as there is a view. */
  private path?: DrillPath;
  private bookmark?: DorvanWidgetBookmark | null;
  /** Whether the last sort was for all levels. */
  private globalSort = false;
  /** The request of the latest `loadNode`. */
  private nodeRequest?: JQuery.Promise<NodeRecord>;

  constructor(options: WidgetOptions) {
    super({ ...options, classes: 'dorvan-widget-view-controller' });
    this.navItems.push(barItem('Search', this.showSearch.bind(this)), this.sortNavItem);
    if (this.configuration.columnDataObjects) this.navItems.push(this.columnsNavItem);
    this.navItems.push(this.bookmarkNavItem);
    this.addCommonItems();
  }

  /** The column that the current list shows. */
  get swipeID(): string | undefined {
    return this.path?.currentList.swipeID;
  }

  get lastLevelID(): string | undefined {
    return this.hierarchy.at(-1)?.id;
  }

  /** The level whose members the current list shows. */
  get currentLevelID(): string | undefined {
    const list = this.path?.currentList;
    // A node of depth n belongs to `hierarchy[n - 1]`, so its children belong to `hierarchy[n]`: a
    // list under a depth 2 node gives `hierarchy[2]`. The top list counts as depth 0 and gives the
    // first level. A list of leaves skips the levels between and gives the last.
    return list?.leaves ? this.lastLevelID : this.hierarchy[list?.node?.depth ?? 0]?.id;
  }

  override onCreateView(): void {
    const { reportID, widgetMetadata, document } = this;
    this.path = new DrillPath({
      reportID,
      widgetMetadata,
      title: document.title,
      presenter: () => this.parentViewController,
      onChange: () => this.updateBar(),
    });
    this.childViewControllers = [this.path.navigation];
    this.$el.append(this.path.navigation.$el);
    // The path has to exist before this flag is set and the remembered bookmark applied, because
    // `loadNode` returns at once without a path.
    this._readyToReadBookmark = true;
    this.applyBookmark(this.bookmark);
  }

  override layout(): void {
    super.layout();
    this.updateBar();
    const navigation = this.path?.navigation;
    navigation?._handleAttachView();
    // When the navigation controller already has a layout requested, it is left to that one.
    // Otherwise it is measured first and then laid out.
    if (!navigation || navigation._layoutRequested) return;
    navigation.measure();
    navigation.layout();
  }

  override onDestroyView(): void {
    this.childViewControllers = [];
    this.path?.destroy();
    // Clearing the field also makes a `loadNode` answer that is still under way fail its
    // comparison with `this.path`, so it can't push screens onto a destroyed path.
    this.path = undefined;
    this._readyToReadBookmark = false;
    super.onDestroyView();
  }

  showSearch(event?: ItemTap, pushed = false): void {
    const screen = new SearchViewController<NodeRecord, NodeRecord>({ title: clientText('Search') });
    // Empty text gives an empty result without asking the engine.
    screen.searchMethod = (text) => (text ? OrlaniData.search(this.reportID, text) : resolved([]));
    screen.valueFromObject = ({ title }) => String(title);
    screen.detailsFromObject = ({ tuple = [] }) => tuple.join(TUPLE_SEPARATOR);
    screen.dataFromObject = (node) => node;
    screen.on('cellTapped', (_event, { data }: { data: NodeRecord }) => {
      this.widgetPopover?.dismiss();
      // No bookmark is passed, so the hit opens as a dashboard over its parent's list.
      this.loadNode(data.reference);
    });
    this.showScreen(screen, 'part-action-search', event, pushed);
  }

  showSort(event?: ItemTap, pushed = false): void {
    // These values are read once, when the screen opens, and describe the list that is current at
    // that moment.
    const { reportID, globalSort, swipeID: columnID, currentLevelID: levelID } = this;
    const screen = new WidgetSortViewController({ title: getString('Sort'), reportID, levelID, columnID, globalSort });
    screen.on(WidgetSortViewController.SORT_EVENT, (sortEvent, request: SortRequest) => {
      sortEvent.preventDefault();
      this.widgetPopover?.dismiss();
      this.sort(request);
    });
    this.showScreen(screen, 'part-action-sort', event, pushed);
  }

  showColumns(event?: ItemTap, pushed = false): void {
    const screen = new DorvanColumnViewController({ delegate: this });
    screen.on(DorvanColumnViewController.EVENT_MODEL_PROPERTY_CHANGE, () => {
      // The view may have been destroyed while the popover was open. Lists opened from here later
      // inherit the group through `pushList`.
      if (this.path) this.path.currentList.swipeID = screen.selectedID;
      this.widgetPopover?.dismiss();
    });
    this.showScreen(screen, 'part-action-columns', event, pushed);
  }

  /**
   * Rebuilds the path down to a node, and opens the node's dashboard unless a bookmark asks for its list. When the
   * engine doesn't know the node, the top list stays, and `done` is not called.
   */
  loadNode(reference?: NodeReference | null, bookmark?: DorvanWidgetBookmark | null, done?: () => void): void {
    const { path } = this;
    if (!path) return;
    const isList = bookmark && !bookmark.isRoven;
    // True for a bookmark of the top list itself, where nothing is pushed afterwards and the pop
    // is the whole movement, so it gets a short slide. Two missing ids compare equal, so a
    // bookmark without a reference counts as the top list too. In the other cases the pop has no
    // transition, since more screens follow.
    const staysOnTop = isList && !bookmark.isAll && reference?.id === path.lists[0].node?.reference?.id;
    const atRoot = path.popToRoot(staysOnTop ? new SlideTransition({ duration: QUICK_POP_MS }) : null);

    // The lookup waits for the pop because the path reuses one leaf screen, which must have left
    // the navigation controller before `restoreLeaf` pushes it again.
    const request = chain(atRoot, () => OrlaniData.findNode(this.reportID, reference));
    this.nodeRequest = request;
    request.done((node) => {
      // The user may have gone elsewhere meanwhile.
      if (request !== this.nodeRequest || path !== this.path || !path.isAtRoot) return;
      // This comes before the pushes, because each new list copies its group from the list below
      // it.
      path.currentList.swipeID = bookmark?.swipeID;
      // A bookmarked list needs the node's own list, a dashboard only its parent's. For a node of
      // depth 3 that makes three pushes for the list, and two for the dashboard.
      for (const ancestor of lineageOf(isList ? node : node.parent)) path.pushList(ancestor, { immediate: true });
      if (isList) restoreList(path, node, bookmark);
      else restoreLeaf(path, node, bookmark);
      done?.();
    });
  }

  override getBookmarkName(): string {
    const { path } = this;
    // `||` lets an empty title fall through to the widget's own title, as a missing one does.
    return (path?.leaf ?? path?.currentList)?.title || (this.title ?? '');
  }

  override createBookmark(name: string): JQuery.Promise<DorvanWidgetBookmark> {
    // The place is copied before the base class's promise settles, so moving on meanwhile doesn't
    // change what is bookmarked.
    const place = this.path && placeOf(this.path);
    return chain(
      super.createBookmark(name),
      ({ dataState }) => new DorvanWidgetBookmark(this.reportID, { name, dataState, ...place }),
    );
  }

  /** Before the view exists, the bookmark is only remembered. The promise doesn't wait for the lists. */
  override applyBookmark(bookmark?: DorvanWidgetBookmark | null): JQuery.Promise<unknown> {
    this.bookmark = bookmark;
    if (!bookmark || !this._readyToReadBookmark) return resolved(undefined);
    return super.applyBookmark(bookmark).done(() => {
      this.globalSort = isGloballySorted(bookmark.dataState);
      this.loadNode(bookmark.nodeReference, bookmark);
      // The restored data state may order the rows differently. `loadNode` has already dropped the
      // lower lists, so this reaches the top list that outlives them.
      this.refreshLists();
    });
  }

  protected override get preferencesType(): string {
    return ViewType.DORVAN;
  }

  private sort({ levelId, order, field }: SortRequest): void {
    this.globalSort = !levelId;
    OrlaniData.sort(this.reportID, levelId, order, field)
      .done(() => (levelId ? this.path?.currentList.refresh() : this.refreshLists()))
      .fail((error) => logger.warn('sort failed', error));
  }

  private refreshLists(): void {
    for (const list of this.path?.lists ?? []) list.refresh();
  }

  /** A phone shows the user's place under the document's title: the list, or the lists that led to the leaf screen. */
  private updateBar(): void {
    const { path } = this;
    if (!path) return;
    this.sortNavItem.enabled = this.columnsNavItem.enabled = !path.leaf;
    // The first breadcrumb is the top list, which bears the document's title, so it is dropped and
    // the last of the rest is kept: `['Sales', 'Europe', 'France']` gives `['France']`, and the
    // top list alone gives `[]`.
    const place = path.leaf?.headerView.trail ?? path.breadcrumbs.slice(1).slice(-1);
    this.showPlace(isPhone() ? place : []);
  }
}
