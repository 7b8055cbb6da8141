/*
 * Maps positions to ids and ids to items of the current node, in the form that the settings
 * choose. It holds no records itself: replacing the node or the ids raises a reset so that
 * listeners read again, and changes within the ids are passed on as they are. The selection goes
 * to the engine and not to the node, which is why it alone needs the report ID.
 */
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DataRecord } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import type { ArrayList } from 'qv/collections/array-list';
import { CollectionSource } from 'qv/collections/collection-source';
import { OrlaniData } from 'qv/data/orlani-data';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { SelectionEvent } from 'qv/events/selection-event';

const logger = getLogger('qv.collections.NodeDataObjectsList');

/**
 * The data objects of one node, in the order of a list of ids. `Item` is what its settings make it hand out: a record
 * or its promise by default, a `DataObject` with `promote`, a transformed value with `transformerID`.
 */
export class NodeDataObjectsList<Item = DataRecord> extends CollectionSource {
  reportID: ReportId | null = null;
  transformerID?: string;
  /** Whether a record that the node lacks is fetched. */
  autoHydrate = true;
  promote = false;
  private currentNode?: OrlaniDataNode | null;
  private ids?: ArrayList<string> | null;
  private selection?: readonly number[] | null;

  get length(): number {
    return this.ids?.length ?? 0;
  }

  get node(): OrlaniDataNode | null | undefined {
    return this.currentNode;
  }

  set node(node: OrlaniDataNode | null | undefined) {
    if (node === this.currentNode) return;
    this.currentNode = node;
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  /** The ids. Their changes are raised again by this list. */
  get dataObjects(): ArrayList<string> | null | undefined {
    return this.ids;
  }

  set dataObjects(ids: ArrayList<string> | null | undefined) {
    if (ids === this.ids) return;
    // Without this, changes to the replaced ids would still be raised here.
    this.ids?.off(CollectionEvent.COLLECTION_CHANGE, this.passOn, this);
    this.ids = ids;
    ids?.on(CollectionEvent.COLLECTION_CHANGE, this.passOn, this);
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  get selectedIndices(): readonly number[] | null | undefined {
    return this.selection;
  }

  /** Tells the engine the selected data object, and raises `SELECTION_CHANGE` once it knows. */
  set selectedIndices(indices: readonly number[] | null | undefined) {
    // Both checks precede the assignment, so a refused selection leaves the previous one in place.
    if (!this.reportID) throw new Error('Cannot set selectedIndices without reportID.');
    if (indices && indices.length > 1) throw new Error('Multi-select not supported at this time.');
    this.selection = indices;
    // With the ids a, b and c, the selection [1] sends b. A position for which there is no id
    // sends null.
    const selectedObject = indices?.length ? (this.ids?.getItemAt(indices[0]) ?? null) : '';
    OrlaniData.setState(this.reportID, { roven: { selectedObject } }).done(() =>
      this.trigger(SelectionEvent.SELECTION_CHANGE),
    );
  }

  getItemAt(index: number): Item | undefined {
    const id = this.ids?.getItemAt(index);
    // A position without an id gives undefined before the node is consulted, so it logs no
    // warning.
    return id == null ? undefined : this.getItemById(id);
  }

  getItemById(id: string): Item | undefined {
    // The compiler can't check this cast: `Item` has to be chosen to match `promote`,
    // `autoHydrate` and `transformerID`.
    return this.lookUp(id) as Item | undefined;
  }

  setItemAt(index: number, record: DataRecord): void {
    const id = this.ids?.getItemAt(index);
    // Writes into the node's own data, so whatever else reads that node sees the record too. No
    // change is raised, and without a node or an id nothing happens.
    if (this.node && id != null) this.node.data[id] = record;
  }

  reset(): void {
    if (!this.node) return;
    this.node.reset();
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  refresh(): void {
    // Unlike `reset`, this raises the change even when there is no node.
    this.node?.refresh();
    this.raiseChange(CollectionEvent.KIND_RESET);
  }

  toJSON(): object {
    return {};
  }

  override destroy(): this {
    // The ids belong to the caller and may outlive this list, so they mustn't keep its listener.
    this.ids?.off(CollectionEvent.COLLECTION_CHANGE, this.passOn, this);
    return super.destroy();
  }

  private lookUp(id: string): unknown {
    if (!this.node) {
      logger.warn('Node has not been initialized!');
      return undefined;
    }
    // Takes precedence, so with `promote` set the other two settings have no effect.
    if (this.promote) return this.node.getDataObject(id);
    // Without `autoHydrate` this reads only what the node already holds, and undefined then means
    // that the record isn't there yet. The transformer applies only when fetching is on.
    return this.autoHydrate ? this.node.getData(id, this.transformerID) : this.node.data[id];
  }

  private passOn(_event: Event, change: CollectionEvent): void {
    this.trigger(CollectionEvent.COLLECTION_CHANGE, change);
  }
}
