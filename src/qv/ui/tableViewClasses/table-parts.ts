import type { Scroller } from 'qv/ui/scroller';
import type { StickyHeader } from 'qv/ui/tableViewClasses/sticky-header';
import type { TableElements } from 'qv/ui/tableViewClasses/table-elements';

/** The insides that a `TableView` shares with the objects that answer its taps and drags. */
export interface TableParts {
  readonly scroller: Scroller;
  readonly sticky: StickyHeader;
  /** Replaced whenever the rows are rendered again. */
  elements: TableElements;
  /** Collapses the cells for a section drag, whatever the owner has set. */
  setDragCollapse(collapsed: boolean): void;
  /** The dragged element is back among the rows. */
  onDragOver(): void;
}
