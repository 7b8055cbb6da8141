/*
 * Runs the whole calculation of a plot, from raw values to positioned shapes. The slots of each
 * series are counted first, because both the statistics and the layout are sized by the longest
 * series. The statistics come next and can end the work early. Only then does the generator
 * registered for the chart type run, since it receives the statistics as part of its input.
 * Whatever it leaves out is filled with empty axes and empty lists.
 */
import { setProperties } from 'platform/set-properties';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { type ByServerType, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQDataType } from 'qv/chartkit/data/tq-data-type';
import { MemoryBitMasks } from 'qv/chartkit/include/charts/memory-bit-masks';
import { MemoryFlags } from 'qv/chartkit/include/charts/memory-flags';
import { emptyAxis } from 'qv/chartkit/src/charts/layouts/axes';
import {
  generateDataBarPlotData,
  generateSingleStackedPlotData,
  generateStackedBarVsTargetValuePlotData,
} from 'qv/chartkit/src/charts/layouts/bar-layouts';
import {
  generateClusteredPlotData,
  generateParetoPlotData,
  generateStackedPlotData,
  generateWaterfallPlotData,
} from 'qv/chartkit/src/charts/layouts/column-layouts';
import { generateEllipsePlotData } from 'qv/chartkit/src/charts/layouts/ellipse-layout';
import { generateLinearPlotData } from 'qv/chartkit/src/charts/layouts/line-layout';
import { generatePolarPlotData } from 'qv/chartkit/src/charts/layouts/pie-layout';
import { mapSeries, type PlotGenerator, type PlotInput, PlotLayout } from 'qv/chartkit/src/charts/plot-layout';
import { isSecondarySeries, type PlotOptions } from 'qv/chartkit/src/charts/plot-settings';
import { gatherStatistics, type PlotShape, type PlotStatistics } from 'qv/chartkit/src/charts/plot-statistics';

/** A type without a generator gets statistics and empty axes only. */
const GENERATORS: ByServerType<PlotGenerator> = {
  [TQChartType.LINE]: generateLinearPlotData,
  [TQChartType.LINE_STEP]: generateLinearPlotData,
  [TQChartType.AREA]: generateLinearPlotData,
  [TQChartType.AREA_STEP]: generateLinearPlotData,
  [TQChartType.COLUMN_CLUSTERED]: generateClusteredPlotData,
  [TQChartType.COLUMN_STACKED]: generateStackedPlotData,
  [TQChartType.COMBO]: generateParetoPlotData,
  [TQChartType.WATERFALL]: generateWaterfallPlotData,
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: generateStackedBarVsTargetValuePlotData,
  [TQChartType.BAR_STACKED_SINGLE]: generateSingleStackedPlotData,
  [TQChartType.BAR_COMPARE]: generateDataBarPlotData,
  [TQChartType.BAR_DATA_VALUE]: generateDataBarPlotData,
  [TQChartType.SCATTER]: generateEllipsePlotData,
  [TQChartType.BUBBLE]: generateEllipsePlotData,
  [TQChartType.PIE]: generatePolarPlotData,
};

/** How many numbers make one value of the chart type. */
export function dataTypeOf(chartType: TQChartType): TQDataType {
  if (chartType === TQChartType.BUBBLE) return TQDataType.DATA_3D;
  return chartType === TQChartType.SCATTER ? TQDataType.DATA_2D : TQDataType.DATA_1D;
}

/**
 * Slot counts of 3, 5 and 5 give a maximum of 5 at index 1, the first of equals. The extra 0 keeps
 * the maximum at 0 rather than -Infinity when there are no series; the index is then -1.
 */
function measure(slotCounts: number[]): PlotShape {
  const maxDataCount = Math.max(0, ...slotCounts);
  return {
    seriesCount: slotCounts.length,
    valueCountsPerSeries: slotCounts,
    maxDataCount,
    maxDataCountIndex: slotCounts.indexOf(maxDataCount),
  };
}

function layOut(input: PlotInput, mask: number): PlotLayout {
  const layout = setProperties(new PlotLayout(), GENERATORS[input.chartType]?.(input));
  // The generator's result is merged first, so an empty axis is created only where it supplied
  // none. The secondary axis is not filled in and may stay null.
  layout.categoryAxisContext ??= emptyAxis();
  layout.valueAxisContext ??= emptyAxis();
  // When the chart type's mask asks for point data, a series without any gets an empty list, so
  // the outer list can be indexed by series without a null check. Column data is treated the same
  // way below.
  if (mask & MemoryFlags.BIT_POINT_DATA)
    layout.pointData = mapSeries(input, (series) => layout.pointData?.[series] ?? []);
  if (mask & MemoryFlags.BIT_COLUMN_DATA)
    layout.rectData = mapSeries(input, (series) => layout.rectData?.[series] ?? []);
  return layout;
}

/**
 * Turns a data set into its shape, its statistics and its layout, in time linear in the number of values. Null when
 * no value is valid. A waterfall reads its first series only, and adds a slot for each subtotal and for the total, if any.
 */
export function computePlot(
  chartType: TQChartType,
  data: ChartValues,
  counts: readonly number[],
  options: PlotOptions,
): { shape: PlotShape; stats: PlotStatistics; layout: PlotLayout } | null {
  const isWaterfall = chartType === TQChartType.WATERFALL;
  const valueCounts = isWaterfall ? counts.slice(0, 1) : counts;
  // Each subtotal takes a slot, and the flag for the final total converts to 1 or 0. A waterfall
  // with counts 4 and 6, two subtotals and a total keeps only the 4 and gets 4 + 3 = 7 slots.
  const totalCount = isWaterfall ? options.subTotalIndicesLength + Number(options.waterfallTotalEnabled) : 0;
  // The shape reports slots, totals included, whereas `valueCounts` stays the number of values
  // actually supplied. The two differ only for a waterfall, and both are passed on, so they must
  // not be swapped.
  const shape = measure(valueCounts.map((count) => count + totalCount));
  const slotCount = shape.maxDataCount;
  const mask = MemoryBitMasks.get_chartMask(chartType);

  const isSecondary = (series: number) => isSecondarySeries(options, series);
  const stats = gatherStatistics({ data, dataType: dataTypeOf(chartType), valueCounts, slotCount, mask, isSecondary });
  // One valid value on either axis is enough to go on; the layout is skipped only when both axes
  // have none.
  if (!stats.dataHasValidValues && !stats.secondaryDataHasValidValues) return null;
  return { shape, stats, layout: layOut({ chartType, data, valueCounts, slotCount, options, stats }, mask) };
}
