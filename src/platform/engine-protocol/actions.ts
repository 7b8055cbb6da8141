import type { ConfigurationRecord, RovenRecord } from 'platform/engine-protocol/configuration';
import type {
  DataObjectSelection,
  DataRecord,
  FieldValue,
  NodeProperty,
  NodeRecord,
  NodeReference,
  ValueRange,
} from 'platform/engine-protocol/data';
import type { DocumentRecord, ReportInfoRecord } from 'platform/engine-protocol/document';
import type {
  FieldName,
  FiltersRecord,
  PartialState,
  SortOrderName,
  SortRecord,
  ViewState,
} from 'platform/engine-protocol/state';

/** Names an open document. Never 0 or empty. */
export type ReportId = number | string;

/** A page of a list; a null length runs to the end. */
export interface ListRange {
  location: number;
  length: number | null;
}

/** In this and the other queries, no node means the root. */
export interface NodeListQuery {
  node?: NodeReference | null;
  range?: ListRange | null;
  dataObjects?: DataObjectSelection | null;
  /** Asks "leaves" for the ranges that "children" always answers. */
  stats?: boolean;
}

export interface NodeQuery {
  node?: NodeReference | null;
  dataObjects?: DataObjectSelection | null;
  properties?: readonly NodeProperty[] | null;
}

/** What each data object draws at most and at least, by data-object id. */
export type RangesByDataObject = Record<string, ValueRange>;

export interface NodeListReply {
  nodes: NodeRecord[];
  /** Of the data objects that were asked for, over the whole list whatever the range. */
  stats?: RangesByDataObject;
}

/** The fields by which a level can be sorted or filtered. */
export interface FieldListReply {
  /** The field that titles the level's members. */
  title?: Required<FieldName>;
  /** By data-object id. */
  dataObjects: Record<string, { name: string; fields: Required<FieldName>[] }[]>;
}

export interface SortFieldsReply extends FieldListReply {
  selectedOrder?: SortOrderName;
  /** Absent or null for the natural order. */
  selectedField?: Required<FieldName> | null;
}

export interface ConfigurationReply extends ConfigurationRecord {
  reportInfo: ReportInfoRecord;
}

/** A GET request whose answer a template needs. */
export interface HttpRequestRecord {
  url: string;
  headers: Record<string, string>;
}

export interface HttpResponseRecord {
  httpResponse: { url: string; headers: Record<string, string>; statusCode: number };
}

/** One step of filling in a template: exactly one of `error`, `httpRequest` and `document` is present. */
export interface ImportReply {
  error?: { message: string };
  httpRequest?: HttpRequestRecord;
  progress?: { fractionComplete: number };
  document?: DocumentRecord;
}

/** Every action of the service "OrlaniReport", with its argument list and its reply. */
export interface EngineActions {
  openReport: { args: [path: string]; reply: ReportId };
  closeReport: { args: [report: ReportId]; reply: null };
  document: { args: [report: ReportId]; reply: DocumentRecord };
  getConfiguration: { args: [report: ReportId]; reply: ConfigurationReply };

  node: { args: [report: ReportId, query: NodeQuery]; reply: NodeRecord };
  children: { args: [report: ReportId, query: NodeListQuery]; reply: NodeListReply };
  leaves: { args: [report: ReportId, query: NodeListQuery]; reply: NodeListReply };
  descendants: { args: [report: ReportId, query: NodeListQuery]; reply: NodeListReply };
  search: { args: [report: ReportId, query: { term: string }]; reply: NodeListReply };
  getDataAtNode: {
    args: [query: { reportId: ReportId; dataObjectId: string; node?: NodeReference | null }];
    reply: DataRecord;
  };
  /** The ranges of the columns, by the id of each visible level. */
  extrema: { args: [report: ReportId]; reply: { extrema: Record<string, RangesByDataObject> } };
  /** The range that a threshold editor offers. */
  thresholds: { args: [report: ReportId, query: { dataObject: string }]; reply: ValueRange };
  roven: { args: [report: ReportId, query: { node?: NodeReference | null }]; reply: { roven: RovenRecord } };

  set_hidden_levels: { args: [report: ReportId, change: { hiddenLevels: readonly string[] }]; reply: null };
  /** Without a level id, about the sort over all levels. */
  sort_fields: { args: [report: ReportId, query: { levelId?: string | null }]; reply: SortFieldsReply };
  sort: { args: [report: ReportId, change: SortRecord & { levelId?: string | null }]; reply: null };
  filter_fields: { args: [report: ReportId, query: { levelId?: string | null }]; reply: FieldListReply };
  filter: { args: [report: ReportId, change: { filters: FiltersRecord }]; reply: null };
  unique_values: {
    args: [report: ReportId, query: { fieldId: string; fieldType?: string | null; range?: ListRange | null }];
    reply: { uniqueValues: FieldValue[] };
  };
  state: { args: [report: ReportId]; reply: ViewState };
  set_state: { args: [report: ReportId, state: ViewState | PartialState]; reply: null };

  import: { args: [report: ReportId, target: { destination: string }]; reply: ImportReply };
  httpResponse: { args: [report: ReportId, response: HttpResponseRecord, body: string]; reply: ImportReply };
}

export type ActionName = keyof EngineActions;
export type ActionArgs<A extends ActionName> = EngineActions[A]['args'];
export type ActionReply<A extends ActionName> = EngineActions[A]['reply'];

/**
 * An entry of a batch. The service's one bridge action, "execute", takes an action's name and its arguments, or "batch"
 * and a list of these, which is answered with the list of their replies. A failure is a text, and fails the whole batch.
 */
export interface QueuedAction {
  action: string;
  args: readonly unknown[];
}
