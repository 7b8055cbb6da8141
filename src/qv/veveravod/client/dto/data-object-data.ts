import type { ReportId } from 'platform/engine-protocol/actions';
import type { ChartTypeName, DataObjectRecord, DataObjectType } from 'platform/engine-protocol/configuration';
import type { DataRecord, NodeReference } from 'platform/engine-protocol/data';
import { NodeChart } from 'qv/chartkit/data/node-chart';
import { OrlaniData } from 'qv/data/orlani-data';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { EventSource, type EventType } from 'qv/events/event-source';
import { chain, resolved } from 'qv/execution/settled';
import { PkData } from 'qv/pelisk/pk-data';
import { type BlockRecord, buildBlockRecord } from 'qv/veveravod/client/dto/block-record';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import type { FieldFormatsById, FieldsById } from 'qv/veveravod/client/dto/do-data';

/** The node whose data the blocks show; none stands for the root. */
export type FilterNode = Pick<OrlaniDataNode, 'reference' | 'parent'> | null | undefined;

export interface DataObjectDataOptions {
  reportID: ReportId;
  dataObject: DataObjectRecord;
  filter?: FilterNode;
  fieldsById?: FieldsById;
  fieldFormatsById?: FieldFormatsById;
  isSummary?: boolean;
}

const ROOT: NodeReference = { id: 0 };

/** Loads what one first-generation block shows at the current filter node, and keeps it until that changes. */
export class DataObjectData extends EventSource {
  /** Raised when a record arrives, and for a comparison again when its range does. */
  static readonly DATA_LOADED: EventType = 'DATA_LOADED';

  reportID: ReportId;
  /** A summary's comparisons keep their own range instead of their siblings'. */
  isSummary: boolean;
  private filterNode: FilterNode;
  private config: DataObjectRecord;
  /** What is asked for and how it is read: taken from the first data object, and not from a later one. */
  private identity: Pick<DataObjectRecord, 'id' | 'type' | 'chartType'>;
  private loaded?: { record: BlockRecord | null };
  private request?: JQuery.Promise<BlockRecord | null>;

  constructor(private readonly options: DataObjectDataOptions) {
    super();
    const { id, type, chartType } = options.dataObject;
    this.identity = { id, type, chartType };
    this.config = options.dataObject;
    this.reportID = options.reportID;
    this.filterNode = options.filter;
    this.isSummary = options.isSummary === true;
  }

  get data(): BlockRecord | null {
    return this.loaded?.record ?? null;
  }

  get isLoaded(): boolean {
    return this.loaded !== undefined;
  }

  get filter(): FilterNode {
    return this.filterNode;
  }

  set filter(filter: FilterNode) {
    if ((filter?.reference ?? ROOT).id === this.filterNodeReference.id) return;
    this.filterNode = filter;
    this.reset();
  }

  get filterNodeReference(): NodeReference {
    return this.filterNode?.reference ?? ROOT;
  }

  set dataObject(config: DataObjectRecord) {
    if (config === this.config) return;
    this.config = config;
    this.reset();
  }

  set dataObjectID(id: string) {
    this.identify('id', id);
  }

  set dataObjectType(type: DataObjectType) {
    this.identify('type', type);
  }

  set chartType(chartType: ChartTypeName | undefined) {
    this.identify('chartType', chartType);
  }

  /** The record for the filter node that is current when it arrives. Callers share a request that is on its way. */
  getData(): JQuery.Promise<BlockRecord | null> {
    if (this.loaded) return resolved(this.data);
    if (this.request?.state() !== 'pending') this.request = this.load();
    return this.request;
  }

  reset(): void {
    this.loaded = undefined;
  }

  private identify<Key extends keyof typeof this.identity>(key: Key, value: (typeof this.identity)[Key]): void {
    if (value === this.identity[key]) return;
    this.identity = { ...this.identity, [key]: value };
    this.reset();
  }

  private load(): JQuery.Promise<BlockRecord | null> {
    const { identity, filterNodeReference: asked } = this;
    return chain(OrlaniData.node(this.reportID, asked, [identity.id]), ({ data }) => {
      if (asked.id === this.filterNodeReference.id && identity === this.identity) this.accept(data?.[identity.id]);
      return this.loaded ? this.data : this.load();
    });
  }

  private accept(data: DataRecord | undefined): void {
    const { fieldsById, fieldFormatsById } = this.options;
    const shown = NodeChart.of({ ...this.config, ...this.identity }, data);
    const record = buildBlockRecord(shown.configuration, new PkData(shown.data ?? {}), fieldsById, fieldFormatsById);
    if (record instanceof DoChartData) record.nodeChart = shown;
    this.loaded = { record };
    if (record instanceof DoComparisonData && !this.isSummary) this.spanSiblings(record);
    this.trigger(DataObjectData.DATA_LOADED);
  }

  /** Gives a comparison the range of the filter node and its siblings, so that their bars share one scale. */
  private spanSiblings(record: DoComparisonData): void {
    const { id } = this.identity;
    OrlaniData.stats(this.reportID, this.filterNode?.parent?.reference, [id]).done((stats) => {
      if (record !== this.data) return;
      // The root is no sibling of theirs, and without a hierarchy there are none.
      const { min, max } = stats?.[id] ?? {};
      if (typeof min === 'number') record.min = Math.min(min, record.min);
      if (typeof max === 'number') record.max = Math.max(max, record.max);
      this.trigger(DataObjectData.DATA_LOADED);
    });
  }
}
