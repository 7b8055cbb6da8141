import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { BatchList } from 'qv/collections/batch-list';
import { isPending } from 'qv/collections/list';
import { OrlaniData } from 'qv/data/orlani-data';
import { type Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { CollectionEvent } from 'qv/events/collection-event';
import { chain, rejected, resolved } from 'qv/execution/settled';

/** For each kind of list, the action that lists its nodes and the property that counts them. */
const KINDS = {
  NODE_TYPE_CHILDREN: { action: 'children', lengthProperty: 'count' },
  NODE_TYPE_LEAVES: { action: 'leaves', lengthProperty: 'leafCount' },
  NODE_TYPE_DESCENDANTS: { action: 'descendants', lengthProperty: 'descendantCount' },
} as const;

export type NodeType = keyof typeof KINDS;

const NODES_PER_BATCH = 10;
/** Without their records, nodes are small. */
const NODES_PER_SEARCH = 1000;
const NOT_FOUND = -1;

const logger = getLogger('qv.collections.NodeList');

/** The children, leaves or descendants of a node, loaded ten at a time together with some of their records. */
export class NodeList extends BatchList<OrlaniDataNode> {
  static readonly NODE_TYPE_CHILDREN = 'NODE_TYPE_CHILDREN';
  static readonly NODE_TYPE_LEAVES = 'NODE_TYPE_LEAVES';
  static readonly NODE_TYPE_DESCENDANTS = 'NODE_TYPE_DESCENDANTS';

  override batchSize = NODES_PER_BATCH;
  private reference?: NodeReference | null;
  /** Nodes that were loaded for other data objects lack the records of the current ones. */
  private dataObjectsChanged = false;

  constructor(
    readonly reportID: ReportId,
    nodeReference?: NodeReference | null,
    readonly nodeType: NodeType = NodeList.NODE_TYPE_CHILDREN,
    private dataObjectIds?: readonly string[] | null,
  ) {
    super();
    this.nodeReference = nodeReference;
  }

  get nodeReference(): NodeReference | null | undefined {
    return this.reference;
  }

  /** With a reference the list learns its length, then raises a reset. Without one, its creator sets the length. */
  set nodeReference(reference: NodeReference | null | undefined) {
    this.reference = reference;
    if (!reference || !this.reportID || !native.bridge) return;
    const { lengthProperty } = this.kind;
    OrlaniData.node(this.reportID, reference, undefined, [lengthProperty])
      .done((node) => {
        this.length = node[lengthProperty];
        this.raiseChange(CollectionEvent.KIND_RESET);
      })
      .fail((reason) => logger.error(`Failed to retrieve node for ${JSON.stringify(reference)}`, reason));
  }

  /** The ids of the data objects whose records come with each node. */
  get dataObjects(): readonly string[] | null | undefined {
    return this.dataObjectIds;
  }

  set dataObjects(ids: readonly string[] | null | undefined) {
    if (this.dataObjectIds) this.dataObjectsChanged = true;
    this.dataObjectIds = ids;
  }

  override getItemAt(index: number): Cached<OrlaniDataNode> {
    const complete = (node: OrlaniDataNode | undefined) =>
      node ? this.withRecords(node) : rejected<OrlaniDataNode>(new Error('Item not found'));
    const answer = super.getItemAt(index);
    return isPending(answer) ? chain(answer, complete) : complete(answer);
  }

  /** The position of a node, or -1. Rows that are not loaded are searched a thousand at a time, and not kept. */
  getItemIndex(node: { reference?: NodeReference } | null | undefined): JQuery.Promise<number> {
    const searchFrom = (start: number, id: number): JQuery.Promise<number> => {
      for (let index = start; index < (this.length ?? 0); index++) {
        const loaded = this.storageList.getItemAt(index);
        if (loaded?.id === id) return resolved(index);
        if (loaded) continue;
        const page = OrlaniData[this.kind.action](this.reportID, this.reference, index, NODES_PER_SEARCH, []);
        return chain(page, (records) => {
          const found = records.findIndex(({ reference }) => reference.id === id);
          return found < 0 ? searchFrom(index + NODES_PER_SEARCH, id) : index + found;
        });
      }
      return resolved(NOT_FOUND);
    };
    return node?.reference ? searchFrom(0, node.reference.id) : resolved(NOT_FOUND);
  }

  /** Stores records as nodes. A node that is there already takes the record in, so views that hold it stay current. */
  promoteAndMerge(records: readonly NodeRecord[], offset: number): OrlaniDataNode[] {
    return records.map((record, position) => {
      const node = this.storageList.getItemAt(offset + position) ?? new OrlaniDataNode();
      node.merge(record);
      node.reportID = this.reportID;
      this.storageList.setItemAt(offset + position, node);
      return node;
    });
  }

  /** Forgets that the data objects were replaced. */
  reset(): void {
    this.dataObjectsChanged = false;
  }

  override batchFunction(size: number, offset: number): JQuery.Promise<OrlaniDataNode[]> {
    const records = OrlaniData[this.kind.action](this.reportID, this.reference, offset, size, this.dataObjectIds);
    return chain(records, (nodes) => this.promoteAndMerge(nodes, offset));
  }

  private get kind() {
    return KINDS[this.nodeType] ?? KINDS.NODE_TYPE_CHILDREN;
  }

  private withRecords(node: OrlaniDataNode): Cached<OrlaniDataNode> {
    const records = this.dataObjectsChanged ? node.getData(this.dataObjectIds ?? []) : undefined;
    return isPending(records) ? chain(records, () => node) : node;
  }
}
