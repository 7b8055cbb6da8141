const LONG_SIZE = 8;
const POINTER_SIZE = 4;
/** Far more columns than any tool writes. Pointers may share a table, so a small file could unfold into too many. */
const MOST_TABLES = 2 ** 16;

/**
 * A table in FlatBuffers, the encoding of Arrow's metadata. A slot is the position of a member in Arrow's Message.fbs,
 * Schema.fbs or File.fbs, and a member that was left out reads as its default. Every read beyond the bytes throws.
 */
export class FlatTable {
  private readonly view: DataView;
  private readonly start: number;

  constructor(
    private readonly bytes: Uint8Array,
    pointer = 0,
  ) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.start = pointer + this.view.getInt32(pointer, true);
  }

  has(slot: number): boolean {
    return this.find(slot) > 0;
  }

  byte(slot: number): number {
    const at = this.find(slot);
    return at && this.view.getUint8(at);
  }

  short(slot: number, byDefault = 0): number {
    const at = this.find(slot);
    return at ? this.view.getInt16(at, true) : byDefault;
  }

  int(slot: number, byDefault = 0): number {
    const at = this.find(slot);
    return at ? this.view.getInt32(at, true) : byDefault;
  }

  long(slot: number): number {
    const at = this.find(slot);
    return at && this.longAt(at);
  }

  text(slot: number): string {
    const { start, length } = this.vector(slot, 1);
    return new TextDecoder().decode(this.bytes.subarray(start, start + length));
  }

  table(slot: number): FlatTable {
    const at = this.find(slot);
    if (!at) throw new RangeError('a message is incomplete');
    return new FlatTable(this.bytes, at);
  }

  tables(slot: number): FlatTable[] {
    const { start, length } = this.vector(slot, POINTER_SIZE);
    if (length > MOST_TABLES) throw new RangeError('a message has too many parts');
    return Array.from({ length }, (_, index) => new FlatTable(this.bytes, start + index * POINTER_SIZE));
  }

  /** The records of a vector, each of which is made of `width` 64-bit integers. */
  *records(slot: number, width: number): Generator<number[]> {
    const { start, length } = this.vector(slot, width * LONG_SIZE);
    for (let record = 0; record < length; record++) {
      const first = start + record * width * LONG_SIZE;
      yield Array.from({ length: width }, (_, at) => this.longAt(first + at * LONG_SIZE));
    }
  }

  private vector(slot: number, elementSize: number): { start: number; length: number } {
    const at = this.find(slot);
    if (!at) return { start: 0, length: 0 };
    const start = at + this.view.getInt32(at, true);
    const length = this.view.getUint32(start, true);
    if (start + POINTER_SIZE + length * elementSize > this.bytes.length) {
      throw new RangeError('a list outgrows its message');
    }
    return { start: start + POINTER_SIZE, length };
  }

  private longAt(at: number): number {
    return Number(this.view.getBigInt64(at, true));
  }

  /** The position of a member, or 0. */
  private find(slot: number): number {
    const layout = this.start - this.view.getInt32(this.start, true);
    const entry = 4 + 2 * slot;
    const offset = entry < this.view.getUint16(layout, true) ? this.view.getUint16(layout + entry, true) : 0;
    return offset && this.start + offset;
  }
}
