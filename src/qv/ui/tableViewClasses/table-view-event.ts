import type { EventType } from 'qv/events/event-source';
import type { RowArguments } from 'qv/ui/tableViewClasses/table-view-cell2';
import type { IndexPath } from 'qv/utils/path-util';

/** The event names of both table generations. Those with argument types are the ones that `TableView2` raises. */
export const TableViewEvent = {
  CHANGE: 'change',
  CELL_TAPPED: 'cellTapped' as EventType<[...RowArguments, tap: JQuery.TriggeredEvent]>,
  ACCESSORY_TAPPED: 'accessoryTapped' as EventType<RowArguments>,
  HEADER_TAPPED: 'headerTapped',
  EDIT_ACTIVATE: 'editActivate' as EventType<RowArguments>,
  REORDER: 'reorder' as EventType<[paths: readonly IndexPath[], dropPath: IndexPath]>,
  REORDER_SECTION: 'reorderSection',
  WILL_DELETE: 'willDelete',
  DELETE: 'delete' as EventType<RowArguments>,
  DELETE_SECTION: 'deleteSection',
  SELECTION_PREVENT: 'selectionPrevent',
  DESELECTION_PREVENT: 'deselectionPrevent',
} as const;
