import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { CollectionSource } from 'qv/collections/collection-source';
import type { List, MutableList } from 'qv/collections/list';
import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { memberOf } from 'qv/utils/member-of';
import { type IndexPath, inTreeOrder, pathAfterRemoval, siblingPath } from 'qv/utils/path-util';

/** A node built from a source record. */
export interface TreeNode<D = unknown> {
  data: D;
  children?: List<TreeNode<D>>;
}

/** Called for each node of a walk; `order` counts the calls. */
export type TreeVisitor<N> = (node: N, order: number, depth: number, path: number[]) => unknown;

interface Parent {
  children?: List<unknown>;
}

/** The children list of whatever stands at a path, if it has one. */
export function childrenOf(node: unknown): List<unknown> | undefined {
  return (node as Parent | null | undefined)?.children ?? undefined;
}

function childEntries<N>(node: N, path: number[]): [N, number[]][] {
  const children = childrenOf(node);
  return Array.from({ length: children?.length ?? 0 }, (_, index) => [
    children?.getItemAt(index) as N,
    [...path, index],
  ]);
}

function isMutable(list?: List<unknown>): list is MutableList<unknown> {
  return !!list && 'addItemAt' in list;
}

/**
 * The observable hierarchy behind the table and collection views, addressed by index paths. `D` is the type of the
 * source records, and `N` that of the values at the paths: nodes built from a source, unless the owner brings a
 * children list of its own.
 *
 * The root passes on the records of its own children list and raises records with `paths` for its path operations,
 * so a path operation at the top level is announced twice, once in each form.
 */
export class Tree<D = unknown, N = TreeNode<D>> extends CollectionSource {
  /** The record that this node shows; for the root, the whole source. */
  declare data: D;

  private childList?: List<N>;
  private fieldOfChildren = 'children';
  private sourceRecord?: object | null;
  private operating = false;

  /** Visits the node and its descendants level by level. */
  static IterateBFS<N = TreeNode>(node: Parent, visit: TreeVisitor<N>): void {
    const queue: [N, number[]][] = [[node as N, []]];
    for (const [order, [current, path]] of queue.entries()) {
      visit(current, order, path.length, path);
      for (const entry of childEntries(current, path)) queue.push(entry);
    }
  }

  /** Visits the node and its descendants depth first. A visit that answers false skips that node's descendants. */
  static IterateDFS<N = TreeNode>(node: Parent, visit: TreeVisitor<N>): void {
    let order = 0;
    const walk = (current: N, path: number[]): void => {
      if (visit(current, order++, path.length, path) === false) return;
      for (const [child, childPath] of childEntries(current, path)) walk(child, childPath);
    };
    walk(node as N, []);
  }

  /** True while a path operation changes the lists. Whoever follows paths ignores their records and awaits its own. */
  get isInPathOperation(): boolean {
    return this.operating;
  }

  get children(): List<N> | undefined {
    return this.childList;
  }

  set children(list: List<N> | undefined) {
    this.childList?.off?.(CollectionEvent.COLLECTION_CHANGE, this.onChildrenChange, this);
    this.childList = list;
    if (this.triggerEvents) list?.on?.(CollectionEvent.COLLECTION_CHANGE, this.onChildrenChange, this);
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  /** The field that holds a source record's child records. Writing rebuilds the nodes. */
  get childrenField(): string {
    return this.fieldOfChildren;
  }

  set childrenField(field: string) {
    this.fieldOfChildren = field;
    this.buildChildren(this.sourceRecord);
  }

  /** The nested records that the nodes are built from. */
  get source(): object | null | undefined {
    return this.sourceRecord;
  }

  set source(source: object | null | undefined) {
    this.setSourceNoEvent(source);
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  /** As writing `source`, but only the new children list is announced. */
  setSourceNoEvent(source: object | null | undefined): void {
    this.sourceRecord = source;
    this.data = source as D;
    this.buildChildren(source);
  }

  /**
   * Whatever stands at the path, which may be the promise of a pending item. A path through a node without children
   * throws, or answers null when `safe`.
   */
  getNodeAtPath(path: IndexPath, safe?: false): N;
  getNodeAtPath(path: IndexPath, safe: boolean): N | null | undefined;
  getNodeAtPath(path: IndexPath, safe = false): unknown {
    let node: unknown = this;
    for (const position of path) {
      const children = childrenOf(node);
      if (!children && safe) return null;
      if (!children) throw new Error(`No node at path [${path}]`);
      node = children.getItemAt(Number(position));
    }
    return node;
  }

  getNodesAtPaths(paths: readonly IndexPath[]): N[] {
    return paths.map((path) => this.getNodeAtPath(path));
  }

  removeNodeAtPath(path: IndexPath): void {
    this.removeNodesAtPaths([path]);
  }

  /** The record lists the paths as they were removed: last first. */
  removeNodesAtPaths(paths: readonly IndexPath[]): void {
    this.raisePathChange(CollectionEvent.KIND_REMOVE, this.remove(paths));
  }

  addNodeAtPath(path: IndexPath, value: N): void {
    this.addNodesAtPaths([path], [value]);
  }

  /** Values beyond the last path follow the value before them. */
  addNodesAtPaths(paths: readonly IndexPath[], values: readonly N[]): void {
    this.raisePathChange(CollectionEvent.KIND_INSERT, this.insert(paths, values));
  }

  setNodeAtPath(path: IndexPath, value: N, createMissing = false): void {
    if (createMissing) this.createAncestors(path);
    this.operateOn(path, (siblings, index) => siblings.setItemAt(index, value));
    this.raisePathChange(CollectionEvent.KIND_UPDATE, [path]);
  }

  /**
   * Moves the entries to the destination. A row moved down lands after the row that stood there, a row moved up
   * lands before it, and a move past the end appends.
   */
  reorderNodesAtPaths(paths: readonly IndexPath[], destination: IndexPath): void {
    const values = this.getNodesAtPaths(paths);
    this.remove(paths);
    const hasPredecessor = this.getNodeAtPath(siblingPath(destination, -1), true) != null;
    const target = hasPredecessor ? destination : pathAfterRemoval(destination, paths);
    this.insert([target.map((position) => Math.max(position, 0))], values);
    this.raiseChange(CollectionEvent.KIND_MOVE, {
      paths: [[...destination]],
      oldPaths: paths.map((path) => [...path]),
    });
  }

  override destroy(): this {
    this.childList?.off?.(CollectionEvent.COLLECTION_CHANGE, this.onChildrenChange, this);
    return super.destroy();
  }

  private onChildrenChange(_event: Event, change: CollectionEvent): void {
    if (this.triggerEvents) this.trigger(CollectionEvent.COLLECTION_CHANGE, change);
  }

  private raisePathChange(kind: CollectionEventKind, paths: readonly IndexPath[]): void {
    this.raiseChange(kind, { paths: paths.map((path) => [...path]) });
  }

  private remove(paths: readonly IndexPath[]): IndexPath[] {
    const lastFirst = inTreeOrder(paths).reverse();
    for (const path of lastFirst) this.operateOn(path, (siblings, index) => siblings.removeItemAt(index));
    return lastFirst;
  }

  private insert(paths: readonly IndexPath[], values: readonly N[]): IndexPath[] {
    const inserted: IndexPath[] = [];
    values.forEach((value, index) => {
      const path = paths[index] ?? siblingPath(inserted[index - 1], 1);
      this.operateOn(path, (siblings, position) => siblings.addItemAt(position, value));
      inserted.push(path);
    });
    return inserted;
  }

  /** Changes the list that holds the path. */
  private operateOn(path: IndexPath, change: (siblings: MutableList<unknown>, index: number) => void): void {
    const siblings = childrenOf(this.getNodeAtPath(path.slice(0, -1)));
    if (!isMutable(siblings)) throw new Error(`No list that can be changed holds path [${path}]`);
    this.operating = true;
    try {
      change(siblings, Number(path.at(-1)));
    } finally {
      this.operating = false;
    }
  }

  private createAncestors(path: IndexPath): void {
    for (let depth = 0; depth < path.length; depth++) {
      const ancestorPath = path.slice(0, depth);
      let ancestor = this.getNodeAtPath(ancestorPath) as Parent | undefined;
      if (!ancestor) {
        ancestor = this.newNode();
        this.operateOn(ancestorPath, (siblings, index) => siblings.setItemAt(index, ancestor));
      }
      ancestor.children ??= this.newList([]);
    }
  }

  private buildChildren(record: unknown): void {
    this.children = this.nodesOf(record) as List<N>;
  }

  private nodesOf(record: unknown): List<unknown> {
    const records = memberOf(record, this.fieldOfChildren);
    const nodes = (Array.isArray(records) ? records : []).map((data) => {
      const node = this.newNode();
      node.data = data;
      node.children = this.nodesOf(data);
      return node;
    });
    return this.newList(nodes);
  }

  private newNode(): Tree<unknown, unknown> {
    return setProperties(new Tree<unknown, unknown>(), { triggerEvents: this.triggerEvents });
  }

  private newList(nodes: unknown[]): ArrayList {
    // Nodes raise no property changes, so a long list is spared a handler on each of them.
    const list = setProperties(new ArrayList(), { triggerEvents: this.triggerEvents, bubbleChanges: false });
    list.source = nodes;
    return Object.assign(list, { bubbleChanges: true });
  }
}
