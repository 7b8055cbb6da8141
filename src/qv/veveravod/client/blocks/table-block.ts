/*
 * Draws keys beside values or bars on a Pixi canvas and answers taps on them. Changes arrive in
 * render, which refreshes the headers, the rows and the look, and asks for a layout; layout turns
 * the look and the texts into widths, row heights and a scroll position. A tap writes to
 * blockState or sort first and the display follows, so blockState holds the user's choice at once,
 * while look holds what an animation has reached so far.
 */
import { Easing, Tween } from '@tweenjs/tween.js';
import { clamp } from 'es-toolkit';
import { Graphics, type IPointData } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';
import { startTween } from 'platform/tweens';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { forSkin } from 'qv/styles/skin';
import { Styles } from 'qv/styles/styles';
import { PixiGr } from 'qv/ui/pixi-gr';
import type { PixiLabel } from 'qv/ui/pixi-label';
import { PixiScrollView } from 'qv/ui/pixi-scroll-view';
import type { PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { LinkUtil } from 'qv/utils/link-util';
import { PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { TableBlockState } from 'qv/veveravod/client/blocks/table-block-state';
import { rowHeightOf, TableBlockStyles } from 'qv/veveravod/client/blocks/table-block-styles';
import { TableColumns } from 'qv/veveravod/client/blocks/table-columns';
import { KEY_COLUMN, type TableSort, tableRows, VALUE_COLUMN } from 'qv/veveravod/client/blocks/table-rows';

const { HEADER_HEIGHT, PADDING_LEFT, FONT_SIZE } = TableBlockStyles;
/** Where the rows begin under a header. */
const ROWS_TOP = 20;
/** The key column's share of the width, which a table's keys exceed where they are long and the values short. */
const KEY_SHARE = { normal: 0.25, expanded: 0.5 };
const ARROW = { width: 10, height: 5, top: 4 };

const POINTER_EVENTS = ['mousedown', 'mousemove', 'mouseup', 'touchstart', 'touchmove', 'touchend'] as const;

/**
 * Keys beside values: the fields of a table, or the members of a set of data bars. While the block is selected its rows
 * scroll, and a tap sorts by a header, widens the keys, switches between bars and values, or opens a link.
 */
export class TableBlock extends PixiBlockRenderer<TableBlockState> {
  private readonly tableColors = forSkin(TableBlockStyles);
  private readonly columns = new TableColumns(this.renderer);
  private readonly keyHeader = this.addHeader('keyHeader', this.tableColors.keyColumnHeaderLabel);
  private readonly valueHeader = this.addHeader('valueHeader', this.tableColors.valueColumnHeaderLabel);
  private readonly sortArrow = new Graphics();
  private readonly recognizer = new PixiGr();
  /** What is on show, which follows the state by an animation: the keys' share of the width, and the bars' opacity. */
  private readonly look = { keyShare: KEY_SHARE.normal, barsAlpha: 1 };
  private animation?: Tween<TableBlock['look']>;
  /**
   * Undefined leaves the rows in the order of the data. Unlike the other choices, the sort is not
   * part of blockState.
   */
  private sort?: TableSort;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    for (const column of this.columns.all) this.addPart(column);
    this.content.addChild(this.sortArrow);
    // Listening to one column is enough, since the three are linked to scroll as one.
    this.columns.keys.on(PixiScrollView.EVENT_SCROLL, (_event, { y }) => {
      this.blockState.scrollY = y;
    });

    const { displayObject } = this.content;
    // Pixi sends pointer events only to objects with an interactive event mode.
    displayObject.eventMode = 'static';
    for (const type of POINTER_EVENTS) displayObject.on(type, (event) => this.recognizer.moveEvent(event));
    // A release outside the content does not arrive as a plain mouseup or touchend, so the gesture
    // has to be ended here.
    for (const type of ['mouseupoutside', 'touchendoutside'] as const)
      displayObject.on(type, () => this.recognizer.cancel());
    this.recognizer.on(PixiGr.EVENT_TAP, (_event, _record, tap) =>
      this.onContentTap(tap.getLocalPosition(displayObject)),
    );
    // The columns get no pointer events until onSelectedChange lets them through.
    this.displayObject.interactiveChildren = false;
  }

  /** The keys and the wheel scroll the rows of the selected table, if it has more than fit. */
  override mouseOverIn(): void {
    if (this.selected && this.columns.scrollLimit > 0) this.columns.bars.requestFocus();
  }

  override mouseOverOut(): void {
    if (this.columns.bars.focus) this.columns.bars.resignFocus();
  }

  /**
   * The order matters when the configuration changes: showHeaders drops the old sort before
   * showRows would apply it, and hasBars may have changed for all three steps.
   */
  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'configuration')) this.showHeaders();
    if (hasChanged(changes, 'configuration', 'data')) this.showRows();
    if (hasChanged(changes, 'configuration', 'blockState')) this.followState(false);
  }

  override layout(): void {
    super.layout();
    const { columns, look, content } = this;
    // A table's keys may take more than their share. At a width of 400 the share is 100; if the
    // widest key needs 150 and the widest value 220, the keys could have up to 180, so they get
    // 150 and the values 250. With bars the share alone decides.
    const freeKeyWidth = this.hasBars ? 0 : columns.freeKeyWidth(content.pixelWidth);
    const keyWidth = Math.round(Math.max(content.pixelWidth * look.keyShare, freeKeyWidth));
    const valueBox = { x: keyWidth, width: content.pixelWidth - keyWidth };
    columns.keys.width = keyWidth;
    this.keyHeader.width = keyWidth - PADDING_LEFT;
    for (const view of [columns.values, columns.bars, this.valueHeader]) Object.assign(view, valueBox);
    // Bars and values lie in the same box and cross-fade: at a barsAlpha of 0.3 the values have
    // 0.7. Whichever has faded out entirely is also made invisible.
    Object.assign(columns.bars, { alpha: look.barsAlpha, visible: look.barsAlpha > 0 });
    Object.assign(columns.values, { alpha: 1 - look.barsAlpha, visible: look.barsAlpha < 1 });

    // Has to follow the widths, because the values wrap at the width of their column.
    columns.fitRows(rowHeightOf(this.configuration));
    // Has to follow fitRows, because the limit depends on the row heights. With a limit of 100, a
    // stored 150 becomes 100; an unset position counts as 0.
    columns.keys.verticalScrollPosition = clamp(this.blockState.scrollY ?? 0, 0, columns.scrollLimit);
    for (const column of columns.all) column.invalidateLayout();
    this.drawSortArrow();
  }

  /**
   * The tween goes first, as its updates would ask a destroyed block for a layout. The layout and
   * tree that the columns share go last, after super.destroy() has dealt with the block's parts.
   */
  override destroy(): this {
    if (this.destroyed) return this;
    this.animation?.stop();
    this.recognizer.destroy();
    this.sortArrow.destroy();
    super.destroy();
    this.columns.destroy();
    return this;
  }

  protected override createState(): TableBlockState {
    return new TableBlockState();
  }

  protected override onSelectedChange(): void {
    this.displayObject.interactiveChildren = this.selected;
    if (this.selected) this.mouseOverIn();
    else this.mouseOverOut();
  }

  /**
   * Every type other than TABLE counts as bars, and so does a missing configuration.
   */
  private get hasBars(): boolean {
    return this.configuration?.type !== DataObjectTypes.TABLE;
  }

  private addHeader(name: string, fill: number): PixiLabel {
    const style = { fontSize: FONT_SIZE, fill };
    return this.addLabel({ name, height: HEADER_HEIGHT, truncate: true, style, paddingLeft: PADDING_LEFT });
  }

  private showHeaders(): void {
    const { configuration, keyHeader, valueHeader } = this;
    this.sort = undefined;
    keyHeader.label = configuration ? configuration.categoryAxis?.title : 'Key Column';
    valueHeader.label = configuration ? configuration.valueAxis?.title : 'Value Column';
    // Data bars keep their headers even without titles, since a tap there sorts. A table needs at
    // least one title, or its rows start at the top.
    keyHeader.visible = valueHeader.visible = this.hasBars || Boolean(keyHeader.label || valueHeader.label);
    for (const column of this.columns.all) column.top = keyHeader.visible ? ROWS_TOP : 0;
  }

  /** A sort outlasts a change of data. */
  private showRows(): void {
    const { data, widgetMetadata, sort } = this;
    this.columns.rows = tableRows({ data, widgetMetadata, sort, fieldsAreRows: !this.hasBars });
    this.invalidateLayout();
  }

  private followState(animated: boolean): void {
    const { showBars, keyColumnExpanded } = this.blockState;
    const look = {
      keyShare: keyColumnExpanded ? KEY_SHARE.expanded : KEY_SHARE.normal,
      barsAlpha: this.hasBars && showBars ? 1 : 0,
    };
    // Needed in both branches: a tween still running would go on writing to the same look.
    this.animation?.stop();
    if (animated) {
      // Starts from wherever look is now, so a second tap during the animation turns it round
      // without a jump. The key width changes with each step, hence the layout on every update.
      const tween = new Tween(this.look).to(look, Styles.TRANSITION_DURATION).easing(Easing.Quintic.Out);
      this.animation = startTween(tween.onUpdate(() => this.invalidateLayout()));
    } else {
      setProperties(this.look, look);
      this.invalidateLayout();
    }
  }

  private onContentTap({ x, y }: IPointData): void {
    if (!this.selected) return;
    const { blockState, columns } = this;
    // The boundary is the keys' current width, even in the middle of an animation.
    const isOnKeys = x <= columns.keys.pixelWidth;
    if (this.keyHeader.visible && y <= HEADER_HEIGHT) {
      if (this.hasBars) this.sortBy(isOnKeys ? KEY_COLUMN : VALUE_COLUMN);
    } else if (isOnKeys) {
      blockState.keyColumnExpanded = !blockState.keyColumnExpanded;
      this.followState(true);
    } else if (this.hasBars) {
      blockState.showBars = !blockState.showBars;
      this.followState(true);
    } else {
      // Taps are measured from the content's top, rowAt from the columns' top. With the columns at
      // 20, a tap at 75 is passed on as 55.
      const link = columns.rowAt(y - columns.values.top)?.link;
      if (link) LinkUtil.open(link);
    }
  }

  /** Every tap reverses the order, whichever header it is on. */
  private sortBy(column: TableSort['column']): void {
    // With no sort yet, the first tap gives ascending. A tap on the keys and then one on the
    // values therefore ends with the values descending.
    this.sort = { column, ascending: !this.sort?.ascending };
    this.showRows();
  }

  private drawSortArrow(): void {
    const { sort, sortArrow, tableColors } = this;
    sortArrow.clear();
    // Set before the early return, so that the room kept for the arrow is given back when the sort
    // is dropped.
    this.keyHeader.paddingRight = sort?.column === KEY_COLUMN ? ARROW.width : 0;
    if (!sort) return;
    const [header, color] =
      sort.column === KEY_COLUMN
        ? [this.keyHeader, tableColors.keyColumnHeaderLabel]
        : [this.valueHeader, tableColors.valueColumnHeaderLabel];
    // y grows downwards, so an apex at 0 over a base at 5 points up, for ascending.
    const [apex, base] = sort.ascending ? [0, ARROW.height] : [ARROW.height, 0];
    sortArrow.position.set((header.x ?? 0) + header.pixelWidth - ARROW.width, ARROW.top);
    sortArrow.beginFill(color).drawPolygon(0, base, ARROW.width, base, ARROW.width / 2, apex);
  }
}
