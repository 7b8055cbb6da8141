/*
 * Turns taps inside a table into changes of its selection and data source, and into events on the
 * table object. The listeners sit on the table's root element and are delegated, so rows drawn
 * later are covered too. A handler first turns the tapped element into a flat cell index or a
 * section index, and gives up when there is none. Cell taps and deletions read the data for their
 * event before the source changes. Deleting takes two taps, one on the icon to arm the row and one
 * on the button to remove it, and a listener can hold the second back.
 */
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { ItemPendingError } from 'qv/collections/item-pending-error';
import { tapOnKey } from 'qv/ui/controlClasses/keys';
import { Events } from 'qv/ui/events';
import type { TableView } from 'qv/ui/table-view';
import { applyTap, followRemoval } from 'qv/ui/tableViewClasses/index-selection';
import { afterCollapse, CELL, HEADER, markLastCells } from 'qv/ui/tableViewClasses/table-markup';
import type { TableParts } from 'qv/ui/tableViewClasses/table-parts';
import { asHeaderRecord } from 'qv/ui/tableViewClasses/table-source';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';

const TAP = 'tap.TableView';
const ARMED = 'state-edit-active';

/** Answers the taps in a `TableView`: selecting, accessories, and the two steps of deleting. */
export class TableTaps {
  constructor(
    private readonly table: TableView,
    private readonly parts: TableParts,
  ) {
    table.$el
      .on(TAP, CELL, ({ currentTarget, target }) => this.onCellTap(currentTarget, target))
      .on(TAP, HEADER, ({ currentTarget, target }) => this.onHeaderTap(currentTarget, target))
      .on('keydown', CELL, tapOnKey);
    this.onControl(CELL, '.part-accessory-view', (cell, target) => {
      const index = parts.elements.indexOfCell(cell);
      if (index >= 0) this.raise(TableViewEvent.ACCESSORY_TAPPED, index, this.dataAt(index), target);
    });
    // Each tap flips the state, so a second tap on the icon disarms the row again. Nothing is
    // deleted here.
    this.onControl(CELL, '.part-delete-icon', (cell) => {
      const isArmed = cell.classList.toggle(ARMED);
      $(cell).find('.part-delete-icon').toggleClass('activated', !isArmed).toggleClass('deactivated', isArmed);
    });
    this.onControl(CELL, '.part-delete-button', (cell) => this.onDeleteButton(cell));
    this.onControl(HEADER, '.part-delete-icon', (header) => header.classList.toggle(ARMED));
    this.onControl(HEADER, '.part-delete-button', (header) => this._sectionDeleteButtonHandler(header));
  }

  /** A tap on a control is no tap on the row around it. */
  private onControl(row: string, control: string, handler: (row: HTMLElement, target: HTMLElement) => void): void {
    // The control lies deeper than its row, so its delegated handler runs before the row's, and
    // stopping the event keeps the row's from running. Otherwise a tap on the delete icon would
    // select the cell as well.
    this.table.$el.on(TAP, `${row} ${control}`, (event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      handler(event.currentTarget.closest(row), event.target);
    });
  }

  private onCellTap(cell: HTMLElement, target: HTMLElement): void {
    const { table } = this;
    const index = this.parts.elements.indexOfCell(cell);
    if (index < 0 || cell.matches('.state-pending')) return;
    // Read first, because `selectCell` and the listeners may change what the source holds at this
    // index.
    const data = this.dataAt(index);
    if (table.selectionsFromDataSource) table.dataSource?.selectCell?.(index);
    this.raise(TableViewEvent.CELL_TAPPED, index, data, target);
    if (table.selectionsFromDataSource || !table.selectionEnabled) return;

    // The array is edited in place, so no setter runs and the property has to be invalidated by
    // hand. A refused tap yields the event type that is raised instead of CHANGE.
    const refusal = applyTap(table.selectedIndices, index, table);
    table.invalidateProperty('selectedIndices');
    this.raise(refusal ?? TableViewEvent.CHANGE, index, data, table.selectedIndices);
  }

  private onHeaderTap(header: HTMLElement, target: HTMLElement): void {
    const section = this.sectionOf(header);
    if (section < 0) return;
    this.table.dataSource?.selectSection?.(section);
    this.raise(TableViewEvent.HEADER_TAPPED, section, this.headerDataAt(section), target);
  }

  /** A "willDelete" listener postpones the deletion by throwing an `ItemPendingError`. */
  private onDeleteButton(cell: HTMLElement): void {
    const index = this.parts.elements.indexOfCell(cell);
    if (index < 0) return;
    const data = this.dataAt(index);
    try {
      // Listeners run synchronously, so what they throw arrives here. If the promise of an
      // `ItemPendingError` fails, nothing is deleted.
      this.raise(TableViewEvent.WILL_DELETE, index, data);
    } catch (error) {
      if (!(error instanceof ItemPendingError)) throw error;
      error.promise.done(() => this._deleteContinuationHandler(this.findAgain(cell, data), data));
      return;
    }
    this._deleteContinuationHandler(index, data);
  }

  /** Where a row is now. Since the tap it may have moved, got a new element, or gone. */
  private findAgain(cell: HTMLElement, data: unknown): number {
    const index = this.parts.elements.indexOfCell(cell);
    const { dataSource } = this.table;
    if (index >= 0 || !dataSource) return index;
    // Compares by identity and takes the first match. A row that has gone gives -1, which ends the
    // deletion quietly.
    return range(TableViewUtil.getNumberOfCells(dataSource)).findIndex((candidate) => this.dataAt(candidate) === data);
  }

  private _deleteContinuationHandler(index: number, data: unknown): void {
    if (index < 0) return;
    // The element is fetched while `index` still points to it. Once the source has dropped the
    // cell, the same index means the next row.
    this.remove(this.parts.elements.cellAt(index));
    followRemoval(this.table.selectedIndices, index, 1);
    this.table.dataSource?.deleteCell?.(index);
    this.raise(TableViewEvent.DELETE, index, data);
  }

  private _sectionDeleteButtonHandler(header: HTMLElement): void {
    const { dataSource, selectedIndices } = this.table;
    const { elements, sticky } = this.parts;
    const section = this.sectionOf(header);
    if (section < 0 || !dataSource) return;
    // The title, the elements, the start and the cell count are all read before `deleteSection`,
    // after which `section` means the section that followed.
    const data = this.headerDataAt(section);
    this.remove(elements.headerAt(section).add(elements.groupAt(section)));
    sticky.hide();
    const start = TableViewUtil.toFlatIndex(section, 0, dataSource);
    followRemoval(selectedIndices, start, dataSource.getNumberOfCellsForSection(section));
    dataSource.deleteSection?.(section);
    this.raise(TableViewEvent.DELETE_SECTION, section, data);
  }

  /** The elements stop counting at once, and leave the page when they have collapsed. */
  private remove($elements: JQuery): void {
    const { table } = this;
    // A deleted section passes its header and group together, and the group's cells collapse with
    // them.
    $elements.children(CELL).addBack().removeClass('state-uncollapsed').addClass('state-collapsed');
    $elements.removeClass('part-table-cell part-table-header part-table-view-group');
    if (table.virtualLayout) table.invalidateProperty('dataSource');
    // The virtual layout may have no element for it.
    if ($elements.length === 0) return;
    afterCollapse($elements[0], () => {
      $elements.remove();
      markLastCells(table.$el);
      table.layout();
      setTimeout(() => table.$el.triggerHandler(Events.EVENT_LAYOUT_CHANGED));
    });
  }

  private sectionOf(header: HTMLElement): number {
    // The sticky header keeps its own section number, so a tap on it isn't looked up among the
    // table's elements.
    const { sticky, elements } = this.parts;
    return sticky.$el[0].contains(header) ? (sticky.section ?? 0) : elements.sectionOf(header);
  }

  /** None for a cell that is still loading. */
  private dataAt(index: number): unknown {
    try {
      const cell = this.table.dataSource?.getCellForIndex(index);
      return this.table.useRawDataInEvents ? cell?.rawData : cell?.data;
    } catch (error) {
      if (!(error instanceof ItemPendingError)) throw error;
      return undefined;
    }
  }

  /**
   * A header that is a plain text gives undefined, not its text.
   */
  private headerDataAt(section: number): unknown {
    return asHeaderRecord(this.table.dataSource?.getHeaderForSection(section))?.data;
  }

  /**
   * The event goes to listeners on the table object, not on its element, and each value becomes an
   * argument of its own.
   */
  private raise(type: string, ...values: unknown[]): void {
    $(this.table).triggerHandler(type, values);
  }
}
