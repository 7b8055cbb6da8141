import { writeCsv } from 'engine/format/csv';
import type { DescriptionSource } from 'engine/format/description';
import type { ConditionRecord, FiltersRecord } from 'platform/engine-protocol/state';
import { type Fixture, SHOP_CSV, shop } from 'support/document-fixtures';
import { expect, test } from 'vitest';
import { open, type TestReport } from './harness';

/** The rain of some days in a grid, where it falls in drops of 1. "year" is read from the same column. */
function rain(format: string | undefined, dates: string[], changes: Partial<DescriptionSource> = {}): Fixture {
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

const day = (date: string) => Date.parse(`${date}T00:00-05:00`) / 1000;
const labels = async (report: TestReport) => (await report.ask('search', { term: '' })).nodes.map(({ title }) => title);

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
  const seconds = Array.from({ length: 70_000 }, (_, index) => String(1_735_707_600 + 60 * index));
  const report = await open(rain('MMM d', [...seconds, '']));
  expect((await report.values('chart'))[1]).toEqual([...Array(48).fill(1440), 880]);
});

test('a member below a year is that year’s own, so its reference and its filter hold', async () => {
  const dates = ['2024-01-05', '2024-02-05', '2025-01-05', '2025-02-05', '2025-02-01'];
  const report = await open(rain('MMM', dates, { hierarchy: ['year', 'date'] }));
  const months = async () => (await report.ask('leaves', {})).nodes.map(({ title }) => title);
  expect(await months()).toEqual(['2024-01-05', '2024-02-05', '2025-01-05', '2025-02-01'].map(day));

  const filters: ConditionRecord[] = [{ fieldId: 'date', type: 'GREATER_THAN', values: [day('2024-02-20')] }];
  const levels: FiltersRecord['levels'] = { date: { enabled: true, operator: 'AND', filters } };
  await report.ask('filter', { filters: { enabled: true, levels } });
  expect(await months()).toEqual(['2025-01-05', '2025-02-01'].map(day));
});

test('each period of a board is compared with the one before', async () => {
  const dataObjects = [{ id: 'growth', type: 'COMPARE_CHART' as const, measures: ['sales'] }];
  const board = { members: 'region', periods: 'month' };
  const changes = { viewType: 'KIRVO' as const, hierarchy: [], columns: undefined, dataObjects, board };
  const report = await open(shop(changes, SHOP_CSV.replace('2025-01-01', '2025-01-17')));
  expect((await report.values('growth')).slice(0, 3)).toEqual([
    ['Jan 2025', 'Feb 2025'],
    [15, 28],
    [null, 15],
  ]);
});
