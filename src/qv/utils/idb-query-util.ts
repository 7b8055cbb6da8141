import { searchKey } from 'platform/search-key';

/**
 * Field names and operators, all of which must hold:
 *
 *     { userID: 'u1' }                          strictly equal
 *     { type: { $or: ['A', 'B'] } }             one of; `$nin` for none of
 *     { $or: [query, query] }                   any of the queries; `$and` for all
 *     { $contains: { title: 'sales' } }         also `$gt`, `$gte`, `$lt`, `$lte` and `$ne`
 */
export type Query = Record<string, unknown>;

type FieldTest = (actual: unknown, wanted: unknown) => boolean;

/** Numbers and texts both have their ordinary order under these operators; a missing field fails them all. */
const ordered =
  (test: (actual: number, wanted: number) => boolean): FieldTest =>
  (actual, wanted) =>
    test(actual as number, wanted as number);

const FIELD_OPERATORS = new Map<string, FieldTest>([
  ['$gt', ordered((actual, wanted) => actual > wanted)],
  ['$gte', ordered((actual, wanted) => actual >= wanted)],
  ['$lt', ordered((actual, wanted) => actual < wanted)],
  ['$lte', ordered((actual, wanted) => actual <= wanted)],
  ['$ne', (actual, wanted) => actual !== wanted],
  ['$contains', (actual, text) => actual != null && searchKey(String(actual)).includes(searchKey(String(text)))],
]);

function fieldMatches(actual: unknown, wanted: unknown): boolean {
  if (typeof wanted !== 'object' || wanted === null) return actual === wanted;
  if ('$nin' in wanted && Array.isArray(wanted.$nin)) return !wanted.$nin.includes(actual);
  return '$or' in wanted && Array.isArray(wanted.$or) && wanted.$or.includes(actual);
}

function termHolds(record: object, key: string, operand: unknown): boolean {
  if (key === '$and') return Array.isArray(operand) && operand.every((query) => IdbQueryUtil.match(record, query));
  if (key === '$or') return Array.isArray(operand) && operand.some((query) => IdbQueryUtil.match(record, query));
  const test = FIELD_OPERATORS.get(key);
  if (!test) return fieldMatches(Reflect.get(record, key), operand);
  return Object.entries(operand ?? {}).every(([field, wanted]) => test(Reflect.get(record, field), wanted));
}

/** The query matcher of the object-store database. It needs no page, so workers use it too. */
export const IdbQueryUtil = {
  /** Whether the record satisfies the query. The empty query matches everything. */
  match(record: object, query?: Query | null): boolean {
    return Object.entries(query ?? {}).every(([key, operand]) => termHolds(record, key, operand));
  },
};
