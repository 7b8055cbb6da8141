/*
 * Checks the tree of nodes that the engine builds from rows: how nodes are found and named, what
 * filters and sorts leave of them, and how that state is read and restored. Each test opens a
 * report of its own in a fresh engine, sends it actions with `ask` and reads the effect back from
 * the shown titles or from another reply. Actions change the report, so their order within a test
 * matters, while nothing of one report reaches the next test. The expected results follow from the
 * sales totals of the shop: Oslo 40, Bergen 3, Rome 120, and none at all for Bari.
 */
import type { ConditionRecord, FiltersRecord } from 'platform/engine-protocol/state';
import { GRID_BY_DATE, LIST_WITH_CHILDLESS_NODE, SHOP_CSV, shop } from 'support/document-fixtures';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { open } from './harness';

/**
 * The order is depth first, each region followed by its stores, which is how `titles` lists an
 * unfiltered, unsorted shop.
 */
const ALL = ['North', 'Oslo', 'Bergen', 'South', 'Rome', 'Bari'];
/**
 * Dates are seconds since 1970 in the engine, not milliseconds. `Date.parse` reads a bare date as
 * midnight UTC, but a date with a time and no zone as local time; the time zone test below relies
 * on both.
 */
const seconds = (date: string) => Date.parse(date) / 1000;

/**
 * Builds the whole argument of the `filter` action with conditions on one level. Both switches,
 * that of the set and that of the level, are on, so a test that needs one off has to override it.
 */
function only(level: string, ...filters: ConditionRecord[]): { filters: FiltersRecord } {
  return { filters: { enabled: true, levels: { [level]: { enabled: true, operator: 'AND', filters } } } };
}
/**
 * Keeps Oslo and Rome, and with them both regions. Bergen has too little, and Bari has no total to
 * compare.
 */
const bigStores = only('store', { fieldId: 'sales', type: 'GREATER_THAN', values: [10] });

describe('nodes', () => {
  test('a node comes with its parents up to the root', async () => {
    const report = await open(shop());
    // `index` counts from 0 among siblings, so Bari, the second store of South, has 1. The chain
    // of parents ends at the root, whose own parent is null and whose `leafCount` covers the four
    // stores of both regions.
    expect(await report.ask('node', { node: await report.find('Bari'), properties: ['index'] })).toMatchObject({
      title: 'Bari',
      depth: 2,
      index: 1,
      parent: {
        title: 'South',
        depth: 1,
        count: 2,
        parent: { reference: { id: 0 }, title: 'Shop', leafCount: 4, parent: null },
      },
    });
  });

  test('a reference finds its node after the data was updated', async () => {
    const rome = await (await open(shop())).find('Rome');
    // The new row goes right below the header, so it shifts the rows after it and adds a second
    // Rome, under East. The reference comes from another engine with the old data and must still
    // lead to the Rome of South, so neither a row number nor the title alone would do.
    const updated = await open(shop({}, SHOP_CSV.replace('\n', '\nEast,Rome,2025-01-01,Tea,1,1,Ed\n')));
    expect(await updated.ask('node', { node: rome })).toMatchObject({ title: 'Rome', parent: { title: 'South' } });
  });

  test('a node that is not shown has the position of its nearest shown ancestor, or 0', async () => {
    const report = await open(shop());
    const [south, bari] = [await report.find('South'), await report.find('Bari')];
    // Takes a reference instead of a title, because `find` only sees shown nodes and would throw
    // for the very nodes that are asked about here. That is also why both references are fetched
    // before anything is hidden.
    const positionOf = async (node: typeof bari) =>
      (await report.ask('node', { node, properties: ['descendantIndex'] })).descendantIndex;

    // The list is now North, Oslo, South, Rome. Bari is filtered out, so it answers with the
    // position of South, 2. Without the stores the list is North, South, and the same ancestor is
    // at 1. Once the regions are hidden instead, South has only the root above it, which gives 0.
    await report.ask('filter', bigStores);
    expect(await positionOf(bari)).toBe(2);
    await report.ask('set_hidden_levels', { hiddenLevels: ['store'] });
    expect(await positionOf(bari)).toBe(1);
    await report.ask('set_hidden_levels', { hiddenLevels: ['region'] });
    expect(await positionOf(south)).toBe(0);
    expect((await report.ask('descendants', { node: south })).nodes).toEqual([]);
  });

  test('leaves include a childless top node, and a sort of the last level ranks them all', async () => {
    const report = await open(LIST_WITH_CHILDLESS_NODE);
    const leaves = async () => (await report.ask('leaves', {})).nodes.map(({ title }) => title);
    // Online has no stores, so it is itself a leaf, although it stands on the level of the
    // regions.
    expect(await leaves()).toEqual(['Oslo', 'Bergen', 'Rome', 'Bari', 'Online']);

    // The ranking ignores the regions: Oslo comes between Rome and Bari, which are both in the
    // South, and Online takes its place by its own sales.
    await report.ask('sort', { levelId: 'store', field: { id: 'sales' }, order: 'DESCENDING' });
    expect(await leaves()).toEqual(['Rome', 'Oslo', 'Online', 'Bergen', 'Bari']);
  });

  test('a childless top node comes after the dates by which all leaves are sorted', async () => {
    // The added row has a region but neither store nor month, so Online becomes a top node without
    // children. It has no month to sort by, and comes last even in descending order.
    const report = await open(shop({ hierarchy: ['region', 'month'] }, `${SHOP_CSV}Online,,,Tea,7,5,Di\n`));
    await report.ask('sort', { levelId: 'month', field: { id: 'month' }, order: 'DESCENDING' });
    const { nodes } = await report.ask('leaves', {});
    const [january, february] = ['2025-01-01', '2025-02-01'].map(seconds);
    expect(nodes.map(({ title }) => title)).toEqual([february, february, january, january, 'Online']);
  });

  test('date levels have numeric titles, but are searched as they are written', async () => {
    const report = await open(shop({ hierarchy: ['region', 'month'] }));
    // The title of a month is the number of seconds at its start, so that clients can format it
    // themselves. The search compares with the written label instead, ignores case, and returns
    // that label as the title.
    expect((await report.titles()).slice(0, 2)).toEqual(['North', seconds('2025-01-01')]);
    expect((await report.ask('search', { term: 'fEB' })).nodes).toMatchObject([
      { title: 'Feb 2025', tuple: ['North', 'Feb 2025'] },
      { title: 'Feb 2025', tuple: ['South', 'Feb 2025'] },
    ]);
  });

  test('namesakes name the hidden parents that tell them apart, whatever is filtered', async () => {
    const report = await open(shop({ hierarchy: ['region', 'store', 'month'] }));
    const hide = (...hiddenLevels: string[]) => report.ask('set_hidden_levels', { hiddenLevels });
    const parents = async () => (await report.ask('descendants', {})).nodes.map(({ hiddenParents }) => hiddenParents);
    await hide('store');
    // The last four nodes are South, the two months of Rome and the one month of Bari. Bari shares
    // its month with the second of Rome, so these two name their store. The first month of Rome
    // has no namesake within South and names nothing.
    expect((await parents()).slice(-4)).toEqual([undefined, undefined, ['Rome'], ['Bari']]);

    // Only the two months of Oslo are left, and no two of them look alike any more. They still
    // name their parents, nearest first, because namesakes are counted before filtering; otherwise
    // a label would change with each filter.
    await hide('region', 'store');
    await report.ask('filter', only('store', { fieldId: 'store', type: 'EQUAL_TO', values: ['Oslo'] }));
    expect(await parents()).toEqual([
      ['Oslo', 'North'],
      ['Oslo', 'North'],
    ]);
  });

  test('a node with children has the summary dashboard of its depth, if there is one', async () => {
    // The position in `summaryDashboards` is the depth: 0 is the root, 1 the regions, 2 the
    // stores. The null makes North fall back to the normal dashboard. Oslo falls back too, despite
    // the entry for its depth, because it has no children to sum up.
    const report = await open(shop({ dashboard: ['trend'], summaryDashboards: [['sales'], null, ['toPlan']] }));
    const blockOf = async (title?: string) =>
      (await report.ask('roven', { node: title ? await report.find(title) : null })).roven.items[0].id;
    expect([await blockOf(), await blockOf('North'), await blockOf('Oslo')]).toEqual(['sales', 'trend', 'trend']);
  });
});

describe('filters', () => {
  // The time zone is set through the environment of the process, so it would leak into later tests
  // if it were not restored.
  afterEach(() => vi.unstubAllEnvs());

  // Both ends of BETWEEN are included, and a missing or null end is open. A number is compared
  // with the first value only, so EQUAL_TO 40 and 120 keeps Oslo but not Rome, while texts match
  // any value of the list. Without a value to compare with, a condition lets everything through,
  // even Bari. As soon as there is one, Bari fails, since no sales are not the same as 0.
  test.each<[string, Omit<ConditionRecord, 'fieldId'>, string[]]>([
    ['sales', { type: 'BETWEEN', values: [3, 40] }, ['North', 'Oslo', 'Bergen']],
    ['sales', { type: 'BETWEEN', values: [40] }, ['North', 'Oslo', 'South', 'Rome']],
    ['sales', { type: 'BETWEEN', values: [null, 3] }, ['North', 'Bergen']],
    ['sales', { type: 'EQUAL_TO', values: [40, 120] }, ['North', 'Oslo']],
    ['sales', { type: 'LESS_THAN', values: [40, 1] }, ['North', 'Bergen']],
    ['sales', { type: 'GREATER_THAN', values: [null] }, ALL],
    ['manager', { type: 'EQUAL_TO', values: ['Bo', 'Cy'] }, ['North', 'Bergen', 'South', 'Rome']],
    ['store', { type: 'EQUAL_TO', values: [] }, ALL],
  ])('%s %j leaves %j', async (fieldId, condition, titles) => {
    const report = await open(shop());
    await report.ask('filter', only('store', { fieldId, ...condition }));
    expect(await report.titles()).toEqual(titles);
  });

  test('a row without a member on a filtered level counts nowhere, and its parent goes with its last child', async () => {
    // North has 7 in a row without a store, and Online has nothing but such a row. With a filter
    // on the stores these rows drop out of the totals too, so North and the root both show 100,
    // not 107 and 112.
    const csv = 'region,store,month,product,sales,plan,manager\nNorth,Oslo,,,100,,\nNorth,,,,7,,\nOnline,,,,5,,';
    const report = await open(shop({}, csv));
    await report.ask('filter', only('store', { fieldId: 'store', type: 'EQUAL_TO', values: ['Oslo'] }));
    expect(await report.titles()).toEqual(['North', 'Oslo']);
    expect([await report.values('sales', 'North'), await report.values('sales')]).toEqual([[[100]], [[100]]]);
  });

  test.each<ConditionRecord['type']>(['EQUAL_TO', 'BETWEEN'])('%s finds a total of fractions', async (type) => {
    // Oslo then sells 0.1 + 0.2, which is 0.30000000000000004 in floating point. An exact
    // comparison would miss it, both as equal to 0.3 and as the upper end of the range.
    const report = await open(shop({}, SHOP_CSV.replace('Tea,10', 'Tea,0.1').replace('Coffee,30', 'Coffee,0.2')));
    await report.ask('filter', only('store', { fieldId: 'sales', type, values: [0.3, 0.3] }));
    expect(await report.titles()).toEqual(['North', 'Oslo']);
  });

  // Oslo has sold 40 of 39, which is 102.564…%.
  test.each([
    { type: 'EQUAL_TO', values: [1.026], keeps: true },
    { type: 'EQUAL_TO', values: [1.0256], keeps: false },
    { type: 'GREATER_THAN', values: [1.025], keeps: true },
    { type: 'GREATER_THAN', values: [1.0256], keeps: true },
    { type: 'LESS_THAN', values: [1.026], keeps: false },
    { type: 'BETWEEN', values: [1.026, 2], keeps: true },
  ] as const)('a share that reads 102.6% is $type $values: $keeps', async ({ keeps, type, values }) => {
    const { fields } = shop().description;
    const share = { id: 'share', name: 'Share', of: 'sales', per: 'plan', format: '0.0%' };
    // The plan of Oslo drops from 40 to 39. Conditions compare the share as it is displayed,
    // 1.026, and not 1.02564…: that is why it equals 1.026, is not less than 1.026, and lies in a
    // range that starts there.
    const report = await open(shop({ fields: [...fields, share] }, SHOP_CSV.replace('Tea,10,20', 'Tea,10,19')));
    await report.ask('filter', only('store', { fieldId: 'share', type, values: [...values] }));
    expect((await report.titles()).includes('Oslo')).toBe(keeps);
  });

  test('the master switch turns all off, and each call replaces the whole set', async () => {
    const report = await open(shop());
    // The level's own switch stays on here, so the outer one alone must be enough to show all
    // nodes.
    await report.ask('filter', { filters: { ...bigStores.filters, enabled: false } });
    expect(await report.titles()).toEqual(ALL);

    await report.ask('filter', bigStores);
    // Bergen is back, although it sells too little for the filter before. Filters that are to stay
    // must be sent again with each call.
    await report.ask('filter', only('region', { fieldId: 'region', type: 'EQUAL_TO', values: ['North'] }));
    expect(await report.titles()).toEqual(['North', 'Oslo', 'Bergen']);
  });

  test.each(['America/Los_Angeles', 'Pacific/Auckland'])('a date means the day on a device in %s', async (zone) => {
    // The zone has to be set before the bounds are parsed below, since these are local times.
    vi.stubEnv('TZ', zone);
    const report = await open(GRID_BY_DATE);
    // Compared as instants, the bounds would lose days. In Los Angeles, 23:30 on the 12th is 06:30
    // UTC on the 13th, after the node of the 12th. In Auckland, midnight of the 14th is 11:00 UTC
    // on the 13th, before the node of the 14th. Only the local calendar day counts, so 23:30 still
    // includes its whole day.
    const values = [seconds('2025-03-12T23:30'), seconds('2025-03-14T00:00')];
    await report.ask('filter', only('day', { fieldId: 'day', type: 'BETWEEN', values }));
    expect(await report.titles()).toEqual(['2025-03-12', '2025-03-13', '2025-03-14'].map(seconds));
  });

  test('a refused filter changes nothing', async () => {
    const report = await open(shop());
    await report.ask('filter', bigStores);
    // The field is checked before the old filters are replaced, so the earlier filter is still in
    // force after the error.
    const refused = report.ask('filter', only('store', { fieldId: 'profit', type: 'EQUAL_TO', values: [1] }));
    await expect(refused).rejects.toThrow('filter: there is no field "profit"');
    expect(await report.titles()).toEqual(['North', 'Oslo', 'South', 'Rome']);
  });

  test('the editors get each field once, and all its values whatever is filtered', async () => {
    const report = await open(shop());
    await report.ask('filter', bigStores);
    // Trend draws the sales as well, but lists only the plan, because the sales are already
    // offered under the first data object.
    expect(await report.ask('filter_fields', { levelId: 'store' })).toEqual({
      title: { id: 'store', name: 'Store' },
      dataObjects: {
        sales: [{ name: 'Sales', fields: [{ id: 'sales', name: 'Sales' }] }],
        trend: [{ name: 'Trend', fields: [{ id: 'plan', name: 'Plan' }] }],
      },
    });
    expect(await report.ask('unique_values', { fieldId: 'store' })).toEqual({
      uniqueValues: ['Bari', 'Bergen', 'Oslo', 'Rome'],
    });
    // Of a region's many rows, a condition only sees the total.
    expect(await report.ask('unique_values', { fieldId: 'plan' })).toEqual({ uniqueValues: [15, 20, 40, 60, 80, 95] });
  });
});

describe('sorting and state', () => {
  test('a global sort replaces those of the levels, and by title sorts each level by its own', async () => {
    const report = await open(shop());
    await report.ask('sort', { levelId: 'store', field: { id: 'plan' }, order: 'ASCENDING' });
    const { title } = await report.ask('sort_fields', {});
    // The call has no `levelId`, so it also discards the sort of the stores by plan from above.
    // The title stands for a different field on each level, which is why the stores report `store`
    // as selected, and the global entry `region`.
    await report.ask('sort', { field: title ?? null, order: 'DESCENDING' });

    expect(await report.titles()).toEqual(['South', 'Rome', 'Bari', 'North', 'Oslo', 'Bergen']);
    expect(await report.ask('sort_fields', { levelId: 'store' })).toMatchObject({
      selectedOrder: 'DESCENDING',
      selectedField: { id: 'store', name: 'Store' },
    });

    // Clearing the sort of one level leaves the global one as it was.
    await report.ask('sort', { levelId: 'region', field: null, order: 'ASCENDING' });
    expect((await report.ask('sort_fields', { levelId: 'region' })).selectedField).toBeUndefined();
    expect((await report.ask('sort_fields', {})).selectedField?.id).toBe('region');
  });

  test('the state shows each level’s filters, and an earlier one undoes later changes', async () => {
    const report = await open(shop());
    const untouched = await report.ask('state');
    await report.ask('filter', bigStores);
    await report.ask('sort', { field: null, order: 'DESCENDING' });
    expect((await report.ask('state')).levels.store.filters).toEqual(bigStores.filters.levels.store);

    // A reply of `state` can be sent back as it is, which clears the filter and the sort that came
    // after it.
    await report.ask('set_state', untouched);
    expect(await report.titles()).toEqual(ALL);
  });

  test('a state from an older document is applied as far as it still fits', async () => {
    const report = await open(shop());
    const stale = only(
      'store',
      { fieldId: 'gone', type: 'EQUAL_TO', values: [1] },
      ...bigStores.filters.levels.store.filters,
    );
    // The unknown field, level and sort are skipped, while the condition on sales still applies.
    // The `filter` action is stricter and rejects an unknown field.
    await report.ask('set_state', {
      filtersEnabled: true,
      sort: { field: { id: 'gone' }, order: 'DESCENDING' },
      levels: { gone: {}, store: { filters: stale.filters.levels.store } },
    });
    expect(await report.titles()).toEqual(['North', 'Oslo', 'South', 'Rome']);
  });
});
