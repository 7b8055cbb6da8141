/*
 * Dates whose formatted texts are equal must form one member, whichever way a report is asked: by
 * level, chart, filter, reference or board period. The tests write small CSVs with one drop of
 * rain per date, so a member's sum is the number of dates in it. Dates are in the zone -0500, and
 * the expected values are computed in that zone too.
 */
import { writeCsv } from 'engine/format/csv';
import type { DescriptionSource } from 'engine/format/description';
import type { ConditionRecord } from 'platform/engine-protocol/state';
import { type Fixture, SHOP_CSV, shop } from 'support/document-fixtures';
import { expect, test } from 'vitest';
import { open, type TestReport } from './harness';

/** The rain of some days in a grid, where it falls in drops of 1. "year" is read from the same column. */
function rain(format: string | undefined, dates: string[], changes: Partial<DescriptionSource> = {}): Fixture {
  // The changes are spread last and replace whole keys: another hierarchy takes the place of the
  // default one and isn't merged with it.
  return {
    description: {
      title: 'Rain',
      viewType: 'STRAVEL',
      fields: [
        { id: 'year', name: 'Year', column: 'date', dataType: 'DATE', format: 'yyyy' },
        { id: 'date', name: 'Date', dataType: 'DATE', format, timeZone: '-0500' },
        { id: 'drops', name: 'Drops', dataType: 'NUMBER' },
      ],
      hierarchy: ['date'],
      dataObjects: [{ id: 'chart', type: 'CHART', chartType: 'LINE_CHART', dimensions: ['date'], measures: ['drops'] }],
      columns: ['drops', 'chart'],
      ...changes,
    },
    csv: writeCsv(dates.map((date) => ({ date, drops: 1 }))),
  };
}

/**
 * Midnight in the zone of the "date" field, in seconds: 2025-01-01 gives 1,735,707,600, five hours
 * after midnight UTC.
 */
const day = (date: string) => Date.parse(`${date}T00:00-05:00`) / 1000;
/**
 * An empty term matches the nodes of all levels, so this gives the titles of the whole hierarchy
 * in order.
 */
const labels = async (report: TestReport) => (await report.ask('search', { term: '' })).nodes.map(({ title }) => title);

// The keys are in the order in which the members should appear, which Object.keys keeps since none
// looks like an integer. November 2024 to January 2025 stay in the order of time, but where
// February occurs in two years the months go from January on. Weekdays start with Monday, and
// hours follow the clock from 12 am whatever their day.
test.each<[string | undefined, string[], Record<string, number>]>([
  ["'Q'Q yyyy", ['2015-12-31', '2015-10-01', '2016-01-01', '2015-11-07'], { 'Q4 2015': 3, 'Q1 2016': 1 }],
  [undefined, ['2025-03-01T23:59', '2025-03-01T00:00', '2025-03-02'], { 'Mar 1, 2025': 2, 'Mar 2, 2025': 1 }],
  ['MMM', ['2024-11-01', '2024-12-09', '2024-12-01', '2025-01-01'], { Nov: 1, Dec: 2, Jan: 1 }],
  ['MMM', ['2023-02-01', '2023-05-01', '2024-01-01', '2024-02-01'], { Jan: 1, Feb: 2, May: 1 }],
  ['EEE', ['2025-01-04', '2025-01-05', '2025-01-06', '2025-01-11'], { Mon: 1, Sat: 2, Sun: 1 }],
  [
    'h a',
    ['2025-01-01T15:10', '2025-01-01T15:50', '2025-01-02T03:00', '2025-01-03T00:30'],
    { '12 am': 1, '3 am': 1, '3 pm': 2 },
  ],
])('%s: dates that read the same are one member, in levels and charts (%#)', async (format, dates, expected) => {
  const report = await open(rain(format, dates));
  expect(await labels(report)).toEqual(Object.keys(expected));
  expect(await report.values('chart')).toEqual([Object.keys(expected), Object.values(expected)]);
  expect(
    (await report.ask('leaves', { dataObjects: ['drops'] })).nodes.map(({ data }) => data?.drops.fields[0].values),
  ).toEqual(Object.values(expected).map((drops) => [drops]));
});

test('more dates than are coded in a file are grouped alike', async () => {
  // One date per minute from midnight at -0500 makes 1,440 a day: 48 full days take 69,120 of the
  // 70,000, and 880 are left for the 49th. The empty date at the end adds no member to the chart.
  const seconds = Array.from({ length: 70_000 }, (_, index) => String(1_735_707_600 + 60 * index));
  const report = await open(rain('MMM d', [...seconds, '']));
  expect((await report.values('chart'))[1]).toEqual([...Array(48).fill(1440), 880]);
});

const on = (type: ConditionRecord['type'], date: string) => ({ fieldId: 'date', type, values: [day(date)] });

// Conditions are tested on the dates behind a member, not on its label or first date. January
// stays for 2025-01-10 although it also holds a date of 2024. Among the weekdays, Monday has
// January 13 between the two limits, while one Tuesday (the 7th) meets just the upper limit and
// the other (the 28th) just the lower.
test.each<[string, string[], string[], ConditionRecord[], string[]]>([
  ['MMM', ['date'], ['2024-01-05', '2024-02-05', '2025-01-10'], [on('EQUAL_TO', '2025-01-10')], ['Jan']],
  ['MMM', ['year', 'date'], ['2024-01-05', '2025-01-05'], [on('GREATER_THAN', '2024-07-01')], ['2025', 'Jan']],
  // No single Tuesday is between the two days.
  [
    'EEE',
    ['date'],
    ['2025-01-06', '2025-01-07', '2025-01-13', '2025-01-28'],
    [on('GREATER_THAN', '2025-01-08'), on('LESS_THAN', '2025-01-20')],
    ['Mon'],
  ],
])('a member %s of %j stays if one of its dates meets all conditions', async (format, hierarchy, dates, ...rest) => {
  const [filters, expected] = rest;
  const report = await open(rain(format, dates, { hierarchy }));
  await report.ask('filter', {
    filters: { enabled: true, levels: { date: { enabled: true, operator: 'AND', filters } } },
  });
  expect(await labels(report)).toEqual(expected);
});

test('a reference to a month holds when its data begin on another day', async () => {
  const openRain = (dates: string[]) => open(rain('MMM', dates, { hierarchy: ['year', 'date'] }));
  const report = await openRain(['2024-01-05', '2024-02-05', '2025-01-05', '2025-02-01']);
  // The leaves are January and February of 2024, then of 2025, so the fourth is February 2025.
  const { reference } = (await report.ask('leaves', {})).nodes[3];
  const updated = await openRain(['2024-02-02', '2025-02-07', '2025-03-01']);
  // In the new data 2025 is the second year and February its first month, now beginning on the 7th
  // and not the 1st. A reference that held the first date or the old position would miss it.
  expect(await updated.ask('node', { node: reference, properties: ['index'] })).toMatchObject({
    index: 0,
    parent: { index: 1 },
  });
});

test('each period of a board is compared with the one before', async () => {
  const dataObjects = [{ id: 'growth', type: 'COMPARE_CHART' as const, measures: ['sales'] }];
  const board = { members: 'region', periods: 'month' };
  const changes = { viewType: 'KIRVO' as const, hierarchy: [], columns: undefined, dataObjects, board };
  // With a string as its pattern, replace changes the first match only, so a single row moves to
  // January 17. It must still count as January: the 15 of that month is the base there and
  // February's target.
  const report = await open(shop(changes, SHOP_CSV.replace('2025-01-01', '2025-01-17')));
  expect((await report.values('growth')).slice(0, 3)).toEqual([
    ['Jan 2025', 'Feb 2025'],
    [15, 28],
    [null, 15],
  ]);
});
