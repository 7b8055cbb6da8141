import type { Field } from 'engine/model/fields';
import type { Codes } from 'engine/table/dimension';
import { Grouping } from 'engine/table/grouping';
import { readerOf, Tally } from 'engine/table/tally';
import type { Slice } from 'engine/tree/cube';
import { sumBy } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';

/** What a group begins, in the order of the groups. */
export const BEGINS = { nothing: 0, category: 1, chart: 2 } as const;

/**
 * The breakdowns of many nodes at once. It holds only the combinations of members that have rows, in natural order, and
 * takes time in proportion to the rows, however many members and nodes there are.
 */
export class ChartGroups {
  /** By group, one of `BEGINS`. */
  readonly beginnings: Uint8Array;
  private readonly grouping: Grouping;

  constructor(
    private readonly slice: Slice,
    nodes: readonly number[],
    fields: readonly Field[],
  ) {
    const dimensions = fields.map((field) => slice.cube.dimensionOf(field));
    const rowsByNode = nodes.map((node) => slice.rowsOf(node, dimensions));
    const rows = new Uint32Array(sumBy(rowsByNode, ({ length }) => length));
    const charts = new Uint32Array(rows.length);
    let end = 0;
    for (const [chart, own] of rowsByNode.entries()) {
      rows.set(own, end);
      charts.fill(chart, end, end + own.length);
      end += own.length;
    }

    const [firsts, seconds] = dimensions.map(({ codes }) => pick(codes, rows));
    let order = rows.map((_, position) => position);
    if (seconds) order = sortedByKey(order, seconds, dimensions[1].members.length + 1);
    order = sortedByKey(order, firsts, dimensions[0].members.length + 1);
    order = sortedByKey(order, charts, nodes.length);

    const groups = new Uint32Array(rows.length);
    const beginnings = new Uint8Array(rows.length);
    let size = 0;
    let last = { chart: -1, first: -1, second: -1 };
    for (let index = 0; index < groups.length; index++) {
      const position = order[index];
      const chart = charts[position];
      const first = firsts[position];
      const second = seconds ? seconds[position] : 0;
      if (chart !== last.chart) beginnings[size++] = BEGINS.chart;
      else if (first !== last.first) beginnings[size++] = BEGINS.category;
      else if (second !== last.second) beginnings[size++] = BEGINS.nothing;
      groups[index] = size - 1;
      last = { chart, first, second };
    }
    this.beginnings = beginnings.subarray(0, size);
    this.grouping = new Grouping(groups, size, pick(rows, order));
  }

  /** Reads a measure by group. */
  valuesOf(measure: Field): (group: number) => FieldValue {
    const { table } = this.slice.cube;
    return readerOf(measure, (field) => Tally.of(table.columnOf(field), field.aggregation, this.grouping));
  }
}

function pick(values: Codes, positions: Uint32Array): Uint32Array<ArrayBuffer> {
  const picked = new Uint32Array(positions.length);
  for (let index = 0; index < picked.length; index++) picked[index] = values[positions[index]];
  return picked;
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
