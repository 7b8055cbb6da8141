import { uniq } from 'es-toolkit';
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

/**
 * The palette entries of a document's members, changed so that the ones `shown` differ. One whose entry an earlier
 * member has gets a free one or, once there is none, at least not that of a neighbour.
 */
export function distinguish<Entry>(
  entries: readonly Entry[],
  shown: readonly number[],
  palette: readonly Entry[] = uniq(entries),
): Entry[] {
  const taken = shown.map((member) => entries[member]);
  const free = palette.filter((entry) => !taken.includes(entry));
  const result = [...entries];
  for (const [place, member] of shown.entries()) {
    // Only an author gives the same colour to two of the first members.
    if (member < palette.length || taken.indexOf(taken[place]) === place) continue;
    const neighbours = [taken.at(place - 1), taken[(place + 1) % taken.length]];
    const others = [taken[place], ...palette].filter((entry) => !neighbours.includes(entry));
    // The neighbours may have all of a small palette.
    result[member] = taken[place] = free.shift() ?? others[0] ?? taken[place];
  }
  return result;
}
