/*
 * Turns the values that the engine keeps by field into rows, a batch at a time. Replacing the node
 * starts a refresh, which learns the row count and then drops the loaded rows with a reset.
 * Sorting drops them too, but keeps the count. Reads and state changes both carry the current
 * node's reference and this data object's id.
 */
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DataObjectRequest, DataRecord, FieldValue } from 'platform/engine-protocol/data';
import type { DataObjectState, SortOrderName } from 'platform/engine-protocol/state';
import { ArrayList } from 'qv/collections/array-list';
import { BatchList } from 'qv/collections/batch-list';
import { OrlaniData } from 'qv/data/orlani-data';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { CollectionEvent } from 'qv/events/collection-event';
import { SelectionEvent } from 'qv/events/selection-event';
import { chain } from 'qv/execution/settled';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** One value per field, in field order. */
export type DataRow = FieldValue[];

const UNKNOWN_LENGTH = -1;

/** The rows of one data object at one node, loaded 100 at a time. The engine sorts them and keeps the selection. */
export class DataObjectList extends BatchList<DataRow> {
  private rowCount = UNKNOWN_LENGTH;
  private currentNode?: OrlaniDataNode;
  private selection?: readonly number[] | null;

  constructor(
    readonly reportID: ReportId,
    readonly widgetMetadata: WidgetMetadata | undefined,
    readonly dataObjectID: string,
  ) {
    super();
  }

  /** -1 until the engine has told. */
  override get length(): number {
    return this.rowCount;
  }

  get node(): OrlaniDataNode | undefined {
    return this.currentNode;
  }

  set node(node: OrlaniDataNode | undefined) {
    // Setting the same node again sends no request; `refresh` is the way to reload it.
    if (node === this.currentNode) return;
    this.currentNode = node;
    this.refresh();
  }

  get selectedIndices(): readonly number[] | null | undefined {
    return this.selection;
  }

  /** Only the first index reaches the engine. Raises `SELECTION_CHANGE` once it has. */
  set selectedIndices(indices: readonly number[] | null | undefined) {
    // Stored before the engine answers, so the getter shows the new selection at once while the
    // event waits. For [4, 7] the engine gets 4, yet the getter returns both; an empty or absent
    // selection is sent as null.
    this.selection = indices;
    this.sendState({ selections: { value: indices?.[0] ?? null } }).done(() =>
      this.trigger(SelectionEvent.SELECTION_CHANGE),
    );
  }

  /** Learns the length anew and forgets the loaded rows. */
  refresh(): JQuery.Promise<void> {
    // Only the count matters here, so a single row is requested and then ignored.
    return chain(this.fetch({ offset: 0, limit: 1, maxValuesLength: true }), (record) => {
      // An answer without the record or its count puts the length back to -1 instead of keeping
      // the old one.
      this.rowCount = record?.maxValuesLength ?? UNKNOWN_LENGTH;
      this.forgetRows();
    });
  }

  /** Sorts by the field at this position. */
  sort(field: number, order: SortOrderName = 'ASCENDING'): JQuery.Promise<void> {
    return chain(this.sendState({ sortField: field, sortOrder: order }), () => this.forgetRows());
  }

  override batchFunction(size: number, offset: number): JQuery.Promise<DataRow[]> {
    return chain(this.fetch({ offset, limit: size }), (record) => {
      const fields = record?.fields ?? [];
      // Transposes the answer: fields with the values [1, 2] and ['a', 'b'] give the rows [1, 'a']
      // and [2, 'b']. The first field decides the number of rows, and without fields the batch is
      // empty.
      return fields[0]?.values.map((_value, row) => fields.map((field) => field.values[row])) ?? [];
    });
  }

  override toJSON(): string {
    return '';
  }

  private fetch(page: Omit<DataObjectRequest, 'id'>): JQuery.Promise<DataRecord | undefined> {
    const id = this.dataObjectID;
    return chain(OrlaniData.node(this.reportID, this.node?.reference, [{ id, ...page }]), ({ data }) => data?.[id]);
  }

  private sendState(state: DataObjectState) {
    const dataObjects = { [this.dataObjectID]: state };
    return OrlaniData.setState(this.reportID, { dataObjects, selectedNode: this.node?.reference ?? null });
  }

  private forgetRows(): void {
    // The storage is replaced before the reset is raised, so a listener that reads at once doesn't
    // find the old rows.
    this.storageList = new ArrayList<DataRow>();
    this.raiseChange(CollectionEvent.KIND_RESET);
  }
}
