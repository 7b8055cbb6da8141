import { range, sum } from 'es-toolkit';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { separatorsOf } from 'platform/number-format';
import { totalOf } from 'qv/chartkit/data/chart-values';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import { extremaOf, runningTotals, unionOf, withSign } from 'qv/chartkit/view/dynamic/data/extrema-math';
import { CATEGORY_AXIS, type ChartValue, type IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import { dimensionsOf, secondarySeriesFor } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { DocumentChartType } from 'qv/charts/chart-type';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { exactNumber, type Scale, shortNumber } from 'qv/data/formatters/short-number';

/** What chart data reads of a data object's configuration. */
export type ChartDataConfiguration = Pick<
  DataObjectRecord,
  'chartType' | 'series' | 'categoryAxis' | 'valueAxis' | 'secondaryValueAxis' | 'bubbles' | 'hasNoTotal'
>;

const POINT_AXES = [Axis.X, Axis.Y, Axis.Z] as const;

/** The ranges, sums, titles and validity of chart data, whatever holds the numbers. */
export abstract class BaseChartData<Source> implements IChartData {
  data?: Source | null;
  configuration?: ChartDataConfiguration | null;
  /** Replace it to impose a range on a data bar. */
  explicitAxisExtrema: IChartData['explicitAxisExtrema'] = () => null;

  /** In a chart of categories, the axis of each value index. */
  protected abstract readonly valueAxes: readonly AxisId[];
  private assignedChartType?: string;

  abstract get seriesCount(): number;
  abstract value(series: number, index: number, axis?: AxisId): ChartValue;
  abstract values(series: number, first: number, last: number, axis?: AxisId): ChartValue[] | null;
  abstract seriesLength(series: number, axis?: AxisId): number;
  abstract categoryLabel(index: number): string | undefined;
  protected abstract formatOf(series: number, axis: AxisId): FormatProps | undefined;

  /** A `DocumentChartType`. That of the configuration wins. */
  get chartType(): string | undefined {
    return this.configuration?.chartType ?? this.assignedChartType;
  }

  set chartType(chartType: string | undefined) {
    this.assignedChartType = chartType;
  }

  get dimensions(): number {
    return dimensionsOf(DocumentChartType.toDynamicChartType(this.chartType));
  }

  get hasTotal(): boolean {
    return !this.configuration?.hasNoTotal;
  }

  get axisCount(): number {
    if (!this.configuration) return 0;
    if (this.dimensions > 1) return this.dimensions;
    const { secondaryValueAxis, series } = this.configuration;
    return secondaryValueAxis && secondarySeriesFor({ chartType: this.chartType, series }).length > 0 ? 2 : 1;
  }

  get maxSeriesLength(): number {
    return extremaOf(this.mapSeries((series) => this.seriesLength(series))).max;
  }

  seriesSum(series: number, axis: AxisId = Axis.Y, sign = 0): number {
    return totalOf(withSign(this.allValues(series, axis), sign));
  }

  seriesExtrema(series: number, axis: AxisId = Axis.Y, sign = 0): Extrema | null {
    return extremaOf(withSign(this.allValues(series, axis), sign));
  }

  seriesSubtotalExtrema(series: number, axis: AxisId = Axis.Y): Extrema {
    return extremaOf(runningTotals(this.allValues(series, axis)));
  }

  axisExtrema(axis: AxisId = Axis.Y, sign = 0): Extrema {
    return unionOf(this.mapSeries((series) => this.seriesExtrema(series, axis, sign)));
  }

  stackedAxisExtrema(axis: AxisId = Axis.Y): Extrema {
    const extrema = new Extrema();
    if (!this.isValidAxis(axis)) return extrema;
    const allSeries = this.mapSeries((series) => this.allValues(series, axis));
    for (let index = this.maxSeriesLength - 1; index >= 0; index--) {
      const stack = allSeries.map((values) => values[index]);
      extrema.min = Math.min(extrema.min, sum(withSign(stack, -1)));
      extrema.max = Math.max(extrema.max, sum(withSign(stack, 1)));
    }
    return extrema;
  }

  formatValue(value: ChartValue, axis: AxisId = Axis.Y, series = 0, abbreviated = false): string {
    const format = this.formatOf(series, axis);
    return abbreviated ? shortNumber(value, format) : NumberFormatter2.format(value, format);
  }

  formatTick(value: number, scale: Scale, axis: AxisId = Axis.Y, series = 0): string {
    return exactNumber(value, this.formatOf(series, axis), scale);
  }

  formatShare(fraction: number, decimals: number): string {
    const formatString = decimals > 0 ? `0.${'0'.repeat(decimals)}%` : '0%';
    return NumberFormatter2.format(fraction, { formatString, ...separatorsOf(this.formatOf(0, Axis.Y)) });
  }

  seriesName(series: number): string | undefined {
    return this.configuration?.series?.[series]?.title;
  }

  axisName(axis: number): string | undefined {
    const { categoryAxis, valueAxis, secondaryValueAxis, bubbles } = this.configuration ?? {};
    const records: Record<number, typeof valueAxis> = {
      [CATEGORY_AXIS]: categoryAxis,
      [Axis.X]: secondaryValueAxis,
      [Axis.Y]: valueAxis,
      [Axis.Z]: this.chartType === DocumentChartType.BUBBLE_CHART ? bubbles : secondaryValueAxis,
    };
    return records[axis]?.title;
  }

  axisLabel(_axis: AxisId, index: number): string | undefined {
    return this.categoryLabel(index);
  }

  isValid(): boolean {
    return this.seriesCount >= 1 && this.maxSeriesLength >= 1;
  }

  isValidAxis(axis: AxisId): boolean {
    return Boolean(this.data) && this._getValueAxisIndex(axis) < this.axisCount;
  }

  isValidSeries(series: number, axis?: AxisId): boolean {
    return Boolean(this.data) && series < this.seriesCount && (axis === undefined || this.isValidAxis(axis));
  }

  isValidSeriesAndValueIndex(series: number, index: number): boolean {
    return this.isValidSeries(series) && index < this.seriesLength(series);
  }

  isValidValue(series: number, index: number): boolean {
    const axes = this.dimensions > 1 ? POINT_AXES.slice(0, this.axisCount) : ([Axis.Y] as const);
    return axes.every((axis) => Number.isFinite(this.value(series, index, axis)));
  }

  /** Which of a point's numbers an axis shows. */
  _getValueAxisIndex(axis: AxisId): number {
    if (this.dimensions > 1) return axis;
    if (axis === Axis.X) throw new Error(`No value axis at: ${axis} for chart type: ${this.chartType}`);
    return axis - Axis.Y;
  }

  /** The inverse of `_getValueAxisIndex`; a series' `axisAffinity` is such an index. */
  _getAxis(index: number): AxisId {
    const axis = (this.dimensions > 1 ? POINT_AXES : this.valueAxes)[index];
    if (axis === undefined) throw new Error(`No axis for index: ${index} for chart type: ${this.chartType}`);
    return axis;
  }

  private mapSeries<T>(read: (series: number) => T): T[] {
    return range(this.seriesCount).map(read);
  }

  private allValues(series: number, axis: AxisId): ChartValue[] {
    return this.values(series, 0, this.seriesLength(series, axis) - 1, axis) ?? [];
  }
}
