import type { Aggregation, Field } from 'engine/model/fields';
import type { Column } from 'engine/table/column';
import type { Grouping } from 'engine/table/grouping';
import type { FieldValue } from 'platform/engine-protocol/data';

type Combine = (a: number, b: number) => number;

const add: Combine = (a, b) => a + b;

/** How the partial results of two groups become one. A "first" is a row number, which serves texts and numbers alike. */
const COMBINE: Record<Aggregation, Combine> = {
  sum: add,
  average: add,
  minimum: Math.min,
  maximum: Math.max,
  first: Math.min,
  count: add,
};

/** The partial results of rows that all have a value. A count needs none beside the counts. */
const PARTIALS: Record<Aggregation, (grouping: Grouping, column: Column) => Float64Array> = {
  sum: sums,
  average: sums,
  minimum: lowest,
  maximum: highest,
  first: firstRows,
  count: ({ size }) => new Float64Array(size),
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

  /** Aggregates a column in one pass. */
  static of(column: Column, aggregation: Aggregation, grouping: Grouping): Tally {
    const present = grouping.withValuesOf(column);
    return new Tally(column, aggregation, PARTIALS[aggregation](present, column), present.counts);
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

// The engine's hottest loops. They meet no missing values, and are kept free of calls.

function sums(grouping: Grouping, column: Column): Float64Array {
  const { groups, size } = grouping;
  const numbers = grouping.numbersOf(column);
  const totals = new Float64Array(size);
  for (let index = 0; index < groups.length; index++) totals[groups[index]] += numbers[index];
  return totals;
}

function lowest(grouping: Grouping, column: Column): Float64Array {
  const { groups, size } = grouping;
  const numbers = grouping.numbersOf(column);
  const least = new Float64Array(size).fill(Number.POSITIVE_INFINITY);
  for (let index = 0; index < groups.length; index++) {
    const group = groups[index];
    const number = numbers[index];
    if (number < least[group]) least[group] = number;
  }
  return least;
}

function highest(grouping: Grouping, column: Column): Float64Array {
  const { groups, size } = grouping;
  const numbers = grouping.numbersOf(column);
  const most = new Float64Array(size).fill(Number.NEGATIVE_INFINITY);
  for (let index = 0; index < groups.length; index++) {
    const group = groups[index];
    const number = numbers[index];
    if (number > most[group]) most[group] = number;
  }
  return most;
}

function firstRows({ groups, size, rows }: Grouping): Float64Array {
  const firsts = new Float64Array(size).fill(Number.POSITIVE_INFINITY);
  for (let index = 0; index < groups.length; index++) {
    const row = rows ? rows[index] : index;
    if (row < firsts[groups[index]]) firsts[groups[index]] = row;
  }
  return firsts;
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
