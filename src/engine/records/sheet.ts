import type { DataObject } from 'engine/model/data-objects';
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
  const fields = columns.map(({ definition, values }): FieldRecord => {
    const field = { ...definition, type: definition.dataType, values: values.slice(offset, offset + limit) };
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
export function rowOrder({ values }: SheetColumn, order: SortOrderName): number[] {
  return sortedBy([...values.keys()], (row) => values[row], order);
}

/** The given rows of the columns, in the given order. */
export function pickRows(columns: readonly SheetColumn[], rows: readonly number[]): SheetColumn[] {
  return columns.map(({ definition, values }) => ({ definition, values: rows.map((row) => values[row]) }));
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

/** Every number that the scale of a sheet's chart must reach: its values, and the sums that its type draws. */
export function drawnValues({ description: { chartType } }: DataObject, sheet: Sheet): FieldValue[] {
  const columns = sheet.children?.flatMap((child) => child.columns) ?? sheet.columns;
  const series = columns.filter(({ definition }) => !isText(definition.dataType)).map(({ values }) => values);
  const [first = []] = series;
  const values = series.flat();
  switch (chartType) {
    case 'STACKED_COLUMN':
    case 'VERTICAL_STACKED_BAR_CHART':
      return values.concat(first.flatMap((_, row) => stackEnds(series.map((stacked) => stacked[row]))));
    case 'PIE_CHART':
    case 'PIE_COMPARE':
      return values.concat(stackEnds(first));
    case 'WATERFALL_CHART':
      return values.concat(runningTotals(first));
    default:
      return values;
  }
}

/** How far a stack reaches below and above zero. */
function stackEnds(values: readonly FieldValue[]): number[] {
  const ends = [0, 0];
  for (const value of values) if (typeof value === 'number') ends[value < 0 ? 0 : 1] += value;
  return ends;
}

function runningTotals(values: readonly FieldValue[]): number[] {
  let total = 0;
  return values.map((value) => {
    total += Number(value);
    return total;
  });
}
