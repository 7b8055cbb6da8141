import { type ChartValue, type ChartValues, toScalar, toTuple } from 'qv/chartkit/data/chart-values';
import { TQDataType } from 'qv/chartkit/data/tq-data-type';
import { MemoryFlags as Flags } from 'qv/chartkit/include/charts/memory-flags';
import type { ValueRange } from 'qv/chartkit/src/axes/value-range';

/** The number of series whose validity is tracked one by one. */
const TRACKED_SERIES = 20;

/** The smallest and largest of the values seen so far. Until there is one, they are the largest and smallest number. */
export class Extremes {
  min = Number.MAX_VALUE;
  max = -Number.MAX_VALUE;

  add(value: number): void {
    if (value < this.min) this.min = value;
    if (value > this.max) this.max = value;
  }

  /** A range to plot on: a single value is joined to zero, and no value at all gives 0 to 0. */
  toRange(): ValueRange {
    if (this.min > this.max) return [0, 0];
    return this.min === this.max ? [Math.min(this.min, 0), Math.max(this.max, 0)] : [this.min, this.max];
  }
}

/** How much data there is. A waterfall counts its subtotals and its total as values. */
export class PlotShape {
  seriesCount = 0;
  valueCountsPerSeries: number[] | null = null;
  maxDataCount = 0;
  /** The first series that has `maxDataCount` values. */
  maxDataCountIndex = 0;
}

/**
 * What is known about a data set, as it stands without one. Missing values take no part. The arrays are null unless
 * the chart type's mask asks for them.
 */
export class PlotStatistics {
  // Over the primary series. Zero counts as positive.
  dataHasValidValues = false;
  dataHasPositiveValues = false;
  dataHasNegativeValues = false;
  dataMinimumValue = 0;
  dataMaximumValue = 0;
  xDataMinimumValue = 0;
  xDataMaximumValue = 0;
  zDataMinimumValue = 0;
  zDataMaximumValue = 0;
  dataMinMaxValueIndexed: Extremes[] | null = null;

  // Over the secondary series.
  secondaryDataHasValidValues = false;
  secondaryDataHasPositiveValues = false;
  secondaryDataHasNegativeValues = false;
  secondaryDataMinimumValue = 0;
  secondaryDataMaximumValue = 0;

  // Over all series.
  dataSum = 0;
  /** The lowest and the highest stack. */
  dataMinimumValuePerSeriesStacked = 0;
  dataMaximumValuePerSeriesStacked = 0;
  /** The lowest and the highest running sum of any series. */
  dataMinimumSubTotalPerSeries = 0;
  dataMaximumSubTotalPerSeries = 0;
  standardDeviation = NaN;
  mean = NaN;

  // By series.
  seriesValidity: boolean[] = [];
  dataSumPerSeries: number[] | null = null;
  dataSumPerSeriesAbsolute: number[] | null = null;
  dataMinimumValuePerSeries: number[] | null = null;
  dataMaximumValuePerSeries: number[] | null = null;
  dataMeanPerSeries: number[] | null = null;

  // By value index.
  dataSumPerIndex: number[] | null = null;
  dataSumOfPositiveValuesPerIndex: number[] | null = null;
  dataSumOfNegativeValuesPerIndex: number[] | null = null;
  dataMinimumValuePerIndexStacked: number[] | null = null;
  dataMaximumValuePerIndexStacked: number[] | null = null;
}

export interface StatisticsRequest {
  data: ChartValues;
  dataType: TQDataType;
  /** How many values to read of each series. */
  valueCounts: readonly number[];
  /** The length of the arrays by value index. */
  slotCount: number;
  mask: number;
  isSecondary(series: number): boolean;
}

/** Empty statistics with the arrays that the mask asks for. */
function bitMaskAllocateMemory(mask: number, seriesCount: number, slotCount: number): PlotStatistics {
  const array = (flags: number, length: number, initial: number) =>
    (mask & flags) === flags ? new Array<number>(length).fill(initial) : null;
  const stats = new PlotStatistics();
  stats.seriesValidity = new Array<boolean>(TRACKED_SERIES).fill(false);
  stats.dataSumPerSeries = array(Flags.BIT_DATA_SUM_PER_SERIES, seriesCount, 0);
  stats.dataSumPerSeriesAbsolute = array(Flags.BIT_DATA_SUM_PER_SERIES_ABSOLUTE, seriesCount, 0);
  stats.dataMinimumValuePerSeries = array(Flags.BIT_DATA_MINIMUM_VALUE_PER_SERIES, seriesCount, 0);
  stats.dataMaximumValuePerSeries = array(Flags.BIT_DATA_MAXIMUM_VALUE_PER_SERIES, seriesCount, 0);
  stats.dataMeanPerSeries = array(Flags.BIT_DATA_MEAN_PER_SERIES | Flags.BIT_DATA_SUM_PER_SERIES, seriesCount, 0);
  stats.dataSumPerIndex = array(Flags.BIT_DATA_SUM_PER_INDEX, slotCount, 0);
  stats.dataSumOfPositiveValuesPerIndex = array(Flags.BIT_DATA_SUM_OF_POSITIVE_VALUES_PER_INDEX, slotCount, 0);
  stats.dataSumOfNegativeValuesPerIndex = array(Flags.BIT_DATA_SUM_OF_NEGATIVE_VALUES_PER_INDEX, slotCount, 0);
  stats.dataMinimumValuePerIndexStacked = array(
    Flags.BIT_DATA_MINIMUM_VALUE_PER_INDEX_STACKED,
    slotCount,
    Number.MAX_VALUE,
  );
  stats.dataMaximumValuePerIndexStacked = array(
    Flags.BIT_DATA_MAXIMUM_VALUE_PER_INDEX_STACKED,
    slotCount,
    -Number.MAX_VALUE,
  );
  if (mask & Flags.BIT_DATA_MIN_MAX_VALUE_INDEXED) {
    stats.dataMinMaxValueIndexed = Array.from({ length: slotCount }, () => new Extremes());
  }
  return stats;
}

/** The running figures of one pass over a data set. */
class Tally {
  private readonly stats: PlotStatistics;
  private readonly primary = new Extremes();
  private readonly secondary = new Extremes();
  private readonly x = new Extremes();
  private readonly size = new Extremes();
  private readonly stacks = new Extremes();
  private readonly subtotals = new Extremes();

  constructor(private readonly request: StatisticsRequest) {
    this.stats = bitMaskAllocateMemory(request.mask, request.valueCounts.length, request.slotCount);
  }

  addSeries(series: number, count: number): void {
    const { stats } = this;
    const values = this.request.data[series] ?? [];
    const isSecondary = this.request.isSecondary(series);
    const own = new Extremes();
    let sum = 0;
    let absoluteSum = 0;

    for (let index = 0; index < count; index++) {
      const value = this.read(values[index], isSecondary);
      if (Number.isNaN(value)) continue;
      own.add(value);
      sum += value;
      absoluteSum += Math.abs(value);
      (isSecondary ? this.secondary : this.primary).add(value);
      if (!isSecondary) stats.dataMinMaxValueIndexed?.[index].add(value);
      if (stats.dataSumPerSeries) this.subtotals.add(sum);
      if (stats.dataSumPerIndex) stats.dataSumPerIndex[index] += value;
      this.stack(index, value);
    }

    stats.dataSum += sum;
    if (series < TRACKED_SERIES) stats.seriesValidity[series] = own.min <= own.max;
    if (stats.dataSumPerSeries) stats.dataSumPerSeries[series] = sum;
    if (stats.dataSumPerSeriesAbsolute) stats.dataSumPerSeriesAbsolute[series] = absoluteSum;
    if (stats.dataMinimumValuePerSeries) stats.dataMinimumValuePerSeries[series] = own.min;
    if (stats.dataMaximumValuePerSeries) stats.dataMaximumValuePerSeries[series] = own.max;
    if (stats.dataMeanPerSeries) stats.dataMeanPerSeries[series] = sum / count;
  }

  finish(): PlotStatistics {
    const { stats, primary, secondary } = this;
    stats.dataHasValidValues = primary.min <= primary.max;
    stats.dataHasPositiveValues = primary.max >= 0;
    stats.dataHasNegativeValues = primary.min < 0;
    stats.secondaryDataHasValidValues = secondary.min <= secondary.max;
    stats.secondaryDataHasPositiveValues = secondary.max >= 0;
    stats.secondaryDataHasNegativeValues = secondary.min < 0;
    [stats.dataMinimumValue, stats.dataMaximumValue] = primary.toRange();
    [stats.secondaryDataMinimumValue, stats.secondaryDataMaximumValue] = secondary.toRange();
    [stats.xDataMinimumValue, stats.xDataMaximumValue] = this.x.toRange();
    [stats.zDataMinimumValue, stats.zDataMaximumValue] = this.size.toRange();
    [stats.dataMinimumValuePerSeriesStacked, stats.dataMaximumValuePerSeriesStacked] = this.stacks.toRange();
    [stats.dataMinimumSubTotalPerSeries, stats.dataMaximumSubTotalPerSeries] = this.subtotals.toRange();
    return stats;
  }

  /** The number on the value axis, or NaN. The other two numbers of a tuple are tallied on the way. */
  private read(value: ChartValue, isSecondary: boolean): number {
    const { dataType } = this.request;
    if (dataType === TQDataType.DATA_1D) return toScalar(value);
    const tuple = toTuple(value, dataType === TQDataType.DATA_3D);
    if (!tuple) return NaN;
    const [x, y, size] = tuple;
    if (!isSecondary) {
      this.x.add(x);
      this.size.add(size);
    }
    return y;
  }

  private stack(index: number, value: number): void {
    const { stats } = this;
    const { dataSumOfPositiveValuesPerIndex: positive, dataSumOfNegativeValuesPerIndex: negative } = stats;
    const side = value >= 0 ? positive : negative;
    if (side) side[index] += value;
    if (!positive || !negative) return;
    this.stacks.add(positive[index]);
    this.stacks.add(negative[index]);
    if (stats.dataMinimumValuePerIndexStacked) stats.dataMinimumValuePerIndexStacked[index] = negative[index];
    if (stats.dataMaximumValuePerIndexStacked) stats.dataMaximumValuePerIndexStacked[index] = positive[index];
  }
}

/** The statistics of a data set, in one pass over its values. */
export function gatherStatistics(request: StatisticsRequest): PlotStatistics {
  const tally = new Tally(request);
  for (const [series, count] of request.valueCounts.entries()) tally.addSeries(series, count);
  return tally.finish();
}
