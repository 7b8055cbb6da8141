import { minBy, range } from 'es-toolkit';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { extended, generateClusteredTickData, generateLinearSymetricTickData } from 'qv/chartkit/src/axes/axis-ticks';
import * as nearest from 'qv/chartkit/src/axes/nearest-position';

const MAX_FRACTION_DIGITS = 16;
const SLOT_TO_CLUSTER = 1.333333333;

/** The spacing of the form 1, 2, 5 or 10 times a power of ten that is nearest to the given one. */
function getOptimalSpacing(spacing: number): number {
  const base = 10 ** Math.floor(TQMathUtil.log10(spacing));
  return base * (minBy([1, 2, 5, 10], (factor) => Math.abs(factor * base - spacing)) ?? 1);
}

/** How many decimals the value has, up to 16. */
function getNumFracDigits(value: number): number {
  // Multiplying by 10 would add binary noise, and 0.07 would never become whole.
  const digits = range(MAX_FRACTION_DIGITS).find((count) => Number(value.toFixed(count)) === value);
  return digits ?? MAX_FRACTION_DIGITS;
}

/** The places of the extremes among the first `count` values. A NaN is passed over. */
function findMinMaxIndices(values: readonly number[], count: number) {
  const found = { min: 0, max: 0 };
  for (let index = 1; index < count; index++) {
    if (values[index] < values[found.min] || Number.isNaN(values[found.min])) found.min = index;
    if (values[index] > values[found.max] || Number.isNaN(values[found.max])) found.max = index;
  }
  return found;
}

/** The extremes of the first `count` values; both 0 when there are none. */
function findMinMaxValues(values: readonly number[], count: number) {
  const { min, max } = findMinMaxIndices(values, count);
  return count > 0 ? { min: values[min], max: values[max] } : { min: 0, max: 0 };
}

/** The centre of one series' bar in a category's cluster, in the units of `width`. */
function getClusteredValueToPixelMap(
  width: number,
  categoryCount: number,
  category: number,
  seriesCount: number,
  series: number,
): number {
  const slot = width / (categoryCount - (1 - 1 / SLOT_TO_CLUSTER));
  const bar = slot / SLOT_TO_CLUSTER / seriesCount;
  return slot * category + bar / 2 + bar * series;
}

function pixelToValue(pixelRange: number, valueRange: number, pixel: number): number {
  return (valueRange / pixelRange) * pixel;
}

/** Tick layouts, searches for the nearest position, and conversions along an axis. */
export const TQAxisUtil = {
  extended,
  generateLinearSymetricTickData,
  generateClusteredTickData,

  findClosestPosition: nearest.findClosestPosition,
  findClosestPositionIndex: nearest.findClosestPositionIndex,
  findClosestXPositionIndex: nearest.findClosestXPositionIndex,
  findClosestPositionData: nearest.findClosestPositionData,
  findClosestPositionIndexWithStridez: nearest.findClosestPositionIndexWithStridez,
  findClosestPositionIndexFromPoints: nearest.findClosestPositionIndexFromPoints,
  findClosestPositionIndexFromRects: nearest.findClosestPositionIndexFromPoints,
  findClosestPositionIndexFromEllipses: nearest.findClosestPositionIndexFromEllipses,
  findClosestAxisPositionFromPointData: nearest.searchOverSeries(nearest.ALONG_X),
  findClosestAxisPositionFromRectData: nearest.searchOverSeries(nearest.ALONG_X),
  findClosestAxisPositionFromEllipseData: nearest.searchOverSeries(nearest.IN_PLANE),

  getOptimalSpacing,
  getNumFracDigits,
  findMinMaxIndices,
  findMinMaxValues,
  getClusteredValueToPixelMap,
  getLinearValueToPixelMap: (pixelRange: number, valueRange: number, value: number): number =>
    (pixelRange / valueRange) * value,
  getLinearPixelToValueMap: pixelToValue,
  getClusteredPixelToValueMap: pixelToValue,
};
