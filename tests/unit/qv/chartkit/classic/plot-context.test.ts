/*
 * Plots small data sets as classic charts through the `plot` helper and reads back what the
 * context worked out: value ranges, normalised positions and the selection. Positions are
 * fractions of the plot from 0 to 1, with y growing upwards, so an expected number can be derived
 * by hand from the data and the axis. The optional callback of `plot` changes settings on the
 * context; a change to the returned context checks how an existing plot reacts.
 */
import { ChartTypeServerClientMap, TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { TQComparisonType } from 'qv/chartkit/data/tq-comparison-type';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import { ComparisonInfo } from 'qv/chartkit/src/charts/comparison-info';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';
import { plot } from 'support/classic-chart';
import { describe, expect, test, vi } from 'vitest';

const near = (values: number[]) => values.map((value) => expect.closeTo(value, 5));

/** The lower and the upper end of each column, in the units of the value axis. */
function spans({ valueAxisContext: axis }: TQContext, columns: TQRectData[] = []): (number[] | null)[] {
  // A position is a fraction of the axis, so 0.5 on an axis from -500 with a range of 2000 is 500.
  // Rounding removes floating-point residue, and adding 0 turns a -0 into 0, which toEqual would
  // tell apart.
  const toValue = (position: number) =>
    Math.round((axis?.plotMinimum ?? NaN) + position * (axis?.plotRange ?? NaN)) + 0;
  return columns.map(({ rect, isCorrupt }) =>
    isCorrupt ? null : [rect.origin.y, rect.origin.y + rect.size.height].map(toValue),
  );
}

// `constructor` is inherited by ordinary objects, so a plain lookup would return a function for
// it; undefined shows that the map does not reach such a name.
test('a name from outside finds only the chart types', () => {
  expect(['STEP_CHART', 'constructor'].map((name) => ChartTypeServerClientMap[name])).toEqual([
    Type.AREA_STEP,
    undefined,
  ]);
});

describe('statistics', () => {
  // A lone distinct value stretches the range to zero, as 5 gives 0 to 5 and -5 gives -5 to 0. Two
  // different values need no zero: null and Infinity are skipped, and 3 and 8 stay the ends.
  test.each([
    { values: [5], range: [0, 5] },
    { values: [-5], range: [-5, 0] },
    { values: [0, 0], range: [0, 0] },
    { values: [3, null, Infinity, 8], range: [3, 8] },
  ])('$values span $range', ({ values, range }) => {
    const context = plot(Type.LINE, [values]);
    expect([context.dataMinimumValue, context.dataMaximumValue]).toEqual(range);
  });

  test('data without a valid value leaves nothing of the data before', () => {
    const context = plot(Type.LINE, [[1, 2]]);
    // The context has plotted valid data first, so the null fields prove clearing and not merely a
    // fresh state.
    context.setData(1, [2], [[null, NaN]]);
    expect(context).toMatchObject({ isCorrupt: true, seriesCount: 0, pointData: null, valueAxisContext: null });
    expect(context.getClosestPlotData({ x: 0, y: 0 }).isCorrupt).toBe(true);
  });

  test('a secondary series has an axis of its own', () => {
    const context = plot(
      Type.AREA,
      [
        [0, 100],
        [0, 1],
      ],
      (it) => {
        it.secondaryValueAxisEnabled = true;
        it.setSecondaryValueAxisSeriesIndices([1]);
      },
    );
    expect([context.dataMaximumValue, context.secondaryDataMaximumValue]).toEqual([100, 1]);
    expect(context.seriesMaxPosition).toEqual([1, 1]);
  });

  test('settings outlast a change of type, but not a reset', () => {
    const context = plot(Type.LINE, [[1, 2]], (it) => it.setExplicitMaxValue(10));
    context.chartType = Type.PIE;
    expect(context).toMatchObject({ isCorrupt: true, explicitMaximumValue: 10 });
    context.reset();
    expect(context).toMatchObject({ chartType: Type.UNDEFINED, explicitMaximumValue: NaN, selectedSeriesIndex: -1 });
    expect(context.getSeriesPaletteAtIndex(12).color).toBe(0x00d435);
  });
});

describe('records', () => {
  test('a missing value leaves a gap without shifting the others', () => {
    // Five values stand a quarter of the width apart. The null keeps its slot at 0.5 as a corrupt
    // point, so 100 remains at 0.75.
    const points = plot(Type.LINE, [[0, 50, null, 100, 25]]).pointData?.[0];
    expect(points?.map(({ pos, isCorrupt }) => [pos.x, isCorrupt ? null : pos.y])).toEqual([
      [0, 0],
      [0.25, 0.5],
      [0.5, null],
      [0.75, 1],
      [1, 0.25],
    ]);
  });

  test('clusters fill the width', () => {
    const last = plot(Type.COLUMN_CLUSTERED, [
      [1, 2, 3],
      [4, 5, 6],
    ]).rectData?.[1][2].rect;
    expect([last?.origin.x, last?.size.width]).toEqual(near([0.863636, 0.136364]));
  });

  test('a series without values takes no room in a cluster, and no touch', () => {
    const context = plot(Type.COLUMN_CLUSTERED, [
      [null, null],
      [1, 2],
      [null, 4],
    ]);
    // Two categories of two visible columns are 3/14 wide each, about 0.2143; room reserved for
    // the empty series 0 would make them narrower. The second column must begin where the first
    // ends.
    const [first, second] = [1, 2].map((series) => context.rectData?.[series][1].rect);
    expect(first?.size.width).toBeCloseTo(0.2143, 4);
    expect(second?.origin.x).toBeCloseTo((first?.origin.x ?? NaN) + (first?.size.width ?? NaN));
    expect(context.getClosestPlotData({ x: 0.01, y: 0 }).series).toBe(1);
  });

  test('stacks of mixed sign grow apart from the baseline', () => {
    const context = plot(Type.COLUMN_STACKED, [
      [5, -3],
      [-2, -4],
      [2, null],
    ]);
    // Positive and negative values pile up separately. In the first category 5 reaches from 0 to
    // 5, -2 hangs below zero and 2 goes on from 5 to 7; in the second -4 continues from -3 down to
    // -7.
    expect(context.rectData?.map((series) => spans(context, series))).toEqual([
      [
        [0, 5],
        [-3, 0],
      ],
      [
        [-2, 0],
        [-7, -3],
      ],
      [[5, 7], null],
    ]);
  });

  test('a waterfall floats its steps and stands its totals on the baseline', () => {
    // The subtotal is inserted at index 2 and the total at the end, so four values become six
    // columns. The running sum is -340, then 660, which the subtotal shows from 0; null adds
    // nothing, and 610 lifts it to 1270.
    const context = plot(Type.WATERFALL, [[-340, 1000, null, 610], [9]], (it) => it.setSubTotalIndices([2]));
    expect(context.valueAxisContext?.tickValues).toEqual([-500, 0, 500, 1000, 1500]);
    expect(context.valueCountsPerSeries).toEqual([6]);
    expect(spans(context, context.rectData?.[0])).toEqual([
      [-340, 0],
      [-340, 660],
      [0, 660],
      null,
      [660, 1270],
      [0, 1270],
    ]);
    const withoutTotal = plot(Type.WATERFALL, [[10, 20]], (it) => {
      it.waterfallTotalEnabled = false;
    });
    expect(spans(withoutTotal, withoutTotal.rectData?.[0])).toEqual([
      [0, 10],
      [10, 30],
    ]);
  });

  test('a combination chart keeps tiny columns visible and centres its points on them', () => {
    const context = plot(Type.COMBO, [
      [0.001, 0, 100],
      [1, 2, 3],
    ]);
    expect(context.rectData?.[0].map(({ rect }) => rect.size.height)).toEqual([0.005, 0, 1]);
    expect(context.getRecord(1, 2)?.pos.x).toBeCloseTo(context.getRecord(0, 2)?.pos.x ?? NaN);
  });

  test('wedges take the room of their absolute value', () => {
    // The absolute values add up to 4, so 1 and -1 take a quarter turn each and 2 takes a half.
    // Zero and null yield no renderable wedge, and the others keep their index in the data.
    const wedges = plot(Type.PIE, [[1, 0, -1, null, 2]]).pieWedgeData?.[0].filter(({ isRenderable }) => isRenderable);
    expect(wedges?.map(({ index, endAngle }) => [index, endAngle / Math.PI])).toEqual([
      [0, 0.5],
      [2, 1],
      [4, 2],
    ]);
  });

  // A data value is measured against 100 and capped at 1. A comparison uses the first two values
  // on a scale with zero: 30 / 50 is 0.6, and -3 on -5 to 0 is 2 / 5. A single stack adds absolute
  // values, reaching 10, 40 and 100 of 100.
  test.each([
    { type: Type.BAR_DATA_VALUE, values: [40], ends: [0.4] },
    { type: Type.BAR_DATA_VALUE, values: [150], ends: [1] },
    { type: Type.BAR_COMPARE, values: [30, 50, 70], ends: [0.6, 1] },
    { type: Type.BAR_COMPARE, values: [-3, -5], ends: [0.4, 0] },
    { type: Type.BAR_STACKED_SINGLE, values: [10, -30, 60], ends: [0.1, 0.4, 1] },
  ])('bars of $values end at $ends', ({ type, values, ends }) => {
    const context = plot(type, [values]);
    expect(context.pointData?.[0].map(({ pos }) => pos.x)).toEqual(near(ends));
  });

  test('a bar and its target share a scale', () => {
    // The scale runs from -20 to the target 80, 100 units in all. Zero therefore lies at 0.2, 30
    // covers 0.2 to 0.5, 10 follows up to 0.6, and the target is at 1.
    const context = plot(Type.STACKED_BAR_VS_TARGET_VALUE, [[30, -20, 10]], (it) => it.setTargetValue(80));
    expect(context.rectData?.[0].map(({ rect }) => [rect.origin.x, rect.size.width])).toEqual(
      [
        [0.2, 0.3],
        [0, 0.2],
        [0.5, 0.1],
      ].map(near),
    );
    expect(context.getTargetValuePosition()).toBe(1);
  });

  test('a scatter chart without negative values has no negative ticks', () => {
    const points = [
      [0, 300],
      [900, 20],
      [500, 1000],
    ];
    const { categoryAxisContext, valueAxisContext } = plot(Type.SCATTER, [points]);
    expect([categoryAxisContext?.plotMinimum, valueAxisContext?.plotMinimum]).toEqual([0, 0]);
  });

  test('bubbles fit into the plot area and grow with their size', () => {
    const context = plot(Type.BUBBLE, [
      [
        [1, 1, 10],
        [5, 9, 90],
        [3, null, 5],
      ],
    ]);
    const [small, large, missing] = context.ellipseData?.[0] ?? [];
    expect(large.rect.size.width).toBeGreaterThan(small.rect.size.width);
    expect(large.pos.y + large.rect.size.width / 2).toBeLessThanOrEqual(1);
    expect(missing.isCorrupt).toBe(true);
    expect(context.getDataValueFromSeriesAtIndex(0, 1, TQAxis.Z_AXIS)).toBe(90);
  });
});

describe('selection', () => {
  test('input is clamped and snaps within the selected series', () => {
    const context = plot(Type.LINE, [
      [0, 1, 2],
      [100, 50, 0],
    ]);
    context.selectedSeriesIndex = 1;
    context.selectedPosition = TQPoint.make(1.4, -0.2);
    // x 1.4 and y -0.2 are clamped to 1 and 0. The last value of series 1 is 0, at y 0, whereas
    // snapping to series 0 would give 2 of 100, or y 0.02.
    expect(context.selectedState).toMatchObject({
      startIndex: 2,
      startInputPosition: { x: 1, y: 0 },
      startPosition: { x: 1, y: 0 },
    });
  });

  test('on clustered columns input chooses the series too, and each change is announced', () => {
    const context = plot(Type.COLUMN_CLUSTERED, [
      [1, 2, 3],
      [4, 5, 6],
    ]);
    const changed = vi.fn();
    context.on(ChartModelEvents.SELECTION_CHANGED, changed);
    // A column is 3/22 or about 0.136 wide, so both positions fall into the second column of the
    // first cluster. The event still fires twice, though series and index stay the same.
    context.selectedPosition = TQPoint.make(0.2, 0.5);
    context.selectedPosition = TQPoint.make(0.21, 0.5);
    expect([context.selectedSeriesIndex, context.selectedValueIndex]).toEqual([1, 0]);
    expect(changed).toHaveBeenCalledTimes(2);
  });

  test('two inputs are put in order, and a lone end input becomes the start', () => {
    const context = plot(Type.LINE, [[1, 2, 3, 4, 5]]);
    context.selectedSeriesIndex = 0;
    // An empty point as the start leaves only the end input, whose x 0.75 becomes start index 3.
    // The next call passes 0.75 before 0.25, and the indices come out as 1 and 3.
    context.setInputPositions(new TQPoint(), TQPoint.make(0.75, 0));
    expect(context.selectedState).toMatchObject({ startIndex: 3, endIndex: -1 });
    context.setInputPositions(TQPoint.make(0.75, 0), TQPoint.make(0.25, 0));
    expect(context.selectedState).toMatchObject({ startIndex: 1, endIndex: 3 });
  });

  test('the selected value is compared with an earlier one', () => {
    const context = plot(Type.LINE, [[10, 20, 30]]);
    context.setSelectedSeriesIndex(0);
    context.setSelectedValueIndex(2);
    context.comparison = { type: TQComparisonType.VS_OFFSET, offset: -2 };
    const [current, compared] = [new ComparisonInfo(), new ComparisonInfo()];
    context.generateComparisonInfo(current, compared);
    expect([current.data[0], compared.data[0], compared.index]).toEqual([30, 10, 0]);
  });
});
