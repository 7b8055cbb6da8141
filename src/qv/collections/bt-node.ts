type BtNodeFields<V> = Partial<
  Pick<BtNode<V>, 'key' | 'value' | 'left' | 'right' | 'parent' | 'subtreeSize' | 'priority'>
>;

/** A node of the ordered set's tree. */
export class BtNode<V = unknown> {
  key: number | null = null;
  value: V | null = null;
  left: BtNode<V> | null = null;
  right: BtNode<V> | null = null;
  parent: BtNode<V> | null = null;
  /** The number of nodes in the subtree rooted here, this one included. */
  subtreeSize = 0;
  /** No node has a smaller priority than its parent. */
  readonly priority: number | null = null;

  constructor(fields: BtNodeFields<V> = {}) {
    Object.assign(this, fields);
  }
}
