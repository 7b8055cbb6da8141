import { range } from 'es-toolkit';
import type { DataRecord } from 'platform/engine-protocol/data';
import { readableText } from 'platform/labelled-link';
import { setProperties } from 'platform/set-properties';
import { URL } from 'qv/api/url';
import { CellData } from 'qv/collections/cell-data';
import { NO_VALUE } from 'qv/data/formatters/number-formatter';
import { PeliskDataTable } from 'qv/data/pelisk-data-table';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

export const KEY_COLUMN = 0;
export const VALUE_COLUMN = 1;

/** One row of a table block. */
export interface TableRow {
  key: string;
  cell: CellData;
  isNegative: boolean;
  /** Where a tap on the value leads, if that is safe. */
  link?: string;
}

/** The column by which the rows are sorted, and which way. */
export interface TableSort {
  column: typeof KEY_COLUMN | typeof VALUE_COLUMN;
  ascending: boolean;
}

export interface TableSource {
  data?: DataRecord | null;
  widgetMetadata?: WidgetMetadata;
  /** Each field is a row with one value; otherwise the first field holds the keys and the second the values. */
  fieldsAreRows: boolean;
  sort?: TableSort;
}

function rowAt(table: PeliskDataTable, row: number): TableRow {
  const value = table.getItemAt(row, VALUE_COLUMN);
  const { dataType } = table.getFormatAt(row, VALUE_COLUMN);
  const text = table.getFormattedItemAt(row, VALUE_COLUMN);
  const link = text && PkFieldType.isString(dataType) ? URL.URLWithContext(text, dataType) : undefined;
  const cell = new CellData(value, (link ? readableText(text) : text) || NO_VALUE);
  const isNegative = PkFieldType.isNegative(value, dataType, text);
  return { key: table.getFormattedItemAt(row, KEY_COLUMN), cell, isNegative, link };
}

/** The rows of a record, as they are to be shown. */
export function tableRows({ data, widgetMetadata, fieldsAreRows, sort }: TableSource): TableRow[] {
  const table = setProperties(new PeliskDataTable(data), { widgetMetadata });
  if (fieldsAreRows) table.fieldsAre = PeliskDataTable.ORIENTATION_ROWS;
  if (table.numCols <= VALUE_COLUMN) return [];
  if (sort) {
    table.sortIndex = sort.column;
    table.sortOrder = sort.ascending ? 'ASCENDING' : 'DESCENDING';
  }
  // Where the fields are columns, the first row holds their names.
  return range(fieldsAreRows ? 0 : 1, table.numRows).map((row) => rowAt(table, row));
}

/** The scale of the rows' bars, which always includes 0. */
export function barRange(rows: readonly TableRow[]): { minimum: number; maximum: number } {
  const values = rows.map(({ cell }) => Number(cell.v) || 0);
  return {
    minimum: values.reduce((least, value) => Math.min(least, value), 0),
    maximum: values.reduce((most, value) => Math.max(most, value), 0),
  };
}
