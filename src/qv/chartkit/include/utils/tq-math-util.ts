import { clamp, mean } from 'es-toolkit';
import type { XY } from 'qv/chartkit/data/tq-point';

/** Up to this many multiples of the modulus, `fmod` steps instead of dividing. */
const MAX_FMOD_STEPS = 1024;

function isInf(value: number): boolean {
  return value === Infinity || value === -Infinity;
}

/** The distance between two limits; `pad` stands in for a distance that is unknown or, unless it is NaN, zero. */
function calculateRange(a: number, b: number, pad = NaN): number {
  if (Number.isNaN(a) || Number.isNaN(b)) return pad;
  const distance = Math.abs(b - a);
  return distance === 0 && !Number.isNaN(pad) ? pad : distance;
}

/**
 * The remainder in [0, modulus), or NaN where there is none. Small values are stepped into the interval, so that a
 * sum of a few steps comes back as exactly 0 where `%` would leave the rounding error.
 */
function fmod(value: number, modulus: number): number {
  if (!Number.isFinite(value) || !(modulus > 0)) return NaN;
  let rest = Math.abs(value) > modulus * MAX_FMOD_STEPS ? value % modulus : value;
  while (rest < 0) rest += modulus;
  while (rest >= modulus) rest -= modulus;
  return rest;
}

function wrap(value: number, low: number, high: number): number {
  return low + fmod(value - low, high - low);
}

function delta(a: number, b: number): number {
  return Math.abs(a - b);
}

function distanceBetweenPoints(x1: number, y1: number, x2: number, y2: number): number {
  return Math.sqrt((x2 - x1) ** 2 + (y2 - y1) ** 2);
}

/** Whether the value occurs in an ascending list (not where). `count` bounds a list that has no length. */
function binarySearch(
  value: number,
  sorted: { readonly [index: number]: number; readonly length?: number } | null | undefined,
  count = 0,
): boolean {
  if (!sorted) return false;
  let low = 0;
  let high = (sorted.length ?? count) - 1;
  while (low <= high) {
    const middle = (low + high) >>> 1;
    const entry = sorted[middle];
    if (entry === value || Object.is(entry, value)) return true;
    if (value < entry) high = middle - 1;
    else low = middle + 1;
  }
  return false;
}

/** The mean of the entries that are neither NaN nor 0; NaN when there are none. */
function calculateMean(values: readonly number[]): number {
  return mean(values.filter(Boolean));
}

/** The numeric functions that the whole classic kit shares. */
export const TQMathUtil = {
  INT_MAX: 2147483647,
  UINT_MAX: 4294967295,
  isInf,
  calculateRange,
  calculateMean,
  fmod,
  binarySearch,
  /** By division: 1000 gives a hair less than 3, and the tick search starts from this rounding. */
  log10: (value: number): number => Math.log(value) / Math.LN10,
  distanceBetweenPoints,
  distanceBetweenPoints2: (p: XY, q: XY): number => distanceBetweenPoints(p.x, p.y, q.x, q.y),
  clampFloat: clamp,
  clampDouble: clamp,
  clampInt: clamp,
  clampUnsignedInt: clamp,
  wrapFloat: wrap,
  wrapDouble: wrap,
  minInt: Math.min,
  maxInt: Math.max,
  deltaInt: delta,
  minUnsignedInt: Math.min,
  maxUnsignedInt: Math.max,
  deltaUnsignedInt: delta,
};
