import { range, sumBy } from 'es-toolkit';
import { SelectionState } from 'qv/ui/tableViewClasses/selection-state';

export interface SectionCounts {
  getNumberOfSections(): number;
  getNumberOfCellsForSection(sectionIndex: number): number;
}

interface SelectableCells extends SectionCounts {
  getCellForIndex(index: number): { selected?: boolean } | null;
}

export interface CellPosition {
  sectionIndex: number;
  cellIndex: number;
}

function cellsBefore(sectionIndex: number, source: SectionCounts): number {
  return sumBy(range(sectionIndex), (section) => source.getNumberOfCellsForSection(section));
}

/** Between flat indices, which count the cells of all sections in order, and positions within a section. */
export const TableViewUtil = {
  /** The cell need not exist: (s, 0) of an empty section is where its first cell would be. */
  toFlatIndex(sectionIndex: number, cellIndex: number, source: SectionCounts): number {
    const count = source.getNumberOfSections();
    if (sectionIndex >= count) throw new Error(`Invalid sectionIndex: ${sectionIndex}.  Only ${count} sections total.`);
    return cellsBefore(sectionIndex, source) + Math.max(0, cellIndex);
  },

  toSectionAndCellIndex(index: number, source: SectionCounts): CellPosition {
    let total = 0;
    for (let sectionIndex = 0; sectionIndex < source.getNumberOfSections(); sectionIndex++) {
      const cellIndex = index - total;
      total += source.getNumberOfCellsForSection(sectionIndex);
      if (index < total) return { sectionIndex, cellIndex };
    }
    throw new Error(`Invalid index: ${index}.  Only ${total} cells total.`);
  },

  /** An empty section counts as selected. */
  getSelectionStateForSection(sectionIndex: number, source: SelectableCells): SelectionState {
    const start = TableViewUtil.toFlatIndex(sectionIndex, 0, source);
    const seen = new Set<boolean>();
    for (let cell = 0; cell < source.getNumberOfCellsForSection(sectionIndex); cell++) {
      seen.add(!!source.getCellForIndex(start + cell)?.selected);
      if (seen.size > 1) return SelectionState.PARTIALLY_SELECTED;
    }
    return seen.has(false) ? SelectionState.UNSELECTED : SelectionState.SELECTED;
  },

  getNumberOfCells: (source: SectionCounts): number => cellsBefore(source.getNumberOfSections(), source),
};
