/*
 * Shows the first cell of a table record as plain text, and marks the element for greedy pointer
 * events only while it is selected and its text overflows.
 */
import { BlockContentBase } from 'qv/veveravod/client/blocks/block-content-base';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';

/** A paragraph. One that is too long for its block scrolls while the block is selected. */
export class TextContent extends BlockContentBase {
  private selected = false;

  constructor() {
    super({ classes: 'body-content-wrapper block-text' });
  }

  override get isSelected(): boolean {
    return this.selected;
  }

  override set isSelected(selected: boolean) {
    this.selected = selected;
    this.invalidateLayout();
  }

  override layout(): void {
    super.layout();
    const { el } = this;
    // Depends on both the selection and the measured height, so the isSelected setter and new data
    // each invalidate the layout to have it decided again.
    el.classList.toggle('greedy-pointer-events', this.selected && el.scrollHeight > el.clientHeight);
  }

  protected override dataProviderHydrated(): void {
    const record = this.data?.dataProvider.data;
    this.$el.text(record instanceof DoTableData ? (record.dataByRow[0]?.[0] ?? '') : '');
    this.invalidateLayout();
  }
}
