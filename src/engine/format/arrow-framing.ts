// flechette believes the counts in a table's metadata, so a forged count would exhaust the worker's memory and a
// negative length would loop for ever. This walk over the messages bounds each of them by the bytes that are there.
// Slot numbers are the positions of the members in Arrow's Message.fbs and Schema.fbs.
import { Type } from '@uwdata/flechette';

const FILE_MAGIC = 'ARROW1';
const FILE_HEADER_SIZE = 8;
const CONTINUATION = -1;
const SCHEMA = 1;
const DICTIONARY_BATCH = 2;
const NODE_SIZE = 16;
const FLAT_TYPES: readonly number[] = [Type.Int, Type.Float, Type.Utf8, Type.LargeUtf8, Type.Date, Type.Timestamp];

/** A FlatBuffers table. Every read beyond its message throws. */
class FlatTable {
  private readonly start: number;

  constructor(
    readonly view: DataView,
    pointer: number,
  ) {
    this.start = pointer + view.getInt32(pointer, true);
  }

  byte(slot: number): number {
    const at = this.find(slot);
    return at && this.view.getUint8(at);
  }

  long(slot: number): number {
    const at = this.find(slot);
    return at && Number(this.view.getBigInt64(at, true));
  }

  table(slot: number): FlatTable {
    const at = this.find(slot);
    if (!at) throw new RangeError('a message is incomplete');
    return new FlatTable(this.view, at);
  }

  /** The positions of a vector's elements. */
  vector(slot: number, elementSize = 4): number[] {
    const at = this.find(slot);
    if (!at) return [];
    const start = at + this.view.getInt32(at, true);
    const length = this.view.getUint32(start, true);
    if (start + length * elementSize > this.view.byteLength) throw new RangeError('a list outgrows its message');
    return Array.from({ length }, (_, index) => start + 4 + index * elementSize);
  }

  private find(slot: number): number {
    const layout = this.start - this.view.getInt32(this.start, true);
    const entry = 4 + 2 * slot;
    const offset = entry < this.view.getInt16(layout, true) ? this.view.getInt16(layout + entry, true) : 0;
    return offset && this.start + offset;
  }
}

/** The messages of an Arrow stream or file as a stream that is safe to decode. */
export function checkFraming(bytes: Uint8Array): Uint8Array {
  const isFile = String.fromCharCode(...bytes.subarray(0, FILE_MAGIC.length)) === FILE_MAGIC;
  const stream = isFile ? bytes.subarray(FILE_HEADER_SIZE) : bytes;
  const view = new DataView(stream.buffer, stream.byteOffset, stream.byteLength);

  let at = 0;
  while (at < stream.length) {
    if (view.getInt32(at, true) !== CONTINUATION) throw new RangeError('it is not in the Arrow format');
    const headSize = view.getUint32(at + 4, true);
    if (headSize === 0) break;
    const bodyStart = at + 8 + headSize;
    if (bodyStart > stream.length) throw new RangeError('it is cut short');
    const head = new DataView(stream.buffer, stream.byteOffset + at + 8, headSize);
    at = bodyStart + checkMessage(new FlatTable(head, 0));
  }
  if (at > stream.length) throw new RangeError('it is cut short');
  return stream.subarray(0, at);
}

/** Returns the size of the message's body. */
function checkMessage(message: FlatTable): number {
  const bodySize = message.long(3);
  if (bodySize < 0) throw new RangeError('a message has a negative size');
  message.vector(4);
  const kind = message.byte(1);
  const header = message.table(2);
  if (kind === SCHEMA) checkSchema(header);
  else checkBatch(kind === DICTIONARY_BATCH ? header.table(1) : header, bodySize);
  return bodySize;
}

function checkSchema(schema: FlatTable): void {
  schema.vector(2);
  for (const pointer of schema.vector(1)) {
    const field = new FlatTable(schema.view, pointer);
    field.vector(6);
    if (!FLAT_TYPES.includes(field.byte(2)) || field.vector(5).length > 0) {
      throw new RangeError('a column holds neither texts, numbers nor dates');
    }
  }
}

function checkBatch(batch: FlatTable, bodySize: number): void {
  batch.vector(2);
  batch.vector(4);
  for (const node of batch.vector(1, NODE_SIZE)) {
    // A value takes at least one byte.
    if (batch.view.getBigUint64(node, true) > bodySize) throw new RangeError('a column outgrows its message');
  }
}
