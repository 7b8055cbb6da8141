/*
 * Works out the two sides of a comparison read-out from the chart's current selection. The
 * selected position is checked against its series first, then the comparison settings choose which
 * series and position stand opposite it. Both values are read from the context on the value axis,
 * except that a fixed value is taken straight from the settings.
 */
import { TQComparisonType } from 'qv/chartkit/data/tq-comparison-type';
import { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import type { ComparisonSettings } from 'qv/chartkit/src/charts/plot-settings';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';

/** One side of a two-value read-out. Without a value, `dataCount` is 0. */
export class ComparisonInfo {
  dataCount = 0;
  data = [NaN, NaN, NaN];
  index = -1;
  seriesIndex = -1;
}

/**
 * Counts as one value even when that value is NaN, so `dataCount` says that a side was filled, not
 * that its number is valid.
 */
function infoOf(seriesIndex: number, index: number, value: number): ComparisonInfo {
  return { dataCount: 1, data: [value, NaN, NaN], index, seriesIndex };
}

function comparedIndex(comparison: ComparisonSettings, current: number, other: number, count: number): number {
  switch (comparison.type) {
    case TQComparisonType.VS_OFFSET: {
      // With 10 values and position 5, an offset of -2 gives 3. An offset of -6 would give -1, so
      // position 5 is used again.
      const index = current + (comparison.offset ?? 0);
      return index >= 0 && index < count ? index : current;
    }
    case TQComparisonType.VS_INDEX:
      return comparison.index ?? -1;
    case TQComparisonType.VS_SERIES:
      return current;
    default:
      return other;
  }
}

/** The selected value and the one that it is compared with; both are empty without a selection or a comparison. */
export function compareSelection(context: TQContext): [current: ComparisonInfo, compared: ComparisonInfo] {
  const { comparison, selectedSeriesIndex: series } = context;
  const ends = [context.selectedValueIndex, context.secondarySelectedDataIndex];
  // The higher of the two selected positions is the current one, whichever was selected first; the
  // lower is what the default case compares with.
  const index = Math.max(...ends);
  const count = context.getValueCountForSeries(series);
  if (!comparison || index < 0 || index >= count) return [new ComparisonInfo(), new ComparisonInfo()];

  const read = (from: number, at: number) =>
    infoOf(from, at, context.getDataValueFromSeriesAtIndex(from, at, TQAxis.VALUE_AXIS));
  const { series: wanted = -1 } = comparison;
  const otherSeries = wanted >= 0 && wanted < context.seriesCount ? wanted : -1;
  const otherIndex = comparedIndex(comparison, index, Math.min(...ends), count);
  // A fixed value keeps -1 as its series when none was named, while a value that is read falls
  // back to the selected series.
  const compared =
    comparison.type === TQComparisonType.VS_VALUE
      ? infoOf(otherSeries, otherIndex, comparison.value ?? NaN)
      : read(otherSeries < 0 ? series : otherSeries, otherIndex);
  return [read(series, index), compared];
}
