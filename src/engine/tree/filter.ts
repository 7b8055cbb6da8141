import { dayAt, localDay, patternLetters, SECONDS_PER_DAY } from 'engine/format/dates';
import type { Field, Fields } from 'engine/model/fields';
import { compareValues } from 'engine/table/dimension';
import { isText } from 'engine/table/table';
import { type Cube, Slice } from 'engine/tree/cube';
import { ROOT } from 'engine/tree/tree';
import { partition } from 'es-toolkit';
import type { FieldDefinition, FieldValue } from 'platform/engine-protocol/data';
import type { ConditionRecord, FilterLevelRecord } from 'platform/engine-protocol/state';
import { decimalsOf, evenRound } from 'platform/number-format';

type Test<T> = (subject: T) => boolean;
type Subject = string | number;

/** Beyond these, a total's digits are the rounding errors of its additions. */
const TRUSTED_DIGITS = 13;

const MS_PER_DAY = SECONDS_PER_DAY * 1000;
const MONTHS_PER_QUARTER = 3;
const MONTHS_PER_YEAR = 12;

/** Makes 0.1 + 0.2 meet a condition on 0.3. */
export const trusted = (value: number) => (Number.isInteger(value) ? value : Number(value.toPrecision(TRUSTED_DIGITS)));

/**
 * Applies each level's conditions to its nodes, and drops parents without a child that passes. Levels are taken from
 * the bottom up, so that a node is tested on the totals that it will show. A row without a member on a filtered level
 * doesn't pass. Only conditions on a level of dates read the table's rows again.
 */
export function applyFilters(cube: Cube, fields: Fields, levels: readonly (FilterLevelRecord | undefined)[]): Slice {
  const { tree } = cube;
  const kept = new Uint8Array(tree.size).fill(1);
  let firstCounted = ROOT;
  for (let level = levels.length - 1; level >= 0; level--) {
    const { start, end } = tree.nodesOf(level);
    const passes = levelTest(new Slice(cube, kept, firstCounted), fields, level, levels[level]);
    if (passes) firstCounted = Math.max(firstCounted, start);
    for (let node = start; node < end; node++) {
      const children = tree.childrenOf(node);
      const hasContent = children.length > 0 ? children.some((child) => kept[child]) : node >= firstCounted;
      if (!hasContent || passes?.(node) === false) kept[node] = 0;
    }
  }
  for (let node = ROOT + 1; node < tree.size; node++) kept[node] &= kept[tree.parents[node]];
  return new Slice(cube, kept, firstCounted);
}

/** Nothing for a level without conditions in force. */
function levelTest(slice: Slice, fields: Fields, level: number, filter?: FilterLevelRecord): Test<number> | undefined {
  const conditions = (filter?.enabled ? filter.filters : []).flatMap((condition) => {
    const field = fields.get(condition.fieldId);
    const test = conditionTest(condition, field);
    return test ? { field, test } : [];
  });
  if (conditions.length === 0) return undefined;
  const join = <T>(tests: readonly Test<T>[]): Test<T> =>
    filter?.operator === 'OR'
      ? (subject) => tests.some((test) => test(subject))
      : (subject) => tests.every((test) => test(subject));

  const member = slice.cube.levels[level];
  const [onDates, onValues] = partition(
    conditions,
    ({ field }) => field === member && field.definition.dataType === 'DATE',
  );
  const tests = onValues.map(({ field, test }) => {
    const valueAt = slice.valuesOn(level, field);
    return (node: number) => {
      const value = valueAt(node);
      return value !== null && test(value);
    };
  });
  if (onDates.length > 0) tests.push(dateTest(slice, member, join(onDates.map(({ test }) => test))));
  return join(tests);
}

/** Whether any date of a member, which may have many, meets the conditions on them. */
function dateTest(slice: Slice, level: Field, test: Test<Subject>): Test<number> {
  // No condition tells the times of a day apart.
  const days = slice.cube.table.columnOf(level).groupDates({ ...level.definition, format: 'yMd' });
  const found = slice.nodesWith(days.codes, Uint8Array.from([0, ...days.members.map((day) => Number(test(day)))]));
  return (node) => found[node] === 1;
}

/** Nothing for a condition that has no values yet: it neither keeps nor drops a node. */
function conditionTest({ type, values }: ConditionRecord, { definition }: Field): Test<Subject> | undefined {
  const { dataType } = definition;
  const toBound = (value: FieldValue) => {
    if (value === null || isText(dataType)) return value;
    const number = Number(value);
    if (value === '' || Number.isNaN(number)) return null;
    return dataType === 'DATE' ? localDay(number) : trusted(number);
  };
  const bounds = values.map(toBound);
  // Only the list of choices sends several values to match; the number and date editors may leave a stale second one.
  if (type === 'EQUAL_TO' && (isText(dataType) || dataType === 'DOUBLE')) {
    const chosen = new Set(bounds.filter((bound) => bound !== null));
    return chosen.size > 0 ? (value) => chosen.has(isText(dataType) ? value : trusted(Number(value))) : undefined;
  }
  const [first, second] = bounds.map((bound) => (bound === null ? undefined : comparisonWith(bound, definition)));
  if (type === 'BETWEEN') {
    return first || second ? (value) => !(first && first(value) < 0) && !(second && second(value) > 0) : undefined;
  }
  const side = { EQUAL_TO: 0, GREATER_THAN: 1, LESS_THAN: -1 }[type];
  return first && ((value) => Math.sign(first(value)) === side);
}

/**
 * Says on which side of a bound a value lies. Users type a number as a column shows it, so it stands for all that are
 * written alike there. One with more decimals than the column shows is meant exactly.
 */
function comparisonWith(bound: Subject, definition: FieldDefinition): (value: Subject) => number {
  const { dataType, format } = definition;
  if (isText(dataType)) return (value) => compareValues(value, bound);
  const limit = Number(bound);
  if (dataType === 'DATE') return periodComparisonWith(limit, definition);
  const decimals = decimalsOf(format);
  const isAsShown = evenRound(limit, decimals) === limit;
  return (value) => (isAsShown ? evenRound(Number(value), decimals) : trusted(Number(value))) - limit;
}

/** A day stands for its whole month, quarter or year where a column shows no more than these. */
function periodComparisonWith(day: number, { format = '', timeZone }: FieldDefinition): (value: Subject) => number {
  const letters = patternLetters(format);
  if (/[^yQML]|^$/.test(letters)) return (value) => dayAt(Number(value), timeZone) - day;
  const length = /[ML]/.test(letters) ? 1 : letters.includes('Q') ? MONTHS_PER_QUARTER : MONTHS_PER_YEAR;
  const periodOf = (date: Date) => Math.floor((date.getUTCFullYear() * MONTHS_PER_YEAR + date.getUTCMonth()) / length);
  const period = periodOf(new Date(day * MS_PER_DAY));
  return (value) => periodOf(new Date(dayAt(Number(value), timeZone) * MS_PER_DAY)) - period;
}
