/*
 * Drives whole charts through mounting, new data, touches and destruction, and reads back what
 * they drew and selected. Changes to a chart are gathered and drawn in a later frame, so the tests
 * run frames, or settle the chart, before they look. The selection handler sits between pointer
 * and chart: gestures update it, and it adjusts its selection when new data arrive. Colours in the
 * drawn shapes stand for series, counted from 1, while selections count series and values from 0.
 */
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import { SelectionHandler } from 'qv/chartkit/view/dynamic/selection/SelectionHandler';
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import {
  boxesOf,
  chartData,
  chartDef,
  labelsOf,
  linesOf,
  mountChart,
  opacityOf,
  PLOT,
  settle,
  textsOf,
} from 'support/dynamic-charts';
import { frames, useFrames } from 'support/frames';
import { ScenePointer } from 'support/scene';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, test, vi } from 'vitest';

beforeAll(() => loadStrings());
useFrames();

const TYPES: ChartTypeName[] = [
  'LINE_CHART',
  'AREA_CHART',
  'COLUMN_CHART',
  'STACKED_COLUMN',
  'COMBO_CHART',
  'WATERFALL_CHART',
  'SCATTER_CHART',
  'BUBBLE_CHART',
  'PIE_CHART',
];
/**
 * Three series of four values: the default selection is the last value of the first series, [0,
 * 3].
 */
const THREE = [
  [20, 40, 80, 60],
  [30, 50, 70, 40],
  [25, 35, 45, 55],
];

describe('passes', () => {
  test('changes are drawn in one pass, and the same data or size in none', () => {
    const { chart, manager } = mountChart('LINE_CHART', THREE);
    // The spy comes after the mounting, so the first drawing is not counted.
    const draw = vi.spyOn(manager, 'drawChart');
    const next = chartData('LINE_CHART', [[1, 2]]);
    // Four properties change together and must share one drawing.
    Object.assign(chart, { transitionsEnabled: false, width: 300, height: 200, data: next });
    settle();
    // The new ChartData is another object with the same contents. No frames run before the check,
    // so a timer count of 0 shows that no pass was even scheduled.
    Object.assign(chart, { width: 300, data: setProperties(new ChartData(), next) });
    expect([draw.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0]);
  });

  test('a chart is complete, and a bitmap, only when nothing moves and nothing is pressed', () => {
    const { chart, pointer } = mountChart('COLUMN_CHART', THREE);
    const complete = vi.fn();
    const state = () => [complete.mock.calls.length, chart.cacheAsBitmap];
    // The listener is added after the mounting, so the completion of the first drawing is not
    // counted.
    chart.on(DynamicChart.RENDER_COMPLETE, complete).autoCacheAsBitmap = true;
    chart.data = chartData('COLUMN_CHART', [[1, 2]]);
    // Ten frames end in the middle of the transition, when the chart is neither complete nor a
    // bitmap.
    frames(10);
    expect(state()).toEqual([0, false]);
    settle();
    expect(state()).toEqual([1, true]);
    // The pointer stays down. Even when the motion has ended, the chart must not report completion
    // or turn into a bitmap until the release.
    pointer.press(100, 100).move(0, 60, 2);
    settle();
    expect(state()).toEqual([1, false]);
    pointer.release();
    settle();
    expect(state()).toEqual([2, true]);
  });

  test('a custom chart must name its series types', () => {
    const chart = new DynamicChart(new ChartDef({ chartType: ChartType.Custom }));
    expect(() => chart.validate()).toThrow('you have to define the series types');
    // The error is thrown once. A second validation passes, so a chart with this definition does
    // not throw again in each frame.
    expect(() => chart.validate()).not.toThrow();
    chart.destroy();
  });

  test.each(TYPES)('a %s survives a record without series, and draws again', (type) => {
    const { chart, pointer, show } = mountChart(type, THREE);
    const texts = textsOf(chart);
    // The press meets a chart without series, where there is nothing to select.
    show([]);
    pointer.press(100, 100).release();
    expect(textsOf(chart)).toEqual([]);
    show(THREE);
    expect(textsOf(chart)).toEqual(texts);
  });

  test.each(TYPES)('a recycled chart of any type becomes a %s like a new one', (type) => {
    // Texts, boxes in the first colour and lines together tell the chart types apart well enough
    // to reveal leftovers of another type.
    const picture = (chart: DynamicChart) => [textsOf(chart), boxesOf(chart, 1), linesOf(chart)];
    const fresh = picture(mountChart(type, THREE).chart);
    const { chart } = mountChart(type, THREE);
    // The chart goes to another type and back for each entry, and two frames are too few for a
    // column transition to end. Changes thus interrupt running transitions, as they would in a
    // recycled chart.
    for (const other of TYPES) {
      for (const next of [other, type]) {
        // The definition comes first, and meets the other type's data.
        chart.chartDef = chartDef(next);
        frames(2);
        chart.data = chartData(next, THREE);
        frames(2);
      }
    }
    settle();
    expect(picture(chart)).toEqual(fresh);
  });

  test('a new definition recolours the labels', () => {
    const { chart } = mountChart('LINE_CHART', THREE);
    const definition = chartDef('LINE_CHART');
    // The last byte of the colour is its opacity, so the labels are filled with #123456. A set
    // with one member proves that no label kept its old colour.
    definition.styleDef.xAxisLabelColor = definition.styleDef.yAxisLabelColor = 0x123456ff;
    chart.chartDef = definition;
    frames();
    expect(new Set(labelsOf(chart).map(({ style }) => style.fill))).toEqual(new Set(['#123456']));
  });

  test('destroying a moving chart releases its frames and labels', () => {
    const { chart } = mountChart('LINE_CHART', THREE);
    chart.data = chartData('LINE_CHART', [[1, 2]]);
    frames(3);
    // The labels are collected before the chart is destroyed, because they are needed afterwards
    // to see that they went with it.
    const labels = labelsOf(chart);
    chart.destroy();
    frames(3);
    expect([vi.getTimerCount(), labels.every((label) => label.destroyed)]).toEqual([0, true]);
  });
});

describe('touches', () => {
  test.each([{ by: 'mouse' }, { by: 'finger', identifier: 1 }])(
    'a $by drags along the values and taps through the series',
    ({ identifier }) => {
      const { chart, handler, renderer, selected } = mountChart('LINE_CHART', THREE);
      const pointer = new ScenePointer(renderer, identifier);
      const updates = vi.spyOn(handler, 'updateSelectionWithTouches');
      // Emptying the list of calls with `splice` makes each reading return just the gestures since
      // the one before. Indexing the enum by number gives the name.
      const gestures = () => updates.mock.calls.splice(0).map(([, gesture]) => Gesture[gesture]);

      // The four values lie 100 pixels apart. The drag ends 115 from the left, nearest to value 1,
      // and leaves the series as it is.
      pointer
        .press(PLOT.left + 5, 100)
        .move(110, 0)
        .release();
      expect([selected(), gestures()]).toEqual([
        [0, 1],
        ['TouchDown', 'Drag', 'TouchUp'],
      ]);
      // At 190 the nearest value is 2, at 200. A tap, unlike a drag, also steps to the next
      // series, from 0 to 1.
      pointer.press(PLOT.left + 190, 100).release();
      expect([selected(), gestures()]).toEqual([
        [1, 2],
        ['TouchDown', 'Tap', 'TouchUp'],
      ]);
      frames();
      // The selected series has colour 2. It comes last in the list, over the dimmed ones, and is
      // fully opaque.
      expect(linesOf(chart).map(({ color, alpha }) => [color, alpha === 1])).toEqual([
        [1, false],
        [3, false],
        [2, true],
      ]);
    },
  );

  test('stepping to another series of columns moves the dimming', () => {
    const { chart, pointer } = mountChart('COLUMN_CHART', THREE);
    // The tap steps from series 0 to series 1, so colour 2 must be the one that is not dimmed.
    pointer.press(100, 100).release();
    frames();
    expect([1, 2, 3].map((color) => opacityOf(chart, color) === 1)).toEqual([false, true, false]);
  });

  test('stepping leaves out the series beyond the tenth, which are not drawn', () => {
    const { handler, selected } = mountChart('LINE_CHART', Array(12).fill([1, 2]));
    // Index 9 is the tenth and last drawn series, so the next step wraps round to 0 instead of
    // reaching 10. The value index stays at 1.
    handler.setExplicitSelection([new SeriesSelection(9, [1])]);
    handler.stepSeries();
    expect(selected()).toEqual([0, 1]);
  });

  test('a drag past the end stops at the last value, also after the data has shrunk', () => {
    const { pointer, selected, show } = mountChart('LINE_CHART', THREE);
    // Two values are left of the four. The far drag must stop at index 1 and not at the former
    // last index, 3.
    show([[1, 2]]);
    pointer.press(100, 100).move(900, 0).release();
    expect(selected()).toEqual([0, 1]);
  });

  // The numbers are the start of the scale before, during and after the press. Columns go from 0
  // to 17, just below the smallest value of 20, and a line goes the other way, from 20 to 0.
  test.each<[ChartTypeName, number[]]>([
    ['COLUMN_CHART', [0, 17, 0]],
    ['LINE_CHART', [20, 0, 20]],
  ])('holding the margin of a %s starts its scale at %j', (type, starts) => {
    const { manager, pointer } = mountChart(type, THREE);
    const after = (action: () => void) => {
      action();
      // The scale moves to its new start, so it is read after it has come to rest.
      settle();
      return manager._toYAxis.dataMinimum;
    };
    expect([after(() => {}), after(() => pointer.press(10, 100)), after(() => pointer.release())]).toEqual(starts);
  });
});

describe('selections', () => {
  // Adds nothing to its base class, so the tests below see the base behaviour alone.
  class PlainHandler extends SelectionHandler {}

  test.each([
    { offsets: [Number.NaN, Number.NaN], expected: [0, 3] },
    { offsets: [-1, -20], expected: [2, 0] },
    { offsets: [7, 2], expected: [2, 2] },
  ])('the offsets $offsets select $expected', ({ offsets, expected: [series, value] }) => {
    const selectionHandler = new PlainHandler();
    // The offsets are set before there is a chart, so they have to be kept until data arrive.
    selectionHandler.setSelectionOffsets(offsets[0], offsets[1]);
    mountChart('LINE_CHART', THREE, { selectionHandler });
    expect(selectionHandler.selection).toMatchObject([{ seriesIndex: series, valueIndices: [value] }]);
  });

  test('the default follows the data, and a choice stays while it fits', () => {
    const { handler, pointer, selected, show } = mountChart('LINE_CHART', [[1, 2]]);
    const reported = vi.fn();
    handler.selectionCallback = reported;
    show(THREE);
    expect([selected(), reported.mock.calls.length]).toEqual([[0, 3], 1]);
    // The tap selects value 1 and steps to series 1, which turns the default into a choice.
    pointer.press(PLOT.left + 100, 100).release();
    // A record without series must not wipe out the choice, which returns with the next data that
    // can hold it.
    show([]);
    show(THREE.toReversed());
    expect(selected()).toEqual([1, 1]);
    // There is no series 1 any more, so the default takes over: the last of three values, index 2.
    show([[1, 2, 3]]);
    expect(selected()).toEqual([0, 2]);
  });

  test('a restored selection keeps its last value, and gives way to data that lacks it', () => {
    const { handler, selected, show } = mountChart('LINE_CHART', THREE);
    // Of several restored selections the last one counts, and of its values the last one, which
    // gives [2, 2].
    handler.setExplicitSelection([new SeriesSelection(0, [0]), new SeriesSelection(2, [1, 2])]);
    show(THREE.toReversed());
    expect(selected()).toEqual([2, 2]);
    // Two values remain in each series, so index 2 is gone and the default [0, 1] follows.
    show(THREE.map((values) => values.slice(0, 2)));
    expect(selected()).toEqual([0, 1]);
  });
});
