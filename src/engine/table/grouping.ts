import type { Column } from 'engine/table/column';
import type { Codes } from 'engine/table/dimension';
import type { Numbers } from 'engine/table/numbers';

/** Rows that are sorted into numbered groups. */
export class Grouping {
  private rowCounts?: Uint32Array;

  constructor(
    /** One per row. */
    readonly groups: Uint32Array,
    /** The number of groups. */
    readonly size: number,
    /** Which rows these are; all rows of the table when absent. */
    readonly rows?: Uint32Array,
  ) {}

  /** How many rows each group has. */
  get counts(): Uint32Array {
    this.rowCounts ??= countRows(this.groups, this.size);
    return this.rowCounts;
  }

  /** Without the rows in which a column has no value. */
  withValuesOf(column: Column): Grouping {
    if (!column.hasGaps) return this;
    const groups = new Uint32Array(this.groups.length);
    const rows = new Uint32Array(this.groups.length);
    let length = 0;
    for (let index = 0; index < groups.length; index++) {
      const row = this.rows ? this.rows[index] : index;
      if (column.at(row) === null) continue;
      groups[length] = this.groups[index];
      rows[length++] = row;
    }
    return new Grouping(groups.subarray(0, length), this.size, rows.subarray(0, length));
  }

  /** A column's numbers, one per row. */
  numbersOf({ numbers }: Column): Numbers {
    const { rows } = this;
    if (!rows) return numbers;
    const picked = new Float64Array(rows.length);
    for (let index = 0; index < picked.length; index++) picked[index] = numbers[rows[index]];
    return picked;
  }
}

/** The codes of some rows. */
export function pick(codes: Codes, rows: Uint32Array): Uint32Array<ArrayBuffer> {
  const picked = new Uint32Array(rows.length);
  for (let index = 0; index < picked.length; index++) picked[index] = codes[rows[index]];
  return picked;
}

function countRows(groups: Uint32Array, size: number): Uint32Array {
  const counts = new Uint32Array(size);
  for (let index = 0; index < groups.length; index++) counts[groups[index]]++;
  return counts;
}
