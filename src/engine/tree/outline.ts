import type { Field } from 'engine/model/fields';
import { sortedBy } from 'engine/table/dimension';
import type { Slice } from 'engine/tree/cube';
import { Namesakes } from 'engine/tree/namesakes';
import { ROOT } from 'engine/tree/tree';
import { memoize } from 'es-toolkit';
import type { SortOrderName } from 'platform/engine-protocol/state';

/** How one level is shown. */
export interface LevelView {
  hidden: boolean;
  order: SortOrderName;
  /** Absent for the natural order. */
  sortField?: Field;
}

const NOT_SHOWN = -1;

/**
 * The tree as it is shown: filtered, sorted, and with the members of hidden levels replaced by their children. It is
 * built in one walk, after which any page of any list costs only its length.
 */
export class Outline {
  readonly namesakes: Namesakes;
  /** The shown nodes in pre-order, without the root. */
  private readonly list: Uint32Array;
  private listed = 0;
  private readonly positions: Int32Array;
  private readonly siblingIndices: Uint32Array;
  private readonly descendantCounts: Uint32Array;
  private readonly leafCounts: Uint32Array;
  private readonly childLists = new Map<number, readonly number[]>();

  /** The childless nodes below a node. A sort of the deepest level ranks them across their parents. */
  readonly leavesOf = memoize((node: number): readonly number[] => {
    const leaves = this.descendantsOf(node).filter((descendant) => this.descendantCounts[descendant] === 0);
    const deepest = this.levels.findLastIndex(({ hidden }) => !hidden);
    return this.levels[deepest]?.sortField ? this.sorted(leaves, deepest) : leaves;
  });

  constructor(
    private readonly slice: Slice,
    private readonly levels: readonly LevelView[],
  ) {
    const { size } = slice.cube.tree;
    this.namesakes = new Namesakes(slice.cube.tree, (level) => levels[level].hidden);
    this.list = new Uint32Array(size);
    this.positions = new Int32Array(size).fill(NOT_SHOWN);
    this.siblingIndices = new Uint32Array(size);
    this.descendantCounts = new Uint32Array(size);
    this.leafCounts = new Uint32Array(size);
    this.walk(ROOT, 0);
  }

  isShown(node: number): boolean {
    return this.positions[node] !== NOT_SHOWN;
  }

  childrenOf(node: number): readonly number[] {
    return this.childLists.get(node) ?? [];
  }

  /** In pre-order; `start` and `end` count within the node's descendants. */
  descendantsOf(node: number, start = 0, end = Number.POSITIVE_INFINITY): number[] {
    const first = this.positions[node] + 1;
    return Array.from(this.list.subarray(first + start, first + Math.min(end, this.descendantCounts[node])));
  }

  /** The nearest shown ancestor, or the root. */
  parentOf(node: number): number {
    const { parents } = this.slice.cube.tree;
    let parent = parents[node];
    while (parent !== ROOT && !this.isShown(parent)) parent = parents[parent];
    return parent;
  }

  depthOf(node: number): number {
    return node === ROOT ? 0 : this.depthOf(this.parentOf(node)) + 1;
  }

  indexOf(node: number): number {
    return this.siblingIndices[node];
  }

  /** The position among all shown nodes. One that is not shown answers with its nearest shown ancestor's, or 0. */
  positionOf(node: number): number {
    return Math.max(0, this.positions[this.isShown(node) ? node : this.parentOf(node)]);
  }

  descendantCountOf(node: number): number {
    return this.descendantCounts[node];
  }

  leafCountOf(node: number): number {
    return this.leafCounts[node];
  }

  private walk(node: number, levelBelow: number): void {
    let level = levelBelow;
    while (this.levels[level]?.hidden) level++;
    if (level >= this.levels.length) return;

    const children = this.sorted(this.keptBelow(node, level - levelBelow), level);
    if (children.length > 0) this.childLists.set(node, children);
    children.forEach((child, index) => {
      this.positions[child] = this.listed;
      this.list[this.listed++] = child;
      this.siblingIndices[child] = index;
      this.walk(child, level + 1);
      this.descendantCounts[node] += this.descendantCounts[child] + 1;
      this.leafCounts[node] += this.leafCounts[child] || 1;
    });
  }

  /** The kept nodes that lie `skipped` levels below a node's children, in natural order. */
  private keptBelow(node: number, skipped: number): number[] {
    const { cube, kept } = this.slice;
    const children = cube.tree.childrenOf(node).filter((child) => kept[child]);
    return skipped === 0 ? children : children.flatMap((child) => this.keptBelow(child, skipped - 1));
  }

  private sorted(nodes: number[], level: number): number[] {
    const { sortField, order } = this.levels[level];
    if (sortField) return sortedBy(nodes, this.slice.sortKeysOn(level, sortField), order);
    return order === 'DESCENDING' ? nodes.toReversed() : nodes;
  }
}
