import type { ComparisonMethodName, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { commonFormat, separatorsOf } from 'platform/number-format';
import { toScalar, totalOf } from 'qv/chartkit/data/chart-values';
import { sharesOf } from 'qv/chartkit/data/parts';
import { DocumentChartType } from 'qv/charts/chart-type';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import { getString } from 'qv/utils/localization-string-handler';
import type { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import type { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';

/** The texts around a classic chart. What is absent stays empty. */
export interface ReadOut {
  /** First line: the series, wedge or measure, and its value. */
  field?: string;
  value?: string;
  /** Second line: the category, total or target. */
  total?: string;
  totalValue?: string;
  /** The large figure. */
  percent?: string;
}

/** A selected value. `dimension` chooses among the values of a scatter or bubble point. */
export interface SelectedPoint {
  series: number;
  index: number;
  dimension: number;
}

const DEFAULT_FORMAT: FormatProps = { formatString: '#,##0.00;-#,##0.00', currencySymbol: '$' };
const PERCENT_PATTERN = '#,##0.##%;-#,##0.##%';

const format = (value: unknown, props?: FormatProps | null) =>
  NumberFormatter2.format(typeof value === 'number' ? value : null, props ?? DEFAULT_FORMAT);

/** A percentage of values in the given format. */
const formatPercent = (fraction: number, ofValues?: FormatProps | null) =>
  format(fraction, { formatString: PERCENT_PATTERN, ...separatorsOf(ofValues) });

/** How many values make a point of the chart. */
export function dimensionsOf({ chartType }: Pick<DataObjectRecord, 'chartType'>): number {
  if (chartType === DocumentChartType.BUBBLE_CHART) return 3;
  return chartType === DocumentChartType.SCATTER_CHART ? 2 : 1;
}

/** A wedge and the whole. */
export function pieReadOut(config: DataObjectRecord, data: DoChartData, wedge: number, showsShare: boolean): ReadOut {
  const [values = []] = data.seriesData;
  const value = values[wedge];
  const percent = formatPercent(sharesOf(values.map(toScalar))[wedge], data.getFormat(0));
  const readOut = {
    field: config.series?.[wedge]?.title,
    value: showsShare ? percent : format(value, data.getFormat(0, wedge)),
    percent,
  };
  if (config.hasNoTotal) return readOut;
  const total = getString('veveravod_client.Total');
  return { ...readOut, total, totalValue: format(totalOf(values), data.getFormat(0)) };
}

/** A point of a chart with axes. */
export function pointReadOut(config: DataObjectRecord, data: DoChartData, point: SelectedPoint): ReadOut {
  const { series, index, dimension } = point;
  const values = data.seriesData[series] ?? [];
  const value = values[index];
  const names = {
    field: config.series?.[series]?.title,
    total: String(data.getCategoryLabelBySeriesAndPointIndex(series, index) ?? ''),
  };
  if (dimensionsOf(config) > 1) {
    const coordinate = Array.isArray(value) ? value[dimension] : null;
    return {
      ...names,
      value: format(coordinate, data.getFormat(series, index, dimension)),
      totalValue: data.fieldLabels[dimension],
    };
  }

  // A surplus format is that of the categories, which come first.
  const offset = data.seriesFormats.length > (config.series?.length ?? Number.POSITIVE_INFINITY) ? 1 : 0;
  const formats = data.seriesData.map((_values, position) => data.getFormat(position + offset, index));
  const isTotalBar = config.chartType === DocumentChartType.WATERFALL_CHART && index >= values.length;
  const stackTotal = config.hasNoTotal ? undefined : data.getCategoryTotalByIndex(index);
  return {
    ...names,
    value: format(isTotalBar ? totalOf(values) : value, formats[series]),
    totalValue: stackTotal === undefined ? undefined : format(stackTotal, commonFormat(formats)),
  };
}

/** A value, its target, and the figure by which they are compared. Percentages differ by points. */
export function comparisonReadOut(data: DoComparisonData, method: ComparisonMethodName): ReadOut {
  const [valueFormat, targetFormat] = data.fieldFormats;
  const { figures } = ComparisonUtil.compare(null, data.value, data.targetValue);
  const texts: Record<ComparisonMethodName, string> = {
    DIFFERENCE: FieldFormat.isPercentage(valueFormat)
      ? format(100 * figures.DIFFERENCE, {
          ...valueFormat,
          formatString: valueFormat?.formatString?.replaceAll('%', ''),
        })
      : format(figures.DIFFERENCE, valueFormat),
    PERCENT_DIFFERENCE: formatPercent(figures.PERCENT_DIFFERENCE, valueFormat),
    PERCENT: formatPercent(figures.PERCENT, valueFormat),
  };
  return {
    field: data.fieldLabels[0],
    value: format(data.value, valueFormat),
    total: data.fieldLabels[1],
    totalValue: format(data.targetValue, targetFormat ?? valueFormat),
    percent: texts[method],
  };
}
