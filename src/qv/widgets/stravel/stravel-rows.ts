/*
 * Keeps the columns in view, the sideways offset and the opacity the same on every visible row of
 * the grid's body. Column changes, the frames of the fade and the pane's own passes all end in
 * `updateRows`, which works out the columns once and hands them to the rows through `updateRow`.
 * The pane is given a horizontal position of 0, and the real one is held here until the rows shift
 * their cells by it.
 */
import { Easing, Tween } from '@tweenjs/tween.js';
import { startTween } from 'platform/tweens';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { CollectionEvent } from 'qv/events/collection-event';
import { Rectangle } from 'qv/geom/rectangle';
import { ColumnLayout } from 'qv/ui/layouts/column-layout';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { snapToPixel } from 'qv/utils/pixi-util';
import { followColumns } from 'qv/widgets/stravel/layouts/column-headers-layout';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { requireOptions } from 'qv/widgets/stravel/require-options';
import { RowPane, type RowPaneOptions } from 'qv/widgets/stravel/row-pane';
import { StravelRow, type StravelRowOptions } from 'qv/widgets/stravel/stravel-row';

export interface StravelRowsOptions extends RowPaneOptions, StravelRowOptions {
  viewType: string;
}

const DOWNGRADED_ALPHA = 0.4;
const NO_COLUMNS: readonly LayoutAttributes[] = [];

/** The body of the grid. The pane scrolls vertically, and each row moves its cells sideways. */
export class StravelRows extends RowPane<StravelRow> {
  /** Where the cells stand in every row. */
  readonly columnLayout: ColumnLayout;

  /** Stays the same list while the same columns are in view. */
  private columnsInView = NO_COLUMNS;
  private columnScrollPosition = 0;
  private isDowngraded = false;
  /**
   * The fade writes into this object: `rows` is the opacity of the whole pane, `cells` that of the
   * content in each row.
   */
  private readonly look = { rows: 1, cells: 1 };
  private fade?: Tween<typeof this.look>;

  constructor(private readonly options: StravelRowsOptions) {
    requireOptions(options, 'microChartConfigurations', 'renderer', 'columns', 'widgetMetadata', 'depthSource');
    super(options);
    this.columnLayout = followColumns(new ColumnLayout(), options.columns);
    options.columns.on(CollectionEvent.COLLECTION_CHANGE, this.onColumnsChange, this);
  }

  /** At low quality the rows are faded and empty, which keeps a fling fluid on a slow device. */
  get downgrade(): boolean {
    return this.isDowngraded;
  }

  set downgrade(value: boolean) {
    if (value === this.isDowngraded) return;
    this.isDowngraded = value;
    // Cells go to 0 in both directions. A downgrade leaves them there, as its tween names `rows`
    // alone; an upgrade brings them from 0 to 1 while the rows go from 0.4, or wherever an
    // unfinished fade stood, to 1.
    this.look.cells = 0;
    this.fade?.stop();
    const fade = value
      ? new Tween(this.look).to({ rows: DOWNGRADED_ALPHA }, StravelStyles.DOWNGRADE_DURATION)
      : new Tween(this.look).to({ rows: 1, cells: 1 }, StravelStyles.UPGRADE_DURATION);
    this.fade = startTween(fade.easing(Easing.Quintic.Out).onUpdate(() => this.updateRows()));
    this.updateRows();
  }

  override scrollTo(x: number, y: number): void {
    this.columnScrollPosition = x;
    super.scrollTo(0, y);
  }

  override destroy(): this {
    this.fade?.stop();
    this.options.columns.off(CollectionEvent.COLLECTION_CHANGE, this.onColumnsChange, this);
    this.columnLayout.destroy();
    return super.destroy();
  }

  protected override afterPass(): void {
    super.afterPass();
    this.updateRows();
  }

  protected createItem(isSticky: boolean): StravelRow {
    if (this.options.viewType !== ViewType.STRAVEL) return new StravelRow(this.options, StravelRow.TYPE_STRIPED);
    return new StravelRow(this.options, isSticky ? StravelRow.TYPE_STICKY : StravelRow.TYPE_ROW);
  }

  protected fill(row: StravelRow, node: OrlaniDataNode, index: number): void {
    row.showNode(node, index);
    this.updateRow(row);
    row.validate();
  }

  private get rows(): StravelRow[] {
    return this.rendererProvider.renderers.filter((row) => row instanceof StravelRow);
  }

  private updateRows(): void {
    if (this.blockRender || this.destroyed) return;
    const slots = this.columnLayout.getItemsInView(
      new Rectangle({ x: this.columnScrollPosition, width: this.pixelWidth }),
    );
    const known = this.columnsInView;
    // The slots are taken to be neighbours, so the same count and the same first column mean the
    // same list. Moving from columns 2–6 to 3–7 keeps the count at five but changes the first, and
    // the new list is taken.
    if (slots.length !== known.length || slots[0]?.path[0] !== known[0]?.path[0]) this.columnsInView = slots;
    this.alpha = this.look.rows;
    for (const row of this.itemContainer.displayObject.children) {
      if (row.visible && row.pixiView instanceof StravelRow) this.updateRow(row.pixiView);
    }
  }

  private updateRow(row: StravelRow): void {
    row.content.alpha = this.look.cells;
    row.showColumns(this.isDowngraded ? NO_COLUMNS : this.columnsInView, snapToPixel(this.columnScrollPosition));
  }

  private onColumnsChange(): void {
    for (const row of this.rows) row.forgetColumns();
    // A column swapped in the middle would leave both the count and the first slot as they were.
    // Emptying the list makes the comparison in `updateRows` fail, so that the new slots are
    // taken.
    this.columnsInView = NO_COLUMNS;
    this.updateRows();
  }
}
