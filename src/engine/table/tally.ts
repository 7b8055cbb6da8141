import type { Aggregation, Field } from 'engine/model/fields';
import { type Column, NumberColumn } from 'engine/table/column';
import type { FieldValue } from 'platform/engine-protocol/data';

type Combine = (a: number, b: number) => number;

const add: Combine = (a, b) => a + b;

/** "first" and "count" work on row numbers, which serves texts and numbers alike. */
const COMBINE: Record<Aggregation, Combine> = {
  sum: add,
  average: add,
  minimum: Math.min,
  maximum: Math.max,
  first: Math.min,
  count: Math.min,
};

/** One aggregation of one column for a number of groups, in a form in which groups can still be merged. */
export class Tally {
  private constructor(
    private readonly column: Column,
    private readonly aggregation: Aggregation,
    private readonly partials: Float64Array,
    /** How many values each group has; missing ones don't count. */
    private readonly counts: Uint32Array,
  ) {}

  /** Aggregates the given rows, or all rows, in one pass. The i-th of them belongs to `groups[i]`. */
  static of(column: Column, aggregation: Aggregation, groups: Uint32Array, size: number, rows?: Uint32Array): Tally {
    const tally = new Tally(column, aggregation, new Float64Array(size), new Uint32Array(size));
    if (column instanceof NumberColumn && COMBINE[aggregation] === add) {
      sumInto(tally.partials, tally.counts, column.numbers, groups, rows);
      return tally;
    }
    const byRowNumber = aggregation === 'first' || aggregation === 'count';
    for (let index = 0; index < groups.length; index++) {
      const row = rows ? rows[index] : index;
      const value = column.at(row);
      if (value !== null) tally.include(groups[index], byRowNumber ? row : Number(value), 1);
    }
    return tally;
  }

  /**
   * A copy in which every kept group also holds the kept groups below it, and the others are empty. A parent's number
   * must be lower than its children's; group 0 is the root. Groups before `firstCounted` give up values of their own.
   */
  rolledUp(parents: Uint32Array, kept: Uint8Array, firstCounted: number): Tally {
    const total = new Tally(this.column, this.aggregation, this.partials.slice(), this.counts.slice());
    total.counts.fill(0, 0, firstCounted);
    for (let group = parents.length - 1; group > 0; group--) {
      if (!kept[group]) total.counts[group] = 0;
      else if (total.counts[group] > 0) total.include(parents[group], total.partials[group], total.counts[group]);
    }
    return total;
  }

  /** Null for a group without values, except that its count is 0. */
  valueAt(group: number): FieldValue {
    const count = this.counts[group];
    if (this.aggregation === 'count') return count;
    if (count === 0) return null;
    const partial = this.partials[group];
    if (this.aggregation === 'first') return this.column.at(partial);
    return this.aggregation === 'average' ? partial / count : partial;
  }

  private include(group: number, partial: number, count: number): void {
    this.partials[group] = this.counts[group] > 0 ? COMBINE[this.aggregation](this.partials[group], partial) : partial;
    this.counts[group] += count;
  }
}

/** The engine's hottest loop, kept free of calls. */
function sumInto(
  sums: Float64Array,
  counts: Uint32Array,
  numbers: Float64Array,
  groups: Uint32Array,
  rows?: Uint32Array,
) {
  for (let index = 0; index < groups.length; index++) {
    const value = numbers[rows ? rows[index] : index];
    if (Number.isNaN(value)) continue;
    const group = groups[index];
    sums[group] += value;
    counts[group]++;
  }
}

/** A quotient, or null where either side is missing or the divisor is 0. */
export function divide(dividend: FieldValue, divisor: FieldValue): number | null {
  return typeof dividend === 'number' && typeof divisor === 'number' && divisor !== 0 ? dividend / divisor : null;
}

/** Reads a field's value by group from tallies. A ratio divides the two totals, so it is right at every level. */
export function readerOf(field: Field, tallyOf: (field: Field) => Tally): (group: number) => FieldValue {
  const tally = tallyOf(field);
  if (!field.per) return (group) => tally.valueAt(group);
  const divisor = tallyOf(field.per);
  return (group) => divide(tally.valueAt(group), divisor.valueAt(group));
}
