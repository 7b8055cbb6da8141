/*
 * Holds sample charts as plain data: first a tour of the chart types, then awkward input such as
 * gaps, mixed signs, equal values, a tiny range, 20,000 points and no series at all. Most regular
 * series come from `wave`, which uses a sine instead of random numbers, so the charts look the
 * same on every load. The irregular ones are written out by hand.
 */
import { range } from 'es-toolkit';
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import type { FieldFormat } from 'qv/data/formatters/field-format';

export interface ChartExample {
  title: string;
  chartType?: ChartTypeName;
  /**
   * May be longer than a series: the waterfall has twelve months for six values. Scatter, bubble
   * and pie charts do without.
   */
  categories?: string[];
  /** In a scatter or bubble chart, two or three lists make one series. */
  series: (number | null)[][];
  /**
   * Positions in `series`, counted from zero: [1] in the combo chart means its second list.
   */
  secondary?: number[];
  format?: FieldFormat;
}

const MONTHS = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');
const QUARTERS = ['Q1', 'Q2', 'Q3', 'Q4'];
/**
 * Long names beside a very short one, to try the labels with uneven widths.
 */
const LONG_NAMES = ['Outdoor equipment and apparel', 'Home', 'Consumer electronics', 'Professional kitchen supplies'];
/**
 * Twelve entries, one for each month. The 20 has a gap on both sides and the 35 follows one at the
 * end, so neither has a neighbour to be joined to by a line.
 */
const GAPPY = [30, 55, null, 20, null, 40, -25, -45, 15, 60, null, 35];

/** A repeatable series that drifts upwards. */
const wave = (size: number, phase: number, count = MONTHS.length) =>
  range(count).map((index) => size * (1 + (0.6 * index) / count + 0.25 * Math.sin((index + phase) * phase)));
/**
 * The drift is spread over the count, so it reaches 0.45 at the last of four values but 0.55 at
 * the last of twelve. `quarterly(8200, 1)` starts at 8200 * (1 + 0.25 * sin 1), about 9925.
 */
const quarterly = (size: number, phase: number) => wave(size, phase, QUARTERS.length);

/**
 * Several examples spread this object and so share its arrays; changing one in place would change
 * them all.
 */
const monthly = { categories: MONTHS, series: [wave(820_000, 0.9), wave(560_000, 1.3), wave(300_000, 0.6)] };
const byQuarter = { categories: QUARTERS, series: [quarterly(8200, 1), quarterly(6100, 2), quarterly(3000, 3)] };

/** Every type of chart, and then the data that gives charts trouble. */
export const EXAMPLES: ChartExample[] = [
  { title: 'Line', chartType: 'LINE_CHART', ...monthly },
  { title: 'Area', chartType: 'AREA_CHART', ...monthly },
  { title: 'Column', chartType: 'COLUMN_CHART', ...byQuarter },
  { title: 'Stacked column', chartType: 'STACKED_COLUMN', ...monthly },
  {
    title: 'Combo with a secondary axis',
    chartType: 'COMBO_CHART',
    categories: MONTHS,
    series: [wave(82_000, 0.9), wave(40, 0.7)],
    secondary: [1],
  },
  { title: 'Waterfall', chartType: 'WATERFALL_CHART', categories: MONTHS, series: [[-340, 620, 0, 990, -410, 180]] },
  { title: 'Scatter', chartType: 'SCATTER_CHART', series: [wave(50, 2), wave(900, 0.9), wave(35, 4), wave(600, 5)] },
  {
    title: 'Bubble',
    chartType: 'BUBBLE_CHART',
    series: [wave(50, 2, 6), wave(900, 0.9, 6), [4, 90, 35, 12, 60, 20], [30, 45, 80], [700, 500, 900], [25, -3, 70]],
  },
  { title: 'Pie', chartType: 'PIE_CHART', series: [[420_000, 260_000, 170_000, 110_000, 40_000]] },

  { title: 'Line with gaps', chartType: 'LINE_CHART', categories: MONTHS, series: [GAPPY] },
  { title: 'Area with gaps, across zero', chartType: 'AREA_CHART', categories: MONTHS, series: [GAPPY] },
  {
    title: 'Stacks of both signs',
    chartType: 'STACKED_COLUMN',
    categories: LONG_NAMES,
    series: [
      [20, -15, 30, null],
      [-10, -20, 15, 25],
      [30, 10, -25, 10],
    ],
  },
  {
    title: 'Long names, fractions',
    chartType: 'LINE_CHART',
    categories: LONG_NAMES,
    series: [[0, 0.3, 0.2, 0.7]],
    format: {},
  },
  { title: 'Equal negative values', chartType: 'AREA_CHART', categories: QUARTERS, series: [[-5, -5, -5, -5]] },
  { title: 'One value', chartType: 'COLUMN_CHART', categories: QUARTERS, series: [[7], [5]] },
  {
    title: 'A negligible range',
    chartType: 'LINE_CHART',
    categories: QUARTERS,
    series: [[12345678901.23, 12345678901.230001]],
  },
  {
    title: '20,000 values',
    chartType: 'AREA_CHART',
    series: [wave(1000, 0.002, 20_000).map((value, index) => value + (index % 97))],
  },
  {
    title: 'Pie with empty, negative and thin wedges',
    chartType: 'PIE_CHART',
    series: [[30, 0, -10, 1, null, 22, 2, 9, 0]],
  },
  { title: 'No series', chartType: 'WATERFALL_CHART', series: [] },
];
