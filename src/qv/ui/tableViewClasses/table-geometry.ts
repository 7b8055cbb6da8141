import { range, sumBy } from 'es-toolkit';
import { type CellPosition, type SectionCounts, TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';

/** The parts of a table that a position can lie in. */
export const TableViewPart = {
  CELL: 'cell',
  /** Above the first section. */
  HEADER: 'header',
  /** Below the last section. */
  FOOTER: 'footer',
  SECTION_HEADER: 'sectionHeader',
  SECTION_FOOTER: 'sectionFooter',
} as const;

export type TableViewPart = (typeof TableViewPart)[keyof typeof TableViewPart];

/** What lies at a position. An index that doesn't apply is −1. */
export interface Probe extends CellPosition {
  type?: TableViewPart;
  /** The part's top, relative to the position. */
  offset: number;
}

export const NOTHING: Probe = { sectionIndex: -1, cellIndex: -1, offset: 0 };

/** A function takes precedence over the number beside it. */
export interface Heights {
  rowHeight: number;
  rowHeightFunction?: ((index: number) => number) | null;
  sectionHeaderHeight: number;
  sectionHeaderHeightFunction?: ((sectionIndex: number) => number) | null;
  sectionFooterHeight: number;
  sectionFooterHeightFunction?: ((sectionIndex: number) => number) | null;
}

/**
 * A model of a table's content, from the configured heights alone. From top to bottom: a gap, the table's header, and
 * for each section its header, a gap, its cells and its footer. With a fixed row height, all costs a walk of the sections.
 */
export class TableGeometry {
  constructor(
    private readonly source: SectionCounts,
    private readonly heights: Heights,
    private readonly gap: number,
    private readonly tableHeaderHeight: number,
  ) {}

  get totalHeight(): number {
    return this.topOf(this.source.getNumberOfSections());
  }

  headerHeight(section: number): number {
    return this.heights.sectionHeaderHeightFunction?.(section) ?? this.heights.sectionHeaderHeight;
  }

  positionForSectionIndex(section: number): number {
    const count = this.source.getNumberOfSections();
    if (section >= count) throw new Error(`Invalid sectionIndex: ${section}. Only ${count} sections in dataSource.`);
    return this.topOf(section);
  }

  /** From the section's top, without the gap. */
  _positionInSection(section: number, cell: number): number {
    const count = this.source.getNumberOfCellsForSection(section);
    if (cell >= count) throw new Error(`Invalid index: ${cell}. Only ${count} cells in section ${section}.`);
    return this.headerHeight(section) + this.rowsHeight(TableViewUtil.toFlatIndex(section, 0, this.source), cell);
  }

  /** The first part whose bottom lies below `y`. Collapsed cells take no room. */
  partAt(y: number, collapsed = false): Probe {
    let top = this.gap + this.tableHeaderHeight;
    if (y < top) return { ...NOTHING, type: TableViewPart.HEADER, offset: 0 - y };
    let first = 0;
    for (let sectionIndex = 0; sectionIndex < this.source.getNumberOfSections(); sectionIndex++) {
      const part = (type: TableViewPart, cellIndex = -1, start = top) => ({
        type,
        sectionIndex,
        cellIndex,
        offset: start - y,
      });
      if (y < top + this.headerHeight(sectionIndex)) return part(TableViewPart.SECTION_HEADER);
      top += this.headerHeight(sectionIndex) + this.gap;

      const count = collapsed ? 0 : this.source.getNumberOfCellsForSection(sectionIndex);
      const cell = this.rowAt(first, count, y - top);
      if (cell < count) return part(TableViewPart.CELL, cell, top + this.rowsHeight(first, cell));
      top += this.rowsHeight(first, count);
      first += count;

      if (y < top + this.footerHeight(sectionIndex)) return part(TableViewPart.SECTION_FOOTER);
      top += this.footerHeight(sectionIndex);
    }
    return top > 0
      ? { ...NOTHING, type: TableViewPart.FOOTER, offset: top - y }
      : { ...NOTHING, type: TableViewPart.HEADER };
  }

  /** Where a cell is drawn: unlike `_positionInSection`, this counts the gap. */
  cellTop(section: number, cell: number): number {
    return this.topOf(section) + this.gap + this._positionInSection(section, cell);
  }

  private topOf(section: number): number {
    let top = this.gap + this.tableHeaderHeight;
    let first = 0;
    for (let index = 0; index < section; index++) {
      const count = this.source.getNumberOfCellsForSection(index);
      top += this.headerHeight(index) + this.gap + this.rowsHeight(first, count) + this.footerHeight(index);
      first += count;
    }
    return top;
  }

  private footerHeight(section: number): number {
    return this.heights.sectionFooterHeightFunction?.(section) ?? this.heights.sectionFooterHeight;
  }

  private rowsHeight(first: number, count: number): number {
    const { rowHeight, rowHeightFunction } = this.heights;
    return rowHeightFunction ? sumBy(range(first, first + count), (row) => rowHeightFunction(row)) : count * rowHeight;
  }

  /** Which of `count` rows lies at this distance from their top; `count` or more when none does. */
  private rowAt(first: number, count: number, distance: number): number {
    const { rowHeight, rowHeightFunction } = this.heights;
    if (!rowHeightFunction) return Math.max(0, Math.floor(distance / rowHeight));
    let bottom = 0;
    for (let row = 0; row < count; row++) {
      bottom += rowHeightFunction(first + row);
      if (distance < bottom) return row;
    }
    return count;
  }
}
