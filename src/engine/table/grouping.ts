import type { Column } from 'engine/table/column';
import type { Codes } from 'engine/table/dimension';
import type { Numbers } from 'engine/table/numbers';

/** So few rows that whatever is worked out for them stays in the processor's cache. */
export const BLOCK_LENGTH = 2 ** 14;

/** Some rows of a grouping. Its lists may be overwritten by the next block. */
export class Block {
  constructor(
    /** One per row. */
    readonly groups: Codes,
    readonly firstRow: number,
    /** Which rows these are; all from the first on when absent. */
    readonly rows?: Uint32Array,
  ) {}

  /** Without the rows in which a column has no value. */
  withValuesOf(column: Column): Block {
    if (!column.hasGaps) return this;
    const groups = new Uint32Array(this.groups.length);
    const rows = new Uint32Array(this.groups.length);
    let length = 0;
    for (let index = 0; index < groups.length; index++) {
      const row = this.rows ? this.rows[index] : this.firstRow + index;
      if (column.at(row) === null) continue;
      groups[length] = this.groups[index];
      rows[length++] = row;
    }
    return new Block(groups.subarray(0, length), this.firstRow, rows.subarray(0, length));
  }

  /** A column's numbers, one per row. */
  numbersOf({ numbers }: Column): Numbers {
    const { rows, firstRow, groups } = this;
    if (!rows) return numbers.subarray(firstRow, firstRow + groups.length);
    const picked = new Float64Array(rows.length);
    for (let index = 0; index < picked.length; index++) picked[index] = numbers[rows[index]];
    return picked;
  }
}

/** Rows that are sorted into numbered groups. */
export class Grouping {
  private rowCounts?: Uint32Array;

  constructor(
    readonly rowCount: number,
    /** The number of groups. */
    readonly size: number,
    /** The groups of at most `BLOCK_LENGTH` rows, by position. The answer may be overwritten by the next. */
    private readonly groupsOf: (start: number, end: number) => Codes,
    /** Which rows these are; all rows of the table when absent. */
    private readonly rows?: Uint32Array,
  ) {}

  static of(groups: Codes, size: number, rows?: Uint32Array): Grouping {
    return new Grouping(groups.length, size, (start, end) => groups.subarray(start, end), rows);
  }

  /** How many rows each group has. */
  get counts(): Uint32Array {
    if (!this.rowCounts) {
      this.rowCounts = new Uint32Array(this.size);
      for (const { groups } of this.blocks()) countRows(groups, this.rowCounts);
    }
    return this.rowCounts;
  }

  *blocks(): Generator<Block> {
    for (let start = 0; start < this.rowCount; start += BLOCK_LENGTH) {
      const end = Math.min(start + BLOCK_LENGTH, this.rowCount);
      yield new Block(this.groupsOf(start, end), start, this.rows?.subarray(start, end));
    }
  }
}

/** The codes of some rows. */
export function pick(codes: Codes, rows: Uint32Array): Uint32Array<ArrayBuffer> {
  const picked = new Uint32Array(rows.length);
  for (let index = 0; index < picked.length; index++) picked[index] = codes[rows[index]];
  return picked;
}

export function countRows(groups: Codes, counts: Uint32Array): void {
  for (let index = 0; index < groups.length; index++) counts[groups[index]]++;
}
