import { FlatTable } from 'engine/format/flat-table';
import { checkCount, MAX_BATCHES } from 'engine/limits';

export const SCHEMA = 1;
export const DICTIONARY_BATCH = 2;
export const RECORD_BATCH = 3;

const FILE_MAGIC = 'ARROW1';
/** A file ends with the size of its footer and the magic. */
const FILE_END_SIZE = 4 + FILE_MAGIC.length;
const BLOCK_WIDTH = 3;
const CONTINUATION = -1;
const PREFIX_SIZE = 8;
const BIG_ENDIAN = 1;

export interface Message {
  kind: number;
  header: FlatTable;
  body: Uint8Array;
  /** Where the next one begins in a stream. */
  end: number;
}

/** The parts of an Arrow table. */
export interface Framing {
  /** The columns. */
  schema: FlatTable[];
  /** Dictionaries and rows, in the order in which they apply. */
  batches: Message[];
}

/** Finds the parts of an Arrow stream, where they follow each other, or of a file, whose footer lists them. */
export function readFraming(bytes: Uint8Array): Framing {
  const { schema, batches } = textAt(bytes, 0) === FILE_MAGIC ? readFile(bytes) : readStream(bytes);
  if (schema.short(0) === BIG_ENDIAN) throw new Error('its numbers are big-endian');
  return { schema: schema.tables(1), batches };
}

function readStream(bytes: Uint8Array) {
  const messages: Message[] = [];
  for (let at = 0; at < bytes.length; at = messages[messages.length - 1].end) {
    const message = readMessage(bytes, at);
    if (!message) break;
    messages.push(message);
    checkCount('batches', messages.length - 1, MAX_BATCHES);
  }
  const [first, ...batches] = messages;
  if (first?.kind !== SCHEMA) throw new RangeError('it does not begin with a schema');
  return { schema: first.header, batches };
}

function readFile(bytes: Uint8Array) {
  const end = bytes.length - FILE_END_SIZE;
  if (textAt(bytes, end + 4) !== FILE_MAGIC) throw new Error('it is cut short');
  const size = new DataView(bytes.buffer, bytes.byteOffset + end).getInt32(0, true);
  const footer = new FlatTable(bytes.subarray(Math.max(0, end - size), end));
  const positions: number[] = [];
  for (const list of [2, 3]) {
    for (const [position] of footer.records(list, BLOCK_WIDTH)) {
      checkCount('batches', positions.push(position), MAX_BATCHES);
    }
  }
  if (hasDuplicates(positions)) throw new RangeError('its footer lists a batch twice');
  const batches = positions.flatMap((position) => readMessage(bytes, position) ?? []);
  const dictionaries = batches.filter(({ kind, header }) => kind === DICTIONARY_BATCH && !isDelta(header));
  // Which rows the second is for would be anyone's guess.
  if (hasDuplicates(dictionaries.map(({ header }) => header.long(0))))
    throw new RangeError('it has a dictionary twice');
  return { schema: footer.table(1), batches };
}

/** Whether a dictionary batch extends the one before it, rather than replace it. */
export function isDelta(header: FlatTable): boolean {
  return header.byte(2) > 0;
}

/** The message at a position, or undefined for the mark that ends a stream. */
function readMessage(bytes: Uint8Array, at: number): Message | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getInt32(at, true) !== CONTINUATION) throw new Error('it is not in the Arrow format');
  const headSize = view.getUint32(at + 4, true);
  if (headSize === 0) return undefined;
  const bodyStart = at + PREFIX_SIZE + headSize;
  const message = new FlatTable(bytes.subarray(at + PREFIX_SIZE, bodyStart));
  const end = bodyStart + message.long(3);
  if (end < bodyStart || end > bytes.length) throw new Error('it is cut short');
  return { kind: message.byte(1), header: message.table(2), body: bytes.subarray(bodyStart, end), end };
}

function textAt(bytes: Uint8Array, start: number): string {
  return String.fromCharCode(...bytes.subarray(start, start + FILE_MAGIC.length));
}

function hasDuplicates(numbers: readonly number[]): boolean {
  return new Set(numbers).size < numbers.length;
}
