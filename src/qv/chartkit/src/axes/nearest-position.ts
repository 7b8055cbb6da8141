import { TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';
import type { XY } from 'qv/chartkit/data/tq-point';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';

type Records = readonly { readonly pos: XY }[] | null | undefined;
type Counts = readonly number[];

/** How nearness is measured: along x over records sorted by x, or in the plane. */
export interface Nearness {
  findIndex(input: XY, records: Records, count: number): number;
  distance(input: XY, position: XY): number;
}

/** Bisects ascending positions. The ends clamp, a tie goes to the higher index, and NaN gives the last. */
function nearestIndex(x: number, count: number, positionAt: (index: number) => number): number {
  let low = 0;
  let high = count - 1;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (x <= positionAt(middle)) high = middle;
    else low = middle + 1;
  }
  return low > 0 && x - positionAt(low - 1) < positionAt(low) - x ? low - 1 : low;
}

/** The index of the ascending position nearest to x; NaN gives the first. */
export function findClosestPositionIndex(x: number, positions: readonly number[], count: number): number {
  return Number.isNaN(x) ? 0 : nearestIndex(x, count, (index) => positions[index]);
}

/** The ascending position nearest to x. */
export function findClosestPosition(x: number, positions: readonly number[], count: number): number {
  return positions[findClosestPositionIndex(x, positions, count)];
}

/** The index of the record whose midpoint is nearest to x. */
export function findClosestXPositionIndex(x: number, records: readonly { midpoint: XY }[], count: number): number {
  return Number.isNaN(x) ? 0 : nearestIndex(x, count, (index) => records[index].midpoint.x);
}

/** The position nearest to the point's x over several ascending sets; indices of -1 when there is none. */
export function findClosestPositionData(
  point: XY,
  setCount: number,
  sets: readonly (readonly number[] | null | undefined)[] | null,
  counts: Counts | null,
) {
  let best = { setIndex: -1, positionIndex: -1, position: NaN };
  let bestDistance = Infinity;
  for (let setIndex = 0; setIndex < setCount; setIndex++) {
    const positions = sets?.[setIndex];
    if (!positions || !counts) continue;
    const positionIndex = findClosestPositionIndex(point.x, positions, counts[setIndex]);
    const distance = Math.abs(positions[positionIndex] - point.x);
    if (distance < bestDistance) {
      [best, bestDistance] = [{ setIndex, positionIndex, position: positions[positionIndex] }, distance];
    }
  }
  return best;
}

/** The index of the record nearest to x / stride + |offset|. */
export function findClosestPositionIndexWithStridez(
  x: number,
  records: Records,
  count: number,
  stride = 1,
  offset = 0,
): number {
  if (!records || stride === 0) return 0;
  return nearestIndex(x / stride + Math.abs(offset), Math.min(count, records.length), (index) => records[index].pos.x);
}

/** The index of the record nearest to the input along x. Logarithmic time. */
export function findClosestPositionIndexFromPoints(
  input: XY,
  records: Records,
  count: number,
  stride = 1,
  offset = 0,
): number {
  return findClosestPositionIndexWithStridez(input.x, records, count, stride, offset);
}

/** The index of the record nearest to the input in the plane, the first of equals. Linear time. */
export function findClosestPositionIndexFromEllipses(input: XY, records: Records, count: number): number {
  let best = 0;
  let bestDistance = Infinity;
  for (let index = 0; records && index < Math.min(count, records.length); index++) {
    const distance = TQMathUtil.distanceBetweenPoints2(input, records[index].pos);
    if (distance < bestDistance) [best, bestDistance] = [index, distance];
  }
  return best;
}

export const ALONG_X: Nearness = {
  findIndex: findClosestPositionIndexFromPoints,
  distance: (input, position) => Math.abs(position.x - input.x),
};

export const IN_PLANE: Nearness = {
  findIndex: findClosestPositionIndexFromEllipses,
  distance: TQMathUtil.distanceBetweenPoints2,
};

/** A search for the place of the nearest record over several series; of two as near, the lower series wins. */
export function searchOverSeries(nearness: Nearness) {
  return (input: XY, seriesCount: number, lists: readonly Records[] | null, counts: Counts): TQBasePlotData => {
    let best = new TQBasePlotData();
    let bestDistance = Infinity;
    for (let series = 0; series < seriesCount; series++) {
      const records = lists?.[series];
      if (!records?.length) continue;
      const index = nearness.findIndex(input, records, counts[series]);
      const { x, y } = records[index].pos;
      const distance = nearness.distance(input, records[index].pos);
      if (distance < bestDistance) {
        [best, bestDistance] = [new TQBasePlotData({ series, index, x, y, isCorrupt: true }), distance];
      }
    }
    return best;
  };
}
