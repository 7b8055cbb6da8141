/*
 * Matches a table of queries against one fixed record.
 */
import { IdbQueryUtil } from 'qv/utils/idb-query-util';
import { expect, test } from 'vitest';

const record = { title: 'Sales (EMEA)', user: 'u1', size: 5, rank: 1, note: null };

// An empty $and holds, an empty $or does not, and "5" is not 5. Under $gt both fields must pass:
// size 5 > 1 does, rank 1 > 2 fails. $contains ignores case and takes its text literally.
test.each([
  [{}, true],
  [{ size: 5, note: null }, true],
  [{ size: '5' }, false],
  [{ $and: [] }, true],
  [{ $or: [] }, false],
  [{ $or: [{ size: 4 }, { user: 'u1' }] }, true],
  [{ $gt: { size: 1, rank: 2 } }, false],
  [{ $gte: { size: 5 }, $lt: { user: 'u2' } }, true],
  [{ $lte: { missing: 1 } }, false],
  [{ $ne: { missing: 1 } }, true],
  [{ $contains: { title: '(emea' } }, true],
  [{ $contains: { title: 's.*a' } }, false],
  [{ $contains: { note: 'null' } }, false],
  [{ user: { $nin: ['u1', 'u2'] } }, false],
  [{ user: { $or: ['u0', 'u1'] } }, true],
])('%j matches: %s', (query, matches) => {
  expect(IdbQueryUtil.match(record, query)).toBe(matches);
});
