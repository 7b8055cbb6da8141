/*
 * Drives the packing tool from both ends: some cases run it as a child process and look at its
 * exit status, stderr and output file, the others call its steps directly. A description goes
 * through modelOf and checkView, where an unusable one throws, and its table then goes through
 * readTable and omissionsOf, which returns warnings as a list. Those lists are compared whole, so
 * a surplus warning fails a test as much as a lacking one.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { modelOf, readTable } from 'engine/format/pack';
import { BOARD_WITH_ONE_INDICATOR, SHOP_CSV, shop } from 'support/document-fixtures';
import { expect, onTestFinished, test } from 'vitest';
import { checkView } from '../../../tools/pack/check-view';
import { omissionsOf } from '../../../tools/pack/omissions';
import { parseJson } from '../../../tools/pack/parse-json';
import { readSource } from '../../../tools/pack/read-source';
import { open } from '../engine/harness';

/**
 * Must be called while a test runs, because onTestFinished ties the folder's removal to the
 * current test.
 */
function sourceWith(csv: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'pack-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'document.json'), JSON.stringify(shop().description));
  writeFileSync(join(folder, 'data.csv'), csv);
  return folder;
}

/**
 * The script path is relative, so the tests have to start in the root of the project. The out
 * folder does not exist beforehand; it lies inside the source folder and vanishes with it.
 */
function pack(csv: string) {
  const folder = sourceWith(csv);
  const target = join(folder, 'out', 'shop.zpx');
  return { target, ...spawnSync('npx', ['tsx', 'tools/pack.ts', folder, target], { encoding: 'utf8' }) };
}

test('a folder becomes a document that opens', async () => {
  const { target, status } = pack(SHOP_CSV);
  expect(status).toBe(0);
  expect(await (await open(readFileSync(target))).values('sales')).toEqual([[163]]);
});

test('a folder that is missing, or lacks its description, is named', () => {
  expect(() => readSource('nowhere')).toThrow('There is no folder nowhere');
  expect(() => readSource('docs')).toThrow('docs has no document.json');
});

test('a table that is too large to read is named, with the limit', () => {
  const folder = sourceWith(SHOP_CSV);
  // Lengthening the file by truncation pads it to 2 ** 31 bytes, four times the 512 MB limit,
  // without building such a text in memory.
  truncateSync(join(folder, 'data.csv'), 2 ** 31);
  expect(() => readSource(folder)).toThrow('data.csv is above 512 MB');
});

test('a fault is reported with its place, and nothing is written', () => {
  const { target, status, stderr } = pack(`${SHOP_CSV}North,Oslo\n`);
  expect(status).toBe(1);
  expect(stderr).toContain('data.csv: line 9 has 2 cells');
  expect(existsSync(target)).toBe(false);
});

test('the examples of the guide pack as they stand', async () => {
  const blocks = readFileSync('docs/document-format.md', 'utf8').split('```');
  // Splitting at the fences leaves prose and code in one list. A code block starts with its
  // language and a newline, which tells it from prose, and that first line is sliced off.
  const examplesIn = (language: string) =>
    blocks.filter((block) => block.startsWith(`${language}\n`)).map((block) => block.slice(language.length + 1));
  const [csv] = examplesIn('csv');
  const examples = examplesIn('json').map((text) => JSON.parse(text));
  const [{ title, fields }] = examples;
  expect(examples).toHaveLength(5);
  for (const example of examples) {
    // Later examples may show only a part of a description. They borrow title and fields from the
    // first one, and their own values win because they are spread last.
    const description = { title, fields, ...example };
    const model = modelOf(description);
    checkView(model);
    expect(omissionsOf(model, readTable(model, csv))).toEqual([]);
    expect(await (await open({ description, csv })).titles()).not.toEqual([]);
  }
});

const PARTS = { id: 'parts', type: 'CHART', chartType: 'PIE_COMPARE', measures: ['sales', 'plan'] };
const TO_PLAN = { id: 'toPlan', type: 'COMPARISON', measures: ['sales', 'plan'] };
const POINTS = {
  id: 'points',
  type: 'CHART',
  chartType: 'SCATTER_CHART',
  dimensions: ['product'],
  measures: ['sales', 'plan'],
  order: 'DESCENDING',
};
const SECOND_AXIS = [{}, { axisAffinity: 1 }];
const BOARD = BOARD_WITH_ONE_INDICATOR.description;

// Each row holds changes laid over the shop's description and a piece of the expected message. A
// property set to undefined still overrides the shop's own, which is how columns is taken away.
test.each<[object, string]>([
  [{ viewType: 'VESK' }, 'cannot show a VESK document'],
  [{ title: ' ' }, '"title" is empty'],
  [{ viewType: 'GRAVO', columns: undefined }, 'needs "columns"'],
  [{ columns: ['sales', 'sales'] }, 'columns: "sales" is listed twice'],
  [{ viewType: 'DORVAN', dataObjects: [{ id: 'sales', type: 'HAMBURGER' }], columns: ['sales'] }, 'is a HAMBURGER'],
  [{ dataObjects: [PARTS], columns: ['parts'], summaryDashboards: [['parts']] }, '"parts" is a PIE_COMPARE'],
  [{ ...BOARD, viewType: 'ROVEN' }, '"board" is for KIRVO documents'],
  [{ ...BOARD, dashboard: ['revenue', 'sales'] }, '"sales" is no COMPARE_CHART'],
  [{ expirationTime: 5 }, 'needs an "expirationUnit"'],
  [{ expirationUnit: 'DAYS' }, 'needs an "expirationTime"'],
  [{ expirationTime: -5, expirationUnit: 'DAYS' }, 'must be above 0'],
  [{ dataObjects: [{ ...TO_PLAN, comparison: { thresholdValues: [1, 2, 3] } }], columns: ['toPlan'] }, 'two borders'],
  [{ dataObjects: [{ ...TO_PLAN, order: 'ASCENDING' }], columns: ['toPlan'] }, 'a COMPARISON has none'],
  [{ dataObjects: [POINTS], columns: ['points'] }, 'a SCATTER_CHART has none'],
  [{ dataObjects: [{ ...PARTS, chartType: 'STEP_CHART' }], columns: ['parts'] }, 'draws no STEP_CHART'],
  [
    { dataObjects: [{ ...PARTS, chartType: 'COLUMN_CHART', series: SECOND_AXIS }], columns: ['parts'] },
    'lines or areas',
  ],
])('a description that no view can show is refused: %#', (changes, message) => {
  expect(() => checkView(modelOf({ ...shop().description, ...changes }))).toThrow(message);
});

/**
 * An id that matches no field changes nothing and raises no error, so the ids in the tables below
 * must exist in the shop.
 */
const withFormat = (id: string, format: string) =>
  modelOf(
    shop({ fields: shop().description.fields.map((field) => (field.id === id ? { ...field, format } : field)) })
      .description,
  );

test.each([
  ['month', 'DD/MM/YYYY', 'has "DD"'],
  ['month', 'QQQ yyyy', `"'Q'Q yyyy"`],
  ['month', "h 'o", `has "'"`],
  ['sales', '0 days', '0 "days"'],
  ['sales', '€#,##0', '"currencySymbol"'],
  ['sales', '00000', 'leading zeros is a STRING'],
  ['sales', '#,##0,', 'write it like'],
  ['sales', 'MMM yyyy', 'write "dataType": "DATE"'],
  ['month', 'yyyy-mm', 'mm is minutes; write MM for months'],
  ['month', 'mmm d, yyyy h:mm a', 'write MMM for months'],
])('%s: the format %s, which would mislead, is refused with advice', (field, format, advice) => {
  expect(() => checkView(withFormat(field, format))).toThrow(advice);
});

// Near misses of the refusals above: mm stands beside hours or seconds here and so means minutes,
// quoted words are closed, and a doubled quote inside them is a literal one, so 'o''clock' reads
// o'clock.
test.each([
  ['month', "EEE d. MMM yyyy, h 'o''clock' a"],
  ['month', "dd.MM. HH 'h' mm"],
  ['month', 'mm:ss'],
  ['sales', '#,##0.0# "days";(#,##0.0# "days")'],
  ['sales', '+0.0%;-0.0%'],
  ['sales', '#,##0.00 ¤'],
])('%s: the format %s is taken', (field, format) => {
  expect(() => checkView(withFormat(field, format))).not.toThrow();
});

test('a text with a date’s format is shown as it stands, so it is only warned of', () => {
  const model = withFormat('store', 'yyyy');
  checkView(model);
  expect(omissionsOf(model, readTable(model, SHOP_CSV))).toEqual([expect.stringContaining('"store" is a text')]);
});

test('a table without rows, or with the empty ones of a spreadsheet, is warned of', () => {
  const model = modelOf(shop().description);
  const [header] = SHOP_CSV.split('\n');
  // Six commas make seven empty cells, one for each column. Such a row counts as none, so no
  // warnings about empty fields join the one about rows.
  const table = readTable(model, `${header}\n,,,,,,\n`);
  expect(omissionsOf(model, table)).toEqual([expect.stringContaining('no rows')]);
});

// In the second case, 12345678901234567 has 17 digits, and a JavaScript number would turn it into
// 12345678901234568. In the last, the names look alike, but the accented letter is one code point
// in the first and an e with a combining accent in the second.
test.each([
  ['written for people', undefined, ['Tea', '"$1,234.50"'], ['Cocoa', 'N/A'], '"amount" has numbers but no "dataType"'],
  ['longer than is kept', 'NUMBER', ['Tea', '12345678901234567'], ['Cocoa', 1], '"amount" has numbers of more than 15'],
  ['of one name in two cases', 'NUMBER', ['Tea', 1], ['tea', 2], '"product" has both "Tea" and "tea"'],
  ['of one name in two codings', 'NUMBER', ['Caf\u00e9', 1], ['Cafe\u0301', 2], '"product" has both'],
])('figures %s are warned of', (_, dataType, first, second, warning) => {
  const amount = { id: 'amount', name: 'Amount', dataType };
  const fields = [{ id: 'product', name: 'Product' }, amount];
  const model = modelOf({ title: 'Figures', viewType: 'ROVEN', fields, hierarchy: ['product'], dashboard: ['amount'] });
  // Joining turns each inner array into a text with commas between its cells. That is why the
  // amount with a comma of its own brings its CSV quotes along.
  const table = readTable(model, ['product,amount', first, second].join('\n'));
  expect(omissionsOf(model, table)).toEqual([expect.stringContaining(warning)]);
});

// The third entry is the pair of borders that the warning has to propose; rows without it expect
// no warning. With no method, [1, 0.95] looks like ratios, and subtracting 1 gives [0, -0.05]; [0,
// -5] looks like whole percents, and dividing by 100 gives the same. For PERCENT, 1 is added
// instead.
test.each<[method: string | undefined, borders: number[], example?: string]>([
  [undefined, [1, 0.95], '[0, -0.05]'],
  [undefined, [0, -5], '[0, -0.05]'],
  [undefined, [1, 0.5]],
  ['PERCENT', [0, -0.05], '[1, 0.95]'],
  ['PERCENT', [1, 0.95]],
  ['DIFFERENCE', [0, -0.05], '[0, -500]'],
  ['DIFFERENCE', [0, -5]],
])(
  'for the method %s, the thresholds %j are warned of if they look like another one: %s',
  (method, borders, example) => {
    const comparison = { comparisonMethod: method, thresholdValues: borders };
    const model = modelOf({ ...shop().description, dataObjects: [{ ...TO_PLAN, comparison }], columns: ['toPlan'] });
    const expected = example ? [expect.stringContaining(example)] : [];
    expect(omissionsOf(model, readTable(model, SHOP_CSV))).toEqual(expected);
  },
);

test('texts of which the first stands for all are warned of, unless that is asked for', () => {
  const warningsFor = (manager: object, figure = 'sales') => {
    const texts = ['region', 'store', 'product', 'sales'].map((id) => ({ id, name: id }));
    const count = { id: 'count', name: 'Count', of: 'sales', aggregation: 'count' };
    const fields = [...texts, count, { id: 'manager', name: 'Manager', ...manager }];
    const model = modelOf({ ...shop().description, fields, dataObjects: [], columns: ['region', figure, 'manager'] });
    return omissionsOf(model, readTable(model, SHOP_CSV));
  };
  const undeclared = expect.stringContaining('"sales" has numbers but no "dataType"');
  // Only the North has two managers.
  expect(warningsFor({})).toEqual([undeclared, expect.stringContaining('"manager" has several texts in 1 of')]);
  expect(warningsFor({ aggregation: 'first' })).toEqual([undeclared]);
  // With the count as the column, sales is no longer shown itself, and its lacking dataType draws
  // no warning.
  expect(warningsFor({ aggregation: 'first' }, 'count')).toEqual([]);
});

test.each([
  ['{\n"title": "Shop"\n"fields": [] }', "line 3: Expected ',' or '}'"],
  ['{\n"fields": [\n1\n],\n"title": \'Shop\' }', "line 5: Unexpected token '''"],
  ['{\n"fields": [1, 2,\n] }', 'line 2: leave out the comma before "]"'],
  ['{\n"title": "Shop",\n}', 'line 2: leave out the comma before "}"'],
  ['{\n"title": "Shop,\n"fields": [] }', 'line 2: a text lacks one of its two quotes'],
  ['{\n"title: "Shop" }', 'line 2: a text lacks one of its two quotes'],
  ['{\n"fields": [', 'line 2: Unexpected end'],
])('a mistake in the JSON %j is reported with its line', (json, message) => {
  expect(() => parseJson(json)).toThrow(message);
});

test('rows and series that no view will show are warned of', () => {
  const dataObjects = [
    { id: 'mix', type: 'CHART', chartType: 'COLUMN_CHART', dimensions: ['month', 'product'], measures: ['sales'] },
  ];
  const model = modelOf({ ...shop().description, dataObjects, columns: ['mix'], dashboard: undefined });
  // Eleven rows without a region, one for each letter, also give the chart its 11 series.
  const rows = [...'abcdefghijk'].map((product) => `,Oslo,2025-01-01,${product},1,2,Ada`);
  // Online has no store in any row, so its empty store is not counted. North has Oslo in another
  // row, so its gap is: two rows lack a store, yet the warning says 1.
  const childless = 'Online,,2025-01-01,a,1,2,Ada';
  const gaps = ['North,Oslo,,a,1,2,Ada', 'North,,2025-01-01,a,1,2,Ada'];
  const table = readTable(model, [SHOP_CSV.split('\n')[0], ...rows, childless, ...gaps].join('\n'));
  expect(omissionsOf(model, table)).toEqual([
    expect.stringContaining('"region" is empty in 11 of the rows'),
    expect.stringContaining('"store" is empty in 1 of the rows'),
    expect.stringContaining('"month" is empty in 1 of the rows, which its charts'),
    expect.stringContaining('"mix" has 11 series'),
  ]);
});
