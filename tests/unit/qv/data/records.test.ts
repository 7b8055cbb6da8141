/*
 * Follows engine records, which are lists of named fields, into the shapes that tables, charts and
 * comparisons read. Small records are mostly built by hand, with one taken from a real report
 * where date labels matter. The first group covers the rules for hidden hierarchy levels, and the
 * last test checks that the bundled sample configuration can be resolved.
 */
import type { FieldRecord } from 'platform/engine-protocol/data';
import type { SortOrderName } from 'platform/engine-protocol/state';
import { setProperties } from 'platform/set-properties';
import { LevelsUtil } from 'qv/data/levels-util';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PeliskDataTable } from 'qv/data/pelisk-data-table';
import { PkData } from 'qv/pelisk/pk-data';
import sampleConfiguration from 'qv/veveravod/client/data/configuration.json?raw';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';
import { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { shop } from 'support/document-fixtures';
import { field } from 'support/records';
import { describe, expect, test } from 'vitest';
import { open } from '../../engine/harness';

const months = field('Month', ['Jan', 'Feb']);
const sales = field('Sales', [1, 2]);
/**
 * The missing second cost shows how gaps are treated further down: kept as null in a series,
 * skipped in a total.
 */
const costs = field('Costs', [3, null]);
const data = (...fields: FieldRecord[]) => new PkData({ fields });

describe('levels, of which capitals are hidden', () => {
  // Capital letters come before 'a' in character order, so the comparison marks exactly those
  // levels as hidden.
  const levels = (ids: string) => [...ids].map((id) => ({ id, name: id, hidden: id < 'a' }));

  test('those below the current one and those the user hid are hidden from the engine', () => {
    // With level 2 current, d lies below it and B and A were hidden by the user. The order runs
    // from the deepest level up.
    expect(LevelsUtil.getHiddenLevelIDs(levels('ABcd'), 2)).toEqual(['d', 'B', 'A']);
  });

  // A hidden level 1 gives way to a visible level above it, otherwise to one below, and to 0 when
  // none is visible. Depth counts visible levels only: in aBc depth 2 is c, at index 2, while ABc
  // has just one visible level and so no answer.
  test.each([
    { ids: 'aBc', current: 0, deepest: 2 },
    { ids: 'ABc', current: 2, deepest: undefined },
    { ids: 'ABC', current: 0, deepest: undefined },
  ])('in $ids, level 1 gives way to $current and depth 2 is level $deepest', ({ ids, current, deepest }) => {
    expect(LevelsUtil.validateCurrentLevel(levels(ids), 1)).toBe(current);
    expect(OrlaniDataNode.nodeDepthToLevel(2, levels(ids))).toBe(deepest);
  });
});

describe('a record as a table', () => {
  const record = { fields: [field('Region', ['a', 'b', 'c']), field('Sales', [5, 3, 5], { format: '0.0' })] };

  test('has headers either way round, and refuses cells outside it', () => {
    const table = new PeliskDataTable(record);
    // Data positions leave the headers out, so data row 1 is the value 3. Item positions include
    // them, which is why the valid rows of getItemAt are 0 to 3 and row 4 is refused.
    expect([table.numRowsData, table.numColsData, table.getFormattedDataAt(1, 0)]).toEqual([3, 1, '3.0']);
    expect(() => table.getItemAt(4, 0)).toThrow('Invalid fetch. Row 4 out of bounds. Total rows: 4');
    // Laid out as rows, the two fields give two data rows of three values, and the field name
    // becomes the row header. Without column headers, item row 1 is therefore Sales.
    table.fieldsAre = PeliskDataTable.ORIENTATION_ROWS;
    table.numColHeaders = 0;
    expect([table.numRowsData, table.numColsData, table.getFormattedItemAt(1, 0)]).toEqual([2, 3, 'Sales']);
  });

  // The regions a and c tie at 5, and c comes first in both directions, so the descending order is
  // not simply the ascending one reversed.
  test.each<{ sortOrder: SortOrderName; regions: string }>([
    { sortOrder: 'ASCENDING', regions: 'bca' },
    { sortOrder: 'DESCENDING', regions: 'cab' },
  ])('sorts $sortOrder, equal values later first', ({ sortOrder, regions }) => {
    const table = setProperties(new PeliskDataTable(record), { sortOrder, sortIndex: 1 });
    expect([1, 2, 3].flatMap((row) => table.getRowHeaders(row)).join('')).toBe(regions);
  });

  test('sorts texts as a reader expects', () => {
    const stores = { fields: [field('Store', ['Store 10', 'Zug', 'Store 2', 'Ärmel', 'aachen'])] };
    const table = setProperties(new PeliskDataTable(stores), { sortOrder: 'ASCENDING' });
    const names = [1, 2, 3, 4, 5].flatMap((row) => table.getRowHeaders(row));
    // Numbers inside texts compare by value, putting 2 before 10, and Ä sorts with the letter A
    // instead of after Z.
    expect(names).toEqual(['aachen', 'Ärmel', 'Store 2', 'Store 10', 'Zug']);
  });

  test('sorts the labels of dates by time', async () => {
    const bars = { id: 'bars', type: 'DATA_BARS', order: 'DESCENDING' } as const;
    const report = await open(
      shop({ dataObjects: [{ ...bars, dimensions: ['month'], measures: ['plan'] }], columns: ['sales'] }),
    );
    const record = await report.record('bars');
    // The engine delivers February first, which is also the alphabetical order. Only sorting by
    // the underlying time can put January in front.
    expect(record.fields[0].values).toEqual(['Feb 2025', 'Jan 2025']);
    const table = setProperties(new PeliskDataTable(record), { sortOrder: 'ASCENDING', sortIndex: 0 });
    expect([1, 2].flatMap((row) => table.getRowHeaders(row))).toEqual(['Jan 2025', 'Feb 2025']);
  });
});

describe('block records', () => {
  // In a scatter chart the first measure gives x and the second y, so Sales and Costs pair up by
  // month and a missing y stays null.
  const points = [
    [1, 3],
    [2, null],
  ];

  // In the paired layout a second text field starts a new series with its own labels, so series
  // may differ in length. The labels compared below are those of the last series.
  test.each([
    {
      layout: 'plain',
      source: data(months, sales, costs),
      series: [
        [1, 2],
        [3, null],
      ],
      labels: ['Jan', 'Feb'],
    },
    {
      layout: 'paired',
      source: data(months, sales, field('Goal', ['Plan']), field('Value', [9])),
      series: [[1, 2], [9]],
      labels: ['Plan'],
    },
    { layout: 'unlabelled', source: data(sales), series: [[1, 2]], labels: [] },
    { layout: 'flat scatter', source: data(months, sales, costs), series: [points], labels: ['Jan', 'Feb'] },
    {
      layout: 'child scatter',
      source: new PkData({ children: [{ fields: [months, sales, costs] }] }),
      series: [points],
      labels: ['Jan', 'Feb'],
    },
  ])('a $layout chart', ({ layout, source, series, labels }) => {
    const chart = DoChartData.initWithPeliskData(
      source,
      {},
      {},
      layout.endsWith('scatter') ? 'SCATTER_CHART' : 'LINE_CHART',
    );
    expect(chart.seriesData).toEqual(series);
    expect(chart.getCategoryLabelsBySeries(series.length - 1)).toEqual(labels);
  });

  test('stacks add up what is there, and a waterfall ends in its total', () => {
    const stack = DoChartData.initWithPeliskData(data(months, sales, costs), {}, {}, 'STACKED_COLUMN');
    // The totals are 1 + 3 = 4 and 2 with nothing added for the missing cost.
    expect([0, 1].map((index) => stack.getCategoryTotalByIndex(index))).toEqual([4, 2]);
    const waterfall = DoChartData.initWithPeliskData(data(months, sales), {}, {}, 'WATERFALL_CHART');
    // Two months give points 0 and 1, and the added total follows at index 2.
    expect([1, 2].map((index) => waterfall.getCategoryLabelBySeriesAndPointIndex(0, index))).toEqual(['Feb', 'Total']);
  });

  test("a comparison takes the document's names, and ranges enclose 0", () => {
    const source = data(months, field('Sales', [-30]), field('Plan', [50]));
    // The variation is (-30 - 50) / 50 = -1.6. The name Budget is found through the field's own
    // name, Plan.
    expect(DoComparisonData.initWithPeliskData(source, { Plan: { ...sales, name: 'Budget' } })).toMatchObject({
      min: -30,
      max: 50,
      percentVariation: -1.6,
      fieldLabels: ['Sales', 'Budget'],
    });
    const worseLoss = data(field('Profit', [-30]), field('Plan', [-20]));
    // Dividing by the size of the plan, not its signed value, keeps a worse loss negative: (-30 +
    // 20) / 20 = -0.5.
    expect(DoComparisonData.initWithPeliskData(worseLoss).percentVariation).toBe(-0.5);
    expect(DoTableData.initWithPeliskData(data(months, sales, costs))).toMatchObject({ min: 0, max: 3, isNull: false });
    expect(DoTableData.initWithPeliskData().isNull).toBe(true);
  });
});

test('the sample configuration names a data object for every block, and has no columns to read', () => {
  const metadata = new WidgetMetadata({
    configuration: JSON.parse(sampleConfiguration),
    dataSources: [{ fields: [] }],
  });
  const kinds = metadata.stravelConfiguration.roven?.items.map(({ id }) => metadata.dataObjects[id]?.type);
  // Comparing sets ignores order and repeats, but an item without a data object would add
  // undefined and fail the test.
  expect(new Set(kinds)).toEqual(new Set(['CHART', 'COMPARISON', 'SINGLE_VALUE', 'HAMBURGER', 'DATA_BARS']));
  expect(() => metadata.columnDataObjects).toThrow();
});
