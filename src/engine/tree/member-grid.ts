import type { Codes, Dimension } from 'engine/table/dimension';
import { BLOCK_LENGTH, Grouping } from 'engine/table/grouping';
import type { Slice } from 'engine/tree/cube';
import { ROOT } from 'engine/tree/tree';

/** Has the rows that are in none of the nodes, or don't pass the filters. */
export const NO_CHART = 0;

/** By node, the number from 1 of the chart that its own rows are in, where each of `nodes` has a chart. */
export function chartsByNode(slice: Slice, nodes: readonly number[]): Uint32Array {
  const { parents } = slice.cube.tree;
  const charts = new Uint32Array(parents.length);
  for (const [index, node] of nodes.entries()) charts[node] = index + 1;
  for (let node = ROOT + 1; node < charts.length; node++) charts[node] ||= charts[parents[node]];
  return charts.map((chart, node) => (slice.counts(node) ? chart : NO_CHART));
}

/**
 * The rows of many nodes by the members of up to two dimensions. Each combination has a cell, with or without rows, so
 * plain arithmetic finds the cell of each row whenever it is needed.
 */
export class MemberGrid {
  /** The number of cells of each chart. */
  readonly chartSize: number;
  /** The number of cells of each member of the first dimension. */
  readonly categorySize: number;
  /** Groups the rows by cell. */
  readonly cells: Grouping;

  constructor(slice: Slice, nodes: readonly number[], [first, second]: readonly Dimension[]) {
    const { tree, table } = slice.cube;
    const { nodeOfRow } = tree;
    this.categorySize = second ? second.members.length + 1 : 1;
    this.chartSize = (first.members.length + 1) * this.categorySize;
    const { categorySize, chartSize } = this;
    const starts = chartsByNode(slice, nodes).map((chart) => chart * chartSize);
    const block = new Uint32Array(BLOCK_LENGTH);
    this.cells = new Grouping(table.rowCount, (nodes.length + 1) * chartSize, (start, end) => {
      const cells = block.subarray(0, end - start);
      findCells(cells, starts, nodeOfRow.subarray(start, end), first.codes.subarray(start, end), categorySize);
      if (second) addCodes(cells, second.codes.subarray(start, end));
      return cells;
    });
  }

  /** The number of cells that a grid would have. */
  static sizeFor(nodeCount: number, dimensions: readonly Dimension[]): number {
    return dimensions.reduce((count, { members }) => count * (members.length + 1), nodeCount + 1);
  }
}

function findCells(cells: Uint32Array, starts: Uint32Array, nodes: Codes, codes: Codes, codeSize: number): void {
  for (let row = 0; row < cells.length; row++) cells[row] = starts[nodes[row]] + codes[row] * codeSize;
}

function addCodes(cells: Uint32Array, codes: Codes): void {
  for (let row = 0; row < cells.length; row++) cells[row] += codes[row];
}
