/*
 * Checks what the engine computes for data objects: their values at a node, the ranges that charts
 * are drawn in, the completed configuration, and the formats and labels of fields. `showing` opens
 * the shop with a single data object called "it", which the tests then read back at a node, per
 * level through `extrema`, or from the document. The values of a record are one list per field,
 * with the categories before the measures. The last tests call `labelOf` directly, and its
 * language is a setting shared by the whole module.
 */
import type { DescriptionSource } from 'engine/format/description';
import { labelOf, setLabelLanguage } from 'engine/table/labels';
import { range } from 'es-toolkit';
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import type { FieldDefinition, FieldValue, ValueRange } from 'platform/engine-protocol/data';
import { SHOP_CSV, shop } from 'support/document-fixtures';
import { describe, expect, test } from 'vitest';
import { open } from './harness';

type Source = Omit<NonNullable<DescriptionSource['dataObjects']>[number], 'id'>;

const MONTHS = ['Jan 2025', 'Feb 2025'];
/**
 * Cocoa has no sales in North, so it shows which charts keep an empty member and which drop it.
 */
const PRODUCTS = ['Tea', 'Coffee', 'Cocoa'];

/**
 * COMPARISON is excluded because it is a type of data object here and not a kind of chart.
 */
const chart = (
  chartType: Exclude<ChartTypeName, 'COMPARISON'>,
  dimensions: string[],
  ...measures: string[]
): Source => ({
  type: 'CHART',
  chartType,
  dimensions,
  measures,
});

/** The shop with one data object, "it", as its only column. */
const showing = (source: Source, changes: Partial<DescriptionSource> = {}) =>
  open(shop({ dataObjects: [{ id: 'it', ...source }], columns: ['it'], ...changes }));

describe('records', () => {
  // All values are those of North. Oslo sells 10 of Tea in January and 30 of Coffee in February,
  // Bergen 5 and -2 of Coffee, hence 15 and 28 per month. Charts keep Cocoa as null so that series
  // and colours stay in step, but a ranking drops it, having nothing to rank. The target of a pie
  // is padded with null to the length of the categories. In a table, which has one value per
  // field, the date is the later month and the plan is a sum.
  test.each<[string, Source, FieldValue[][]]>([
    ['a series per measure', chart('LINE_CHART', ['month'], 'sales', 'plan'), [MONTHS, [15, 28], [30, 30]]],
    [
      'a series per member',
      chart('STACKED_COLUMN', ['month', 'product'], 'sales'),
      [MONTHS, [10, null], [5, 28], [null, null]],
    ],
    [
      'measures as steps',
      chart('WATERFALL_CHART', [], 'sales', 'plan'),
      [
        ['Sales', 'Plan'],
        [43, 60],
      ],
    ],
    ['every wedge of a pie', chart('PIE_CHART', ['product'], 'sales'), [PRODUCTS, [10, 33, null]]],
    [
      'segments and a target',
      chart('PIE_COMPARE', ['month'], 'sales', 'plan'),
      [MONTHS, [15, 28], ['Plan', null], [60, null]],
    ],
    [
      'ranked categories',
      { ...chart('COLUMN_CHART', ['product'], 'sales'), order: 'DESCENDING' },
      [
        ['Coffee', 'Tea'],
        [33, 10],
      ],
    ],
    [
      'every bar of a grid',
      { type: 'DATA_BARS', dimensions: ['product'], measures: ['sales'] },
      [PRODUCTS, [10, 33, null]],
    ],
    ['a fixed target', { type: 'COMPARISON', measures: ['sales'], comparison: { targetValue: 50 } }, [[43], [50]]],
    [
      'a table',
      { type: 'HAMBURGER', measures: ['manager', 'month', 'plan'] },
      [['Ada'], [Date.UTC(2025, 1) / 1000], [60]],
    ],
  ])('%s', async (_, source, values) => {
    expect(await (await showing(source)).values('it', 'North')).toEqual(values);
  });

  test('labels are texts under an id of their own, and only point charts have children', async () => {
    const record = await (await open(shop())).record('trend');
    expect(record).not.toHaveProperty('children');
    // The field has an id of its own because its values are texts, while `month` itself holds
    // dates. The ranks keep the order in time, which sorting the texts would lose: Feb comes
    // before Jan.
    expect(record.fields).toEqual([
      { id: 'month.label', name: 'Month', dataType: 'STRING', type: 'STRING', values: MONTHS, ranks: [0, 1] },
      expect.objectContaining({ id: 'sales', type: 'CURRENCY', format: '¤#,##0', currencySymbol: '$' }),
      expect.not.objectContaining({ min: expect.anything() }),
    ]);
  });

  // Measures that share a unit keep the scale of the first one. Money and a percentage have none
  // in common, so they get the neutral `measure.value`.
  test.each([
    { measures: ['sales', 'rounded'], scale: 'sales', ranked: ['sales', 'rounded'] },
    { measures: ['sales', 'cover'], scale: 'measure.value', ranked: ['cover', 'sales'] },
  ])('the measures $measures as categories are on the scale of $scale', async ({ measures, scale, ranked }) => {
    const fields = [
      ...shop().description.fields,
      { id: 'rounded', name: 'Rounded', of: 'sales', format: '¤0.0' },
      { id: 'cover', name: 'Cover', of: 'plan', per: 'sales', format: '0%' },
    ];
    // The record is read at the root, where sales are 43 + 120 = 163. The rounded field is the
    // same 163, and the tie keeps the order in which the measures are written. Cover is 155 / 163,
    // about 0.95, and so comes first.
    const report = await showing({ ...chart('COLUMN_CHART', [], ...measures), order: 'ASCENDING' }, { fields });
    const [, values] = (await report.record('it')).fields;
    // The bars have changed places, so `measureIds` has to follow the ranked order to tell which
    // bar belongs to which measure.
    expect([values.id, values.measureIds]).toEqual([scale, ranked]);
  });

  test('a scatter chart has a child per series, without the points that lack a coordinate', async () => {
    // The first dimension gives the points and the second the series. The first measure is the
    // horizontal coordinate, which is described by the secondary value axis.
    const report = await showing(chart('SCATTER_CHART', ['store', 'region'], 'plan', 'sales'));
    const { children = [] } = await report.record('it');
    // Each child lists its stores, their plan and their sales. Bari has a plan of 15 but no sales,
    // so it has no place in the chart, and South is left with Rome.
    expect(children.map(({ fields }) => fields.map(({ values }) => values))).toEqual([
      [
        ['Oslo', 'Bergen'],
        [40, 20],
        [40, 3],
      ],
      [['Rome'], [80], [120]],
    ]);
    expect((await report.configuration()).dataObjects[0]).toMatchObject({
      series: [{ title: 'North' }, { title: 'South' }],
      secondaryValueAxis: { title: 'Plan' },
      valueAxis: { title: 'Sales' },
    });
  });

  test('a bar in a list has no labels', async () => {
    const report = await showing({ type: 'DATA_BARS', measures: ['sales'] }, { viewType: 'DORVAN' });
    expect(await report.values('it', 'Oslo')).toEqual([[40]]);
  });

  test('a ratio divides the totals on every level, and is missing without a divisor', async () => {
    const fields = [...shop().description.fields, { id: 'cover', name: 'Cover', of: 'plan', per: 'sales' }];
    const report = await showing({ type: 'HAMBURGER', measures: ['cover'] }, { fields });
    // The totals are divided, not the ratios added up: Oslo has 40 / 40 and Bergen 20 / 3, but
    // North has 60 / 43.
    expect(await report.values('it', 'North')).toEqual([[60 / 43]]);
    // A missing divisor gives null, not infinity or 0.
    expect(await report.values('it', 'Bari')).toEqual([[null]]);
  });

  test('a data object that the document lacks is left out', async () => {
    // One unknown id does not fail the request, and the other data objects are still answered.
    const { data } = await (await open(shop())).ask('node', { dataObjects: ['gone', 'sales'] });
    expect(Object.keys(data ?? {})).toEqual(['sales']);
  });
});

describe('ranges cover what is drawn', () => {
  // Each range spans all stores, and depends on how the chart draws its values. The lowest month
  // is -2, in Bergen. A line chart only has a common range if it starts at zero. Stacks add up the
  // measures of a month, a waterfall reaches its running total, 120 for Rome, and a pie its whole,
  // 120 + 80 = 200 for sales and plan. A pie without negative values starts at 0. A comparison
  // includes its target, so 500 is the upper end, above every total.
  test.each<[Source, ValueRange | undefined]>([
    [chart('LINE_CHART', ['month'], 'sales', 'plan'), undefined],
    [
      { ...chart('LINE_CHART', ['month'], 'sales', 'plan'), valueAxis: { zeroBased: true } },
      { min: -2, max: 70 },
    ],
    [chart('STACKED_COLUMN', ['month'], 'sales', 'plan'), { min: -2, max: 110 }],
    [chart('WATERFALL_CHART', ['month'], 'sales'), { min: -2, max: 120 }],
    [chart('PIE_CHART', [], 'sales', 'plan'), { min: 0, max: 200 }],
    [chart('PIE_CHART', ['month'], 'plan'), { min: 0, max: 80 }],
    [chart('PIE_CHART', ['month'], 'sales'), { min: -2, max: 120 }],
    [
      { type: 'COMPARISON', measures: ['sales'], comparison: { targetValue: 500 } },
      { min: 3, max: 500 },
    ],
  ])('%j', async (source, range) => {
    // Here `range` is the expected result and hides the imported function of that name. Where no
    // common range exists, the entry is undefined.
    expect((await (await showing(source)).ask('extrema')).extrema.store.it).toEqual(range);
  });

  test('they follow the hidden levels and the filters, and stats span all children or leaves', async () => {
    const report = await open(shop());
    const stats = async () =>
      (await report.ask('children', { dataObjects: ['sales'], range: { location: 0, length: 1 } })).stats;
    // The request fetches one node, North with 43, but the maximum is the 120 of South. Were the
    // stats limited to the fetched part, bars would change their scale while scrolling.
    expect(await stats()).toEqual({ sales: { min: 43, max: 120 } });
    const query = { dataObjects: ['sales'], range: { location: 0, length: 1 } };
    // Leaves have stats only on request, unlike children.
    expect((await report.ask('leaves', { ...query, stats: true })).stats).toEqual({ sales: { min: 3, max: 120 } });
    expect((await report.ask('leaves', query)).stats).toBeUndefined();

    // The stores are now the children of the root, so the same question is answered with the
    // totals of stores. The hidden level also disappears from the ranges.
    await report.ask('set_hidden_levels', { hiddenLevels: ['region'] });
    expect(await stats()).toEqual({ sales: { min: 3, max: 120 } });
    expect(Object.keys((await report.ask('extrema')).extrema)).toEqual(['store']);

    // Rome with 120 drops out, so the maximum falls to the 40 of Oslo.
    const filters = [{ fieldId: 'sales', type: 'LESS_THAN' as const, values: [100] }];
    await report.ask('filter', {
      filters: { enabled: true, levels: { store: { enabled: true, operator: 'AND', filters } } },
    });
    expect((await report.ask('extrema')).extrema.store.sales).toEqual({ min: 3, max: 40 });
  });
});

describe('the configuration', () => {
  test('has the keys that the author need not write', async () => {
    // Two of the charts have the same series and differ only in their type. The combo chart may
    // put its second measure on the secondary axis; in the column chart the affinity is set back
    // to 0, and its one axis has no title because it serves both measures.
    const dataObjects: DescriptionSource['dataObjects'] = [
      { id: 'pie', ...chart('PIE_CHART', ['product'], 'sales'), link: 'https://example.com' },
      { id: 'dual', ...chart('COMBO_CHART', ['month'], 'sales', 'plan'), series: [{}, { axisAffinity: 1 }] },
      { id: 'columns', ...chart('COLUMN_CHART', ['month'], 'sales', 'plan'), series: [{}, { axisAffinity: 1 }] },
      { id: 'bars', type: 'DATA_BARS', measures: ['sales', 'plan'] },
      { id: 'cost', type: 'COMPARISON', measures: ['sales', 'plan'], comparison: { comparisonMethod: 'PERCENT' } },
    ];
    const configuration = await (await open(shop({ dataObjects, columns: ['manager'] }))).configuration();
    // The pie has a series per product, in the order of the palette. The comparison finds its
    // target in the second measure and gets default thresholds. Manager is not a data object of
    // the document: naming it as a column creates one, and its width of 3 is that of the longest
    // name, Ada.
    expect(configuration.dataObjects).toMatchObject([
      {
        series: PRODUCTS.map((title, paletteColorIndex) => ({ title, paletteColorIndex })),
        link: { value: 'https://example.com' },
      },
      {
        valueAxis: { title: 'Sales', displayTitle: true },
        secondaryValueAxis: { title: 'Plan', displayTitle: true, enabled: true },
      },
      { series: [{}, { axisAffinity: 0 }], valueAxis: { title: '', displayTitle: false } },
      { fields: [{ name: 'Sales', format: '¤#,##0' }, { name: 'Plan' }] },
      {
        comparison: {
          id: 'cost',
          comparisonType: 'MEASURE_VS_TARGET_MEASURE',
          selectedValueType: 'PERCENT',
          thresholdValues: [1, 0.9],
          target: { id: 'plan', title: 'Plan' },
        },
      },
      { id: 'manager', type: 'SINGLE_VALUE', title: 'Manager', charCount80: 3 },
    ]);
  });

  test('the empty cells of a sparse column leave its numbers their room', async () => {
    // Store 501 is the only one of 1000 with sales. The cells follow the header that is taken over
    // from the shop, so their order must match its columns.
    const rows = range(1000).map((store) => `North,${store},2025-01-01,Tea,${store === 501 ? 1234567 : ''},1,Ada`);
    const csv = [SHOP_CSV.split('\n')[0], ...rows].join('\n');
    const { dataObjects } = await (await open(shop({ hierarchy: ['store'], columns: ['sales'] }, csv))).configuration();
    // The width is that of the formatted number with its symbol and separators, 10 characters. The
    // 999 empty cells must not pull it down.
    expect(dataObjects.find(({ id }) => id === 'sales')).toMatchObject({ charCount80: '$1,234,567'.length });
  });

  test('a Korean name needs the room of twice as many digits', async () => {
    const { dataObjects } = await (
      await open(shop({ columns: ['manager'] }, SHOP_CSV.replaceAll(/Ada|Bo|Cy/g, '김철수 B')))
    ).configuration();
    // The three Korean characters count as two each, the space and the B as one: 6 + 2 = 8.
    expect(dataObjects.find(({ id }) => id === 'manager')).toMatchObject({ charCount80: 8 });
  });

  test('blocks fill the gaps of a page, and never cross its edge', async () => {
    const dashboard = [
      { id: 'trend', colSpan: 2 },
      { id: 'toPlan', colSpan: 2 },
      'sales',
      { id: 'plan', rowSpan: 2 },
    ] as const;
    const { roven } = await (await open(shop({ dashboard: [...dashboard] }))).configuration();
    // The second wide block does not fit beside the first and moves to row 1. Sales then fills the
    // gap at the end of row 0, although it comes later in the list. Plan is two rows high: below
    // sales it would run from row 1 into row 2, where the next page starts, so it begins there.
    expect(roven?.items.map(({ row, col }) => [row, col])).toEqual([
      [0, 0],
      [1, 0],
      [0, 2],
      [2, 0],
    ]);
  });
});

test('a derived field is written like its source, and a ratio in what is left of the units', async () => {
  const german = { decimalSeparator: ',', thousandSeparator: '.' };
  const euros = { dataType: 'CURRENCY', format: '#,##0 ¤', currencySymbol: '€', ...german } as const;
  // Count has no unit, so a mean in euros per count is still in euros. Share divides euros by
  // euros, and nothing is left of the unit. Stock reads the column of another field under an id of
  // its own, to try a format with quoted text and a separate pattern for negative numbers.
  const fields: DescriptionSource['fields'] = [
    { id: 'sales', name: 'Sales', ...euros },
    { id: 'plan', name: 'Pieces', dataType: 'NUMBER', format: '¤0' },
    { id: 'best', name: 'Best', of: 'sales', aggregation: 'maximum' },
    { id: 'count', name: 'Count', of: 'sales', aggregation: 'count' },
    { id: 'mean', name: 'Mean', of: 'sales', per: 'count' },
    { id: 'share', name: 'Share', of: 'sales', per: 'best' },
    { id: 'stock', name: 'Stock', column: 'plan', dataType: 'NUMBER', format: '0 "24h days";(0 "24h days")' },
    { id: 'wait', name: 'Wait', of: 'stock', per: 'count' },
  ];
  const { metadata } = await (await open({ description: { title: '', viewType: 'ROVEN', fields }, csv: SHOP_CSV })).ask(
    'document',
  );
  // Numbers without a unit still get the German separators of the field that they derive from.
  const plain = { dataType: 'NUMBER', format: '#,##0.##', ...german };
  // The lengths must match, so an empty object skips a field without dropping its position.
  // Divided values get two decimals, in both halves of the pattern for wait. After the eight
  // fields of the document come those that the engine adds, the neutral scale last.
  expect(metadata.dataSources[0].fields).toMatchObject([
    euros,
    { currencySymbol: '$' },
    euros,
    plain,
    { ...euros, format: '#,##0.00 ¤' },
    plain,
    {},
    { format: '#,##0.00 "24h days";(#,##0.00 "24h days")' },
    {},
    { id: 'measure.value', ...plain },
  ]);
});

test('a count has no unit, unlike the values that it counts', async () => {
  const fields: DescriptionSource['fields'] = [
    { id: 'sales', name: 'Deals', dataType: 'CURRENCY', aggregation: 'count' },
    { id: 'best', name: 'Best', of: 'sales', aggregation: 'maximum' },
    { id: 'plan', name: 'Rates', dataType: 'NUMBER', format: '0.0%', aggregation: 'count' },
    { id: 'rows', name: 'Rows', column: 'plan', dataType: 'NUMBER', format: '0 "rows"', aggregation: 'count' },
  ];
  // Sales serve as dimension and measure at once. As a category they are amounts, written "$30",
  // while the measure counts them and has no unit.
  const dataObjects = [{ id: 'it', ...chart('COLUMN_CHART', ['sales'], 'sales') }];
  const description = { title: '', viewType: 'ROVEN' as const, fields, dataObjects, hierarchy: ['sales'] };
  const report = await open({ description, csv: SHOP_CSV });
  expect(await report.titles()).toContain('$30');
  const { metadata } = await report.ask('document');
  // Only the declared fields are compared, since the engine appends its own after them.
  const formats = metadata.dataSources[0].fields.slice(0, fields.length).map(({ format }) => format);
  // A count drops the currency or percentage of its values but keeps a quoted word, which
  // describes the count itself. Best takes the maximum of the amounts and not of their count, so
  // it stays in currency.
  expect(formats).toEqual(['#,##0.##', '¤#,##0', '#,##0.##', '0 "rows"']);
  expect((await report.values('it'))[0]).toContain('$30');
});

// The format alone decides about grouping, so 2025 with "0" has no separator, and ¤ without a
// symbol becomes a dollar sign. Text in quotes is copied as it is. Dates are seconds in UTC: 0 in
// a zone of -04:30 is 19:30 on the evening before, the last day of 1969. Months count from 0 in
// `Date.UTC`, so 4 is May, in the second quarter.
test.each<[number, Partial<FieldDefinition>, string]>([
  [
    -1234.5,
    { format: '#,##0.00 ¤', currencySymbol: '€', thousandSeparator: '.', decimalSeparator: ',' },
    '-1.234,50 €',
  ],
  [0.125, { format: '0.#%' }, '12.5%'],
  [2025, { format: '0' }, '2025'],
  [5, { format: '¤0' }, '$5'],
  [1234, { format: '#,##0 "days"' }, '1,234 days'],
  [0, { dataType: 'DATE', format: "EEE d MMMM yy 'at' h:mm a", timeZone: '-0430' }, 'Wed 31 December 69 at 7:30 pm'],
  [Date.UTC(2025, 4, 2) / 1000, { dataType: 'DATE', format: 'QQQ yyyy-MM-dd' }, 'Q2 2025-05-02'],
])('%d in %j is labelled %s', (value, format, label) => {
  expect(labelOf(value, { id: 'a', name: 'A', dataType: 'NUMBER', ...format })).toBe(label);
});

test('labels name months and weekdays in the chosen language', ({ onTestFinished }) => {
  // The language outlives this test, and the other labels are expected in English. Registering the
  // reset before the change makes it run even if the expectation fails.
  onTestFinished(() => setLabelLanguage('en'));
  setLabelLanguage('de');
  expect(labelOf(0, { id: 'day', name: '', dataType: 'DATE', format: 'EEEE, d. MMMM' })).toBe('Donnerstag, 1. Januar');
});
