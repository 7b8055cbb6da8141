import { checkCount, MAX_NODES } from 'engine/limits';
import { type Codes, createCodes, type Dimension, MISSING } from 'engine/table/dimension';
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

/** Nodes as a half-open range. */
export interface Span {
  start: number;
  end: number;
}

/** The nodes of a level, in the order of their numbers. */
interface NewNodes {
  parents: Uint32Array;
  codes: Uint32Array;
}

/** Nodes by some key: those of key k are `sorted[starts[k]]` up to, not including, `sorted[starts[k + 1]]`. */
interface SortedNodes {
  sorted: Uint32Array;
  starts: Uint32Array;
}

/**
 * Every member of a hierarchy, whatever is filtered, sorted or hidden. Nodes are numbers, handed out level by level,
 * so a parent's is lower than its children's and a loop that counts down works from the leaves up.
 */
export class Tree {
  readonly parents: Uint32Array;
  /** The deepest node of each row. A row's path ends at its first missing member. */
  readonly nodeOfRow: Codes;
  /** The rows by that node. */
  readonly ownRows: Grouping;
  /** The code of each node's member, in the dimension of its level. */
  readonly codes: Uint32Array;
  /** The first node of each level, and last the number of nodes. */
  private readonly levelStarts = [ROOT + 1];
  private readonly children: SortedNodes;
  private rowIndex?: RowIndex;

  /** Takes a pass or two over the rows per level. */
  constructor(
    readonly levels: readonly Dimension[],
    rowCount: number,
  ) {
    const found: NewNodes[] = [];
    const above = { start: ROOT, end: ROOT + 1 };
    const add = (nodes: NewNodes) => {
      found.push(nodes);
      above.start = above.end;
      above.end += nodes.codes.length;
      checkCount('members in the hierarchy', above.end - 1, MAX_NODES);
      this.levelStarts.push(above.end);
    };

    for (const [index, level] of levels.entries()) {
      const nodes = nodesOfMembers(level, levels[index - 1], above);
      if (!nodes) break;
      add(nodes);
    }
    // How many nodes the other levels will have is not known yet.
    const nodeOfRow = createCodes(rowCount, found.length === levels.length ? above.end : Number.POSITIVE_INFINITY);
    if (found.length > 0) findNodes(nodeOfRow, levels[found.length - 1].codes, above);
    for (const level of levels.slice(found.length)) {
      const cellCount = (above.end - above.start) * (level.members.length + 1);
      const descend = cellCount <= rowCount ? descendByGrid : descendByIndex;
      add(descend(nodeOfRow, level, above));
    }
    this.parents = concat(
      above.end,
      found.map(({ parents }) => parents),
    );
    this.codes = concat(
      above.end,
      found.map(({ codes }) => codes),
    );
    this.nodeOfRow = nodeOfRow;
    this.ownRows = Grouping.of(nodeOfRow, this.size);

    const memberCount = Math.max(0, ...levels.map(({ members }) => members.length));
    const nodes = new Uint32Array(this.size - 1).map((_, index) => index + 1);
    const { sorted } = countingSort(nodes, this.codes, memberCount + 1);
    this.children = countingSort(sorted, this.parents, this.size);
  }

  get size(): number {
    return this.parents.length;
  }

  /** -1 for the root. */
  levelOf(node: number): number {
    return this.levelStarts.findLastIndex((start) => start <= node);
  }

  /** The nodes of a level; for -1, the root. */
  nodesOf(level: number): Span {
    return { start: level < 0 ? ROOT : this.levelStarts[level], end: this.levelStarts[level + 1] };
  }

  /** In natural order. */
  childrenOf(node: number): readonly number[] {
    const { sorted, starts } = this.children;
    return Array.from(sorted.subarray(starts[node], starts[node + 1]));
  }

  /** Null for the root. */
  memberOf(node: number): FieldValue {
    return node === ROOT ? null : this.levels[this.levelOf(node)].member(this.codes[node]);
  }

  /** What tells a node from its siblings, whichever rows it has. */
  readingOf(node: number): string | number {
    return this.levels[this.levelOf(node)].readings[this.codes[node] - 1];
  }

  /** The rows at and below a node. The first call indexes all rows; later ones take constant time. */
  rowsOf(node: number): Uint32Array {
    this.rowIndex ??= indexRows(this.parents, this.nodeOfRow, this.ownRows.counts);
    const { rows, starts, ends } = this.rowIndex;
    return rows.subarray(starts[node], ends[node]);
  }
}

/**
 * The nodes of a level on which each member has one parent, which are simply its members; undefined for other levels, and
 * where a row ends. The level above, if any, must be such a one too.
 */
function nodesOfMembers({ codes, members, hasGaps }: Dimension, parent: Dimension | undefined, above: Span) {
  if (hasGaps) return undefined;
  const parentCodes = new Uint32Array(members.length + 1);
  if (parent && !findParents(parentCodes, codes, parent.codes)) return undefined;
  const parents = parentCodes.subarray(1).map((code) => (parent ? above.start + code - 1 : ROOT));
  return { parents, codes: parents.map((_, index) => index + 1) };
}

/** Fills in each code's parent, and answers whether it is the same in all rows. */
function findParents(parentCodes: Uint32Array, codes: Codes, above: Codes): boolean {
  for (let row = 0; row < codes.length; row++) {
    const code = codes[row];
    const parent = above[row];
    if (parentCodes[code] === parent) continue;
    if (parentCodes[code] !== MISSING) return false;
    parentCodes[code] = parent;
  }
  return true;
}

/** Finds each row's node on a level whose nodes are its members. */
function findNodes(nodeOfRow: Codes, codes: Codes, { start }: Span): void {
  for (let row = 0; row < nodeOfRow.length; row++) nodeOfRow[row] = start + codes[row] - 1;
}

/**
 * Moves each row that has reached the level above down to its node on this level. A grid with a cell for each parent and
 * member finds that node at once.
 */
function descendByGrid(nodeOfRow: Codes, { codes, members }: Dimension, above: Span): NewNodes {
  const width = members.length + 1;
  const grid = new Uint32Array((above.end - above.start) * width);
  let end = above.end;
  for (let row = 0; row < nodeOfRow.length; row++) {
    const parent = nodeOfRow[row];
    const code = codes[row];
    if (code === MISSING || parent < above.start) continue;
    const cell = (parent - above.start) * width + code;
    if (grid[cell] === 0) grid[cell] = end++;
    nodeOfRow[row] = grid[cell];
  }

  const found = { parents: new Uint32Array(end - above.end), codes: new Uint32Array(end - above.end) };
  for (let cell = 0; cell < grid.length; cell++) {
    if (grid[cell] === 0) continue;
    found.parents[grid[cell] - above.end] = above.start + Math.floor(cell / width);
    found.codes[grid[cell] - above.end] = cell % width;
  }
  return found;
}

/** The same for a level whose grid would take more space than the rows. */
function descendByIndex(nodeOfRow: Codes, { codes, members }: Dimension, above: Span): NewNodes {
  const pairs = new PairIndex(members.length);
  // Most members only ever have one parent, so the last node of each code spares most look-ups.
  const lastParents = new Int32Array(members.length + 1).fill(-1);
  const lastNodes = new Uint32Array(members.length + 1);
  for (let row = 0; row < nodeOfRow.length; row++) {
    const parent = nodeOfRow[row];
    const code = codes[row];
    if (code === MISSING || parent < above.start) continue;
    if (lastParents[code] !== parent) {
      lastParents[code] = parent;
      lastNodes[code] = above.end + pairs.numberOf(parent, code) - 1;
    }
    nodeOfRow[row] = lastNodes[code];
  }
  return { parents: pairs.firsts, codes: pairs.seconds };
}

/** The root's entry is 0. */
function concat(size: number, lists: readonly Uint32Array[]): Uint32Array {
  const all = new Uint32Array(size);
  let start = ROOT + 1;
  for (const list of lists) {
    all.set(list, start);
    start += list.length;
  }
  return all;
}

/** Takes linear time, and keeps the order of nodes with equal keys. */
function countingSort(nodes: Uint32Array, keys: Uint32Array, keyCount: number): SortedNodes {
  const starts = new Uint32Array(keyCount + 1);
  for (const node of nodes) starts[keys[node] + 1]++;
  for (let key = 0; key < keyCount; key++) starts[key + 1] += starts[key];
  const next = starts.slice();
  const sorted = new Uint32Array(nodes.length);
  for (const node of nodes) sorted[next[keys[node]]++] = node;
  return { sorted, starts };
}

/** A counting sort of the rows by node, which keeps each subtree's rows together. */
function indexRows(parents: Uint32Array, nodeOfRow: Codes, counts: Uint32Array): RowIndex {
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
