import { range, sumBy } from 'es-toolkit';
import type { DataObjectRecord, MappingContextRecord, SeriesRecord } from 'platform/engine-protocol/configuration';
import { DocumentChartType } from 'qv/charts/chart-type';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { FilterType } from 'qv/data/filters/filter-type';
import { CubeAxisElementType } from 'qv/data/mapping/cube-axis-element-type';
import { MappingType } from 'qv/data/mapping/mapping-type';
import { activeCube, choiceOf, DataUtil, previewValue } from 'qv/utils/data-util';
import { Document } from 'qv/veveravod/publisher/document';

type ChartModel = Omit<DataObjectRecord, 'id'>;
type Point = number | number[];

/** What a chart's series or categories are made of: a `CubeAxisElementType`, null for nothing, absent if unknown. */
type Composition = string | null | undefined;

/** The parts of a chart that give a point its values, by dimension. */
const VALUE_PARTS = ['valueAxis', 'secondaryValueAxis', 'bubbles'] as const;
/** The dimensions of a point's values in their order: x comes from the secondary axis. */
const POINT_DIMENSIONS: Partial<Record<string, number[]>> = { SCATTER_CHART: [1, 0], BUBBLE_CHART: [1, 0, 2] };
const AXIS_AFFINITIES = [0, 1];

const dimensionsOf = ({ chartType }: ChartModel) => POINT_DIMENSIONS[chartType ?? ''] ?? [0];
const isCubePie = (model: ChartModel) => Boolean(activeCube()) && model.chartType === DocumentChartType.PIE_CHART;

const holdsData = (value: unknown): boolean => (Array.isArray(value) ? value.some(holdsData) : value != null);

const groupFields = ({ mappingContext }: SeriesRecord) =>
  Document.getInstance().activeDataSource?.getFieldsInFieldGroupID(mappingContext?.id) ?? [];

function unknownMapping(part: string): undefined {
  console.error(`Unknown MappingType for ${part}.`);
}

async function previewSeries(model: ChartModel, mappings: SeriesRecord[], categories?: number): Promise<Point[][]> {
  if (!activeCube()) return mappings.map((mapping) => groupFields(mapping).map(previewValue));
  try {
    const count = categories ?? (await ChartDataUtil.mappingToCategoryAxisLength(model)) ?? 0;
    return mappings.map(() => ChartDataUtil.generateDummySeriesData(model, count));
  } catch (failure) {
    console.warn('Failed to get Category Axis length');
    throw failure;
  }
}

/** Previews, checks and converts the mappings of a chart that is being designed. */
export const ChartDataUtil = {
  /** The index of the first series that has a value, or 0. */
  activeSeriesIndex(seriesData: readonly unknown[] | null | undefined): number {
    return Math.max(0, seriesData?.findIndex(holdsData) ?? 0);
  },

  /** Random series in the shape that the mappings imply. */
  async mappingToData(model: ChartModel, categoryAxisLength?: number): Promise<Point[][]> {
    const { series = [] } = model;
    return isCubePie(model) ? [series.map(previewValue)] : previewSeries(model, series, categoryAxisLength);
  },

  /** One random series; for a cube's pie, one wedge. */
  async seriesMappingToData(model: ChartModel, mapping: SeriesRecord, categoryAxisLength?: number) {
    return isCubePie(model) ? previewValue() : (await previewSeries(model, [mapping], categoryAxisLength))[0];
  },

  /** Cubes only. */
  async mappingToCategoryAxisLength({ categoryAxis }: ChartModel): Promise<number | undefined> {
    if (!activeCube()) return undefined;
    const context = categoryAxis?.mappingContext;
    if (context?.type === MappingType.CUBE_AXIS) return sumBy(context.sets ?? [], (set) => set.elements?.length ?? 0);
    const isLevel = context?.type === MappingType.DIMENSION && context.id != null;
    return isLevel ? DataUtil.getMemberCountForDimensionMapping(context) : 1;
  },

  /** Cubes only. */
  dataToCategoryAxisLength(data?: readonly unknown[][] | null): number | undefined {
    return activeCube() && (data?.[0]?.length ?? 1);
  },

  /** Whether the value axis (0), the secondary one (1) or the bubbles (2) have something to show. */
  modelHasValuesForDimension(model: ChartModel, dimension: number): boolean {
    if (!activeCube()) throw new Error('modelHasValuesForDimension not supported with Formatted Data');
    const compositions = [
      ChartDataUtil.modelToSeriesComposition(model),
      ChartDataUtil.modelToCategoryAxisComposition(model),
    ];
    if (compositions.includes(CubeAxisElementType.MEASURE)) return true;
    return (
      compositions.some((composition) => composition !== null) && Boolean(model[VALUE_PARTS[dimension]]?.mappingContext)
    );
  },

  mappingToSeriesTypes({ series = [] }: ChartModel): (string | undefined)[] {
    return series.map(ChartDataUtil.seriesMappingToSeriesType);
  },

  /** The data type of a series' values. */
  seriesMappingToSeriesType(mapping: SeriesRecord): string | undefined {
    const cube = activeCube();
    if (!cube) return groupFields(mapping)[0]?.dataType;
    const context = mapping.mappingContext;
    return context?.type === MappingType.MEASURE ? cube.getMeasureByID(context.id)?.dataType : undefined;
  },

  modelToSeriesComposition({ series }: ChartModel): Composition {
    const type = series?.[0]?.mappingContext?.type;
    if (!type || type === MappingType.CUBE_AXIS) return null;
    return type === MappingType.MEASURE || type === MappingType.MEMBER ? type : unknownMapping('Series');
  },

  modelToCategoryAxisComposition({ categoryAxis }: ChartModel): Composition {
    const { type, sets } = categoryAxis?.mappingContext ?? {};
    if (!type) return null;
    if (type === MappingType.CUBE_AXIS) return sets?.[0]?.elements?.[0]?.type;
    return type === MappingType.DIMENSION ? CubeAxisElementType.MEMBER : unknownMapping('CategoryAxis');
  },

  /** The value axes on which a series would meet no other data type than its own. */
  availableAffinitiesForSeries({ series = [] }: ChartModel, mapping: SeriesRecord): number[] {
    const axisTypes: (string | undefined)[] = [undefined, undefined];
    for (const other of series) {
      if (axisTypes.every(Boolean)) break;
      if (other === mapping || other.axisAffinity === undefined) continue;
      axisTypes[other.axisAffinity] = ChartDataUtil.seriesMappingToSeriesType(other);
    }
    const ownType = ChartDataUtil.seriesMappingToSeriesType(mapping);
    return AXIS_AFFINITIES.filter((axis) => !axisTypes[axis] || axisTypes[axis] === ownType);
  },

  /** Whether every part that the chart needs has a mapping. */
  isMapped(model: ChartModel): boolean {
    const { type, series = [], comparison } = model;
    if (activeCube()) {
      return (
        series.length > 0 &&
        dimensionsOf(model).every((index) => ChartDataUtil.modelHasValuesForDimension(model, index))
      );
    }
    if (type === DataObjectTypes.COMPARE) return comparison?.measureId != null && comparison.targetMeasureId != null;
    const namesSomething = ({ mappingContext: context }: SeriesRecord) =>
      (context?.type === MappingType.MEMBER ? context.dimensionId : context?.id) != null;
    return type !== DataObjectTypes.CHART || (series.length > 0 && series.every(namesSomething));
  },

  /** Points whose mapped values are random, and the others 0. */
  generateDummySeriesData(model: ChartModel, count: number): Point[] {
    const mapped = dimensionsOf(model).map((dimension) => ChartDataUtil.modelHasValuesForDimension(model, dimension));
    return range(count).map(() => {
      const values = mapped.map((isMapped) => (isMapped ? previewValue() : 0));
      return values.length === 1 ? values[0] : values;
    });
  },

  /** One series for each member that a category axis names. */
  categoryAxisToSeries(axis?: MappingContextRecord | null): SeriesRecord[] {
    if (!axis) return [];
    if (axis.type !== MappingType.DIMENSION) throw new Error('Conversion not supported');
    return (choiceOf(axis).named ?? []).map(({ name, value }, index) => ({
      title: name,
      paletteColorIndex: index + 1,
      axisAffinity: 0,
      mappingContext: { type: MappingType.MEMBER, dimensionId: axis.id, uniqueName: String(value) },
    }));
  },

  /** A category axis of the members that the series show. */
  seriesToCategoryAxis(series: readonly SeriesRecord[]): MappingContextRecord {
    const values = series.map(({ mappingContext: context }) => {
      if (context?.type !== MappingType.MEMBER) throw new Error('Conversion not supported');
      return { name: context.uniqueName, value: context.uniqueName };
    });
    const id = series[0]?.mappingContext?.dimensionId;
    return { type: MappingType.DIMENSION, id, filters: [{ values, type: FilterType.EQUALS }] };
  },
};
