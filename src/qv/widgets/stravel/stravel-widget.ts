import 'css/stravel.css';
import { clamp } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { getLogger } from 'platform/logging';
import type { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import type { RovenDetails } from 'qv/data/bookmarks/widget-bookmark';
import { FormFactor } from 'qv/data/device/form-factor';
import { LevelsUtil } from 'qv/data/levels-util';
import { OrlaniData } from 'qv/data/orlani-data';
import { ViewType } from 'qv/data/view-type';
import type { EventType } from 'qv/events/event-source';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { SpinView } from 'qv/ui/spin-view';
import type { ViewController } from 'qv/ui/view-controller';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { MicroChartUtil } from 'qv/utils/micro-chart-util';
import { RendererProvider } from 'qv/utils/renderer-provider';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import {
  fitToRows,
  type LevelStats,
  type MicroChartConfigurations,
  scaleToLevel,
} from 'qv/widgets/stravel/data/micro-chart-columns';
import {
  type ColumnKey,
  type ColumnObject,
  StravelColumnsCollection,
} from 'qv/widgets/stravel/data/stravel-columns-collection';
import { CellLegend } from 'qv/widgets/stravel/grid/cell-legend';
import { ColumnFocus } from 'qv/widgets/stravel/grid/column-focus';
import { Grid, loadedNode, type RowDetails } from 'qv/widgets/stravel/grid/grid';
import { GridGestures } from 'qv/widgets/stravel/grid/grid-gestures';
import { type FocalNode, type GridContents, loadGrid } from 'qv/widgets/stravel/grid/grid-loader';
import { RenderQuality } from 'qv/widgets/stravel/grid/render-quality';
import { SidePanel } from 'qv/widgets/stravel/grid/side-panel';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { requireOptions } from 'qv/widgets/stravel/require-options';
import type { StravelRovenView } from 'qv/widgets/stravel/stravel-roven-view';
import { StravelScrollView } from 'qv/widgets/stravel/stravel-scroll-view';

export interface StravelWidgetOptions {
  reportID: ReportId;
  document: DocumentRecord;
  widgetMetadata: WidgetMetadata;
  /** Whether the key column, the headers and the corner are shown. They are, unless it is false. */
  enableSecondaryViews?: boolean;
  /** All columns, unless given. */
  visibleColumnObjects?: readonly ColumnKey[];
  /** Presents the popovers. */
  parentViewController?: ViewController;
}

const { ROW_HEIGHT } = StravelStyles;

const logger = getLogger('qv.widgets.stravel.StravelWidget');

function headerHeightOf({ viewType, metadata }: DocumentRecord): number {
  if (viewType === ViewType.STRAVEL) return StravelSizes.STRAVEL_HEADER_HEIGHT;
  return (metadata.configuration.headerHeight ?? 0) * StravelSizes.LINE_HEIGHT || StravelSizes.GRAVO_HEADER_HEIGHT;
}

/**
 * The grid of a STRAVEL or GRAVO document, on the shared renderer. It holds the level that is shown and reloads the
 * rows from the engine. Put its element into the page, lay it out, and call `reset`.
 */
export class StravelWidget extends View2 {
  /** The first reset has finished. */
  static readonly EVENT_DID_INITIALIZE: EventType<[]> = 'stravelDidInitialize';

  readonly reportID: ReportId;
  readonly document: DocumentRecord;
  readonly columns: StravelColumnsCollection;
  readonly grid: Grid;
  /** Each reset scrolls to it; without one, to the top. */
  focalNode?: FocalNode | null;

  private readonly widgetMetadata: WidgetMetadata;
  private readonly microChartConfigurations: MicroChartConfigurations = Object.create(null);
  private readonly quality: RenderQuality;
  private readonly legend: CellLegend;
  private readonly gestures: GridGestures;
  private readonly panel?: SidePanel;
  private readonly columnFocus?: ColumnFocus;
  private formFactor = FormFactor.getCurrent();
  private level = 0;
  private levelsStats?: GridContents['levelsStats'];
  /** The levels that the engine hid when it counted the rows on screen. */
  private hiddenLevels?: readonly string[];
  private resetting?: Promise<void>;
  private $notice?: JQuery;
  private destroyed = false;

  constructor(options: StravelWidgetOptions) {
    requireOptions(options, 'reportID', 'document', 'widgetMetadata');
    super({ className: 'stravel-widget', width: '100%', height: '100%' });
    const { reportID, document, widgetMetadata } = options;
    this.reportID = reportID;
    this.document = document;
    this.widgetMetadata = widgetMetadata;
    this.columns = new StravelColumnsCollection(widgetMetadata, options.visibleColumnObjects);
    const { columns, microChartConfigurations } = this;
    MicroChartUtil.getMicroChartConfigurations(reportID, document.metadata.configuration).done((generators) =>
      fitToRows(Object.assign(microChartConfigurations, generators), widgetMetadata),
    );

    StravelSizes.HEADER_HEIGHT = headerHeightOf(document);
    const renderer = RendererProvider.sharedInstance().getRenderer();
    renderer.stage.removeChildren();
    renderer.backgroundColor = StravelStyles.BACKGROUND;
    const { viewType } = document;
    const gridOptions = { renderer, viewType, columns, widgetMetadata, microChartConfigurations, depthSource: this };
    const grid = new Grid(gridOptions, options.enableSecondaryViews);
    this.grid = grid;
    this.$el.append(renderer.view, grid.scrollView.el);

    this.quality = new RenderQuality(grid.rows);
    grid.scrollView.on(StravelScrollView.EVENT_VELOCITY, (_event, x, y) => this.quality.report(x, y));
    this.legend = new CellLegend(grid, options.parentViewController);
    if (this.hasRovenFeature)
      this.panel = new SidePanel(grid, this.el, { reportID, document, widgetMetadata, renderer });
    else this.columnFocus = new ColumnFocus(grid, this.quality, () => this.currentStats);
    const { legend, panel, columnFocus: focus } = this;
    const changeLevel = (level: number, around?: FocalNode) => this.changeLevel(level, around);
    this.gestures = new GridGestures({ grid, legend, panel, focus, changeLevel });
  }

  get hasRovenFeature(): boolean {
    return this.document.viewType === ViewType.STRAVEL;
  }

  get roven(): StravelRovenView | undefined {
    return this.panel?.view;
  }

  /** The document's own list, which the option screens edit. */
  get levelsConfiguration(): LevelRecord[] {
    return this.widgetMetadata.stravelConfiguration.hierarchy;
  }

  /** The index of the deepest level that is shown. Assigning a hidden level goes on to the next one that isn't. */
  get currentLevel(): number {
    return this.level;
  }

  set currentLevel(level: number) {
    this.changeLevel(level, this.focalNode);
  }

  get currentLevelID(): string | null {
    return this.levelsConfiguration[this.level]?.id ?? null;
  }

  get visibleColumnObjects(): readonly ColumnObject[] {
    return this.columns.visibleColumnObjects;
  }

  set visibleColumnObjects(columns: readonly ColumnKey[]) {
    this.hideNumericColumns();
    this.columns.visibleColumnObjects = columns;
  }

  get stravelNumericColumnsVisible(): boolean {
    return this.columnFocus?.stravelNumericColumnsVisible ?? false;
  }

  get stravelNumericColumnSelected(): string | undefined {
    return this.columnFocus?.stravelNumericColumnSelected;
  }

  /** Resolves when no reset is running, even if the last one has failed. */
  async whenIdle(): Promise<void> {
    await Promise.allSettled([this.resetting]);
  }

  /**
   * Reloads the rows and goes to the focal node, or to where a bookmark was made. A failure leaves the rows as they
   * were. A call during a reset is ignored, and returns the promise of the one that is running.
   */
  reset(bookmark?: StravelWidgetBookmark): Promise<void> {
    if (this.resetting) {
      logger.warn('Reset is already in progress!');
      return this.resetting;
    }
    const spinner = SpinView.show(this.el);
    this.resetting = this.reload(bookmark).finally(() => {
      this.resetting = undefined;
      spinner.hide();
    });
    this.resetting.catch((reason) => {
      logger.error('Failed to load the grid', reason);
      if (!this.levelsStats) this.showNotice('alert-icon', 'veveravod_client.The data could not be loaded');
    });
    return this.resetting;
  }

  showNumericColumns(title: string): void {
    this.columnFocus?.showNumericColumns(title);
  }

  hideNumericColumns(): void {
    this.columnFocus?.hideNumericColumns();
  }

  getNodeDetailsAtArrow(): RowDetails | null {
    return this.grid.rowAtArrow;
  }

  getNodeDetailsAtTop(): RowDetails | null {
    return this.grid.rowAtTop;
  }

  /** A plain record of the node by which a later reset finds this place again. */
  getFocalNode(): FocalNode | null {
    const node = loadedNode(this.panel?.usesArrow ? this.getNodeDetailsAtArrow() : this.getNodeDetailsAtTop());
    return node ? structuredClone({ reference: node.reference, title: node.title }) : null;
  }

  /** The column at the key column's edge. */
  getColumnsDataObjectAtOrigin(): ColumnObject | undefined {
    return this.grid.columnAt(this.grid.scrollView.horizontalScrollPosition + 1);
  }

  getRovenDetails(): RovenDetails {
    return this.roven?.getRovenDetails() ?? {};
  }

  override layout(): void {
    if (this.destroyed) return;
    this.position();
    super.layout();
    const { clientWidth: width, clientHeight: height } = this.el;
    if (width === 0 || height === 0) return;
    if (this.formFactor !== FormFactor.getCurrent()) {
      this.formFactor = FormFactor.getCurrent();
      this.legend.dismiss();
      this.columns.rebuildColumnDataObjects(this.widgetMetadata, this.visibleColumnObjects);
    }
    const { frame, options } = this.grid;
    if (width === frame.width && height === frame.height) return;
    options.renderer.resize(width, height);
    this.grid.arrange({ width, height });
    this.panel?.layout();
  }

  override destroy(): this {
    if (this.destroyed) return this;
    this.destroyed = true;
    this.legend.dismiss();
    for (const part of [this.gestures, this.quality, this.panel, this.columnFocus, this.grid, this.columns])
      part?.destroy();
    // The canvas is shared, and another view may have taken it already.
    this.$el.children('canvas').detach();
    this.$el.empty();
    return super.destroy();
  }

  private get currentStats(): LevelStats | undefined {
    return this.levelsStats?.[this.currentLevelID ?? ''];
  }

  private changeLevel(wanted: number, around: FocalNode | null | undefined): void {
    const { levelsConfiguration: levels, level: before } = this;
    const target = clamp(wanted, 0, levels.length - 1);
    const level =
      target > before
        ? levels.findIndex(({ hidden }, index) => !hidden && index >= target)
        : levels.findLastIndex(({ hidden }, index) => !hidden && index <= target);
    if (this.resetting || level < 0 || level === before) return;

    this.focalNode = around;
    this.level = level;
    this.reset().then(
      () => this.triggerPropertyChange('currentLevel', level),
      () => {
        this.level = before;
      },
    );
  }

  private async reload(bookmark?: StravelWidgetBookmark): Promise<void> {
    if (bookmark) this.takeLevels(bookmark);
    const { reportID, columns, focalNode, levelsConfiguration: levels } = this;
    this.level = LevelsUtil.validateCurrentLevel(levels, this.level);
    const hiddenLevels = LevelsUtil.getHiddenLevelIDs(levels, this.level);
    const screenful = Math.ceil(this.grid.rowsHeight / ROW_HEIGHT);
    const contents = await loadGrid({ reportID, hiddenLevels, columns, focalNode, screenful }).catch(async (reason) => {
      // The old rows stay on show, and more of them will be fetched by position, which depends on the hidden levels.
      if (this.hiddenLevels && !this.destroyed) await OrlaniData.setHiddenLevels(reportID, this.hiddenLevels);
      throw reason;
    });
    if (this.destroyed) return;

    const isFirst = !this.levelsStats;
    this.hiddenLevels = hiddenLevels;
    this.levelsStats = contents.levelsStats;
    scaleToLevel(this.microChartConfigurations, this.currentStats);
    this.showContents(contents, bookmark);
    const barsTitle = bookmark?.stravelNumericColumnsVisible && bookmark.stravelNumericColumnSelected;
    if (bookmark) this.hideNumericColumns();
    if (barsTitle) this.showNumericColumns(barsTitle);
    if (bookmark?.roven) await this.roven?.restore(bookmark.roven);
    if (isFirst) this.trigger(StravelWidget.EVENT_DID_INITIALIZE);
  }

  private takeLevels({ levelsConfiguration = [], levelIndex = 0, focalNode }: StravelWidgetBookmark): void {
    for (const { id, hidden } of levelsConfiguration) {
      const level = this.levelsConfiguration.find((candidate) => candidate.id === id);
      if (level) level.hidden = hidden === true;
      else logger.warn('Unknown level in bookmark...');
    }
    this.level = clamp(levelIndex, 0, this.levelsConfiguration.length - 1);
    this.focalNode = focalNode;
  }

  private showContents({ nodes, focalRow }: GridContents, bookmark?: StravelWidgetBookmark): void {
    const { grid, panel } = this;
    if (bookmark) panel?.setShown(bookmark.rovenVisible === true);
    const column = bookmark && this.visibleColumnObjects.find(({ id }) => id === bookmark.columnDataObjectId);
    const x = column ? grid.startOf(column) : grid.scrollView.horizontalScrollPosition;
    grid.show(nodes, () => {
      panel?.layout();
      return { x, y: this.scrollPositionFor(focalRow, Boolean(bookmark)) };
    });
    if (panel?.isShown) panel.updateRovenView();

    this.$notice?.remove();
    if (grid.rowCount === 0) this.showNotice('filter-icon', 'veveravod_client.No rows to show');
  }

  /**
   * Puts the row at the panel's arrow where that is in use, and otherwise just below its pinned parents. A bookmark made
   * at the top of the rows holds the one that is nearest to the arrow there, and leads back to the top.
   */
  private scrollPositionFor(
    { index, depth }: GridContents['focalRow'] = { index: 0, depth: 1 },
    isExact: boolean,
  ): number {
    const { grid, panel } = this;
    if (!panel?.usesArrow) return (index - (this.hasRovenFeature ? depth - 1 : 0)) * ROW_HEIGHT;
    const top = grid.spacerHeight;
    const nearestAtTop = Math.min(Math.round(top / ROW_HEIGHT), grid.rowCount - 1);
    if (isExact && index === nearestAtTop) return top;
    // While the panel is hidden, blank room above the first row would look like a fault.
    return Math.max(index * ROW_HEIGHT, panel.isShown || isExact ? 0 : top);
  }

  private showNotice(icon: string, key: string): void {
    this.$notice?.remove();
    this.$notice = createNotice(icon, getString(key)).appendTo(this.el);
  }
}
