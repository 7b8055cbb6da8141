import { range } from 'es-toolkit';
import { toScalar } from 'qv/chartkit/data/chart-values';
import { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { generateClusteredTickData } from 'qv/chartkit/src/axes/axis-ticks';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import {
  axisOfSeries,
  categoryAxis,
  constrain,
  numericAxis,
  type ValueAxes,
  valueAxes,
  valueAxisLayout,
} from 'qv/chartkit/src/charts/layouts/axes';
import {
  mapSeries,
  mapValues,
  type PlotGenerator,
  type PlotInput,
  type PlotLayout,
} from 'qv/chartkit/src/charts/plot-layout';
import { isSecondarySeries } from 'qv/chartkit/src/charts/plot-settings';

/** The gap between two bars, in bar widths. */
const GAP = 0.333333;
/** The height below which a column beside lines would vanish. */
const MIN_COMBO_HEIGHT = 0.005;

/** The width of a bar, and of a bar with its gap, such that the last bar ends on the right edge. */
function columnWidths({ slotCount }: PlotInput) {
  const slot = 1 / (slotCount - GAP / (1 + GAP));
  return { slot, bar: slot / (1 + GAP) };
}

/** Makes the columns of one series on one axis. */
class ColumnMaker {
  readonly baselineValue: number;
  readonly baselinePosition: number;

  constructor(
    private readonly axis: TQAxisContext,
    private readonly place: { series: number; slot: number; width: number; offset?: number },
  ) {
    this.baselineValue = axis.getPlotBaselineValue();
    this.baselinePosition = axis.getPlotBaselinePosition();
  }

  /** How far a value's column reaches from the baseline, in the direction of its sign. */
  heightOf(value: number, from = this.baselineValue): number {
    return this.axis.plotScale * (value >= 0 ? value - from : from - value);
  }

  /** A column that rises from `level`, or hangs from it for a negative value. A missing value lies flat. */
  make(index: number, value: number, height = this.heightOf(value), level = this.baselinePosition): TQRectData {
    const { series, slot, width, offset = 0 } = this.place;
    const x = slot * index + offset;
    if (Number.isNaN(value)) return TQRectData.make(series, index, NaN, x, this.baselinePosition, width, 0, true);
    return TQRectData.make(series, index, value, x, value >= 0 ? level : level - height, width, height, false);
  }
}

function columnLayout(input: PlotInput, axes: ValueAxes, rectData: TQRectData[][]): Partial<PlotLayout> {
  return {
    rectData,
    categoryAxisContext: categoryAxis(input, generateClusteredTickData),
    ...valueAxisLayout(input, axes),
  };
}

/** Clustered columns: the series that have values share the width of a bar, side by side. */
export const generateClusteredPlotData: PlotGenerator = (input) => {
  const axes = valueAxes(input);
  const { slot, bar } = columnWidths(input);
  const hasValues = (series: number) => mapValues(input, series, toScalar).some(Number.isFinite);
  const present = range(input.valueCounts.length).filter(hasValues);
  const width = bar / present.length;
  const rectData = mapSeries(input, (series) => {
    const offset = width * Math.max(0, present.indexOf(series));
    const columns = new ColumnMaker(axes.primary, { series, slot, width, offset });
    return mapValues(input, series, (value, index) => columns.make(index, toScalar(value)));
  });
  return columnLayout(input, axes, rectData);
};

/** Stacked columns: positive values pile up from the baseline and negative ones down from it. */
export const generateStackedPlotData: PlotGenerator = (input) => {
  const { options, stats } = input;
  const range = constrain(options, [stats.dataMinimumValuePerSeriesStacked, stats.dataMaximumValuePerSeriesStacked]);
  const axis = numericAxis(options, range, {});
  const { slot, bar } = columnWidths(input);
  const tops = new Array<number>(input.slotCount).fill(axis.getPlotBaselinePosition());
  const bottoms = [...tops];

  const rectData = mapSeries(input, (series) => {
    const columns = new ColumnMaker(axis, { series, slot, width: bar });
    return mapValues(input, series, (raw, index) => {
      const value = toScalar(raw);
      const height = columns.heightOf(value);
      const column = columns.make(index, value, height, value >= 0 ? tops[index] : bottoms[index]);
      if (value >= 0) tops[index] += height;
      else if (value < 0) bottoms[index] -= height;
      return column;
    });
  });
  return columnLayout(input, { primary: axis, secondary: null }, rectData);
};

/** A combination chart: the first series as columns, the others as points on the columns' centre lines. */
export const generateParetoPlotData: PlotGenerator = (input) => {
  const axes = valueAxes(input, { primary: true, secondary: !isSecondarySeries(input.options, 0) });
  const { slot, bar } = columnWidths(input);

  const columns = new ColumnMaker(axisOfSeries(input, axes, 0), { series: 0, slot, width: bar });
  const columnData = mapValues(input, 0, (raw, index) => {
    const value = toScalar(raw);
    return columns.make(index, value, Math.max(columns.heightOf(value), value === 0 ? -Infinity : MIN_COMBO_HEIGHT));
  });

  const pointData = mapSeries(input, (series) => {
    if (series === 0) return [];
    const axis = axisOfSeries(input, axes, series);
    return mapValues(input, series, (raw, index) => {
      const value = toScalar(raw);
      const isMissing = Number.isNaN(value);
      const y = isMissing ? axis.getPlotBaselinePosition() : axis.positionOf(value);
      return TQPointData.make(series, index, value, slot * index + bar / 2, y, isMissing);
    });
  });

  const rectData = mapSeries(input, (series) => (series === 0 ? columnData : []));
  return { pointData, ...columnLayout(input, axes, rectData) };
};

/** A waterfall: each step floats from where the last one ended; the first bar and the totals stand on the baseline. */
export const generateWaterfallPlotData: PlotGenerator = (input) => {
  const { options, stats, slotCount } = input;
  const range = constrain(options, [stats.dataMinimumSubTotalPerSeries, stats.dataMaximumSubTotalPerSeries]);
  const axis = numericAxis(options, range, { onlyLoose: true });
  const { slot, bar } = columnWidths(input);
  const columns = new ColumnMaker(axis, { series: 0, slot, width: bar });
  const totalSlot = options.waterfallTotalEnabled ? slotCount - 1 : slotCount;
  const steps = mapValues(input, 0, toScalar).values();
  let total = 0;
  let hasStarted = false;
  let level = columns.baselinePosition;

  const records = Array.from({ length: slotCount }, (_, index) => {
    const isTotal = index > 0 && (index === totalSlot || TQMathUtil.binarySearch(index, options.subTotalIndices));
    const value = isTotal ? total : (steps.next().value ?? NaN);
    if (Number.isNaN(value)) return columns.make(index, value);
    if (!isTotal) total += value;

    const stands = isTotal || !hasStarted;
    hasStarted = true;
    const start = stands ? columns.baselinePosition : level;
    const height = columns.heightOf(value, stands && columns.heightOf(value) >= 0 ? columns.baselineValue : 0);
    level = value >= 0 ? start + height : start - height;
    return columns.make(index, value, height, start);
  });
  return columnLayout(input, { primary: axis, secondary: null }, [records]);
};
