import type { FormatRecord } from 'platform/engine-protocol/data';

export type DataObjectType =
  'NONE' | 'COMPARISON' | 'COMPARE_CHART' | 'CHART' | 'HAMBURGER' | 'BAR' | 'DATA_BARS' | 'TEXT' | 'SINGLE_VALUE';

export type ChartTypeName =
  | 'COMBO_CHART'
  | 'COLUMN_CHART'
  | 'STACKED_COLUMN'
  | 'BAR_LINE_CHART'
  | 'VERTICAL_BAR_CHART'
  | 'VERTICAL_STACKED_BAR_CHART'
  | 'AREA_CHART'
  | 'STEP_CHART'
  | 'LINE_CHART'
  | 'PIE_CHART'
  | 'COMPARISON'
  | 'SCATTER_CHART'
  | 'BUBBLE_CHART'
  | 'WATERFALL_CHART'
  | 'PIE_COMPARE';

export type ComparisonTypeName =
  'MEASURE' | 'MEASURE_VS_TARGET_MEASURE' | 'MEASURE_VS_TARGET_VALUE' | 'MEMBER_VS_MEMBER';
export type ComparisonMethodName = 'DIFFERENCE' | 'PERCENT_DIFFERENCE' | 'PERCENT';
export type ValueEvaluationName = 'UP_IS_GOOD' | 'MIDDLE_IS_GOOD' | 'DOWN_IS_GOOD' | 'NEUTRAL';

/** A level of the hierarchy. Its id is the id of the field whose values are its members. */
export interface LevelRecord {
  id: string;
  name: string;
  /** Set by the app when the user hides the level; the engine never sends it. */
  hidden?: boolean;
}

/** The place of a block on a dashboard. Rows and columns count from 0, across pages of 3 × 2 cells. */
export interface LayoutItem {
  /** The block's data-object id. */
  id: string;
  row?: number;
  col?: number;
  rowSpan?: number;
  colSpan?: number;
  /** Accepted in place of `col`. */
  column?: number;
  /** Accepted in place of `colSpan`. */
  columnSpan?: number;
  page?: number;
}

/** A dashboard layout. */
export interface RovenRecord {
  items: LayoutItem[];
}

/** Which part of a data source feeds a part of a chart. Only the publishing side reads it. */
export interface MappingContextRecord {
  type?: string;
  id?: string;
  filters?: { type?: string; values?: { name?: string; value: unknown }[]; count?: number }[];
  measureId?: string;
  attributeId?: string;
  dimensionId?: string;
  uniqueName?: string;
  cubeAxis?: MappingContextRecord;
  sets?: MappingContextRecord[];
  elements?: MappingContextRecord[];
}

export interface AxisRecord {
  title?: string;
  displayTitle?: boolean;
  displayGridlines?: boolean;
  /** The axis always includes zero. Only small charts and the classic dashboard heed it. */
  zeroBased?: boolean;
  valueAbbreviation?: boolean;
  /** Secondary value axis only. */
  enabled?: boolean;
  mappingContext?: MappingContextRecord;
}

export interface SeriesRecord {
  title?: string;
  paletteColorIndex?: number;
  /** 0 for the value axis, 1 for the secondary value axis. */
  axisAffinity?: number;
  mappingContext?: MappingContextRecord;
}

/** The trend mark at the end of a micro chart. */
export interface IndicatorRecord {
  type?: 'TREND_ICON';
  iconStyle?: 'UP_DOWN' | 'DIFFERENCE';
  /** The index of the value from which the trend is measured. */
  calculationOriginIndex?: number;
  comparisonMethod?: ComparisonMethodName;
  valueEvaluationMethod?: ValueEvaluationName;
  displayAsPercentagePoints?: boolean;
}

/** How a value is judged against its target. */
export interface ComparisonRecord {
  /** The id of the data object. */
  id?: string;
  type?: ComparisonTypeName;
  /** Equal to `type`. */
  comparisonType?: ComparisonTypeName;
  comparisonMethod?: ComparisonMethodName;
  /** The method that a micro chart shows. */
  selectedValueType?: ComparisonMethodName;
  valueEvaluationMethod?: ValueEvaluationName;
  /** Highest first, in the unit of the comparison method. */
  thresholdValues?: number[];
  /** One per threshold; "=" puts a value equal to the threshold into the band above it. */
  thresholdBoundaries?: string[];
  minThresholdValue?: number;
  maxThresholdValue?: number;
  base?: { id: string; title: string };
  target?: { id: string; title: string };
  measureId?: string | null;
  targetMeasureId?: string | null;
  targetValue?: number | string;
}

/** A row of a table or one of a set of data bars. */
export interface RowFieldRecord extends FormatRecord {
  id?: string;
  name?: string;
  /** How many characters are enough for 80% of the values. One that is as wide as two digits counts twice. */
  charCount80?: number;
}

/** How a block, a column or an indicator is shown. Which keys are present depends on `type`. */
export interface DataObjectRecord {
  type: DataObjectType;
  id: string;
  title?: string;
  /** The heading of a list's swipe group, when it differs from the title. */
  groupTitle?: string;
  paletteId?: string;
  link?: { type?: 'VALUE'; value?: string };
  indicators?: IndicatorRecord[];
  comparison?: ComparisonRecord;

  // Charts
  chartType?: ChartTypeName;
  /** One entry per series; for pies, one per wedge. */
  series?: SeriesRecord[];
  /** Its values are ratios, averages or extremes, whose sum means nothing. */
  hasNoTotal?: boolean;
  categoryAxis?: AxisRecord;
  valueAxis?: AxisRecord;
  /** In scatter and bubble charts, the horizontal axis. */
  secondaryValueAxis?: AxisRecord;
  bubbles?: AxisRecord;
  /** "LEFT" starts the selection on the first category, anything else on the last. */
  defaultLaserPosition?: string;
  labelSeries?: number;
  selectedSeriesIndex?: number;
  labelType?: 'FULL_VALUE' | 'SHORT_VALUE';
  displayPeriods?: boolean;
  periodLength?: number;
  periodOffset?: number;
  displayStandardDeviation?: boolean;

  // Tables and data bars
  style?: 'STANDARD' | 'COMPRESSED';
  showNulls?: boolean;
  fields?: RowFieldRecord[];

  // Single values
  valueLabel?: string;
  displayUnits?: boolean;
  unitsLabel?: string;
  /** How many characters are enough for 80% of the values. One that is as wide as two digits counts twice. */
  charCount80?: number;

  mappingContext?: MappingContextRecord;
}

/** How a document wants to be shown. */
export interface ConfigurationRecord {
  /** The view type; the app goes by the document record's `viewType`. */
  type?: string;
  /** Top level first. */
  hierarchy: LevelRecord[];
  dataObjects: DataObjectRecord[];
  /** The columns of a grid, or the swipe groups of a list. */
  columnDataObjects?: { id: string }[];
  /** The dashboard of every node; on an indicator board, the tiles in order. */
  roven?: RovenRecord;
  swipeGroups?: { id: string; type: string; title: string }[];
  filters?: { name?: string; value?: unknown; dimensionId?: string | number }[];
  /** When present, an indicator board follows the selected top-level node. */
  filterDimension?: { id?: string };
  /** Lists above the last level start with an "All" row. */
  showAll?: boolean;
  /** Lists whose depth has an entry in `summaryRovens` start with a "Summary" row. */
  showSummary?: boolean;
  summaryRovens?: (RovenRecord | null)[];
  /** The height of a flat grid's column headers, in lines. */
  headerHeight?: number;
}
