import type { TQComparisonType } from 'qv/chartkit/data/tq-comparison-type';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import type { ColorCallback } from 'qv/chartkit/src/plot/tq-render-context';

/** What the selected value is compared with. Each type reads the one field that it names. */
export interface ComparisonSettings {
  type: TQComparisonType;
  series?: number;
  offset?: number;
  index?: number;
  value?: number;
}

/** The settings of a plot context, with their defaults. They outlast new data and a change of the chart type. */
export class PlotSettings {
  /** Stretches the axis to include zero. */
  valueAxisBaselineClampedAtZero = false;
  secondaryValueAxisBaselineClampedAtZero = false;

  /** The series on the secondary value axis, ascending. */
  secondaryValueAxisSeriesIndices: readonly number[] | null = null;
  secondaryValueAxisSeriesIndicesLength = 0;
  /** The slots of a waterfall that show a subtotal, ascending. */
  subTotalIndices: readonly number[] | null = null;
  subTotalIndicesLength = 0;
  /** Whether a waterfall ends in the total of its steps. */
  waterfallTotalEnabled = true;

  /** Fixed limits of the value axes; NaN leaves a limit to the data. */
  explicitMinimumValue = NaN;
  explicitMaximumValue = NaN;
  explicitRange = NaN;
  secondaryExplicitMinimumValue = NaN;
  secondaryExplicitMaximumValue = NaN;
  secondaryExplicitRange = NaN;

  targetValue = NaN;
  comparison: ComparisonSettings | null = null;
  /** The second index of a two-point selection. */
  secondarySelectedDataIndex = -1;

  // The rest is only kept for the code that draws.
  colorCallback: ColorCallback | null = null;
  trendIndexStart = -1;
  trendIndexEnd = -1;
  periodShadingSize = -1;
  periodShadingOffset = -1;
  standardDeviationEnabled = false;
  currentZoomStartIndex = -1;
  currentZoomEndIndex = -1;
  currentZoomMinValue = NaN;
  currentZoomMaxValue = NaN;
  selectedPositionScaled = NaN;
  selectedPositionNormalized = NaN;
  selectedPositionIndex = -1;
  secondarySelectedPositionScaled = NaN;
  secondarySelectedPositionNormalized = NaN;
  secondarySelectedPositionIndex = -1;
}

/** All the settings that shape a plot, including the two that the context guards with accessors. */
export interface PlotOptions extends Readonly<PlotSettings> {
  readonly adjustToNiceValues: boolean;
  readonly secondaryValueAxisEnabled: boolean;
}

/** Whether the series is measured on the secondary value axis. */
export function isSecondarySeries(options: PlotOptions, series: number): boolean {
  return options.secondaryValueAxisEnabled && TQMathUtil.binarySearch(series, options.secondaryValueAxisSeriesIndices);
}
