/*
 * Feeds three collection views from one list through one layout, so a row has the same height and
 * offset in each of them. The block assigns rows, asks freeKeyWidth how to divide its width, sets
 * the columns' widths, and then calls fitRows; scrollLimit and rowAt rely on the heights that this
 * gives. Cells are filled by the show methods, which also read the bars' common scale.
 */
import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { Tree } from 'qv/collections/tree';
import type { Renderer } from 'qv/display/renderer';
import { Environment } from 'qv/environment/environment';
import { Alignment } from 'qv/layout/alignment';
import { legibleOn } from 'qv/styles/contrast';
import { dataColorOf, forSkin } from 'qv/styles/skin';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { PixiCollectionView } from 'qv/ui/pixi-collection-view';
import { PixiLabel } from 'qv/ui/pixi-label';
import { ColorUtil } from 'qv/utils/color-util';
import { measureWrapped, PixiUtil, styleOfFont } from 'qv/utils/pixi-util';
import { BlockDataBarCell } from 'qv/veveravod/client/blocks/data-bar-cell';
import { TableBlockStyles } from 'qv/veveravod/client/blocks/table-block-styles';
import { barRange, type TableRow } from 'qv/veveravod/client/blocks/table-rows';

const { PADDING_LEFT: PADDING, FONT_SIZE } = TableBlockStyles;
/**
 * Used for measuring only. It shares FONT_SIZE with the cells, so that measured and drawn texts
 * agree in size.
 */
const FONT = `${FONT_SIZE}px ${Environment.fontFamily()}`;

/** The keys, the values and the bars of a table block: three virtualised columns that scroll as one. */
export class TableColumns {
  readonly keys: PixiCollectionView;
  readonly values: PixiCollectionView;
  readonly bars: PixiCollectionView;

  private readonly colors = forSkin(TableBlockStyles);
  private readonly list = setProperties(new ArrayList<TableRow>(), { bubbleChanges: false });
  /**
   * A flat tree: the rows are its top level, so a row's path is a single index.
   */
  private readonly tree = setProperties(new Tree<unknown, TableRow>(), { children: this.list });
  private readonly layout = setProperties(new VerticalCollectionLayout(), { itemWidth: '100%' });
  private range = barRange([]);

  constructor(private readonly renderer: Renderer | null | undefined) {
    this.keys = this.column('keyColumn', () => this.textCell('key'), this.showKey);
    this.values = this.column('valueColumn', () => this.textCell('value', true), this.showValue);
    this.bars = this.column('valueChartColumn', () => new BlockDataBarCell({ renderer }), this.showBar);
    this.keys.link(this.values, PixiCollectionView.DIRECTION_VERTICAL);
    this.keys.link(this.bars, PixiCollectionView.DIRECTION_VERTICAL);
  }

  get all(): PixiCollectionView[] {
    return [this.keys, this.values, this.bars];
  }

  /** How far the rows can be scrolled. */
  get scrollLimit(): number {
    // Never negative: a content height of 348 in a view of 200 gives 148, and rows that all fit
    // give 0.
    return Math.max(0, this.layout.contentHeight - this.keys.pixelHeight);
  }

  /**
   * The scale comes before the list, so that a bar filled in answer to the new rows already finds
   * it.
   */
  set rows(rows: TableRow[]) {
    this.range = barRange(rows);
    this.list.source = rows;
  }

  /** The width at which no key is cut, as far as the values leave that free. */
  freeKeyWidth(width: number): number {
    // The extra 0 covers a table without rows, where Math.max of nothing would be -Infinity; the
    // result is then the padding alone, 20.
    const widest = (textOf: (row: TableRow) => string) =>
      Math.max(...this.list.toArray().map((row) => PixiUtil.getTextWidth(textOf(row), FONT)), 0) + 2 * PADDING;
    // Can be negative: at a width of 200, values that need 280 leave -80. The caller takes the
    // larger of this and the keys' usual share.
    return Math.min(
      widest(({ key }) => key),
      width - widest(({ cell }) => cell.f),
    );
  }

  /** Rows get this height, or more where a text has to wrap in the values' column. */
  fitRows(rowHeight: number): void {
    // Less the padding that textCell puts on both sides of a wrapping value.
    const width = this.values.pixelWidth - 2 * PADDING;
    const heights = this.list.toArray().map(({ cell }) => {
      // Only strings wrap, as in showValue; the two tests have to agree, or the heights would not
      // suit the cells. In a row of 29, a text 45 high makes it 65 with padding, and one of 20
      // leaves it at 29.
      const needed = typeof cell.v === 'string' ? measureWrapped(cell.f, styleOfFont(FONT), width).height : 0;
      return needed > rowHeight ? needed + 2 * PADDING : rowHeight;
    });
    // The heights are a snapshot of the current rows, so fitRows has to run again after a change
    // of rows or width. An index beyond them gets the plain height.
    this.layout.rowHeightFunction = (_rows, index) => heights[index] ?? rowHeight;
  }

  /** The row that lies this far below the columns' top edge. */
  rowAt(y: number): TableRow | undefined {
    // Adds the scrolled distance to get a position among all rows: 55 below the top, scrolled by
    // 40, is 95, the fourth row at 29 each. Any x within the column would do, as rows span the
    // full width.
    const index = this.layout.getItemAtPoint(0, y + this.keys.verticalScrollPosition)?.path[0];
    return index === undefined ? undefined : this.list.getItemAt(index);
  }

  /** The columns themselves are their block's to destroy. */
  destroy(): void {
    this.layout.destroy();
    this.tree.destroy();
  }

  private column<Cell extends ItemRenderer>(
    name: string,
    newInstance: () => Cell,
    show: (cell: Cell, row: TableRow, isEven: boolean) => void,
  ): PixiCollectionView {
    const column = new PixiCollectionView({ renderer: this.renderer, dataRenderer: { newInstance } });
    Object.assign(column, { name, bottom: 0, transition: false, rawNodes: true, layoutHandler: this.layout });
    // The show methods are passed unbound, so call gives them their this. A cell may serve one row
    // after another, so they must set whatever differs between rows.
    column.applyFunction = (cell: Cell, [index], row: TableRow) => show.call(this, cell, row, index % 2 === 0);
    column.collection = this.tree;
    return column;
  }

  private textCell(name: string, wordWrap = false): PixiLabel {
    return setProperties(new PixiLabel({ renderer: this.renderer }), {
      name,
      wordWrap,
      truncate: true,
      paddingLeft: PADDING,
      paddingRight: wordWrap ? PADDING : 0,
      vAlign: Alignment.MIDDLE,
      style: { fontSize: FONT_SIZE, fill: this.colors.keyColumnLabel },
      borderColor: this.colors.divider,
      borderWidth: '1px',
    });
  }

  private showKey(label: PixiLabel, { key }: TableRow, isEven: boolean): void {
    label.label = key;
    label.backgroundColor = isEven ? this.colors.keyColumnBackgroundEven : this.colors.keyColumnBackgroundOdd;
  }

  private showValue(label: PixiLabel, { cell, isNegative }: TableRow, isEven: boolean): void {
    label.label = cell.f;
    // Texts wrap, while other values stay on one line and shrink to fit.
    label.wordWrap = typeof cell.v === 'string';
    label.shrink = !label.wordWrap;
    // Only the sign is handed over, as isNegative has already been decided from the type and text.
    // One stripe serves as the background for both, so that the colour does not alternate from row
    // to row.
    label.fontStyle.color = legibleOn(
      this.colors.valueColumnBackgroundOdd,
      ColorUtil.hexString2HexNumber(dataColorOf(isNegative ? -1 : 1)),
    );
    label.backgroundColor = this.stripe(isEven);
  }

  private showBar(bar: BlockDataBarCell, { cell }: TableRow, isEven: boolean): void {
    // All bars get the same minimum and maximum, which makes their lengths comparable: values of
    // -3 and 7 are both drawn on a scale from -3 to 7.
    Object.assign(bar, this.range, { data: cell, backgroundColor: this.stripe(isEven) });
  }

  private stripe(isEven: boolean): number {
    return isEven ? this.colors.valueColumnBackgroundEven : this.colors.valueColumnBackgroundOdd;
  }
}
