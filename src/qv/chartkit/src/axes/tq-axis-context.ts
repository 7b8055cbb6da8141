import type { TQAxisType } from 'qv/chartkit/include/axes/tq-axis-type';
import { extended } from 'qv/chartkit/src/axes/axis-ticks';
import type { TickWeights } from 'qv/chartkit/src/axes/tick-search';
import { baselineOf, scaleOf, type ValueRange } from 'qv/chartkit/src/axes/value-range';

const NICE_STEPS = [1, 5, 2, 2.5, 4, 3];
const TICK_WEIGHTS: TickWeights = [1, 0.05, 0.5];
const NO_RANGE: ValueRange = [0, 0];

function measure(range: ValueRange): [minimum: number, maximum: number, extent: number, scale: number] {
  return [range[0], range[1], range[1] - range[0], scaleOf(range)];
}

/**
 * One axis: the range of its data, the range of its ticks, and the range that is mapped onto the plot area from 0
 * to 1. The tick arrays are replaced whenever the ticks are, so readers must not keep them.
 */
export class TQAxisContext {
  dataMinimum = 0;
  dataMaximum = 0;
  dataRange = 0;
  dataScale = 0;
  tickMinimum = 0;
  tickMaximum = 0;
  tickRange = 0;
  tickScale = 0;
  plotMinimum = 0;
  plotMaximum = 0;
  plotRange = 0;
  plotScale = 0;
  tickStepSize = 0;
  tickCount = 0;
  tickValues: number[] | null = null;
  tickPositions: number[] | null = null;
  /** As of the last call of a baseline operation. */
  plotBaselineValue = 0;
  plotBaselinePosition = 0;

  constructor(readonly axisType: TQAxisType | null) {
    if (axisType === undefined) {
      throw new TypeError('TQAxisContext: axisType parameter must be of type qv.charts.core.axes.AxisType.');
    }
  }

  /** `onlyLoose` demands ticks that enclose the data; `pad` leaves room beyond data that does not straddle zero. */
  createTicks(
    min: number,
    max: number,
    targetCount: number,
    onlyLoose: boolean,
    pad: boolean,
    adjustToNiceValues: boolean,
  ): void {
    this.reset();
    extended(
      this,
      min,
      max,
      targetCount,
      NICE_STEPS,
      onlyLoose,
      pad,
      TICK_WEIGHTS,
      NICE_STEPS.length,
      adjustToNiceValues,
    );
  }

  /** Starts new, empty tick arrays; none for a count of 0. */
  createTickValuesAndPositionsWithSize(count: number): void {
    this.tickCount = count;
    this.tickValues = count > 0 ? [] : null;
    this.tickPositions = count > 0 ? [] : null;
  }

  setRanges({ data, tick, plot }: Record<'data' | 'tick' | 'plot', ValueRange>): void {
    [this.dataMinimum, this.dataMaximum, this.dataRange, this.dataScale] = measure(data);
    [this.tickMinimum, this.tickMaximum, this.tickRange, this.tickScale] = measure(tick);
    [this.plotMinimum, this.plotMaximum, this.plotRange, this.plotScale] = measure(plot);
  }

  setTicks(count: number, valueOfTick: (tick: number) => number, positionOfValue: (value: number) => number): void {
    this.createTickValuesAndPositionsWithSize(count);
    for (let tick = 0; tick < count; tick++) {
      const value = valueOfTick(tick);
      this.tickValues?.push(value);
      this.tickPositions?.push(positionOfValue(value));
    }
  }

  /** Ticks at even steps, placed on the plot range. */
  setEvenTicks(first: number, step: number, count: number): void {
    this.tickStepSize = step;
    this.setTicks(
      count,
      (tick) => first + step * tick,
      (value) => this.positionOf(value),
    );
  }

  /** Where a value lies on the plot range, from 0 to 1. */
  positionOf(value: number): number {
    return this.plotScale * (value - this.plotMinimum);
  }

  getPlotBaselineValue(): number {
    this.plotBaselineValue = baselineOf([this.plotMinimum, this.plotMaximum]);
    return this.plotBaselineValue;
  }

  getPlotBaselinePosition(): number {
    this.plotBaselinePosition = this.positionOf(this.getPlotBaselineValue());
    return this.plotBaselinePosition;
  }

  reset(): void {
    this.setRanges({ data: NO_RANGE, tick: NO_RANGE, plot: NO_RANGE });
    this.createTickValuesAndPositionsWithSize(0);
    this.tickStepSize = 0;
    this.plotBaselineValue = 0;
    this.plotBaselinePosition = 0;
  }

  free(): void {
    this.reset();
  }
}
