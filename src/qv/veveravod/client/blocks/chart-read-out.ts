import { range } from 'es-toolkit';
import { commonFormat } from 'platform/number-format';
import { totalOf } from 'qv/chartkit/data/chart-values';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import type { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { DocumentChartType } from 'qv/charts/chart-type';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { getString } from 'qv/utils/localization-string-handler';

/** A selected value, and the axis on which it is read. */
export interface ChartPoint {
  series: number;
  index: number;
  axis: AxisId;
}

/** What the two lines above a chart say. */
export interface ReadOut {
  /** The series, or the wedge, whose name and colour the first line has. */
  subject: number;
  name: string;
  value: string;
  /** The category, or what the note counts. Absent where neither means anything. */
  category?: string;
  /** A total or the axis's name, where the chart has either to show. */
  note?: string;
}

/** The axis that follows in a chart with this many. */
export function nextAxis(axis: AxisId, axisCount: number): AxisId {
  if (axis === Axis.X) return Axis.Y;
  return axis === Axis.Y && axisCount > 2 ? Axis.Z : Axis.X;
}

/** A point of a scatter or bubble chart is named by its own series. */
function categoryOf(data: ChartData, { series, index }: ChartPoint): string | undefined {
  const own = data.dimensions > 1 ? data._field(series, 0, true)?.values?.[index] : undefined;
  return typeof own === 'string' ? own : data.categoryLabel(index);
}

function noteOf(data: ChartData, { index, axis }: ChartPoint): string | undefined {
  const isStack = data.chartType === DocumentChartType.STACKED_COLUMN;
  if (!data.hasTotal && (isStack || data.chartType === DocumentChartType.PIE_CHART)) return undefined;
  if (data.chartType === DocumentChartType.PIE_CHART) return data.formatValue(data.seriesSum(0));
  if (isStack) {
    const stack = range(data.seriesCount);
    const formats = stack.map((series) => data.formatAt(series, index));
    const total = totalOf(stack.map((series) => data.value(series, index)));
    return NumberFormatter2.format(total, commonFormat(formats));
  }
  return data.axisCount > 1 ? data.axisName(axis) : undefined;
}

/** Describes a point of a valid series. */
export function readOutOf(data: ChartData, point: ChartPoint): ReadOut {
  const { series, index, axis } = point;
  const isPie = data.chartType === DocumentChartType.PIE_CHART;
  const isTotalColumn = data.chartType === DocumentChartType.WATERFALL_CHART && index === data.seriesLength(series);
  const value = isTotalColumn ? data.seriesSum(series, axis) : data.value(series, index, axis);
  const subject = isPie ? index : series;
  const total = isPie && !data.hasTotal ? undefined : getString('veveravod_client.Total');
  return {
    subject,
    name: data.seriesName(subject) ?? '',
    value: NumberFormatter2.format(value, data.formatAt(series, index, axis)),
    category: (isPie ? undefined : categoryOf(data, point)) ?? total,
    note: noteOf(data, point),
  };
}
