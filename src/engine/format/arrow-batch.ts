import { Type } from '@uwdata/flechette';
import type { Message } from 'engine/format/arrow-framing';
import type { FlatTable } from 'engine/format/flat-table';

/** Of the columns of each type. The types that are missing here have children at most. */
const BUFFER_COUNTS: Partial<Record<number, number>> = {
  [Type.Int]: 2,
  [Type.Float]: 2,
  [Type.Binary]: 3,
  [Type.Utf8]: 3,
  [Type.Bool]: 2,
  [Type.Decimal]: 2,
  [Type.Date]: 2,
  [Type.Time]: 2,
  [Type.Timestamp]: 2,
  [Type.Interval]: 2,
  [Type.List]: 2,
  [Type.Struct]: 1,
  [Type.FixedSizeBinary]: 2,
  [Type.FixedSizeList]: 1,
  [Type.Map]: 2,
  [Type.Duration]: 2,
  [Type.LargeBinary]: 3,
  [Type.LargeUtf8]: 3,
  [Type.LargeList]: 2,
  [Type.BinaryView]: 2,
  [Type.Utf8View]: 2,
  [Type.ListView]: 3,
  [Type.LargeListView]: 3,
};
const SPARSE = 0;

/** What a batch holds of one column. */
export interface Part {
  length: number;
  nullCount: number;
  /** The first has a bit for each value, or is empty where none is missing. */
  buffers: Uint8Array[];
}

/** Deals out the buffers of a batch. The columns take theirs in the schema's order, each before its children. */
export class BatchDealer {
  private readonly nodes: Iterator<number[]>;
  private readonly regions: Iterator<number[]>;
  private readonly viewBufferCounts: Iterator<number[]>;
  private end = 0;

  constructor(
    batch: FlatTable,
    private readonly body: Message['body'],
  ) {
    if (batch.has(3)) throw new Error('it is compressed inside, which only the archive around it may be');
    this.nodes = batch.records(1, 2);
    this.regions = batch.records(2, 2);
    this.viewBufferCounts = batch.records(4, 1);
  }

  /** The part of the next column: its indices, where it has a dictionary. */
  take(field: FlatTable): Part {
    return field.has(4) ? this.deal(2) : this.takeValues(field);
  }

  /** The part of the next column, or the entries of its dictionary. */
  takeValues(field: FlatTable): Part {
    const part = this.deal(this.bufferCount(field));
    for (const child of field.tables(5)) this.take(child);
    return part;
  }

  /** Fails when something is left over, since it is then uncertain which column has which buffer. */
  finish(): void {
    if (!this.nodes.next().done || !this.regions.next().done) throw new RangeError('a batch does not match the schema');
  }

  private deal(bufferCount: number): Part {
    const [length, nullCount] = next(this.nodes);
    return { length, nullCount, buffers: Array.from({ length: bufferCount }, () => this.nextBuffer()) };
  }

  private bufferCount(field: FlatTable): number {
    const type = field.byte(2);
    if (type === Type.Union) return field.table(3).short(0) === SPARSE ? 1 : 2;
    const isView = type === Type.Utf8View || type === Type.BinaryView;
    const [extra] = isView ? next(this.viewBufferCounts) : [0];
    return (BUFFER_COUNTS[type] ?? 0) + extra;
  }

  private nextBuffer(): Uint8Array {
    const [offset, length] = next(this.regions);
    if (length === 0) return new Uint8Array();
    if (offset < this.end || length < 0 || offset + length > this.body.length) {
      throw new RangeError('a column lies outside of its batch');
    }
    this.end = offset + length;
    return this.body.subarray(offset, this.end);
  }
}

function next(records: Iterator<number[]>): number[] {
  const { done, value } = records.next();
  if (done) throw new RangeError('a batch does not match the schema');
  return value;
}
