/*
 * Presents a record of fields as a grid of cells, where position 0 along a field is its name and
 * its values follow. Callers read cells by grid position, raw or formatted, or by data position,
 * which adds the header counts and then takes the same path. Sorting leaves the record untouched:
 * it builds a map of positions, and cell and format lookups go through it. New data, a new sort
 * index or a new sort order each bring the map up to date, while the header counts are worked out
 * on reading unless they were set.
 */
import { range } from 'es-toolkit';
import type { FieldRecord, FieldValue } from 'platform/engine-protocol/data';
import type { SortOrderName } from 'platform/engine-protocol/state';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { compareNames } from 'qv/utils/compare-names';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

type TableField = Partial<FieldRecord> & { values: FieldValue[]; fieldFormat?: FieldFormat | null };
type TableRecord = { fields: TableField[] };

function compare(x: string | number, y: string | number): number {
  // Only two numbers are compared by size; a mixed pair is compared as text, so a missing value
  // among texts takes part as "0".
  return typeof x === 'number' && typeof y === 'number' ? x - y : compareNames(String(x), String(y));
}

/** The indices of the values in sorted order. Equal values come later-first, and a missing one sorts as 0. */
function sortedIndices(values: readonly FieldValue[], order: SortOrderName): number[] {
  const direction = order === 'ASCENDING' ? 1 : -1;
  // The tie-break stands outside `direction`, so it is the same in both orders: [3, 1, 3] gives
  // [1, 2, 0] ascending and [2, 0, 1] descending.
  return range(values.length).sort((a, b) => direction * compare(values[a] ?? 0, values[b] ?? 0) || b - a);
}

/** An engine record as a table with headers, whose fields are either its columns or its rows. */
export class PeliskDataTable {
  static readonly ORIENTATION_ROWS = 'ROWS';
  static readonly ORIENTATION_COLUMNS = 'COLUMNS';

  readonly isFormattedData = false;
  /**
   * Decides how the same record is read, as does each count and lookup below; changing it alters
   * no stored field.
   */
  fieldsAre: 'ROWS' | 'COLUMNS' = PeliskDataTable.ORIENTATION_COLUMNS;
  widgetMetadata?: WidgetMetadata;
  private record?: TableRecord | null;
  /**
   * A count stays absent until it is set, and a set count of 0 holds, because the getters fall
   * back only on a missing one.
   */
  private headerCounts: { rows?: number; columns?: number } = {};
  private sort: { index?: number | null; order?: SortOrderName | null } = {};
  /** For each sorted position, the position in the record. */
  private sortMap: number[] = [];

  constructor(data?: TableRecord | null) {
    this.record = data;
  }

  get data(): TableRecord | null | undefined {
    return this.record;
  }

  /** Forgets header counts that were set, and keeps the sort. */
  set data(record: TableRecord | null | undefined) {
    this.record = record;
    this.headerCounts = {};
    // Must be cleared before sorting again, because `applySort` leaves the map alone when it lacks
    // a field or an order, and the old positions would then be applied to the new record.
    this.sortMap = [];
    this.applySort();
  }

  /** The field whose values give the order; a record of one field needs none. */
  get sortIndex(): number | null | undefined {
    return this.sort.index;
  }

  set sortIndex(index: number | null | undefined) {
    this.sort.index = index;
    this.applySort();
  }

  get sortOrder(): SortOrderName | null | undefined {
    return this.sort.order;
  }

  set sortOrder(order: SortOrderName | null | undefined) {
    this.sort.order = order;
    this.applySort();
  }

  get numRows(): number {
    return this.fieldsAreRows ? this.fields.length : this.cellsPerField;
  }

  get numCols(): number {
    return this.fieldsAreRows ? this.cellsPerField : this.fields.length;
  }

  get numRowHeaders(): number {
    return this.headerCounts.rows ?? this.impliedHeaders(this.fieldsAreRows);
  }

  set numRowHeaders(count: number) {
    this.headerCounts.rows = count;
  }

  get numColHeaders(): number {
    return this.headerCounts.columns ?? this.impliedHeaders(!this.fieldsAreRows);
  }

  set numColHeaders(count: number) {
    this.headerCounts.columns = count;
  }

  get numRowsData(): number {
    return this.numRows - this.numColHeaders;
  }

  get numColsData(): number {
    return this.numCols - this.numRowHeaders;
  }

  /** The raw cell, header cells included. */
  getItemAt(row: number, column: number): FieldValue {
    const field = this.fieldAt(row, column, 'ColumnRow');
    const position = this.fieldsAreRows ? column : row;
    // The name has no place in `values`, so later positions are shifted down by one. With columns
    // and a sort map of [1, 2, 0], row 1 reads `values[1]` and row 3 reads `values[0]`.
    if (position === 0) return this.nameOf(field);
    return field.values[this.fieldsAreRows ? position - 1 : this.unsorted(position - 1)];
  }

  getFormatAt(row: number, column: number): FieldFormat {
    const field = this.fieldAt(row, column, 'Column');
    // When fields are columns, each row may belong to a measure of its own, whose format wins over
    // the field's. The row goes through the sort map so that the format stays with its value.
    const measureId = this.fieldsAreRows ? undefined : field.measureIds?.[this.unsorted(row - 1)];
    const ofMeasure = this.widgetMetadata?.fieldFormats[measureId ?? ''];
    if (ofMeasure) return ofMeasure;
    const definition = this.fieldsAreRows ? this.definitionOf(field) : undefined;
    return field.fieldFormat ?? new FieldFormat({ ...field, dataType: definition?.dataType ?? field.dataType });
  }

  getFormattedItemAt(row: number, column: number): string {
    const item = this.getItemAt(row, column);
    const format = this.getFormatAt(row, column);
    // A name is shown as it is even in a numeric field, since the number formatter is meant for
    // the values.
    const isName = (this.fieldsAreRows ? column : row) === 0;
    return isName || PkFieldType.isString(format.dataType) ? String(item ?? '') : NumberFormatter2.format(item, format);
  }

  /** Counted from the first cell that is no header. */
  getDataAt(row: number, column: number): FieldValue {
    // With one header each way, data cell (0, 0) is grid cell (1, 1).
    return this.getItemAt(row + this.numColHeaders, column + this.numRowHeaders);
  }

  getFormattedDataAt(row: number, column: number): string {
    return this.getFormattedItemAt(row + this.numColHeaders, column + this.numRowHeaders);
  }

  getRowHeaders(row: number): FieldValue[] {
    return range(this.numRowHeaders).map((column) => this.getItemAt(row, column));
  }

  getColumnHeaders(column: number): FieldValue[] {
    return range(this.numColHeaders).map((row) => this.getItemAt(row, column));
  }

  private get fields(): TableField[] {
    return this.record?.fields ?? [];
  }

  private get fieldsAreRows(): boolean {
    return this.fieldsAre === PeliskDataTable.ORIENTATION_ROWS;
  }

  /** A field's name, then its values. */
  private get cellsPerField(): number {
    // The first field speaks for all, so fields are expected to be equally long; three values make
    // four cells.
    return this.fields.length > 0 ? this.fields[0].values.length + 1 : 0;
  }

  /** The fields' names are always a header; across them, a leading text field is one. */
  private impliedHeaders(holdsNames: boolean): number {
    // With columns, a leading text field and a numeric one of three values each give one header
    // row and one header column, leaving 3 by 1 data cells. An empty record has no headers.
    return this.fields.length > 0 && (holdsNames || PkFieldType.isString(this.fields[0].dataType)) ? 1 : 0;
  }

  private applySort(): void {
    const { index, order } = this.sort;
    const field = typeof index === 'number' || this.fields.length === 1 ? this.fields[index ?? 0] : undefined;
    // Ranks, where the field has them, decide the order in place of the values.
    if (field && order) this.sortMap = sortedIndices(field.ranks ?? field.values, order);
  }

  private unsorted(position: number): number {
    // Without a map entry a position stands for itself, which is how an unsorted table is read.
    return this.sortMap[position] ?? position;
  }

  private fieldAt(row: number, column: number, columnWord: string): TableField {
    if (!this.record) throw new Error('Invalid fetch. No data');
    if (row < 0 || row >= this.numRows) {
      throw new Error(`Invalid fetch. Row ${row} out of bounds. Total rows: ${this.numRows}`);
    }
    if (column < 0 || column >= this.numCols) {
      throw new Error(`Invalid fetch. ${columnWord} ${column} out of bounds. Total columns: ${this.numCols}`);
    }
    return this.fields[this.fieldsAreRows ? this.unsorted(row) : column];
  }

  private definitionOf({ id }: TableField) {
    return id === undefined ? undefined : this.widgetMetadata?.fields[id];
  }

  private nameOf(field: TableField): string {
    // An empty name counts as missing and is looked up by the field's id; an id that the metadata
    // does not know gives an empty text.
    if (field.name) return field.name;
    if (!this.widgetMetadata) throw new Error('Cannot read field name without WidgetMetadata');
    return this.definitionOf(field)?.name ?? '';
  }
}
