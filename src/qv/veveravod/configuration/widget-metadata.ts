import type { ConfigurationRecord, DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { FieldDefinition } from 'platform/engine-protocol/data';
import type { MetadataRecord } from 'platform/engine-protocol/document';
import { FieldFormat } from 'qv/data/formatters/field-format';

/** Ids come from documents, so these maps inherit nothing that an id such as "constructor" could hit. */
export type ById<T> = Record<string, T | undefined>;

/** A document's data objects, fields and formats, indexed by id. */
export class WidgetMetadata {
  readonly dataObjects: ById<DataObjectRecord>;
  readonly fields: ById<FieldDefinition> = Object.create(null);
  readonly fieldFormats: ById<FieldFormat> = Object.create(null);
  /** The document's own configuration record, not a copy: the grid replaces its `hierarchy`. */
  readonly stravelConfiguration: ConfigurationRecord;
  private readonly columns?: (DataObjectRecord | undefined)[];

  constructor({ configuration = { hierarchy: [], dataObjects: [] }, dataSources }: Partial<MetadataRecord>) {
    this.stravelConfiguration = configuration;
    this.dataObjects = WidgetMetadata.GetDataObjectsById(configuration);
    this.columns = configuration.columnDataObjects?.map(({ id }) => this.dataObjects[id]);
    if (dataSources?.[0]) WidgetMetadata.GetFieldsById(dataSources[0], this.fields, this.fieldFormats);
    else console.warn('DataSource [0] not initialized');
  }

  /** A column that names no data object leaves its slot empty. Throws for a document without columns. */
  get columnDataObjects(): (DataObjectRecord | undefined)[] {
    if (!this.columns) throw 'Column data objects have not been initialized';
    return this.columns;
  }

  static GetDataObjectsById({ dataObjects = [] }: Partial<ConfigurationRecord>): ById<DataObjectRecord> {
    const byId: ById<DataObjectRecord> = Object.create(null);
    for (const dataObject of dataObjects) byId[dataObject.id] = dataObject;
    return byId;
  }

  /** Enters every field of a data source in both maps. */
  static GetFieldsById(
    dataSource: { fields?: FieldDefinition[] },
    fields: ById<FieldDefinition>,
    fieldFormats: ById<FieldFormat>,
  ): void {
    for (const field of dataSource.fields ?? []) {
      fields[field.id] = field;
      fieldFormats[field.id] = new FieldFormat(field);
    }
  }
}
