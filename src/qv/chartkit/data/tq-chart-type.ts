import type { ChartTypeName } from 'platform/engine-protocol/configuration';

const CANONICAL_TYPES = {
  UNDEFINED: 0,
  LINE: 1,
  LINE_STACKED: 2,
  LINE_ONE_HUNDRED_PERCENT_STACKED: 3,
  LINE_STEP: 4,
  AREA: 5,
  AREA_STACKED: 6,
  AREA_ONE_HUNDRED_PERCENT_STACKED: 7,
  AREA_STEP: 8,
  COLUMN_CLUSTERED: 9,
  COLUMN_STACKED: 10,
  COLUMN_ONE_HUNDRED_PERCENT_STACKED: 11,
  BAR_STACKED_SINGLE: 12,
  BAR_COMPARE: 13,
  STACKED_BAR_VS_TARGET_VALUE: 14,
  BAR_DATA_VALUE: 15,
  SCATTER: 16,
  BUBBLE: 17,
  COMBO: 18,
  PIE: 19,
  WATERFALL: 20,
} as const;

/** The chart types of the classic kit. The last three names are aliases. */
export const TQChartType = {
  ...CANONICAL_TYPES,
  AREA_CHART: CANONICAL_TYPES.AREA,
  COMBO_CHART: CANONICAL_TYPES.COMBO,
  COMPARE_CHART: CANONICAL_TYPES.COMBO,
} as const;
export type TQChartType = (typeof TQChartType)[keyof typeof TQChartType];

/** A table with an entry for some of the chart types. */
export type ByChartType<T> = Readonly<Partial<Record<TQChartType, T>>>;

/** The canonical name of each chart type, by its value. */
export const ChartTypeKeys: Readonly<Record<number, string>> = Object.fromEntries(
  Object.entries(CANONICAL_TYPES).map(([name, type]) => [type, name]),
);

const SERVER_TYPES = {
  COLUMN_CHART: TQChartType.COLUMN_CLUSTERED,
  VERTICAL_BAR_CHART: TQChartType.COLUMN_CLUSTERED,
  COMBO_CHART: TQChartType.COMBO,
  BAR_LINE_CHART: TQChartType.COMBO,
  STACKED_COLUMN: TQChartType.COLUMN_STACKED,
  VERTICAL_STACKED_BAR_CHART: TQChartType.COLUMN_STACKED,
  AREA_CHART: TQChartType.AREA,
  STEP_CHART: TQChartType.AREA_STEP,
  LINE_CHART: TQChartType.LINE,
  PIE_CHART: TQChartType.PIE,
  SCATTER_CHART: TQChartType.SCATTER,
  BUBBLE_CHART: TQChartType.BUBBLE,
  WATERFALL_CHART: TQChartType.WATERFALL,
  PIE_COMPARE: TQChartType.STACKED_BAR_VS_TARGET_VALUE,
  COMPARISON: TQChartType.BAR_COMPARE,
  DATA_BARS: TQChartType.BAR_DATA_VALUE,
} satisfies Record<ChartTypeName | 'DATA_BARS', TQChartType>;

/** The same with an entry for each type that documents and servers name. */
export type ByServerType<T> = ByChartType<T> & Readonly<Record<(typeof SERVER_TYPES)[keyof typeof SERVER_TYPES], T>>;

/** The chart type for each name that documents and servers use. It has no prototype, as the names come from outside. */
export const ChartTypeServerClientMap: Readonly<Record<string, TQChartType | undefined>> = Object.assign(
  Object.create(null),
  SERVER_TYPES,
);

/** Whether the type places its values by two coordinates, which makes its category axis numeric. */
export function isEllipseChart(type: TQChartType | null | undefined): boolean {
  return type === TQChartType.SCATTER || type === TQChartType.BUBBLE;
}
