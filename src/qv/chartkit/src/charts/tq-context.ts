import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQDataType } from 'qv/chartkit/data/tq-data-type';
import type { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { TQPoint, type XY } from 'qv/chartkit/data/tq-point';
import type { TQSelectedState } from 'qv/chartkit/data/tq-selected-state';
import type { TQSelectionClosure } from 'qv/chartkit/data/tq-selection-closure';
import type { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import { MemoryBitMasks } from 'qv/chartkit/include/charts/memory-bit-masks';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { type ComparisonInfo, compareSelection } from 'qv/chartkit/src/charts/comparison-info';
import { computePlot, dataTypeOf } from 'qv/chartkit/src/charts/compute-plot';
import { targetScale } from 'qv/chartkit/src/charts/layouts/bar-layouts';
import { PlotLayout } from 'qv/chartkit/src/charts/plot-layout';
import {
  nearestInSeries,
  nearestOverall,
  type PlotRecord,
  recordsOf,
  sortByX,
  valueAt,
  wrapRecord,
} from 'qv/chartkit/src/charts/plot-queries';
import { PlotSettings } from 'qv/chartkit/src/charts/plot-settings';
import { PlotShape, PlotStatistics } from 'qv/chartkit/src/charts/plot-statistics';
import { PlotSurface } from 'qv/chartkit/src/charts/plot-surface';
import { TQInputCurator } from 'qv/chartkit/src/charts/tq-input-curator';
import { TQSelectionController } from 'qv/chartkit/src/charts/tq-selection-controller';
import { TQZoomRange } from 'qv/chartkit/src/charts/tq-zoom-range';
import { TQPlotData } from 'qv/chartkit/src/plot/tq-plot-data';
import { TQRenderContext } from 'qv/chartkit/src/plot/tq-render-context';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';

const TYPES_WITH_SECONDARY_AXIS: readonly TQChartType[] = [
  TQChartType.LINE,
  TQChartType.LINE_STEP,
  TQChartType.AREA,
  TQChartType.AREA_STEP,
  TQChartType.COMBO,
];

export interface TQContext extends PlotSettings, PlotShape, PlotStatistics, PlotLayout {}

/**
 * The plot context of one chart: it turns series values into statistics, axes and normalised plot records, answers
 * questions about them, and holds the selection. It does not draw. Its fields are those of four records: the settings,
 * which are read when data is set, and the shape, statistics and layout, which `computePlot` makes.
 */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor assigns all four records, through `init`.
export class TQContext extends PlotSurface {
  /** True unless the context holds valid data and its records. */
  isCorrupt = true;
  dataType: TQDataType = TQDataType.UNKNOWN;
  dataHasBeenInitialized = false;
  /** Once a caller has chosen `adjustToNiceValues`, `initState` leaves it alone. */
  adjustToNiceValuesExplicit = false;

  // All set by `create`.
  declare selectionController: TQSelectionController;
  declare zoomRangeHorizontal: TQZoomRange;
  declare zoomRangeVertical: TQZoomRange;
  declare private curator: TQInputCurator;

  private type: TQChartType = TQChartType.UNDEFINED;
  private usesNiceValues = true;
  private usesSecondaryAxis = false;
  private selectedEndValuePosition: XY | null = null;

  constructor() {
    super();
    this.create();
  }

  /** Sorts the first `count` records by x, in place and stably. */
  static bubbleSortEllipseData(records: TQEllipseData[], count?: number): void {
    sortByX(records, count);
  }

  // Life cycle

  create(): void {
    this.adjustToNiceValuesExplicit = false;
    this.dataHasBeenInitialized = false;
    this.type = TQChartType.UNDEFINED;
    this.dataType = TQDataType.UNKNOWN;
    this.renderContext = new TQRenderContext();
    this.zoomRangeHorizontal = new TQZoomRange();
    this.zoomRangeVertical = new TQZoomRange();
    this.curator = TQInputCurator.make(this);
    this.selectionController = new TQSelectionController(this.curator.state).create(this);
    this.relay(this.curator, ChartModelEvents.SELECTION_CHANGED);
    this.init();
  }

  init(): void {
    this.initData();
    this.initState();
  }

  initData(): void {
    this.isCorrupt = true;
    Object.assign(this, new PlotShape(), new PlotStatistics(), new PlotLayout());
  }

  initState(): void {
    Object.assign(this, new PlotSettings());
    this.usesSecondaryAxis = false;
    if (!this.adjustToNiceValuesExplicit) this.usesNiceValues = true;
    this.curator.series = -1;
  }

  /** Lets go of the data. Records and axes that a reader still holds stay as they were. */
  resetData(): void {
    this.initData();
  }

  resetState(): void {
    this.curator.free();
    this.renderContext.free();
    this.initState();
  }

  /** Makes the context as new. */
  reset(): void {
    this.resetData();
    this.resetState();
    this.create();
  }

  free(): void {
    this.reset();
  }

  // Data

  get chartType(): TQChartType {
    return this.type;
  }

  /** Another type drops the data and keeps the settings. */
  set chartType(type: TQChartType) {
    if (type === this.type) return;
    this.resetData();
    this.type = type;
  }

  get memoryAllocationBitMask(): number {
    return MemoryBitMasks.get_chartMask(this.type);
  }

  /** Replaces the data. Afterwards `isCorrupt` tells whether it held a valid value. */
  setData(seriesCount: number, valueCounts: readonly number[], data: ChartValues | null | undefined): void {
    const plot = data && computePlot(this.type, data, valueCounts.slice(0, seriesCount), this);
    if (!plot) {
      this.resetData();
      return;
    }
    Object.assign(this, plot.shape, plot.stats, plot.layout);
    this.dataType = dataTypeOf(this.type);
    this.dataHasBeenInitialized = true;
    this.isCorrupt = false;
    this.curator.updateForDataChange();
  }

  getValueCountForSeries(series: number): number {
    return this.valueCountsPerSeries?.[series] ?? 0;
  }

  getSeriesValueCount(series: number): number {
    return this.getValueCountForSeries(series);
  }

  /** Known for the first twenty series only. */
  seriesHasValidValues(series: number): boolean {
    return this.seriesValidity[series] ?? false;
  }

  getSeriesMinPosition(series: number): number {
    return this.seriesMinPosition?.[series] ?? NaN;
  }

  getSeriesMaxPosition(series: number): number {
    return this.seriesMaxPosition?.[series] ?? NaN;
  }

  getMinValueFromSeries(series: number): number {
    return this.dataMinimumValuePerSeries?.[series] ?? 0;
  }

  getMaxValueFromSeries(series: number): number {
    return this.dataMaximumValuePerSeries?.[series] ?? 0;
  }

  getValueAxisBaselineValue(): number {
    return this.valueAxisBaselineValue;
  }

  getSecondaryValueAxisBaselineValue(): number {
    return this.secondaryValueAxisBaselineValue;
  }

  getValueAxisBaselinePosition(): number {
    return this.valueAxisContext?.getPlotBaselinePosition() ?? NaN;
  }

  getSecondaryValueAxisBaselinePosition(): number {
    return this.secondaryValueAxisContext?.getPlotBaselinePosition() ?? NaN;
  }

  // Queries. Records and positions are answered as they are held: copy what is to be kept.

  /** The record at a place, of whichever kind its series is drawn with. A pie has none. */
  getRecord(series: number, index: number): PlotRecord | undefined {
    return recordsOf(this, series)[index];
  }

  getPlotDataFromIndices(series: number, index: number): TQPlotData {
    return wrapRecord(this.getRecord(series, index));
  }

  getPositionFromSeriesAtIndex(series: number, index: number): TQPoint | null {
    return this.getRecord(series, index)?.pos ?? null;
  }

  /** NaN where there is no value. The axis matters to scatter and bubble charts only. */
  getDataValueFromSeriesAtIndex(series: number, index: number, axis: TQAxis): number {
    return valueAt(this, series, index, axis);
  }

  getClosestPlotData(input: XY): PlotRecord | TQPlotData {
    return nearestOverall(this, input) ?? TQPlotData.PlotDataNull();
  }

  getClosestPlotDataInSeries(input: XY, series: number): PlotRecord | TQPlotData {
    return nearestInSeries(this, input, series) ?? TQPlotData.PlotDataNull();
  }

  getClosestValuePositionFromPositionInSeries(input: XY, series: number): TQPoint {
    return this.getClosestPlotDataInSeries(input, series).pos;
  }

  /** The position at the nearest place that exists. For a pie both coordinates hold the wedge's middle angle. */
  getClosestValuePositionFromIndices(wantedSeries: number, wantedIndex: number): TQPoint {
    const series = TQMathUtil.clampInt(wantedSeries, 0, this.seriesCount - 1);
    const index = TQMathUtil.clampInt(wantedIndex, 0, this.getValueCountForSeries(series) - 1);
    const wedge = this.pieWedgeData?.[series]?.[index];
    if (wedge) return TQPoint.make(wedge.midAngle, wedge.midAngle);
    return this.getPositionFromSeriesAtIndex(series, index) ?? new TQPoint();
  }

  /** Where the target marker of a stacked bar lies; NaN without a target. */
  getTargetValuePosition(): number {
    return targetScale(this, this).positionOf(this.targetValue);
  }

  /** Fills in the extremes of the values from `first` to `last`, for the types that keep them by index. */
  getMinMaxInRange(first: number, last: number, result: { min: number; max: number }): void {
    const extremes = this.dataMinMaxValueIndexed?.slice(Math.max(first, 0), last + 1);
    if (!extremes) return;
    result.min = extremes.reduce((lowest, { min }) => Math.min(lowest, min), Number.MAX_VALUE);
    result.max = extremes.reduce((highest, { max }) => Math.max(highest, max), -Number.MAX_VALUE);
  }

  /** Fills in the selected value and the one that `comparison` sets against it. */
  generateComparisonInfo(current: ComparisonInfo, compared: ComparisonInfo): void {
    const pair = compareSelection(this);
    Object.assign(current, pair[0]);
    Object.assign(compared, pair[1]);
  }

  // Settings

  /** Round tick values, or else ticks spread evenly over the data. */
  get adjustToNiceValues(): boolean {
    return this.usesNiceValues;
  }

  set adjustToNiceValues(value: boolean) {
    this.usesNiceValues = value;
    this.adjustToNiceValuesExplicit = true;
  }

  /** Only lines, areas and combination charts have a secondary value axis. */
  get secondaryValueAxisEnabled(): boolean {
    return this.usesSecondaryAxis && TYPES_WITH_SECONDARY_AXIS.includes(this.type);
  }

  set secondaryValueAxisEnabled(value: boolean) {
    this.usesSecondaryAxis = value && TYPES_WITH_SECONDARY_AXIS.includes(this.type);
  }

  setSecondaryValueAxisEnabled(value: boolean): void {
    this.secondaryValueAxisEnabled = value;
  }

  getSecondaryValueAxisSeriesIndices(): readonly number[] | null {
    return this.secondaryValueAxisSeriesIndices;
  }

  setSecondaryValueAxisSeriesIndices(ascending: readonly number[]): void {
    this.secondaryValueAxisSeriesIndices = [...ascending];
    this.secondaryValueAxisSeriesIndicesLength = ascending.length;
  }

  setSubTotalIndices(ascending: readonly number[], count = ascending.length): void {
    this.subTotalIndices = [...ascending];
    this.subTotalIndicesLength = count;
  }

  isSubTotalIndex(slot: number): boolean {
    return TQMathUtil.binarySearch(slot, this.subTotalIndices);
  }

  getTrendStartIndex(): number {
    return this.trendIndexStart;
  }

  setTrendStartIndex(index: number): void {
    this.trendIndexStart = index;
  }

  getTrendEndIndex(): number {
    return this.trendIndexEnd;
  }

  setTrendEndIndex(index: number): void {
    this.trendIndexEnd = index;
  }

  getTargetValue(): number {
    return this.targetValue;
  }

  setTargetValue(value: number): void {
    this.targetValue = value;
  }

  getExplicitMinValue(): number {
    return this.explicitMinimumValue;
  }

  setExplicitMinValue(value: number): void {
    this.explicitMinimumValue = value;
  }

  getExplicitMaxValue(): number {
    return this.explicitMaximumValue;
  }

  setExplicitMaxValue(value: number): void {
    this.explicitMaximumValue = value;
  }

  getExplicitValueRange(): number {
    this.explicitRange = TQMathUtil.calculateRange(this.explicitMinimumValue, this.explicitMaximumValue);
    return this.explicitRange;
  }

  /** A size of -1 switches the shading off. */
  setPeriodShading(size: number, offset: number): void {
    this.periodShadingSize = size;
    this.periodShadingOffset = offset;
  }

  // Selection. The properties go through the curator, which snaps input and raises the selection event; the methods
  // go through the plain controller. Both work on the same state.

  get selectedSeriesIndex(): number {
    return this.curator.series;
  }

  set selectedSeriesIndex(value: number) {
    this.curator.series = value;
  }

  get selectedValueIndex(): number {
    return this.curator.startIndex;
  }

  set selectedValueIndex(value: number) {
    this.curator.startIndex = value;
  }

  get selectedPosition(): TQPoint {
    return this.curator.startInputPosition;
  }

  set selectedPosition(value: TQPoint) {
    this.curator.startInputPosition = value;
  }

  set selectedValueIndices(indices: readonly [start: number, end: number]) {
    this.curator.selectedValueIndices = indices;
  }

  set inputPositions(positions: readonly [start: TQPoint, end: TQPoint]) {
    this.curator.inputPositions = positions;
  }

  get selectedState(): TQSelectedState {
    return this.curator.selectedState;
  }

  get selectionClosure(): TQSelectionClosure {
    return this.selectionController.getSelectionClosure();
  }

  updateSelection(): void {
    this.curator.updateSelection();
  }

  setInputPositions(start: TQPoint, end: TQPoint): void {
    this.curator.setInputPositions(start, end);
  }

  getSelectedSeriesIndex(): number {
    return this.selectionController.getSeries();
  }

  setSelectedSeriesIndex(series: number): void {
    this.selectionController.setSeries(series);
  }

  getSelectedValueIndex(): number {
    return this.selectionController.getStartIndex();
  }

  setSelectedValueIndex(index: number): void {
    this.selectionController.setStartIndex(index);
  }

  getSelectedPosition(): TQPoint {
    return this.selectionController.getStartPosition();
  }

  setSelectedPosition(input: TQPoint): void {
    this.selectionController.setStartInputPosition(input);
  }

  getSelectedEndValueIndex(): number {
    return this.secondarySelectedDataIndex;
  }

  setSelectedEndValueIndex(index: number): void {
    this.secondarySelectedDataIndex = index;
  }

  getSelectedEndValuePosition(): XY | null {
    return this.selectedEndValuePosition;
  }

  setSelectedEndValuePosition(position: XY | null): void {
    this.selectedEndValuePosition = position;
  }

  protected override onGeometryChanged(): void {
    this.curator.updateForLayoutChange();
  }
}
