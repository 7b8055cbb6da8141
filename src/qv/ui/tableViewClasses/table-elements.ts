import { $ } from 'platform/page';
import { NOTHING, type Probe, TableViewPart } from 'qv/ui/tableViewClasses/table-geometry';
import { CELL, GROUP, HEADER } from 'qv/ui/tableViewClasses/table-markup';

/**
 * Between a table's rendered elements and their indices. Cells are counted in the page, so whatever is on its way out
 * must lose its part class at once. A header belongs to the group that follows it.
 */
export class TableElements {
  /** What the first rendered cell and group stand for; more than 0 in the virtual layout. */
  firstCell = 0;
  firstSection = 0;

  constructor(readonly $contents: JQuery) {}

  /** The table's own groups, without those of tables inside its cells. */
  get $groups(): JQuery {
    return this.$contents.children(GROUP);
  }

  get $cells(): JQuery {
    return this.$groups.children(CELL);
  }

  get $headers(): JQuery {
    return this.$contents.children(HEADER);
  }

  cellAt(index: number): JQuery {
    return index < this.firstCell ? $() : this.$cells.eq(index - this.firstCell);
  }

  groupAt(section: number): JQuery {
    return section < this.firstSection ? $() : this.$groups.eq(section - this.firstSection);
  }

  headerAt(section: number): JQuery {
    return this.groupAt(section).prev(HEADER);
  }

  /** −1 for a cell that isn't this table's, or no longer is. */
  indexOfCell(cell: HTMLElement): number {
    const position = this.$cells.index(cell);
    return position < 0 ? -1 : this.firstCell + position;
  }

  /** The section's index, from the element of its group or of its header. */
  sectionOf(element: HTMLElement): number {
    const position = this.$groups.index(element.matches(HEADER) ? $(element).next() : element);
    return position < 0 ? -1 : this.firstSection + position;
  }

  /** What is rendered at this distance from the window's top. Things that float above the rows don't count. */
  partAt(clientY: number): Probe {
    const isHit = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return top <= clientY && clientY < bottom;
    };
    const found = (type: TableViewPart, sectionIndex: number, cellIndex: number, element: Element) => {
      return { type, sectionIndex, cellIndex, offset: element.getBoundingClientRect().top - clientY };
    };
    const block = this.$contents.children().toArray().find(isHit);
    if (block?.matches(HEADER)) return found(TableViewPart.SECTION_HEADER, this.sectionOf(block), -1, block);
    const isFooter = block?.matches('.part-table-footer');
    const group = isFooter ? block?.previousElementSibling : block;
    if (!(group instanceof HTMLElement) || !group.matches(GROUP)) return NOTHING;

    const cells = $(group).children(CELL).toArray();
    if (isFooter) return found(TableViewPart.SECTION_FOOTER, this.sectionOf(group), cells.length, group);
    const cellIndex = cells.findIndex(isHit);
    return cellIndex < 0 ? NOTHING : found(TableViewPart.CELL, this.sectionOf(group), cellIndex, cells[cellIndex]);
  }
}
