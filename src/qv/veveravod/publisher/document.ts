import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import { register } from 'qv/utils/register';
import { DataSourceMetadata, type Id, type Stored } from 'qv/veveravod/publisher/metadata/data-source-metadata';
import { FormattedMetadata } from 'qv/veveravod/publisher/metadata/formatted-metadata';

/** The one document that is being designed. The server facade fills it with whatever the server tells of it. */
export class Document {
  private static instance?: Document;

  declare id?: Id;
  declare uid?: string;
  declare isTransactional?: boolean;
  declare isCubeSource?: boolean;
  declare updated?: unknown;
  declare configuration?: ConfigurationRecord;
  /** The first is the active one, and has been read into a record; the others stay as they were stored. */
  dataSources?: (DataSourceMetadata | Stored)[] = [];

  static getInstance(): Document {
    Document.instance ??= new Document();
    return Document.instance;
  }

  /** The document's metadata, as the server stores it. */
  static writeExternal({ dataSources = [], configuration }: Pick<Document, 'dataSources' | 'configuration'>): Stored {
    const write = (source: DataSourceMetadata | Stored) =>
      source instanceof DataSourceMetadata ? { ...source.writeExternal(), type: source._originalType } : source;
    return { dataSources: dataSources.map(write), configuration };
  }

  get activeDataSource(): FormattedMetadata | undefined {
    const first = this.dataSources?.[0];
    return first instanceof FormattedMetadata ? first : undefined;
  }

  /** Takes over the members of a server's record, except those that the document derives. */
  assign(record: Stored): void {
    const { activeDataSource: _derived, ...members } = record;
    Object.assign(this, members);
  }

  /** Forgets everything about the previous document. */
  clear(): void {
    for (const name of Object.keys(this)) Reflect.deleteProperty(this, name);
  }
}

register('qv.veveravod.publisher.Document', Document);
