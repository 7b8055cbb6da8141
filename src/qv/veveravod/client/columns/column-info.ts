import type { DataObjectRecord } from 'platform/engine-protocol/configuration';

/** One column of a grid, or one member of a column group. Its own fields are its stored form. */
export class ColumnInfo {
  /** The visibility has changed since it was first given. */
  dirty = false;
  declare title?: string;
  declare _isVisible?: boolean;
  declare position?: number;
  declare object?: DataObjectRecord;
  declare isSubcolumn?: boolean;
  /** Only a group has these. */
  declare subcolumns?: ColumnInfo[];

  get isVisible(): boolean | undefined {
    return this._isVisible;
  }

  set isVisible(visible: boolean | undefined) {
    if (visible === this._isVisible) return;
    if (typeof this._isVisible === 'boolean') this.dirty = true;
    this._isVisible = visible;
  }
}
