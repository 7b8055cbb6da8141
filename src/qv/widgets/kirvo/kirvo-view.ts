import 'css/kirvo/board.css';
import { isEqual } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { setProperties } from 'platform/set-properties';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { ArrayList } from 'qv/collections/array-list';
import { NodeDataObjectsList } from 'qv/collections/node-data-objects-list';
import { ChartDataObject } from 'qv/data/chart-data-object';
import type { DataObject } from 'qv/data/data-object';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Event } from 'qv/events/event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { SelectionEvent } from 'qv/events/selection-event';
import { promiseOf } from 'qv/execution/settled';
import { Orientation } from 'qv/layout/orientation';
import { forSkin } from 'qv/styles/skin';
import { PageIndicator2 } from 'qv/ui/page-indicator2';
import { ScrollView } from 'qv/ui/scroll-view';
import { View2 } from 'qv/ui/view2';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import type { FilterNode } from 'qv/widgets/base/filter-selection';
import { type BoardShape, boardFrames, type Frame } from 'qv/widgets/kirvo/board/board-frames';
import { ListSheet } from 'qv/widgets/kirvo/board/list-sheet';
import type { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KpiField } from 'qv/widgets/kirvo/data/kpi-field';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { type Indicators, KirvoKpiView } from 'qv/widgets/kirvo/kirvo-kpi-view';
import { KirvoListView } from 'qv/widgets/kirvo/kirvo-list-view';
import { KirvoViewLabel } from 'qv/widgets/kirvo/kirvo-view-label';
import { KpiItemView } from 'qv/widgets/kirvo/kpi-item-view';

export interface KirvoViewOptions {
  reportID: ReportId;
  document: DocumentRecord;
  widgetMetadata: WidgetMetadata;
  selectedFilter?: FilterNode | null;
}

const MEMBER_TABLE = 'KPI_TABLE';
const TRANSFORMER_ID = 'kpiItem';
const DOTS = { selectable: true, dotGap: 10 };
const DOT_COLORS = {
  LIGHT: { dotColor: '#bfbfbf', dotColorSelected: '#808080' },
  DARK: { dotColor: '#666666', dotColorSelected: '#ffffff' },
};

function place(view: View2, frame?: Frame): void {
  Object.assign(view, frame, { visible: frame !== undefined });
}

/**
 * The indicator board. It keeps its heading, tiles, large chart and member list on one indicator, member, period and
 * chart type. The engine holds the first three, so such a choice goes there first, and the views follow its answer.
 */
export class KirvoView extends View2 {
  readonly labelView = new KirvoViewLabel();
  readonly kpiView = new KirvoKpiView();
  readonly listView = new KirvoListView();
  readonly pageIndicator = new PageIndicator2({ ...DOTS, ...forSkin(DOT_COLORS) });
  /** Shown on a tablet in landscape. It takes a canvas only once it is given a record. */
  readonly chartView = new KpiItemView({ expanded: true });

  private readonly sheet = new ListSheet(this.listView, (snapIndex) => this.arrange({ snapIndex }));
  private filter?: FilterNode | null;
  private node?: OrlaniDataNode;
  /** The selected indicator's record, as the heading shows it. */
  private item?: KpiItem;
  private shape?: BoardShape;
  /** Whether the user has expanded a tile. It outlasts a turn to a layout without expansion. */
  private isExpanded = false;
  /** Counts the requests for the heading, of which only the last is wanted. */
  private request = 0;

  constructor(private readonly options: KirvoViewOptions) {
    super({ className: 'part-widget-kirvo' });
    const { labelView, chartView, kpiView, pageIndicator, listView } = this;
    for (const child of [labelView, chartView, kpiView, pageIndicator, listView]) this.addChild(child);
    for (const child of [chartView, kpiView, listView]) child.on(PropertyChangeEvent.PROPERTY_CHANGE, this.onAsk, this);
    listView.on(SelectionEvent.SELECTION_CHANGE, this.onMemberChange, this);
    FormFactor.getInstance().on(PropertyChangeEvent.PROPERTY_CHANGE, this.invalidateLayout, this);
    this.connectDots();
    this.filter = options.selectedFilter;
    this.refresh();
  }

  get selectedFilter(): FilterNode | null | undefined {
    return this.filter;
  }

  set selectedFilter(filter: FilterNode | null | undefined) {
    if (filter?.reference?.id === this.filter?.reference?.id) return;
    this.filter = filter;
    this.refresh();
  }

  /** The selected indicator's record; nothing when the document has no indicators. */
  get selectedItem(): JQuery.Promise<KpiItem | undefined> {
    return promiseOf(this.kpiView.indicators?.getItemAt(this.kpiView.selectedIndex));
  }

  /** Whether the expanded chart answers the user. */
  set interactive(interactive: boolean) {
    this.chartView.interactive = this.kpiView.interactive = interactive;
  }

  /** Starts over with the data of the selected filter, its first member, and the document's own thresholds. */
  refresh(): void {
    const { reportID, widgetMetadata, document } = this.options;
    const { filterDimension, roven } = document.metadata.configuration;
    const node = OrlaniDataNode.fromObject({ reference: filterDimension ? this.filter?.reference : undefined });
    this.node = Object.assign(node, { reportID, widgetMetadata });
    node.transformers[TRANSFORMER_ID] = this.kpiView.transformer;

    const indicators: Indicators = new NodeDataObjectsList();
    const dataObjects = new ArrayList(roven?.items.map(({ id }) => id) ?? []);
    Object.assign(indicators, { reportID, node, dataObjects, transformerID: TRANSFORMER_ID });
    indicators.on(SelectionEvent.SELECTION_CHANGE, this.onIndicatorChange, this);
    this.kpiView.indicators?.destroy();
    this.kpiView.indicators = indicators;

    this.passComparison();
    this.listView.dataObject = node.getDataObject(MEMBER_TABLE);
    this.showSelection();
  }

  /** Recolours whatever is judged by the selected indicator's thresholds. */
  onThresholdChange(): void {
    this.kpiView.redraw();
    this.chartView.refresh();
    this.listView.redraw();
  }

  override layout(): void {
    super.layout();
    const wanted = {
      isPhone: FormFactor.getCurrent() === FormFactor.PHONE,
      isLandscape: Orientation.getCurrent() === Orientation.LANDSCAPE,
      width: this.pixelWidth,
      height: this.pixelHeight,
      indicatorCount: this.kpiView.indicators?.length ?? 0,
      snapIndex: this.shape?.snapIndex,
    };
    if (wanted.width <= 0 || wanted.height <= 0 || isEqual(wanted, this.shape)) return;
    this.shape = wanted;
    this.arrange();
  }

  override destroy(): this {
    FormFactor.getInstance().off(PropertyChangeEvent.PROPERTY_CHANGE, this.invalidateLayout, this);
    this.request++;
    const { sheet, labelView, chartView, kpiView, pageIndicator, listView } = this;
    for (const part of [kpiView.indicators, sheet, labelView, chartView, kpiView, pageIndicator, listView]) {
      part?.destroy();
    }
    return super.destroy();
  }

  private get selectedDataObject(): DataObject | undefined {
    const id = this.kpiView.indicators?.dataObjects?.getItemAt(this.kpiView.selectedIndex);
    return id === undefined ? undefined : this.node?.getDataObject(id);
  }

  private arrange(changes: Partial<BoardShape> = {}, animated = false): void {
    if (!this.shape) return;
    const { isPhone, indicatorCount } = setProperties(this.shape, changes);
    const { label, tiles, tile, dots, chart, list, snapPoints = [] } = boardFrames(this.shape);
    const isExpanded = this.isExpanded || indicatorCount === 1;
    place(this.labelView, label);
    place(this.chartView, chart);
    place(this.kpiView, tiles);
    place(this.pageIndicator, isExpanded ? undefined : dots);
    place(this.listView, list);
    this.listView.updateRendererFunction(isPhone ? FormFactor.PHONE : FormFactor.TABLET);
    this.sheet.snapPoints = snapPoints;

    const pages = isExpanded ? 'expanded' : 'paged';
    if (tiles) this.kpiView.arrange(chart ? 'column' : pages, tile, animated);
    BackButtonController2.sharedInstence().toggle(this.isExpanded && !chart, () => this.expand(false), this.kpiView.el);
    this.showPages();
    this.showItem();
    if (chart) this.chartView.requestFocus();
    else this.chartView.resignFocus();
  }

  private connectDots(): void {
    const { kpiView, pageIndicator } = this;
    kpiView.pagedLayout.on(PropertyChangeEvent.PROPERTY_CHANGE, this.showPages, this);
    kpiView.on(ScrollView.EVENT_SCROLL_STOP, this.showPages, this);
    pageIndicator.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => {
      if (path === 'selectedIndex' && value !== kpiView.page) kpiView.scrollTo(Number(value) * kpiView.pixelWidth, 0);
    });
  }

  private showPages(): void {
    const { numPages } = this.kpiView.pagedLayout;
    this.pageIndicator.length = numPages > 1 ? numPages : 0;
    this.pageIndicator.selectedIndex = this.kpiView.page;
  }

  /** The user has asked one of the views for something that concerns them all. */
  private onAsk(_event: Event, { path, value }: PropertyChangeEvent): void {
    if (path === 'selectedChartType') {
      this.selectChartType(Number(value));
    } else if (path === 'selectedValueIndex' && typeof value === 'number') {
      this.selectPeriod(value);
    } else if (path === 'expand' || path === 'contract') {
      this.expand(path === 'expand');
    }
  }

  private expand(isExpanded: boolean): void {
    this.isExpanded = isExpanded;
    this.arrange({}, true);
  }

  private selectChartType(type: KirvoChartType): void {
    if (type === this.kpiView.selectedChartType) return;
    this.kpiView.selectedChartType = this.listView.selectedChartType = type;
    this.showItem();
  }

  private selectPeriod(period: number): void {
    if (period === this.kpiView.selectedValueIndex) return;
    this.kpiView.selectedValueIndex = period;
    this.showItem();
    const indicator = this.selectedDataObject;
    if (indicator instanceof ChartDataObject) {
      indicator.setSelections([{ valueIndices: [period] }]).done(() => this.listView.reset());
    }
  }

  private onIndicatorChange(): void {
    this.passComparison();
    this.listView.reset();
    this.showSelection();
  }

  /** Every record is that of one member, so all of them are fetched again. */
  private onMemberChange(): void {
    this.kpiView.indicators?.refresh();
    this.showSelection();
  }

  private passComparison(): void {
    const indicator = this.selectedDataObject;
    this.listView.comparison = indicator && this.kpiView._cloneComparison(indicator);
  }

  private showSelection(): void {
    const request = ++this.request;
    promiseOf(this.listView.selectedRow).done((row) => {
      if (request === this.request) this.labelView.childLabel = String(row?.[KpiField.KEY] ?? '');
    });
    this.selectedItem.done((item) => {
      if (request !== this.request) return;
      this.item = item;
      // Until the user chooses a period, the engine and the records agree on the last one.
      this.kpiView.selectedValueIndex ??= item?.selectedValueIndex;
      this.showItem();
    });
  }

  private showItem(): void {
    const { item, kpiView, chartView } = this;
    if (!item) return;
    const { selectedChartType, selectedValueIndex = item.selectedValueIndex } = kpiView;
    Object.assign(item, { selectedChartType, selectedValueIndex });
    setProperties(this.labelView, { kpiLabel: item.title.label, chartLabel: item.periodLabel });
    if (chartView.visible) Object.assign(chartView, { selectedChartType, selectedValueIndex, data: item });
    this.listView.indicator = item;
  }
}
