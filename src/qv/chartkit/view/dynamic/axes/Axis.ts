import { clamp } from 'es-toolkit';
import type { IPointData } from 'pixi.js-legacy';
import { type Ticks, WilkinsonsX } from 'qv/chartkit/view/dynamic/axes/WilkinsonsX';
import type { IExtrema } from 'qv/chartkit/view/dynamic/data/i-extrema';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { dimensionsOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { ellipsesOf, radiusOf } from 'qv/chartkit/view/dynamic/series/geometry/ellipses';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';

export type AxisId = typeof Axis.X | typeof Axis.Y | typeof Axis.Z;

export interface AxisDelegate {
  axisDidChange(axis: Axis): void;
}

/** What an axis needs to know of its chart. */
export type AxisOwner = Pick<TransitionManager, 'to' | '_plotX' | '_plotY' | '_plotWidth' | '_toValueCount'>;

/** The gap between two clusters of columns, as a share of a cluster's width. */
const COLUMN_GAP = 0.333;
/** How far into its slot the middle of a cluster's touch area lies. */
const SLOT_TOUCH_CENTRE = COLUMN_GAP * (1 + COLUMN_GAP / 2);
/** A tick this near to 0, in steps, misses it only by rounding. */
const TICK_TOLERANCE = 1e-9;

/** The measures in pixels. */
const LENGTHS = [
  'size',
  'plotScale',
  'plotBaselinePosition',
  'columnIncrement',
  'clusterSize',
  'columnSize',
  'clusterOffset',
] as const;

const tickSearch = WilkinsonsX.base10();

const evenTicks = (min: number, max: number, count: number): Ticks => ({
  min,
  max,
  count,
  step: (max - min) / (count - 1),
});
const scaleOf = (size: number, range: number): number => (range === 0 ? 0 : size / range);

/** Maps values to pixels along one side of the plot frame, and touches back to values. Only the axis sets its members. */
export class Axis {
  static readonly X = 0;
  static readonly Y = 1;
  /** The size of bubbles, or the secondary value axis. */
  static readonly Z = 2;

  /** The length in pixels. */
  size = 0;

  dataMinimum = 0;
  dataMaximum = 0;

  tickMinimum = 0;
  tickMaximum = 0;
  tickCount = 0;
  tickStepSize = 0;

  /** The plot range takes in both the data and the ticks. */
  plotMinimum = 0;
  plotMaximum = 0;
  /** Pixels per unit of value. */
  plotScale = 0;
  plotInsetMin = 0;
  plotInsetMax = 0;
  /** What columns and areas grow from: 0, or the end of the plot range that is nearest to it. */
  plotBaselineValue = 0;
  plotBaselinePosition = 0;

  /** The width of a category's slot: its cluster of columns, and the gap after it. */
  columnIncrement = Number.NaN;
  clusterSize = Number.NaN;
  columnSize = Number.NaN;
  /** From the left of a slot to the middle of its cluster; 0 without columns. */
  clusterOffset = Number.NaN;

  private columnCount = 0;

  /** @param dimension Y measures down from the top; the others measure up from their minimum. */
  constructor(
    private readonly owner: AxisOwner,
    public dimension: AxisId,
    readonly axisDelegate?: AxisDelegate,
  ) {}

  get dataRange(): number {
    return this.dataMaximum - this.dataMinimum;
  }

  get dataScale(): number {
    return scaleOf(this.size, this.dataRange);
  }

  get tickRange(): number {
    return this.tickMaximum - this.tickMinimum;
  }

  get tickScale(): number {
    return scaleOf(this.size, this.tickRange);
  }

  get plotRange(): number {
    return this.plotMaximum - this.plotMinimum;
  }

  get allNegativeValues(): boolean {
    return this.dataMinimum < 0 && this.dataMaximum < 0;
  }

  get allPositiveValues(): boolean {
    return this.dataMinimum >= 0 && this.dataMaximum >= 0;
  }

  get mixedValues(): boolean {
    return !this.allNegativeValues && !this.allPositiveValues;
  }

  /** Lays the axis over a range. An axis of values gets about `tickCount` round ticks, which may widen it. */
  define(min: number, max: number, tickCount: number, size: number, insetMin = 0, insetMax = 0, columnCount = 0): void {
    const showsValues = this.dimension !== Axis.X || dimensionsOf(this.owner.to.chartType) > 1;
    const found = showsValues ? tickSearch.search(min, max, tickCount) : undefined;
    this.plotInsetMin = insetMin;
    this.plotInsetMax = insetMax;
    this.layOutSlots(size, max, columnCount);
    this.setRanges({ min, max }, found?.count ? found : evenTicks(min, max, tickCount));
    this.plotBaselinePosition = this.positionOf(this.plotBaselineValue);
    this.axisDelegate?.axisDidChange(this);
  }

  /**
   * Lays the axis over a range and 0, with exactly `tickCount` ticks. `maxPadding` pixels of room are added above a
   * range that reaches 0, and make one that crosses it symmetric.
   */
  _define(min: number, max: number, tickCount: number, size: number, inset = 0, maxPadding = 0, columnCount = 0): void {
    const padded = maxPadding ? max + (maxPadding * (max - min)) / size : max;
    const reach = Math.max(Math.abs(min), Math.abs(padded));
    const data = maxPadding && min < 0 && max > 0 ? { min: -reach, max: reach } : { min, max };
    const top = min <= 0 && max >= 0 ? padded : Math.max(max, 0);
    const ticks = evenTicks(Math.min(data.min, 0), top, tickCount);
    this.plotInsetMin = this.plotInsetMax = inset;
    this.layOutSlots(size, max, columnCount);
    this.setRanges(data, ticks, ticks);
    this.plotBaselinePosition = this.plotScale * (this.plotMaximum - this.plotBaselineValue);
    this.axisDelegate?.axisDidChange(this);
  }

  /** Takes over another axis's dimension and measures. */
  copy(other: Axis): this {
    const { owner, axisDelegate, columnCount } = this;
    return Object.assign(this, other, { owner, axisDelegate, columnCount });
  }

  /** Takes another length, and all that lies on the axis with it. */
  stretchTo(size: number): void {
    const factor = this.size > 0 ? size / this.size : 1;
    for (const length of LENGTHS) this[length] *= factor;
  }

  _setDimensionForDualAxis(dimension: AxisId): void {
    this.dimension = dimension;
  }

  /** Where a value lies, from the top or the left of the plot frame. */
  positionOf(value: number): number {
    return this.plotScale * (this.dimension === Axis.Y ? this.plotMaximum - value : value - this.plotMinimum);
  }

  /** Where a category's point lies, from the left of the plot frame. */
  categoryPosition(index: number): number {
    return this.clusterOffset + this.plotScale * index;
  }

  tickValue(tick: number): number {
    const value = this.tickMinimum + this.tickStepSize * tick;
    return Math.abs(value) < TICK_TOLERANCE * this.tickStepSize ? 0 : value;
  }

  /** Like the other hit tests, it takes a point in the chart's coordinates. */
  getClosestLineIndexFromPosition(point: IPointData): SeriesSelection {
    const { to, _plotX, _toValueCount } = this.owner;
    const nearest = this.plotScale ? Math.round((point.x - this.clusterOffset - _plotX) / this.plotScale) : 0;
    const index = Math.max(0, Math.min(nearest, _toValueCount - 1));
    return new SeriesSelection(to.data.seriesCount > 0 ? 0 : -1, [index], [point]);
  }

  getClosestColumnIndexFromPosition(point: IPointData): number {
    const x = Math.min(point.x - this.owner._plotX, this.owner._plotWidth);
    return Math.max(0, Math.round(x / this.columnIncrement - SLOT_TOUCH_CENTRE) || 0);
  }

  getClosestColumnIndicesFromPosition(point: IPointData): SeriesSelection {
    const index = this.getClosestColumnIndexFromPosition(point);
    const withinSlot = point.x - this.owner._plotX - this.columnIncrement * index;
    const series = clamp(Math.floor(withinSlot / this.columnSize) || 0, 0, Math.max(0, this.columnCount - 1));
    return new SeriesSelection(series, [index], [point]);
  }

  /** Of two points that are as near, the earlier wins. */
  findClosestPositionIndexFromEllipses(point: IPointData): SeriesSelection {
    const { to, _plotX, _plotY } = this.owner;
    let best = { series: 0, index: 0, distance: Number.POSITIVE_INFINITY };
    for (let series = 0; series < to.data.seriesCount; series++) {
      for (const [index, ellipse] of ellipsesOf(to, series).entries()) {
        if (!ellipse) continue;
        const { x, y, size } = ellipse;
        const radius = to.chartType === ChartType.Bubble ? radiusOf(size) : 0;
        const distance = this.distanceBetweenPointAndEllipse(point.x - _plotX, point.y - _plotY, x, y, radius);
        if (distance < best.distance) best = { series, index, distance };
      }
    }
    return new SeriesSelection(best.series, [best.index], [point]);
  }

  distanceBetweenPoints(x1: number, y1: number, x2: number, y2: number): number {
    return Math.hypot(x2 - x1, y2 - y1);
  }

  /** 0 inside the circle. */
  distanceBetweenPointAndEllipse(x: number, y: number, centreX: number, centreY: number, radius: number): number {
    return Math.max(0, this.distanceBetweenPoints(x, y, centreX, centreY) - radius);
  }

  /** The last slot has no gap, so that its cluster ends with the axis. */
  private layOutSlots(size: number, lastSlot: number, columnCount: number): void {
    this.size = size;
    this.columnCount = columnCount;
    this.columnIncrement = size / (lastSlot + 1 - COLUMN_GAP / (1 + COLUMN_GAP));
    this.clusterSize = columnCount > 0 ? this.columnIncrement / (1 + COLUMN_GAP) : 0;
    this.columnSize = columnCount > 0 ? this.clusterSize / columnCount : 0;
    this.clusterOffset = this.clusterSize / 2;
  }

  private setRanges(
    data: IExtrema,
    ticks: Ticks,
    plot: IExtrema = { min: Math.min(data.min, ticks.min), max: Math.max(data.max, ticks.max) },
  ): void {
    this.dataMinimum = data.min;
    this.dataMaximum = data.max;
    this.tickMinimum = ticks.min;
    this.tickMaximum = ticks.max;
    this.tickCount = ticks.count;
    this.tickStepSize = ticks.step;
    this.plotMinimum = plot.min;
    this.plotMaximum = plot.max;
    this.plotScale = scaleOf(this.size - this.clusterSize, this.plotRange);
    this.plotBaselineValue = clamp(0, plot.min, plot.max);
  }
}
