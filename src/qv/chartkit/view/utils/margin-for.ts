/** As a share of the chart. With a scale on either side, the plot still has almost half of it. */
const WIDEST_MARGIN = 0.3;

/** The margin for a scale beside the plot: what its labels want, within limits. */
export function marginFor(wanted: number, least: number, chartWidth: number): number {
  return Math.max(least, Math.ceil(Math.min(wanted, WIDEST_MARGIN * chartWidth)));
}
