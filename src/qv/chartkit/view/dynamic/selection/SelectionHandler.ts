import type { IPointData } from 'pixi.js-legacy';
import type { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { seriesTypesOf, totalColumnsOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import type { ISelectionHandler, SelectionCallback } from 'qv/chartkit/view/dynamic/selection/ISelectionHandler';
import { type ChartSelection, SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';

/** The method that answers each gesture. */
export const GESTURE_HOOKS = {
  [Gesture.TouchDown]: 'touchDown',
  [Gesture.TouchUp]: 'touchUp',
  [Gesture.Tap]: 'tap',
  [Gesture.Drag]: 'drag',
  [Gesture.Swipe]: 'swipe',
} as const;

/** The index that an offset picks among `count`. A negative offset counts from the end. */
function indexAt(offset: number, count: number): number {
  return Math.max(0, offset < 0 ? count + offset : Math.min(offset, count - 1));
}

/**
 * Keeps a selection across changes of data: the user's own choice, else one that a caller restored, else the default.
 * Subclasses say what touches select, through the five gesture hooks or by replacing `updateSelectionWithTouches`.
 */
export abstract class SelectionHandler implements ISelectionHandler {
  static readonly _alertMsg =
    'This method is abstract and must be overridden. Extend SelectionHandler and implement ISelectionHandler logic.';

  /** Set by `stepSeries`, for the chart's owner to clear. */
  seriesStepped = false;

  /** Whether the user has ever chosen a selection. */
  protected _touched = false;
  protected _selection: ChartSelection;
  private _explicitSelection: ChartSelection;
  private _selectionCallback?: SelectionCallback;
  private _seriesOffset = Number.NaN;
  private _valueOffset = Number.NaN;

  constructor(private _chart?: DynamicChart) {}

  get chart(): DynamicChart | undefined {
    return this._chart;
  }

  set chart(chart: DynamicChart | undefined) {
    this._chart = chart;
    this.invalidateSelection();
  }

  get selection(): ChartSelection {
    return this._selection;
  }

  set selection(selection: ChartSelection | null) {
    this.setSelection(selection);
  }

  get selectionCallback(): SelectionCallback | undefined {
    return this._selectionCallback;
  }

  set selectionCallback(callback: SelectionCallback | undefined) {
    this._selectionCallback = callback;
    this.invalidateSelection();
  }

  /** The series of the default selection; the first when NaN. */
  get seriesOffset(): number {
    return this._seriesOffset;
  }

  set seriesOffset(offset: number) {
    this.setSelectionOffsets(offset, this._valueOffset);
  }

  /** The value of the default selection; the last when NaN. */
  get valueOffset(): number {
    return this._valueOffset;
  }

  set valueOffset(offset: number) {
    this.setSelectionOffsets(this._seriesOffset, offset);
  }

  /** Negative offsets count from the end. */
  setSelectionOffsets(seriesOffset = 0, valueOffset = 0): void {
    this._seriesOffset = seriesOffset;
    this._valueOffset = valueOffset;
    this.invalidateSelection();
  }

  invalidateSelection(): void {
    this._chart?.invalidateSelection();
  }

  getDefaultSelection(): ChartSelection {
    return this.defaultSelectionIn(indexAt(this._seriesOffset || 0, this._chart?.data.seriesCount ?? 0));
  }

  /** Without a selection it selects the default. While the chart has nothing to draw, it does nothing. */
  setSelection(selection?: ChartSelection | null): ChartSelection {
    return this._chart?.data.isValid() ? this.select(selection ?? this.getDefaultSelection()) : undefined;
  }

  /** Restores a selection, which then outlasts changes of data until the user chooses another. */
  setExplicitSelection(selection: ChartSelection): ChartSelection {
    this._explicitSelection = selection;
    return this.setSelection(selection);
  }

  updateSelectionForDataChange(): void {
    const kept = this._touched ? this._selection : this._explicitSelection;
    this.select(kept?.every((entry) => this.fitsData(entry)) ? this.setSelection(kept) : this.getDefaultSelection());
  }

  updateSelectionWithTouches(points: IPointData[], gesture: Gesture): ChartSelection {
    this._touched = true;
    return this.setSelection(this[GESTURE_HOOKS[gesture] ?? 'tap'](points));
  }

  updateSelectionWithGesture(gesture: Gesture): ChartSelection {
    this._touched = true;
    return this.setSelection(this[GESTURE_HOOKS[gesture] ?? 'tap']());
  }

  /** Moves on to the same value of the next series, or of the first after the last. */
  stepSeries(): ChartSelection {
    const entry = this._selection?.[0];
    const { drawnSeriesCount } = this;
    if (!entry || drawnSeriesCount === 0) return this._selection;
    // Changed in place, so that an explicit selection follows the step.
    entry.seriesIndex = (entry.seriesIndex + 1) % drawnSeriesCount;
    this.seriesStepped = true;
    return this.select([entry]);
  }

  touchDown(_points?: IPointData[]): ChartSelection {
    throw new Error(SelectionHandler._alertMsg);
  }

  touchUp(_points?: IPointData[]): ChartSelection {
    throw new Error(SelectionHandler._alertMsg);
  }

  tap(_points?: IPointData[]): ChartSelection {
    throw new Error(SelectionHandler._alertMsg);
  }

  drag(_points?: IPointData[]): ChartSelection {
    throw new Error(SelectionHandler._alertMsg);
  }

  swipe(_points?: IPointData[]): ChartSelection {
    throw new Error(SelectionHandler._alertMsg);
  }

  destroy(): void {
    for (const entry of new Set([this._explicitSelection, this._selection].flat())) entry?.destroy();
    this._chart = this._selection = this._explicitSelection = this._selectionCallback = undefined;
  }

  /** A chart draws only the series that its definition has a type for. */
  protected get drawnSeriesCount(): number {
    const { chartDef, data } = this._chart ?? {};
    return chartDef && data ? Math.min(data.seriesCount, seriesTypesOf(chartDef, data.seriesCount).length) : 0;
  }

  /** Takes a selection as it is, and has it drawn. */
  protected select(selection: ChartSelection): ChartSelection {
    this._selection = selection;
    this.invalidateSelection();
    return selection;
  }

  /** The value that `valueOffset` picks in a series. */
  protected defaultSelectionIn(series: number): ChartSelection {
    const data = this._chart?.data;
    if (!data?.isValid()) return undefined;
    const offset = Number.isNaN(this._valueOffset) ? -1 : this._valueOffset;
    return [new SeriesSelection(series, [indexAt(offset, data.seriesLength(series))])];
  }

  /** Data with nothing to draw rules out no selection: the user's choice should outlast an empty filter. */
  private fitsData({ seriesIndex, valueIndices }: SeriesSelection): boolean {
    if (!this._chart?.data.isValid()) return true;
    const { data, chartDef } = this._chart;
    if (seriesIndex < 0 || !data.isValidSeries(seriesIndex)) return false;
    const columnCount = data.seriesLength(seriesIndex) + totalColumnsOf(chartDef.chartType, data);
    return valueIndices.every((index) => index >= 0 && index < columnCount);
  }
}
