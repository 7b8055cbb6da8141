import { OptionScreen } from 'qv/ui/screens/option-screen';
import { RowTable, type RowTableOptions } from 'qv/ui/screens/row-table';

/** A screen around one list of rows, which is laid out with it and goes with its element. */
export class RowScreen<Row extends object> extends OptionScreen {
  protected table?: RowTable<Row>;

  override onDestroyView(): void {
    this.table = undefined;
    super.onDestroyView();
  }

  /** For `onCreateView`, which then puts the table's element in its place. */
  protected ownTable(options: RowTableOptions<Row>): RowTable<Row> {
    this.table = this.own(new RowTable(options));
    return this.table;
  }
}
