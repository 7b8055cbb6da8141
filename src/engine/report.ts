/*
 * Answers queries about an open document and takes the changes to its view state. A query turns
 * node references into node numbers, reads places and counts from the outline and values from the
 * records. The arrangement holds levels, sorting and filters, and the selection what is chosen on
 * the board. Records and outline are built by their getters on first need and dropped by the
 * methods that change the arrangement. The outline is built on the slice of the records, so
 * whatever drops the records must drop the outline too.
 */
import { Arrangement } from 'engine/arrangement';
import { BoardSelection } from 'engine/board-selection';
import { fieldList, fieldName } from 'engine/field-lists';
import type { Contents } from 'engine/format/pack';
import { checkSizes } from 'engine/limits';
import { thresholdRange } from 'engine/model/comparisons';
import type { Model } from 'engine/model/model';
import { documentRecord } from 'engine/records/metadata';
import { Records } from 'engine/records/records';
import { compareValues } from 'engine/table/dimension';
import { labelOf } from 'engine/table/labels';
import { Cube, type Slice } from 'engine/tree/cube';
import { applyFilters, trusted } from 'engine/tree/filter';
import { NodeIds } from 'engine/tree/node-ids';
import { Outline } from 'engine/tree/outline';
import { ROOT } from 'engine/tree/tree';
import { once, range } from 'es-toolkit';
import type {
  FieldListReply,
  ListRange,
  NodeListQuery,
  NodeListReply,
  NodeQuery,
  RangesByDataObject,
  SortFieldsReply,
} from 'platform/engine-protocol/actions';
import type { RovenRecord } from 'platform/engine-protocol/configuration';
import type {
  DataObjectRequest,
  DataObjectSelection,
  DataRecord,
  FieldValue,
  NodeProperty,
  NodeRecord,
  NodeReference,
  ValueRange,
} from 'platform/engine-protocol/data';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import type { FiltersRecord, PartialState, SortRecord, ViewState } from 'platform/engine-protocol/state';
import { searchKey } from 'platform/search-key';

/** More than anyone scrolls through, and a bound on the size of a reply to a one-letter search. */
const MAX_SEARCH_RESULTS = 1000;

/** An open document with its view state. What depends on that state is rebuilt on first need after a change. */
export class Report {
  readonly model: Model;
  private readonly cube: Cube;
  /**
   * The slice without filters. It serves as the current one while no filter is active, and answers
   * what must not depend on filters.
   */
  private readonly whole: Slice;
  private readonly ids: NodeIds;
  private readonly arrangement: Arrangement;
  private selection: BoardSelection;
  /**
   * Undefined means out of date, here and for the outline. Read both through their getters, which
   * rebuild them.
   */
  private currentRecords?: Records;
  private currentOutline?: Outline;

  constructor({ model, table }: Contents) {
    checkSizes(model, table);
    this.model = model;
    this.cube = new Cube(table, model.levels);
    this.whole = this.cube.whole();
    this.ids = new NodeIds(this.cube.tree);
    this.arrangement = new Arrangement(model);
    this.selection = new BoardSelection(model);
  }

  documentRecord(): DocumentRecord {
    return documentRecord(this.model, this.whole);
  }

  node({ node, dataObjects, properties }: NodeQuery): NodeRecord {
    return this.recordOf(this.ids.get(node), properties ?? [], dataObjects);
  }

  children(query: NodeListQuery): NodeListReply {
    const parent = this.ids.get(query.node);
    const children = this.outline.childrenOf(parent);
    const reply = this.listOf(children.slice(...boundsOf(query.range)), query);
    // The ranges cover all children, not just the page, so a scale stays the same while the user
    // scrolls.
    const stats = query.dataObjects && this.rangesOf(`children of ${parent}`, children, query.dataObjects);
    return stats ? { ...reply, stats } : reply;
  }

  leaves(query: NodeListQuery): NodeListReply {
    const parent = this.ids.get(query.node);
    const leaves = this.outline.leavesOf(parent);
    const reply = this.listOf(leaves.slice(...boundsOf(query.range)), query);
    // Worked out only on request, since there may be far more leaves than children.
    const stats = query.stats && query.dataObjects && this.rangesOf(`leaves of ${parent}`, leaves, query.dataObjects);
    return stats ? { ...reply, stats } : reply;
  }

  descendants(query: NodeListQuery): NodeListReply {
    // The bounds are handed over instead of slicing afterwards, so the outline need not list all
    // descendants for one page.
    return this.listOf(this.outline.descendantsOf(this.ids.get(query.node), ...boundsOf(query.range)), query);
  }

  /** The shown nodes whose title, as it is written out, contains the term in any case, with or without accents. */
  search(term: string): NodeListReply {
    const wanted = searchKey(term);
    const matches = this.outline.descendantsOf(ROOT).filter((node) => searchKey(this.labelOf(node)).includes(wanted));
    // Cut before the records are made, so that matches beyond the limit cost no record or path.
    const nodes = matches.slice(0, MAX_SEARCH_RESULTS).map((node) => ({
      ...this.recordOf(node, []),
      // Results are shown as they come, without the format of their level.
      title: this.labelOf(node),
      tuple: this.pathTo(node),
    }));
    return { nodes };
  }

  dataAt(reference: NodeReference | null | undefined, id: string): DataRecord {
    const record = this.records.recordAt(this.ids.get(reference), { id });
    // An unknown id is an error when asked for directly, whereas `dataOf` leaves it out of the
    // reply.
    if (!record) throw new Error(`there is no data object "${id}"`);
    return record;
  }

  /**
   * The ranges of the columns on each visible level. A line gets none unless its axis is to start at zero: on one
   * scale, all but the largest would lie flat.
   */
  extrema(): Record<string, RangesByDataObject> {
    const { records, model } = this;
    const columns = model.columns.filter(
      ({ description }) => description.chartType !== 'LINE_CHART' || description.valueAxis?.zeroBased,
    );
    const entries = this.arrangement.levelViews.flatMap(({ hidden }, level) => {
      // At most one list of nodes is made per level, however often it is asked for, and none if it
      // is not needed. It comes from the filtered slice, so the ranges follow the filters.
      const nodes = once(() => records.slice.nodesOn(level));
      return hidden ? [] : [[model.levels[level].id, records.rangesOver(`level ${level}`, nodes, columns)]];
    });
    return Object.fromEntries(entries);
  }

  thresholds(id: string): ValueRange {
    const object = this.model.dataObject(id);
    if (object.shape !== 'indicator' && object.shape !== 'comparison') throw new Error(`"${id}" is not a comparison`);
    return thresholdRange(object);
  }

  dashboardOf(reference?: NodeReference | null): RovenRecord {
    const { outline, model } = this;
    const node = this.ids.get(reference);
    // Summaries are looked up by depth and only for nodes with children. A node without children,
    // or a depth without a summary, falls through to the main dashboard.
    const summary = outline.childrenOf(node).length > 0 && model.summaryDashboards?.[outline.depthOf(node)];
    // A copy, so that changes made by the caller do not reach the model.
    return structuredClone(summary || model.dashboard);
  }

  filterFields(levelId?: string | null): FieldListReply {
    return fieldList(this.model, this.levelOrAll(levelId));
  }

  sortFields(levelId?: string | null): SortFieldsReply {
    const level = this.levelOrAll(levelId);
    const sort = this.arrangement.sortOf(level);
    // Without a stored sort the reply says ascending and names no field.
    const reply: SortFieldsReply = { ...fieldList(this.model, level), selectedOrder: sort?.order ?? 'ASCENDING' };
    if (sort?.field) reply.selectedField = fieldName(this.model.fields.get(sort.field.id));
    return reply;
  }

  /** What conditions on a field can match: each member or total of it once, sorted, whatever is filtered. */
  uniqueValues(fieldId: string, page?: ListRange | null): FieldValue[] {
    const { levels, tree } = this.cube;
    const field = this.model.fields.get(fieldId);
    // A field that is itself a level offers its members. Any other field offers its total at each
    // node below the root, taken from the unfiltered slice, so that values which are now filtered
    // out can still be chosen.
    const values = levels.some((level) => level === field)
      ? this.cube.dimensionOf(field).members
      : range(ROOT + 1, tree.size).map(this.whole.totalsOf(field));
    const present = values.filter((value) => value !== null);
    // Numbers go through `trusted` before the set compares them, so totals that it turns into the
    // same number are listed once.
    const distinct = new Set(present.map((value) => (typeof value === 'number' ? trusted(value) : value)));
    // The page is cut last, since its bounds count distinct values in sorted order.
    return [...distinct].sort(compareValues).slice(...boundsOf(page));
  }

  hideLevels(ids: readonly string[]): void {
    this.arrangement.setHidden(ids);
    // Hiding and sorting change which nodes are shown and in what order, but not the slice, so the
    // records can stay.
    this.currentOutline = undefined;
  }

  sort(sort: SortRecord, levelId?: string | null): void {
    this.arrangement.setSort(sort, this.levelOrAll(levelId));
    this.currentOutline = undefined;
  }

  filter(filters: FiltersRecord): void {
    this.arrangement.setFilters(filters);
    this.forgetFiltered();
  }

  /** Plain JSON. */
  state(): ViewState {
    // The round trip drops undefined properties and copies nested objects, so the caller cannot
    // change the state held here. On equal keys the selection wins.
    return JSON.parse(JSON.stringify({ ...this.arrangement.toState(), ...this.selection.toState() }));
  }

  /** A state with `levels` replaces the whole; one without is merged into the selection. */
  setState(state: PartialState & Partial<ViewState>): void {
    const { levels } = state;
    if (levels) {
      this.arrangement.restore({ ...state, levels });
      // Starts from an empty selection, so that nothing chosen before survives the merge below.
      // Restoring may also change the filters, hence both records and outline are dropped.
      this.selection = new BoardSelection(this.model);
      this.forgetFiltered();
    }
    // Runs in both cases. Without `levels` the records and the outline are kept, as neither slice
    // nor arrangement has changed.
    this.selection.merge(state);
  }

  private forgetFiltered(): void {
    this.currentRecords = undefined;
    this.currentOutline = undefined;
  }

  private get records(): Records {
    if (!this.currentRecords) {
      const filters = this.arrangement.activeFilters;
      const slice = filters.length > 0 ? applyFilters(this.cube, this.model.fields, filters) : this.whole;
      // The callback reads `this.selection` when called, so records built earlier also see a
      // selection that `setState` has replaced. Passing the selection itself would tie them to the
      // old one.
      this.currentRecords = new Records(this.model, slice, (node) => this.selection.viewAt(this.ids.referenceTo(node)));
    }
    return this.currentRecords;
  }

  private get outline(): Outline {
    this.currentOutline ??= new Outline(this.records.slice, this.arrangement.levelViews);
    return this.currentOutline;
  }

  private levelOrAll(levelId?: string | null): number | undefined {
    // Null, undefined and an empty id all stand for no particular level.
    return levelId ? this.model.levelIndex(levelId) : undefined;
  }

  private rangesOf(list: string, nodes: readonly number[], asked: DataObjectSelection): RangesByDataObject {
    // Accepts plain ids as well as requests; ids that the model does not know are dropped.
    const objects = asked.flatMap((request) => this.model.dataObjects.get(toRequest(request).id) ?? []);
    // Which nodes are in the list depends on the hidden levels.
    const levels = this.arrangement.levelViews.map(({ hidden }) => (hidden ? '-' : '+')).join('');
    // With three levels of which the second is hidden, the name ends in "+-+", which keeps it
    // apart from the same list with all levels shown. Sorting is left out because order does not
    // change a range, and filters because a change of them makes new records.
    return this.records.rangesOver(`${list} ${levels}`, () => nodes, objects);
  }

  private listOf(nodes: readonly number[], { dataObjects }: NodeListQuery): NodeListReply {
    // The index is asked for in every list, and `recordOf` passes it on to the parents as well.
    return { nodes: nodes.map((node) => this.recordOf(node, ['index'], dataObjects)) };
  }

  /**
   * Calls itself for the parent up to the root, whose parent is null, so a node at depth 2 carries
   * two nested records. Parents get the same properties but no data, which would otherwise be
   * repeated for each node of a list.
   */
  private recordOf(node: number, properties: readonly NodeProperty[], asked?: DataObjectSelection | null): NodeRecord {
    const { outline } = this;
    const record: NodeRecord = {
      reference: this.ids.referenceTo(node),
      title: this.titleOf(node),
      depth: outline.depthOf(node),
      count: outline.childrenOf(node).length,
      leafCount: outline.leafCountOf(node),
      parent: node === ROOT ? null : this.recordOf(outline.parentOf(node), properties),
    };
    const hiddenParents = this.hiddenParentsOf(node);
    if (hiddenParents.length > 0) record.hiddenParents = hiddenParents;
    if (properties.includes('index')) record.index = outline.indexOf(node);
    if (properties.includes('descendantIndex')) record.descendantIndex = outline.positionOf(node);
    if (properties.includes('descendantCount')) record.descendantCount = outline.descendantCountOf(node);
    if (asked) record.data = this.dataOf(node, asked);
    return record;
  }

  private dataOf(node: number, asked: DataObjectSelection): Record<string, DataRecord> {
    const data: Record<string, DataRecord> = {};
    for (const request of asked.map(toRequest)) {
      const record = this.records.recordAt(node, request);
      if (record) data[request.id] = record;
    }
    return data;
  }

  /** The app writes a number as its field's totals are. Where these count the members, the title is a finished text. */
  private titleOf(node: number): string | number {
    const { tree, levels } = this.cube;
    const member = tree.memberOf(node);
    if (member === null) return this.model.description.title;
    const { definition, memberDefinition } = levels[tree.levelOf(node)];
    // The two definitions are compared by identity: an equal copy would count as different and
    // turn the member into text.
    return definition === memberDefinition ? member : labelOf(member, memberDefinition);
  }

  private labelOf(node: number): string {
    const { tree, levels } = this.cube;
    return labelOf(tree.memberOf(node), levels[tree.levelOf(node)].memberDefinition);
  }

  private hiddenParentsOf(node: number): string[] {
    return this.outline.namesakes.hiddenParentsOf(node).map((parent) => this.labelOf(parent));
  }

  private pathTo(node: number): string[] {
    // Runs from the topmost ancestor down to the node itself and leaves out the root, so a city
    // under a country gives the country, then the city.
    return node === ROOT ? [] : [...this.pathTo(this.outline.parentOf(node)), this.labelOf(node)];
  }
}

function toRequest(asked: string | DataObjectRequest): DataObjectRequest {
  return typeof asked === 'string' ? { id: asked } : asked;
}

/**
 * Start and exclusive end, as `slice` takes them: location 20 with length 10 gives 20 and 30.
 * Without a length the end is infinite, which reaches to the end of the list, and without a page
 * the whole list is taken.
 */
function boundsOf(page?: ListRange | null): [start: number, end: number] {
  const start = page?.location ?? 0;
  return [start, start + (page?.length ?? Number.POSITIVE_INFINITY)];
}
