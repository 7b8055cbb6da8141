import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import type { Template } from 'qv/core/template';
import { TableView2 } from 'qv/ui/table-view2';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { ViewDataRenderer } from 'qv/ui/view-data-renderer';

export interface RowTableOptions<Row> {
  rowHeight: number;
  /** Renders a row's content; by default its `label` and `detailLabel` are shown. */
  rowTemplate?: Template;
  /** Sets whatever else a row's cell shows. Cells are reused, so it must set each thing for every row. */
  decorate?: (cell: TableViewCell2, row: Row) => void;
}

/** A table that fills its screen with one plain list of rows. */
export class RowTable<Row extends object> extends TableView2 {
  private shownRows: readonly Row[] = [];

  constructor({ rowHeight, rowTemplate, decorate }: RowTableOptions<Row>) {
    super({ contentTagName: 'ul', scrollStyle: 'ELASTIC', width: '100%', height: '100%' });
    this.rowHeight = rowHeight;
    this.sectionHeaderHeight = 0;
    if (rowTemplate) {
      this.dataRenderer = {
        newInstance: () =>
          setProperties(new TableViewCell2(), { contentView: new ViewDataRenderer({ tmpl: rowTemplate }) }),
      };
    }
    this.applyFunction = (cell: TableViewCell2, _path, row: Row) => {
      cell.data = row;
      decorate?.(cell, row);
    };
  }

  get rows(): readonly Row[] {
    return this.shownRows;
  }

  set rows(rows: readonly Row[]) {
    this.shownRows = rows;
    this.collection = setProperties(new Tree(), { source: { children: [{ children: rows }] } });
  }

  /** Listens to taps on rows that lead on. A cell reports its arrow apart, but to the user it is part of the row. */
  onOpen(listener: (row: Row, index: number) => void): this {
    return this.onRow(TableViewEvent.CELL_TAPPED, listener).onRow(TableViewEvent.ACCESSORY_TAPPED, listener);
  }

  /** Listens to one of the table's row events. */
  onRow(type: string, listener: (row: Row, index: number) => void): this {
    this.on<[path: readonly number[]]>(type, (_event, [, index]) => listener(this.shownRows[index], index));
    return this;
  }
}
