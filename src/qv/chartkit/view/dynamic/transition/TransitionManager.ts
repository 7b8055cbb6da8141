import { isEqual, range } from 'es-toolkit';
import { Container, Graphics } from 'pixi.js-legacy';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { AxisExtrema } from 'qv/chartkit/view/dynamic/axes/AxisExtrema';
import { XAxisPlot } from 'qv/chartkit/view/dynamic/axes/XAxisPlot';
import { YAxisPlot } from 'qv/chartkit/view/dynamic/axes/YAxisPlot';
import type { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { EmptyChartData } from 'qv/chartkit/view/dynamic/data/EmptyChartData';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import type { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import {
  dimensionsOf,
  hasAxes,
  secondarySeriesOf,
  seriesTypesOf,
} from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';
import type { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { AreaPlot } from 'qv/chartkit/view/dynamic/series/AreaPlot';
import { ColumnPlot } from 'qv/chartkit/view/dynamic/series/ColumnPlot';
import { DatabarPlot } from 'qv/chartkit/view/dynamic/series/DatabarPlot';
import { EllipsePlot } from 'qv/chartkit/view/dynamic/series/EllipsePlot';
import { LinePlot } from 'qv/chartkit/view/dynamic/series/LinePlot';
import { PiePlot } from 'qv/chartkit/view/dynamic/series/PiePlot';
import type { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import { StackedColumnPlot } from 'qv/chartkit/view/dynamic/series/StackedColumnPlot';
import { WaterfallPlot } from 'qv/chartkit/view/dynamic/series/WaterfallPlot';
import type { ChartState, Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { Tween } from 'qv/chartkit/view/dynamic/transition/Tween';
import { fillBox, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';

const WANTED_TICKS = 4;
const NO_DATA = new EmptyChartData();

const emptied = (state: ChartState): ChartState => ({ ...state, data: NO_DATA });

/** The part of a definition that the axes are built on. */
function layoutOf(chartDef: ChartDef) {
  const { chartType, styleDef: style } = chartDef;
  return {
    chartType,
    seriesTypes: [...seriesTypesOf(chartDef)],
    secondarySeries: secondarySeriesOf(chartType, chartDef.secondaryAxisSeriesIndices),
    padding: [style.plotPaddingTop, style.plotPaddingRight, style.plotPaddingBottom, style.plotPaddingLeft],
  };
}

/** How many columns stand side by side in a category. A whole stack counts as one. */
function columnsPerCategory({ data, seriesTypes }: ChartState): number {
  const types = seriesTypes.slice(0, data.seriesCount);
  const stacks = types.includes(SeriesType.StackedColumn) || types.includes(SeriesType.Waterfall) ? 1 : 0;
  return Math.max(stacks, types.filter((type) => type === SeriesType.Column).length);
}

/** Draws a dynamic chart, at whatever point it has reached between its previous state and its new one. */
export class TransitionManager {
  transitionsEnabled = true;
  readonly tween: Tween;

  /** The state that is being left, and the one that is shown or being reached. */
  from: ChartState;
  to: ChartState;

  // The chart's rectangle and its plot frame, as of the last `primeTransition`.
  _x = 0;
  _y = 0;
  _width = 1;
  _height = 1;
  _plotX = 0;
  _plotY = 0;
  _plotWidth = 1;
  _plotHeight = 1;

  readonly _selectionOverlay = new Graphics();
  /** Only in a combo chart, to keep its lines above the mark of a selected column. */
  _plotOverlay?: Graphics;
  readonly _labelOverlay = new Container();

  readonly _toXAxis: Axis = new Axis(this, Axis.X);
  readonly _toYAxis: Axis = new Axis(this, Axis.Y);
  readonly _toZAxis: Axis = new Axis(this, Axis.Z);
  private readonly _fromXAxis: Axis = new Axis(this, Axis.X);
  private readonly _fromYAxis: Axis = new Axis(this, Axis.Y);
  private readonly _fromZAxis: Axis = new Axis(this, Axis.Z);

  private readonly _xAxisPlot: XAxisPlot = new XAxisPlot(this);
  private readonly _yAxisPlot: YAxisPlot = new YAxisPlot(this);
  readonly _ellipsePlot: EllipsePlot = new EllipsePlot(this);
  readonly _piePlot: PiePlot = new PiePlot(this);
  private readonly _databarPlot: DatabarPlot = new DatabarPlot(this);
  private readonly plots: Partial<Record<SeriesType, SeriesPlot>> = {
    [SeriesType.Line]: new LinePlot(this),
    [SeriesType.Area]: new AreaPlot(this),
    [SeriesType.Column]: new ColumnPlot(this),
    [SeriesType.StackedColumn]: new StackedColumnPlot(this),
    [SeriesType.Waterfall]: new WaterfallPlot(this),
    [SeriesType.SingleBar]: this._databarPlot,
    [SeriesType.SingleBarTarget]: this._databarPlot,
    [SeriesType.Ellipse]: this._ellipsePlot,
    [SeriesType.Wedge]: this._piePlot,
  } satisfies Record<Exclude<SeriesType, SeriesType.Undefined>, SeriesPlot>;

  /** Whether the transition under way is a cross-fade between a data bar and its labels. */
  _fadingDataBarLabels = false;
  private _dataBarLabelOn = false;
  private primedLayout: ReturnType<typeof layoutOf>;

  constructor(readonly _dynamicChart: DynamicChart) {
    _dynamicChart.addChild(this._selectionOverlay, this._labelOverlay);
    this.primedLayout = layoutOf(this._chartDef);
    this.from = this.to = this.stateFor(NO_DATA);
    this.tween = new Tween(0, 1, _dynamicChart.transitionDuration);
    this.tween.updatedCallback = () => _dynamicChart.redraw();
  }

  get _chartDef(): ChartDef {
    return this._dynamicChart.chartDef;
  }

  get styleDef(): ChartStyleDef {
    return this._chartDef.styleDef;
  }

  get _toValueCount(): number {
    return this.to.data.maxSeriesLength;
  }

  get tweening(): boolean {
    return this.tween.tweening;
  }

  get progress(): number {
    return this.tween.progress;
  }

  get regress(): number {
    return this.tween.regress;
  }

  /** Whether anything moves by itself. */
  get isAnimating(): boolean {
    return this.tweening || this._piePlot.pieChartSpinner.rotating;
  }

  /** Whether the axes of the last `primeTransition` suit the chart's present definition. */
  get fitsDefinition(): boolean {
    return isEqual(this.primedLayout, layoutOf(this._chartDef));
  }

  get selectedSeries(): number | undefined {
    return this._dynamicChart.selectionHandler?.selection?.[0]?.seriesIndex;
  }

  get dataBarLabelOn(): boolean {
    return this._dataBarLabelOn;
  }

  set dataBarLabelOn(on: boolean) {
    this._fadingDataBarLabels ||= on !== this._dataBarLabelOn;
    this._dataBarLabelOn = on;
  }

  /** How far the axes have come between `from` and `to`. */
  get morph(): Morph {
    const { from, to, tweening, progress } = this;
    return tweening ? { from, to, progress } : { from: to, to, progress: 1 };
  }

  /** The same for a series. One that is `entering` or `leaving` is drawn on the axes of the state with its values. */
  morphOf(entering: boolean, leaving: boolean): Morph {
    const { from, to, progress } = this.morph;
    if (from === to) return this.morph;
    if (entering) return { from: emptied(to), to, progress };
    return { from, to: leaving || !to.data.isValid() ? emptied(from) : to, progress };
  }

  /** The same for a series in the plot of its new type, where it is entering if its type has changed. */
  morphOfSeries(series: number): Morph {
    return this.morphOf(this.changesType(series), false);
  }

  /** Makes the state that is shown `from`, and the new data `to`. A tween that is running goes on between these two. */
  primeTransition(data: IChartData, adjustedRange: boolean): void {
    const previous = this.to.data.isValid() ? this.keep(this.to) : undefined;
    this.primedLayout = layoutOf(this._chartDef);
    this.to = this.stateFor(data);
    this.measureFrame();
    this.defineAxes(adjustedRange);
    // What leaves must lie on the plot as well, whose margins may have changed.
    previous?.xAxis.stretchTo(this.to.xAxis.size);
    this.from = previous ?? emptied(this.keep(this.to));

    this.providePlotOverlay(this.to.chartType === ChartType.Combo);
    if (this.to.chartType !== ChartType.Pie) this._piePlot.pieChartSpinner.stopSpin();
    this.startTransition();
  }

  startTransition(): void {
    if (this.transitionsEnabled && !this.tweening) this.tween.start();
  }

  drawChart(): void {
    const chart = this._dynamicChart.clear();
    this._plotOverlay?.clear();
    for (const plot of this.allPlots) plot.clear();

    const background = { x: this._x, y: this._y, width: this._width, height: this._height };
    fillBox(chart, background, paintOf(this.styleDef.backgroundColor));
    if (this.hasRoom) {
      if (hasAxes(this.to.chartType)) {
        this._xAxisPlot.draw();
        this._yAxisPlot.draw();
        this._xAxisPlot.drawBaseline();
      }
      this.drawSeries();
    }
    this.drawSelectionAdornments();
    this._fadingDataBarLabels &&= this.tweening;
  }

  drawSelectionAdornments(): void {
    this._selectionOverlay.clear();
    const { chartType, data, seriesTypes } = this.to;
    if (!this.hasRoom || !hasAxes(chartType) || !data.isValid()) return;
    for (const entry of this._dynamicChart.selectionHandler?.selection ?? []) {
      if (!data.isValidSeries(entry.seriesIndex)) continue;
      this.pinToValues(entry);
      this.plots[seriesTypes[entry.seriesIndex]]?.drawAdornments(entry);
    }
  }

  /** Moves an entry's touch positions onto its values. Columns have no crosshair, and need none. */
  pinToValues(entry: SeriesSelection): void {
    const plot = this.plots[this.to.seriesTypes[entry.seriesIndex]];
    entry.touchPositions =
      plot instanceof ColumnPlot ? undefined : plot?.getPointsForSeriesSelection(entry, this.to.data, true);
  }

  /** A debugging aid: the chart's rectangle in yellow, its plot frame in cyan and its origin in magenta. */
  debugDrawOriginBoundsAndPlotFrame(): void {
    const { _dynamicChart: chart, _x: x, _y: y } = this;
    chart.lineStyle(1, 0xffff00).drawRect(x, y, this._width, this._height);
    chart.lineStyle(1, 0x00ffff).drawRect(this._plotX, this._plotY, this._plotWidth, this._plotHeight);
    chart
      .lineStyle(1, 0xff00ff)
      .moveTo(x - 2, y)
      .lineTo(x + 2, y)
      .moveTo(x, y - 2)
      .lineTo(x, y + 2)
      .lineStyle(0);
  }

  destroy(): void {
    this.tween.destroy();
    for (const plot of this.allPlots) plot.destroy();
    this.providePlotOverlay(false);
    this._selectionOverlay.destroy();
    this._labelOverlay.destroy();
    this.from = this.to = emptied(this.to);
  }

  private get allPlots(): Pick<SeriesPlot, 'clear' | 'destroy'>[] {
    return [this._xAxisPlot, this._yAxisPlot, ...new Set(Object.values(this.plots))];
  }

  /** A chart may get its data before its size. */
  private get hasRoom(): boolean {
    return this._toXAxis.size > 0 && this._toYAxis.size > 0;
  }

  private stateFor(data: IChartData): ChartState {
    const { chartType, secondarySeries } = this.primedLayout;
    const seriesTypes = [...seriesTypesOf(this._chartDef, data.seriesCount)];
    // A recycled chart may get its new definition while it still holds the data of another kind of chart.
    const isDrawable = data.seriesCount > 0 && data.dimensions >= dimensionsOf(chartType);
    const axes = { xAxis: this._toXAxis, yAxis: this._toYAxis, zAxis: this._toZAxis };
    return { data: isDrawable ? data : NO_DATA, chartType, seriesTypes, secondarySeries, ...axes };
  }

  /** A copy with axes of its own, since the present ones are about to be defined anew. */
  private keep(state: ChartState): ChartState {
    return {
      ...state,
      xAxis: this._fromXAxis.copy(state.xAxis),
      yAxis: this._fromYAxis.copy(state.yAxis),
      zAxis: this._fromZAxis.copy(state.zAxis),
    };
  }

  private measureFrame(): void {
    const [top, right, bottom, left] = this.primedLayout.padding;
    ({ x: this._x, y: this._y, width: this._width, height: this._height } = this._dynamicChart);
    this._plotX = this._x + left;
    this._plotY = this._y + top;
    this._plotWidth = this._width - left - right;
    this._plotHeight = this._height - top - bottom;
  }

  private defineAxes(adjustedRange: boolean): void {
    const { data, chartType, secondarySeries, xAxis, yAxis, zAxis } = this.to;
    const define = (axis: Axis, size: number, columns = 0) => {
      const { min, max } = AxisExtrema.getExtrema(
        data,
        chartType,
        axis,
        adjustedRange,
        axis !== zAxis,
        secondarySeries,
      );
      axis.define(min, max, WANTED_TICKS, size, 0, 0, columns);
    };
    const isBar = chartType === ChartType.DataBar;
    const isDual = secondarySeries.length > 0;

    define(yAxis, isBar ? this._plotWidth : this._plotHeight);
    zAxis._setDimensionForDualAxis(isDual ? Axis.Y : Axis.Z);
    if (isDual) define(zAxis, this._plotHeight);
    if (hasAxes(chartType)) this.widenMargins();
    define(xAxis, isBar ? this._plotHeight : this._plotWidth, columnsPerCategory(this.to));
    if (chartType === ChartType.Bubble) define(zAxis, Math.min(this._plotWidth, this._plotHeight));
  }

  /** Leaves the scales what their labels need, once these are known. */
  private widenMargins(): void {
    const [, paddingRight, , paddingLeft] = this.primedLayout.padding;
    const [left, right] = this._yAxisPlot.marginsFor(paddingLeft, paddingRight);
    this._plotX = this._x + left;
    this._plotWidth = this._width - left - right;
  }

  private providePlotOverlay(wanted: boolean): void {
    const chart = this._dynamicChart;
    if (wanted) {
      this._plotOverlay ??= chart.addChildAt(new Graphics(), chart.getChildIndex(this._labelOverlay));
    } else {
      this._plotOverlay?.destroy();
      this._plotOverlay = undefined;
    }
  }

  private changesType(series: number): boolean {
    const { from, to } = this.morph;
    return from.seriesTypes[series] !== to.seriesTypes[series];
  }

  /** The selected series comes last, and so lies on top. */
  private drawSeries(): void {
    const { from, to } = this.morph;
    const onTop = to.chartType === ChartType.StackedColumn ? undefined : this.selectedSeries;
    const order = range(Math.max(from.data.seriesCount, to.data.seriesCount)).sort(
      (a, b) => Number(a === onTop) - Number(b === onTop),
    );
    const drawn = new Set<SeriesPlot>();
    const draw = (type: SeriesType, series: number, incoming: boolean) => {
      const plot = this.plots[type];
      if (!plot || (plot.drawsOnce && drawn.has(plot))) return;
      drawn.add(plot);
      plot.draw(series, this.changesType(series), incoming);
    };
    for (const series of order) {
      draw(to.seriesTypes[series], series, true);
      if (this.changesType(series) && hasAxes(from.chartType)) draw(from.seriesTypes[series], series, false);
    }
  }
}
