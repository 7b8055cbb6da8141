/*
 * Reads small tables through their coordinates: plain cells, spans laid over each other, and data
 * behind headers. The data table wraps an array table, and a column in turn reads from the data
 * table.
 */
import { setProperties } from 'platform/set-properties';
import { ArrayTable } from 'qv/collections/array-table';
import { DataTable } from 'qv/collections/data-table';
import { DataTableColumn } from 'qv/collections/data-table-column';
import { SpanTable } from 'qv/collections/span-table';
import { expect, test } from 'vitest';

test('an array table reads its source as rows or as columns', () => {
  const table = new ArrayTable([
    [1, 2, 3],
    [4, 5, 6],
  ]);
  expect([table.numRows, table.numCols, table.getItemAt(1, 2), table.getItemAt(2, 0)]).toEqual([2, 3, 6, null]);
  table.rowBased = false;
  // The inner arrays are now columns, so row 2 of column 1 is the third entry of the second array,
  // 6.
  expect([table.numRows, table.numCols, table.getItemAt(2, 1)]).toEqual([3, 2, 6]);
});

test('the narrowest scope wins in a span table', () => {
  const table = new SpanTable<string>();
  table.applyItemToTable('t');
  table.applyItemToColumns('c', 1, 0);
  table.applyItemToRows('r', 2, 2);
  table.applyItemToRange('s', 3, 2, 1, 1);
  table.applyItemToRange('x', 2, 2, 2, 2);
  const rows = [0, 1, 2].map((row) => [0, 1, 2, 3, 4].map((column) => table.getItemAt(row, column)).join(''));
  // A cell beats a span, a span a row, a row a column and a column the table. Row 2 shows it: r
  // covers c at column 0, and x covers s at column 2.
  expect(rows).toEqual(['ccttt', 'cssst', 'rsxsr']);
  table.merge = true;
  // No column entry appears, as c covers only columns 0 and 1.
  expect(table.getItemAt(2, 2)).toEqual({ table: 't', row: 'r', span: 's', cell: 'x' });
});

test('data coordinates and columns skip the headers, and formats apply by cell', () => {
  const table = new DataTable(
    new ArrayTable<string | number>([
      ['', 'Sales'],
      ['North', 1200],
      ['South', 0],
    ]),
  );
  table.numColHeaders = 1;
  table.numRowHeaders = 1;
  // Formats count the header rows: row 1 is North, which is row 0 in data coordinates. South
  // therefore has no format.
  table.formats.applyItemToRows({ formatString: '#,##0' }, 1, 1);
  expect([table.numRowsData, table.numColsData, table.getDataAt(0, 0)]).toEqual([2, 1, 1200]);
  expect([table.getFormattedDataAt(1, 0), table.getFormatAt(1, 0)]).toEqual(['0', undefined]);

  // The column index counts the row header too, while the items of the column start below the
  // column header.
  const column = setProperties(new DataTableColumn(table), { columnIndex: 1 });
  expect([column.length, column.getItemAt(0)]).toEqual([2, { v: 1200, f: '1,200' }]);
});
