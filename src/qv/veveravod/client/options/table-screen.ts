import 'css/options/option-screens.css';
import { RowScreen } from 'qv/ui/screens/row-screen';
import type { RowTable, RowTableOptions } from 'qv/ui/screens/row-table';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';

/** An option screen that is one list. Its rows are made again whenever it is about to appear. */
export abstract class TableScreen<Row extends object> extends RowScreen<Row> {
  constructor(options?: ViewControllerOptions) {
    super(options);
    this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.showRows());
  }

  protected abstract get rows(): readonly Row[];

  /** For `onCreateView`: fills the element with the list. */
  protected createTable(options: RowTableOptions<Row>, header?: View2): RowTable<Row> {
    const table = this.ownTable(options);
    table.transition = false;
    table.header = header;
    this.$el.addClass('option-screen').append(table.el);
    this.showRows();
    return table;
  }

  protected showRows(): void {
    if (this.table) this.table.rows = this.rows;
  }
}
