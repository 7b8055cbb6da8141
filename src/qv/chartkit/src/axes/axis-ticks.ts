import { searchTicks, type TickSequence, type TickWeights } from 'qv/chartkit/src/axes/tick-search';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';

/** A range below this is too narrow for round ticks. */
const MIN_SEARCH_RANGE = 1.192092895507813e-7;
/** So is one below this share of its values. Ticks are counted in steps from zero, and the counts would be inexact. */
const MIN_RELATIVE_RANGE = 1e-13;
const EVEN_PADDING = 0.04;

const ALL_CATEGORIES_UP_TO = 8;
const SYMMETRIC_TICK_COUNT = 6;
/** A cluster and the gap behind it, in cluster widths. */
const SLOT_TO_CLUSTER = 1.33333;

function spreadEvenly(axis: TQAxisContext, min: number, max: number, count: number, pad: boolean): void {
  const padding = pad && !(max > 0 && min < 0) ? EVEN_PADDING * (max - min) : 0;
  axis.setRanges({ data: [min, max], tick: [min, max], plot: [min - padding, max + padding] });
  axis.setEvenTicks(min, (max - min) / (count - 1), count);
}

function applySequence(axis: TQAxisContext, min: number, max: number, ticks: TickSequence, pad: boolean): void {
  const { first, last, step } = ticks;
  const count = Math.round((last - first) / step) + 1;
  // A column that ends exactly on the baseline would have no height.
  const low = pad && min > 0 && min <= first ? min - step / count : min;
  const high = pad && max < 0 && max >= last ? max + step / count : max;
  axis.setRanges({ data: [min, max], tick: [first, last], plot: [Math.min(low, first), Math.max(high, last)] });
  axis.setEvenTicks(first, step, count);
}

/**
 * Gives a numeric axis round ticks, or evenly spread ones where they are not wanted or cannot be found. `pad` leaves
 * room beyond data that does not straddle zero. A range that is not finite leaves the axis without ticks.
 */
export function extended(
  axis: TQAxisContext,
  dataMinimum: number,
  dataMaximum: number,
  targetCount: number,
  niceSteps: readonly number[],
  onlyLoose: boolean,
  pad: boolean,
  weights: TickWeights,
  niceStepCount: number,
  adjustToNiceValues: boolean,
): void {
  const [min, max] = [Math.min(dataMinimum, dataMaximum), Math.max(dataMinimum, dataMaximum)];
  if (!Number.isFinite(max - min)) return;
  const isSearchable = max - min >= Math.max(MIN_SEARCH_RANGE, MIN_RELATIVE_RANGE * Math.max(-min, max));
  const ticks =
    adjustToNiceValues && isSearchable
      ? searchTicks({ min, max, targetCount, niceSteps: niceSteps.slice(0, niceStepCount), weights, onlyLoose })
      : null;
  if (ticks) applySequence(axis, min, max, ticks, pad);
  else spreadEvenly(axis, min, max, targetCount, pad);
}

/** Ticks on a few categories of a line or an area, always including the first and the last. One alone is at the start. */
export function generateLinearSymetricTickData(axis: TQAxisContext, categoryCount: number): void {
  axis.reset();
  if (categoryCount === 0) return;
  const last = categoryCount - 1;
  const count = categoryCount <= ALL_CATEGORIES_UP_TO ? categoryCount : SYMMETRIC_TICK_COUNT;
  const step = last / Math.max(count - 1, 1);
  axis.setRanges({ data: [0, categoryCount], tick: [0, last], plot: [0, categoryCount] });
  axis.tickStepSize = step;
  axis.setTicks(
    count,
    (tick) => Math.floor(step * tick),
    (category) => category / Math.max(last, 1),
  );
}

/** A tick at the centre of every cluster of columns. */
export function generateClusteredTickData(axis: TQAxisContext, categoryCount: number): void {
  axis.reset();
  if (categoryCount === 0) return;
  const slot = 1 / (categoryCount - (1 - 1 / SLOT_TO_CLUSTER));
  axis.setRanges({ data: [0, categoryCount], tick: [0, categoryCount], plot: [0, categoryCount] });
  axis.setTicks(
    categoryCount,
    (tick) => tick,
    (category) => slot * category + slot / SLOT_TO_CLUSTER / 2,
  );
}
