import { checkCount, MAX_MEMBERS } from 'engine/limits';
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
  private gaps?: boolean;

  constructor(
    /** The distinct values; the one with code 1 is the first. */
    readonly members: readonly (string | number)[],
    /** One per row. */
    readonly codes: Codes,
    /** What tells the members apart for good. Groups of dates have other members when the data begin on another day. */
    readonly readings: readonly (string | number)[] = members,
  ) {}

  /** Some row has no member. */
  get hasGaps(): boolean {
    this.gaps ??= this.codes.includes(MISSING);
    return this.gaps;
  }

  member(code: number): FieldValue {
    return code === MISSING ? null : this.members[code - 1];
  }

  /** The code of every member, in order. */
  allCodes(): number[] {
    return this.members.map((_, index) => index + 1);
  }
}

/** Codes for rows that have at most `memberCount` members, in as few bytes as these allow. */
export function createCodes(rowCount: number, memberCount: number): Codes {
  if (memberCount <= 0xff) return new Uint8Array(rowCount);
  return memberCount <= 0xffff ? new Uint16Array(rowCount) : new Uint32Array(rowCount);
}

/** Replaces each code by another. */
export function recode(codes: Codes, replacements: Uint32Array, memberCount: number): Codes {
  const replaced = createCodes(codes.length, memberCount);
  for (let row = 0; row < codes.length; row++) replaced[row] = replacements[codes[row]];
  return replaced;
}

/** Counts the members of all columns of a table. */
export class MemberCount {
  private total = 0;

  /** Fails when there are too many. */
  add(count: number): void {
    this.total += count;
    checkCount('different values', this.total, MAX_MEMBERS);
  }
}

/** Gives each distinct value of a column a code, as they come. */
export class MemberCodes {
  private readonly codeByMember = new Map<string | number, number>();

  constructor(private readonly count = new MemberCount()) {}

  get size(): number {
    return this.codeByMember.size;
  }

  codeOf(value: FieldValue): number {
    return value === null ? MISSING : (this.codeByMember.get(value) ?? this.register(value));
  }

  /** The dimension of the rows that were given `codes`, which it takes over. */
  toDimension(codes: Codes): Dimension {
    const members = [...this.codeByMember.keys()];
    const ordered = typeof members[0] === 'number' ? members.toSorted(compareValues) : members;
    if (ordered.some((member, index) => member !== members[index])) {
      const codeInOrder = new Uint32Array(members.length + 1);
      ordered.forEach((member, index) => {
        codeInOrder[this.codeOf(member)] = index + 1;
      });
      for (let row = 0; row < codes.length; row++) codes[row] = codeInOrder[codes[row]];
    }
    return new Dimension(ordered, codes);
  }

  private register(member: string | number): number {
    this.count.add(1);
    return this.codeByMember.set(member, this.codeByMember.size + 1).size;
  }
}
