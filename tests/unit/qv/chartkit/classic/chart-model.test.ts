/*
 * Exercises the chart model without drawing anything: how it commits data, keeps the selection,
 * raises events and finds its colours. Setting data or an axis property starts a short wait, and
 * the commit at its end updates the contexts that the tests read. Most tests start from a
 * committed line chart and record the events that follow. The clock is moved by hand, so a test
 * decides whether it looks before or after a commit.
 */
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { ChartModel } from 'qv/chartkit/model/chart-model';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { ChartModelEvents as Events } from 'qv/chartkit/view/events/chart-model-events';
import { ChartPalette } from 'qv/chartkit/view/utils/chart-palette';
import { loadChartStyleSheet } from 'support/classic-chart';
import { useFrames } from 'support/frames';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

beforeAll(loadChartStyleSheet);
useFrames();

/** A committed line chart of one value per series, and the events that it raises from then on. */
function lineModel(seriesCount = 3) {
  const model = new ChartModel({ chartType: Type.LINE });
  // Three series hold 1, 2 and 3, which gives the data sum of 6 that tests use to recognise the
  // original data.
  model.data = Array.from({ length: seriesCount }, (_, series) => [series + 1]);
  vi.runAllTimers();
  const events: string[] = [];
  // Bound after the first commit, so the events of setting up the model are not in the list.
  for (const type of Object.values(Events)) model.on(type, () => events.push(type));
  const [valueAxis] = model.cartesianProperties?.valueAxisProperties ?? [];
  // The series are fetched anew at each call, because new data may replace the objects.
  return { model, events, valueAxis, series: () => model.chartProperties?.seriesProperties ?? [] };
}

test('a burst of changes is committed once, after the quiet time', () => {
  const { model, valueAxis } = lineModel();
  model.data = [[10]];
  vi.advanceTimersByTime(15);
  model.data = [[20, 30]];
  valueAxis.explicitMax = 90;
  // The wait is 20 milliseconds and starts again with each change. Counted from the first data
  // set, 34 have passed here without a commit.
  vi.advanceTimersByTime(19);
  expect(model.chartContext?.dataSum).toBe(6);
  vi.advanceTimersByTime(1);
  // 50 is 20 plus 30: the set [[10]] was overtaken within the wait and never committed.
  expect(model.chartContext?.dataSum).toBe(50);
  expect(model.valueAxisContext?.dataMaximum).toBe(90);
});

test('an animated chart queues its later data sets', () => {
  const { model, series } = lineModel();
  Object.assign(model.chartProperties ?? {}, { chartRenderingType: ChartRenderingType.DANCING });
  model.data = [[10]];
  model.data = [[20]];
  vi.runAllTimers();
  // The model holds both sets back, unlike the static chart, where a later set replaces the
  // earlier one. The sum is still that of the original data.
  expect([model.chartContext?.dataSum, model.dataQueue.length]).toEqual([6, 2]);
  // Takes one set from the front of the queue, so [[10]] comes first and [[20]] goes on waiting.
  model.commitQueuedData();
  expect([model.chartContext?.dataSum, model.dataQueue.length, series().length]).toEqual([10, 1, 1]);
});

test('one series is selected at a time, and stays so as far as new data has it', () => {
  const { model, events, series } = lineModel();
  series()[2].isSelected = true;
  expect(series().map(({ isSelected }) => isSelected)).toEqual([false, false, true]);
  expect(events).toEqual([Events.DATA_UPDATED, Events.SELECTION_CHANGED]);
  model.data = [[1], [2]];
  // Index 2 does not exist in two series, so the selection moves to the last one there is.
  expect(model.selectedSeriesIndex).toBe(1);
});

test('the series of an earlier data set are no longer heard', () => {
  const { model, events, series } = lineModel();
  const [old] = series();
  model.data = [[1]];
  // Emptied in place, since the handlers push into this same array.
  events.length = 0;
  old.isUpGood = false;
  // The old series object is still usable, but its changes must no longer reach the model's
  // listeners.
  old.palette = ChartPalette.getDefaultForId(1).seriesPalettes[0];
  expect(events).toEqual([]);
});

test("series come and go without touching the owner's data", () => {
  const { model, series } = lineModel(2);
  const given = model.data;
  model.addSeries([10], 0);
  // Index 4 lies beyond the three series present at this point, so nothing is added. The removal
  // that follows therefore takes off [2].
  model.addSeries([99], 4);
  model.removeSeries();
  series()[1].affinity = 1;
  vi.runAllTimers();
  // The result is a new list; the array that the owner handed in still has its two original
  // series.
  expect([model.data, given]).toEqual([
    [[10], [1]],
    [[1], [2]],
  ]);
  expect(model.chartContext).toMatchObject({ secondaryValueAxisSeriesIndices: [1], secondaryDataMaximumValue: 1 });
});

test('a label that the series share reports a change once', () => {
  const { events, series } = lineModel();
  Object.assign(series()[0].labelProperties ?? {}, { isVisible: true });
  // Three series listen to the same label object, yet one change gives one event, not three.
  expect(events).toEqual([Events.LABEL_UPDATED]);
});

test('handlers run in the order in which they were bound', () => {
  const { model, events } = lineModel();
  // Bound after the recording handler and for one firing, so it appears once, behind the first
  // event.
  model.one(Events.AXIS_UPDATED, () => events.push('later'));
  model.onAxisAppearanceChanged();
  model.onAxisAppearanceChanged();
  expect(events).toEqual([Events.AXIS_UPDATED, 'later', Events.AXIS_UPDATED]);
});

test('colours come from the style sheet and follow the skin', () => {
  const { valueAxis, series } = lineModel();
  const colors = () => [valueAxis.tickColor, valueAxis.labelProperties?.fontColor];
  expect(colors()).toEqual(['rgb(224, 224, 224)', 'rgb(109, 109, 109)']);
  expect(series()[0].positiveStartColor).toBe('rgb(69, 196, 0)');
  document.body.classList.add('qv-theme-dark');
  // Runs even when an expectation fails, so the dark skin does not leak into later tests.
  onTestFinished(() => document.body.classList.remove('qv-theme-dark'));
  // The same property objects now give other colours without new data or a commit, so the colours
  // are looked up when they are read.
  expect(colors()).toEqual(['rgb(52, 52, 52)', 'rgb(157, 167, 177)']);
});

test('changes of type leave no style sheets behind, and an unsupported type takes no data', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Counted before the model exists, so that a sheet added for any of the types would show up at
  // the end.
  const sheets = document.styleSheets.length;
  const { model } = lineModel();
  model.chartType = Type.PIE;
  model.chartType = Type.LINE_STACKED;
  model.data = [[1]];
  // After the unsupported type the model has neither properties nor data, and the data set
  // afterwards is not kept.
  expect([model.data, model.chartProperties, document.styleSheets.length]).toEqual([null, null, sheets]);
  expect(warn).toHaveBeenCalledTimes(2);
});
