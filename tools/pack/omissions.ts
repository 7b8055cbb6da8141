import { isDecimal } from 'engine/format/csv';
import type { Model } from 'engine/model/model';
import { MISSING } from 'engine/table/dimension';
import type { Table } from 'engine/table/table';
import { Cube } from 'engine/tree/cube';
import { ROOT } from 'engine/tree/tree';
import { uniq } from 'es-toolkit';

const MOST_SERIES = 10;
/** A stack has them all. */
const STACKED_TYPES: unknown[] = ['STACKED_COLUMN', 'VERTICAL_STACKED_BAR_CHART'];

/** Says which of a table's facts the views will not show. The document is still sound, so these are only warnings. */
export function omissionsOf(model: Model, table: Table): string[] {
  if (table.rowCount === 0) return ['data.csv has a header but no rows, so the document will be empty'];
  return [
    ...untypedNumbers(model, table),
    ...unlistedRows(model, table),
    ...uncharted(model, table),
    ...surplusSeries(model, table),
  ];
}

/** Numbers that nobody declared to be such are texts, of which a total shows the first. */
function untypedNumbers({ description, dataObjects, fields }: Model, table: Table): string[] {
  const shown = new Set([...dataObjects.values()].flatMap(({ measures }) => measures.map(({ columnId }) => columnId)));
  const untyped = description.fields.filter(({ id, dataType }) => !dataType && shown.has(id));
  return untyped.flatMap(({ id }) => {
    const { members } = table.dimensionOf(fields.get(id));
    if (members.length === 0 || !members.every((member) => isDecimal(String(member)))) return [];
    return `"${id}" has numbers but no "dataType", so its first row stands for the total; write "dataType": "NUMBER" (or "STRING" if they are codes)`;
  });
}

/** Rows that count in a member's total, but in none of the members listed below it. A childless member has no such list. */
function unlistedRows({ levels }: Model, table: Table): string[] {
  const { tree } = new Cube(table, levels);
  const counts = levels.map(() => 0);
  for (let node = ROOT; node < tree.size; node++) {
    if (node === ROOT || tree.childrenOf(node).length > 0) counts[tree.levelOf(node) + 1] += tree.ownRows.counts[node];
  }
  return levels.flatMap(({ id }, level) =>
    counts[level] > 0 ? `"${id}" is empty in ${counts[level]} of the rows, which are listed under no member` : [],
  );
}

function uncharted({ dataObjects, board }: Model, table: Table): string[] {
  const dimensions = [...dataObjects.values()].flatMap((object) => object.dimensions);
  if (board) dimensions.push(board.members, board.periods);
  return uniq(dimensions).flatMap((field) => {
    const count = table.dimensionOf(field).codes.filter((code) => code === MISSING).length;
    return count > 0 ? `"${field.id}" is empty in ${count} of the rows, which its charts and lists leave out` : [];
  });
}

function surplusSeries({ dataObjects }: Model, table: Table): string[] {
  return [...dataObjects.values()].flatMap(({ id, shape, dimensions, measures, description }) => {
    const [, series] = dimensions;
    if (STACKED_TYPES.includes(description.chartType) || (!series && shape !== 'series')) return [];
    const plain = dimensions.length > 0 ? measures.length : 1;
    const count = series ? table.dimensionOf(series).members.length : plain;
    if (count <= MOST_SERIES) return [];
    return `"${id}" has ${count} series, of which a node's chart draws the first ${MOST_SERIES}`;
  });
}
