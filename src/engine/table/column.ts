import { groupDates } from 'engine/table/date-groups';
import { createCodes, Dimension, MemberCodes, recode } from 'engine/table/dimension';
import type { Numbers } from 'engine/table/numbers';
import type { FieldDefinition, FieldValue } from 'platform/engine-protocol/data';

/** The values of one field, by row. */
export interface Column {
  /** Some row has no value. */
  readonly hasGaps: boolean;
  /** Numbers or unix seconds, where a missing value is NaN. Of no use for texts. */
  readonly numbers: Numbers;
  readonly dimension: Dimension;
  at(row: number): FieldValue;
  /** The groups of a column of dates, where those that read the same in a field's format are one member. */
  groupDates(definition: FieldDefinition): Dimension;
}

/** Values that mostly differ, and are more often summed than grouped. */
export class NumberColumn implements Column {
  private gaps?: boolean;
  private coded?: Dimension;

  constructor(readonly numbers: Numbers) {}

  get hasGaps(): boolean {
    this.gaps ??= this.numbers.includes(Number.NaN);
    return this.gaps;
  }

  get dimension(): Dimension {
    this.coded ??= codeNumbers(this.numbers);
    return this.coded;
  }

  at(row: number): number | null {
    const value = this.numbers[row];
    return Number.isNaN(value) ? null : value;
  }

  groupDates(definition: FieldDefinition): Dimension {
    const { members, codes, readings } = groupDates(this.numbers, definition);
    return new Dimension(members, codes, readings);
  }
}

/** Values that repeat: texts, and most dates. */
export class CodedColumn implements Column {
  private decoded?: Float64Array;

  constructor(readonly dimension: Dimension) {}

  get hasGaps(): boolean {
    return this.dimension.hasGaps;
  }

  get numbers(): Float64Array {
    this.decoded ??= decodeNumbers(this.dimension);
    return this.decoded;
  }

  at(row: number): FieldValue {
    return this.dimension.member(this.dimension.codes[row]);
  }

  /** Looks at the rows only if some dates read the same, or have another order. */
  groupDates(definition: FieldDefinition): Dimension {
    const { dimension } = this;
    const { members, codes, readings } = groupDates(Float64Array.from(dimension.members, Number), definition);
    if (codes.every((code, index) => code === index + 1)) return new Dimension(members, dimension.codes, readings);
    const replacements = new Uint32Array(codes.length + 1);
    replacements.set(codes, 1);
    return new Dimension(members, recode(dimension.codes, replacements, members.length), readings);
  }
}

function codeNumbers(numbers: Numbers): Dimension {
  const members = new MemberCodes();
  const codes = new Uint32Array(numbers.length);
  // Rows often come in groups, which spares most look-ups.
  let last = Number.NaN;
  let code = members.codeOf(null);
  for (let row = 0; row < numbers.length; row++) {
    const value = numbers[row];
    if (value !== last) code = members.codeOf(Number.isNaN(value) ? null : value);
    last = value;
    codes[row] = code;
  }
  const narrow = createCodes(codes.length, members.size);
  narrow.set(codes);
  return members.toDimension(narrow);
}

function decodeNumbers({ members, codes }: Dimension): Float64Array {
  const values = Float64Array.from([Number.NaN, ...members.map(Number)]);
  const numbers = new Float64Array(codes.length);
  for (let row = 0; row < codes.length; row++) numbers[row] = values[codes[row]];
  return numbers;
}
