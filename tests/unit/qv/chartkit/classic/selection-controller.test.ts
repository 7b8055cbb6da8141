/*
 * Drives the selection controller of a line plot with inputs and indices, and records each
 * reported state as series, start index and end index, where -1 stands for an index not yet set.
 * Positions are fractions of the plot, so 50 of 100 is y 0.5.
 */
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import type { TQSelectionController } from 'qv/chartkit/src/charts/tq-selection-controller';
import { plot } from 'support/classic-chart';
import { expect, test, vi } from 'vitest';

function controllerOver(...data: (number | null)[][]) {
  const { selectionController: controller, selectionClosure } = plot(Type.LINE, data);
  const reports = vi.fn<(selection: number[]) => void>();
  selectionClosure.selectionCallback = (it: TQSelectionController) =>
    reports([it.getSeries(), it.getStartIndex(), it.getEndIndex()]);
  return { controller, reports };
}

test('each input snaps to the nearest value of the selected series, and is reported once', () => {
  const { controller, reports } = controllerOver([0, 50, 100], [100, 50, 0]);
  controller.setSeries(1);
  controller.setStartInputPosition(TQPoint.make(0.9, 0.5));
  controller.setEndInputPosition(TQPoint.make(0.1, 0.5));
  controller.setEndInputPosition(TQPoint.make(0.1, 0.5));
  // Four calls give three reports, since the repeated end input changes nothing. x 0.9 snaps to
  // index 2 and x 0.1 to index 0; the end may lie before the start.
  expect(reports.mock.calls).toEqual([[[1, -1, -1]], [[1, 2, -1]], [[1, 2, 0]]]);
  expect([controller.getStartPosition(), controller.getEndPosition()]).toEqual([
    { x: 1, y: 0 },
    { x: 0, y: 1 },
  ]);
});

test('the positions follow an index, and another series', () => {
  const { controller, reports } = controllerOver([0, 50, 100], [100, 50, 0]);
  controller.setSeries(0);
  controller.setStartIndex(2);
  controller.setEndIndex(0);
  const positions = () => [controller.getStartPosition().y, controller.getEndPosition().y];
  expect(positions()).toEqual([1, 0]);
  controller.setSeries(1);
  expect(positions()).toEqual([0, 1]);
  // Start index 2 is already set, so this fifth call adds no report.
  controller.setStartIndex(2);
  expect(reports).toHaveBeenCalledTimes(4);
});
