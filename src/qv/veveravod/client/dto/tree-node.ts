import { ArrayList } from 'qv/collections/array-list';
import { EventSource } from 'qv/events/event-source';

/** A node that holds a list of items and a list of child nodes. */
export class TreeNode<Item = unknown> extends EventSource {
  readonly id: string;
  private items?: ArrayList<Item> | null;
  private readonly children = new ArrayList<TreeNode<Item>>();

  constructor({ id }: { id?: string } = {}) {
    super();
    this.id = id || '1';
  }

  /** Reading creates the list when there is none; `getData` does not. */
  get data(): ArrayList<Item> {
    this.items ??= new ArrayList<Item>();
    return this.items;
  }

  set data(items: ArrayList<Item> | null | undefined) {
    this.items = items;
  }

  getData(_node?: TreeNode<Item>): ArrayList<Item> | null | undefined {
    return this.items;
  }

  getChildren(_node?: TreeNode<Item>, offset = 0, count = this.children.length): TreeNode<Item>[] {
    return this.children.source.slice(offset, offset + count);
  }

  getNumChildren(_node?: TreeNode<Item>): number {
    return this.children.length;
  }

  /** Raises no change event, unlike `addChildAt`. */
  addChild(child: TreeNode<Item>): void {
    this.children.source.push(child);
  }

  addChildAt(child: TreeNode<Item>, index: number): void {
    this.children.addItemAt(index, child);
  }

  removeChildAt(index: number): void {
    this.children.removeItemAt(index);
  }
}
