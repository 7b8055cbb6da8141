/** The two ends of a stretch of values. */
export type ValueRange = readonly [min: number, max: number];

/** The value from which columns grow: zero, or the end of the range that is nearer to it. */
export function baselineOf([min, max]: ValueRange): number {
  return max < 0 ? max : Math.max(0, min);
}

/** The range, stretched to include zero. A reversed range is left alone. */
export function clampAtZero([min, max]: ValueRange): ValueRange {
  return min <= max ? [Math.min(min, 0), Math.max(max, 0)] : [min, max];
}

/** The range with each end replaced by its limit, unless that limit is NaN. */
export function withLimits([min, max]: ValueRange, [minLimit, maxLimit]: ValueRange): ValueRange {
  return [Number.isNaN(minLimit) ? min : minLimit, Number.isNaN(maxLimit) ? max : maxLimit];
}

/** The factor that turns a distance within the range into a share of it; 0 for a range without extent. */
export function scaleOf([min, max]: ValueRange): number {
  return max === min ? 0 : 1 / (max - min);
}
