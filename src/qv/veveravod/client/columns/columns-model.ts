import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { getString } from 'qv/utils/localization-string-handler';
import { ColumnInfo } from 'qv/veveravod/client/columns/column-info';

/** A column as a view describes it, or as a bookmark stores it. */
export type ColumnEntry = Partial<Omit<ColumnInfo, 'subcolumns'>> & { subcolumns?: readonly ColumnEntry[] };

function toColumn(entry: ColumnEntry, isSubcolumn: boolean): ColumnInfo {
  const { title, isVisible = entry._isVisible, position, object } = entry;
  return setProperties(new ColumnInfo(), { title, isVisible, position, object, isSubcolumn });
}

function cloneColumn(column: ColumnInfo): ColumnInfo {
  const clone = toColumn(column, Boolean(column.isSubcolumn));
  if (column.object) clone.object = { ...column.object };
  if (column.subcolumns) clone.subcolumns = column.subcolumns.map(cloneColumn);
  return clone;
}

function titleOf({ title, subcolumns }: ColumnInfo): string {
  if (title) return title;
  return subcolumns?.length === 1
    ? (subcolumns[0].title ?? '')
    : `(${getString('veveravod_client.Unnamed Column Group')})`;
}

const isVisible = (column: ColumnInfo) => column.isVisible;

/** Which columns a grid shows, and in what order. Its own fields are its stored form. */
export class ColumnsModel {
  _columns: ColumnInfo[] = [];
  /** Set by every reordering and every change of several columns at once. */
  modified = false;

  constructor({ columns = [] }: { columns?: readonly ColumnEntry[] } = {}) {
    for (const entry of columns) this.addColumnObject(entry, true);
  }

  get columns(): ColumnInfo[] {
    return this._columns;
  }

  set columns(columns: ColumnInfo[]) {
    this._columns = columns;
  }

  /** What the grid draws: a group stands for its visible members. */
  get visibleColumnObjects(): DataObjectRecord[] {
    return this._columns
      .filter(isVisible)
      .flatMap((column) => column.subcolumns?.filter(isVisible) ?? [column])
      .flatMap(({ object }) => object ?? []);
  }

  /** Without `withSubcolumns`, the entry's subcolumns must be `ColumnInfo`s already, and are taken as they are. */
  addColumnObject(entry: ColumnEntry, withSubcolumns = false): void {
    const column = toColumn(entry, false);
    if (withSubcolumns) for (const member of entry.subcolumns ?? []) this.addSubcolumnObject(member, column);
    else if (entry.subcolumns) Object.assign(column, { subcolumns: entry.subcolumns });
    this.addColumnInfo(column);
  }

  addSubcolumnObject(entry: ColumnEntry, parent: ColumnInfo): ColumnInfo {
    const subcolumn = toColumn(entry, true);
    this.addSubColumnInfo(subcolumn, parent);
    return subcolumn;
  }

  addColumnInfo(column: ColumnInfo): void {
    this._columns.push(column);
  }

  addSubColumnInfo(subcolumn: ColumnInfo, parent: ColumnInfo): void {
    parent.subcolumns ??= [];
    parent.subcolumns.push(subcolumn);
  }

  columnAtIndex(index: number): ColumnInfo | undefined {
    return this._columns[index];
  }

  /** Both positions count visible columns only. */
  reorderColumn(from: number, to: number): void {
    const indices = this.visibleColumnsIndex().map(Number);
    this._columns.splice(indices[to], 0, ...this._columns.splice(indices[from], 1));
    this.modified = true;
  }

  /** The indices are texts, as the values of a choice list are. */
  visibleColumnsIndex(): string[] {
    return this._columns.flatMap((column, index) => (column.isVisible ? String(index) : []));
  }

  /** Only the columns whose visibility changes become dirty. */
  setVisibleColumns(indices: readonly (string | number)[]): void {
    const shown = new Set(indices.map(Number));
    for (const [index, column] of this._columns.entries()) column.isVisible = shown.has(index);
    this.modified = true;
  }

  setAllNonVisible(): void {
    this.setAll(false);
  }

  setAllVisible(): void {
    this.setAll(true);
  }

  columnsTitles(all = true): string[] {
    return (all ? this._columns : this._columns.filter(isVisible)).map(titleOf);
  }

  visibleColumnsTitles(): string[] {
    return this.columnsTitles(false);
  }

  clone(): ColumnsModel {
    return setProperties(new ColumnsModel(), { columns: this._columns.map(cloneColumn), modified: this.modified });
  }

  private setAll(visible: boolean): void {
    for (const column of this._columns) column.isVisible = visible;
    this.modified = true;
  }
}
