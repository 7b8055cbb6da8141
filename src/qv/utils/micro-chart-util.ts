/*
 * Chooses the chart configuration for a data object by its type and hands it to
 * MicroChartGenerator. A chart supplies its own configuration, while comparisons and bars get one
 * built here. The same choice serves a single data object and all columns of a document, and both
 * answers come wrapped in promises. An unsupported type is logged and gives null, or no entry in
 * the map by id, rather than a rejection.
 */
import type { ConfigurationRecord, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { getLogger } from 'platform/logging';
import { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { DocumentChartType } from 'qv/charts/chart-type';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { resolved } from 'qv/execution/settled';
import { AxisConfiguration } from 'qv/veveravod/configuration/axis-configuration';
import { ChartConfiguration } from 'qv/veveravod/configuration/chart-configuration';
import { TrendIconStyle } from 'qv/veveravod/configuration/trend-icon-style';
import { TrendIndicatorConfiguration } from 'qv/veveravod/configuration/trend-indicator-configuration';
import { type ById, WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

const logger = getLogger('qv.utils.MicroChartUtil');

const BAR_TYPES: readonly string[] = [DataObjectTypes.COMPARE, DataObjectTypes.DATA_BARS, DataObjectTypes.BAR];

/** One value as a bar from zero. */
export function dataBarConfiguration(): ChartConfiguration {
  const configuration = new ChartConfiguration();
  configuration.chartType = DataObjectTypes.DATA_BARS;
  configuration.valueAxis = new AxisConfiguration();
  // One empty series stands for the single value; nothing about it is set here.
  configuration.series = [{}];
  return configuration;
}

/**
 * Builds a chart whose only content is a trend indicator. The comparison settings are optional:
 * without them the method and the evaluation method stay undefined, while the icon style and
 * origin index are set regardless.
 */
function comparisonConfiguration({ comparison }: DataObjectRecord): ChartConfiguration {
  const badge = new TrendIndicatorConfiguration();
  badge.comparisonMethod = comparison?.selectedValueType;
  badge.iconStyle = TrendIconStyle.DIFFERENCE;
  badge.calculationOriginIndex = 0;
  badge.valueEvaluationMethod = comparison?.valueEvaluationMethod;

  const configuration = new ChartConfiguration();
  configuration.chartType = DataObjectTypes.COMPARE;
  configuration.indicators = [badge];
  configuration.series = [{}];
  return configuration;
}

function generatorFor(dataObject: DataObjectRecord | null | undefined): MicroChartGenerator | null {
  switch (dataObject?.type) {
    case DataObjectTypes.CHART:
      // The data object itself serves as the configuration here, so its own settings reach the
      // generator.
      return MicroChartGenerator.initWithConfiguration(dataObject);
    case DataObjectTypes.COMPARE:
      return MicroChartGenerator.initWithConfiguration(comparisonConfiguration(dataObject));
    case DataObjectTypes.DATA_BARS:
    case DataObjectTypes.BAR: {
      const configuration = dataBarConfiguration();
      // Labels are formatted when the generator asks for them, with the field at the value's
      // index: index 1 uses `fields[1]`. Without such a field the formatter receives undefined.
      // The callback holds on to the data object, so later changes to its fields show in the
      // labels.
      configuration.labelFormatterCallback = (_series, index, value) =>
        NumberFormatter2.format(value, dataObject.fields?.[index]);
      return MicroChartGenerator.initWithConfiguration(configuration);
    }
    default:
      // A missing data object ends here too and is logged as null.
      logger.warn(`Unsupported micro chart type: ${dataObject?.type ?? null}`);
      return null;
  }
}

/** Makes the generators of a document's micro charts. The engine is not asked, so the promises have resolved already. */
export const MicroChartUtil = {
  /** A new generator for each column that can be drawn as a micro chart, by data object id. */
  getMicroChartConfigurations(
    _reportID: unknown,
    configuration: Partial<ConfigurationRecord>,
    _node?: unknown,
  ): JQuery.Promise<ById<MicroChartGenerator>> {
    const dataObjects = WidgetMetadata.GetDataObjectsById(configuration);
    // Without a prototype, looking up an id such as "constructor" finds nothing unless a column
    // put it there.
    const generators: ById<MicroChartGenerator> = Object.create(null);
    for (const { id } of configuration.columnDataObjects ?? []) {
      // A column whose id has no data object is skipped silently, whereas one of an unsupported
      // type is logged by `generatorFor` first. If an id occurs twice, the later generator
      // replaces the earlier.
      const generator = dataObjects[id] && generatorFor(dataObjects[id]);
      if (generator) generators[id] = generator;
    }
    return resolved(generators);
  },

  getMicroChartConfiguration(
    _reportID: unknown,
    dataObject: DataObjectRecord | null | undefined,
    _node?: unknown,
  ): JQuery.Promise<MicroChartGenerator | null> {
    // The result may be null, so callers have to check it even though the promise resolves.
    return resolved(generatorFor(dataObject));
  },

  /** Whether the micro chart is a bar whose length means something only among the rows of one level. */
  isBar({ type, chartType }: Pick<DataObjectRecord, 'type' | 'chartType'>): boolean {
    // The three bar types count whatever their `chartType` is. A CHART counts only as PIE_COMPARE,
    // so any other chart gives false.
    return BAR_TYPES.includes(type) || (type === DataObjectTypes.CHART && chartType === DocumentChartType.PIE_COMPARE);
  },
};
