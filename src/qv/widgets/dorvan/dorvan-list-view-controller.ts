import 'css/dorvan.css';
import { clamp } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeReference } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { $, type TapEvent } from 'platform/page';
import { isPending } from 'qv/collections/list';
import { NodeList } from 'qv/collections/node-list';
import { Tree } from 'qv/collections/tree';
import { FormFactor, isPhone } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import type { Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { CollectionEvent } from 'qv/events/collection-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { chain, promiseOf } from 'qv/execution/settled';
import type { Size } from 'qv/geom/size';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import { forSkin } from 'qv/styles/skin';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { ScrollView } from 'qv/ui/scroll-view';
import { ViewController } from 'qv/ui/view-controller';
import { View2 } from 'qv/ui/view2';
import { clientText } from 'qv/utils/localization-string-handler';
import { WidgetNavigationPopover } from 'qv/veveravod/client/widget-navigation-popover';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { legendFor } from 'qv/widgets/dorvan/group-legend';
import { type LevelNode, lineageOf, titleOf } from 'qv/widgets/dorvan/levels';
import { type CellStyle, type HeaderRows, type RowMetrics, rowAt, rowMetrics } from 'qv/widgets/dorvan/row-metrics';
import { StageTenant } from 'qv/widgets/dorvan/stage-tenant';
import type { SwipeColumn } from 'qv/widgets/dorvan/swipe-column';
import { SwipeGroupIndicator } from 'qv/widgets/dorvan/swipe-group-indicator';
import { SwipeGroups } from 'qv/widgets/dorvan/swipe-groups';
import { TitleColumn } from 'qv/widgets/dorvan/title-column';

export interface DorvanListOptions {
  reportID: ReportId;
  widgetMetadata: WidgetMetadata;
  title: string;
  /** What presents the legend on a phone. */
  presenter(): ViewController | undefined;
  /** The node whose children are listed. Without one, the list fetches the root. */
  node?: LevelNode;
  /** Lists all leaves below the node instead. */
  leaves?: boolean;
  /** The group to show first. */
  swipeID?: string | null;
}

/** The arguments of "cellTapped". The rows "All" and "Summary" have an empty path, and the list's own node. */
export type RowTap = [path: number[], node: LevelNode, isAll: boolean, isSummary: boolean];

const BACKGROUNDS = { LIGHT: 0xfafaf8, DARK: 0x1a1a1a };
/** In pixels per second. A tap that slips a little is slower. */
const LEAST_FLING_SPEED = 200;

const logger = getLogger('qv.widgets.dorvan.DorvanListViewController');

function headerRowsOf({ widgetMetadata, node, leaves }: DorvanListOptions): HeaderRows {
  const { showAll, showSummary, summaryRovens, hierarchy } = widgetMetadata.stravelConfiguration;
  const depth = node?.depth ?? 0;
  return {
    hasAll: Boolean(showAll && !leaves && depth < hierarchy.length - 1),
    hasSummary: Boolean(showSummary && !leaves && summaryRovens?.[depth]),
  };
}

/**
 * One level of a drill-down. Its rows are drawn on the shared canvas, under an empty scroll view that takes all input
 * and whose position they follow. It only reports a tapped row: its owner decides where that leads.
 */
export class DorvanListViewController extends ViewController {
  static readonly CELL_TAPPED = 'cellTapped';

  readonly leaves: boolean;
  readonly collection = new Tree<unknown, unknown>();
  node?: LevelNode;
  /** Absent only until the root has arrived. */
  nodeList?: NodeList;

  private readonly reportID: ReportId;
  private readonly widgetMetadata: WidgetMetadata;
  private readonly presenter: DorvanListOptions['presenter'];
  private readonly tenant = new StageTenant(this, forSkin(BACKGROUNDS), (size) => this.arrange(size));
  private readonly titles: TitleColumn;
  private readonly groups: SwipeGroups;
  /** Gives the scroll view the height of the rows. */
  private readonly scrollRange = new View2({ className: 'dorvan-scroll-range', width: '100%', height: 0 });
  private readonly scrollView: ScrollView;
  /** An empty middle for the navigation item. Without any, the bar would put the screen's title there. */
  private readonly $noTitle = $('<span>');
  private metrics: RowMetrics;
  private size?: Size;
  private flings?: FlingGestureDetector;
  private legend?: WidgetNavigationPopover;
  private $emptyNotice?: JQuery;
  /** Where to scroll as soon as the list has a size. */
  private wantedPosition?: number;
  private isDestroyed = false;

  constructor(options: DorvanListOptions) {
    super({ title: options.title, classes: 'dorvan-list-view-controller' });
    const { reportID, widgetMetadata: metadata, node, leaves = false, swipeID } = options;
    this.reportID = reportID;
    this.widgetMetadata = metadata;
    this.presenter = options.presenter;
    this.node = node;
    this.leaves = leaves;
    this.metrics = rowMetrics(FormFactor.getCurrent(), headerRowsOf(options));

    const { renderer, scene } = this.tenant;
    const context = { reportID, metadata, renderer, collection: this.collection };
    const host = {
      scene,
      hasSummary: this.metrics.hasSummary,
      reference: node?.reference,
      rows: leaves ? ('leaves' as const) : ('children' as const),
      isShown: () => this.tenant.hasCanvas,
      prepare: (column: SwipeColumn) => this.prepare(column),
    };
    this.titles = new TitleColumn(context, this.metrics);
    this.groups = new SwipeGroups(context, host, swipeID);
    this.groups.indicator?.on(SwipeGroupIndicator.INSPECTOR_TAP, () => this.showLegend());
    scene.addChild(this.titles.scene);
    this.scrollView = this.createScrollView();

    this.navigationItem.rightContent = this.groups.indicator?.$el;
    this._updateNavigationItems();
    this.collection.on(CollectionEvent.COLLECTION_CHANGE, () => this.fitScrollRange());
    FormFactor.getInstance().on(PropertyChangeEvent.PROPERTY_CHANGE, this.onFormFactorChange, this);
    this.groups.start();
    this.refresh();
  }

  /** The id of the column data object on show. */
  get swipeID(): string | undefined {
    return this.groups.swipeID;
  }

  set swipeID(id: string | null | undefined) {
    this.groups.swipeID = id;
  }

  get cellStyle(): CellStyle {
    return this.metrics.style;
  }

  get headerHeight(): number {
    return this.metrics.headerHeight;
  }

  /**
   * The row that stands for the scroll position, if it is loaded. Like `scrollToRow` it leaves the header rows out of
   * account, so that a list that was at its top comes back with them in view.
   */
  get rowReference(): NodeReference | undefined {
    const index = Math.floor(Math.max(0, this.scrollView.verticalScrollPosition) / this.metrics.rowHeight);
    const row = this.nodeAt(index);
    return isPending(row) ? undefined : row?.reference;
  }

  /** Goes back to where the list stood when this was its `rowReference`, unless that row has gone. */
  scrollToRow(reference: NodeReference): void {
    const { nodeList } = this;
    // A node's own index counts its siblings, which are not the rows of a list of leaves.
    const index =
      this.leaves && nodeList
        ? nodeList.getItemIndex({ reference })
        : chain(OrlaniData.findNode(this.reportID, reference), (row) => row.index ?? 0);
    index.done((found) => {
      this.wantedPosition = found * this.metrics.rowHeight;
      this.tenant.fit();
    });
  }

  /** Reads the rows anew, as after a sort. */
  refresh(): void {
    promiseOf<LevelNode>(this.node ?? OrlaniData.node(this.reportID)).done((node) => {
      if (!this.isDestroyed) this.showRowsOf(node);
    });
  }

  override onCreateView(): void {
    this.$el.append(this.scrollView.$el);
    if (this.groups.indicator) this.flings = new FlingGestureDetector(this.el, this.onFling, this, true);
  }

  override layout(): void {
    super.layout();
    this.tenant.fit();
  }

  override onDestroyView(): void {
    this.legend?.dismiss();
    this.flings?.destroy();
    this.tenant.moveOut();
    this.scrollView.$el.detach();
    super.onDestroyView();
  }

  override destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    super.destroy();
    FormFactor.getInstance().off(PropertyChangeEvent.PROPERTY_CHANGE, this.onFormFactorChange, this);
    for (const part of [this.groups, this.titles, this.scrollView, this.scrollRange, this.collection]) part.destroy();
  }

  private createScrollView(): ScrollView {
    const view = new ScrollView({
      width: '100%',
      height: '100%',
      scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC,
      diagonalScrollingEnabled: false,
      autoSizeContent: false,
      content: this.scrollRange,
    });
    view.partID = 'master-scroll-view';
    view.$el.on('tap', (event) => this.onTap(event));
    return view.on(ScrollView.EVENT_SCROLL, () => this.followScroll());
  }

  private showRowsOf(node: LevelNode): void {
    const { leaves, swipeID } = this;
    const type = leaves ? NodeList.NODE_TYPE_LEAVES : NodeList.NODE_TYPE_CHILDREN;
    this.node = this.titles.node = node;
    this.nodeList = new NodeList(this.reportID, node.reference, type, swipeID ? [swipeID] : []);
    this.nodeList.length = (leaves ? node.leafCount : node.count) ?? 0;
    this.collection.children = this.nodeList;
    if (this.nodeList.length === 0 && this.headerHeight === 0) {
      const heading = clientText('This Orlani contains no chartable data');
      this.$emptyNotice ??= createNotice('info-icon', heading).appendTo(this.$el);
    }
  }

  private nodeAt(index: number): Cached<OrlaniDataNode> | undefined {
    return index >= 0 && index < (this.nodeList?.length ?? 0) ? this.nodeList?.getItemAt(index) : undefined;
  }

  private prepare(column: SwipeColumn): void {
    if (this.nodeList) this.nodeList.dataObjects = [column.dataObject.id];
    column.scrollTo(this.scrollView.verticalScrollPosition);
    if (this.size) column.fit(this.size, this.metrics);
  }

  private arrange(size: Size): void {
    const { scrollView, wantedPosition } = this;
    this.size = size;
    this.fitScrollRange();
    scrollView.layout();
    if (wantedPosition !== undefined) {
      const limit = Math.max(0, this.scrollRange.pixelHeight - size.height);
      scrollView.verticalScrollPosition = clamp(wantedPosition, 0, limit);
      scrollView.validate();
      this.wantedPosition = undefined;
    }
    this.followScroll();
    for (const column of [this.titles, this.groups.column]) column?.fit(size, this.metrics);
  }

  private fitScrollRange(): void {
    const { headerHeight, rowHeight } = this.metrics;
    this.scrollRange.height = headerHeight + rowHeight * (this.nodeList?.length ?? 0);
    this.scrollView.scrollStep = rowHeight;
  }

  private followScroll(): void {
    for (const column of [this.titles, this.groups.column]) column?.scrollTo(this.scrollView.verticalScrollPosition);
  }

  private onFormFactorChange(): void {
    this.metrics = rowMetrics(FormFactor.getCurrent(), this.metrics);
    this._updateNavigationItems();
    this.tenant.fit();
  }

  /** A phone's bar has no room for the title beside the indicator, so the list's owner shows it elsewhere. */
  private _updateNavigationItems(): void {
    this.navigationItem.middleContent = isPhone() ? this.$noTitle : this.title;
  }

  private onTap({ clientY }: TapEvent): void {
    const { scrollView, node } = this;
    const y = clientY - scrollView.el.getBoundingClientRect().top + scrollView.verticalScrollPosition;
    const hit = rowAt(y, this.metrics);
    const report = (...tap: RowTap) => this.trigger(DorvanListViewController.CELL_TAPPED, ...tap);
    if (typeof hit === 'string') {
      if (node) report([], node, hit === 'all', hit === 'summary');
      return;
    }
    promiseOf(this.nodeAt(hit))
      .done((row) => row && report([hit], row, false, false))
      .fail((error) => logger.warn('Node fetch failure', error));
  }

  private onFling({ velocityX, velocityY }: GestureFlingEvent): void {
    if (Math.abs(velocityX) <= Math.max(Math.abs(velocityY), LEAST_FLING_SPEED)) return;
    this.groups.step(velocityX < 0 ? 1 : -1);
  }

  /** The first row serves as the example. */
  private showLegend(): void {
    const { column, indicator } = this.groups;
    promiseOf(this.nodeAt(0)).done((row) => {
      const data = column && row?.data[column.dataObject.id];
      if (!data || !this.tenant.hasCanvas) return;
      // Among the leaves of many parents, only the path names a row.
      const path = lineageOf(row).slice(this.node?.depth ?? 0);
      const subject = path.map((node) => titleOf(node, this.widgetMetadata)).join(' :: ');
      const viewController = legendFor(column, data, subject, this.widgetMetadata);
      this.legend?.dismiss();
      this.legend = new WidgetNavigationPopover({ viewController, presenter: this.presenter() });
      this.legend.show(indicator?.$inspector);
    });
  }
}
