import type { Template } from 'qv/core/template';
import type { SelectionState } from 'qv/ui/tableViewClasses/selection-state';
import type { CellRecord } from 'qv/ui/tableViewClasses/table-view-cell';
import type { SectionCounts } from 'qv/ui/tableViewClasses/table-view-util';

export interface HeaderRecord {
  [field: string]: unknown;
  /** The title. */
  data?: unknown;
  /** Renders the whole header. */
  tmpl?: Template;
  selectionState?: SelectionState;
  selectionCount?: number;
}

export type SectionHeader = HeaderRecord | string | null | undefined;

/** What a section passes on to its rendered group. */
export interface GroupFields {
  id?: string;
  class?: string;
  className?: string;
  cssClass?: string;
}

export interface SourceCell {
  data?: unknown;
  rawData?: unknown;
  selected?: boolean;
  toObj(): CellRecord;
}

/**
 * What a `TableView` asks of its data source, which may raise the page-library events "reset" and "collectionChange".
 * When the table calls one of the changing operations, it changes its markup itself.
 */
export interface TableSource extends SectionCounts {
  className?: string;
  sections?: GroupFields[];
  /** May throw an `ItemPendingError` whose promise gives the finished cell record. */
  getCellForIndex(index: number): SourceCell | null;
  getHeaderForSection(sectionIndex: number): SectionHeader;
  getFooterForSection(sectionIndex: number): string | null | undefined;
  selectCell?(index: number): void;
  selectSection?(sectionIndex: number): void;
  deleteCell?(index: number): void;
  deleteSection?(sectionIndex: number): void;
  reorderCell?(fromSection: number, fromCell: number, toSection: number, toCell: number): void;
  reorderSection?(from: number, to: number): void;
}

/** The header, unless it is absent or a plain text. */
export function asHeaderRecord(header: SectionHeader): HeaderRecord | undefined {
  return header && typeof header === 'object' ? header : undefined;
}
