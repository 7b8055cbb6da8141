/*
 * A board of three comparisons and a table is opened and driven by set_state messages, and the
 * tests read how a selection in one object changes the values of the others. The period, the
 * indicator, the sort and the table's row are shared state: a choice made on one object shows in
 * another's record. The order of the calls matters, because a sort keeps the order of the moment
 * it was made, and a row belongs to the filter that was selected last.
 */
import type { DataObjectState } from 'platform/engine-protocol/state';
import { BOARD_WITH_ONE_INDICATOR, shop } from 'support/document-fixtures';
import { expect, test } from 'vitest';
import { open, type TestReport } from './harness';

const TABLE = 'KPI_TABLE';
const MONTHS = ['Jan 2025', 'Feb 2025'];

/**
 * The three objects take their targets from different places: "toPlan" from its second measure,
 * "growth" from the period before, and "budget" from a fixed 25.
 */
const BOARD = shop({
  viewType: 'KIRVO',
  hierarchy: ['region'],
  columns: undefined,
  board: { members: 'store', periods: 'month' },
  dataObjects: [
    { id: 'toPlan', type: 'COMPARE_CHART', measures: ['sales', 'plan'] },
    { id: 'growth', type: 'COMPARE_CHART', measures: ['sales'] },
    {
      id: 'budget',
      type: 'COMPARE_CHART',
      measures: ['plan'],
      comparison: { targetValue: 25, thresholdValues: [0.5, 2], maxThresholdValue: 1 },
    },
  ],
});

/**
 * The state and the filter's node go in one message, so the state is applied with that node
 * selected.
 */
async function tell(report: TestReport, filter: string, id: string, state: DataObjectState) {
  await report.ask('set_state', { dataObjects: { [id]: state }, selectedNode: await report.find(filter) });
}
const selectIndicator = (report: TestReport, selectedObject: string) =>
  report.ask('set_state', { roven: { selectedObject } });
/**
 * Field 0 has the months and field 1 the base values. They are those of the table's current row,
 * so they tell which store is selected: 10 and 30 for Oslo, 5 and -2 for Bergen.
 */
const basesOf = async (report: TestReport, filter: string) => (await report.values('toPlan', filter))[1];

// After the months come base, target, difference, difference relative to the target, and base
// relative to the target. For "toPlan" in January that is 10, 20, -10, -10 / 20 = -0.5 and 10 / 20
// = 0.5. Without an earlier period "growth" has nulls from the target on, and its two ids are
// equal because both values are of the same field.
test.each([
  {
    id: 'toPlan',
    ids: ['1', '2'],
    values: [
      [10, 30],
      [20, 20],
      [-10, 10],
      [-0.5, 0.5],
      [0.5, 1.5],
    ],
  },
  {
    id: 'growth',
    ids: ['3', '3'],
    values: [
      [10, 30],
      [null, 10],
      [null, 20],
      [null, 2],
      [null, 3],
    ],
  },
  {
    id: 'budget',
    ids: ['5', '6'],
    values: [
      [20, 20],
      [25, 25],
      [-5, -5],
      [-0.2, -0.2],
      [0.8, 0.8],
    ],
  },
])(
  '$id has six fields for the first member, of which base and target have numeric ids',
  async ({ id, ids, values }) => {
    const { fields } = await (await open(BOARD)).record(id, 'North');
    expect(fields.map((field) => field.values)).toEqual([MONTHS, ...values]);
    expect(fields.map((field) => field.id).filter((text) => !Number.isNaN(Number(text)))).toEqual(ids);
  },
);

test('the table shows the selected indicator in the one period that all share', async () => {
  const report = await open(BOARD);
  // The first three fields are the stores, the base and the target. Before a period is selected
  // the values are those of February.
  const table = async () => (await report.values(TABLE, 'North')).slice(0, 3);
  expect(await table()).toEqual([
    ['Oslo', 'Bergen'],
    [30, -2],
    [20, 10],
  ]);

  // The period is selected on one comparison and the indicator is switched afterwards; the table
  // then has the plan as its base and the fixed 25 as its target.
  await tell(report, 'North', 'toPlan', { selections: { value: 0 } });
  await selectIndicator(report, 'budget');
  expect(await table()).toEqual([
    ['Oslo', 'Bergen'],
    [20, 10],
    [25, 25],
  ]);
});

test('the selected row counts in sorted order, which outlasts the indicator and period it was made for', async () => {
  const report = await open(BOARD);
  await tell(report, 'North', 'toPlan', { selections: { value: 0 } });
  // In January Bergen is 5 short of plan and Oslo 10; in February Oslo is ahead.
  await tell(report, 'North', TABLE, { sortField: 3, sortOrder: 'DESCENDING' });
  // No row was selected, so the first in sorted order counts. Field 3 is the difference: -5 for
  // Bergen comes before -10 for Oslo.
  expect(await basesOf(report, 'North')).toEqual([5, -2]);

  await tell(report, 'North', 'toPlan', { selections: { value: 1 } });
  await selectIndicator(report, 'growth');
  await tell(report, 'North', TABLE, { selections: { value: 1 } });
  // Sorted anew, February's growth would put Oslo (30 - 10 = 20) before Bergen (-2 - 5 = -7). The
  // order made for January's plan has to stay, so row 1 is still Oslo.
  expect((await report.values(TABLE, 'North'))[0]).toEqual(['Bergen', 'Oslo']);
  expect(await basesOf(report, 'North')).toEqual([10, 30]);

  const reopened = await open(BOARD);
  // The state that one report gives out must be complete enough to bring a fresh one to the same
  // records.
  await reopened.ask('set_state', await report.ask('state'));
  for (const id of [TABLE, 'toPlan'])
    expect(await reopened.record(id, 'North')).toEqual(await report.record(id, 'North'));
});

test('the row holds for the last selected filter only, while the sort carries over', async () => {
  const report = await open(BOARD);
  // By name, ascending, Bergen is row 0 and Oslo row 1.
  await tell(report, 'North', TABLE, { sortField: 0, sortOrder: 'ASCENDING', selections: { value: 1 } });
  expect(await basesOf(report, 'North')).toEqual([10, 30]);
  expect(await basesOf(report, 'South')).toEqual([null, null]);

  await tell(report, 'South', 'toPlan', { selections: { value: 0 } });
  expect(await basesOf(report, 'South')).toEqual([null, null]);
  // Selecting South dropped North's row 1, so North is back at its first row. That this is Bergen
  // and not Oslo shows that the sort by name still holds.
  expect(await basesOf(report, 'North')).toEqual([5, -2]);
});

test('the table is paged, but its length and extrema cover all rows', async () => {
  const report = await open(BOARD_WITH_ONE_INDICATOR);
  // One row is asked for, the 101st, while the length of 120 and the extrema 11 and 1320 come from
  // rows outside of that page.
  const record = await report.record({ id: TABLE, offset: 100, limit: 1, extrema: true, maxValuesLength: true });
  expect(record.maxValuesLength).toBe(120);
  expect(record.fields.slice(0, 2)).toMatchObject([{ values: ['Store 101'] }, { values: [1111], min: 11, max: 1320 }]);
});

test('the threshold range encloses the thresholds', async () => {
  const report = await open(BOARD);
  expect(await report.ask('thresholds', { dataObject: 'toPlan' })).toEqual({ min: -0.2, max: 0.1 });
  // The document sets a largest threshold value of 1 for "budget", yet the range goes up to 2,
  // because one of its thresholds is 2.
  expect(await report.ask('thresholds', { dataObject: 'budget' })).toEqual({ min: -1, max: 2 });
});

test('the configuration lists the indicators first, in tile order', async () => {
  // "budget" has no tile, so it is missing from the items and follows the other two among the data
  // objects; the table comes last.
  const report = await open({ ...BOARD, description: { ...BOARD.description, dashboard: ['growth', 'toPlan'] } });
  const { dataObjects, roven, filterDimension } = await report.configuration();
  expect(roven?.items.map(({ id }) => id)).toEqual(['growth', 'toPlan']);
  expect(dataObjects.map(({ id }) => id)).toEqual(['growth', 'toPlan', 'budget', TABLE]);
  expect(filterDimension).toEqual({ id: 'region' });
});
