/*
 * Shows a gallery of static charts: first ordinary data for the different chart types, then inputs
 * that are hard to draw. Each entry pairs a type with its series, and some name an `adjust`
 * function that changes the model or the view for that one card. The sample tables are shared
 * between cards, so an edit to one of them changes several charts.
 */
import { showChartCards } from 'dev/classic-chart-card';
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import type { ChartModel } from 'qv/chartkit/model/chart-model';

const SALES = [
  [420, 510, 480, 690, 760, 720, 910],
  [300, 280, 390, 350, 470, 560, 540],
  [120, 190, 160, 240, 210, 330, 380],
];
/**
 * Ratios below 1, with as many entries as a `SALES` row. Beside sales in the hundreds they would
 * look flat on a common axis, which is why the combination card uses a secondary one.
 */
const MARGINS = [0.21, 0.26, 0.19, 0.31, 0.34, 0.29, 0.38];
/**
 * Each inner array is one point made of three numbers. The scatter and bubble cards share these
 * points.
 */
const STORES = [
  [12, 30, 40],
  [25, 52, 90],
  [38, 41, 20],
  [51, 78, 60],
];
const OUTLETS = [
  [18, 66, 30],
  [33, 20, 70],
  [46, 58, 15],
];
/**
 * Where one series has a null the other has a value, so a stack at that index still has one part:
 * at index 2 it is 25 alone.
 */
const MIXED = [
  [40, -25, null, 60, -10, 35, 20],
  [15, -30, 25, null, 30, -20, 10],
];

/**
 * Changes the second series only. The model must already hold two entries in its series
 * properties, or the assignments fail on an undefined entry.
 */
function withSecondaryAxis(model: ChartModel): void {
  const [, margin] = model.chartProperties?.seriesProperties ?? [];
  margin.affinity = 1;
  margin.isSelected = true;
}

/**
 * Both axes must exist, because their first entries are read without a check. Only a missing
 * `labelProperties` is tolerated: the title then goes to a throwaway object and has no effect.
 */
function withTitles({ cartesianProperties }: ChartModel): void {
  const [category] = cartesianProperties?.categoryAxisProperties ?? [];
  const [value] = cartesianProperties?.valueAxisProperties ?? [];
  Object.assign(category.labelProperties ?? {}, { title: 'Month' });
  Object.assign(value.labelProperties ?? {}, { title: 'Revenue' });
}

/**
 * Does nothing for a model without cartesian properties.
 */
function withPeriods({ cartesianProperties }: ChartModel): void {
  if (cartesianProperties) cartesianProperties.periodShadingSize = 2;
}

function fromZero({ cartesianProperties }: ChartModel): void {
  if (cartesianProperties) cartesianProperties.baseline = true;
}

export function show(holder: HTMLElement): void {
  // From 'Line with gaps' on, the entries probe limits: null, NaN and Infinity among the values,
  // mixed and purely negative signs, a single value and series with nothing to draw. In 'A
  // negligible range' the numbers differ by a single step of double precision, about 0.0000019 at
  // that size, so an axis has almost no span to divide. The 2,000 values rise and sway but stay at
  // or above zero, since the factor lies between 1 and 3.
  showChartCards(holder, [
    { title: 'Line, with titles', type: Type.LINE, data: SALES, adjust: withTitles },
    { title: 'Step line', type: Type.LINE_STEP, data: SALES.slice(0, 2) },
    { title: 'Area', type: Type.AREA, data: SALES },
    { title: 'Step area', type: Type.AREA_STEP, data: SALES.slice(0, 1), adjust: fromZero },
    { title: 'Clustered columns', type: Type.COLUMN_CLUSTERED, data: SALES },
    { title: 'Stacked columns', type: Type.COLUMN_STACKED, data: SALES },
    { title: 'Combination, secondary axis', type: Type.COMBO, data: [SALES[0], MARGINS], adjust: withSecondaryAxis },
    { title: 'Waterfall', type: Type.WATERFALL, data: [[-340, 820, 450, -260, 600, -180]] },
    { title: 'Scatter', type: Type.SCATTER, data: [STORES, OUTLETS] },
    { title: 'Bubble', type: Type.BUBBLE, data: [STORES, OUTLETS] },
    {
      title: 'Pie',
      type: Type.PIE,
      data: [[34, 21, 18, 12, 9, 6]],
      // Unlike the other adjustments in this list, this one changes the view and leaves the model
      // alone.
      adjust: (_, view) => Object.assign(view, { padding: 10 }),
    },
    { title: 'Comparison', type: Type.BAR_COMPARE, data: [[80, 100]], adjust: fromZero },
    { title: 'Data bar', type: Type.BAR_DATA_VALUE, data: [[40]] },
    { title: 'Period shading', type: Type.LINE, data: SALES.slice(0, 1), adjust: withPeriods },
    { title: 'Line with gaps', type: Type.LINE, data: [[10, null, 30, 42, NaN, 25, Infinity, 18]] },
    { title: 'Area with gaps, across zero', type: Type.AREA, data: MIXED },
    { title: 'Stacks of mixed sign', type: Type.COLUMN_STACKED, data: MIXED },
    { title: 'Negative columns', type: Type.COLUMN_CLUSTERED, data: [[-200, -150, -100, -170]] },
    { title: 'One value', type: Type.COLUMN_CLUSTERED, data: [[5]] },
    { title: 'A negligible range', type: Type.LINE, data: [[12345678901.23, 12345678901.230001, 12345678901.23]] },
    {
      title: '2,000 values',
      type: Type.AREA,
      data: [Array.from({ length: 2000 }, (_, day) => day * (2 + Math.sin(day / 40)))],
    },
    { title: 'Pie with zero, negative and missing', type: Type.PIE, data: [[0, 30, null, -20, 10]] },
    { title: 'Pie without data', type: Type.PIE, data: [[null]] },
    { title: 'Line without data', type: Type.LINE, data: [[null, NaN]] },
  ]);
}
