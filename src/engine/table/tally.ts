import type { Aggregation, Field } from 'engine/model/fields';
import type { Column } from 'engine/table/column';
import { type Block, countRows, type Grouping } from 'engine/table/grouping';
import type { FieldValue } from 'platform/engine-protocol/data';

/** So few that passing over them once more for each block of rows costs next to nothing. */
const FEW_GROUPS = 1024;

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

/** How a group's partial result starts, and takes in rows that all have a value. */
interface Pass {
  start: number;
  /** Absent where the counts are enough. */
  add?(partials: Float64Array, block: Block, column: Column): void;
}

const PASSES: Record<Aggregation, Pass> = {
  sum: { start: 0, add: addUp },
  average: { start: 0, add: addUp },
  minimum: { start: Number.POSITIVE_INFINITY, add: takeLowest },
  maximum: { start: Number.NEGATIVE_INFINITY, add: takeHighest },
  first: { start: Number.POSITIVE_INFINITY, add: takeFirstRows },
  count: { start: 0 },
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
    const { start, add } = PASSES[aggregation];
    const { hasGaps } = column;
    const partials = new Float64Array(grouping.size).fill(start);
    const counts = hasGaps ? new Uint32Array(grouping.size) : grouping.counts;
    if (hasGaps || add) {
      for (const block of grouping.blocks()) {
        const present = block.withValuesOf(column);
        if (hasGaps) countRows(present.groups, counts);
        add?.(partials, present, column);
      }
    }
    return new Tally(column, aggregation, partials, counts);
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

/** Few groups have many rows each. Adding up each block by itself keeps their rounding errors from growing with these. */
function addUp(totals: Float64Array, block: Block, column: Column): void {
  if (totals.length > FEW_GROUPS) {
    addRows(totals, block, column);
    return;
  }
  const sums = new Float64Array(totals.length);
  addRows(sums, block, column);
  for (let group = 0; group < sums.length; group++) totals[group] += sums[group];
}

// The engine's hottest loops. They meet no missing values, and are kept free of calls.

/** Takes four rows at a time, which is faster by a third. */
function addRows(totals: Float64Array, block: Block, column: Column): void {
  const { groups } = block;
  const numbers = block.numbersOf(column);
  let index = 0;
  for (; index + 3 < groups.length; index += 4) {
    totals[groups[index]] += numbers[index];
    totals[groups[index + 1]] += numbers[index + 1];
    totals[groups[index + 2]] += numbers[index + 2];
    totals[groups[index + 3]] += numbers[index + 3];
  }
  for (; index < groups.length; index++) totals[groups[index]] += numbers[index];
}

function takeLowest(least: Float64Array, block: Block, column: Column): void {
  const { groups } = block;
  const numbers = block.numbersOf(column);
  for (let index = 0; index < groups.length; index++) {
    const group = groups[index];
    const number = numbers[index];
    if (number < least[group]) least[group] = number;
  }
}

function takeHighest(most: Float64Array, block: Block, column: Column): void {
  const { groups } = block;
  const numbers = block.numbersOf(column);
  for (let index = 0; index < groups.length; index++) {
    const group = groups[index];
    const number = numbers[index];
    if (number > most[group]) most[group] = number;
  }
}

function takeFirstRows(firsts: Float64Array, { groups, rows, firstRow }: Block): void {
  for (let index = 0; index < groups.length; index++) {
    const row = rows ? rows[index] : firstRow + index;
    if (row < firsts[groups[index]]) firsts[groups[index]] = row;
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
