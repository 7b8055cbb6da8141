import { readCsv } from 'engine/format/csv';
import type { Model } from 'engine/model/model';

const MOST_SERIES = 10;

/** Says which of a CSV's facts the views will not show. The document is still sound, so these are only warnings. */
export function omissionsOf({ fields, levels, dataObjects }: Model, csv: string): string[] {
  const columns = readCsv(csv, fields.stored);
  const cellsOf = (id: string) => columns.get(id) ?? [];
  const warnings: string[] = [];

  const [top] = levels;
  const strays = top ? cellsOf(top.id).filter((cell) => cell === null).length : 0;
  if (strays > 0) warnings.push(`"${top.id}" is empty in ${strays} of the rows, which are listed under no member`);

  for (const { id, shape, dimensions, measures } of dataObjects.values()) {
    const [, series] = dimensions;
    if (!series && shape !== 'series') continue;
    const plain = dimensions.length > 0 ? measures.length : 1;
    const count = series ? new Set(cellsOf(series.id).filter((cell) => cell !== null)).size : plain;
    if (count > MOST_SERIES)
      warnings.push(`"${id}" has ${count} series, of which a chart draws the first ${MOST_SERIES}`);
  }
  return warnings;
}
