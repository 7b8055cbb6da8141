import { BtNode } from 'qv/collections/bt-node';

type Side = 'left' | 'right';
type Branch<V> = BtNode<V> | null;

/** One entry as it was when the iterator was made, and the way to its neighbours in key order. */
export interface SetIterator<V> {
  key: number;
  value: V | null;
  next(): SetIterator<V> | null;
  previous(): SetIterator<V> | null;
}

type Key = number | string | { key: number };

const OPPOSITE = { left: 'right', right: 'left' } as const;

const toKey = (key: Key): number => (typeof key === 'object' ? key.key : Number(key));
const sizeOf = (node: Branch<unknown>): number => node?.subtreeSize ?? 0;
const countedSize = (node: BtNode<unknown>): number => 1 + sizeOf(node.left) + sizeOf(node.right);
const priorityOf = (node: Branch<unknown>): number => node?.priority ?? Number.POSITIVE_INFINITY;
const sideFor = (key: number, node: BtNode<unknown>): Side => (key < Number(node.key) ? 'left' : 'right');
const depthOf = (node: Branch<unknown>): number => (node ? 1 + Math.max(depthOf(node.left), depthOf(node.right)) : 0);

/** The nearest node in key order on the given side. */
function neighbour<V>(node: BtNode<V>, side: Side): Branch<V> {
  let current = node[side];
  if (current) {
    for (let inner: Branch<V> = current; inner; inner = inner[OPPOSITE[side]]) current = inner;
    return current;
  }
  current = node;
  while (current.parent?.[side] === current) current = current.parent;
  return current.parent;
}

function iteratorAt<V>(node: Branch<V>): SetIterator<V> | null {
  if (!node) return null;
  return {
    key: Number(node.key),
    value: node.value,
    next: () => iteratorAt(neighbour(node, 'right')),
    previous: () => iteratorAt(neighbour(node, 'left')),
  };
}

/**
 * An ordered map from numbers to values with access by rank. It is a treap, a search tree on the keys that is also a
 * heap on random priorities, so insertion, removal and both look-ups take logarithmic time on average.
 */
class OrderedSet<V = unknown> {
  private root: Branch<V> = null;

  get size(): number {
    return sizeOf(this.root);
  }

  get depth(): number {
    return depthOf(this.root);
  }

  /** The entry with the `rank`-th smallest key, counting from 0. */
  getItemAt(rank: number): SetIterator<V> | null {
    let node = this.root;
    let remaining = rank;
    while (node && remaining !== sizeOf(node.left)) {
      if (remaining < sizeOf(node.left)) node = node.left;
      else {
        remaining -= sizeOf(node.left) + 1;
        node = node.right;
      }
    }
    return iteratorAt(node);
  }

  getItemWithKey(key: Key): SetIterator<V> | null {
    return iteratorAt(this.find(toKey(key)));
  }

  setItemWithKey(keyOrIterator: Key, value: V): void {
    const key = toKey(keyOrIterator);
    const parent = this.descend(key);
    if (parent?.key === key) {
      parent.value = value;
      return;
    }
    const node = new BtNode({ key, value, parent, priority: Math.random(), subtreeSize: 1 });
    if (parent) parent[sideFor(key, parent)] = node;
    else this.root = node;
    for (let ancestor = parent; ancestor; ancestor = ancestor.parent) ancestor.subtreeSize++;
    while (node.parent && priorityOf(node.parent) > priorityOf(node)) this.raise(node, node.parent);
  }

  /** Answers whether the key was there. */
  erase(key: Key): boolean {
    const node = this.find(toKey(key));
    if (!node) return false;
    const firstChild = () => (priorityOf(node.left) < priorityOf(node.right) ? node.left : node.right);
    for (let child = firstChild(); child; child = firstChild()) this.raise(child, node);
    for (let ancestor = node.parent; ancestor; ancestor = ancestor.parent) ancestor.subtreeSize--;
    this.replace(node, null);
    return true;
  }

  /** The nodes in key order. */
  toArray(): BtNode<V>[] {
    const nodes: BtNode<V>[] = [];
    for (let node = this.descend(Number.NEGATIVE_INFINITY); node; node = neighbour(node, 'right')) nodes.push(node);
    return nodes;
  }

  /** The keys in order. */
  toString(): number[] {
    return this.toArray().map((node) => Number(node.key));
  }

  /** A debugging aid: warns of every node whose stored size is wrong. */
  check(): void {
    for (const node of this.toArray()) {
      if (node.subtreeSize !== countedSize(node)) console.warn('subtreeSize !== node.subtreeSize');
    }
  }

  /** A debugging aid: writes the keys to the console. */
  print(): void {
    console.info(this.toString().join(' '));
  }

  private find(key: number): Branch<V> {
    const node = this.descend(key);
    return node?.key === key ? node : null;
  }

  /** The node with the key, or else the one under which it belongs. */
  private descend(key: number): Branch<V> {
    let last: Branch<V> = null;
    for (let node = this.root; node && last?.key !== key; node = node[sideFor(key, node)]) last = node;
    return last;
  }

  /** Rotates a child into its parent's place. */
  private raise(child: BtNode<V>, parent: BtNode<V>): void {
    const side = parent.left === child ? 'left' : 'right';
    const handedOver = child[OPPOSITE[side]];
    this.replace(parent, child);
    parent[side] = handedOver;
    if (handedOver) handedOver.parent = parent;
    child[OPPOSITE[side]] = parent;
    parent.parent = child;
    parent.subtreeSize = countedSize(parent);
    child.subtreeSize = countedSize(child);
  }

  private replace(node: BtNode<V>, successor: Branch<V>): void {
    const { parent } = node;
    if (successor) successor.parent = parent;
    if (parent) parent[parent.left === node ? 'left' : 'right'] = successor;
    else this.root = successor;
  }
}

export { OrderedSet as Set };
