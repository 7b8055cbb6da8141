import { OptionScreen } from 'qv/ui/screens/option-screen';
import { RowTable, type RowTableOptions } from 'qv/ui/screens/row-table';

/** A screen around one list of rows, which is laid out with it and goes with its element. */
export class RowScreen<Row extends object> extends OptionScreen {
  protected table?: RowTable<Row>;
  /** The bar's button that turns the edit mode on and off, on a screen that has one. */
  protected $editButton?: JQuery;

  override onDestroyView(): void {
    this.table = undefined;
    super.onDestroyView();
  }

  /** For `onCreateView`, which then puts the table's element in its place. */
  protected ownTable(options: RowTableOptions<Row>): RowTable<Row> {
    this.table = this.own(new RowTable(options));
    return this.table;
  }

  protected toggleEditing(): void {
    this.setEditing(!this.table?.editing);
  }

  protected setEditing(editing: boolean): void {
    if (this.table) this.table.editing = editing;
    this.$editButton?.attr('aria-pressed', String(editing));
  }

  /** With nothing left to edit, the mode ends and cannot be turned on. */
  protected setEditable(isEditable: boolean): void {
    if (!isEditable) this.setEditing(false);
    this.$editButton?.prop('disabled', !isEditable);
  }
}
