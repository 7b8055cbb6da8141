import type { SeriesRecord } from 'platform/engine-protocol/configuration';

/** The affinity of a series that is measured on the secondary value axis. */
export const SECONDARY_AXIS_AFFINITY = 1;

/** The indices of the series that a configuration puts on the secondary value axis. */
export function secondarySeriesIn({ series = [] }: { series?: readonly SeriesRecord[] }): number[] {
  return series.flatMap(({ axisAffinity }, index) => (axisAffinity === SECONDARY_AXIS_AFFINITY ? [index] : []));
}
