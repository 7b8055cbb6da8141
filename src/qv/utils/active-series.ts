const holdsData = (value: unknown): boolean => (Array.isArray(value) ? value.some(holdsData) : value != null);

/** The index of the first series that has a value, or 0. Apart from `ChartDataUtil`, so that views need no publisher. */
export function activeSeriesIndex(seriesData: readonly unknown[] | null | undefined): number {
  return Math.max(0, seriesData?.findIndex(holdsData) ?? 0);
}
