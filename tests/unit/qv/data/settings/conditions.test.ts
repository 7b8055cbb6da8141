/*
 * Evaluates settings conditions against a plain model, with keys as dotted paths into it.
 * Comparisons are strict, and the way an undecided function counts depends on where it stands.
 */
import { type Condition, conditionsHold } from 'qv/data/settings/conditions';
import { expect, test } from 'vitest';

const MODEL = { on: 'true', size: { rows: 5 } };
const silent = () => undefined;

// On its own, a function returning undefined fails, yet inside "and" it passes because only false
// ends that group. "or" wants a real true, so 1 is not enough. The BETWEEN entry would throw if it
// were reached.
test.each<[string, Condition, boolean]>([
  ['equality converts nothing', { type: 'EQUAL_TO', key: 'on', value: true }, false],
  ['a missing value is unequal', { type: 'NOT_EQUAL', key: 'a.b.c', value: 1 }, true],
  ['less than', { type: 'LESS_THAN', key: 'size.rows', value: 5 }, false],
  ['at most', { type: 'LESS_THAN_OR_EQUAL_TO', key: 'size.rows', value: 5 }, true],
  ['greater than', { type: 'GREATER_THAN', key: 'size.rows', value: 4 }, true],
  ['at least', { type: 'GREATER_THAN_OR_EQUAL_TO', key: 'size.rows', value: 6 }, false],
  ['a function without an answer fails', silent, false],
  ['"and" fails only on false', { type: 'and', conditions: [silent] }, true],
  ['"and" stops at false', { type: 'and', conditions: [() => false, { type: 'BETWEEN' }] }, false],
  ['"or" holds only on true', { type: 'or', conditions: [() => 1] }, false],
])('%s', (_name, condition, holds) => {
  expect(conditionsHold([condition], MODEL)).toBe(holds);
});

test('an unknown type is refused', () => {
  expect(() => conditionsHold([{ type: 'BETWEEN' }], MODEL)).toThrow('Invalid condition type: BETWEEN');
});
