import { range } from 'es-toolkit';
import type { DataObjectRecord, SeriesRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, FieldRecord, FieldValue } from 'platform/engine-protocol/data';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { MAX_SERIES } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { DocumentChartType } from 'qv/charts/chart-type';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { distinguish } from 'qv/styles/series-colors';

/** A selected value. In a pie the series is 0, and the index is that of a wedge. */
export interface ChartPlace {
  series: number;
  index: number;
}

/** A place in the document's chart. */
export interface DocumentPlace extends ChartPlace {
  /** The label at the index, since nodes lack different categories; null for the total after them. */
  category?: FieldValue;
}

/** The members of a chart: its series or, in a pie, its wedges. */
interface Members {
  count: number;
  /** The most that a chart can show. */
  limit: number;
  hasValues(member: number): boolean;
  /** The record with only these members. */
  keep(members: readonly number[]): DataRecord;
}

/** A palette has as many colours. The document's members beyond them start again with the first. */
const PALETTE_SIZE = 10;

const pick = <T>(all: readonly T[], positions: readonly number[]): T[] => positions.map((position) => all[position]);
const isStacked = (chartType?: string) => DocumentChartType.toDynamicChartType(chartType) === ChartType.StackedColumn;
const isSeries = ({ dataType }: FieldRecord): boolean => PkFieldType.isValue(dataType);

function wedgesOf(data: DataRecord): Members {
  const values = data.fields.find(isSeries)?.values ?? [];
  // A wedge of 0 cannot be seen, but the read-out of a pie without others names one.
  const isEmpty = !values.some(Boolean);
  return {
    count: values.length,
    limit: values.length,
    hasValues: (wedge) => (isEmpty ? values[wedge] === 0 : Boolean(values[wedge])),
    keep: (wedges) => ({
      ...data,
      fields: data.fields.map((field) => ({
        ...field,
        values: pick(field.values, wedges),
        measureIds: field.measureIds && pick(field.measureIds, wedges),
      })),
    }),
  };
}

function seriesOf(data: DataRecord, stacked: boolean): Members {
  const { fields, children } = data;
  if (children) {
    return {
      count: children.length,
      limit: MAX_SERIES,
      hasValues: (series) => children[series].fields.some(({ values }) => values.length > 0),
      keep: (series) => ({ ...data, children: pick(children, series) }),
    };
  }
  const columns = fields.filter(isSeries);
  // Measures keep their places even without values, since a combination chart draws the first as columns.
  const areMeasures = columns.some(({ id }) => id !== columns[0].id);
  return {
    count: columns.length,
    limit: stacked ? columns.length : MAX_SERIES,
    hasValues: (series) => areMeasures || columns[series].values.some((value) => value !== null),
    keep: (series) => ({ ...data, fields: [...fields.filter((field) => !isSeries(field)), ...pick(columns, series)] }),
  };
}

/** The series of these members, in colours that differ. */
function withOwnColors(series: readonly SeriesRecord[], count: number, members: readonly number[]): SeriesRecord[] {
  const given = range(count).map((member) => series[member]?.paletteColorIndex ?? 0);
  const colors = distinguish(given, members, range(PALETTE_SIZE));
  return members.map((member) => ({ ...series[member], paletteColorIndex: colors[member] }));
}

/**
 * A chart as one node shows it. The engine sends all members of the document to every node; this keeps those that the
 * node has values for and, of series that are not stacked, the first ten.
 */
export class NodeChart {
  private constructor(
    readonly configuration: DataObjectRecord,
    readonly data: DataRecord | null | undefined,
    /** The document's index of each member. Without it, they are those of the document. */
    private readonly members?: readonly number[],
  ) {}

  /** If there is nothing to leave out, it holds the given objects themselves. */
  static of(configuration: DataObjectRecord, data: DataRecord | null | undefined): NodeChart {
    const { type, chartType, series = [] } = configuration;
    if (type !== DataObjectTypes.CHART || !data) return new NodeChart(configuration, data);

    const all = chartType === DocumentChartType.PIE_CHART ? wedgesOf(data) : seriesOf(data, isStacked(chartType));
    const own = range(all.count).filter(all.hasValues);
    const members = own.slice(0, all.limit);
    const isWhole = members.length === 0 || (members.length === all.count && all.count <= PALETTE_SIZE);
    if (isWhole) return new NodeChart(configuration, data);
    return new NodeChart(
      { ...configuration, series: withOwnColors(series, all.count, members) },
      all.keep(members),
      members,
    );
  }

  /** Where a place in the document's chart is in this one. The node may lack its member, or only its category. */
  placeOf({ category, ...place }: DocumentPlace): { series: number; index?: number } | undefined {
    const { memberKey, members } = this;
    const member = members ? members.indexOf(place[memberKey]) : place[memberKey];
    if (member < 0) return undefined;
    const found = { ...place, [memberKey]: member };
    const categories = this.categoriesOf(found.series);
    // Looked at first, because two categories may read the same.
    if (category === undefined || categories[found.index] === category) return found;
    const index = categories.indexOf(category);
    return index < 0 ? { series: found.series } : { ...found, index };
  }

  /** The inverse of `placeOf`. */
  documentPlaceOf(place: ChartPlace): DocumentPlace {
    const { memberKey, members } = this;
    const category = this.categoriesOf(place.series)[place.index];
    return { ...place, [memberKey]: members?.[place[memberKey]] ?? place[memberKey], category };
  }

  private get memberKey(): keyof ChartPlace {
    return this.configuration.chartType === DocumentChartType.PIE_CHART ? 'index' : 'series';
  }

  /** The labels along a series, then null for a total. */
  private categoriesOf(series: number): FieldValue[] {
    const { fields = [] } = this.data?.children?.[series] ?? this.data ?? {};
    return [...(fields.find((field) => !isSeries(field))?.values ?? []), null];
  }
}
