/*
 * Shows choices as table rows and turns taps into a new selection. The choices, either one
 * untitled section or several groups, sit in a private copy of the options; `sections` reads them
 * and `_updateCollection` turns them into the tree that the table draws. A tap goes through
 * `choose` to the `selectedItems` setter, which stores the value, raises the event and has the
 * table apply its rows again, so check marks follow the selection and aren't kept by row. Lists
 * assigned before `initialize` are just stored, since that method builds the rows at its end.
 */
import { isEqual } from 'es-toolkit';
import { Tree } from 'qv/collections/tree';
import type { EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ViewEvent } from 'qv/events/view-event';
import type { RendererFactory } from 'qv/ui/collectionViewClasses/item-renderer';
import { PlainTableViewLayout } from 'qv/ui/layouts/plain-table-view-layout';
import { ScrollView } from 'qv/ui/scroll-view';
import { type AllNoneLabels, createAllNoneBar } from 'qv/ui/settingsViewClasses/all-none-bar';
import { TableView2 } from 'qv/ui/table-view2';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { View2, type View2Options } from 'qv/ui/view2';
import { FittingView } from 'qv/ui/viewClasses/fitting-view';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import type { IndexPath } from 'qv/utils/path-util';

/** Rows as parallel lists. Without titles the values are shown. */
export interface Choices {
  titles?: readonly unknown[];
  values?: readonly unknown[];
  /** A row whose flag is set has an arrow that raises "child". */
  drill?: readonly unknown[];
}

export interface ChoiceGroup extends Choices {
  /** Without one, the section has no header. */
  title?: string;
}

export interface ChoiceRow {
  label: unknown;
  value: unknown;
  drill: unknown;
}

export interface TabBarOptions extends AllNoneLabels {
  height?: number;
}

export interface ListSelectOptions extends Choices {
  /** The path of the change events. */
  key?: string;
  /** Titled sections, in place of the list's own rows. */
  groups?: readonly ChoiceGroup[];
  selectedItems?: unknown;
  min?: number;
  max?: number;
  /** The rows scroll inside the list, which otherwise is as tall as they are. */
  scroll?: boolean;
  tabBar?: TabBarOptions | null;
  header?: View2;
  footerText?: string;
  /** Check marks on the right also for a multiple selection. */
  accessoryRight?: boolean;
  viewFactory?: RendererFactory;
  rowHeight?: number;
}

/**
 * The values decide how many rows there are: a title without a value gives no row, and a value
 * beyond the end of the titles gets an undefined label. With titles ['Low', 'High'] and values [1,
 * 2], the second row has the label 'High', the value 2 and the flag drill[1].
 */
function rowsOf({ titles, values = [], drill }: Choices): ChoiceRow[] {
  return values.map((value, index) => ({ label: titles ? titles[index] : value, value, drill: drill?.[index] }));
}

/**
 * Left empty here; `applyRow` writes the title when the table hands it the header.
 */
function createSectionHeader(): View2 {
  return new View2({ tagName: 'header', className: 'part-group-view-header part-table-group-header' });
}

/** A table from which the user picks one value or several. Every new selection is reported by "propertyChange". */
export class ListSelectTableView extends FittingView {
  static readonly EVENT_CHILD: EventType<[row: ChoiceRow]> = 'child';

  key?: string;
  /** Kept for the owner; the list doesn't enforce it. */
  min?: number;
  /** 1 makes the selection a single value instead of a list; a larger number caps it. */
  max?: number;
  /** What the bar's buttons do. Owners may replace them. */
  selectAll = (): void => {
    // One assignment covers all sections, so listeners get a single event.
    this.selectedItems = this.sections.flatMap((section) => section.values ?? []);
  };
  selectNone = (): void => {
    this.selectedItems = [];
  };

  readonly tableView = new TableView2({ contentTagName: 'ul', scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC });

  private readonly options: ListSelectOptions;
  private readonly tree = new Tree();
  private footer?: View2;
  private selection: unknown;
  private $bar?: JQuery;

  constructor(options: ListSelectOptions & Pick<View2Options, 'width' | 'height'> = {}) {
    super({ className: 'part-multi-select', width: options.width, height: options.height });
    // A shallow copy. The setters replace lists here without touching the caller's object, but a
    // list that hasn't been replaced is still the caller's own, which lets `_updateCollection`
    // pick up changes made in place.
    this.options = { ...options };
    this.key = options.key;
    // Zero counts as no limit, the same as leaving the option out.
    this.min = options.min || undefined;
    this.max = options.max || undefined;
    this.selection = options.selectedItems ?? [];
  }

  get children(): View2[] {
    return [this.footer, this.tableView].filter(isSet);
  }

  get labels(): Choices['titles'] {
    return this.options.titles;
  }

  set labels(labels: Choices['titles']) {
    this.options.titles = labels;
    this._updateCollection();
  }

  get values(): Choices['values'] {
    return this.options.values;
  }

  set values(values: Choices['values']) {
    this.options.values = values;
    this._updateCollection();
  }

  get groups(): ListSelectOptions['groups'] {
    return this.options.groups;
  }

  set groups(groups: ListSelectOptions['groups']) {
    this.options.groups = groups;
    this._updateCollection();
  }

  /** A list of values, or with `max` 1 the one value. Every assignment is reported; an absent one is ignored. */
  get selectedItems(): unknown {
    return this.selection;
  }

  set selectedItems(value: unknown) {
    // An empty list is truthy, so clearing a multiple selection gets past this check, while null
    // and undefined don't.
    if (this.max === 1 ? !isSet(value) : !value) return;
    // The event is made before the field changes, to catch the old value, and raised after it, so
    // a listener that reads `selectedItems` gets the new one.
    const change = new PropertyChangeEvent({ path: this.key, oldValue: this.selection, value });
    this.selection = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
    this.tableView.invalidateRenderers();
  }

  set tabBar(tabBar: TabBarOptions | null | undefined) {
    // Compared by content, so an equal record in a new object leaves the present bar alone.
    if (isEqual(tabBar, this.options.tabBar)) return;
    this.options.tabBar = tabBar;
    if (this.hasElement) this.renderBar();
  }

  override initialize(): void {
    super.initialize();
    const { tableView: table } = this;
    const { scroll = false, header, footerText, viewFactory, rowHeight } = this.options;
    table.scrollingEnabled = scroll;
    table.top = table.bottom = 0;
    table.width = '100%';
    table.transition = false;
    // Height 0 is how an untitled section, such as the list's own rows, goes without a header.
    table.sectionHeaderHeightFunction = (section) => (this.sections[section]?.title ? CellHeight.SINGLE : 0);
    table.supplementaryViewRenderers = {
      [PlainTableViewLayout.SUPPLEMENTARY_KIND_SECTION_HEADER]: { newInstance: createSectionHeader },
    };
    table.itemContainer.$el?.addClass(scroll ? 'part-table-view-group' : 'part-table-view-group table-view-group');
    // Without inner scrolling the list's size depends on the table's, so a new table size has to
    // invalidate this one too.
    if (!scroll) table.on(ViewEvent.SIZE_CHANGE, this.invalidateSize, this);
    if (viewFactory) table.dataRenderer = viewFactory;
    if (rowHeight) table.rowHeight = rowHeight;
    if (header) table.header = Object.assign(header, { left: 0, right: 0 });
    if (footerText) table.footer = this.createFooter(footerText);
    table.applyFunction = (view: View2, path: IndexPath, row: ChoiceRow) => this.applyRow(view, path, row);
    table.on(TableViewEvent.CELL_TAPPED, (_event, _path, row) => this.choose((row as ChoiceRow).value));
    table.on(TableViewEvent.ACCESSORY_TAPPED, (_event, _path, row) => {
      this.trigger(ListSelectTableView.EVENT_CHILD, row as ChoiceRow);
    });
    table.collection = this.tree;
    this.addChild(table);
    this.renderBar();
    // Comes last because calls made by the setters before there was an element did nothing.
    this._updateCollection();
  }

  /** Builds the rows again, for an owner that has changed the lists in place. */
  _updateCollection(): void {
    if (!this.hasElement) return;
    const children = this.sections.map((section) => ({ data: { label: section.title }, children: rowsOf(section) }));
    this.tree.source = { children };
    this.invalidateFit();
  }

  override measure(): void {
    this.measuredWidth = this.tableView.measuredWidth;
    // A given bar height, even 0, takes precedence over the measured one. A table of 220 with a
    // `tabBar.height` of 44 makes 264; without a bar it stays 220.
    this.measuredHeight = this.tableView.measuredHeight + (this.options.tabBar?.height ?? this.barHeight);
  }

  override layout(): void {
    super.layout();
    // Ends the table above the bar. It is validated at once so that the new bottom counts in this
    // layout pass.
    this.tableView.bottom = this.barHeight;
    this.tableView.validate();
  }

  override destroy(): this {
    super.destroy();
    // The table, tree and footer are created by the list and end with it. A header passed in the
    // options is not destroyed here.
    for (const part of [this.tableView, this.tree, this.footer]) part?.destroy();
    return this;
  }

  private get sections(): readonly ChoiceGroup[] {
    const { groups, titles, values, drill } = this.options;
    // Groups win even if their array is empty; the list's own rows count only while `groups` is
    // null or undefined.
    return groups ?? [{ titles, values, drill }];
  }

  private get selectedValues(): unknown[] {
    // Lets `choose` and `applyRow` treat both forms alike: a single selection of 5 becomes [5].
    // The initial empty list stays empty, so no row is marked.
    return Array.isArray(this.selection) ? this.selection : [this.selection];
  }

  private get barHeight(): number {
    return this.$bar?.outerHeight() ?? 0;
  }

  private createFooter(text: string): View2 {
    const footer = new View2({ tagName: 'footer', className: 'part-group-view-footer table-footer', width: '100%' });
    // Set as text, so markup in it would appear literally.
    footer.$el.text(text);
    this.footer = footer;
    this.follow(footer);
    return footer;
  }

  private renderBar(): void {
    const { tabBar } = this.options;
    this.$bar?.remove();
    this.$bar = undefined;
    this.invalidateFit();
    if (!tabBar) return;
    const labels = {
      allLabel: tabBar.allLabel ?? getString('veveravod_client.Select All'),
      noneLabel: tabBar.noneLabel ?? getString('veveravod_client.Select None'),
    };
    // The arrow functions look up `selectAll` and `selectNone` at the time of the tap, so a
    // replacement assigned after the bar was drawn is the one that runs.
    this.$bar = createAllNoneBar(
      labels,
      () => this.selectAll(),
      () => this.selectNone(),
    ).appendTo(this.$el);
  }

  private applyRow(view: View2, path: IndexPath, row: ChoiceRow): void {
    // A path of one index belongs to a section header, a longer one to a row.
    if (path.length === 1) {
      view.$el.text(this.sections[path[0]]?.title ?? '');
      return;
    }
    // `accessoryRight` changes only the look; `choose` still goes by `max`. Values are matched
    // without conversion, so 1 doesn't match '1' and an object must be the same instance. The
    // settings for "no arrow" are written too, so a view that showed an arrow before loses it.
    Object.assign(view, {
      selectionMode: this.options.accessoryRight || this.max === 1 ? SelectionMode.SINGLE : SelectionMode.MULTI,
      selected: this.selectedValues.includes(row.value),
      accessoryType: row.drill ? CellAccessoryType.DISCLOSURE_INDICATOR : CellAccessoryType.NONE,
      className: row.drill ? 'type-disclosure' : null,
      left: 0,
      right: 0,
      data: row,
      path,
    });
  }

  /**
   * A list is replaced and not changed in place, which would also alter the event's old value.
   * With `max` 3 and [1, 2] selected, a tap on 3 gives [1, 2, 3], a further tap on 4 is ignored,
   * and one on 1 leaves [2, 3]. With `max` 1, a tap on the selected row assigns and reports it
   * again.
   */
  private choose(value: unknown): void {
    const chosen = this.selectedValues;
    if (this.max === 1) this.selectedItems = value;
    else if (chosen.includes(value)) this.selectedItems = chosen.filter((other) => other !== value);
    else if (!this.max || chosen.length < this.max) this.selectedItems = [...chosen, value];
  }
}
