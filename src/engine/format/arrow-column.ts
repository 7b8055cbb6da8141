import { Type } from '@uwdata/flechette';
import type { Part } from 'engine/format/arrow-batch';
import { readGaps, readIntegers, readNumbers, readTexts, type StoredNumbers } from 'engine/format/arrow-values';
import { zoneSeconds } from 'engine/format/dates';
import type { FlatTable } from 'engine/format/flat-table';
import type { StoredField } from 'engine/model/fields';
import { CodedColumn, type Column, NumberColumn } from 'engine/table/column';
import { type Codes, createCodes, Dimension, MemberCodes, type MemberCount, MISSING } from 'engine/table/dimension';
import { isNumbers, join, type Numbers } from 'engine/table/numbers';
import { isText } from 'engine/table/table';
import { sumBy } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';

const TEXT_TYPES: readonly number[] = [Type.Utf8, Type.LargeUtf8, Type.Utf8View];
const NUMBER_TYPES: readonly number[] = [Type.Int, Type.Float, Type.Decimal];
const DATE_TYPES: readonly number[] = [...NUMBER_TYPES, Type.Date, Type.Timestamp];
const DEFAULT_INDEX_BITS = 32;

/** An entry of a dictionary that no row has had yet. */
const UNSEEN = -1;

/** What indices stand for. It grows while batches are read. */
interface Dictionary {
  entries: FieldValue[];
  /** By index, made when the first rows are read. */
  codes?: Int32Array;
}

/** A part, with the dictionary of its indices and the number of entries that this had by then. */
interface CodedPart extends Part {
  dictionary: Dictionary;
  entryCount: number;
}

/** Collects what the batches hold of one column, and makes it a column of the engine. */
export class ArrowColumn {
  /** Undefined if its values are not in a dictionary. */
  readonly dictionaryId?: number;
  private readonly typeId: number;
  private readonly isText: boolean;
  /** Where dates without a time zone of their own are read, in seconds east of UTC. */
  private readonly zone: number;
  private readonly parts: CodedPart[] = [];
  private dictionary: Dictionary = { entries: [] };

  constructor(
    private readonly arrow: FlatTable,
    { definition: { dataType, timeZone } }: StoredField,
    private readonly memberCount: MemberCount,
  ) {
    this.typeId = arrow.byte(2);
    this.isText = isText(dataType);
    this.zone = zoneSeconds(timeZone);
    if (arrow.has(4)) this.dictionaryId = arrow.table(4).long(0);
    const readable = this.isText ? TEXT_TYPES : dataType === 'DATE' ? DATE_TYPES : NUMBER_TYPES;
    if (this.typeId !== Type.Null && !readable.includes(this.typeId)) {
      throw new Error(`its type, ${nameOf(this.typeId)}, cannot be read as ${dataType}`);
    }
  }

  /** Sets or extends the dictionary of the parts that are added from now on. */
  addEntries(part: Part, isExtension: boolean): void {
    this.memberCount.add(part.length);
    if (!isExtension) this.dictionary = { entries: [] };
    const entryAt = this.readerOf(part);
    for (let row = 0; row < part.length; row++) this.dictionary.entries.push(entryAt(row));
  }

  add(part: Part): void {
    this.parts.push({ ...part, dictionary: this.dictionary, entryCount: this.dictionary.entries.length });
  }

  build(): Column {
    const rowCount = sumBy(this.parts, ({ length }) => length);
    if (this.typeId === Type.Null) return new CodedColumn(new Dimension([], new Uint8Array(rowCount)));
    if (this.isText || this.dictionaryId !== undefined) return new CodedColumn(this.readCodes(rowCount));
    const numbers = this.parts.map((part) => this.readNumbers(part));
    return new NumberColumn(numbers.length === 1 ? numbers[0] : join(numbers));
  }

  /** Gives the value of each row of a part that is not coded, or of each entry of a dictionary. */
  private readerOf(part: Part): (row: number) => FieldValue {
    if (this.isText) {
      const gaps = readGaps(part);
      const textAt = readTexts(this.typeId, part);
      return (row) => (isGap(gaps, row) ? null : textAt(row) || null);
    }
    const numbers = this.readNumbers(part);
    return (row) => (Number.isNaN(numbers[row]) ? null : numbers[row]);
  }

  private readNumbers(part: Part): Numbers {
    const stored = readNumbers(this.typeId, this.arrow.table(3), part, this.zone);
    const gaps = readGaps(part);
    if (!gaps && isNumbers(stored)) return stored;
    const numbers = stored instanceof Float64Array ? stored : new Float64Array(stored);
    if (gaps) for (let row = 0; row < numbers.length; row++) if (isGap(gaps, row)) numbers[row] = Number.NaN;
    return numbers;
  }

  private readCodes(rowCount: number): Dimension {
    // Entries are counted already.
    const members = new MemberCodes(this.dictionaryId === undefined ? this.memberCount : undefined);
    const codes = this.reusableIndices() ?? new Uint32Array(rowCount);
    let start = 0;
    for (const part of this.parts) {
      const target = codes.subarray(start, start + part.length);
      if (this.dictionaryId === undefined) {
        const valueAt = this.readerOf(part);
        for (let row = 0; row < part.length; row++) target[row] = members.codeOf(valueAt(row));
      } else {
        encode(this.readIndices(part), part, target, members);
      }
      start += part.length;
    }
    return members.toDimension(narrow(codes, members.size));
  }

  /** Indices whose place the codes can take: those of a single batch, with a code to spare for missing values. */
  private reusableIndices(): Codes | undefined {
    if (this.dictionaryId === undefined || this.parts.length !== 1) return undefined;
    const indices = this.readIndices(this.parts[0]);
    return isCodes(indices) && this.dictionary.entries.length < 256 ** indices.BYTES_PER_ELEMENT ? indices : undefined;
  }

  private readIndices({ buffers: [, indices], length }: Part): StoredNumbers {
    const encoding = this.arrow.table(4);
    if (!encoding.has(1)) return readIntegers(indices, length, DEFAULT_INDEX_BITS, true);
    const type = encoding.table(1);
    return readIntegers(indices, length, type.int(0), type.byte(1) > 0);
  }
}

/** Fills in the codes of a part's rows. Each entry of its dictionary is looked up once, where it first appears. */
function encode(indices: StoredNumbers, part: CodedPart, codes: Codes, members: MemberCodes): void {
  const { dictionary, entryCount } = part;
  const gaps = readGaps(part);
  dictionary.codes ??= new Int32Array(dictionary.entries.length).fill(UNSEEN);
  const codeByIndex = dictionary.codes;
  for (let row = 0; ; ) {
    row = translate(indices, codes, codeByIndex, gaps, row);
    if (row === codes.length) return;
    const index = indices[row];
    if (!(index >= 0 && index < entryCount)) throw new RangeError('it refers to an entry that its dictionary lacks');
    codeByIndex[index] = members.codeOf(dictionary.entries[index]);
  }
}

/**
 * Replaces indices by codes, up to the first index without one, which may be out of range. Kept free of calls, which would
 * halve its speed.
 */
function translate(
  indices: StoredNumbers,
  codes: Codes,
  codeByIndex: Int32Array,
  gaps: Uint8Array | undefined,
  start: number,
): number {
  for (let row = start; row < codes.length; row++) {
    const code = gaps && !(gaps[row >> 3] & (1 << (row & 7))) ? MISSING : codeByIndex[indices[row]];
    if (!(code >= MISSING)) return row;
    codes[row] = code;
  }
  return codes.length;
}

function isGap(gaps: Uint8Array | undefined, row: number): boolean {
  return gaps !== undefined && !(gaps[row >> 3] & (1 << (row & 7)));
}

/** The same codes in as few bytes as the members allow. */
function narrow(codes: Codes, memberCount: number): Codes {
  if (codes.BYTES_PER_ELEMENT === createCodes(0, memberCount).BYTES_PER_ELEMENT) return codes;
  const narrowed = createCodes(codes.length, memberCount);
  narrowed.set(codes);
  return narrowed;
}

function isCodes(numbers: StoredNumbers): numbers is Codes {
  return numbers instanceof Uint8Array || numbers instanceof Uint16Array || numbers instanceof Uint32Array;
}

function nameOf(typeId: number): string {
  return Object.entries(Type).find(([, id]) => id === typeId)?.[0] ?? String(typeId);
}
