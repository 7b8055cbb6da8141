/*
 * Sets up a `CollectionView` as a table: a row renderer, a section header renderer and a
 * `PlainTableViewLayout` that is built on the first render and again when the style or data source
 * changes. Heights are kept in the table and copied to the layout, so they outlast it. Data goes
 * down to the rows through `_applyDataInternal`, together with the editing mode; what the user
 * does comes up as row events, which are raised again as events of the table.
 */
import { setProperties } from 'platform/set-properties';
import { ClassFactory } from 'qv/core/class-factory';
import { CollectionView, type CollectionViewOptions } from 'qv/ui/collection-view';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import { revealFocusedRows } from 'qv/ui/collectionViewClasses/reveal-focused-rows';
import { DEFAULT_TABLE_HEIGHTS, PlainTableViewLayout, type TableHeights } from 'qv/ui/layouts/plain-table-view-layout';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import type { IndexPath } from 'qv/utils/path-util';

/** Which event of a cell becomes which event of the table, with the same arguments. */
const FORWARDED_EVENTS: [cell: string, table: string][] = [
  [TableViewCell2.EVENT_TAP, TableViewEvent.CELL_TAPPED],
  [TableViewCell2.EVENT_ACCESSORY_TAP, TableViewEvent.ACCESSORY_TAPPED],
  [TableViewCell2.EVENT_DELETE, TableViewEvent.DELETE],
  [TableViewCell2.EVENT_EDIT_ACTIVATE, TableViewEvent.EDIT_ACTIVATE],
];

/**
 * A virtualised table over a tree of sections and rows. It keeps no selection and never changes its collection:
 * it reports what the user did, and the screen answers.
 */
export class TableView2 extends CollectionView implements TableHeights {
  static readonly TableViewEvent = TableViewEvent;

  private readonly table: { style: TableViewStyle; dataSource?: unknown; editing: boolean } = {
    style: TableViewStyle.PLAIN,
    editing: false,
  };
  /**
   * A copy, so that setting a height on one table leaves the shared defaults alone.
   */
  private readonly heights = { ...DEFAULT_TABLE_HEIGHTS };
  private tableLayout?: PlainTableViewLayout;
  /**
   * Remembered so that the class can be taken off the same row again, without looking it up by a
   * path that may have changed.
   */
  private draggedRow?: ItemRenderer | null;

  /**
   * Options replace the default as a whole: a caller who passes any must name `contentTagName` too
   * if the content is to be a `ul`.
   */
  constructor(options: CollectionViewOptions = { contentTagName: 'ul' }) {
    // The options are spread last and not merged deeply, so a caller's
    // `supplementaryViewRenderers` replaces the section header renderer as well.
    super({
      dataRenderer: new ClassFactory(TableViewCell2),
      supplementaryViewRenderers: {
        [PlainTableViewLayout.SUPPLEMENTARY_KIND_SECTION_HEADER]: {
          newInstance: () => new View2({ className: 'table-section-header' }),
        },
      },
      ...options,
    });
    // Listens once for each created row and not at each change of its data, which would add the
    // same handlers again and raise events several times.
    this.on(TableView2.EVENT_ITEM_CREATED, (_event, renderer) => this.listenToRow(renderer));
    this.on(TableView2.EVENT_REORDER_STOP, (_event, ...args) => this.trigger(TableViewEvent.REORDER, ...args));
  }

  get style(): TableViewStyle {
    return this.table.style;
  }

  set style(style: TableViewStyle) {
    this.change(this.table, 'style', style);
  }

  /** Only kept; another one makes the table lay out afresh. */
  get dataSource(): unknown {
    return this.table.dataSource;
  }

  set dataSource(dataSource: unknown) {
    // `change` tells whether the value differed, so assigning the same source again does nothing
    // here, unlike in `TableView`.
    if (this.change(this.table, 'dataSource', dataSource)) this.invalidateSize();
  }

  /** Handed to every row with its data. */
  get editing(): boolean {
    return this.table.editing;
  }

  set editing(editing: boolean) {
    this.change(this.table, 'editing', editing);
  }

  get rowHeight(): number {
    return this.heights.rowHeight;
  }

  set rowHeight(rowHeight: number) {
    this.setHeights({ rowHeight });
  }

  get rowHeightFunction(): TableHeights['rowHeightFunction'] {
    return this.heights.rowHeightFunction;
  }

  set rowHeightFunction(rowHeightFunction: TableHeights['rowHeightFunction']) {
    this.setHeights({ rowHeightFunction });
  }

  /** At 0, and without a function, sections have no headers. */
  get sectionHeaderHeight(): number {
    return this.heights.sectionHeaderHeight;
  }

  set sectionHeaderHeight(sectionHeaderHeight: number) {
    this.setHeights({ sectionHeaderHeight });
  }

  get sectionHeaderHeightFunction(): TableHeights['sectionHeaderHeightFunction'] {
    return this.heights.sectionHeaderHeightFunction;
  }

  set sectionHeaderHeightFunction(sectionHeaderHeightFunction: TableHeights['sectionHeaderHeightFunction']) {
    this.setHeights({ sectionHeaderHeightFunction });
  }

  override initialize(): void {
    super.initialize();
    revealFocusedRows(this);
  }

  override render(changes: Changes): void {
    super.render(changes);
    // Changed heights need no new layout, since `setHeights` passes them to the existing one.
    if (!this.tableLayout || changes?.style || changes?.dataSource) this.rebuildLayout();
    // Rows learn of the mode only in `_applyDataInternal`, so those already on screen have to be
    // invalidated when it switches.
    if (hasChanged(changes, 'editing')) this.invalidateRenderers();
  }

  override _applyDataInternal(renderer: ItemRenderer, path: IndexPath, node: unknown): void {
    super._applyDataInternal(renderer, path, node);
    // `Object.assign` goes through a setter if the renderer has one, so a row can react to the
    // mode. It runs after the row's data has been applied.
    Object.assign(renderer, { editing: this.editing });
  }

  override destroy(): this {
    super.destroy();
    this.tableLayout?.destroy();
    return this;
  }

  protected override onReorderingChange(paths: readonly IndexPath[]): void {
    // Unmarks the previous row first, so at most one row is marked through `draggedRow`.
    this.draggedRow?.$el?.removeClass('state-dragged');
    // Only a single path marks a row; with several, just the table shows that a reorder is going
    // on. An empty list ends both. The optional reads allow for a row that has no renderer.
    this.draggedRow = paths.length === 1 ? this.getRenderer({ path: paths[0] }) : null;
    this.draggedRow?.$el?.addClass('state-dragged');
    this.$el.toggleClass('state-reordering', paths.length > 0);
  }

  private setHeights(heights: Partial<TableHeights>): void {
    // Stored first, so that heights set before the first render, when there is no layout yet,
    // reach it in `rebuildLayout`.
    setProperties(this.heights, heights);
    if (this.tableLayout) setProperties(this.tableLayout, heights);
  }

  private rebuildLayout(): void {
    const previous = this.tableLayout;
    this.tableLayout = setProperties(new PlainTableViewLayout(), this.heights, { collectionView: this });
    // The new layout is in place before the previous one is destroyed, so the view never holds on
    // to a destroyed layout.
    this.layoutHandler = this.tableLayout;
    previous?.destroy();
  }

  private listenToRow(row: ItemRenderer): void {
    for (const [cellEvent, tableEvent] of FORWARDED_EVENTS) {
      row.on<unknown[]>(cellEvent, (_event, ...args) => this.trigger(tableEvent, ...args));
    }
    // Not forwarded but acted on: the row's path, in a list because `startReorder` takes several,
    // and the pointer position begin the reorder. The table reports REORDER when that stops.
    row.on(TableViewCell2.EVENT_REORDER, (_event, path, x, y) => this.startReorder([path], x, y));
  }
}
