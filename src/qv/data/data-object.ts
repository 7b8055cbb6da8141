import type { ReportId } from 'platform/engine-protocol/actions';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, FieldRecord } from 'platform/engine-protocol/data';
import { DataObjectList } from 'qv/collections/data-object-list';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { OrlaniData } from 'qv/data/orlani-data';
import type { Cached, OrlaniDataNode } from 'qv/data/orlani-data-node';
import { EventSource } from 'qv/events/event-source';
import { chain, resolved } from 'qv/execution/settled';
import { PkField } from 'qv/pelisk/pk-field';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** A handle on what one chart, table or value shows at one node. */
export class DataObject extends EventSource {
  /** Set by the node that creates the data object. */
  declare configuration: DataObjectRecord;
  private fields?: PkField[];
  private hasFreshExtrema = false;
  private rows?: DataObjectList;

  constructor(
    readonly reportID: ReportId,
    readonly widgetMetadata: WidgetMetadata | undefined,
    readonly dataObjectID: string,
    readonly node: OrlaniDataNode,
  ) {
    super();
  }

  /** The rows, which load a page at a time. */
  get list(): DataObjectList {
    if (!this.rows) {
      this.rows = new DataObjectList(this.reportID, this.widgetMetadata, this.dataObjectID);
      this.rows.node = this.node;
    }
    return this.rows;
  }

  getData<T = DataRecord>(transformerId?: string | null): Cached<T> {
    return this.node.getData<T>(this.dataObjectID, transformerId);
  }

  /** Describes the columns, with the ranges of those that are no texts when asked. */
  getFields(withExtrema = false): JQuery.Promise<PkField[]> {
    if (this.fields && (!withExtrema || this.hasFreshExtrema)) return resolved(this.fields);
    const request = { id: this.dataObjectID, offset: 0, limit: 1, extrema: withExtrema || undefined };
    return chain(OrlaniData.node(this.reportID, this.node.reference, [request]), ({ data }) => {
      this.fields = (data?.[this.dataObjectID]?.fields ?? []).map((field) => this.describe(field, withExtrema));
      this.hasFreshExtrema = withExtrema;
      return this.fields;
    });
  }

  /** Forgets the record and the ranges. */
  refresh(): void {
    this._refresh();
    this.node.refresh(this.dataObjectID);
  }

  /** Forgets the fields too. */
  reset(): void {
    this._reset();
    this.node.reset(this.dataObjectID);
  }

  /** For the node, when it is refreshed. */
  _refresh(): void {
    this.hasFreshExtrema = false;
  }

  /** For the node, when it is reset. */
  _reset(): void {
    this._refresh();
    this.fields = undefined;
  }

  toJSON(): string {
    return '';
  }

  private describe({ id, dataType, min, max }: FieldRecord, withExtrema: boolean): PkField {
    const definition = id && this.widgetMetadata ? this.widgetMetadata.fields[id] : { dataType };
    const field = new PkField(definition, definition && 'id' in definition ? new FieldFormat(definition) : null);
    if (withExtrema && !PkFieldType.isString(field.dataType)) field.extrema = { min: min ?? 0, max: max ?? 0 };
    return field;
  }
}
