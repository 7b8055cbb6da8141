import { range } from 'es-toolkit';
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import type { FieldValue } from 'platform/engine-protocol/data';
import { totalOf } from 'qv/chartkit/data/chart-values';
import type { NodeChart } from 'qv/chartkit/data/node-chart';
import { DocumentChartType } from 'qv/charts/chart-type';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import type { PkData } from 'qv/pelisk/pk-data';
import type { PkField } from 'qv/pelisk/pk-field';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { getString } from 'qv/utils/localization-string-handler';
import { DoData, type FieldFormatsById, type FieldsById } from 'qv/veveravod/client/dto/do-data';

/** A value or, in scatter and bubble charts, two or three. */
export type ChartPoint = number | null | (number | null)[];

type Format = FieldFormat | null | undefined;

/** One format for a whole series, one per point, or one per value of each point. */
export type SeriesFormats = Format | Format[] | Format[][];

const VALUES_PER_POINT: Partial<Record<ChartTypeName, number>> = { SCATTER_CHART: 2, BUBBLE_CHART: 3 };
/** Of a scatter or bubble point, x comes first. */
const VALUE_DIMENSION = 1;
const NO_POINT = -1;
const STACKED_TYPES: unknown[] = [DocumentChartType.VERTICAL_STACKED_BAR_CHART, DocumentChartType.STACKED_COLUMN];

const asNumber = (value: FieldValue | undefined) => (typeof value === 'number' ? value : null);

/** The points whose values lie in these fields. */
function pointsOf(fields: readonly PkField[]): ChartPoint[] {
  const values = fields[0]?.values ?? [];
  if (fields.length === 1) return values.map(asNumber);
  return values.map((_value, row) => fields.map((field) => asNumber(field.values[row])));
}

/** A chart's series, with their category labels and formats. */
export class DoChartData extends DoData {
  /** The chart that the record was made for; absent for data bars and small charts. */
  nodeChart?: NodeChart;
  seriesData: ChartPoint[][] = [];
  readonly seriesFormats: SeriesFormats[] = [];
  /** In a chart of measures, the format of each point. */
  private readonly measureFormats: Format[][] = [];
  private readonly categoryLabels: FieldValue[][] = [];
  private categoryTotals: number[] = [];
  private readonly valuesPerPoint: number;

  constructor(readonly chartType?: ChartTypeName) {
    super();
    this.valuesPerPoint = (chartType && VALUES_PER_POINT[chartType]) ?? 1;
  }

  /** Reads a record with one child per series, one whose fields alternate labels and values, or a plain one. */
  static initWithPeliskData(
    data: PkData,
    fieldsById?: FieldsById,
    formatsById?: FieldFormatsById,
    chartType?: ChartTypeName,
  ): DoChartData {
    const record = new DoChartData(chartType);
    const hasChildren = data.children.length > 0;
    for (const { fields } of hasChildren ? data.children : [data]) {
      record.describeFields(fields, fieldsById, formatsById);
      if (hasChildren) record.addChildSeries(fields);
      else record.addFieldSeries(fields, formatsById);
    }
    if (STACKED_TYPES.includes(chartType)) record.sumCategories();
    return record;
  }

  get source(): ChartPoint[][] {
    return this.seriesData;
  }

  getCategoryLabelsBySeries(seriesIndex: number): FieldValue[] | undefined {
    return this.categoryLabels[seriesIndex];
  }

  /** A waterfall has one more point than labels: its total. */
  getCategoryLabelBySeriesAndPointIndex(seriesIndex: number, pointIndex: number): FieldValue | undefined {
    const labels = this.getCategoryLabelsBySeries(seriesIndex);
    const isTotal = this.chartType === DocumentChartType.WATERFALL_CHART && pointIndex === labels?.length;
    return isTotal ? getString('veveravod_client.Total') : labels?.[pointIndex];
  }

  /**
   * The format of one value or, without a point, that of the series' axis and total. `dimension` chooses among the
   * values of a scatter or bubble point.
   */
  getFormat(seriesIndex: number, pointIndex = NO_POINT, dimension = 0): Format {
    const ofMeasure = this.measureFormats[seriesIndex]?.[pointIndex];
    if (ofMeasure) return ofMeasure;
    const ofSeries = this.seriesFormats[seriesIndex];
    const ofPoint = Array.isArray(ofSeries) ? (ofSeries[pointIndex] ?? ofSeries[0]) : ofSeries;
    return Array.isArray(ofPoint) ? ofPoint[dimension] : ofPoint;
  }

  /** The format of a value along the value axis. */
  getValueFormat(seriesIndex: number, pointIndex: number): Format {
    return this.getFormat(seriesIndex, pointIndex, VALUE_DIMENSION);
  }

  /** Stacked charts only. */
  getCategoryTotalByIndex(index: number): number | undefined {
    return this.categoryTotals[index];
  }

  /** 1 when the first field holds labels, else 0. */
  private labelFieldCount([first]: readonly PkField[]): number {
    return first && (PkFieldType.isString(first.dataType) || (this.valuesPerPoint === 1 && !first.dataType)) ? 1 : 0;
  }

  private addChildSeries(fields: readonly PkField[]): void {
    const start = this.labelFieldCount(fields);
    const valueFields = fields.slice(start, start + this.valuesPerPoint);
    const points = pointsOf(valueFields);
    const formats = valueFields.map((field) => field.fieldFormat);
    this.seriesData.push(points.length > 0 ? points : [null]);
    this.seriesFormats.push(this.valuesPerPoint === 1 ? points.map(() => formats[0]) : points.map(() => formats));
    this.categoryLabels.push(start === 1 ? fields[0].values : []);
  }

  private addFieldSeries(fields: readonly PkField[], formatsById: FieldFormatsById): void {
    const { valuesPerPoint } = this;
    const isFlat = valuesPerPoint === 1;
    const labelFields = this.labelFieldCount(fields);
    const isPaired = PkFieldType.isString(fields[2]?.dataType);
    const valueFields = isPaired ? fields.length / 2 : fields.length - labelFields;

    for (const series of range(Math.floor(valueFields / valuesPerPoint))) {
      const hasOwnLabels = isFlat && isPaired;
      const start = hasOwnLabels ? 2 * series + 1 : labelFields + series * valuesPerPoint;
      const points = pointsOf(fields.slice(start, start + valuesPerPoint));
      const formats = this.fieldFormats.slice(start, start + valuesPerPoint);
      const sharedLabels = labelFields === 1 || !isFlat ? fields[0].values : [];
      this.seriesData.push(points);
      this.seriesFormats.push(isFlat ? formats[0] : points.map(() => formats));
      this.measureFormats.push((fields[start].measureIds ?? []).map((id) => formatsById?.[id]));
      this.categoryLabels.push(hasOwnLabels ? fields[start - 1].values : sharedLabels);
    }
  }

  private sumCategories(): void {
    const [first = []] = this.seriesData;
    this.categoryTotals = first.map((_point, index) => totalOf(this.seriesData.map((series) => series[index])));
  }
}
