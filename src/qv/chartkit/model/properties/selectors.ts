import { type ByChartType, TQChartType } from 'qv/chartkit/data/tq-chart-type';

/** The part of its address by which the chart style sheet is found among those of the page. */
export const CHART_STYLE_SHEET = 'chart.css';

/** The selectors under which the chart style sheet describes the parts of a chart. */
export const Selectors = {
  CHART: '.chart',
  VALUE_AXIS: '.chart .axis .value',
  CATEGORY_AXIS: '.chart .axis .category',
  X_LABEL: '.chart .axis .category .tick .x .label',
  Y_LABEL: '.chart .axis .category .tick .y .label',
} as const;

/** The selector of the series of each chart type that a model supports. */
export const SERIES_SELECTORS: ByChartType<string> = {
  [TQChartType.LINE]: '.chart .line',
  [TQChartType.LINE_STEP]: '.chart .line',
  [TQChartType.AREA]: '.chart .area',
  [TQChartType.AREA_STEP]: '.chart .area',
  [TQChartType.COLUMN_CLUSTERED]: '.chart .column .column',
  [TQChartType.WATERFALL]: '.chart .column .column',
  [TQChartType.COLUMN_STACKED]: '.chart .column .stacked',
  [TQChartType.COMBO]: '.chart .combo',
  [TQChartType.BAR_COMPARE]: '.chart .compare',
  [TQChartType.BAR_DATA_VALUE]: '.chart .compare',
  [TQChartType.BAR_STACKED_SINGLE]: '.chart .compare',
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: '.chart .compare',
  [TQChartType.PIE]: '.chart .pie',
  [TQChartType.BUBBLE]: '.chart .bubble',
  [TQChartType.SCATTER]: '.chart .scatter',
};
