import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQAxisType } from 'qv/chartkit/include/axes/tq-axis-type';
import { MemoryBitMasks } from 'qv/chartkit/include/charts/memory-bit-masks';
import { MemoryFlags } from 'qv/chartkit/include/charts/memory-flags';
import { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { baselineOf, clampAtZero, type ValueRange, withLimits } from 'qv/chartkit/src/axes/value-range';
import type { PlotInput, PlotLayout } from 'qv/chartkit/src/charts/plot-layout';
import { isSecondarySeries, type PlotOptions } from 'qv/chartkit/src/charts/plot-settings';

const TARGET_TICK_COUNT = 3;

/** The types whose value axis leaves room beyond data that does not straddle zero. */
const PADDED_TYPES: readonly TQChartType[] = [
  TQChartType.BUBBLE,
  TQChartType.SCATTER,
  TQChartType.COLUMN_CLUSTERED,
  TQChartType.COMBO,
  TQChartType.WATERFALL,
];

/** The value axes of a plot. */
export interface ValueAxes {
  primary: TQAxisContext;
  secondary: TQAxisContext | null;
}

/** An axis without ranges or ticks. */
export function emptyAxis(): TQAxisContext {
  return new TQAxisContext(TQAxisType.LINEAR);
}

/** A category axis with the ticks of the given layout. */
export function categoryAxis(input: PlotInput, layOut: (axis: TQAxisContext, count: number) => void): TQAxisContext {
  const axis = emptyAxis();
  layOut(axis, input.slotCount);
  return axis;
}

/** An axis with ticks for a range of numbers. */
export function numericAxis(
  options: PlotOptions,
  [min, max]: ValueRange,
  { onlyLoose = false, pad = false },
): TQAxisContext {
  const axis = emptyAxis();
  axis.createTicks(min, max, TARGET_TICK_COUNT, onlyLoose, pad, options.adjustToNiceValues);
  return axis;
}

/** A range under the explicit limits and the zero clamp of one value axis. */
export function constrain(options: PlotOptions, range: ValueRange, secondary = false): ValueRange {
  const limited = secondary
    ? withLimits(range, [options.secondaryExplicitMinimumValue, options.secondaryExplicitMaximumValue])
    : withLimits(range, [options.explicitMinimumValue, options.explicitMaximumValue]);
  const isClamped = secondary
    ? options.secondaryValueAxisBaselineClampedAtZero
    : options.valueAxisBaselineClampedAtZero;
  return isClamped ? clampAtZero(limited) : limited;
}

/**
 * A value axis for a range, and the baseline value of that range. With `fromBaseline`, ticks enclose a range that does
 * not reach zero, so that the baseline is a tick.
 */
export function calculateRangeProperties(
  input: PlotInput,
  range: ValueRange,
  { fromBaseline = false, secondary = false },
) {
  const shown = constrain(input.options, range, secondary);
  const baselineValue = baselineOf(shown);
  const onlyLoose = fromBaseline && baselineValue !== 0;
  return {
    axis: numericAxis(input.options, shown, { onlyLoose, pad: PADDED_TYPES.includes(input.chartType) }),
    baselineValue,
  };
}

/** The value axes over the extremes of their series. */
export function valueAxes(input: PlotInput, fromBaseline: { primary?: boolean; secondary?: boolean } = {}): ValueAxes {
  const { stats } = input;
  const primaryRange: ValueRange = [stats.dataMinimumValue, stats.dataMaximumValue];
  const secondaryRange: ValueRange = [stats.secondaryDataMinimumValue, stats.secondaryDataMaximumValue];
  return {
    primary: calculateRangeProperties(input, primaryRange, { fromBaseline: fromBaseline.primary }).axis,
    secondary: input.options.secondaryValueAxisEnabled
      ? calculateRangeProperties(input, secondaryRange, { fromBaseline: fromBaseline.secondary, secondary: true }).axis
      : null,
  };
}

/** The axis on which a series is measured. */
export function axisOfSeries(input: PlotInput, axes: ValueAxes, series: number): TQAxisContext {
  return axes.secondary && isSecondarySeries(input.options, series) ? axes.secondary : axes.primary;
}

/** The parts of a layout that follow from its value axes. */
export function valueAxisLayout(input: PlotInput, axes: ValueAxes): Partial<PlotLayout> {
  const { primary, secondary } = axes;
  const mask = MemoryBitMasks.get_chartMask(input.chartType);
  const positions = (flag: number, values: number[] | null) =>
    mask & flag && values ? values.map((value, series) => axisOfSeries(input, axes, series).positionOf(value)) : null;
  return {
    valueAxisContext: primary,
    valueAxisBaselineValue: primary.getPlotBaselineValue(),
    valueAxisBaselinePosition: primary.getPlotBaselinePosition(),
    secondaryValueAxisContext: secondary,
    secondaryValueAxisBaselineValue: secondary?.getPlotBaselineValue() ?? 0,
    secondaryValueAxisBaselinePosition: secondary?.getPlotBaselinePosition() ?? 0,
    seriesMinPosition: positions(MemoryFlags.BIT_SERIES_MIN_POSITION, input.stats.dataMinimumValuePerSeries),
    seriesMaxPosition: positions(MemoryFlags.BIT_SERIES_MAX_POSITION, input.stats.dataMaximumValuePerSeries),
    unscaledPlotMin: primary.plotMinimum,
    unscaledPlotMax: primary.plotMaximum,
    unscaledPlotScale: primary.plotScale,
  };
}
