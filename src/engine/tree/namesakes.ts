import { PairIndex } from 'engine/tree/pair-index';
import type { Tree } from 'engine/tree/tree';
import { range } from 'es-toolkit';

/**
 * Tells apart the nodes of one name in one list. There are such nodes only below a hidden level, whose members' children
 * are listed together. It looks at all nodes, so that a filter changes no name.
 */
export class Namesakes {
  /** The number of hidden levels between each level and the shown one above it. */
  private readonly skipped: number[];
  /** By node, 1 for those that share their name. */
  private readonly shared: Uint8Array;

  constructor(
    private readonly tree: Tree,
    isHidden: (level: number) => boolean,
  ) {
    this.shared = new Uint8Array(tree.size);
    this.skipped = tree.levels.map((_, level) => level - 1 - range(level).findLastIndex((above) => !isHidden(above)));
    for (const [level, skipped] of this.skipped.entries()) if (skipped > 0 && !isHidden(level)) this.compare(level);
  }

  /** The hidden parents that tell a node from its namesakes, the nearest first. A node without namesakes needs none. */
  hiddenParentsOf(node: number): number[] {
    const parents: number[] = [];
    if (!this.shared[node]) return parents;
    for (let left = this.skipped[this.tree.levelOf(node)]; left > 0; left--) {
      parents.push(this.tree.parents[parents.at(-1) ?? node]);
    }
    return parents;
  }

  private compare(level: number): void {
    const { parents, codes } = this.tree;
    const { start, end } = this.tree.nodesOf(level);
    const names = new PairIndex();
    const firstOfName: number[] = [];
    for (let node = start; node < end; node++) {
      let shownParent = parents[node];
      for (let left = this.skipped[level]; left > 0; left--) shownParent = parents[shownParent];
      const name = names.numberOf(shownParent, codes[node]);
      firstOfName[name] ??= node;
      if (firstOfName[name] !== node) this.shared[firstOfName[name]] = this.shared[node] = 1;
    }
  }
}
