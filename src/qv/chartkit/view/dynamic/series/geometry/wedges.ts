import { round, sumBy } from 'es-toolkit';
import { sharesOf } from 'qv/chartkit/data/parts';
import { mix } from 'qv/chartkit/view/dynamic/transition/chart-state';

// Angles are radians, counter-clockwise from three o'clock. A pie's rotation turns it clockwise.

export const TURN = 2 * Math.PI;
/** The pointer stands at the top. */
export const POINTER_ANGLE = Math.PI / 2;

export interface WedgeRecord {
  start: number;
  mid: number;
  end: number;
  angle: number;
  /** The share of the sum of all magnitudes, with the value's sign. */
  percentage: number;
}

/** By value index. A value that is 0 or missing has no wedge. */
export type Wedges = readonly (WedgeRecord | undefined)[];

/** The same direction, between 0 and `period`. */
export function normalizeAngle(angle: number, period = TURN): number {
  return (angle % period) + (angle < 0 ? period : 0);
}

/** Lays shares around the circle, clockwise in the order of their indices. */
function layOut(shares: readonly number[]): Wedges {
  let end = TURN;
  return shares.map((percentage) => {
    if (!percentage) return undefined;
    const angle = Math.abs(percentage) * TURN;
    const wedge = { start: end - angle, mid: end - angle / 2, end, angle, percentage };
    end = wedge.start;
    return wedge;
  });
}

export function wedgesOf(values: readonly number[]): Wedges {
  return layOut(sharesOf(values));
}

/** The wedges on the way from one pie to another. There is no way from or to a pie without wedges. */
export function morphWedges(from: Wedges, to: Wedges, progress: number): Wedges {
  if (!from.some(Boolean) || !to.some(Boolean)) return [];
  const shareAt = (index: number) => {
    const magnitude = mix(from[index]?.angle ?? 0, to[index]?.angle ?? 0, progress) / TURN;
    return Math.sign((to[index] ?? from[index])?.percentage ?? 0) * magnitude;
  };
  return layOut(Array.from({ length: Math.max(from.length, to.length) }, (_, index) => shareAt(index)));
}

/** The index of the wedge in a direction, or -1 when there are no wedges. */
export function wedgeAt(wedges: Wedges, angle: number): number {
  const direction = normalizeAngle(angle);
  const index = wedges.findIndex((wedge) => wedge && wedge.start <= direction);
  // Rounding may leave a sliver before the last wedge.
  return index >= 0 ? index : wedges.findLastIndex(Boolean);
}

/** Whole percentages if those add up to 100, else with one decimal. */
export function percentLabels(wedges: Wedges, write: (fraction: number, decimals: number) => string): string[] {
  const addsUp = sumBy(wedges, (wedge) => Math.round(100 * Math.abs(wedge?.percentage ?? 0))) === 100;
  const decimals = addsUp ? 0 : 1;
  return wedges.map((wedge) => write(round(wedge?.percentage ?? 0, decimals + 2), decimals));
}
