import type { LevelRecord } from 'platform/engine-protocol/configuration';
import type { NodeRecord } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { isPending } from 'qv/collections/list';
import type { Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { LayoutEvent } from 'qv/events/layout-event';
import { Rectangle } from 'qv/geom/rectangle';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { GridNodeList } from 'qv/widgets/stravel/data/grid-node-list';

/** Less its depth, a parent row's place in the drawing order. */
const PARENT_Z = 500;
/** Rows are handed out in runs of this many. Filled together, each costs far less than in a frame of its own. */
const ROWS_PER_RUN = 4;

const logger = getLogger('qv.widgets.stravel.RowHeadersLayout');

interface ParentRow {
  index: number;
  depth: number;
}

function makeSticky(item: LayoutAttributes, depth: number): LayoutAttributes {
  item.category = LayoutAttributes.CATEGORY_SUPPLEMENTARY_VIEW;
  item.kind = RowHeadersLayout.STICKY_HEADER;
  item.z = PARENT_Z - depth;
  return item;
}

function ancestorAt(node: OrlaniDataNode | NodeRecord | null | undefined, depth: number): typeof node {
  return node && (node.depth ?? 0) > depth ? ancestorAt(node.parent, depth) : node;
}

/**
 * The rows of the grid. The parents of the rows at the top stay pinned there, one slot for each depth, until the next
 * row of their depth pushes them out. They are found through the nodes' parents, so the rows between are never loaded.
 */
export class RowHeadersLayout extends VerticalCollectionLayout {
  static readonly STICKY_HEADER = 'STICKY_HEADER';

  /** The levels above this one stick. */
  stickyHeaderDepth = -1;
  levelsConfiguration: readonly LevelRecord[] = [];

  /** Whether this pass has met something that is still loading. */
  private isWaiting = false;

  /** Nodes down to this depth are parents. Hidden levels have no depth. */
  get parentDepth(): number {
    return this.levelsConfiguration.filter(({ hidden }, level) => !hidden && level < this.stickyHeaderDepth).length;
  }

  /**
   * Whole runs, so a few of the rows may lie outside the area. Every parent row comes as a sticky item, pinned or not,
   * so that it keeps its renderer when it arrives at the top.
   */
  override getItemsInView(rect: Rectangle): LayoutAttributes[] {
    const rows = super.getItemsInView(this.runsAround(rect));
    const { parentDepth } = this;
    if (parentDepth === 0 || rows.length === 0) return rows;

    this.isWaiting = false;
    const parents: ParentRow[] = [];
    for (const row of rows) {
      const depth = this.nodeAt(row.path[0])?.depth ?? Number.POSITIVE_INFINITY;
      if (depth > parentDepth) continue;
      parents.push({ index: row.path[0], depth });
      makeSticky(row, depth);
    }
    const pinned = this.getHeadersInView(rect, parents);
    return rows.filter(({ path }) => !pinned.some((header) => header.path[0] === path[0])).concat(pinned);
  }

  /** The row that is pinned at each depth: the parent of whatever lies under that depth's slot. */
  getStickyIndicies({ top }: Rectangle): Map<number, number> {
    const indices = new Map<number, number>();
    const first = Math.floor(Math.max(0, top) / this.rowHeight);
    for (let depth = 1; depth <= this.parentDepth; depth++) {
      const parent = ancestorAt(this.nodeAt(Math.min(first + depth - 1, this.numItems - 1)), depth);
      const index =
        parent?.depth === depth && parent.reference ? this.now(this.nodes?.rowOf(parent.reference)) : undefined;
      if (index !== undefined) indices.set(depth, index);
    }
    return indices;
  }

  private get nodes(): GridNodeList | undefined {
    const list = this.collection?.children;
    return list instanceof GridNodeList ? list : undefined;
  }

  private runsAround({ top, height }: Rectangle): Rectangle {
    const run = ROWS_PER_RUN * this.rowHeight;
    const y = Math.floor(Math.max(0, top) / run) * run;
    return new Rectangle({ y, height: height > 0 ? Math.ceil((Math.max(0, top) + height) / run) * run - y : 0 });
  }

  private getHeadersInView(rect: Rectangle, parentsInView: readonly ParentRow[]): LayoutAttributes[] {
    const { rowHeight } = this;
    return [...this.getStickyIndicies(rect)].map(([depth, index]) => {
      const slot = Math.max(0, rect.top) + (depth - 1) * rowHeight;
      const next = parentsInView.find((row) => row.index > index && row.depth <= depth)?.index ?? this.numItems;
      const header = makeSticky(this.getBoundsForItem(index), depth);
      header.y = Math.max(index * rowHeight, Math.min(slot, (next - 1) * rowHeight));
      return header;
    });
  }

  private nodeAt(index: number): OrlaniDataNode | undefined {
    return this.now(this.nodes?.getItemAt(index));
  }

  /** The value if it is at hand. Otherwise its arrival brings about another pass. */
  private now<T>(answer: Cached<T> | undefined): T | undefined {
    if (!isPending(answer)) return answer;
    if (!this.isWaiting) {
      answer.done(() => this.trigger(LayoutEvent.LAYOUT_CHANGE));
      answer.fail((reason) => logger.warn('Failed to retrieve node', reason));
    }
    this.isWaiting = true;
    return undefined;
  }
}
