import { range } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import { NodeList } from 'qv/collections/node-list';
import { OrlaniData } from 'qv/data/orlani-data';
import { type Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { chain, whenAll } from 'qv/execution/settled';

const ROWS_PER_BATCH = 20;

/** The rows of a grid: all of the root's descendants, which arrive together with the records of the visible columns. */
export class GridNodeList extends NodeList {
  override batchSize = ROWS_PER_BATCH;

  private readonly rowsById = new Map<number, Cached<number>>();

  constructor(
    reportID: ReportId,
    private readonly rowCount: number,
    private readonly columns: { readonly visibleDataObjectIDs: readonly string[] },
  ) {
    super(reportID, null, NodeList.NODE_TYPE_DESCENDANTS);
    this.length = rowCount;
  }

  /** Loads the rows from `start` up to `end`, as far as there are any. Answers nothing if they are at hand. */
  preload(start: number, end: number): JQuery.Promise<void> | undefined {
    const first = Math.max(0, Math.floor(start / ROWS_PER_BATCH) * ROWS_PER_BATCH);
    const indices = range(first, Math.max(first, Math.min(end, this.rowCount)), ROWS_PER_BATCH);
    const missing = indices.filter((index) => !this.storageList.getItemAt(index));
    return missing.length > 0 ? whenAll(missing.map((index) => this.getItemAt(index))) : undefined;
  }

  /** The row of a node. For one that has not been loaded the engine is asked, once, and no rows are fetched. */
  rowOf(reference: NodeReference): Cached<number> {
    const { id } = reference;
    const known = this.rowsById.get(id);
    if (known !== undefined) return known;
    const reply = OrlaniData.node(this.reportID, reference, [], [OrlaniDataNode.PROPERTY_DESCENDANT_INDEX]);
    const row = chain(reply, ({ descendantIndex = 0 }) => descendantIndex);
    this.rowsById.set(id, row);
    return row.done((index) => this.rowsById.set(id, index)).fail(() => this.rowsById.delete(id));
  }

  override batchFunction(size: number, offset: number): JQuery.Promise<OrlaniDataNode[]> {
    const reply = OrlaniData.descendants(this.reportID, null, offset, size, this.columns.visibleDataObjectIDs);
    return chain(reply, (records) => this.promoteAndMerge(records, offset));
  }

  override promoteAndMerge(records: readonly NodeRecord[], offset: number): OrlaniDataNode[] {
    for (const [position, { reference }] of records.entries()) this.rowsById.set(reference.id, offset + position);
    return super.promoteAndMerge(records, offset);
  }
}
