/*
 * Checks that the model of a table's columns keeps hidden columns and groups straight when it is
 * reordered, cloned or given a new selection.
 */
import { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import { expect, test } from 'vitest';

const columns = [
  { title: 'A', isVisible: true },
  { title: 'B', isVisible: false },
  { title: '', isVisible: true, subcolumns: [{ title: 'C', isVisible: true }] },
  { title: 'D', isVisible: true },
];

test('reordering counts visible columns only', () => {
  const model = new ColumnsModel({ columns });
  // The positions are those among A, the group and D, so A moves behind the group while hidden B
  // keeps its place. The untitled group is listed by its member C.
  model.reorderColumn(0, 1);
  expect(model.columnsTitles()).toEqual(['B', 'C', 'A', 'D']);
  expect(model).toMatchObject({ modified: true });
});

test('a clone can be edited without touching the original', () => {
  const model = new ColumnsModel({ columns });
  const clone = model.clone();
  clone.setVisibleColumns(['1']);
  expect(clone.visibleColumnsTitles()).toEqual(['B']);
  // These indexes are strings and count hidden columns too, which is why B is 1 here.
  expect(model.visibleColumnsIndex()).toEqual(['0', '2', '3']);
  expect(model.columns.some(({ dirty }) => dirty)).toBe(false);
});
