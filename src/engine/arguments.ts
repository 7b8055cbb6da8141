// The shapes of what the app sends. Unknown keys are dropped, since callers often pass whole records of their own.
import * as v from 'valibot';

/**
 * Refuses negative numbers, fractions and NaN; 0 passes.
 */
const whole = v.pipe(v.number(), v.integer(), v.minValue(0));
const order = v.picklist(['ASCENDING', 'DESCENDING']);
/**
 * Null and absent stay distinct, because `BoardSelection.merge` clears the node on null but keeps
 * it when the key is absent. An object without an id gets id 0.
 */
const reference = v.nullish(v.object({ id: v.nullish(v.number(), 0) }));
/**
 * An empty object becomes location 0 with length null, whereas a null or absent range is left as
 * it is.
 */
const range = v.nullish(v.object({ location: v.optional(whole, 0), length: v.optional(v.nullable(whole), null) }));
const levelId = v.nullish(v.string());

const NODE_PROPERTIES = ['descendantIndex', 'descendantCount', 'leafCount', 'count', 'index'] as const;
/** The six fields of an indicator table. */
const LAST_SORT_FIELD = 5;

const dataObjects = v.nullish(
  v.array(
    v.union([
      v.string(),
      v.object({
        id: v.string(),
        offset: v.optional(whole),
        limit: v.optional(whole),
        extrema: v.optional(v.boolean()),
        maxValuesLength: v.optional(v.boolean()),
      }),
    ]),
  ),
);

/**
 * Unknown names are dropped instead of refused. Filtering the fixed list also removes duplicates
 * and sets the order: `index, other, count` gives `count, index`.
 */
const properties = v.nullish(
  v.pipe(
    v.array(v.string()),
    v.transform((names) => NODE_PROPERTIES.filter((name) => names.includes(name))),
  ),
);

// An editor that was left empty sends an absent value or NaN, which JSON would both have turned into null.
const conditionValue = v.fallback(v.nullable(v.union([v.string(), v.pipe(v.number(), v.finite())])), null);

/**
 * An unusable condition value turns into null, but a missing `fieldId` or an unknown type fails
 * the whole level.
 */
const filterLevel = v.object({
  enabled: v.nullish(v.boolean(), false),
  operator: v.optional(v.picklist(['AND', 'OR']), 'AND'),
  filters: v.array(
    v.object({
      fieldId: v.string(),
      name: v.optional(v.string()),
      values: v.array(conditionValue),
      type: v.picklist(['EQUAL_TO', 'GREATER_THAN', 'LESS_THAN', 'BETWEEN']),
    }),
  ),
});

/**
 * Kept as bare entries, not a schema, so that `sort` can add a level id to them while `state`
 * wraps them as they are.
 */
const sortEntries = {
  order: v.nullish(order, 'ASCENDING'),
  field: v.optional(v.nullable(v.object({ id: v.string() })), null),
};

/**
 * Absent keys get no defaults here, since `BoardSelection` takes absence as no change: a table
 * state with only `sortField` 2 keeps the selected row, and gets its order and `sortedFor` during
 * the merge.
 */
const dataObjectState = v.object({
  // A chart without values selects -1, which is as good as no selection.
  selections: v.optional(v.object({ value: v.fallback(v.nullish(whole), null) })),
  sortField: v.optional(v.pipe(whole, v.maxValue(LAST_SORT_FIELD))),
  sortOrder: v.optional(order),
  sortedFor: v.optional(v.object({ indicator: v.string(), period: whole })),
});

/**
 * Defaults differ on purpose of use: in `filter` an absent `enabled` becomes false, but in `state`
 * an absent `filtersEnabled` stays absent, and `Arrangement.restore` reads that as true. The
 * `args` in a batch are only checked to be an array, whatever they hold.
 */
export const ARGUMENTS = {
  text: v.string(),
  batch: v.array(v.object({ action: v.string(), args: v.array(v.unknown()) })),
  list: v.array(v.unknown()),
  node: v.object({ node: reference, dataObjects, properties }),
  nodeList: v.object({ node: reference, dataObjects, range, stats: v.optional(v.boolean()) }),
  dataAtNode: v.object({ reportId: v.unknown(), dataObjectId: v.string(), node: reference }),
  search: v.object({ term: v.string() }),
  thresholds: v.object({ dataObject: v.string() }),
  hiddenLevels: v.object({ hiddenLevels: v.array(v.string()) }),
  level: v.object({ levelId }),
  sort: v.object({ ...sortEntries, levelId }),
  filter: v.object({
    filters: v.object({ enabled: v.nullish(v.boolean(), false), levels: v.record(v.string(), filterLevel) }),
  }),
  uniqueValues: v.object({ fieldId: v.string(), range }),
  state: v.object({
    levels: v.optional(
      v.record(
        v.string(),
        v.object({
          filters: v.optional(filterLevel),
          sort: v.optional(v.object(sortEntries)),
          hidden: v.optional(v.boolean()),
        }),
      ),
    ),
    filtersEnabled: v.optional(v.boolean()),
    sort: v.optional(v.object(sortEntries)),
    dataObjects: v.optional(v.record(v.string(), dataObjectState)),
    selectedNode: reference,
    roven: v.optional(v.object({ selectedObject: v.nullish(v.string(), '') })),
  }),
  import: v.object({ destination: v.string() }),
  httpResponse: v.object({ httpResponse: v.object({ statusCode: v.number() }) }),
};
