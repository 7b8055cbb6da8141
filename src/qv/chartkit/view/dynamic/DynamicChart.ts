import { Graphics, Rectangle } from 'pixi.js-legacy';
import { ChartInput } from 'qv/chartkit/view/dynamic/chart-input';
import { EmptyChartData } from 'qv/chartkit/view/dynamic/data/EmptyChartData';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import type { ValueColorCallback } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { seriesTypesOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import type { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import type { ISelectionHandler } from 'qv/chartkit/view/dynamic/selection/ISelectionHandler';
import { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';
import { DynamicChartDataUtil } from 'qv/chartkit/view/dynamic/utils/chart-data-util';
import type { Renderer } from 'qv/display/renderer';

declare global {
  namespace GlobalMixins {
    interface DisplayObjectEvents {
      renderComplete: [];
    }
  }
}

type Change = 'chartDef' | 'data' | 'layout' | 'selectionHandler' | 'selection' | 'dataBarLabel';

/**
 * A chart that animates from one set of data to the next and turns touches into a selection. Assignments only note
 * what changed; one pass on the next frame takes them all up.
 *
 * `x`, `y`, `width` and `height` are the rectangle that the chart fills in its own coordinates. It is moved by `position`.
 */
export class DynamicChart extends Graphics {
  static readonly DEFAULT_TRANSITION_DURATION = 500;
  /** Raised after each pass that leaves the chart at rest. */
  static readonly RENDER_COMPLETE = 'renderComplete';

  readonly transitionManager: TransitionManager;

  private readonly input = new ChartInput(this);
  private readonly rectangle = new Rectangle();
  private _data: IChartData = new EmptyChartData();
  private _selectionHandler?: ISelectionHandler;
  private _adjustedAxisRange = false;
  private _autoCacheAsBitmap = false;
  private _barValueLabelColorCallback?: ValueColorCallback | null;
  private _barTargetLabelColorCallback?: ValueColorCallback | null;

  private readonly changes = new Set<Change>();
  private _drawChart = false;
  private _drawSelection = false;
  private _invalid = false;
  private _lastSeriesIndex = -1;
  private frameRequest = 0;

  /**
   * The chart owns the definition and its selection handler from now on.
   * @param transitionDuration in milliseconds; read once.
   */
  constructor(
    private _chartDef: ChartDef,
    private renderer?: Renderer | null,
    public transitionDuration: number = DynamicChart.DEFAULT_TRANSITION_DURATION,
  ) {
    super();
    this.hitArea = this.rectangle;
    this.transitionManager = new TransitionManager(this);
    this.selectionHandler = _chartDef.selectionHandler;
    this.note('chartDef');
  }

  get chartDef(): ChartDef {
    return this._chartDef;
  }

  /** Also redraws for the same definition. The selection handler stays. */
  set chartDef(chartDef: ChartDef) {
    this._chartDef = chartDef;
    this.note('chartDef');
  }

  get data(): IChartData {
    return this._data;
  }

  /** Data over the same record and configuration as the present one is ignored. */
  set data(data: IChartData | null | undefined) {
    if (DynamicChartDataUtil.compare(this._data, data)) return;
    this._data = data ?? new EmptyChartData();
    this.note('data');
  }

  override get x(): number {
    return this.rectangle.x;
  }

  override set x(x: number) {
    this.setRectangle('x', x);
  }

  override get y(): number {
    return this.rectangle.y;
  }

  override set y(y: number) {
    this.setRectangle('y', y);
  }

  override get width(): number {
    return this.rectangle.width;
  }

  override set width(width: number) {
    this.setRectangle('width', width);
  }

  override get height(): number {
    return this.rectangle.height;
  }

  override set height(height: number) {
    this.setRectangle('height', height);
  }

  override get interactive(): boolean {
    return this.isInteractive();
  }

  override set interactive(interactive: boolean) {
    this.eventMode = interactive ? 'static' : 'auto';
  }

  get selectionHandler(): ISelectionHandler | undefined {
    return this._selectionHandler;
  }

  /** The chart is interactive while it has one. */
  set selectionHandler(handler: ISelectionHandler | undefined) {
    if (handler === this._selectionHandler) return;
    this._selectionHandler = handler;
    this.interactive = Boolean(handler);
    if (handler) handler.chart = this;
    this.note('selectionHandler');
  }

  /** Whether the axes show their other range: columns without zero, lines with it. */
  get adjustedAxisRange(): boolean {
    return this._adjustedAxisRange;
  }

  set adjustedAxisRange(adjusted: boolean) {
    if (adjusted === this._adjustedAxisRange) return;
    this._adjustedAxisRange = adjusted;
    this.note('layout');
  }

  get transitionsEnabled(): boolean {
    return this.transitionManager.transitionsEnabled;
  }

  set transitionsEnabled(enabled: boolean) {
    this.transitionManager.transitionsEnabled = enabled;
  }

  /** Whether a pass that leaves the chart at rest turns it into a bitmap. */
  get autoCacheAsBitmap(): boolean {
    return this._autoCacheAsBitmap;
  }

  set autoCacheAsBitmap(automatic: boolean) {
    if (automatic === this._autoCacheAsBitmap) return;
    this._autoCacheAsBitmap = automatic;
    this.cacheAsBitmap = automatic && this.isAtRest;
  }

  get barValueLabelColorCallback(): ValueColorCallback | null | undefined {
    return this._barValueLabelColorCallback;
  }

  set barValueLabelColorCallback(callback: ValueColorCallback | null | undefined) {
    this._barValueLabelColorCallback = callback;
    this.redraw();
  }

  get barTargetLabelColorCallback(): ValueColorCallback | null | undefined {
    return this._barTargetLabelColorCallback;
  }

  set barTargetLabelColorCallback(callback: ValueColorCallback | null | undefined) {
    this._barTargetLabelColorCallback = callback;
    this.redraw();
  }

  get view(): HTMLCanvasElement | undefined {
    return this.renderer?.view;
  }

  /** Asks for a pass, which does only what the changes call for. */
  invalidate(): void {
    if (this._invalid || this.destroyed) return;
    this._invalid = true;
    // Requested anew before the renderer requests its own frame, so that the pass comes before the draw.
    cancelAnimationFrame(this.frameRequest);
    this.frameRequest = requestAnimationFrame(() => this.validate());
    this.renderer?.invalidate();
    if (this._autoCacheAsBitmap) this.cacheAsBitmap = false;
  }

  invalidateSelection(): void {
    this.note('selection');
  }

  /** Asks for a pass that draws everything, as is needed when a colour callback would now answer differently. */
  redraw(): void {
    this._drawChart = true;
    this.invalidate();
  }

  updateSelectionWithGesture(gesture: Gesture): void {
    this._selectionHandler?.updateSelectionWithGesture(gesture);
  }

  /** Cross-fades a data bar to its labels, or back. */
  toggleDataBarLabel(on = !this.transitionManager.dataBarLabelOn): void {
    if (on === this.transitionManager.dataBarLabelOn) return;
    this.transitionManager.dataBarLabelOn = on;
    this.note('dataBarLabel');
  }

  /** Runs the pass now. */
  validate(): void {
    if (this.destroyed) return;
    this.commitProperties();
    this._invalid = false;

    const { _drawChart, _drawSelection } = this;
    this._drawChart = this._drawSelection = false;
    if (_drawChart) this.transitionManager.drawChart();
    if (_drawSelection) {
      const handler = this._selectionHandler;
      if (handler?.selection) handler.selectionCallback?.(handler.selection);
      if (this.destroyed) return;
      this.transitionManager.drawSelectionAdornments();
    }

    if (!this.isAtRest) return;
    if (this._autoCacheAsBitmap && !this.cacheAsBitmap) {
      this.cacheAsBitmap = true;
      this.renderer?.invalidate();
    }
    this.emit(DynamicChart.RENDER_COMPLETE);
  }

  /** Takes up the changes, and decides what the pass must draw. */
  commitProperties(): void {
    const { changes, transitionManager: manager } = this;
    if (changes.has('chartDef')) this.commitDefinition();
    if (changes.has('data') || changes.has('layout')) manager.primeTransition(this._data, this._adjustedAxisRange);
    if (changes.has('data') || changes.has('selectionHandler')) this._selectionHandler?.updateSelectionForDataChange();
    if (changes.has('dataBarLabel')) manager.startTransition();
    if (changes.delete('selection')) this.commitSelection();
    this._drawChart ||= changes.size > 0;
    changes.clear();
  }

  override destroy(): void {
    if (this.destroyed) return;
    cancelAnimationFrame(this.frameRequest);
    this.input.destroy();
    this._selectionHandler?.destroy();
    this.transitionManager.destroy();
    this._chartDef.destroy();
    this.renderer = this._selectionHandler = undefined;
    this._data = new EmptyChartData();
    super.destroy();
  }

  /** No pass is due, nothing moves and no finger is selecting. */
  get isAtRest(): boolean {
    return !this._invalid && !this.transitionManager.isAnimating && !this.input.isSelecting;
  }

  private note(change: Change): void {
    this.changes.add(change);
    this.invalidate();
  }

  private setRectangle(side: 'x' | 'y' | 'width' | 'height', value: number): void {
    if (Object.is(value, this.rectangle[side])) return;
    this.rectangle[side] = value;
    this.note('layout');
  }

  private commitDefinition(): void {
    const chartDef = this._chartDef;
    const lacksTypes = chartDef.chartType === ChartType.Custom && !chartDef.seriesTypes?.length;
    chartDef.seriesTypes = seriesTypesOf(chartDef);
    if (lacksTypes) throw new Error('WARNING! If you are using custom chart type you have to define the series types!');
    if (!this.transitionManager.fitsDefinition) this.changes.add('layout');
  }

  /** Another series changes the dimming and perhaps the scale, and another wedge turns the pie. */
  private commitSelection(): void {
    const { selectedSeries = -1 } = this.transitionManager;
    this._drawChart ||= selectedSeries !== this._lastSeriesIndex || this._chartDef.chartType === ChartType.Pie;
    this._lastSeriesIndex = selectedSeries;
    this._drawSelection = true;
  }
}
