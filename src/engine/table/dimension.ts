import type { FieldValue } from 'platform/engine-protocol/data';
import type { SortOrderName } from 'platform/engine-protocol/state';

export type Codes = Uint8Array | Uint16Array | Uint32Array;

/** The code of a missing value, in every dimension. */
export const MISSING = 0;

const collator = new Intl.Collator(undefined, { numeric: true });

/** Orders two values of one field: numbers by size, texts as a person would ("Store 9" before "Store 10"). */
export function compareValues(a: string | number, b: string | number): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(String(a), String(b));
}

/** A stable sort that puts missing values last in both directions. */
export function sortedBy<T>(items: readonly T[], keyOf: (item: T) => FieldValue, order: SortOrderName): T[] {
  const direction = order === 'DESCENDING' ? -1 : 1;
  return items
    .map((item) => ({ item, key: keyOf(item) }))
    .sort(({ key: a }, { key: b }) =>
      a === null || b === null ? Number(a === null) - Number(b === null) : direction * compareValues(a, b),
    )
    .map(({ item }) => item);
}

/** A column seen as groups. Codes follow the natural order: texts as they first appear, numbers ascending. */
export class Dimension {
  /** Some row has no member. */
  readonly hasGaps: boolean;

  constructor(
    /** The distinct values; the one with code 1 is the first. */
    readonly members: readonly (string | number)[],
    /** One per row. */
    readonly codes: Codes,
  ) {
    this.hasGaps = codes.includes(MISSING);
  }

  member(code: number): FieldValue {
    return code === MISSING ? null : this.members[code - 1];
  }

  /** The code of every member, in order. */
  allCodes(): number[] {
    return this.members.map((_, index) => index + 1);
  }
}

/** Codes a column's values, row by row. */
export class DimensionBuilder {
  private readonly codeByMember = new Map<string | number, number>();
  private readonly codes: Uint32Array;
  private length = 0;

  /** Members that are given get their codes in that order; others as they come. */
  constructor(rowCount: number, members: Iterable<string | number> = []) {
    this.codes = new Uint32Array(rowCount);
    for (const member of members) this.register(member);
  }

  codeOf(value: FieldValue): number {
    return value === null ? MISSING : (this.codeByMember.get(value) ?? this.register(value));
  }

  /** Adds the next row. */
  append(code: number): void {
    this.codes[this.length++] = code;
  }

  build(): Dimension {
    const { size } = this.codeByMember;
    const codes = size <= 0xff ? new Uint8Array(this.codes) : size <= 0xffff ? new Uint16Array(this.codes) : this.codes;
    return new Dimension([...this.codeByMember.keys()], codes);
  }

  private register(member: string | number): number {
    return this.codeByMember.set(member, this.codeByMember.size + 1).size;
  }
}
