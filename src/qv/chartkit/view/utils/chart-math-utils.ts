import type { XY } from 'qv/chartkit/data/tq-point';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { hash } from 'qv/chartkit/view/utils/math/murmur-hash';
import * as sortedLists from 'qv/chartkit/view/utils/math/sorted-lists';
import * as statistics from 'qv/chartkit/view/utils/math/statistics';
import { Vector2 } from 'qv/chartkit/view/utils/math/vector2';

/** A point seen from a centre. The angle runs counter-clockwise on the screen, from 0 at the right to 2π. */
export interface PolarPoint {
  angle: number;
  radius: number;
  quadrant: 1 | 2 | 3 | 4;
}

const PI_OVER_180 = Math.PI / 180;
const _180_OVER_PI = 180 / Math.PI;

function lerp(from: number, to: number, progress: number): number {
  return from + progress * (to - from);
}

/** The greatest common divisor; 0 when either number is 0, NaN when either is negative. */
function GCD(a: number, b: number): number {
  if (!(a >= 0 && b >= 0)) return NaN;
  if (a === 0 || b === 0) return 0;
  let [divisor, rest] = [a, b];
  while (rest > 0) [divisor, rest] = [rest, divisor % rest];
  return divisor;
}

/** The least common multiple; 0 and NaN as for `GCD`. */
function LCM(a: number, b: number): number {
  const divisor = GCD(a, b);
  return divisor === 0 ? 0 : (a / divisor) * b;
}

/** `count` values at even steps along the list, ending on its last value. */
function reSampling(values: readonly number[], count: number): number[] {
  const last = values.length - 1;
  return Array.from({ length: count }, (_, index) => {
    if (index === count - 1) return values[last];
    const position = (index * last) / (count - 1);
    const lower = Math.floor(position);
    return lerp(values[lower], values[Math.min(lower + 1, last)], position - lower);
  });
}

/** Both points are in screen coordinates, where y grows downwards. */
function imgCartesianToPolar(point: XY, center: XY): PolarPoint {
  const [right, up] = [point.x - center.x, center.y - point.y];
  const [upper, lower] = right > 0 ? ([1, 4] as const) : ([2, 3] as const);
  const quadrant = up > 0 ? upper : lower;
  const angle = Math.atan2(up, right);
  return { angle: angle < 0 || quadrant === 4 ? angle + 2 * Math.PI : angle, radius: Math.hypot(right, up), quadrant };
}

/** The numeric helpers of the kit's drawing side. */
export const MathUtils = {
  ...statistics,
  ...sortedLists,
  PI_OVER_180,
  _180_OVER_PI,
  Vector2,
  mean: TQMathUtil.calculateMean,
  range: TQMathUtil.calculateRange,
  binarySearch: TQMathUtil.binarySearch,
  fmod: TQMathUtil.fmod,
  GCD,
  LCM,
  lerp,
  reSampling,
  imgCartesianToPolar,
  hash,
  radToDeg: (radians: number): number => radians * _180_OVER_PI,
  degToRad: (degrees: number): number => degrees * PI_OVER_180,
  /** Mind the order: the maximum comes first. */
  clamp: (value: number, maximum: number, minimum: number): number => TQMathUtil.clampFloat(value, minimum, maximum),
};
