import { isEllipseChart, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import { TQSelectedState } from 'qv/chartkit/data/tq-selected-state';
import { TQSelectionChange as Change } from 'qv/chartkit/data/tq-selection-change';
import { TQInputDelegate } from 'qv/chartkit/include/charts/tq-input-delegate';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';

/** Brings a point into the plot area, in place. The null point stays what it is. */
function clampToPlot(point: TQPoint): TQPoint {
  if (TQPoint.isNull(point)) return point;
  point.x = TQMathUtil.clampFloat(point.x, 0, 1);
  point.y = TQMathUtil.clampFloat(point.y, 0, 1);
  return point;
}

/**
 * Keeps a chart's selection and snaps input positions to the nearest plot record. Input commits at once; a series or
 * an index set directly is only flagged, and its position follows at the next commit. It raises `SELECTION_CHANGED`
 * when the start index changes, or on clustered columns the series.
 */
export class TQInputCurator extends ChartEventSource {
  private currentState = new TQSelectedState();
  private delegate = new TQInputDelegate();

  constructor(public chartContext: TQContext | null = null) {
    super();
  }

  static make(chartContext: TQContext): TQInputCurator {
    return new TQInputCurator(chartContext);
  }

  get inputDelegate(): TQInputDelegate {
    return this.delegate;
  }

  get state(): TQSelectedState {
    return this.currentState;
  }

  get selectedState(): TQSelectedState {
    return this.currentState;
  }

  /** Always 0 on a pie or a waterfall. */
  get series(): number {
    if (this.hasSingleSeries) this.state.series = 0;
    return this.state.series;
  }

  set series(series: number) {
    this.setSeries(series);
  }

  setSeries(series: number): void {
    if (this.hasSingleSeries) this.state.series = 0;
    else if (this.state.changeIndex('series', series) && this.isClustered)
      this.trigger(ChartModelEvents.SELECTION_CHANGED);
  }

  get startIndex(): number {
    return this.state.startIndex;
  }

  set startIndex(index: number) {
    if (this.state.changeIndex('startIndex', index)) this.trigger(ChartModelEvents.SELECTION_CHANGED);
  }

  get endIndex(): number {
    return this.state.endIndex;
  }

  set endIndex(index: number) {
    this.state.changeIndex('endIndex', index);
  }

  set selectedValueIndices([start, end]: readonly [start: number, end: number]) {
    this.startIndex = start;
    this.endIndex = end;
    if (this.state.hasChange(Change.INDICES_CHANGED)) this.commitSelection();
  }

  get startInputPosition(): TQPoint {
    return this.state.startInputPosition;
  }

  /** The point is clamped in place and kept. */
  set startInputPosition(point: TQPoint) {
    if (this.state.changePoint('startInputPosition', clampToPlot(point))) this.commitSelection();
  }

  get endInputPosition(): TQPoint {
    return this.state.endInputPosition;
  }

  set endInputPosition(point: TQPoint) {
    if (this.state.changePoint('endInputPosition', clampToPlot(point))) this.commitSelection();
  }

  set inputPositions([start, end]: readonly [start: TQPoint, end: TQPoint]) {
    this.setInputPositions(start, end);
  }

  setInputPositions(start: TQPoint, end: TQPoint): void {
    this.startInputPosition = start;
    this.endInputPosition = end;
  }

  get startPosition(): TQPoint {
    return this.state.startPosition;
  }

  set startPosition(point: TQPoint) {
    this.setStartPosition(point);
  }

  setStartPosition(point: TQPoint): void {
    this.state.changePoint('startPosition', point);
  }

  get endPosition(): TQPoint {
    return this.state.endPosition;
  }

  set endPosition(point: TQPoint) {
    this.setEndPosition(point);
  }

  setEndPosition(point: TQPoint): void {
    this.state.changePoint('endPosition', point);
  }

  /** Takes the positions again from the current plot records. */
  updateSelection(): void {
    if (this.series >= 0) this.state.appendChange(Change.SERIES_CHANGED);
    this.state.invalidateIndices();
    this.commitSelection();
  }

  updateForLayoutChange(): void {
    this.state.appendChange(Change.LAYOUT_CHANGED);
    this.commitSelection();
  }

  updateForDataChange(): void {
    this.state.appendChange(Change.DATA_CHANGED);
    this.commitSelection();
  }

  /** Brings the indices in line with the input and the positions in line with the indices, then tells the delegate. */
  commitSelection(): void {
    const { state, chartContext, delegate } = this;
    if (state.hasChange(Change.INPUT_CHANGED)) this.orderInputs();
    if (state.hasChange(Change.INDICES_CHANGED) && this.startIndex < this.endIndex) {
      [this.startIndex, this.endIndex] = [this.endIndex, this.startIndex];
    }
    if (chartContext) this.snapInputs(chartContext);
    if (state.hasChange(Change.SERIES_CHANGED) && !state.hasChange(Change.INDICES_CHANGED)) state.invalidateIndices();
    state.refreshPositions((index) => chartContext?.getPositionFromSeriesAtIndex(this.series, index));
    if (state.hasChange(Change.ALL_SELECTIONS)) delegate.callback?.call(this, state, delegate.info);
    state.change = Change.STALE;
  }

  /** Lets go of the context, the delegate and the selection. */
  reset(): void {
    this.chartContext = null;
    this.delegate = new TQInputDelegate();
    this.currentState = new TQSelectedState();
  }

  free(): void {
    this.reset();
  }

  private get hasSingleSeries(): boolean {
    const type = this.chartContext?.chartType;
    return type === TQChartType.PIE || type === TQChartType.WATERFALL;
  }

  private get isClustered(): boolean {
    return this.chartContext?.chartType === TQChartType.COLUMN_CLUSTERED;
  }

  /** Makes the left or the only input the start. A null point lies infinitely far to the right. */
  private orderInputs(): void {
    const { startInputPosition: start, endInputPosition: end } = this.state;
    if (!(start.x > end.x)) return;
    this.state.changePoint('startInputPosition', end);
    this.state.changePoint('endInputPosition', start);
  }

  private snapInputs(context: TQContext): void {
    const { state } = this;
    const selectOverAllSeries = (input: TQPoint) => {
      const { series, index } = context.getClosestPlotData(input);
      this.series = series;
      this.startIndex = index;
    };
    const indexNear = (input: TQPoint) => context.getClosestPlotDataInSeries(input, this.series).index;

    if (state.hasChange(Change.START_INPUT_CHANGED)) {
      if (TQPoint.isNull(state.startInputPosition)) this.startIndex = -1;
      else if (this.isClustered) selectOverAllSeries(state.startInputPosition);
      else this.startIndex = indexNear(state.startInputPosition);
    }
    if (state.hasChange(Change.END_INPUT_CHANGED)) {
      if (TQPoint.isNull(state.endInputPosition)) this.endIndex = -1;
      else if (this.isClustered || isEllipseChart(context.chartType)) selectOverAllSeries(state.endInputPosition);
      else this.endIndex = indexNear(state.endInputPosition);
    }
  }
}
