import { sortedBy } from 'engine/table/dimension';
import { isText } from 'engine/table/table';
import type {
  DataObjectRequest,
  DataRecord,
  FieldDefinition,
  FieldRecord,
  FieldValue,
  ValueRange,
} from 'platform/engine-protocol/data';
import type { SortOrderName } from 'platform/engine-protocol/state';

export interface SheetColumn {
  definition: FieldDefinition;
  values: readonly FieldValue[];
  /** The field of each value, where the rows are measures. */
  measureIds?: readonly string[];
  /** What the labels of dates and numbers are sorted by. */
  ranks?: readonly number[];
}

/** All rows of a data object at a node: what is cached, and from which the asked pages are cut. */
export interface Sheet {
  title: string;
  columns: readonly SheetColumn[];
  children?: readonly Sheet[];
}

/** The asked page of a sheet, as a record that shares no list with it. */
export function toRecord({ title, columns, children }: Sheet, request: DataObjectRequest): DataRecord {
  const { offset = 0, limit = Number.POSITIVE_INFINITY } = request;
  const fields = columns.map(({ definition, values, measureIds, ranks }): FieldRecord => {
    const field: FieldRecord = {
      ...definition,
      type: definition.dataType,
      values: values.slice(offset, offset + limit),
    };
    if (measureIds) field.measureIds = measureIds.slice(offset, offset + limit);
    if (ranks) field.ranks = ranks.slice(offset, offset + limit);
    return request.extrema && !isText(definition.dataType) ? { ...field, ...rangeOf(values) } : field;
  });
  const record: DataRecord = { title, fields };
  if (children) record.children = children.map((child) => toRecord(child, request));
  if (request.maxValuesLength) record.maxValuesLength = rowCountOf(children?.flatMap((c) => c.columns) ?? columns);
  return record;
}

function rowCountOf(columns: readonly SheetColumn[]): number {
  return columns.reduce((most, { values }) => Math.max(most, values.length), 0);
}

/** The row numbers of a column in the order of its values. */
export function rowOrder({ values, ranks }: SheetColumn, order: SortOrderName): number[] {
  const keys = ranks ?? values;
  return sortedBy([...keys.keys()], (row) => keys[row], order);
}

/** The given rows of the columns, in the given order. */
export function pickRows(columns: readonly SheetColumn[], rows: readonly number[]): SheetColumn[] {
  return columns.map(({ definition, values, measureIds, ranks }) => ({
    definition,
    values: rows.map((row) => values[row]),
    measureIds: measureIds && rows.map((row) => measureIds[row]),
    ranks: ranks && rows.map((row) => ranks[row]),
  }));
}

/** The range of the numbers among some values; 0 to 0 when there are none. */
export function rangeOf(values: Iterable<FieldValue>): ValueRange {
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  for (const value of values) {
    if (typeof value !== 'number') continue;
    if (value < min) min = value;
    if (value > max) max = value;
  }
  return min <= max ? { min, max } : { min: 0, max: 0 };
}
