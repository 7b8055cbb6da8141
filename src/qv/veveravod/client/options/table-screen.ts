import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import { OptionScreen } from 'qv/veveravod/client/options/option-screen';
import { RowTable, type RowTableOptions } from 'qv/veveravod/client/row-table';

/** An option screen that is one list. Its rows are made again whenever it is about to appear. */
export abstract class TableScreen<Row extends object> extends OptionScreen {
  protected table?: RowTable<Row>;

  constructor(options?: ViewControllerOptions) {
    super(options);
    this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.showRows());
  }

  protected abstract get rows(): readonly Row[];

  override onDestroyView(): void {
    this.table = undefined;
    super.onDestroyView();
  }

  /** For `onCreateView`: fills the element with the list. */
  protected createTable(options: RowTableOptions<Row>, header?: View2): RowTable<Row> {
    const table = this.own(new RowTable(options));
    table.transition = false;
    table.header = header;
    this.table = table;
    this.$el.addClass('option-screen').append(table.el);
    this.showRows();
    return table;
  }

  protected showRows(): void {
    if (this.table) this.table.rows = this.rows;
  }
}
