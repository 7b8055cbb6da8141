/*
 * Connects the grid to its option screens, to the engine and to bookmarks. Whatever needs fresh
 * rows goes through `change`, a queue that waits for the grid to be idle, tells the engine and
 * then resets the grid; a choice of columns goes straight to the grid instead. The grid exists
 * from the attaching of the view to its destruction, while the column choice and the sort flag are
 * held here and outlast it. A bookmark is read back in the same queue, so it cannot mix with a
 * sort or a filter that is still under way.
 */
import { compact } from 'es-toolkit';
import type { FilterLevelRecord, ViewState } from 'platform/engine-protocol/state';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import { isPhone } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import { isGloballySorted } from 'qv/data/sort/global-sort';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { ViewType } from 'qv/data/view-type';
import { chain, resolved } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { Popover } from 'qv/ui/popover';
import { SpinView } from 'qv/ui/spin-view';
import { getString } from 'qv/utils/localization-string-handler';
import type { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import { ColumnsViewController } from 'qv/veveravod/client/columns/columns-view-controller';
import { FiltersLevelsViewController } from 'qv/veveravod/client/filters/filters-levels-view-controller';
import { FiltersListViewController } from 'qv/veveravod/client/filters/filters-list-view-controller';
import { WidgetSortLevelsViewController } from 'qv/veveravod/client/sort/widget-sort-levels-view-controller';
import { WidgetSortViewController } from 'qv/veveravod/client/sort/widget-sort-view-controller';
import type { WidgetOptions } from 'qv/widgets/base-widget-view-controller';
import { BookmarkingWidgetViewController } from 'qv/widgets/bookmarking-widget-view-controller';
import { LevelsViewController } from 'qv/widgets/common/levels-view-controller';
import { barItem, type ItemTap } from 'qv/widgets/navigation-controller-item';
import { columnsModelOf } from 'qv/widgets/stravel/grid/columns-model-of';
import { loadedNode } from 'qv/widgets/stravel/grid/grid';
import { keyLabel } from 'qv/widgets/stravel/key-label';
import { StravelWidget } from 'qv/widgets/stravel/stravel-widget';

const NAME_SEPARATOR = ' : ';

const logger = getLogger('qv.widgets.stravel.StravelWidgetViewController');

/**
 * Collects the filters by level id and leaves out levels that have none: with filters on A but not
 * on B, the result has the key A alone. The deep copy keeps later edits on the filter screens out
 * of the engine's state record.
 */
function filtersOf({ levels }: ViewState): Record<string, FilterLevelRecord> {
  const entries = Object.entries(levels).flatMap(([id, { filters }]) => (filters ? [[id, filters]] : []));
  return structuredClone(Object.fromEntries(entries));
}

/** The screen of a STRAVEL or GRAVO document: the grid, its option screens and its bookmarks. */
export class StravelWidgetViewController extends BookmarkingWidgetViewController {
  static readonly GetColumnsModel = columnsModelOf;

  /** The Levels screen's choice. It is stored in bookmarks, and the grid always indents. */
  indentLevels?: boolean;

  private widget?: StravelWidget;
  /**
   * Unset until the columns are first assigned, or read while a grid exists. It survives the grid,
   * so the next one starts with the same columns.
   */
  private model?: ColumnsModel;
  private globalSort = false;
  /** The end of the changes that are waiting for the engine. */
  private changes: Promise<unknown> = Promise.resolve();

  constructor(options: WidgetOptions) {
    super({ ...options, classes: 'stravel-widget-view-controller' });
    const ownItems = compact([
      barItem('Sort', this.showSort.bind(this), { label: getString('Sort') }),
      barItem('Columns', this.showStravelColumns.bind(this)),
      barItem('Filters', this.showStravelFilters.bind(this), { name: 'filter' }),
      !this.isFlat && barItem('Levels', this.showStravelLevels.bind(this)),
    ]);
    // Numbered before the bookmark item and the common ones join: 0 to 3 with Levels, 0 to 2 in a
    // document of one level.
    for (const [index, item] of ownItems.entries()) item.index = index;
    this.navItems.push(...ownItems, this.bookmarkNavItem);
    this.addCommonItems();
  }

  /** The user's choice of columns, or else the grid's as they are. */
  get columnsModel(): ColumnsModel | undefined {
    // Without a grid this stays undefined, and the next read tries again.
    this.model ??= this.widget && columnsModelOf(this.widget.columns);
    return this.model;
  }

  set columnsModel(model: ColumnsModel) {
    this.model = model;
    // With no grid the choice simply waits in `model`, where `onAttachView` picks it up.
    if (this.widget) this.widget.visibleColumnObjects = model.visibleColumnObjects;
  }

  override onAttachView(): void {
    const { reportID, document, widgetMetadata, parentViewController } = this;
    const visibleColumnObjects = this.model?.visibleColumnObjects;
    this.widget ??= new StravelWidget({
      reportID,
      document,
      widgetMetadata,
      visibleColumnObjects,
      parentViewController,
    });
    this.$el.append(this.widget.el);
    this._readyToReadBookmark = true;
    // Layout has to precede the reset, which works out from the grid's height how many rows make a
    // screenful.
    this.layout();
    this.change();
  }

  override layout(): void {
    super.layout();
    this.widget?.layout();
  }

  override onDestroyView(): void {
    super.onDestroyView();
    this.widget?.destroy();
    // Queued changes find no widget and end early, and one that is waiting for the engine sees
    // that its widget is no longer the current one and skips the reset.
    this.widget = undefined;
    this._readyToReadBookmark = false;
  }

  showSort(event?: ItemTap, pushed = false): void {
    const { reportID, hierarchy, globalSort } = this;
    const screen = this.isFlat
      ? new WidgetSortViewController({ reportID, levelID: hierarchy[0].id, globalSortEnabled: false })
      : new WidgetSortLevelsViewController({ reportID, hierarchy, globalSort });
    screen.on(WidgetSortViewController.SORT_EVENT, (_event, ...requests: SortRequest[]) => this.sort(requests));
    this.showScreen(screen, 'part-action-sort', event, pushed);
  }

  showStravelColumns(event?: ItemTap, pushed = false): void {
    // The screen edits a copy, so closing it without a model change event leaves the current
    // choice untouched.
    const columnsModel = this.columnsModel?.clone();
    if (!columnsModel) return;
    const screen = new ColumnsViewController({ columnsModel });
    screen.on(ColumnsViewController.EVENT_MODEL_CHANGE, () => {
      if (pushed) this.widgetPopover?.navController?.popViewController();
      else this.widgetPopover?.dismiss();
      // Assigning also hides the grid's numeric columns, so an unmodified copy is dropped.
      if (columnsModel.modified) this.columnsModel = columnsModel;
    });
    this.showScreen(screen, 'part-action-columns', event, pushed);
  }

  /** The screens edit the preferences' filters, which go to the engine when the popover closes. */
  showStravelFilters(event?: ItemTap, pushed = false): void {
    const { filters } = this.widgetPreferences;
    const options = { delegate: this, isPresented: pushed || isPhone() };
    // One level has no screen with the master switch.
    if (this.isFlat) filters.enabled = true;
    const screen = this.isFlat
      ? new FiltersListViewController({
          ...options,
          levelID: this.hierarchy[0].id,
          title: getString('veveravod_client.Filters'),
        })
      : setProperties(new FiltersLevelsViewController(options), { model: this.hierarchy });
    // Kept as text because the screens edit this very object, which would always equal itself. It
    // is taken after the switch for a single level, so that alone doesn't count as a change, and
    // neither does a filter that is set and removed again.
    const atOpening = JSON.stringify(filters);
    this.showScreen(screen, 'part-action-filter', event, pushed);
    if (!this.widgetPopover) return;
    $(this.widgetPopover).one(Popover.EVENT_WILL_DISMISS, () => {
      this.markFiltering(filters.isFiltering);
      if (JSON.stringify(filters) !== atOpening) this.change(() => OrlaniData.filter(this.reportID, filters));
    });
  }

  showStravelLevels(event?: ItemTap, pushed = false): void {
    const model = { levels: this.hierarchy, indentLevels: this.indentLevels === true };
    const screen = new LevelsViewController({ delegate: this, model });
    // No engine call is passed, since each reset reads the levels anew and gives the engine the
    // hidden ones.
    screen.on(LevelsViewController.LEVELS_CHANGED_EVENT, () => this.change());
    this.showScreen(screen, 'part-action-levels', event, pushed);
  }

  /** Before the grid exists, and for a bookmark that the engine gave no state, nothing changes. */
  override applyBookmark(bookmark?: StravelWidgetBookmark | null): JQuery.Promise<unknown> {
    if (!bookmark || !this._readyToReadBookmark) return resolved(undefined);
    if (!bookmark.dataState?.levels) {
      logger.warn(`The bookmark "${bookmark.name}" has no state and cannot be loaded`);
      return resolved(undefined);
    }
    const loadBookmark = async () => {
      await super.applyBookmark(bookmark);
      // The engine has passed over the fields and levels that the document no longer has.
      this.takeSettings(bookmark, await OrlaniData.getState(this.reportID));
    };
    return toDeferred(this.change(loadBookmark, bookmark));
  }

  /** The bookmark shares nothing with the live view. */
  override createBookmark(name: string): JQuery.Promise<StravelWidgetBookmark> {
    const { widget } = this;
    // Gathered before the engine is asked for its state, so the bookmark holds the place at the
    // moment of the call even if the grid moves on meanwhile.
    const view = {
      filterLevelsEnabled: this.widgetPreferences.filters.enabled,
      stravelNumericColumnsVisible: widget?.stravelNumericColumnsVisible,
      stravelNumericColumnSelected: widget?.stravelNumericColumnSelected,
      levelsConfiguration: structuredClone(this.hierarchy),
      indentLevels: this.indentLevels,
      focalNode: widget?.getFocalNode(),
      columnDataObjectId: widget?.getColumnsDataObjectAtOrigin()?.id ?? null,
      columnModel: this.columnsModel?.clone(),
      levelIndex: widget?.currentLevel,
      ...(widget?.roven && { rovenVisible: widget.roven.isVisible, roven: widget.getRovenDetails() }),
    };
    return chain(
      super.createBookmark(name),
      ({ dataState }) => new StravelWidgetBookmark(this.reportID, { name, dataState, ...view }),
    );
  }

  /** Names the row and the column at which the grid stands. */
  override getBookmarkName(): string {
    const { widget } = this;
    const node = loadedNode(widget?.hasRovenFeature ? widget.getNodeDetailsAtArrow() : widget?.getNodeDetailsAtTop());
    const parts = [node && keyLabel(node, this.widgetMetadata), widget?.getColumnsDataObjectAtOrigin()?.title];
    // A row labelled "Norway" and a column "Sales" give "Norway : Sales". If the row isn't loaded
    // the name is just "Sales", and with neither it is empty.
    return compact(parts).join(NAME_SEPARATOR);
  }

  protected override get preferencesType(): string {
    return ViewType.STRAVEL;
  }

  private get isFlat(): boolean {
    return this.hierarchy.length === 1;
  }

  private sort(requests: SortRequest[]): void {
    this.widgetPopover?.dismiss();
    this.change(async (widget) => {
      // If one request fails, the lines below and the reset are skipped, so the flag and the focal
      // node stay as they were.
      await Promise.all(
        requests.map(({ levelId, order, field }) => OrlaniData.sort(this.reportID, levelId, order, field)),
      );
      // One request with a null level sorts globally; two requests, or one that names a level, do
      // not.
      this.globalSort = requests.length === 1 && requests[0].levelId === null;
      // The old row may now stand anywhere, so the reset goes to the top.
      widget.focalNode = null;
    });
  }

  private takeSettings(bookmark: StravelWidgetBookmark, dataState: ViewState): void {
    const enabled = Boolean(bookmark.filterLevelsEnabled);
    // The switch comes from the bookmark, but the filters come from the engine's state after
    // loading.
    const filters = setProperties(this.widgetPreferences.filters, { enabled, levels: filtersOf(dataState) });
    this.markFiltering(filters.isFiltering);
    this.globalSort = isGloballySorted(dataState);
    // This runs before the reset, which looks for the bookmark's column among the visible ones. A
    // bookmark without a model keeps the present columns.
    if (bookmark.columnModel) this.columnsModel = bookmark.columnModel.clone();
  }

  /** Tells the engine something and then resets the grid, after the changes before it. A failure is logged. */
  private change(tellEngine?: (widget: StravelWidget) => unknown, bookmark?: StravelWidgetBookmark): Promise<unknown> {
    const run = async () => {
      await this.widget?.whenIdle();
      // Read only after the wait, during which the view may have been destroyed.
      const { widget } = this;
      if (!widget) return;
      const spinner = tellEngine && SpinView.show(this.$el);
      try {
        await tellEngine?.(widget);
      } finally {
        spinner?.hide(0);
      }
      // A gesture may have begun a reset meanwhile, which knows nothing of this change.
      await widget.whenIdle();
      // The grid ignores a reset while another is running, hence the second wait. A widget that
      // was replaced meanwhile is left alone, as attaching the new one queued its own load.
      if (widget === this.widget) await widget.reset(bookmark);
    };
    // The catch is part of the stored chain, so a failed change doesn't hold up the next one. It
    // also means that the returned promise resolves after a failure.
    this.changes = this.changes.then(run).catch((reason) => logger.warn('Failed to change the grid', reason));
    return this.changes;
  }
}
