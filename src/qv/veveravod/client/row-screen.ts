import { ViewController } from 'qv/ui/view-controller';
import type { RowTable } from 'qv/veveravod/client/row-table';

/** A screen around one list of rows. `onCreateView` makes the table, which is then laid out and goes with the view. */
export class RowScreen<Row extends object> extends ViewController {
  protected table?: RowTable<Row>;

  override layout(): void {
    super.layout();
    this.table?.layout();
  }

  override onDestroyView(): void {
    this.table?.destroy();
    this.table = undefined;
    super.onDestroyView();
  }
}
