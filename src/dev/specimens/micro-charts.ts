/*
 * Draws columns of small chart cells, one card for each kind of chart, as a table would show them.
 * For each entry in `COLUMNS` a configuration is obtained asynchronously, adjusted, and then
 * shared by the cells of that column. The cells are stacked on a single canvas whose height
 * follows from the number of rows. Most columns reuse the same four data rows, so the chart types
 * can be compared on equal input.
 */
import { section } from 'dev/specimen';
import type { ChartTypeName, DataObjectRecord, IndicatorRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { MicroChartView } from 'qv/chartkit/view/layers/plot/micro-chart-view';
import { PixiView } from 'qv/ui/pixi-view';
import { MicroChartUtil } from 'qv/utils/micro-chart-util';

const CELL = { width: 316, height: 36 };
const PADDING = 5;

const RISING = [120, 180, 150, 210, 260, 240, 310, 280, 350, 420, 390, 460].map((value) => value * 100);
/**
 * Takes 60% of each rising value in reverse order, so it starts at 27,600, from 46,000, and ends
 * at 7,200.
 */
const FALLING = RISING.map((value) => value * 0.6).toReversed();
/**
 * Combines negatives, a zero, a single gap and a double gap in one series.
 */
const AWKWARD = [40, -25, null, 60, 0, 35, -10, null, null, 80, 55, 20];
/**
 * The first two rows hold the same pair of series in opposite order, the third has only one
 * series, and the last has nothing but nulls.
 */
const SERIES: Partial<MicroChartCell>[] = [[RISING, FALLING], [FALLING, RISING], [AWKWARD], [[null, null]]].map(
  (data: ChartValues) => ({ data }),
);

const ARROW: IndicatorRecord = { iconStyle: 'UP_DOWN', valueEvaluationMethod: 'UP_IS_GOOD' };
const BADGE: IndicatorRecord = { iconStyle: 'DIFFERENCE', comparisonMethod: 'PERCENT_DIFFERENCE' };
const PERIODS = { displayPeriods: true, periodLength: 3 };
const comparison: DataObjectRecord['comparison'] = {
  comparisonMethod: 'PERCENT_DIFFERENCE',
  selectedValueType: 'PERCENT_DIFFERENCE',
  valueEvaluationMethod: 'UP_IS_GOOD',
  thresholdValues: [0, -0.1],
};

/**
 * Settings are spread last, so they override the defaults given here. Two empty series entries
 * match the two series of the fullest rows.
 */
function chart(chartType: ChartTypeName, settings?: Partial<DataObjectRecord>): DataObjectRecord {
  return { id: '', type: 'CHART', chartType, paletteId: '4', series: [{}, {}], ...settings };
}

/**
 * Each argument becomes a row with one series and a target of 100: `bars([30, 50])` gives one row
 * whose data is `[[30, 50]]`.
 */
const bars = (...rows: (number | null)[][]) => rows.map((values) => ({ data: [values], targetValue: 100 }));
/**
 * A row with figures and a target whose chart is hidden, placed last in two of the columns to show
 * that case beside visible charts.
 */
const PARENT = { data: [[2400, 2250]], targetValue: 5000, hideChart: true };

const COLUMNS: [title: string, DataObjectRecord, rows: Partial<MicroChartCell>[]][] = [
  ['Lines, with arrows', chart('LINE_CHART', { indicators: [ARROW] }), SERIES],
  ['Areas, with badges', chart('AREA_CHART', { indicators: [BADGE], comparison }), SERIES],
  ['Periods, second series picked', chart('LINE_CHART', { ...PERIODS, labelSeries: 1 }), SERIES],
  ['Columns in periods', chart('COLUMN_CHART', PERIODS), SERIES],
  ['Stacked columns', chart('STACKED_COLUMN'), SERIES],
  ['Combination', chart('COMBO_CHART'), SERIES],
  ['Waterfall', chart('WATERFALL_CHART'), SERIES],
  ['Segments', chart('PIE_CHART'), bars([30, 50, 20], [5, null, 60, 10])],
  ['Segments against a target', chart('PIE_COMPARE'), [...bars([30, 50], [70, 45], [60, -20]), PARENT]],
  [
    'Comparison',
    { id: '', type: 'COMPARISON', comparison },
    [...bars([90, 80], [66, 70], [30, 75], [null, null]), PARENT],
  ],
  ['Data bars', { id: '', type: 'DATA_BARS' }, bars([80], [35], [0], [-20])],
];

export async function show(holder: HTMLElement): Promise<void> {
  Object.assign(holder.style, { display: 'flex', flexWrap: 'wrap', alignContent: 'start' });
  for (const [title, dataObject, rows] of COLUMNS) {
    // Waiting inside the loop keeps the cards in the order of `COLUMNS`. An entry without a
    // configuration is skipped before its card is created, so no empty card is left behind.
    const generator = await MicroChartUtil.getMicroChartConfiguration(null, dataObject);
    if (!generator) continue;
    // The cells below are constructed with this object, so padding, comparison and range are set
    // on it first.
    generator.paddingTop = generator.paddingBottom = PADDING;
    generator.comparison = dataObject.comparison;
    // Bars get one fixed range so that rows can be compared. It reaches from the lowest sample,
    // -20, to a little above the target of 100.
    if (MicroChartUtil.isBar(dataObject)) Object.assign(generator, { minimum: -20, maximum: 120 });

    // Four rows of 36 need a canvas 144 high.
    const canvas = setProperties(new PixiView(), {
      standalone: true,
      width: CELL.width,
      height: CELL.height * rows.length,
    });
    canvas.$el?.appendTo(section(holder, title));
    for (const [index, row] of rows.entries()) {
      const cell = setProperties(new MicroChartCell(generator, canvas.renderer), row);
      // `y` is applied on top of the common cell size and places the row: index 2 starts at 72,
      // directly below the two before it.
      canvas.addChild(setProperties(new MicroChartView(cell), CELL, { y: index * CELL.height }));
    }
  }
}
