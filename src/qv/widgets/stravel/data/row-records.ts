import type { DataRecord } from 'platform/engine-protocol/data';
import { DocumentChartType } from 'qv/charts/chart-type';
import { isPending } from 'qv/collections/list';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PkData } from 'qv/pelisk/pk-data';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import { DoMicroChartData } from 'qv/veveravod/client/dto/do-micro-chart-data';
import { DoSingleValueData } from 'qv/veveravod/client/dto/do-single-value-data';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import type { ColumnObject } from 'qv/widgets/stravel/data/stravel-columns-collection';
import type { CellValue } from 'qv/widgets/stravel/pixi/single-value-cell';

/** A node keeps what this transformer makes of its records, so a row that comes back costs nothing. */
export const TRANSFORMER_ID = 'stravelRow';

/** What a row shows of one data object. Null where the engine has nothing. */
export type RowRecord = DoMicroChartData | DoTableData | DoSingleValueData | null;

function toRowRecord(record: DataRecord | undefined, id: string, metadata: WidgetMetadata): RowRecord {
  if (!record) return null;
  const { type, chartType } = metadata.dataObjects[id] ?? {};
  const source = [new PkData(record), metadata.fields, metadata.fieldFormats] as const;
  switch (type) {
    case DataObjectTypes.CHART:
    case DataObjectTypes.DATA_BARS:
    case DataObjectTypes.BAR: {
      const series = DoChartData.initWithPeliskData(...source, chartType).seriesData;
      // The series of a scatter or bubble chart have fields of their own: labels, x, y and size.
      const fields = record.children?.map((child) => child.fields[2]) ?? record.fields;
      if (chartType !== DocumentChartType.PIE_COMPARE) return new DoMicroChartData(fields, series);
      return new DoMicroChartData(fields, series.slice(0, 1), Number(series[1]?.[0] ?? Number.NaN));
    }
    case DataObjectTypes.COMPARE:
      return new DoMicroChartData(record.fields, DoComparisonData.initWithPeliskData(...source).source);
    case DataObjectTypes.TABLE:
      return DoTableData.initWithPeliskData(...source);
    default:
      return DoSingleValueData.initWithPeliskData(...source);
  }
}

/** Hands `use` the node's record for a column: in this turn when the node holds it. A failed request gives null. */
export function withRowRecord(
  node: OrlaniDataNode,
  column: ColumnObject,
  metadata: WidgetMetadata,
  use: (record: RowRecord) => void,
): void {
  node.transformers[TRANSFORMER_ID] ??= (record, id) => toRowRecord(record, id, metadata);
  const answer = node.getData<RowRecord>(column.id, TRANSFORMER_ID);
  if (isPending(answer)) answer.done(use).fail(() => use(null));
  else use(answer);
}

/** The one value that a text column shows of a record. */
export function cellValueOf(record: RowRecord, { tableIndex = 0 }: ColumnObject): CellValue {
  if (record instanceof DoSingleValueData) return { value: record.value, format: record.fieldFormats[0] };
  if (!(record instanceof DoTableData)) return { value: null };
  const byField = record.numberOfColumns > record.numberOfRows ? record.dataByCol : record.dataByRow;
  return { value: byField[tableIndex]?.[0] ?? null, format: record.fieldFormats[tableIndex] };
}
