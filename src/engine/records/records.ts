import type { DataObject } from 'engine/model/data-objects';
import { BOARD_TABLE_ID, type Model } from 'engine/model/model';
import { Board, type BoardView } from 'engine/records/board';
import { DrawnRange } from 'engine/records/drawn-range';
import { type Sheet, toRecord } from 'engine/records/sheet';
import { buildSheet } from 'engine/records/sheets';
import type { Slice } from 'engine/tree/cube';
import type { RangesByDataObject } from 'platform/engine-protocol/actions';
import type { DataObjectRequest, DataRecord, ValueRange } from 'platform/engine-protocol/data';

/** The records and ranges of one slice. They are computed on first need and dropped with it, when a filter changes. */
export class Records {
  private readonly sheets = new Map<string, Sheet>();
  private readonly ranges = new Map<string, ValueRange>();
  private readonly boards = new Map<number, Board>();

  constructor(
    private readonly model: Model,
    readonly slice: Slice,
    private readonly boardViewAt: (node: number) => BoardView,
  ) {}

  /** Nothing for an id that the document lacks: a bookmark may name a column that an update has removed. */
  recordAt(node: number, request: DataObjectRequest): DataRecord | undefined {
    const sheet = this.sheetAt(node, request.id);
    return sheet && toRecord(sheet, request);
  }

  /** What each data object draws at the given nodes. `scope` names that set of nodes, for the cache. */
  rangesOver(scope: string, nodes: () => readonly number[], objects: readonly DataObject[]): RangesByDataObject {
    const rangeFor = (object: DataObject) => {
      const compute = () => this.rangeOver(nodes(), object);
      // Indicators follow the selection.
      return object.shape === 'indicator' ? compute() : cached(this.ranges, `${scope} ${object.id}`, compute);
    };
    return Object.fromEntries(objects.map((object) => [object.id, rangeFor(object)]));
  }

  /** Sheets are not kept: a level may have far more nodes than will ever be on screen. */
  private rangeOver(nodes: readonly number[], object: DataObject): ValueRange {
    const drawn = new DrawnRange(object);
    if (object.shape === 'indicator') for (const node of nodes) drawn.addSheet(this.build(node, object));
    else drawn.addNodes(this.slice, nodes);
    return drawn.range;
  }

  private sheetAt(node: number, id: string): Sheet | undefined {
    if (id === BOARD_TABLE_ID && this.model.board) return this.boardAt(node).tableSheet(this.boardViewAt(node));
    const object = this.model.dataObjects.get(id);
    if (!object) return undefined;
    // Only breakdowns are worth keeping; the rest is read from totals, or follows the selection.
    if (object.dimensions.length === 0) return this.build(node, object);
    return cached(this.sheets, `${node} ${id}`, () => this.build(node, object));
  }

  private build(node: number, object: DataObject): Sheet {
    if (object.shape === 'indicator') return this.boardAt(node).indicatorSheet(object, this.boardViewAt(node));
    return buildSheet(object.shape, object, this.slice, node);
  }

  private boardAt(node: number): Board {
    const { board } = this.model;
    if (!board) throw new Error('the document has no board');
    return cached(this.boards, node, () => new Board(board, this.slice, node));
  }
}

function cached<K, V>(cache: Map<K, V>, key: K, compute: () => V): V {
  const value = cache.get(key) ?? compute();
  cache.set(key, value);
  return value;
}
