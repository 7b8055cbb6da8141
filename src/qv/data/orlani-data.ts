import type {
  ActionArgs,
  ActionName,
  ActionReply,
  HttpResponseRecord,
  ListRange,
  ReportId,
} from 'platform/engine-protocol/actions';
import type { DataObjectSelection, NodeProperty, NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import type { FieldName, FiltersRecord, PartialState, SortOrderName, ViewState } from 'platform/engine-protocol/state';
import { EngineQueue } from 'qv/data/engine-queue';
import { chain } from 'qv/execution/settled';
import { DocumentConfiguration } from 'qv/veveravod/configuration/document-configuration';

type NodeAddress = NodeReference | null | undefined;
type Selection = DataObjectSelection | null;

/** A change to the engine's view state. */
export type ReportState = PartialState;

const ROOT_ID = 0;
const FILE_PREFIXES = /^(file:\/\/)?(cdvfile:\/\/localhost\/persistent)?/;

const queue = new EngineQueue('OrlaniReport');

/** The one door to the engine. */
function orlaniReportExec<A extends ActionName>(action: A, ...args: ActionArgs<A>): JQuery.Promise<ActionReply<A>> {
  return queue.send(action, args);
}

/** The root is addressed by leaving the node out. */
const unlessRoot = (node: NodeAddress) => (node && node.id !== ROOT_ID ? node : undefined);

const listOf =
  (action: 'children' | 'leaves' | 'descendants') =>
  (
    reportId: ReportId,
    node?: NodeAddress,
    location = 0,
    length: number | null = null,
    dataObjects?: Selection,
  ): JQuery.Promise<NodeRecord[]> => {
    const range = location !== 0 || length !== null ? { location, length } : undefined;
    const reply = orlaniReportExec(action, reportId, { node: unlessRoot(node), range, dataObjects });
    return chain(reply, ({ nodes }) => nodes);
  };

/**
 * Every question that the app can ask the document engine. The questions of one frame travel together, and when one of
 * them fails, all do.
 */
export class OrlaniData {
  /** The current report, which answers the operations that may be given no report id. No report has the id 0. */
  static reportID: ReportId = 0;

  static readonly children = listOf('children');
  static readonly leaves = listOf('leaves');
  static readonly descendants = listOf('descendants');

  /** Whoever opens a report closes it. */
  static openReport(path: string, setAsCurrent = true): JQuery.Promise<ReportId> {
    return orlaniReportExec('openReport', path.replace(FILE_PREFIXES, '')).done((reportId) => {
      if (setAsCurrent) OrlaniData.reportID = reportId;
    });
  }

  static closeReport(reportId: ReportId) {
    return orlaniReportExec('closeReport', reportId);
  }

  static document(reportId: ReportId) {
    return orlaniReportExec('document', reportId);
  }

  /** Reads the record of a document that is not open, and leaves the current report as it is. */
  static getDocumentByPath(path: string): JQuery.Promise<DocumentRecord> {
    return chain(OrlaniData.openReport(path, false), (reportId) =>
      OrlaniData.document(reportId).always(() => OrlaniData.closeReport(reportId)),
    );
  }

  static getConfiguration(reportId: ReportId) {
    return chain(orlaniReportExec('getConfiguration', reportId), DocumentConfiguration.fromObject);
  }

  static node(reportId: ReportId, node?: NodeAddress, dataObjects?: Selection, properties?: readonly NodeProperty[]) {
    return orlaniReportExec('node', reportId, { node: unlessRoot(node), dataObjects, properties });
  }

  /** For a node that may have gone, as in another parameter set: a refusal fails no other question. */
  static findNode(reportId: ReportId, node?: NodeAddress): JQuery.Promise<NodeRecord> {
    return queue.send('node', [reportId, { node: unlessRoot(node), dataObjects: [], properties: ['index'] }], true);
  }

  static getDataAtNode(reportId: ReportId, dataObjectId: string, node?: NodeAddress) {
    return orlaniReportExec('getDataAtNode', { reportId, dataObjectId, node });
  }

  static search(reportId: ReportId, term: string) {
    return chain(orlaniReportExec('search', reportId, { term }), ({ nodes }) => nodes);
  }

  /** The range of each data object over all of a node's children, or over all of its leaves. */
  static stats(
    reportId: ReportId | null | undefined,
    node?: NodeAddress,
    dataObjects?: Selection,
    list: 'children' | 'leaves' = 'children',
  ) {
    const query = { node: unlessRoot(node), dataObjects, range: { location: 0, length: 1 }, stats: true };
    return chain(orlaniReportExec(list, reportId ?? OrlaniData.reportID, query), ({ stats }) => stats);
  }

  /** The range of each column, by level. */
  static extrema(reportId?: ReportId | null) {
    return chain(orlaniReportExec('extrema', reportId ?? OrlaniData.reportID), ({ extrema }) => extrema);
  }

  static thresholds(reportId: ReportId | null | undefined, dataObject: string) {
    return orlaniReportExec('thresholds', reportId ?? OrlaniData.reportID, { dataObject });
  }

  /** The dashboard layout of a node. */
  static roven(reportId?: ReportId | null, node?: NodeAddress) {
    return chain(orlaniReportExec('roven', reportId ?? OrlaniData.reportID, { node }), ({ roven }) => roven);
  }

  static setHiddenLevels(reportId: ReportId, hiddenLevels: readonly string[]) {
    return orlaniReportExec('set_hidden_levels', reportId, { hiddenLevels });
  }

  static sortFields(reportId: ReportId, levelId?: string | null) {
    return orlaniReportExec('sort_fields', reportId, { levelId: levelId || undefined });
  }

  /** Without a level it sorts all levels; without a field it restores the natural order. */
  static sort(reportId: ReportId, levelId: string | null | undefined, order: SortOrderName, field: FieldName | null) {
    return orlaniReportExec('sort', reportId, { order, field, levelId: levelId || undefined });
  }

  static filterFields(reportId: ReportId, levelId?: string | null) {
    return orlaniReportExec('filter_fields', reportId, { levelId });
  }

  static filter(reportId: ReportId, filters: FiltersRecord) {
    return orlaniReportExec('filter', reportId, { filters });
  }

  static uniqueValues(reportId: ReportId, fieldId: string, fieldType?: string | null, range?: ListRange | null) {
    return orlaniReportExec('unique_values', reportId, { fieldId, fieldType: fieldType || null, range: range ?? null });
  }

  static getState(reportId: ReportId) {
    return orlaniReportExec('state', reportId);
  }

  static setState(reportId: ReportId, state: ViewState | ReportState) {
    return orlaniReportExec('set_state', reportId, state);
  }

  /** Starts filling in a template, into a new document at `destination`. */
  static import(reportId: ReportId, destination: string) {
    return orlaniReportExec('import', reportId, { destination });
  }

  static httpResponse(reportId: ReportId, response: HttpResponseRecord, body: string) {
    return orlaniReportExec('httpResponse', reportId, response, body);
  }
}
