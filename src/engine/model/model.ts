/*
 * Turns a description into linked fields, levels, data objects and layouts, all within the
 * constructor, and throws when a name is unknown or parts don't fit together. Each step reads what
 * earlier steps stored, so their order matters. The map of data objects is the state they share:
 * the board takes its indicators from it, while columns and dashboard blocks may add to it by
 * naming a bare field.
 */
import { parseDate } from 'engine/format/dates';
import type { BlockDescription, DataObjectDescription, Description } from 'engine/format/description';
import { layOutDashboard } from 'engine/model/dashboard';
import { type DataObject, type Placement, resolveDataObject } from 'engine/model/data-objects';
import { type Field, Fields } from 'engine/model/fields';
import { within } from 'engine/validate';
import type { RovenRecord } from 'platform/engine-protocol/configuration';

/** The id under which an indicator board asks for its list of members. */
export const BOARD_TABLE_ID = 'KPI_TABLE';

/** What an indicator board lists and charts. */
export interface BoardModel {
  members: Field;
  periods: Field;
  /** In tile order; never empty. */
  indicators: DataObject[];
}

/** A description whose names are resolved and known to fit together. It needs no table. */
export class Model {
  readonly fields: Fields;
  readonly levels: readonly Field[];
  /**
   * Keeps insertion order, which sets the order of indicators and default blocks: described
   * objects first, then those made for bare fields.
   */
  readonly dataObjects = new Map<string, DataObject>();
  readonly columns: readonly DataObject[];
  readonly board?: BoardModel;
  readonly dashboard: RovenRecord;
  /** By the depth of the node that they sum up. */
  readonly summaryDashboards?: (RovenRecord | null)[];
  /** Unix seconds. */
  readonly dateCreated?: number;
  readonly dateUpdated?: number;

  constructor(readonly description: Description) {
    this.fields = new Fields(description.fields);
    this.levels = within('hierarchy', () => this.resolveLevels());
    // Must run before the columns are resolved, or a column naming a described object would be
    // looked up as a field.
    for (const object of description.dataObjects) this.addDataObject(object);
    this.columns = within('columns', () => (description.columns ?? []).map((id) => this.dataObjectOrField(id)));
    this.board = within('board', () => this.resolveBoard());
    // Needs the board to be resolved, because the default blocks are its indicators when there is
    // one.
    this.dashboard = within('dashboard', () => this.layOut(description.dashboard ?? this.defaultBlocks()));
    // A null entry stays null, so the entries after it keep their depth.
    this.summaryDashboards = within('summaryDashboards', () =>
      description.summaryDashboards?.map((blocks) => blocks && this.layOut(blocks)),
    );
    this.dateCreated = within('dateCreated', () => toSeconds(description.dateCreated));
    this.dateUpdated = within('dateUpdated', () => toSeconds(description.dateUpdated)) ?? this.dateCreated;
  }

  dataObject(id: string): DataObject {
    const object = this.dataObjects.get(id);
    if (!object) throw new Error(`there is no data object "${id}"`);
    return object;
  }

  /** The position of a level in the hierarchy. */
  levelIndex(id: string): number {
    const index = this.levels.findIndex((level) => level.id === id);
    if (index < 0) throw new Error(`there is no level "${id}"`);
    return index;
  }

  private resolveLevels(): Field[] {
    const { hierarchy, viewType } = this.description;
    // A set drops repeats: a, b, a gives size 2 against length 3.
    if (new Set(hierarchy).size < hierarchy.length) throw new Error('a field is listed twice');
    if (hierarchy.length === 0 && ['STRAVEL', 'GRAVO', 'DORVAN'].includes(viewType)) {
      throw new Error(`a ${viewType} document needs at least one level`);
    }
    return hierarchy.map((id) => this.fields.dimension(id));
  }

  private addDataObject(description: DataObjectDescription): DataObject {
    const { id } = description;
    return within(`data object "${id}"`, () => {
      // The board table's id is reserved even in a document without a board, since records are
      // looked up by the same ids.
      if (this.dataObjects.has(id) || id === BOARD_TABLE_ID) throw new Error('the id is already taken');
      const object = resolveDataObject(description, this.fields, this.placementOf(id));
      this.dataObjects.set(id, object);
      return object;
    });
  }

  private placementOf(id: string): Placement {
    // Reads the raw description because `columns` is still unset while the described objects are
    // being added.
    if (!this.description.columns?.includes(id)) return 'elsewhere';
    return this.description.viewType === 'DORVAN' ? 'listColumn' : 'gridColumn';
  }

  /** The id of a field stands for a single value that shows it. */
  private dataObjectOrField(id: string): DataObject {
    // A data object wins over a field with the same id. This also finds the object made at a
    // field's first mention, so a second mention doesn't fail as a duplicate.
    const object = this.dataObjects.get(id);
    if (object) return object;
    if (!this.fields.find(id)) throw new Error(`there is no data object or field "${id}"${this.fields.hintFor(id)}`);
    return this.addDataObject({ id, type: 'SINGLE_VALUE', dimensions: [] });
  }

  private resolveBoard(): BoardModel | undefined {
    const { board, viewType } = this.description;
    const indicators = [...this.dataObjects.values()].filter(({ shape }) => shape === 'indicator');
    // Without a board, having no indicators is fine for other view types, but a KIRVO document
    // goes on to the check below, which demands both.
    if (!board && viewType !== 'KIRVO') {
      if (indicators.length === 0) return undefined;
      throw new Error(`"${indicators[0].id}" is a COMPARE_CHART, which only a KIRVO document can have`);
    }
    if (!board || indicators.length === 0) throw new Error('it takes "board" and at least one COMPARE_CHART');
    return { members: this.fields.dimension(board.members), periods: this.fields.dimension(board.periods), indicators };
  }

  private defaultBlocks(): string[] {
    const shown = this.board?.indicators ?? [...this.dataObjects.values()];
    // List bars are left out because `layOut` would reject them.
    return shown.filter((object) => !isListBar(object) && object.shape !== 'partsAndTarget').map(({ id }) => id);
  }

  private layOut(blocks: readonly BlockDescription[]): RovenRecord {
    const layout = layOutDashboard(blocks);
    for (const { id } of layout.items) {
      // Also adds an object for a bare field, so that later lookups by a block's id succeed.
      const object = this.dataObjectOrField(id);
      if (isListBar(object)) throw new Error(`"${id}" is a list's bar, which has no labels to make a block`);
    }
    return layout;
  }
}

function isListBar({ shape, description: { type } }: DataObject): boolean {
  return shape === 'values' && (type === 'DATA_BARS' || type === 'BAR');
}

function toSeconds(date?: string | number): number | undefined {
  const seconds = typeof date === 'string' ? parseDate(date) : date;
  // An absent date passes, because `Number.isNaN(undefined)` is false; the global `isNaN` would
  // reject it.
  if (Number.isNaN(seconds)) throw new Error(`"${date}" is not a date`);
  return seconds;
}
