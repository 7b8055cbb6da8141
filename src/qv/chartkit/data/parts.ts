import { sumBy } from 'es-toolkit';

/**
 * A negative part is hollow, in its own colour: a filled one would seem to add to the whole. The edge is in pixels, and
 * thinner in a small chart.
 */
export const HOLLOW = { fillAlpha: 0.25, edge: 2, thinEdge: 1 } as const;

/**
 * How a pie is divided among its values, as wedges and in percentages alike: each has its share of the sum of all
 * magnitudes, with its own sign. A missing value has NaN.
 */
export function sharesOf(values: readonly number[]): number[] {
  const whole = sumBy(values, (value) => Math.abs(value) || 0);
  return values.map((value) => (value === 0 ? 0 : value / whole));
}
