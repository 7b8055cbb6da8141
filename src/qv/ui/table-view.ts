/*
 * Shows a sectioned table inside a `Scroller`, either as complete markup or as a window of the
 * rows in view. Property setters store a value and invalidate its name; `render` then redoes just
 * the affected steps, in the order rows, selection, editing, collapse, layout, scroll position.
 * `initialize` builds the `parts` object that taps, drags and the sticky header share with the
 * table; `renderRows` replaces the `elements` in it whenever the markup is new. Scrolling skips
 * `render` and goes straight to `_verticalScrollPositionChange`, which refreshes the window, the
 * sticky header and a running drag.
 */
import 'css/table-view.css';
import { clamp } from 'es-toolkit';
import { $ } from 'platform/page';
import { ICollectionEvents } from 'qv/collections/i-collection-events';
import { CollectionEvent } from 'qv/events/collection-event';
import { Scroller } from 'qv/ui/scroller';
import { NO_LIMIT } from 'qv/ui/tableViewClasses/index-selection';
import { MeasuredTable } from 'qv/ui/tableViewClasses/measured-table';
import { SelectionState } from 'qv/ui/tableViewClasses/selection-state';
import { StickyHeader } from 'qv/ui/tableViewClasses/sticky-header';
import { CellDrag, SectionDrag, type TableDrag } from 'qv/ui/tableViewClasses/table-drag';
import { TableElements } from 'qv/ui/tableViewClasses/table-elements';
import { type Probe, TableViewPart } from 'qv/ui/tableViewClasses/table-geometry';
import { afterCollapse, CELL, HEADER, renderHeader, TableMarkup } from 'qv/ui/tableViewClasses/table-markup';
import type { TableParts } from 'qv/ui/tableViewClasses/table-parts';
import { asHeaderRecord, type SectionHeader, type TableSource } from 'qv/ui/tableViewClasses/table-source';
import { TableTaps } from 'qv/ui/tableViewClasses/table-taps';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { VirtualWindow } from 'qv/ui/tableViewClasses/virtual-window';
import type { ElementSource } from 'qv/ui/viewClasses/elements';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { memberOf } from 'qv/utils/member-of';
import { register } from 'qv/utils/register';

/**
 * The values behind the accessors. Each key is also the property name that `change` invalidates
 * and `render` looks for, so the two must stay the same.
 */
interface Settings {
  dataSource?: TableSource | null;
  style: TableViewStyle;
  editing: boolean;
  collapsed: boolean;
  virtualLayout: boolean;
  header?: ElementSource | null;
  footer?: ElementSource | null;
  horizontalScrollPosition: number;
  verticalScrollPosition: number;
}

/**
 * A table of sections that is rendered from templates, as one piece of markup; selecting, deleting and reordering then
 * change that in place. Its events are the page library's: `$(table).on(TableView.TableViewEvent.CHANGE, ...)`.
 * For long lists, `TableView2` recycles its rows.
 */
export class TableView extends MeasuredTable {
  static readonly TableViewEvent = TableViewEvent;
  static readonly TableViewPart = TableViewPart;

  selectionEnabled = true;
  multipleSelectionEnabled = false;
  /**
   * Counts only with multiple selection. In `applyTap`, 1 refuses to deselect the last chosen
   * cell, while NO_LIMIT, being -1, is below any list length and so refuses nothing.
   */
  minSelections = NO_LIMIT;
  /**
   * With 3, `applyTap` refuses a fourth cell. NO_LIMIT has to be tested for by name there, since
   * every length is at least -1.
   */
  maxSelections = NO_LIMIT;
  /** The data source keeps the selection and has the rules for it. */
  selectionsFromDataSource = false;
  /** Events carry a cell's `rawData` instead of its `data`. */
  useRawDataInEvents = false;
  /** Whether the editing controls slide in and out. */
  useEditTransition = true;
  /** False turns off reordering by the rows' grips. */
  enabled?: boolean;

  /**
   * `declare` emits no field. A plain declaration could reset these to undefined after the super
   * constructor, and so lose what was stored while that ran.
   */
  declare private settings: Settings;
  declare private parts: TableParts;
  declare private selection: number[];
  private _autoUpdate = true;
  private virtualWindow?: VirtualWindow;
  /**
   * Stays set after the drag has ended; `isOver` tells whether a new one may begin.
   */
  private drag?: TableDrag;
  /**
   * Kept apart from `settings.collapsed`, so that a drag can fold the sections without changing
   * what the owner set. `showsCells` combines the two.
   */
  private isCollapsedForDrag?: boolean;
  private cancelCollapseWait?: () => void;

  /** Assigning renders the rows again, also for the same source. */
  get dataSource(): TableSource | null | undefined {
    return this.settings.dataSource;
  }

  set dataSource(source: TableSource | null | undefined) {
    // Has to come before the assignment, because `leaveSource` unsubscribes from whatever
    // `dataSource` holds at that moment.
    this.leaveSource();
    this.settings.dataSource = source;
    this.followSource();
    this.invalidateProperty('dataSource');
    this.invalidateSize();
  }

  /** Whether the data source's events are followed. */
  get autoUpdate(): boolean {
    return this._autoUpdate;
  }

  set autoUpdate(autoUpdate: boolean) {
    this._autoUpdate = autoUpdate;
    // Leaving first keeps a repeated `true` from subscribing twice; with `false`, `followSource`
    // then does nothing.
    this.leaveSource();
    this.followSource();
  }

  /** Flat indices, in the order of choosing. Taps, deletions and moves change the list in place. */
  get selectedIndices(): number[] {
    return this.selection;
  }

  set selectedIndices(indices: number[]) {
    // The array is kept, not copied, so later taps and moves also show in the caller's own list.
    this.selection = indices;
    this.invalidateProperty('selectedIndices');
  }

  get style(): TableViewStyle {
    return this.settings.style;
  }

  set style(style: TableViewStyle) {
    this.change('style', style);
  }

  get editing(): boolean {
    return this.settings.editing;
  }

  set editing(editing: boolean) {
    this.change('editing', editing);
  }

  /** Shows the section headers only. */
  get collapsed(): boolean {
    return this.settings.collapsed;
  }

  set collapsed(collapsed: boolean) {
    this.change('collapsed', collapsed);
  }

  /** Renders only what is in view, by the configured heights. For the length of a drag, all rows are rendered. */
  get virtualLayout(): boolean {
    return this.settings.virtualLayout;
  }

  set virtualLayout(virtualLayout: boolean) {
    this.change('virtualLayout', virtualLayout);
  }

  /** Scrolls with the rows, above the first section. */
  get header(): ElementSource | null | undefined {
    return this.settings.header;
  }

  set header(header: ElementSource | null | undefined) {
    this.change('header', header);
  }

  get footer(): ElementSource | null | undefined {
    return this.settings.footer;
  }

  set footer(footer: ElementSource | null | undefined) {
    this.change('footer', footer);
  }

  get horizontalScrollPosition(): number {
    return this.settings.horizontalScrollPosition;
  }

  set horizontalScrollPosition(horizontalScrollPosition: number) {
    this.change('horizontalScrollPosition', horizontalScrollPosition);
  }

  /** Held within what can be scrolled. */
  get verticalScrollPosition(): number {
    return this.settings.verticalScrollPosition;
  }

  set verticalScrollPosition(position: number) {
    // Limited before the comparison in `change`: at the very end of the table, assigning a larger
    // position invalidates nothing.
    this.change('verticalScrollPosition', this.withinScrollRange(position));
  }

  /** @deprecated Read `dataSource`. */
  get_dataSource(): TableSource | null | undefined {
    console.warn('Warning: Using deprecated method TableView#get_dataSource');
    return this.dataSource;
  }

  /** @deprecated Assign `dataSource`; this neither follows the source nor renders. */
  set_dataSource(source: TableSource): void {
    console.warn('Warning: Using deprecated method TableView#set_dataSource');
    this.settings.dataSource = source;
  }

  /** @deprecated */
  _render(): void {
    console.warn('TableView._render() is deprecated.  It will render itself.');
    this.render();
  }

  override initialize(): void {
    // `??=` keeps a selection or settings that already exist when this runs.
    this.selection ??= [];
    this.settings ??= {
      style: TableViewStyle.GROUPED,
      editing: false,
      collapsed: false,
      virtualLayout: false,
      horizontalScrollPosition: 0,
      verticalScrollPosition: 0,
    };
    const scroller = new Scroller();
    const sticky = new StickyHeader(
      (y) => this._sectionAndCellIndexFromPosition(0, y),
      (section) => this._getHeaderEl(section),
    );
    // Invalidates `collapsed` though that setting is unchanged; `render` then applies
    // `showsCells`, which has changed.
    const setDragCollapse = (collapsed: boolean) => {
      this.isCollapsedForDrag = collapsed;
      this.invalidateProperty('collapsed');
    };
    // Undoes `renderAllRowsAround`: rendering the rows again brings back the virtual window that
    // was given up for the drag.
    const onDragOver = () => {
      if (this.virtualLayout) this.invalidateProperty('dataSource');
    };
    // The elements start as an empty set, so lookups before the first render find nothing instead
    // of failing.
    this.parts = { scroller, sticky, elements: new TableElements($()), setDragCollapse, onDragOver };
    this.$el.addClass('table-view').attr('data-uid', this.uid).append(scroller.el, sticky.$el);
    // Needs `parts` to be complete. It holds the same object as the table, so it also sees the
    // `elements` that `renderRows` puts there later.
    new TableTaps(this, this.parts);

    scroller.alwaysBounceVertical = true;
    // Delegated to the scroller's element, so that grips of rows rendered later work without
    // handlers of their own.
    scroller.$el.on('mousedown.TableView touchstart.TableView', '.part-grippy', (press) =>
      this._gripDownHandler(press),
    );
    $(scroller).on(`${Scroller.ScrollerEvent.EVENT_CHANGE}.TableView`, () => {
      // Written directly and not through the setter, which would invalidate the property and make
      // `render` send the position back to the scroller that has just reported it.
      this.settings.verticalScrollPosition = this.withinScrollRange(scroller.verticalScrollPosition);
      this._verticalScrollPositionChange();
    });
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    const { scroller } = this.parts;
    // Read first: measuring new rows makes the scroller report its own position, which would replace these.
    const { verticalScrollPosition, horizontalScrollPosition } = this;
    const hasNewRows = hasChanged(changed, 'dataSource', 'style', 'virtualLayout', 'header', 'footer');
    // Comes before the steps below, which put their classes on the cells found in
    // `parts.elements`.
    if (hasNewRows) this.renderRows();
    if (hasNewRows || changed?.selectedIndices) this.renderSelection();
    // Animates only when existing rows switch mode; new rows appear in their final state at once.
    // The same goes for collapsing.
    if (hasNewRows || changed?.editing) this.renderEditing(!hasNewRows);
    if (hasNewRows || changed?.collapsed) this.renderCollapsed(!hasNewRows);
    if (hasNewRows) this.layoutRows();
    // Positions are applied after `layoutRows`, once the scroller has laid out the new contents.
    if (changed?.horizontalScrollPosition) scroller.horizontalScrollPosition = horizontalScrollPosition;
    if (changed?.verticalScrollPosition)
      scroller.verticalScrollPosition = this.withinScrollRange(verticalScrollPosition);
  }

  override layout(): void {
    super.layout();
    this.layoutRows();
  }

  override destroy(): void {
    // The drag ends while the parts it works on still exist, and the pending wait is cancelled so
    // that it can't lay out a destroyed scroller.
    this.drag?.end();
    this.cancelCollapseWait?.();
    this.leaveSource();
    this.parts.scroller.destroy();
    super.destroy();
  }

  /** What lies at a point of the table: by the geometry if the heights were given, else by what is rendered there. */
  _sectionAndCellIndexFromPosition(_x: number, y: number): Probe {
    // The geometry counts from the top of the contents, the rendered rows from the top of the
    // viewport. With y = 20, a table scrolled by 300 is probed at 320; without given heights, a
    // table whose top edge is at 100 is probed at 120.
    return this.virtualLayout || this.hasGivenHeights
      ? this._sectionAndCellIndexFromScrollPosition(this.verticalScrollPosition + y)
      : this.parts.elements.partAt(this.el.getBoundingClientRect().top + y);
  }

  private get showsCells(): boolean {
    return !this.collapsed && !this.isCollapsedForDrag;
  }

  private change<Name extends keyof Settings>(name: Name, value: Settings[Name]): void {
    // Compares by identity, so an object that was altered and assigned again does not render.
    if (value === this.settings[name]) return;
    this.settings[name] = value;
    this.invalidateProperty(name);
  }

  private withinScrollRange(position: number): number {
    // `minScrollLimitY` is negative when there is something to scroll: at -600 the range is 0 to
    // 600, and 900 becomes 600. If the limit is 0 or above, only 0 is left.
    return clamp(position, 0, Math.max(0, -this.parts.scroller.minScrollLimitY));
  }

  private followSource(): void {
    if (!this.dataSource || !this._autoUpdate) return;
    // The array makes jQuery take the source as one event target, even if it has a `length`. The
    // `uid` namespace lets `leaveSource` remove this table's handlers without touching those of
    // others.
    $([this.dataSource])
      .on(`${ICollectionEvents.EVENT_ITEM_RESET}.${this.uid}`, () => this.invalidateProperty('dataSource'))
      .on(`${CollectionEvent.COLLECTION_CHANGE}.${this.uid}`, (_event, change) =>
        this._dataSourceChangeHandler(change),
      );
  }

  private leaveSource(): void {
    if (this.dataSource) $([this.dataSource]).off(`.${this.uid}`);
  }

  private _dataSourceChangeHandler({ kind, location, items = [] }: CollectionEvent): void {
    if (kind === CollectionEvent.KIND_MOVE) return;
    // Kinds other than a move or an update change no rows here; they only invalidate the size. An
    // update is patched into the rendered rows below.
    if (kind !== CollectionEvent.KIND_UPDATE) {
      this.invalidateSize();
      return;
    }
    items.forEach((item, offset) => {
      const index = Number(location) + offset;
      // The type of `location` tells headers from cells. With two items, the string "2" updates
      // the headers of sections 2 and 3, the number 5 the cells 5 and 6.
      if (typeof location === 'string') {
        this.updateHeader(index, item as SectionHeader);
      } else {
        this.parts.elements.cellAt(index).toggleClass('state-selected', !!memberOf(item, 'selected'));
        this.virtualWindow?.forget(index);
      }
    });
  }

  private updateHeader(section: number, header: SectionHeader): void {
    const { elements, sticky } = this.parts;
    // A record without these fields clears both state classes and the count.
    const { selectionState, selectionCount = '' } = asHeaderRecord(header) ?? {};
    elements
      .headerAt(section)
      .add(section === sticky.section ? sticky.$el.children() : $())
      .toggleClass('state-selected', selectionState === SelectionState.SELECTED)
      .toggleClass('partially-selected state-partially-selected', selectionState === SelectionState.PARTIALLY_SELECTED)
      .find('[data-part-id="selectionCountLabel"]')
      .text(selectionCount);
  }

  /**
   * The parameter lets a drag ask for all rows while the `virtualLayout` setting stays true.
   */
  private renderRows(virtualLayout = this.virtualLayout): void {
    const { dataSource, parts, header, footer } = this;
    // A running drag holds a row of the markup that is about to be replaced.
    this.drag?.end();
    parts.sticky.hide();
    const markup = dataSource && new TableMarkup(dataSource, this.$el, () => this.decorateNewCells());
    // Without a source the contents are an empty holder with just the header and footer, and no
    // `VirtualWindow` is made for it.
    const isVirtual = !markup || virtualLayout;
    const $contents = isVirtual ? $('<div class="part-table-view virtual-window">') : markup.renderFrame(this.style);
    parts.elements = new TableElements($contents.prepend(header ?? $()).append(footer ?? $()));
    // Undefined for complete markup, which also tells `layoutRows` and the scroll handler that
    // there is no window to keep up.
    this.virtualWindow = markup && isVirtual ? new VirtualWindow(dataSource, parts.elements, markup) : undefined;
    parts.scroller.scrollContents = $contents;
  }

  /** Prepares for a drag, whose placeholder moves among real rows. The pressed element stays, or a touch would end. */
  private renderAllRowsAround($row: JQuery): void {
    const isCell = $row.is(CELL);
    // Looked up before `renderRows` replaces `parts.elements`, since the old element is not part
    // of the new markup.
    const index = isCell ? this.parts.elements.indexOfCell($row[0]) : this.parts.elements.sectionOf($row[0]);
    // `detach` keeps the element's jQuery handlers and data, which `remove` would drop. The inline
    // `top` is cleared because the row now takes its place in the normal flow.
    $row.detach().css('top', '');
    this.renderRows(false);
    const { elements } = this.parts;
    // The pressed element takes the place of its newly rendered twin, so the row is there only
    // once.
    (isCell ? elements.cellAt(index) : elements.headerAt(index)).replaceWith($row);
    // Repeats the steps that `render` takes after new rows, as this runs outside of it.
    this.decorateNewCells();
    this.renderCollapsed(false);
    this.layoutRows();
  }

  private layoutRows(): void {
    // The window holds only a few rows, so the full height must be set before the scroller lays
    // out; otherwise it would see too little to scroll.
    if (this.virtualWindow) this.parts.elements.$contents.height(this.geometry.totalHeight);
    this.parts.scroller.layout();
    this._verticalScrollPositionChange();
  }

  private decorateNewCells(): void {
    this.renderSelection();
    this.renderEditing(false);
  }

  private renderSelection(): void {
    const { $cells, firstCell } = this.parts.elements;
    const selected = new Set(this.selection);
    $cells.each((position, cell) => {
      if (cell.matches('.state-pending')) return;
      // Rendered cells need not begin at the first one: with `firstCell` 40, the cell at position
      // 2 has the flat index 42.
      const index = firstCell + position;
      const isSelected = this.selectionsFromDataSource ? this.isSelectedInSource(index) : selected.has(index);
      cell.classList.toggle('state-selected', isSelected);
      $(cell).attr({ role: 'button', tabindex: 0 });
    });
  }

  private isSelectedInSource(index: number): boolean {
    return !!this.dataSource?.getCellForIndex(index)?.selected;
  }

  /** The controls slide only when the mode itself is switched, not when rows are rendered in it. */
  private renderEditing(mayAnimate: boolean): void {
    // Locked rows are left out of everything below, their icons included. The sticky header is
    // added because it is a separate copy. `last-state-edit` is missing only while a slide is
    // wanted, so new rows and `useEditTransition = false` both set it.
    const { elements, sticky } = this.parts;
    const $rows = elements.$cells
      .add(elements.$headers)
      .add(sticky.$el.children())
      .not('.part-table-cell-locked, .part-table-header-locked')
      .toggleClass('last-state-edit', !(mayAnimate && this.useEditTransition))
      .toggleClass('state-edit', this.editing);
    $rows
      .find('.part-delete-icon, .part-grippy')
      .toggleClass('activated', this.editing)
      .toggleClass('deactivated', !this.editing);
  }

  private renderCollapsed(mayAnimate: boolean): void {
    const { showsCells } = this;
    const { $cells } = this.parts.elements;
    $cells.toggleClass('state-collapsed', !showsCells).toggleClass('state-uncollapsed', showsCells);
    // Switching back during a collapse must not leave the earlier wait to lay out as well.
    this.cancelCollapseWait?.();
    // Without an animation nothing is waited for, and the layout is left to the caller. Without
    // cells there is no element to wait on.
    if (!mayAnimate || $cells.length === 0) return;
    // Hidden while the rows change height; the layout at the end of the wait goes through
    // `_verticalScrollPositionChange`, which shows it again if it is due.
    this.parts.sticky.hide();
    this.cancelCollapseWait = afterCollapse($cells[0], () => this.layoutRows());
  }

  /** Runs at each step of the scroller, so that neither the sticky header nor a dragged row lags a frame behind. */
  private _verticalScrollPositionChange(): void {
    const { sticky } = this.parts;
    const position = this.verticalScrollPosition;
    if (this.virtualWindow?.show(position, this.el.clientHeight, this.geometry)) {
      // Rows that the window has just put in carry none of the selection, editing or collapse
      // classes yet. Passing false to `renderCollapsed` matters: true would schedule a layout,
      // which leads back here.
      this.decorateNewCells();
      this.renderCollapsed(false);
    }
    // At position 0 the first header is still in its own place, so no copy is needed. Pulling
    // beyond the top counts as 0 too, because the position is limited.
    if (this.style === TableViewStyle.PLAIN && this.showsCells && position > 0) sticky.update();
    else if (sticky.section !== undefined) sticky.hide();
    this.drag?.follow();
  }

  /** A header for the sticky holder: a copy of the rendered one, which has the right state, or a new one. */
  private _getHeaderEl(section: number): JQuery {
    const $rendered = this.parts.elements.headerAt(section);
    // The rendered header may carry an inline `top` for its place in the contents, which would be
    // wrong in the holder.
    if ($rendered.length > 0) return $rendered.clone().css('top', '').addClass('rerender');
    // Reached when the section's header is not among the rendered rows, as can happen in a virtual
    // window.
    return renderHeader(this.dataSource?.getHeaderForSection(section)).toggleClass('state-edit', this.editing);
  }

  private _gripDownHandler(press: JQuery.TriggeredEvent): void {
    const { dataSource } = this;
    // Ignores mouse buttons other than the main one; a touch has no `button` and passes. `enabled`
    // blocks only when it is exactly false, and `isOver === false` means that another drag is
    // still running.
    if (press.button || this.enabled === false || !dataSource || this.drag?.isOver === false) return;
    press.preventDefault();
    press.stopPropagation();
    if (press.originalEvent) press.originalEvent.qvHandled = true;
    const $row = $<HTMLElement>(press.target).closest(`${CELL}, ${HEADER}`);
    // Before the drag is created, because this replaces `parts.elements`. `$row` stays valid, as
    // the same element is put into the new markup.
    if (this.virtualWindow) this.renderAllRowsAround($row);
    this.drag = new ($row.is(CELL) ? CellDrag : SectionDrag)(this, this.parts, dataSource, $row, press);
  }
}

register('qv.ui.TableView', TableView);
