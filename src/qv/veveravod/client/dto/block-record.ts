/*
 * Turns loaded data into the kind of record that the configuration's type calls for. Charts and
 * comparisons are then relabelled with the configuration's titles, while single values, texts and
 * tables keep the record as initWithPeliskData built it.
 */
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { DocumentChartType } from 'qv/charts/chart-type';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { PkData } from 'qv/pelisk/pk-data';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import type { FieldFormatsById, FieldsById } from 'qv/veveravod/client/dto/do-data';
import { DoSingleValueData } from 'qv/veveravod/client/dto/do-single-value-data';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';

export type BlockRecord = DoChartData | DoComparisonData | DoSingleValueData | DoTableData;

type Source = [data: PkData, fieldsById: FieldsById, formatsById: FieldFormatsById];

function buildChart(config: DataObjectRecord, source: Source): DoChartData {
  const { chartType, series, categoryAxis, valueAxis, secondaryValueAxis, bubbles } = config;
  const record = DoChartData.initWithPeliskData(...source, chartType);
  if (chartType === DocumentChartType.BUBBLE_CHART) {
    // These follow the order of the values within a point, x first. An axis without a title puts
    // undefined here; the field's own label is not kept as a fallback.
    record.fieldLabels = [secondaryValueAxis?.title, valueAxis?.title, bubbles?.title];
  } else if (chartType === DocumentChartType.SCATTER_CHART) {
    record.fieldLabels = [secondaryValueAxis?.title, valueAxis?.title];
  } else {
    // Overwrites the first two labels in place and leaves later ones alone: of four labels, the
    // third and fourth stay.
    record.fieldLabels.splice(0, 2, categoryAxis?.title, valueAxis?.title);
  }
  // Cuts series beyond the configured ones: with three loaded and two configured, the first two
  // remain. An empty list leaves none, a missing one keeps all.
  if (series) record.seriesData = record.seriesData.slice(0, series.length);
  return record;
}

function buildComparison({ comparison }: DataObjectRecord, source: Source): DoComparisonData {
  const record = DoComparisonData.initWithPeliskData(...source);
  const [baseLabel, targetLabel] = record.fieldLabels;
  // An empty title falls back to the field's own label just as a missing one does, hence || and
  // not ??.
  record.fieldLabels = [comparison?.base?.title || baseLabel, comparison?.target?.title || targetLabel];
  return record;
}

/** The record that a block of this configuration shows, labelled as the configuration asks; null for other types. */
export function buildBlockRecord(config: DataObjectRecord, ...source: Source): BlockRecord | null {
  switch (config.type) {
    case DataObjectTypes.CHART:
    case DataObjectTypes.DATA_BARS:
      return buildChart(config, source);
    case DataObjectTypes.COMPARE:
      return buildComparison(config, source);
    case DataObjectTypes.SINGLE_VALUE:
      return DoSingleValueData.initWithPeliskData(...source);
    case DataObjectTypes.TEXT:
    case DataObjectTypes.TABLE:
      return DoTableData.initWithPeliskData(...source);
    default:
      return null;
  }
}
