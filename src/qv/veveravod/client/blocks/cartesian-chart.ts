import { clamp } from 'es-toolkit';
import type { ComparisonMethodName, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import type { ChartPlace, NodeChart } from 'qv/chartkit/data/node-chart';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartModel } from 'qv/chartkit/model/chart-model';
import { ChartView } from 'qv/chartkit/view/chart-view';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';
import type { AlertLevel } from 'qv/data/alert-type';
import { ComparisonMethod, nextComparisonMethod } from 'qv/data/comparison-method';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { BlockContentBase, type BlockContentOptions } from 'qv/veveravod/client/blocks/block-content-base';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { ChartLabels } from 'qv/veveravod/client/blocks/classic/chart-labels';
import {
  alertColorOf,
  alertOf,
  axisRoomOf,
  plotChart,
  plotComparison,
} from 'qv/veveravod/client/blocks/classic/chart-setup';
import { comparisonReadOut, dimensionsOf, pieReadOut, pointReadOut } from 'qv/veveravod/client/blocks/classic/read-out';
import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import chartTemplate from 'templates/qv/veveravod/client/blocks/cartesian-chart.html';

export interface ChartContentOptions extends BlockContentOptions {
  /** A model to draw with, which stays its owner's to destroy. */
  chartModel?: ChartModel;
}

const PADDING = { CHART: 32, SELECTED_PIE: 10, COMPARISON: 20 };
const NO_AXES = { left: 0, right: 0 };
/** How far one notch of the wheel turns a pie, in radians. */
const PIE_WHEEL_STEP = Math.atan(1 / 6);
/** The read-out of a scatter or bubble point starts with the vertical axis. */
const DEFAULT_DIMENSION = 1;

/**
 * The content of a classic chart or comparison block: a chart, and a read-out of its selected value. While the block
 * is selected, it takes touches and the wheel on the chart, and taps on the read-out.
 */
export class CartesianChart extends BlockContentBase {
  private readonly chartModel: ChartModel;
  private readonly ownsModel: boolean;
  private readonly labels = new ChartLabels(this.$el);
  private view?: ChartView;
  /** For a pie, the series is 0 and the value is the wedge. */
  private selection: ChartPlace = { series: 0, index: 0 };
  private selected = false;
  /** While the model is being set up, its selection means nothing. */
  private isPlotting = false;

  constructor(options: ChartContentOptions = {}) {
    super({ ...options, tmpl: chartTemplate });
    this.ownsModel = !options.chartModel;
    this.chartModel = options.chartModel ?? new ChartModel({ chartType: TQChartType.LINE });
    this.chartModel.on(ChartModelEvents.SELECTION_CHANGED, this.selectionChangeHandler, this);
    this.onTap('.tap-area-1, .field-label', () => this._stepSelectedSeries());
    this.onTap('.tap-area-2, .field-value-label', () => this._togglePieValueLabel() || this._toggleCurrentDimension());
    this.onTap('.field-percent-label', () => this._toggleComparisonMethod());
    this.el.addEventListener('wheel', (event) => this.onWheel(event), { passive: false });
  }

  /** Absent until the data has arrived. */
  get chartView(): ChartView | undefined {
    return this.view;
  }

  /** The configuration as it is for the present node, once that node's data has arrived. */
  override get config(): DataObjectRecord | null {
    return this.nodeChart?.configuration ?? super.config;
  }

  get comparisonAlert(): AlertLevel | undefined {
    const { config, record } = this;
    return config && record instanceof DoComparisonData ? alertOf(config, record) : undefined;
  }

  /** In a pie, the wedge. */
  get selectedSeriesIndex(): number {
    return this.isPie ? this.selection.index : this.selection.series;
  }

  set selectedSeriesIndex(series: number) {
    if (this.isPie) this.selectedValueIndex = series;
    else this.select(series, this.selection.index);
  }

  get selectedValueIndex(): number {
    return this.selection.index;
  }

  set selectedValueIndex(index: number) {
    this.select(this.selection.series, index);
  }

  override set isVisible(visible: boolean) {
    this.view?.el?.style.setProperty('display', visible ? 'block' : 'none');
  }

  override get isSelected(): boolean {
    return this.selected;
  }

  override set isSelected(selected: boolean) {
    this.selected = selected;
    this._updateUI();
  }

  override setData(block: ClassicBlock): void {
    this.data?.dataProvider.off(DataObjectData.DATA_LOADED, this._renderChart, this);
    super.setData(block);
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'selection')) this._renderChartLabels();
  }

  override layout(): void {
    super.layout();
    if (this.pixelWidth <= 0) return;
    this._updateUI();
    this.view?.layout();
    this._renderChartLabels();
  }

  override destroy(): this {
    this.data?.dataProvider.off(DataObjectData.DATA_LOADED, this._renderChart, this);
    this.view?.destruct();
    this.chartModel.off(ChartModelEvents.SELECTION_CHANGED, this.selectionChangeHandler, this);
    if (this.ownsModel) this.chartModel.destroy();
    return super.destroy();
  }

  protected override dataProviderHydrated(): void {
    // A comparison's range follows its figures.
    if (this.record instanceof DoComparisonData) {
      this.data?.dataProvider.on(DataObjectData.DATA_LOADED, this._renderChart, this);
    }
    this._renderChart();
  }

  private get record() {
    return this.data?.dataProvider.data;
  }

  private get nodeChart(): NodeChart | undefined {
    return this.record instanceof DoChartData ? this.record.nodeChart : undefined;
  }

  private get isPie(): boolean {
    return this.chartModel.chartType === TQChartType.PIE;
  }

  /** Whether a tap changes a wedge's value into its share. Blocks of other shapes have room to show both. */
  private get _isPieValueToggleable(): boolean {
    const { rowSpan = 1, colSpan = 1 } = this.data?.rovenItem ?? {};
    return this.fixedSize || rowSpan === colSpan;
  }

  private get dimension(): number {
    return this.blockState.dimensionIndex ?? DEFAULT_DIMENSION;
  }

  private get ownComparisonMethod(): ComparisonMethodName {
    const { selectedValueType, comparisonMethod } = this.config?.comparison ?? {};
    return selectedValueType ?? comparisonMethod ?? ComparisonMethod.DIFFERENCE;
  }

  private get comparisonMethod(): ComparisonMethodName {
    return this.blockState.comparisonMethod ?? this.ownComparisonMethod;
  }

  /** Draws the current record from scratch, so that nothing is left of an earlier block. */
  private _renderChart(): void {
    const { chartModel, config, record } = this;
    if (!config) return;
    this.isPlotting = true;
    if (record instanceof DoComparisonData) plotComparison(chartModel, config, record);
    else if (record instanceof DoChartData) plotChart(chartModel, config, record);
    this.view ??= new ChartView({ container: this.$el.find('.chart-view-container')[0], chartModel });
    if (record instanceof DoChartData) this.selection = this.firstSelection(record);
    this._updateSelection();
    this.isPlotting = false;
    this._renderChartLabels();
    this.invalidateLayout();
  }

  /** The series comes back from the block's state, and so does a pie's wedge. Other charts start at one end. */
  private firstSelection({ seriesData }: DoChartData): ChartPlace {
    const { seriesIndex, valueIndex } = this.blockState;
    const kept = this.nodeChart?.placeOf({ series: seriesIndex ?? 0, index: valueIndex ?? -1 });
    const series = this.isPie ? 0 : clamp(kept?.series ?? 0, 0, Math.max(0, seriesData.length - 1));
    const last = Math.max(0, (seriesData[series]?.length ?? 0) - 1);
    const end = this.config?.defaultLaserPosition === 'LEFT' ? 0 : last;
    return { series, index: this.isPie ? Math.min(kept?.index ?? end, last) : end };
  }

  private select(series: number, index: number): void {
    this.remember(series, index);
    this._updateSelection();
  }

  private remember(series: number, index: number): void {
    if (series === this.selection.series && index === this.selection.index) return;
    this.selection = { series, index };
    const kept = this.nodeChart?.documentPlaceOf(this.selection);
    setProperties(this.blockState, { seriesIndex: kept?.series, valueIndex: kept?.index });
    this.invalidateProperty('selection');
  }

  /** Takes the block's selection to the chart, which may answer with the nearest value that exists. */
  private _updateSelection(): void {
    const { series, index } = this.selection;
    const { chartContext, chartProperties } = this.chartModel;
    const seriesProperties = chartProperties?.seriesProperties?.[series];
    if (seriesProperties) seriesProperties.isSelected = true;
    // A drag over clustered columns changes the series in the context alone.
    if (chartContext) Object.assign(chartContext, { selectedSeriesIndex: series, selectedValueIndex: index });
    this.view?.setSelectedValueIndex(index);
    // A pie's controller counts only the wedges that have a value.
    const before = this.chartModel.data?.[0]?.slice(0, index) ?? [];
    this.view?.chartLayer.pieController?._selectData(before.filter(Number.isFinite).length);
  }

  private selectionChangeHandler(): void {
    const { selectedSeriesIndex, selectedValueIndex } = this.chartModel;
    if (this.isPlotting || !(this.record instanceof DoChartData)) return;
    this.remember(Math.max(0, selectedSeriesIndex ?? 0), Math.max(0, selectedValueIndex ?? 0));
  }

  private _renderChartLabels(): void {
    const { config, record, labels, selection } = this;
    if (config && record instanceof DoComparisonData) {
      labels.show(comparisonReadOut(record, this.comparisonMethod), alertColorOf(this.comparisonAlert));
      labels.fitFigure();
    } else if (config && record instanceof DoChartData) {
      const readOut = this.isPie
        ? pieReadOut(config, record, selection.index, this._isPieValueToggleable && !!this.blockState.displayPercent)
        : pointReadOut(config, record, { ...selection, dimension: this.dimension });
      const palette = this.chartModel.chartProperties?.palettes.seriesPalettes[this.selectedSeriesIndex];
      labels.show(readOut, palette?.color.toString());
    }
  }

  private _updateUI(): void {
    const { view, selected, isPie } = this;
    if (!view) return;
    const isComparison = this.chartModel.chartType === TQChartType.BAR_COMPARE;
    this.$el.toggleClass('has-tap-areas', this._isPieValueToggleable || !(isPie || isComparison));
    view.selectionEnabled = selected && !isComparison;
    if (view.selectionEnabled) view.chartLayer.restoreSelection();
    else view.chartLayer.removeOverlays();
    const chartPadding = isPie && selected ? PADDING.SELECTED_PIE : PADDING.CHART;
    const padding = isComparison ? PADDING.COMPARISON : chartPadding;
    if (padding !== view.padding) view.padding = padding;
    const hasAxes = !isPie && this.record instanceof DoChartData;
    view.axisRoom = hasAxes ? axisRoomOf(this.config ?? {}, this.record) : NO_AXES;
  }

  /** An action answers whether it applied. If not, the tap goes on to the frame. */
  private onTap(selector: string, act: () => boolean): void {
    this.$el.on('tap', selector, (event) => {
      if (!this.selected || !act()) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      this.invalidateProperty('selection');
    });
  }

  private _stepSelectedSeries(): boolean {
    const count = this.record instanceof DoChartData ? (this.config?.series?.length ?? 0) : 0;
    if (count > 1) this.selectedSeriesIndex = (this.selectedSeriesIndex + 1) % count;
    return count > 1;
  }

  private _togglePieValueLabel(): boolean {
    if (!this.isPie || !this._isPieValueToggleable) return false;
    this.blockState.displayPercent = !this.blockState.displayPercent;
    return true;
  }

  private _toggleCurrentDimension(): boolean {
    const count = dimensionsOf(this.config ?? {});
    if (count > 1) this.blockState.dimensionIndex = (this.dimension + count - 1) % count;
    return count > 1;
  }

  private _toggleComparisonMethod(): boolean {
    if (!(this.record instanceof DoComparisonData)) return false;
    this.blockState.comparisonMethod = nextComparisonMethod(this.comparisonMethod, this.ownComparisonMethod);
    return true;
  }

  /** A turn away from the user steps forwards. The points of a scatter chart have no order to step through. */
  private onWheel(event: WheelEvent): void {
    const { view, chartModel } = this;
    if (!view?.selectionEnabled || chartModel.chartType === TQChartType.SCATTER) return;
    event.preventDefault();
    const step = -Math.sign(event.deltaY);
    const pie = view.chartLayer.pieController;
    if (pie) {
      pie.currentPointerAt += step * PIE_WHEEL_STEP;
      pie._updateSelectedIndex();
    } else {
      const count = chartModel.data?.[this.selection.series]?.length || 1;
      this.selectedValueIndex = clamp(this.selectedValueIndex + step, 0, count - 1);
    }
  }
}
