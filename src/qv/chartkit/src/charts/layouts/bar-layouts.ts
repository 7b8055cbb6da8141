import { toScalar } from 'qv/chartkit/data/chart-values';
import { sharesOf } from 'qv/chartkit/data/parts';
import { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { baselineOf, clampAtZero, type ValueRange, withLimits } from 'qv/chartkit/src/axes/value-range';
import { mapValues, type PlotGenerator } from 'qv/chartkit/src/charts/plot-layout';
import type { PlotOptions } from 'qv/chartkit/src/charts/plot-settings';
import type { PlotStatistics } from 'qv/chartkit/src/charts/plot-statistics';

/** The length of a bar's scale when the data gives it none. */
const DEFAULT_SPAN = 100;

/** The horizontal scale of a bar, which has no ticks. */
function barScale([min, max]: ValueRange) {
  const scale = 1 / TQMathUtil.calculateRange(min, max, DEFAULT_SPAN);
  return { scale, positionOf: (value: number) => scale * (value - min) };
}

function limited(options: PlotOptions, range: ValueRange): ValueRange {
  return withLimits(range, [options.explicitMinimumValue, options.explicitMaximumValue]);
}

/** The scale over the single values and the target, which a bar and its target marker share. */
export function targetScale(options: PlotOptions, stats: Readonly<PlotStatistics>) {
  const [min, max] = limited(options, [stats.dataMinimumValue, stats.dataMaximumValue]);
  const target = options.targetValue;
  return barScale(Number.isNaN(target) ? [min, max] : [Math.min(min, target), Math.max(max, target)]);
}

/** A pie as one bar, whose length is the sum of all magnitudes. A record's x is the right end of its segment. */
export const generateSingleStackedPlotData: PlotGenerator = (input) => {
  const whole = input.stats.dataSumPerSeriesAbsolute?.[0] ?? 0;
  const length = barScale(limited(input.options, [0, whole])).positionOf(whole);
  const values = mapValues(input, 0, toScalar);
  let end = 0;
  const records = sharesOf(values).map((share, index) => {
    if (Number.isNaN(share)) return TQPointData.make(0, index, NaN, NaN, NaN, true);
    end += Math.abs(share) * length;
    return TQPointData.make(0, index, values[index], end, 0, !Number.isFinite(end));
  });
  return { pointData: [records] };
};

/** One bar against a target: positive segments run right from zero and negative ones left. */
export const generateStackedBarVsTargetValuePlotData: PlotGenerator = (input) => {
  const { scale, positionOf } = targetScale(input.options, input.stats);
  let left = positionOf(0);
  let right = left;
  const records = mapValues(input, 0, (raw, index) => {
    const value = toScalar(raw);
    const length = scale * Math.abs(value);
    const start = value >= 0 ? right : left - length;
    if (!Number.isFinite(start + length)) return TQRectData.make(0, index, value, NaN, NaN, NaN, NaN, true);
    if (value >= 0) right += length;
    else left = start;
    return TQRectData.make(0, index, value, start, 0, length, 1, false);
  });
  return { rectData: [records], valueAxisBaselinePosition: positionOf(0) };
};

/** A value that grows from 0, and its target if there is one. A value on its own is measured against 0 to 100. */
export const generateDataBarPlotData: PlotGenerator = (input) => {
  const values = mapValues(input, 0, toScalar).slice(0, 2);
  const valid = values.filter(Number.isFinite);
  const spanned = valid.length === 2 ? valid : [...valid, 0, DEFAULT_SPAN];
  const range = clampAtZero(limited(input.options, [Math.min(...spanned), Math.max(...spanned)]));
  const { positionOf } = barScale(range);
  const records = values.map((value, index) => {
    const x = positionOf(value);
    return TQPointData.make(0, index, value, x, 0, !Number.isFinite(x));
  });
  return {
    pointData: [records],
    valueAxisBaselineValue: baselineOf(range),
    valueAxisBaselinePosition: positionOf(baselineOf(range)),
  };
};
