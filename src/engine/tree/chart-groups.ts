import type { Field } from 'engine/model/fields';
import { type Codes, type Dimension, MISSING } from 'engine/table/dimension';
import { Grouping } from 'engine/table/grouping';
import { readerOf, Tally } from 'engine/table/tally';
import type { Slice } from 'engine/tree/cube';
import { chartsByNode, MemberGrid, NO_CHART } from 'engine/tree/member-grid';
import type { FieldValue } from 'platform/engine-protocol/data';

/** What a group begins, in the order of the groups. */
export const BEGINS = { nothing: 0, category: 1, chart: 2 } as const;

/** Rows grouped by chart, and by the members of its dimensions. */
interface Groups {
  grouping: Grouping;
  /** The groups that have rows, in natural order; all of them when absent. */
  present?: Uint32Array;
  /** By group that has rows, one of `BEGINS`. */
  beginnings: Uint8Array;
}

/**
 * The breakdowns of many nodes at once. It holds only the combinations of members that have rows, in natural order, and
 * takes time in proportion to the rows, however many members and nodes there are.
 */
export class ChartGroups {
  private readonly groups: Groups;

  constructor(
    private readonly slice: Slice,
    nodes: readonly number[],
    fields: readonly Field[],
  ) {
    const dimensions = fields.map((field) => slice.cube.dimensionOf(field));
    const group =
      MemberGrid.sizeFor(nodes.length, dimensions) <= slice.cube.table.rowCount ? groupByGrid : groupBySorting;
    this.groups = group(slice, nodes, dimensions);
  }

  /** By group, one of `BEGINS`. */
  get beginnings(): Uint8Array {
    return this.groups.beginnings;
  }

  /** Reads a measure by group. */
  valuesOf(measure: Field): (group: number) => FieldValue {
    const { table } = this.slice.cube;
    const { grouping, present } = this.groups;
    const read = readerOf(measure, (field) => Tally.of(table.columnOf(field), field.aggregation, grouping));
    return present ? (group) => read(present[group]) : read;
  }
}

/** For no more combinations than rows: takes those cells of a grid that have rows. */
function groupByGrid(slice: Slice, nodes: readonly number[], dimensions: readonly Dimension[]): Groups {
  const { chartSize, categorySize, cells } = new MemberGrid(slice, nodes, dimensions);
  const present: number[] = [];
  const beginnings: number[] = [];
  let last = { chart: 0, category: 0 };
  for (let cell = chartSize; cell < cells.size; cell++) {
    const chart = Math.floor(cell / chartSize);
    const category = Math.floor(cell / categorySize);
    const hasGap = cell % chartSize < categorySize || (dimensions.length > 1 && cell % categorySize === MISSING);
    if (hasGap || cells.counts[cell] === 0) continue;
    present.push(cell);
    beginnings.push(
      chart !== last.chart ? BEGINS.chart : category !== last.category ? BEGINS.category : BEGINS.nothing,
    );
    last = { chart, category };
  }
  return { grouping: cells, present: Uint32Array.from(present), beginnings: Uint8Array.from(beginnings) };
}

/** For more combinations than rows: brings the rows of each together. */
function groupBySorting(slice: Slice, nodes: readonly number[], dimensions: readonly Dimension[]): Groups {
  const chartOfNode = chartsByNode(slice, nodes);
  const { nodeOfRow } = slice.cube.tree;
  const charts = new Uint32Array(nodeOfRow.length);
  for (let row = 0; row < charts.length; row++) charts[row] = chartOfNode[nodeOfRow[row]];

  let rows = rowsWithAll([charts, ...dimensions.filter(({ hasGaps }) => hasGaps).map(({ codes }) => codes)]);
  for (const { codes, members } of dimensions.toReversed()) rows = sortedByKey(rows, codes, members.length + 1);
  rows = sortedByKey(rows, charts, nodes.length + 1);

  const [firsts, seconds = firsts] = dimensions.map(({ codes }) => codes);
  const groups = new Uint32Array(rows.length);
  const beginnings = new Uint8Array(rows.length);
  let size = 0;
  let [chart, first, second] = [NO_CHART, MISSING, MISSING];
  for (let index = 0; index < groups.length; index++) {
    const row = rows[index];
    if (charts[row] !== chart) beginnings[size++] = BEGINS.chart;
    else if (firsts[row] !== first) beginnings[size++] = BEGINS.category;
    else if (seconds[row] !== second) beginnings[size++] = BEGINS.nothing;
    groups[index] = size - 1;
    chart = charts[row];
    first = firsts[row];
    second = seconds[row];
  }
  return { grouping: Grouping.of(groups, size, rows), beginnings: beginnings.subarray(0, size) };
}

/** The rows in which none of some lists has a 0, which stands for no chart and no member. */
function rowsWithAll([first, ...others]: readonly Codes[]): Uint32Array {
  const rows = new Uint32Array(first.length);
  let length = 0;
  for (let row = 0; row < first.length; row++) if (first[row] !== 0) rows[length++] = row;
  const found = rows.subarray(0, length);
  return others.length === 0 ? found : found.filter((row) => others.every((list) => list[row] !== 0));
}

/** A stable counting sort of rows by their keys, which are below `keyCount`. */
function sortedByKey(rows: Uint32Array, keys: Codes, keyCount: number): Uint32Array {
  const next = new Uint32Array(keyCount + 1);
  for (let index = 0; index < rows.length; index++) next[keys[rows[index]] + 1]++;
  for (let key = 0; key < keyCount; key++) next[key + 1] += next[key];
  const sorted = new Uint32Array(rows.length);
  for (let index = 0; index < rows.length; index++) {
    const row = rows[index];
    sorted[next[keys[row]]++] = row;
  }
  return sorted;
}
