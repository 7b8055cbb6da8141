import type { DataObjectRecord } from 'platform/engine-protocol/configuration';

/**
 * A palette's entries in the order of a small chart's series, for the chart and its legend alike. The series count
 * their colours from 1, unless one of them names the colour 0. One that names none takes that of its position.
 */
export function inSeriesOrder<Entry>(entries: readonly Entry[], series: DataObjectRecord['series'] = []): Entry[] {
  const first = series.some(({ paletteColorIndex }) => paletteColorIndex === 0) ? 0 : 1;
  return Array.from({ length: Math.max(entries.length, series.length) }, (_, position) => {
    const named = series[position]?.paletteColorIndex;
    return entries[(named === undefined ? position : named - first) % entries.length];
  });
}
