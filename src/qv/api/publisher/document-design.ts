import { omit } from 'es-toolkit';
import type { CallParameters } from 'qv/api/client';
import { type AccountArgument, PublisherSession } from 'qv/api/publisher/publisher-session';
import type { Member } from 'qv/data/mapping/dimension-mapping';
import { Document } from 'qv/veveravod/publisher/document';
import type { Id, OptionalId } from 'qv/veveravod/publisher/metadata/data-source-metadata';

type Verb = 'get' | 'put' | 'post' | 'delete';
type LevelFilter = { name?: string; value?: unknown; dimensionId?: Id };
type LevelArgument = Id | { dimensionId: Id; filters?: readonly LevelFilter[] };

const toLevelFilter = ({ name, value, dimensionId }: LevelFilter) => ({ name, value, levelId: dimensionId });

/**
 * The facade's operations on the parts of one document. They all begin with an account and the document's uid, and
 * those on a data source go on with its id, which the server does not need.
 */
export class DocumentDesign extends PublisherSession {
  readonly getParameters = this.reader('parameters');
  readonly getSpreadsheetObjects = this.reader('spreadsheet_objects');
  readonly getBlocks = this.reader('block_info');

  readonly setSpreadsheetObjects = this.writer('put', 'spreadsheet_objects');
  readonly setBlocks = this.writer('put', 'block_info');

  readonly createDimension = this.writer('post', 'cube_dimension');
  readonly updateDimension = this.writer('put', 'cube_dimension');
  readonly deleteDimension = this.remover('cube_dimension');

  readonly createMeasure = this.writer('post', 'cube_measure');
  readonly updateMeasure = this.writer('put', 'cube_measure');
  readonly deleteMeasure = this.remover('cube_measure');

  readonly createAttribute = this.attributeWriter('post');
  readonly updateAttribute = this.attributeWriter('put');
  readonly deleteAttribute = this.remover('cube_dimension_attribute');

  getDocumentInfo(_account: AccountArgument, documentUid: Id) {
    return this.fetchMember('document', 'getDocument', { documentUid, contentType: 'info' });
  }

  setDocumentInfo(_account: AccountArgument, documentUid: Id, information: object) {
    return this.part('put', documentUid, { content: JSON.stringify(information) });
  }

  setParameters(_account: AccountArgument, documentUid: Id, parameters: unknown) {
    return this.part('put', documentUid, { contentType: 'parameters', content: JSON.stringify(parameters) });
  }

  getSpreadsheetXML(_account: AccountArgument, documentUid: Id): JQuery.Promise<XMLDocument> {
    return this.part<string | { xml: string }>('get', documentUid, { contentType: 'spreadsheet_xml' }).then((reply) =>
      new DOMParser().parseFromString(typeof reply === 'string' ? reply : reply.xml, 'text/xml'),
    );
  }

  setViewType(_account: AccountArgument, documentUid: Id, viewType: string) {
    return this.part('put', documentUid, { contentType: 'widget_type', content: viewType });
  }

  /** Has the server treat the source of the document being designed as a cube, or as a flat list. */
  setCubeBased(account: AccountArgument, documentUid: Id, isTransactional: boolean) {
    const document = Object.assign(Document.getInstance(), { isTransactional });
    return this.setDocumentInfo(account, documentUid, omit(document, ['dataSources']));
  }

  regroupFields(_account: AccountArgument, documentUid: Id) {
    return this.part('put', documentUid, { contentType: 'widget_fields' });
  }

  getKeyValues(
    _account: AccountArgument,
    documentUid: OptionalId,
    _source: unknown,
    levelId: Id,
    searchQuery?: string,
    limit?: number,
    offset?: number,
  ) {
    const content = JSON.stringify([{ level_id: levelId, search_query: searchQuery, limit, offset }]);
    return this.part('get', documentUid, { contentType: 'level_values', content });
  }

  /** The server counts without the filters. */
  getDimensionMemberCount(
    _account: AccountArgument,
    documentUid: OptionalId,
    _source: unknown,
    levelId: Id,
    _filters?: readonly unknown[] | null,
    searchQuery?: string,
  ) {
    const content = JSON.stringify({ level_id: levelId, searchQuery });
    return this.part<number>('get', documentUid, { contentType: 'level_values_count', content });
  }

  /** One list of members for each level. A level's own filters come before those of all levels. */
  getDimensionMembers(
    _account: AccountArgument,
    documentUid: OptionalId,
    _source: unknown,
    levels: LevelArgument | readonly LevelArgument[],
    filters?: readonly LevelFilter[] | null,
    searchQuery?: string,
    limit?: number,
    offset?: number,
  ) {
    const queries = [levels].flat().map((level) => {
      const { dimensionId, filters: own = [] } = typeof level === 'object' ? level : { dimensionId: level };
      return {
        levelId: dimensionId,
        filters: [...own, ...(filters ?? [])].map(toLevelFilter),
        searchQuery,
        limit,
        offset,
      };
    });
    return this.part<Member[][]>('post', documentUid, {
      contentType: 'level_values',
      content: JSON.stringify(queries),
    });
  }

  protected part<Reply = unknown>(verb: Verb, documentUid: OptionalId, parameters: CallParameters) {
    return this.run<Reply>(() => this.call<Reply>(`${verb}Document`, { documentUid, ...parameters }));
  }

  private reader(contentType: string) {
    return (_account: AccountArgument, documentUid: Id) => this.part('get', documentUid, { contentType });
  }

  private writer(verb: Verb, contentType: string) {
    return (_account: AccountArgument, documentUid: Id, _source: unknown, record: unknown) =>
      this.part(verb, documentUid, { contentType, content: JSON.stringify(record) });
  }

  private attributeWriter(verb: Verb) {
    return (_account: AccountArgument, documentUid: Id, _source: unknown, attribute: { dimensionId: Id }) =>
      this.part(verb, documentUid, {
        dimension_id: attribute.dimensionId,
        contentType: 'cube_dimension_attribute',
        content: JSON.stringify(attribute),
      });
  }

  private remover(contentType: string) {
    return (_account: AccountArgument, documentUid: Id, _source: unknown, id: Id) =>
      this.part('delete', documentUid, { contentType, content: { id } });
  }
}
