import { toTuple } from 'qv/chartkit/data/chart-values';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { TQRect } from 'qv/chartkit/data/tq-rect';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { baselineOf, scaleOf, type ValueRange } from 'qv/chartkit/src/axes/value-range';
import { calculateRangeProperties, numericAxis } from 'qv/chartkit/src/charts/layouts/axes';
import { mapSeries, mapValues, type PlotGenerator, type PlotInput } from 'qv/chartkit/src/charts/plot-layout';

/** The room beyond the sizes, so that the smallest bubble does not vanish. */
const SIZE_PADDING = 0.04;

type Measure = (value: number) => number;

/** A bubble's diameter for its size, such that areas are proportional and shrink with `areaFactor`. */
function diameters({ chartType, stats }: PlotInput, areaFactor: number): Measure {
  if (chartType !== TQChartType.BUBBLE) return () => 1;
  const { zDataMinimumValue: min, zDataMaximumValue: max } = stats;
  const padding = max > 0 && min < 0 ? 0 : SIZE_PADDING * TQMathUtil.calculateRange(min, max, 1);
  const range: ValueRange = [min - padding, max + padding];
  const scale = scaleOf(range) * areaFactor;
  const base = baselineOf(range);
  return (size) => (size <= 0 ? 0 : Math.sqrt((scale * (size - base)) / Math.PI));
}

function place(input: PlotInput, xOf: Measure, yOf: Measure, diameterOf: Measure): TQEllipseData[][] {
  return mapSeries(input, (series) =>
    mapValues(input, series, (value, index) => {
      const tuple = toTuple(value, input.chartType === TQChartType.BUBBLE);
      if (!tuple) return TQEllipseData.make(series, index, null, NaN, NaN, NaN, true);
      const [x, y, diameter] = [xOf(tuple[0]), yOf(tuple[1]), diameterOf(tuple[2])];
      const record = TQEllipseData.make(series, index, tuple, x, y, diameter, false);
      record.rect.origin.y = y - diameter / 2;
      return record;
    }),
  );
}

/** How far the records reach beyond each edge of the plot area, as shares of it. */
function overhang(records: TQEllipseData[][]) {
  const { origin, size } = records
    .flat()
    .filter((record) => !record.isCorrupt)
    .reduce((bounds, record) => TQRect.union(bounds, record.rect), TQRect.make(0, 0, 1, 1));
  return { left: -origin.x, right: origin.x + size.width - 1, bottom: -origin.y, top: origin.y + size.height - 1 };
}

function onDataRange(axis: TQAxisContext): Measure {
  return (value) => axis.dataScale * (value - axis.dataMinimum);
}

function widen([min, max]: ValueRange, axis: TQAxisContext, below: number, above: number): ValueRange {
  return [min - below * axis.dataRange, max + above * axis.dataRange];
}

/** Points are small, so their room ends at zero. Beyond it, the axis would show amounts that none can have. */
function withinSign([low, high]: ValueRange, [min, max]: ValueRange): ValueRange {
  return [min < 0 ? low : Math.max(low, 0), max > 0 ? high : Math.min(high, 0)];
}

/** Scatter and bubble charts. A trial layout over the bare data ranges shows how much room the shapes need. */
export const generateEllipsePlotData: PlotGenerator = (input) => {
  const { options, stats } = input;
  const xRange: ValueRange = [stats.xDataMinimumValue, stats.xDataMaximumValue];
  const yRange: ValueRange = [stats.dataMinimumValue, stats.dataMaximumValue];
  let xAxis = numericAxis(options, xRange, { onlyLoose: true, pad: true });
  let y = calculateRangeProperties(input, yRange, { fromBaseline: true });
  let ellipseData = place(input, onDataRange(xAxis), onDataRange(y.axis), diameters(input, 1));

  const { left, right, bottom, top } = overhang(ellipseData);
  const largest = Math.max(left, right, bottom, top);
  if (largest > 0) {
    const isScatter = input.chartType === TQChartType.SCATTER;
    const fit = (range: ValueRange, wider: ValueRange) => (isScatter ? withinSign(wider, range) : wider);
    const widerX = fit(xRange, widen(xRange, xAxis, left, right));
    xAxis = numericAxis(options, widerX, { onlyLoose: baselineOf(widerX) !== 0, pad: true });
    y = calculateRangeProperties(input, fit(yRange, widen(yRange, y.axis, bottom, top)), { fromBaseline: true });
    ellipseData = place(
      input,
      (value) => xAxis.positionOf(value),
      (value) => y.axis.positionOf(value),
      diameters(input, largest),
    );
  }
  return { ellipseData, categoryAxisContext: xAxis, valueAxisContext: y.axis, valueAxisBaselineValue: y.baselineValue };
};
