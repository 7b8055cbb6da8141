// Takes the values of a column out of its buffers. Libraries for Arrow trust the counts, offsets and sizes in a table. Here
// none is trusted, since a wrong one would turn other bytes into figures, or exhaust the device.
import { Type } from '@uwdata/flechette';
import type { Part } from 'engine/format/arrow-batch';
import { SECONDS_PER_DAY } from 'engine/format/dates';
import type { FlatTable } from 'engine/format/flat-table';

/** Numbers as a batch has them. */
export type StoredNumbers =
  Int8Array | Int16Array | Int32Array | Uint8Array | Uint16Array | Uint32Array | Float32Array | Float64Array;

interface ArrayKind<A> {
  readonly BYTES_PER_ELEMENT: number;
  new (buffer: ArrayBufferLike, start: number, length: number): A;
}

const MICROSECONDS = 1_000_000;
const DAYS = 0;
const MILLISECONDS = 1;
const DECIMAL_BITS = 128;
const HALF = 0;
const SINGLE = 1;

/** A view is a text's length, then the text itself or its start, its buffer and its position there. */
const VIEW_WIDTH = 4;
const LONGEST_TEXT_IN_VIEW = 12;
/** Views can share a text, so a small file could unfold into more than a device holds. */
const MOST_VIEWED_BYTES = 2 ** 30;

const TEXTS_PER_RUN = 64;

const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

/** The bits that are 0 where a value is missing, or undefined when none is. */
export function readGaps({ length, nullCount, buffers: [validity] }: Part): Uint8Array | undefined {
  if (nullCount === 0 && validity.length === 0) return undefined;
  const bits = arrayOf(Uint8Array, validity, Math.ceil(length / 8));
  let missing = 0;
  for (let row = 0; row < length; row++) missing += 1 - ((bits[row >> 3] >> (row & 7)) & 1);
  if (missing !== nullCount) throw new RangeError('its missing values are miscounted');
  return missing > 0 ? bits : undefined;
}

/**
 * The numbers of a part, or unix seconds. Where a value is missing, they are arbitrary. Dates without a time zone are read
 * at `zone`, in seconds east of UTC.
 */
export function readNumbers(typeId: number, type: FlatTable, part: Part, zone: number): StoredNumbers {
  const { length, buffers } = part;
  const scaled = (bits: number, scale: (stored: number) => number) =>
    new Float64Array(readIntegers(buffers[1], length, bits, true)).map(scale);
  switch (typeId) {
    case Type.Int:
      return readIntegers(buffers[1], length, type.int(0), type.byte(1) > 0);
    case Type.Float:
      return readFloats(buffers[1], length, type.short(0));
    case Type.Decimal: {
      const divisor = 10 ** type.int(1);
      return scaled(type.int(2, DECIMAL_BITS), (digits) => digits / divisor);
    }
    case Type.Date:
      return type.short(0, MILLISECONDS) === DAYS
        ? scaled(32, (days) => days * SECONDS_PER_DAY - zone)
        : scaled(64, (milliseconds) => milliseconds / 1000 - zone);
    default: {
      const perSecond = 1000 ** type.short(0);
      const shift = type.text(1) ? 0 : zone;
      // Nanoseconds since 1970 have more digits than a number holds.
      const toMicroseconds = (seconds: number) => Math.round(seconds * MICROSECONDS) / MICROSECONDS;
      return scaled(64, (count) => toMicroseconds(count / perSecond) - shift);
    }
  }
}

/** Gives the text of a row. */
export function readTexts(typeId: number, part: Part): (row: number) => string {
  return typeId === Type.Utf8View ? readViews(part) : readJoinedTexts(part, typeId === Type.LargeUtf8 ? 64 : 32);
}

/** Integers of any size. Those of 64 bits and more become the nearest number. */
export function readIntegers(bytes: Uint8Array, length: number, bits: number, isSigned: boolean): StoredNumbers {
  if (bits === 8) return arrayOf<StoredNumbers>(isSigned ? Int8Array : Uint8Array, bytes, length);
  if (bits === 16) return arrayOf<StoredNumbers>(isSigned ? Int16Array : Uint16Array, bytes, length);
  if (bits === 32) return arrayOf<StoredNumbers>(isSigned ? Int32Array : Uint32Array, bytes, length);
  if (bits <= 0 || bits % 64 !== 0) throw new RangeError(`its numbers have ${bits} bits`);
  const width = bits / 32;
  const words = arrayOf(Uint32Array, bytes, length * width);
  const numbers = new Float64Array(length);
  for (let row = 0; row < length; row++) {
    const first = row * width;
    let word = first + width - 1;
    // Exact as long as the number is: the words of a small negative one cancel each other out.
    let number = isSigned ? words[word] | 0 : words[word];
    while (word > first) number = number * 2 ** 32 + words[--word];
    numbers[row] = number;
  }
  return numbers;
}

function readFloats(bytes: Uint8Array, length: number, precision: number): StoredNumbers {
  if (precision === HALF) return Float64Array.from(arrayOf(Uint16Array, bytes, length), fromHalf);
  return arrayOf<StoredNumbers>(precision === SINGLE ? Float32Array : Float64Array, bytes, length);
}

function fromHalf(bits: number): number {
  const exponent = (bits >> 10) & 0x1f;
  const fraction = (bits & 0x3ff) / 0x400;
  const sign = bits & 0x8000 ? -1 : 1;
  if (exponent === 0) return sign * fraction * 2 ** -14;
  if (exponent === 0x1f) return fraction ? Number.NaN : sign * Number.POSITIVE_INFINITY;
  return sign * (1 + fraction) * 2 ** (exponent - 15);
}

function readJoinedTexts({ length, buffers: [, ends, bytes] }: Part, bits: number): (row: number) => string {
  if (length === 0) return () => '';
  const offsets = readIntegers(ends, length + 1, bits, true);
  let isAscending = offsets[0] >= 0 && offsets[length] <= bytes.length;
  for (let row = 0; row < length; row++) isAscending &&= offsets[row] <= offsets[row + 1];
  if (!isAscending) throw new RangeError('a text lies outside of its buffer');

  // A call of the decoder takes far longer than a short text, so it is spared where each character is a single byte.
  let run = { first: 0, end: 0, text: '', isPlain: false };
  return (row) => {
    if (row < run.first || row >= run.end) {
      const end = Math.min(row + TEXTS_PER_RUN, length);
      const text = decoder.decode(bytes.subarray(offsets[row], offsets[end]));
      run = { first: row, end, text, isPlain: text.length === offsets[end] - offsets[row] };
    }
    const { first, text, isPlain } = run;
    if (isPlain) return text.slice(offsets[row] - offsets[first], offsets[row + 1] - offsets[first]);
    return decoder.decode(bytes.subarray(offsets[row], offsets[row + 1]));
  };
}

function readViews({ length, buffers: [, views, ...texts] }: Part): (row: number) => string {
  const words = arrayOf(Int32Array, views, length * VIEW_WIDTH);
  let total = 0;
  for (let row = 0; row < length; row++) total += words[row * VIEW_WIDTH];
  if (total > MOST_VIEWED_BYTES) throw new RangeError('its texts are too long for a device');
  return (row) => {
    const at = row * VIEW_WIDTH;
    const size = words[at];
    const isInView = size <= LONGEST_TEXT_IN_VIEW;
    const bytes = isInView ? views : texts[words[at + 2]];
    const start = isInView ? 4 * at + 4 : words[at + 3];
    if (size < 0 || start < 0 || !(start + size <= bytes?.length)) {
      throw new RangeError('a text lies outside of its buffer');
    }
    return decoder.decode(bytes.subarray(start, start + size));
  };
}

function arrayOf<A>(Kind: ArrayKind<A>, bytes: Uint8Array, length: number): A {
  const size = Kind.BYTES_PER_ELEMENT;
  if (!(length >= 0 && length * size <= bytes.length)) throw new RangeError('it is shorter than its rows');
  const aligned = bytes.byteOffset % size === 0 ? bytes : bytes.slice();
  return new Kind(aligned.buffer, aligned.byteOffset, length);
}
