import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';

const DYNAMIC_TYPES: Partial<Record<string, ChartType>> = {
  BAR_LINE_CHART: ChartType.Combo,
  COMBO_CHART: ChartType.Combo,
  VERTICAL_BAR_CHART: ChartType.Column,
  COLUMN_CHART: ChartType.Column,
  VERTICAL_STACKED_BAR_CHART: ChartType.StackedColumn,
  STACKED_COLUMN: ChartType.StackedColumn,
  AREA_CHART: ChartType.Area,
  LINE_CHART: ChartType.Line,
  PIE_CHART: ChartType.Pie,
  SCATTER_CHART: ChartType.Scatter,
  BUBBLE_CHART: ChartType.Bubble,
  WATERFALL_CHART: ChartType.Waterfall,
  STEP_CHART: undefined,
  COMPARISON: undefined,
  PIE_COMPARE: undefined,
} satisfies Record<ChartTypeName, ChartType | undefined>;

/** Other names for the bar-and-line chart, the vertical bars and the stacked ones. */
const ALIASES = {
  COMBO_CHART: 'COMBO_CHART',
  COLUMN_CHART: 'COLUMN_CHART',
  STACKED_COLUMN: 'STACKED_COLUMN',
} as const;

const DISTINCT_TYPES = {
  BAR_LINE_CHART: 'BAR_LINE_CHART',
  VERTICAL_BAR_CHART: 'VERTICAL_BAR_CHART',
  VERTICAL_STACKED_BAR_CHART: 'VERTICAL_STACKED_BAR_CHART',
  AREA_CHART: 'AREA_CHART',
  STEP_CHART: 'STEP_CHART',
  LINE_CHART: 'LINE_CHART',
  PIE_CHART: 'PIE_CHART',
  COMPARISON: 'COMPARISON',
  SCATTER_CHART: 'SCATTER_CHART',
  BUBBLE_CHART: 'BUBBLE_CHART',
  WATERFALL_CHART: 'WATERFALL_CHART',
  PIE_COMPARE: 'PIE_COMPARE',
} as const;

/** The chart types as documents name them. */
export const DocumentChartType = {
  ...ALIASES,
  ...DISTINCT_TYPES,

  /** Every chart once, without the aliases. */
  toArray: (): ChartTypeName[] => Object.values(DISTINCT_TYPES),

  /** Nothing for the types that the dynamic charts cannot draw. */
  toDynamicChartType: (chartType: string | undefined): ChartType | undefined => DYNAMIC_TYPES[chartType ?? ''],
};
