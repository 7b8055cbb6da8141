import { isDecimal } from 'engine/format/csv';
import type { Model } from 'engine/model/model';
import { type Codes, type Dimension, MISSING } from 'engine/table/dimension';
import { isText, type Table } from 'engine/table/table';
import { Cube } from 'engine/tree/cube';
import { ROOT, type Tree } from 'engine/tree/tree';
import { uniq } from 'es-toolkit';

const MOST_SERIES = 10;
/** A stack has them all. */
const STACKED_TYPES: unknown[] = ['STACKED_COLUMN', 'VERTICAL_STACKED_BAR_CHART'];

/** Says which of a table's facts the views will not show. The document is still sound, so these are only warnings. */
export function omissionsOf(model: Model, table: Table): string[] {
  if (table.rowCount === 0) return ['data.csv has a header but no rows, so the document will be empty'];
  const { tree } = new Cube(table, model.levels);
  return [
    ...untypedNumbers(model, table),
    ...variedTexts(model, table, tree),
    ...unlistedRows(model, tree),
    ...uncharted(model, table),
    ...surplusSeries(model, table),
  ];
}

/** Numbers that nobody declared to be such are texts, of which a total shows the first. */
function untypedNumbers({ description, dataObjects, fields }: Model, table: Table): string[] {
  const shown = new Set([...dataObjects.values()].flatMap(({ measures }) => measures.map(({ columnId }) => columnId)));
  const untyped = description.fields.filter(({ id, dataType }) => !dataType && shown.has(id));
  return untyped.flatMap(({ id }) => {
    if (!holdsNumbers(table.dimensionOf(fields.get(id)))) return [];
    return `"${id}" has numbers but no "dataType", so its first row stands for the total; write "dataType": "NUMBER" (or "STRING" if they are codes)`;
  });
}

const holdsNumbers = ({ members }: Dimension) =>
  members.length > 0 && members.every((member) => isDecimal(String(member)));

/** Texts have no total, so a cell shows the first of its rows', unlike the numbers beside it. */
function variedTexts({ description, columns }: Model, table: Table, tree: Tree): string[] {
  const intended = new Set(description.fields.filter(({ aggregation }) => aggregation).map(({ id }) => id));
  const texts = uniq(columns.flatMap(({ measures }) => measures)).filter(
    ({ id, definition }) => isText(definition.dataType) && !intended.has(id),
  );
  return texts.flatMap((field) => {
    const dimension = table.dimensionOf(field);
    const count = holdsNumbers(dimension) ? 0 : countVaried(tree, dimension.codes);
    if (count === 0) return [];
    return `"${field.id}" has several texts in ${count} of the members, which show only the first; write "aggregation": "first" if that is meant`;
  });
}

/** The number of nodes, without the root, whose rows have more than one code. */
function countVaried({ size, nodeOfRow, parents }: Tree, codes: Codes): number {
  const firstCodes = new Uint32Array(size).fill(MISSING);
  const varied = new Uint8Array(size);
  const add = (node: number, code: number) => {
    if (firstCodes[node] === MISSING) firstCodes[node] = code;
    else if (code !== MISSING && code !== firstCodes[node]) varied[node] = 1;
  };
  for (let row = 0; row < codes.length; row++) add(nodeOfRow[row], codes[row]);
  for (let node = size - 1; node > ROOT; node--) {
    add(parents[node], firstCodes[node]);
    varied[parents[node]] |= varied[node];
  }
  return varied.subarray(ROOT + 1).filter(Boolean).length;
}

/** Rows that count in a member's total, but in none of the members listed below it. A childless member has no such list. */
function unlistedRows({ levels }: Model, tree: Tree): string[] {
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
