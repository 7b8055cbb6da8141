/*
 * Turns the engine's list of fields into a table of sections and writes the user's picks straight
 * into the SortChoice that the owner passed in. showFields builds the sections and a tree of the
 * same shape; cells and taps then find their row in the sections by index path. No event tells of
 * a pick: the owner reads its own object. An owner with a new answer copies choiceIn's result into
 * that object first, and then calls showFields.
 */
import type { FieldListReply, SortFieldsReply } from 'platform/engine-protocol/actions';
import type { FieldName, SortOrderName } from 'platform/engine-protocol/state';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { Field } from 'qv/data/fields/field';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { SortOrder } from 'qv/data/sort-order';
import type { ButtonOptions } from 'qv/ui/button';
import { TableView2 } from 'qv/ui/table-view2';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import type { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { getString } from 'qv/utils/localization-string-handler';
import type { IndexPath } from 'qv/utils/path-util';
import { ChoiceBar } from 'qv/veveravod/client/options/choice-bar';
import { gatherPlainColumns } from 'qv/veveravod/client/options/field-sections';

/** What the user has chosen for one level, or for all. */
export type SortChoice = Omit<SortRequest, 'levelId'>;

/**
 * A null field is the natural order. Without a label the section has no visible header.
 */
interface Section {
  label?: string;
  rows: { label: string; field: Field | null }[];
}

const toField = ({ id, name }: FieldName) => new Field(id, name);

/** The sort that is in force, by the engine's answer. */
export function choiceIn({ selectedOrder = SortOrder.ASCENDING, selectedField }: SortFieldsReply): SortChoice {
  // An answer with neither property gives ascending order and a null field, which is the natural
  // order.
  return { order: selectedOrder, field: selectedField ? toField(selectedField) : null };
}

function sectionsOf({ title, dataObjects }: FieldListReply, columnID?: string): Section[] {
  const toRow = (field: Required<FieldName>) => ({ label: field.name, field: toField(field) });
  // An id that the answer lacks lists every data object's fields instead of none.
  const isNarrowed = columnID !== undefined && Object.hasOwn(dataObjects, columnID);
  // Each entry is an array that becomes one column, named after its last object and holding the
  // fields of all: [a, b] and [c], the last named "Sales", give "Sales" with a, b and c.
  const columns = (isNarrowed ? [dataObjects[columnID]] : Object.values(dataObjects)).map((objects) => ({
    name: objects.at(-1)?.name,
    fields: objects.flatMap(({ fields }) => fields),
  }));
  return [
    { rows: [{ label: getString('veveravod_client.Natural Order'), field: null }] },
    ...(title ? [{ label: getString('veveravod_client.Title'), rows: [toRow(title)] }] : []),
    ...gatherPlainColumns(columns).map(({ name, fields }) => ({ label: name, rows: fields.map(toRow) })),
  ];
}

/** The fields to sort by, under the bar that picks the order. It edits the choice that it is given. */
export class SortFieldsTable extends TableView2 {
  private sections: Section[] = [];
  private readonly orderBar: ChoiceBar<SortOrderName>;

  /**
   * The choice is kept by reference, so owners must change its properties and not swap the object.
   */
  constructor(private readonly choice: SortChoice) {
    super({ contentTagName: 'ul', scrollStyle: 'ELASTIC', width: '100%', height: '100%' });
    const orders: ButtonOptions<SortOrderName>[] = [
      { value: SortOrder.DESCENDING, icon: 'next-icon', iconPosition: 'left', label: getString('Descending') },
      { value: SortOrder.ASCENDING, icon: 'previous-icon', iconPosition: 'left', label: getString('Ascending') },
    ];
    this.orderBar = new ChoiceBar<SortOrderName>('sortOrder', orders, choice.order, (order) => {
      choice.order = order;
    });
    this.header = this.orderBar;
    this.transition = false;
    this.rowHeight = CellHeight.SINGLE;
    this.sectionHeaderHeightFunction = (section) => (this.sections[section]?.label ? CellHeight.SINGLE : 0);
    this.applyFunction = (view: TableViewCell2, path: IndexPath) => this.fill(view, path);
    // Which row is selected is worked out in fill, so the cells must be drawn again for the mark
    // to move.
    this.on(TableViewEvent.CELL_TAPPED, (_event, [section, row]) => {
      choice.field = this.sections[section].rows[row].field;
      this.invalidateRenderers();
    });
  }

  /** With the id of one of the answer's data objects, only that one's fields are listed. */
  showFields(answer: FieldListReply, columnID?: string): void {
    // Set before the collection, so that cells drawn for the new tree don't look up their paths in
    // the old sections.
    this.sections = sectionsOf(answer, columnID);
    const children = this.sections.map(({ rows }) => ({ children: rows }));
    this.collection = setProperties(new Tree(), { source: { children } });
    // The choice may have changed since the bar was built with its order.
    this.orderBar.bar.selectedValue = this.choice.order;
  }

  override destroy(): this {
    super.destroy();
    this.orderBar.destroy();
    return this;
  }

  private fill(view: TableViewCell2, [sectionIndex, rowIndex]: IndexPath): void {
    const { label = '', rows } = this.sections[sectionIndex];
    // A path without a row index belongs to a section header.
    if (rowIndex === undefined) {
      view.$el.text(label);
      return;
    }
    view.data = rows[rowIndex];
    view.selectionMode = SelectionMode.SINGLE;
    // Compared by id, because each answer makes new Field objects. With no field chosen both sides
    // are undefined, which marks the natural order row.
    view.selected = rows[rowIndex].field?.id === this.choice.field?.id;
  }
}
