import type { Field } from 'engine/model/fields';
import { type Dimension, MISSING } from 'engine/table/dimension';
import { Grouping, pick } from 'engine/table/grouping';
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
  const { tree, table } = slice.cube;
  const chartOfNode = chartsByNode(slice, nodes);
  const { nodeOfRow } = tree;
  const gapped = dimensions.filter(({ hasGaps }) => hasGaps);
  const allRows = new Uint32Array(table.rowCount);
  let length = 0;
  for (let row = 0; row < allRows.length; row++) {
    if (chartOfNode[nodeOfRow[row]] === NO_CHART) continue;
    if (gapped.length === 0 || gapped.every(({ codes }) => codes[row] !== MISSING)) allRows[length++] = row;
  }
  const rows = allRows.subarray(0, length);
  const charts = pick(chartOfNode, pick(nodeOfRow, rows));

  const [firsts, seconds] = dimensions.map(({ codes }) => pick(codes, rows));
  let order = rows.map((_, position) => position);
  if (seconds) order = sortedByKey(order, seconds, dimensions[1].members.length + 1);
  order = sortedByKey(order, firsts, dimensions[0].members.length + 1);
  order = sortedByKey(order, charts, nodes.length + 1);

  const groups = new Uint32Array(rows.length);
  const beginnings = new Uint8Array(rows.length);
  let size = 0;
  for (let index = 0; index < groups.length; index++) {
    const position = order[index];
    const last = order[index - 1];
    if (charts[position] !== charts[last]) beginnings[size++] = BEGINS.chart;
    else if (firsts[position] !== firsts[last]) beginnings[size++] = BEGINS.category;
    else if (seconds && seconds[position] !== seconds[last]) beginnings[size++] = BEGINS.nothing;
    groups[index] = size - 1;
  }
  return { grouping: Grouping.of(groups, size, pick(rows, order)), beginnings: beginnings.subarray(0, size) };
}

/** A stable counting sort of all positions by their keys, which are below `keyCount`. */
function sortedByKey(positions: Uint32Array, keys: Uint32Array, keyCount: number): Uint32Array<ArrayBuffer> {
  const next = new Uint32Array(keyCount + 1);
  for (let index = 0; index < keys.length; index++) next[keys[index] + 1]++;
  for (let key = 0; key < keyCount; key++) next[key + 1] += next[key];
  const sorted = new Uint32Array(keys.length);
  for (let index = 0; index < sorted.length; index++) sorted[next[keys[positions[index]]]++] = positions[index];
  return sorted;
}
