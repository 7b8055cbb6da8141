/*
 * Snapshots a grid's position, levels and columns, and rebuilds them from stored JSON. Most fields
 * are copied as they are, after the base constructor has set the shared ones. The column model
 * takes its own path, because JSON returns it as a plain object without its class.
 */
import { pick } from 'es-toolkit';
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import type { NodeRecord } from 'platform/engine-protocol/data';
import { type BookmarkFields, type RovenDetails, WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { type ColumnEntry, ColumnsModel } from 'qv/veveravod/client/columns/columns-model';

type State = BookmarkFields<StravelWidgetBookmark>;
/**
 * In parsed JSON the model is only data, so its columns are read from `_columns`.
 */
type Stored = Omit<State, 'columnModel'> & { columnModel?: { _columns?: readonly ColumnEntry[] } };

/**
 * A field missing from this list is not carried over; `columnModel` is left out because it may
 * need rebuilding.
 */
const PLAIN_FIELDS = [
  'nodeId',
  'nodeIndex',
  'columnDataObjectId',
  'indentLevels',
  'levelsConfiguration',
  'rovenVisible',
  'roven',
  'horizontalScrollPosition',
  'verticalScrollPosition',
  'focalNode',
  'levelIndex',
  'stravelNumericColumnsVisible',
  'stravelNumericColumnSelected',
  'filterLevelsEnabled',
] as const;

/** A place in a STRAVEL or GRAVO grid, with the columns and levels that it showed. */
export class StravelWidgetBookmark extends WidgetBookmark {
  declare nodeId?: number | null;
  declare nodeIndex?: number | null;
  /** The column at the grid's origin. */
  declare columnDataObjectId?: string | null;
  declare indentLevels?: boolean;
  declare levelsConfiguration?: LevelRecord[];
  declare rovenVisible?: boolean;
  declare roven?: RovenDetails | null;
  declare horizontalScrollPosition?: number;
  declare verticalScrollPosition?: number;
  declare focalNode?: Partial<Pick<NodeRecord, 'reference' | 'title'>> | null;
  declare columnModel?: ColumnsModel;
  declare levelIndex?: number;
  declare stravelNumericColumnsVisible?: boolean;
  declare stravelNumericColumnSelected?: string;
  declare filterLevelsEnabled?: boolean;

  constructor(reportUUID?: WidgetBookmark['reportUUID'], state?: State | null, parsed?: Stored | null) {
    super(reportUUID, state, parsed);
    Object.assign(this, pick(parsed ?? state ?? {}, PLAIN_FIELDS));
    const storedColumns = parsed?.columnModel?._columns;
    // Stored columns become a new `ColumnsModel`, and without them there is no model, even if
    // `state` has one. A live state's model is shared, not copied.
    const columnModel = parsed ? storedColumns && new ColumnsModel({ columns: storedColumns }) : state?.columnModel;
    if (columnModel) this.columnModel = columnModel;
  }
}
