import type { DataRecord } from 'platform/engine-protocol/data';
import type { ArrayList } from 'qv/collections/array-list';
import { BatchList } from 'qv/collections/batch-list';
import { NodeDataObjectsList } from 'qv/collections/node-data-objects-list';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { CollectionEvent } from 'qv/events/collection-event';
import { chain, rejected, whenAll } from 'qv/execution/settled';

/** The records of one node's data objects, of which a single request loads up to 100. */
export class BatchNodeDataObjectsList extends BatchList<DataRecord> {
  private readonly records = new NodeDataObjectsList();

  constructor() {
    super();
    this.records.autoHydrate = false;
    this.records.on(CollectionEvent.COLLECTION_CHANGE, (_event, change) => {
      // A batch on its way was asked of another node, or for other ids.
      this.storageList = this.records;
      this.trigger(CollectionEvent.COLLECTION_CHANGE, change);
    });
    this.storageList = this.records;
  }

  override get length(): number {
    return this.records.length;
  }

  get node(): OrlaniDataNode | null | undefined {
    return this.records.node;
  }

  set node(node: OrlaniDataNode | null | undefined) {
    this.records.node = node;
  }

  get dataObjects(): ArrayList<string> | null | undefined {
    return this.records.dataObjects;
  }

  set dataObjects(ids: ArrayList<string> | null | undefined) {
    this.records.dataObjects = ids;
  }

  /** The node keeps the records, so the batch itself has nothing to store. */
  override batchFunction(size: number, offset: number): JQuery.Promise<DataRecord[]> {
    const ids = this.dataObjects?.toArray().slice(offset, offset + size);
    if (!ids || !this.node) return rejected(new Error('The list has no node or no data objects.'));
    return chain(whenAll([this.node.getData(ids)]), () => []);
  }

  override destroy(): this {
    this.records.destroy();
    return super.destroy();
  }
}
