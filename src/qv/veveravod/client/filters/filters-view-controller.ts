/*
 * Lists choices in a table and reports the one that the user opens. Opening a row leads to choose,
 * which records the index in the model, has the rows drawn again and then raises the event. The
 * model is the caller's own object and not a copy, so the caller sees selectedIndex change in it.
 */
import 'css/document-bar.css';
import { RowScreen } from 'qv/ui/screens/row-screen';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import type { ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';

export interface FilterChoice {
  /**
   * A choice without a title gets a blank row; a number is written as text.
   */
  title?: string | number;
}

export interface FiltersModel {
  filters: readonly FilterChoice[];
  /**
   * While undefined, no row is marked.
   */
  selectedIndex?: number;
  /** A further level follows, so the rows lead on instead of being marked. */
  hasChildren?: boolean;
}

/** What "FILTER_CHANGED" carries. */
export interface FilterChange {
  /**
   * The very object from the model's list, not a copy.
   */
  filter: FilterChoice;
  index: number;
}

export interface FiltersOptions extends ViewControllerOptions {
  model?: FiltersModel;
  isPresented?: boolean;
}

const ROW_HEIGHT = 44;

/** The members of one level of a document's hierarchy, of which the user picks one. */
export class FiltersViewController extends RowScreen<{ label: string; index: number }> {
  static readonly EVENT_FILTER_CHANGE = 'FILTER_CHANGED';

  /**
   * Only the reference is fixed: choose writes selectedIndex into the object.
   */
  readonly model: FiltersModel;

  constructor({ model, ...options }: FiltersOptions = {}) {
    super({ ...options, title: getString('veveravod_client.Filters'), classes: 'filters-view-controller' });
    // Without a model there is a single "All" row, already marked.
    this.model = model ?? { filters: [{ title: getString('All') }], selectedIndex: 0 };
    this.sizeMe = true;
  }

  get selectedIndex(): number | undefined {
    return this.model.selectedIndex;
  }

  override onCreateView(): void {
    const { filters, hasChildren } = this.model;
    const table = this.ownTable({
      rowHeight: ROW_HEIGHT,
      // Sets all three properties in either case, so a cell that served another row keeps nothing
      // of it. The index is read from the model on each run, which lets the mark move without new
      // rows.
      decorate: (cell, { index }) => {
        cell.accessoryType = hasChildren ? CellAccessoryType.DISCLOSURE_INDICATOR : CellAccessoryType.NONE;
        cell.selectionMode = hasChildren ? SelectionMode.NONE : SelectionMode.SINGLE;
        cell.selected = !hasChildren && index === this.selectedIndex;
      },
    });
    table.transition = false;
    // Each row carries its own index, which is how onOpen tells choose what was picked.
    table.rows = filters.map(({ title = '' }, index) => ({ label: String(title), index }));
    table.onOpen(({ index }) => this.choose(index));
    this.$el.append(table.el);
  }

  private choose(index: number): void {
    // Stored before the event is raised, so that a listener reading selectedIndex gets the new
    // one. Opening the marked row again raises the event again.
    this.model.selectedIndex = index;
    this.table?.invalidateRenderers();
    const change: FilterChange = { filter: this.model.filters[index], index };
    this.trigger(FiltersViewController.EVENT_FILTER_CHANGE, change);
  }
}
