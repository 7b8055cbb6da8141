import type { Model } from 'engine/model/model';
import { MISSING } from 'engine/table/dimension';
import type { Table } from 'engine/table/table';

const MOST_SERIES = 10;
/** A stack has them all. */
const STACKED_TYPES: unknown[] = ['STACKED_COLUMN', 'VERTICAL_STACKED_BAR_CHART'];

/** Says which of a table's facts the views will not show. The document is still sound, so these are only warnings. */
export function omissionsOf({ levels, dataObjects }: Model, table: Table): string[] {
  const warnings: string[] = [];

  const [top] = levels;
  const strays = top ? table.columnOf(top).dimension.codes.filter((code) => code === MISSING).length : 0;
  if (strays > 0) warnings.push(`"${top.id}" is empty in ${strays} of the rows, which are listed under no member`);

  for (const { id, shape, dimensions, measures, description } of dataObjects.values()) {
    const [, series] = dimensions;
    if (STACKED_TYPES.includes(description.chartType) || (!series && shape !== 'series')) continue;
    const plain = dimensions.length > 0 ? measures.length : 1;
    const count = series ? table.columnOf(series).dimension.members.length : plain;
    if (count > MOST_SERIES)
      warnings.push(`"${id}" has ${count} series, of which a node's chart draws the first ${MOST_SERIES}`);
  }
  return warnings;
}
