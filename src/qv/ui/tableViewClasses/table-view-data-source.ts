/*
 * Keeps a table's items in one flat array, divides it by section records, and builds cells and
 * headers from both whenever they are asked for. The flat array, the section records, the optional
 * lists per section and the selected indices all describe the same rows, so a move or a deletion
 * updates every one of them before any event goes out. Positions are read before the lists change,
 * because the same number means another row afterwards. Taps edit the selection array in place and
 * are then announced for the cells and headers they affect.
 */
import { setProperties } from 'platform/set-properties';
import 'templates/qv/ui/table-view/plain-table-view-header-radio.html';
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { ICollectionEvents } from 'qv/collections/i-collection-events';
import type { MutableList } from 'qv/collections/list';
import { ClassFactory } from 'qv/core/class-factory';
import { CollectionEvent, type CollectionEventKind } from 'qv/events/collection-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { DeprecatedSourceApi } from 'qv/ui/tableViewClasses/deprecated-source-api';
import { applyTap, followMove, followRemoval, NO_LIMIT } from 'qv/ui/tableViewClasses/index-selection';
import { SelectionState } from 'qv/ui/tableViewClasses/selection-state';
import {
  asHeaderRecord,
  type GroupFields,
  type HeaderRecord,
  type SectionHeader,
  type TableSource,
} from 'qv/ui/tableViewClasses/table-source';
import { TableViewCell } from 'qv/ui/tableViewClasses/table-view-cell';
import { TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';
import { memberOf } from 'qv/utils/member-of';
import { register } from 'qv/utils/register';

interface SectionTexts extends GroupFields {
  headerText?: string;
  footerText?: string;
}

/** A run of the flat item list: `length` cells from `start`, or those up to and including `end`. */
export interface SectionRecord extends SectionTexts {
  /**
   * The flat index of the section's first cell. Moves and deletions rewrite it in this same
   * record.
   */
  start: number;
  length?: number;
  /**
   * Ignored for counting when `length` is given. Start 4 and end 6 make three cells.
   */
  end?: number;
}

type ItemList<Item> = Item[] | Omit<MutableList<Item>, 'setItemAt'>;

/** A section that holds its own items. */
export interface SectionDescription<Item> extends SectionTexts {
  data: ItemList<Item>;
}

/**
 * An array is returned as it is, not copied; the caller's `flatMap` is what makes the flat list
 * separate from the section lists. That is why later changes have to be made to both.
 */
function itemsOf<Item>(list: ItemList<Item>): Item[] {
  return Array.isArray(list) ? list : range(list.length ?? 0).map((index) => list.getItemAt(index) as Item);
}

/**
 * Arrays are changed through `$.observable`, so that templates and listeners bound to them hear of
 * it. Without a list, nothing happens.
 */
function removeFrom<Item>(list: ItemList<Item> | undefined, index: number): void {
  if (Array.isArray(list)) $.observable(list).remove(index, 1);
  else list?.removeItemAt(index);
}

/**
 * The item is wrapped in an array because an array passed to `insert` is taken as a list of items,
 * which would break up an item that is itself an array.
 */
function insertInto<Item>(list: ItemList<Item> | undefined, index: number, item: Item): void {
  if (Array.isArray(list)) $.observable(list).insert(index, [item]);
  else list?.addItemAt(index, item);
}

/**
 * The inner `splice` runs first, so `to` counts in the list without the run. Moving two entries
 * from 0 to 1 in a, b, c, d first leaves c, d and then gives c, a, b, d.
 */
function moveRun(list: unknown[] | undefined, from: number, count: number, to: number): void {
  list?.splice(to, 0, ...list.splice(from, count));
}

/**
 * The model of a `TableView`: a flat list of items in consecutive sections, the renderers that make cells of them, and
 * the selection. In its "collectionChange" records, a header's location is its section index as a text.
 */
export class TableViewDataSource<Item = unknown> extends DeprecatedSourceApi implements TableSource {
  static readonly EVENT_SELECTION_PREVENT = 'selectionPrevent';
  static readonly EVENT_DESELECTION_PREVENT = 'deselectionPrevent';

  /** Of the three ways to get a cell, the function goes first, then the list, then the factory. */
  itemRendererFunction?: (item: Item, index: number) => TableViewCell | null | undefined;
  /**
   * Holds one ready cell for each flat index. `getCellForIndex` writes into these very objects.
   */
  itemRenderers?: TableViewCell[];
  itemRenderer: { newInstance(): TableViewCell } = new ClassFactory(TableViewCell);
  /**
   * Without it, headers are plain texts and carry no selection state.
   */
  headerRendererFunction?: (headerText: string | undefined, sectionIndex: number) => HeaderRecord;
  /** The names of the item's fields that fill a cell which has no label of its own. */
  labelField: string | null = 'label';
  detailLabelField: string | null = 'detailLabel';
  contentField: string | null = 'content';
  /**
   * The default for cells whose renderer sets no style of its own.
   */
  editingStyle?: string;
  reorderEnabled = false;
  reorderSectionsEnabled = false;
  multipleSelectionEnabled = false;
  multipleSectionSelectionEnabled = true;
  minSelections = NO_LIMIT;
  maxSelections = NO_LIMIT;
  /** Put on every rendered group. */
  className?: string;

  private _data?: Item[];
  private _sections?: SectionRecord[];
  private descriptions?: SectionDescription<Item>[];
  /**
   * Taps, moves and deletions edit this array in place, and the getter hands out the array itself,
   * so whoever holds it sees the changes.
   */
  private selection: number[] = [];

  get data(): Item[] | undefined {
    return this._data;
  }

  /**
   * The lists per section are dropped, since they no longer describe these items. The section
   * records and the selection stay as they are, so the caller has to set them to match.
   */
  set data(data: Item[] | undefined) {
    this._data = data;
    this.descriptions = undefined;
    this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
    this.announce(CollectionEvent.KIND_RESET);
  }

  get sections(): SectionRecord[] | undefined {
    return this._sections;
  }

  /**
   * The records are kept, not copied, and their `start` values are taken as given: they have to be
   * consecutive already.
   */
  set sections(sections: SectionRecord[] | undefined) {
    this._sections = sections;
    this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
  }

  /** Assigning sets `data` and `sections`. Moves and deletions in the table change these lists, but not the reverse. */
  get hierarchicalData(): SectionDescription<Item>[] | undefined {
    return this.descriptions;
  }

  set hierarchicalData(descriptions: SectionDescription<Item>[] | undefined) {
    // The zero is a placeholder that `renumber` fills in: sections of 2 and 3 items get the starts
    // 0 and 2. The records are written without an event, so that listeners woken by the `data`
    // setter find sections that fit the new items.
    this._sections = descriptions?.map(({ data, ...fields }) => ({ ...fields, start: 0, length: data.length ?? 0 }));
    this.renumber();
    this.data = descriptions?.flatMap(({ data }) => itemsOf(data));
    // Comes last, because the `data` setter clears this field.
    this.descriptions = descriptions;
  }

  /** Flat indices, in the order of choosing. They follow their items through moves and deletions. */
  get selectedIndices(): number[] {
    return this.selection;
  }

  /**
   * Takes over the given array without checking it against the limits. Later taps will change that
   * array.
   */
  set selectedIndices(indices: number[]) {
    this.selection = indices;
    this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
  }

  /** The sections whose header isn't marked as unselected. */
  get selectedSectionIndices(): number[] {
    // A plain text header carries no mark, so its section is listed too.
    return range(this.getNumberOfSections()).filter(
      (section) => asHeaderRecord(this.getHeaderForSection(section))?.selectionState !== SelectionState.UNSELECTED,
    );
  }

  /**
   * Stores nothing, as the getter works the value out from the headers. Assigning just raises the
   * reset event.
   */
  set selectedSectionIndices(_derived: number[]) {
    this.trigger(ICollectionEvents.EVENT_ITEM_RESET);
  }

  /** An item renderer for items that are cell records already. */
  readonly passThroughItemRendererFunction = (item: Item): TableViewCell => Object.assign(new TableViewCell(), item);

  getNumberOfSections(): number {
    return this._sections?.length ?? 0;
  }

  getNumberOfCellsForSection(sectionIndex: number): number {
    // The defaults make a missing section, or one with neither `length` nor `end`, count as empty:
    // `end` becomes one less than `start`, and the difference plus one is 0.
    const { start = 0, length, end = start - 1 }: Partial<SectionRecord> = this._sections?.[sectionIndex] ?? {};
    return length ?? end - start + 1;
  }

  /** With a header renderer, this builds the section's cells to learn its selection state. */
  getHeaderForSection(sectionIndex: number): SectionHeader {
    const section = this._sections?.[sectionIndex];
    if (!section) return null;
    if (!this.headerRendererFunction) return section.headerText;
    const selectionState = TableViewUtil.getSelectionStateForSection(sectionIndex, this);
    return setProperties(this.headerRendererFunction(section.headerText, sectionIndex), { selectionState });
  }

  getFooterForSection(sectionIndex: number): string | null | undefined {
    const section = this._sections?.[sectionIndex];
    return section ? section.footerText : null;
  }

  getCellForIndex(index: number): TableViewCell | null {
    // An index outside the list gives an undefined item, which still goes to the renderer, so
    // getting a cell back doesn't prove that the index exists.
    const item = this._data?.[index] as Item;
    const cell = this.renderItem(item, index);
    if (!cell) {
      console.warn('"table-view-data-source::getCellForIndex::itemRenderer" is undefined');
      return null;
    }
    // A renderer may put its own value into `data`, while `rawData` is the untouched item in any
    // case.
    cell.data ??= item;
    cell.rawData = item;
    // The check looks at `label` alone. If that is missing, the detail label and the content are
    // overwritten along with it.
    if (cell.label == null && item != null) Object.assign(cell, this.labelsOf(item));
    cell.selected = this.selection.includes(index);
    if (this.editingStyle) cell.editingStyle ??= this.editingStyle;
    cell.reorderEnabled = this.reorderEnabledForIndex(index);
    return cell;
  }

  getSectionForIndex(index: number): number {
    // Takes the last section that starts at or before the index, which passes over empty ones:
    // with starts 0, 2, 2, index 2 belongs to section 2. An index before the first start, or a
    // source without sections, gives 0.
    return Math.max(0, this._sections?.findLastIndex(({ start }) => start <= index) ?? 0);
  }

  reorderEnabledForIndex(_index: number): boolean {
    return this.reorderEnabled;
  }

  reorderEnabledForSectionIndex(_sectionIndex: number): boolean {
    return this.reorderSectionsEnabled;
  }

  /** Does what a tap on the cell does, within `minSelections` and `maxSelections`. */
  selectCell(index: number): void {
    // A copy, because `applyTap` changes the selection itself. It is needed later to find the
    // sections that lost a cell.
    const replaced = this.multipleSelectionEnabled ? [] : [...this.selection];
    for (const other of replaced) this.announceCell(other, false);
    const refusal = applyTap(this.selection, index, this);
    if (refusal) {
      this.trigger(refusal);
      return;
    }
    this.announceCell(index, this.selection.includes(index));
    this.announceSelection();
    // The set makes each section come up once, even if the old and the new cell share it. The
    // headers are built after the tap, so they carry the new selection state.
    for (const section of new Set([index, ...replaced].map((cell) => this.getSectionForIndex(cell)))) {
      const header = asHeaderRecord(this.getHeaderForSection(section));
      if (header) this.announce(CollectionEvent.KIND_UPDATE, String(section), header);
    }
  }

  /** Selects all of a section, or none of it if all was selected, as far as the limits allow. */
  selectSection(sectionIndex: number): void {
    const start = TableViewUtil.toFlatIndex(sectionIndex, 0, this);
    const cells = range(start, start + this.getNumberOfCellsForSection(sectionIndex));
    if (!this.multipleSectionSelectionEnabled) this.clearForSection(sectionIndex);

    const { selection, minSelections, maxSelections } = this;
    const missing = cells.filter((index) => !selection.includes(index));
    // An empty section doesn't count as full.
    const isFull = missing.length === 0 && cells.length > 0;
    const limit = isFull ? minSelections : maxSelections;
    // With a maximum of 5, 3 cells selected and 4 missing, the room is 2 and three cells are
    // tried: two are selected and the third is refused.
    const room = isFull ? selection.length - limit : limit - selection.length;
    // Tries one cell more than there is room for, so that listeners hear of the refusal.
    const attempts = limit === NO_LIMIT ? cells.length : Math.max(0, room + 1);
    for (const index of (isFull ? cells : missing).slice(0, attempts)) this.selectCell(index);

    this.announceHeader(sectionIndex, isFull ? SelectionState.UNSELECTED : SelectionState.SELECTED);
    this.announceSelection();
  }

  /** The cell ends at `toCell` of its new section. */
  reorderCell(fromSection: number, fromCell: number, toSection: number, toCell: number): void {
    const from = TableViewUtil.toFlatIndex(fromSection, fromCell, this);
    // `toFlatIndex` still counts the moved cell, so a target in a later section lies one too far.
    // With sections of 2 and 3 cells, moving cell 1 of section 0 to cell 1 of section 1 goes from
    // 1 to 3 - 1 = 2. Within one section, `toCell` is the final place already.
    const to = TableViewUtil.toFlatIndex(toSection, toCell, this) - (toSection > fromSection ? 1 : 0);
    moveRun(this._data, from, 1, to);
    followMove(this.selection, from, 1, to);
    this.resize(fromSection, -1);
    this.resize(toSection, 1);

    const [origin, target] = [fromSection, toSection].map((section) => this.descriptions?.[section].data);
    // Within one array, a single move tells its observers of one change instead of a removal and
    // an insertion.
    if (origin === target && Array.isArray(origin)) {
      $.observable(origin).move(fromCell, toCell, 1);
    } else {
      removeFrom(origin, fromCell);
      // The flat list has been changed by now, so the moved item is found at `to`.
      insertInto(target, toCell, this._data?.[to] as Item);
    }
    const items = [this.getCellForIndex(to)];
    const change = new CollectionEvent({ kind: CollectionEvent.KIND_MOVE, location: to, oldLocation: from, items });
    this.trigger(CollectionEvent.COLLECTION_CHANGE, change);
  }

  /** Raises no event, since the table has moved its markup already. */
  reorderSection(from: number, to: number): void {
    const start = TableViewUtil.toFlatIndex(from, 0, this);
    const count = this.getNumberOfCellsForSection(from);
    moveRun(this._sections, from, 1, to);
    moveRun(this.descriptions, from, 1, to);
    this.renumber();
    // Worked out after the renumbering, which gives the place that `moveRun` expects. With
    // sections of 2, 3 and 1 cells, moving the first to the end gives the starts 0, 3 and 4, so
    // its two items go in at 4.
    const newStart = TableViewUtil.toFlatIndex(to, 0, this);
    moveRun(this._data, start, count, newStart);
    followMove(this.selection, start, count, newStart);
  }

  deleteCell(index: number): void {
    // The cell and its position are taken before the item goes, since the event has to describe
    // the row that was deleted.
    const cell = this.getCellForIndex(index);
    const { sectionIndex, cellIndex } = TableViewUtil.toSectionAndCellIndex(index, this);
    this._data?.splice(index, 1);
    followRemoval(this.selection, index, 1);
    this.resize(sectionIndex, -1);
    removeFrom(this.descriptions?.[sectionIndex].data, cellIndex);
    this.announce(CollectionEvent.KIND_REMOVE, index, cell);
  }

  deleteSection(sectionIndex: number): void {
    const start = TableViewUtil.toFlatIndex(sectionIndex, 0, this);
    const count = this.getNumberOfCellsForSection(sectionIndex);
    // Built while the section and its cells still exist, because a header renderer needs both.
    const header = this.getHeaderForSection(sectionIndex);
    this._data?.splice(start, count);
    this._sections?.splice(sectionIndex, 1);
    followRemoval(this.selection, start, count);
    this.renumber();
    removeFrom(this.descriptions, sectionIndex);
    this.announce(CollectionEvent.KIND_REMOVE, String(sectionIndex), header);
  }

  private renderItem(item: Item, index: number): TableViewCell | null | undefined {
    // There is no falling back: if the function returns null, neither the list nor the factory is
    // asked.
    if (this.itemRendererFunction) return this.itemRendererFunction(item, index);
    return this.itemRenderers ? this.itemRenderers[index] : this.itemRenderer.newInstance();
  }

  private labelsOf(item: Item): object {
    if (typeof item === 'string') return { label: item };
    const fields = { label: this.labelField, detailLabel: this.detailLabelField, content: this.contentField };
    // A field name that is null is left out altogether, so what the renderer put into that field
    // of the cell survives.
    return Object.fromEntries(
      Object.entries(fields).flatMap(([name, field]) => (field ? [[name, memberOf(item, field)]] : [])),
    );
  }

  private resize(sectionIndex: number, difference: number): void {
    const section = this._sections?.[sectionIndex];
    // Writes an explicit `length`, even for a record that had just an `end`. From then on the
    // length decides.
    if (section) section.length = this.getNumberOfCellsForSection(sectionIndex) + difference;
    this.renumber();
  }

  /** Makes the sections consecutive again, each keeping its length. */
  private renumber(): void {
    let start = 0;
    this._sections?.forEach((section, index) => {
      // Has to be read before `start` is overwritten, because a record without `length` derives it
      // from `start` and `end`. If start 4 and end 6 move up to 2, the length stays 3 and the end
      // becomes 4.
      const length = this.getNumberOfCellsForSection(index);
      section.start = start;
      start += length;
      if (section.end !== undefined) section.end = start - 1;
    });
  }

  private clearForSection(sectionIndex: number): void {
    for (const section of range(this.getNumberOfSections())) {
      this.announceHeader(section, section === sectionIndex ? undefined : SelectionState.UNSELECTED);
    }
    // Empties the shared array in place and goes through what was in it, so the selection is
    // already empty when the first cell is announced.
    for (const index of this.selection.splice(0)) this.announceCell(index, false);
  }

  private announceCell(index: number, selected: boolean): void {
    const cell = this.getCellForIndex(index);
    // The flag overrides the one from `getCellForIndex`, since `selectCell` announces the replaced
    // cells while they are still in the selection.
    if (cell) this.announce(CollectionEvent.KIND_UPDATE, index, Object.assign(cell, { selected }));
  }

  private announceHeader(sectionIndex: number, selectionState?: SelectionState): void {
    const header = this.getHeaderForSection(sectionIndex);
    const record = asHeaderRecord(header);
    // Replaces the state that was worked out from the cells. A plain text header is announced
    // without one.
    if (record && selectionState) record.selectionState = selectionState;
    this.announce(CollectionEvent.KIND_UPDATE, String(sectionIndex), header);
  }

  private announceSelection(): void {
    // The event carries the live array, not a copy. It is raised by hand because edits in place
    // don't go through the setter.
    const change = new PropertyChangeEvent({ path: 'selectedIndices', value: this.selection });
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
  }

  /**
   * A number as the location means a cell and a text means a header. A reset has neither a
   * location nor items.
   */
  private announce(kind: CollectionEventKind, location?: number | string, ...items: unknown[]): void {
    this.trigger(CollectionEvent.COLLECTION_CHANGE, Object.assign(new CollectionEvent({ kind, items }), { location }));
  }
}

register('qv.ui.tableViewClasses.TableViewDataSource', TableViewDataSource);
