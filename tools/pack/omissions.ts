import { isDecimal } from 'engine/format/csv';
import type { Field } from 'engine/model/fields';
import type { Model } from 'engine/model/model';
import { type Codes, type Dimension, MISSING } from 'engine/table/dimension';
import { isQuantity, isText, type Table } from 'engine/table/table';
import { Cube } from 'engine/tree/cube';
import { ROOT, type Tree } from 'engine/tree/tree';
import { uniq } from 'es-toolkit';
import { idleDateFormats } from './check-formats';
import { oddThresholds } from './odd-thresholds';

const MOST_SERIES = 10;
/** A stack has them all. */
const STACKED_TYPES: unknown[] = ['STACKED_COLUMN', 'VERTICAL_STACKED_BAR_CHART'];
/** A number as spreadsheets show it, such as "$1,234.50", "(5)" or "12 %". */
const WRITTEN_NUMBER = /^[^\p{L}\d]*\d+(?:[.,'’\s]\d{3})*(?:[.,]\d+)?[^\p{L}\d]*$/u;

/**
 * Says which of a table's facts the views will not show, or not as they were meant. The document is still sound, so
 * these are only warnings.
 */
export function omissionsOf(model: Model, table: Table): string[] {
  if (table.rowCount === 0) return ['data.csv has a header but no rows, so the document will be empty'];
  const { tree } = new Cube(table, model.levels);
  return [
    ...untypedNumbers(model, table),
    ...roundedNumbers(model, table),
    ...splitMembers(model, table),
    ...variedTexts(model, table, tree),
    ...unlistedRows(model, tree),
    ...uncharted(model, table),
    ...surplusSeries(model, table),
    ...oddThresholds(model),
    ...idleDateFormats(model),
  ];
}

/** Numbers that nobody declared to be such are texts, of which a total shows the first. */
function untypedNumbers({ description, dataObjects, fields }: Model, table: Table): string[] {
  const firsts = [...dataObjects.values()].flatMap(({ measures }) =>
    measures.filter(({ aggregation }) => aggregation === 'first'),
  );
  const shown = new Set(firsts.map(({ columnId }) => columnId));
  const untyped = description.fields.filter(({ id, dataType }) => !dataType && shown.has(id));
  return untyped.flatMap(({ id }) => {
    if (!holdsNumbers(table.dimensionOf(fields.get(id)))) return [];
    return `"${id}" has numbers but no "dataType", so its first row stands for the total; write "dataType": "NUMBER" (or "STRING" if they are codes)`;
  });
}

/** Whether at least half of its texts are numbers: there may be an "N/A" among them. */
function holdsNumbers({ members }: Dimension): boolean {
  const numbers = members.filter((member) => isDecimal(String(member)) || WRITTEN_NUMBER.test(String(member)));
  return members.length > 0 && numbers.length * 2 >= members.length;
}

function roundedNumbers({ fields }: Model, table: Table): string[] {
  const rounded = fields.stored.filter(
    (field) =>
      isQuantity(field.definition.dataType) &&
      table.columnOf(field).numbers.some((number) => Math.abs(number) > Number.MAX_SAFE_INTEGER),
  );
  return rounded.map(
    ({ id }) =>
      `"${id}" has numbers of more than 15 digits, which are rounded; write "dataType": "STRING" if they are codes`,
  );
}

/** Spellings that people take for the same name are members of their own, each with a part of the total. */
function splitMembers(model: Model, table: Table): string[] {
  const texts = uniq([...model.levels, ...chartedFields(model)]).filter(({ definition }) =>
    isText(definition.dataType),
  );
  return texts.flatMap((field) => {
    const spellings = new Map<string, string | number>();
    for (const member of table.dimensionOf(field).members) {
      const name = String(member).normalize().toLowerCase().replace(/\s+/g, ' ');
      const other = spellings.get(name);
      if (other !== undefined) {
        return `"${field.id}" has both "${other}" and "${member}", which differ only in case, spaces or the coding of accents; write them alike if they are one member`;
      }
      spellings.set(name, member);
    }
    return [];
  });
}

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

/** The fields by which charts, lists and boards group the rows. */
function chartedFields({ dataObjects, board }: Model): Field[] {
  const dimensions = [...dataObjects.values()].flatMap((object) => object.dimensions);
  return uniq(board ? [...dimensions, board.members, board.periods] : dimensions);
}

function uncharted(model: Model, table: Table): string[] {
  return chartedFields(model).flatMap((field) => {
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
