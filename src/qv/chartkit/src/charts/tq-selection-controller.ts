/*
 * Turns a change of series, index or input point into one consistent selection. The setters write
 * into the shared `state`, which flags what changed, and those for series, indices and input
 * points then run `commitSelection`. That derives indices from input points and positions from
 * indices, calls the closure's callback and resets the flags. Call `create` first, since the
 * lookups need its chart context.
 */
import type { TQPoint } from 'qv/chartkit/data/tq-point';
import type { TQSelectedState } from 'qv/chartkit/data/tq-selected-state';
import { TQSelectionChange as Change } from 'qv/chartkit/data/tq-selection-change';
import { TQSelectionClosure } from 'qv/chartkit/data/tq-selection-closure';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';

/** The curator's plain sibling: every change commits at once, with no clamping, no rule by chart type and no event. */
export class TQSelectionController {
  chartContext: TQContext | null = null;
  selectionClosure = new TQSelectionClosure();

  constructor(public state: TQSelectedState) {}

  create(chartContext: TQContext): this {
    this.chartContext = chartContext;
    this.init();
    return this;
  }

  init(): void {
    // A new closure drops a callback set earlier, so fetch the closure and register only after
    // `create`.
    this.selectionClosure = new TQSelectionClosure();
    this.initFlags();
  }

  initFlags(): void {
    this.state.change = Change.STALE;
  }

  free(): void {
    this.chartContext = null;
  }

  getSelectionClosure(): TQSelectionClosure {
    return this.selectionClosure;
  }

  getSeries(): number {
    return this.state.series;
  }

  setSeries(series: number): void {
    if (this.state.changeIndex('series', series)) this.commitSelection();
  }

  getStartIndex(): number {
    return this.state.startIndex;
  }

  setStartIndex(index: number): void {
    // The private setter only records the index; the flag then decides on the commit.
    // `commitSelection` uses the private setter too, because this one would start a commit inside
    // a commit.
    this.setStartIndexPrivate(index);
    if (this.state.hasChange(Change.START_INDEX_CHANGED)) this.commitSelection();
  }

  getEndIndex(): number {
    return this.state.endIndex;
  }

  setEndIndex(index: number): void {
    this.setEndIndexPrivate(index);
    if (this.state.hasChange(Change.END_INDEX_CHANGED)) this.commitSelection();
  }

  getStartInputPosition(): TQPoint {
    return this.state.startInputPosition;
  }

  setStartInputPosition(point: TQPoint): void {
    if (this.state.changePoint('startInputPosition', point)) this.commitSelection();
  }

  getEndInputPosition(): TQPoint {
    return this.state.endInputPosition;
  }

  setEndInputPosition(point: TQPoint): void {
    if (this.state.changePoint('endInputPosition', point)) this.commitSelection();
  }

  getStartPosition(): TQPoint {
    return this.state.startPosition;
  }

  setStartPosition(point: TQPoint): void {
    // Recorded without a commit, so this call does not run the callback.
    this.state.changePoint('startPosition', point);
  }

  getEndPosition(): TQPoint {
    return this.state.endPosition;
  }

  setEndPosition(point: TQPoint): void {
    this.state.changePoint('endPosition', point);
  }

  commitSelection(): void {
    const { state, chartContext } = this;
    // Without a context the whole chain gives undefined and the index becomes 0.
    const indexNear = (input: TQPoint) => chartContext?.getClosestPlotDataInSeries(input, state.series).index ?? 0;
    // Comes first, because indices of the old series must not outlive it, and invalidating later
    // would wipe those just found from the input points.
    if (state.hasChange(Change.SERIES_CHANGED)) state.invalidateIndices();
    if (state.hasChange(Change.START_INPUT_CHANGED)) this.setStartIndexPrivate(indexNear(state.startInputPosition));
    if (state.hasChange(Change.END_INPUT_CHANGED)) this.setEndIndexPrivate(indexNear(state.endInputPosition));
    state.refreshPositions((index) => chartContext?.getPositionFromSeriesAtIndex(state.series, index));
    // The flags are still set here, so the callback can read from `state` what changed.
    if (state.hasChange(Change.ALL_SELECTIONS)) this.selectionClosure.selectionCallback?.(this);
    this.initFlags();
  }

  private setStartIndexPrivate(index: number): void {
    this.state.changeIndex('startIndex', index);
  }

  private setEndIndexPrivate(index: number): void {
    this.state.changeIndex('endIndex', index);
  }
}
