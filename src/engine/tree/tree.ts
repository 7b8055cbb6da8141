import { type Dimension, MISSING } from 'engine/table/dimension';
import { Grouping } from 'engine/table/grouping';
import { PairIndex } from 'engine/tree/pair-index';
import type { FieldValue } from 'platform/engine-protocol/data';

export const ROOT = 0;

/** The rows of all subtrees: those of node n are `rows[starts[n]]` up to, not including, `rows[ends[n]]`. */
interface RowIndex {
  rows: Uint32Array;
  starts: Uint32Array;
  ends: Uint32Array;
}

/**
 * Every member of a hierarchy, whatever is filtered, sorted or hidden. Nodes are numbers, handed out level by level,
 * so a parent's is lower than its children's and a loop that counts down works from the leaves up.
 */
export class Tree {
  readonly parents: Uint32Array;
  /** The rows by their deepest node. A row's path ends at its first missing member. */
  readonly ownRows: Grouping;
  /** The code of each node's member, in the dimension of its level. */
  readonly codes: Uint32Array;
  /** The first node of each level, and last the number of nodes. */
  private readonly levelStarts = [ROOT + 1];
  private readonly childLists = new Map<number, number[]>();
  private rowIndex?: RowIndex;

  /** Takes one pass over the rows per level. */
  constructor(
    readonly levels: readonly Dimension[],
    rowCount: number,
  ) {
    const pairs = new PairIndex();
    const nodeOfRow = new Uint32Array(rowCount);
    let parentsStart = ROOT;
    for (const level of levels) {
      const levelStart = pairs.firsts.length;
      descend(nodeOfRow, level, parentsStart, pairs);
      parentsStart = levelStart;
      this.levelStarts.push(pairs.firsts.length);
    }
    this.parents = Uint32Array.from(pairs.firsts);
    this.codes = Uint32Array.from(pairs.seconds);
    this.ownRows = new Grouping(nodeOfRow, this.size);

    for (let node = ROOT + 1; node < this.size; node++) {
      const siblings = this.childLists.get(this.parents[node]);
      if (siblings) siblings.push(node);
      else this.childLists.set(this.parents[node], [node]);
    }
    for (const siblings of this.childLists.values()) siblings.sort((a, b) => this.codes[a] - this.codes[b]);
  }

  get size(): number {
    return this.parents.length;
  }

  /** -1 for the root. */
  levelOf(node: number): number {
    return this.levelStarts.findLastIndex((start) => start <= node);
  }

  /** The nodes of a level, as a half-open range. */
  nodesOf(level: number): { start: number; end: number } {
    return { start: this.levelStarts[level], end: this.levelStarts[level + 1] };
  }

  /** In natural order. */
  childrenOf(node: number): readonly number[] {
    return this.childLists.get(node) ?? [];
  }

  /** Null for the root. */
  memberOf(node: number): FieldValue {
    return node === ROOT ? null : this.levels[this.levelOf(node)].member(this.codes[node]);
  }

  /** The rows at and below a node. The first call indexes all rows; later ones take constant time. */
  rowsOf(node: number): Uint32Array {
    this.rowIndex ??= indexRows(this.parents, this.ownRows);
    const { rows, starts, ends } = this.rowIndex;
    return rows.subarray(starts[node], ends[node]);
  }
}

/** Moves each row that has reached the level above down to its node on this level. */
function descend(nodeOfRow: Uint32Array, { codes, members }: Dimension, parentsStart: number, pairs: PairIndex): void {
  // The last node of each slot spares most look-ups. With a slot for each pair of a parent and a member, it spares all
  // but the first; where that takes too many, a slot for each member does, since most only ever have one parent.
  const width = members.length + 1;
  const parentCount = pairs.firsts.length - parentsStart;
  const stride = parentCount * width <= nodeOfRow.length ? width : 0;
  const slotCount = stride ? parentCount * width : width;
  const lastParents = new Int32Array(slotCount).fill(-1);
  const lastNodes = new Uint32Array(slotCount);
  for (let row = 0; row < nodeOfRow.length; row++) {
    const parent = nodeOfRow[row];
    const code = codes[row];
    if (code === MISSING || parent < parentsStart) continue;
    const slot = (parent - parentsStart) * stride + code;
    if (lastParents[slot] !== parent) {
      lastParents[slot] = parent;
      lastNodes[slot] = pairs.numberOf(parent, code);
    }
    nodeOfRow[row] = lastNodes[slot];
  }
}

/** A counting sort of the rows by node, which keeps each subtree's rows together. */
function indexRows(parents: Uint32Array, { groups: nodeOfRow, counts }: Grouping): RowIndex {
  const size = parents.length;
  const totals = counts.slice();
  for (let node = size - 1; node > ROOT; node--) totals[parents[node]] += totals[node];

  // `ends` is each node's cursor: it moves past the children's ranges first, then past the node's own rows.
  const starts = new Uint32Array(size);
  const ends = new Uint32Array(size);
  for (let node = ROOT + 1; node < size; node++) {
    starts[node] = ends[parents[node]];
    ends[node] = starts[node];
    ends[parents[node]] += totals[node];
  }
  const rows = new Uint32Array(nodeOfRow.length);
  for (let row = 0; row < rows.length; row++) rows[ends[nodeOfRow[row]]++] = row;
  return { rows, starts, ends };
}
