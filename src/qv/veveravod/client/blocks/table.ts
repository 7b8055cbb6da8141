/*
 * Shows a classic table or data-bars block as HTML rows in a scrolling view. Incoming data becomes
 * row records, which fill the tree behind the view; the layout that follows sets the row heights,
 * restores the scroll position and finds out whether there is anything to scroll. Taps change
 * blockState, and showChoices carries that over to CSS classes and a new layout. Scrolling needs
 * both selection and overflow, which change independently and meet in updateScrolling.
 */
import 'css/classic/table-block.css';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { Tree } from 'qv/collections/tree';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { dataColorOf } from 'qv/styles/skin';
import { CollectionView } from 'qv/ui/collection-view';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { TextUtil } from 'qv/utils/text-util';
import { BlockContentBase, type BlockContentOptions } from 'qv/veveravod/client/blocks/block-content-base';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { type RowRecord, rowRecordsOf } from 'qv/veveravod/client/blocks/classic/row-records';
import { TableRowItemRenderer } from 'qv/veveravod/client/blocks/table-row-item-renderer';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoTableData } from 'qv/veveravod/client/dto/do-table-data';
import tableTemplate from 'templates/qv/veveravod/client/blocks/table.html';

// As in table-block.css.
const KEY_WIDTH = { COLLAPSED: 84, EXPANDED: 144 };
const VALUE_PADDING = 10;
const FONT_SIZE = '12px';

/**
 * The colours are read when a row is made; only the sign of the argument counts.
 */
function newRow(): TableRowItemRenderer {
  return setProperties(new TableRowItemRenderer(), { goodBarColor: dataColorOf(1), badBarColor: dataColorOf(-1) });
}

/**
 * The content of a classic table or data-bars block. While the block is selected its rows scroll, a tap on a key
 * widens the keys, and a tap on a value swaps bars and values.
 */
export class Table extends BlockContentBase {
  static readonly HEADER_ROW_HEIGHT = 24;
  static readonly STANDARD_ROW_HEIGHT = 29;
  static readonly COMPRESSED_ROW_HEIGHT = 23;
  static readonly STATE_TABLE = 'state_table';
  static readonly STATE_DATA_BARS = 'state_data_bars';

  /** Whether the rows are taller than their view. */
  scrollingPermissible = false;

  private readonly rowsLayout = new VerticalCollectionLayout();
  private readonly tree = new Tree<unknown, RowRecord>();
  private readonly rowsView = new CollectionView({
    classes: 'table-scroller',
    scrollStyle: CollectionView.SCROLL_STYLE_ELASTIC,
    scrollingEnabled: false,
    layoutHandler: this.rowsLayout,
    dataRenderer: { newInstance: newRow },
  });
  /**
   * The same records as in the tree, kept as a plain array for measuring and for looking up
   * heights by index.
   */
  private rows: RowRecord[] = [];
  private selected = false;
  /** The stored scroll position, until the rows have the size to take it. */
  private scrollToRestore?: number;

  constructor(options: BlockContentOptions = {}) {
    super({ ...options, tmpl: tableTemplate });
    const { rowsView } = this;
    this.rowsLayout.collectionView = rowsView;
    Object.assign(rowsView, { transition: false, rawNodes: true, collection: this.tree });
    // Every move of the view is stored, including those that layout makes itself.
    rowsView.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }) => {
      if (path === 'verticalScrollPosition') this.blockState.scrollY = rowsView.verticalScrollPosition;
    });
    this.addChild(rowsView);
    this.onTap('.key-column-cell', () => (this.blockState.keyColumnExpanded = !this.blockState.keyColumnExpanded));
    // An unset showBars counts as true, so the first tap sets false and hides the bars.
    this.onTap('.value-column-cell', () => (this.blockState.showBars = this.blockState.showBars === false));
  }

  static rowHeightOf(config: DataObjectRecord | null): number {
    return config?.style === 'COMPRESSED' ? Table.COMPRESSED_ROW_HEIGHT : Table.STANDARD_ROW_HEIGHT;
  }

  /**
   * At most one of tableData and chartData is set, by the class of the record; both are null until
   * there is data of a known class.
   */
  get tableData(): DoTableData | null {
    const record = this.data?.dataProvider.data;
    return record instanceof DoTableData ? record : null;
  }

  get chartData(): DoChartData | null {
    const record = this.data?.dataProvider.data;
    return record instanceof DoChartData ? record : null;
  }

  override get isSelected(): boolean {
    return this.selected;
  }

  override set isSelected(selected: boolean) {
    this.selected = selected;
    this.updateScrolling();
  }

  override setData(block: ClassicBlock): void {
    // Set before super.setData, so that whatever this starts already finds showsBars right. Any
    // type but DATA_BARS is treated as a table.
    this.state = block.config.type === DataObjectTypes.DATA_BARS ? Table.STATE_DATA_BARS : Table.STATE_TABLE;
    super.setData(block);
  }

  /** The height of all rows on one line each; data bars count one more, for their header. */
  override measure(): void {
    this.measuredWidth = this.pixelWidth;
    // Five standard rows give 5 × 29 = 145 for a table and 6 × 29 = 174 for data bars. Lines added
    // by wrapping are not counted; they have to be scrolled to.
    this.measuredHeight = (this.rows.length + Number(this.showsBars)) * Table.rowHeightOf(this.config);
  }

  override layout(): void {
    super.layout();
    const { rowsView, rowsLayout, pixelWidth: width } = this;
    const height = this.pixelHeight - (this.showsBars ? Table.HEADER_ROW_HEIGHT : 0);
    // Without room nothing is touched, so scrollToRestore waits for a layout that has a size.
    if (width <= 0 || height <= 0) return;
    Object.assign(rowsView, { width, height });
    this.updateRowHeights(width);
    rowsView.invalidateLayout();
    // Validated at once, because the content height read next must already reflect the new size
    // and row heights.
    rowsView.validate();

    const overflow = rowsLayout.contentHeight - height;
    const scrollY = this.scrollToRestore ?? rowsView.verticalScrollPosition;
    // With 290 of rows in a height of 200 the overflow is 90, so a stored 120 becomes 90. Where
    // the rows fit, the overflow is negative and the outer maximum gives 0.
    rowsView.verticalScrollPosition = Math.max(0, Math.min(scrollY, overflow));
    // Used once; later layouts keep to where the user has scrolled.
    this.scrollToRestore = undefined;
    this.scrollingPermissible = overflow > 0;
    this.updateScrolling();
  }

  override destroy(): this {
    // The view goes before the layout and the tree that it uses.
    for (const part of [this.rowsView, this.rowsLayout, this.tree]) part.destroy();
    return super.destroy();
  }

  protected override dataProviderHydrated(): void {
    // Read before the tree changes: new rows may move the view, and the listener in the
    // constructor would then overwrite the stored position.
    this.scrollToRestore = this.blockState.scrollY ?? 0;
    this.rows = rowRecordsOf(this.chartData ?? this.tableData, this.config?.style);
    // The old function looks up heights of the previous rows by index, which would be wrong for
    // the new ones. The next layout makes another if it is needed.
    this.rowsLayout.rowHeightFunction = null;
    this.tree.children = new ArrayList(this.rows);

    // Only chart data brings titles, so a table's header row stays hidden. One title is enough to
    // show it.
    const [keyTitle, valueTitle] = this.chartData?.fieldLabels ?? [];
    this.$el.find('.table-header-row').prop('hidden', !keyTitle && !valueTitle);
    this.$el.find('.key-column-header').text(keyTitle ?? '');
    this.$el.find('.value-column-header').text(valueTitle ?? '');
    this.showChoices();
    // The measured height depends on the number of rows.
    this.invalidateSize();
  }

  /**
   * Tells the kind of block, not the user's choice: it stays true while the bars are hidden in
   * favour of values.
   */
  private get showsBars(): boolean {
    return this.state === Table.STATE_DATA_BARS;
  }

  /** A table's values wrap, onto lines as high as a row. */
  private updateRowHeights(width: number): void {
    const lineHeight = Table.rowHeightOf(this.config);
    this.rowsLayout.rowHeight = lineHeight;
    if (this.showsBars) return;
    const font = `${FONT_SIZE} ${this.$el.css('font-family')}`;
    // A width of 300 leaves 300 - 84 - 10 = 206 for the text, or 146 with the keys expanded.
    const room = width - (this.blockState.keyColumnExpanded ? KEY_WIDTH.EXPANDED : KEY_WIDTH.COLLAPSED) - VALUE_PADDING;
    const style = { lineHeight, toFontStyle: () => font };
    const heights = this.rows.map(({ formattedValue }) => TextUtil.sizeToFit(formattedValue, room, style));
    // Goes by the index in rows, so it holds only for the records it was measured from.
    this.rowsLayout.rowHeightFunction = (_rows, index) => heights[index];
  }

  private updateScrolling(): void {
    this.rowsView.scrollingEnabled = this.selected && this.scrollingPermissible;
  }

  private showChoices(): void {
    // The defaults apply where nothing has been stored yet: narrow keys, and bars shown.
    const { keyColumnExpanded = false, showBars = true } = this.blockState;
    this.$el.toggleClass('expanded', keyColumnExpanded);
    this.rowsView.$el.toggleClass('bars-hidden', !showBars);
    // The width of the keys decides where a table's values wrap, so the heights have to be worked
    // out again.
    this.invalidateLayout();
  }

  /** In a block that is not selected, the tap goes on to the frame. */
  private onTap(selector: string, toggle: () => void): void {
    // Delegated from the root element, so it also covers cells that the view makes later.
    this.$el.on('tap', selector, (event) => {
      if (!this.selected) return;
      event.preventDefault();
      event.stopPropagation();
      toggle();
      this.showChoices();
    });
  }
}
